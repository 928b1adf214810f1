#include "controls/setting_fields.h"

#include <algorithm>
#include <climits>

#include "foundation/text_helpers.h"
#include "platform/text.h"

namespace vexlor {

namespace {

// The control of a setting that follows another one is pale, its check mark undecided.
void ShowFollowing(QWidget& control, bool follows) {
  if (auto* box = qobject_cast<QCheckBox*>(&control)) {
    const bool on = box->checkState() != Qt::Unchecked;
    box->setTristate(follows);
    box->setCheckState(follows ? Qt::PartiallyChecked : on ? Qt::Checked : Qt::Unchecked);
    return;
  }
  // The text of a number has a field of its own. Whatever its colour is, it stays.
  QWidget* field = control.findChild<QLineEdit*>();
  if (!field) field = &control;
  QPalette palette = field->palette();
  for (const QPalette::ColorGroup group : {QPalette::Active, QPalette::Inactive}) {
    QColor text = palette.color(group, QPalette::Text);
    text.setAlphaF(follows ? 0.65F : 1);
    palette.setColor(group, QPalette::Text, text);
  }
  field->setPalette(palette);
}

template <class Control>
Control* Named(Control* control, const PropertyBase& setting, const char* kind) {
  control->setObjectName(QString::fromLatin1(setting.Name()) + QLatin1String(kind));
  return control;
}

int Position(const std::vector<std::string>& words, std::string_view word) {
  const auto is = [word](const std::string& each) { return SameText(each, word); };
  return static_cast<int>(std::ranges::find_if(words, is) - words.begin());
}

int Checked(const std::vector<QAbstractButton*>& buttons) {
  return static_cast<int>(std::ranges::find_if(buttons, &QAbstractButton::isChecked) - buttons.begin());
}

class WheelFilter : public QObject {
 public:
  explicit WheelFilter(QWidget& area) : QObject(&area), area_(area) { qApp->installEventFilter(this); }

  bool eventFilter(QObject* object, QEvent* event) override {
    if ((event->type() != QEvent::Wheel && event->type() != QEvent::Show) || !object->isWidgetType()) return false;
    auto* widget = static_cast<QWidget*>(object);
    const bool isField = qobject_cast<QAbstractSpinBox*>(widget) || qobject_cast<QComboBox*>(widget) ||
                         (qobject_cast<QAbstractSlider*>(widget) && !qobject_cast<QScrollBar*>(widget));
    if (!isField || !area_.isAncestorOf(widget)) return false;
    if (event->type() == QEvent::Show) {
      widget->setFocusPolicy(Qt::StrongFocus);  // else the wheel would give it the focus first
      return false;
    }
    event->ignore();
    return !widget->hasFocus();
  }

 private:
  QWidget& area_;
};

}  // namespace

TORVConfigFile& NoSettings() {
  static TORVConfigFile none;
  return none;
}

void EnableWith(QCheckBox& box, std::initializer_list<QWidget*> dependents) {
  for (QWidget* dependent : dependents) {
    dependent->setEnabled(box.isChecked());
    QObject::connect(&box, &QCheckBox::toggled, dependent, &QWidget::setEnabled);
  }
}

void KeepWheelFromFields(QWidget& area) {
  new WheelFilter(area);
}

QCheckBox* SettingFields::Switch(const Setting<bool>& setting, const QString& caption) {
  auto* box = Named(new QCheckBox(caption), setting, "CBox");
  Add<bool>(
      setting, *box, [box] { return box->isChecked(); }, [box](bool on) { box->setChecked(on); });
  connect(box, &QCheckBox::clicked, this, [this, box] { Touch(*box); });
  return box;
}

QSpinBox* SettingFields::Number(const Setting<int>& setting) {
  return Number(setting, setting.Limited(INT_MIN), setting.Limited(INT_MAX));
}

QSpinBox* SettingFields::Number(const Setting<int>& setting, int smallest, int largest) {
  auto* field = Named(new QSpinBox, setting, "Ed");
  field->setRange(smallest, largest);
  field->setAlignment(Qt::AlignRight);
  Add<int>(
      setting, *field, [field] { return field->value(); }, [field](int value) { field->setValue(value); });
  connect(field, &QSpinBox::textChanged, this, [this, field] { Touch(*field); });
  return field;
}

QLineEdit* SettingFields::Text(const Setting<std::string>& setting) {
  auto* field = Named(new QLineEdit, setting, "Ed");
  Add<std::string>(
      setting, *field, [field] { return FromUnicode(field->text()); },
      [field](const std::string& text) {
        if (field->text() != ToUnicode(text)) field->setText(ToUnicode(text));  // else the caret stays
      });
  connect(field, &QLineEdit::textChanged, this, [this, field] { Touch(*field); });
  return field;
}

QComboBox* SettingFields::Choice(const Setting<int>& setting, const QStringList& captions) {
  auto* box = Named(new QComboBox, setting, "ComboBox");
  box->addItems(captions);
  const int last = static_cast<int>(captions.size()) - 1;
  Add<int>(
      setting, *box, [box] { return box->currentIndex(); },
      [box, last](int value) { box->setCurrentIndex(std::clamp(value, 0, last)); });
  connect(box, &QComboBox::currentIndexChanged, this, [this, box] { Touch(*box); });
  return box;
}

QComboBox* SettingFields::Choice(const Setting<std::string>& setting, const std::vector<std::string>& words,
                                 const QStringList& captions) {
  auto* box = Named(new QComboBox, setting, "ComboBox");
  box->addItems(captions);
  const int usual = Position(words, setting.Get());
  Add<std::string>(
      setting, *box, [=] { return words[box->currentIndex()]; },
      [=](const std::string& word) {
        const int position = Position(words, word);
        box->setCurrentIndex(position < box->count() ? position : usual);
      });
  connect(box, &QComboBox::currentIndexChanged, this, [this, box] { Touch(*box); });
  return box;
}

void SettingFields::Choice(const Setting<int>& setting, const std::vector<QAbstractButton*>& buttons) {
  const int last = static_cast<int>(buttons.size()) - 1;
  Add<int>(
      setting, *buttons[0], [=] { return Checked(buttons); },
      [=](int value) { buttons[std::clamp(value, 0, last)]->setChecked(true); });
  for (QAbstractButton* button : buttons)
    connect(button, &QAbstractButton::toggled, this, [=, this] { Touch(*buttons[0]); });
}

void SettingFields::Choice(const Setting<std::string>& setting, const std::vector<std::string>& words,
                           const std::vector<QAbstractButton*>& buttons) {
  const int usual = Position(words, setting.Get());
  Add<std::string>(
      setting, *buttons[0], [=] { return words[Checked(buttons)]; },
      [=](const std::string& word) {
        const size_t position = Position(words, word);
        buttons[position < buttons.size() ? position : usual]->setChecked(true);
      });
  for (QAbstractButton* button : buttons)
    connect(button, &QAbstractButton::toggled, this, [=, this] { Touch(*buttons[0]); });
}

void SettingFields::Add(Field field) {
  loading_ = true;
  field.show(field.usual);
  loading_ = false;
  fields_.push_back(std::move(field));
}

void SettingFields::Touch(const QWidget& control) {
  if (loading_) return;
  for (Field& field : fields_) {
    if (field.control != &control || field.touched) continue;
    field.touched = true;
    if (overrides_) ShowFollowing(*field.control, false);
  }
  if (OnTouched) OnTouched();
}

bool SettingFields::Touched() const {
  return std::ranges::any_of(fields_, &Field::touched);
}

void SettingFields::Load(TORVConfigElement& settings) {
  loading_ = true;
  for (Field& field : fields_) {
    field.Show(field.Stored(settings));
    field.touched = false;
  }
  loading_ = false;
}

void SettingFields::Store(TORVConfigElement& settings) const {
  for (const Field& field : fields_)
    if (field.touched) field.Store(settings);
}

void SettingFields::LoadStored(TORVConfigElement& settings) {
  loading_ = true;
  for (const Field& field : fields_)
    if (const TORVConfigValue* value = field.Stored(settings)) field.Show(value);
  loading_ = false;
}

void SettingFields::StoreAll(TORVConfigElement& settings) const {
  for (const Field& field : fields_) field.Store(settings);
}

void SettingFields::LoadOverrides(TORVConfigElement* own, TORVConfigElement& followed) {
  loading_ = overrides_ = true;
  for (Field& field : fields_) {
    const TORVConfigValue* value = own ? field.Stored(*own) : nullptr;
    field.touched = value != nullptr;
    field.Show(value ? value : field.Stored(followed));
    ShowFollowing(*field.control, !field.touched);
  }
  loading_ = false;
}

void SettingFields::StoreOverrides(TORVConfigElement& own) const {
  for (const Field& field : fields_) {
    if (field.touched) {
      field.Store(own);
    } else if (field.Stored(own)) {
      SettingsSection(own, field.section).ElementToWrite().RemoveValue(field.name);
    }
  }
}

const TORVConfigValue* SettingFields::Field::Stored(TORVConfigElement& settings) const {
  const TORVConfigElement* element = SettingsSection(settings, section).Element();
  return element ? element->GetValueByName(name) : nullptr;
}

// The type is that of the setting, however it is stored.
void SettingFields::Field::Show(const TORVConfigValue* value) const {
  if (!value) {
    show(usual);
  } else if (std::holds_alternative<bool>(usual)) {
    show(value->GetBool());
  } else if (std::holds_alternative<int32_t>(usual)) {
    show(value->GetInteger());
  } else {
    show(value->GetText());
  }
}

void SettingFields::Field::Store(TORVConfigElement& settings) const {
  TORVConfigElement& element = SettingsSection(settings, section).ElementToWrite();
  const ConfigContent content = get();
  if (const bool* on = std::get_if<bool>(&content)) {
    element.WriteBool(name, *on);
  } else if (const int32_t* number = std::get_if<int32_t>(&content)) {
    element.WriteInteger(name, *number);
  } else {
    element.WriteString(name, std::get<std::string>(content));
  }
}

}  // namespace vexlor
