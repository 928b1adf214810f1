#include "controls/option_editor_frame.h"

#include "foundation/settings_store.h"
#include "platform/text.h"

namespace vexlor {

namespace {

// The text of a field that follows another setting is pale.
void ShowFollowing(QWidget& field, bool follows) {
  QPalette palette = field.parentWidget() ? field.parentWidget()->palette() : QPalette();
  if (follows) palette.setColor(QPalette::Text, palette.color(QPalette::Disabled, QPalette::Text));
  field.setPalette(palette);
}

void AddRow(QGridLayout& layout, QWidget& field, const QString& caption) {
  auto* label = new QLabel(caption);
  label->setBuddy(&field);
  const int row = layout.rowCount();
  layout.addWidget(label, row, 0);
  layout.addWidget(&field, row, 1);
}

}  // namespace

TOptionEditorFrame::TOptionEditorFrame() {
  auto group = [](const QString& title, auto fill) {
    auto* box = new QGroupBox(title);
    auto* layout = new QGridLayout(box);
    fill(*layout);
    layout->setRowStretch(layout->rowCount(), 1);
    return box;
  };
  auto* typing = group(QStringLiteral("入力"), [this](QGridLayout& layout) {
    AddSwitch(layout, "FreeCaret", true, QStringLiteral("フリーキャレット"));
    AddSwitch(layout, "KeepCaret", false, QStringLiteral("キープキャレット"));
    AddSwitch(layout, "AutoIndent", true, QStringLiteral("オートインデント"));
    AddSwitch(layout, "SaveTerminalSpaces", false, QStringLiteral("行末の空白を保存する"));
    AddSwitch(layout, "TabIndent", true, QStringLiteral("Tabインデント"));
    AddSwitch(layout, "SoftTab", false, QStringLiteral("ソフトTab"));
    AddNumber(layout, "TabSize", 4, 100, QStringLiteral("Tab位置(&T):"));
    AddNumber(layout, "IndentWidth", 2, 100, QStringLiteral("インデント幅(&I):"));
    AddSwitch(layout, "IndentUseTab", false, QStringLiteral("Tab幅"),
              QStringLiteral("インデントをスペース幅ではなく、タブ幅で指定する"));
  });
  auto* display = group(QStringLiteral("表示"), [this](QGridLayout& layout) {
    AddSwitch(layout, "DisplayTab", false, QStringLiteral("Tab文字を表示する"));
    AddSwitch(layout, "DisplayCRLF", false, QStringLiteral("改行コードを表示する"));
    AddSwitch(layout, "DisplayEOF", true, QStringLiteral("[EOF]を表示する"));
    AddSwitch(layout, "DisplayKanjiSpace", false, QStringLiteral("全角Spaceを表示する"));
    AddSwitch(layout, "DisplayUnderline", true, QStringLiteral("アンダーラインを表示する"));
    AddSwitch(layout, "DisplayLineNumber", true, QStringLiteral("行番号を表示する"));
    AddSwitch(layout, "DisplayIndicator", true, QStringLiteral("インジケータを表示する"));
    AddSwitch(layout, "DisplayRightMargin", false, QStringLiteral("右マージンを表示する"));
    AddNumber(layout, "RightMarginLocation", 80, 1000, QStringLiteral("右マージン位置(&M):"));
  });
  auto* separators = group(QStringLiteral("行間セパレータ"), [this](QGridLayout& layout) {
    AddText(layout, "MainSeparator", "=", QStringLiteral("メイン(&A):"));
    AddNumber(layout, "MainSeparatorDigits", 75, 800, QStringLiteral("文字(&1)"));
    AddText(layout, "SubSeparator", "-", QStringLiteral("サブ(&B):"));
    AddNumber(layout, "SubSeparatorDigits", 75, 800, QStringLiteral("文字(&2)"));
  });
  auto* layout = new QGridLayout(this);
  layout->addWidget(typing, 0, 0);
  layout->addWidget(display, 0, 1);
  layout->addWidget(separators, 1, 0, 1, 2);
}

void TOptionEditorFrame::AddSwitch(QGridLayout& layout, const char* name, bool standard, const QString& caption,
                                   const QString& hint) {
  auto* box = new QCheckBox(caption);
  box->setObjectName(QString::fromLatin1(name) + QStringLiteral("CBox"));
  box->setToolTip(hint);
  layout.addWidget(box, layout.rowCount(), 0, 1, 2);
  const size_t index = settings_.size();
  connect(box, &QCheckBox::clicked, this, [this, index] { Edited(index); });
  settings_.push_back({name, false,
                       [=](const TORVConfigElement& source) { box->setChecked(source.ReadBool(name, standard)); },
                       [=](TORVConfigElement& target) { target.WriteBool(name, box->isChecked()); },
                       [=](bool follows) {
                         const bool on = box->isChecked();
                         box->setTristate(follows);
                         box->setCheckState(follows ? Qt::PartiallyChecked : on ? Qt::Checked : Qt::Unchecked);
                       }});
}

void TOptionEditorFrame::AddNumber(QGridLayout& layout, const char* name, int standard, int largest,
                                   const QString& caption) {
  auto* field = new QSpinBox;
  field->setObjectName(QString::fromLatin1(name) + QStringLiteral("Ed"));
  field->setRange(1, largest);
  AddRow(layout, *field, caption);
  const size_t index = settings_.size();
  connect(field, &QSpinBox::textChanged, this, [this, index] { Edited(index); });
  settings_.push_back({name, false,
                       [=](const TORVConfigElement& source) { field->setValue(source.ReadInteger(name, standard)); },
                       [=](TORVConfigElement& target) { target.WriteInteger(name, field->value()); },
                       [=](bool follows) { ShowFollowing(*field, follows); }});
}

void TOptionEditorFrame::AddText(QGridLayout& layout, const char* name, const char* standard, const QString& caption) {
  auto* field = new QLineEdit;
  field->setObjectName(QString::fromLatin1(name) + QStringLiteral("Ed"));
  AddRow(layout, *field, caption);
  const size_t index = settings_.size();
  connect(field, &QLineEdit::textChanged, this, [this, index] { Edited(index); });
  settings_.push_back(
      {name, false,
       [=](const TORVConfigElement& source) { field->setText(ToUnicode(source.ReadString(name, standard))); },
       [=](TORVConfigElement& target) { target.WriteString(name, FromUnicode(field->text())); },
       [=](bool follows) { ShowFollowing(*field, follows); }});
}

void TOptionEditorFrame::LoadFromConfig(const TORVConfigElement* own, const TORVConfigElement& inherited) {
  loading_ = true;
  for (Setting& setting : settings_) {
    setting.follows = !own || !own->GetValueByName(setting.name);
    setting.load(setting.follows ? inherited : *own);
    setting.showState(setting.follows);
  }
  loading_ = false;
}

int TOptionEditorFrame::SaveToConfig(TORVConfigElement* own) const {
  int count = 0;
  for (const Setting& setting : settings_) {
    count += !setting.follows;
    if (!own) continue;
    if (setting.follows) {
      own->RemoveValue(setting.name);
    } else {
      setting.save(*own);
    }
  }
  return count;
}

void TOptionEditorFrame::Edited(size_t index) {
  Setting& setting = settings_[index];
  if (loading_ || !setting.follows) return;
  setting.follows = false;
  setting.showState(false);
}

}  // namespace vexlor
