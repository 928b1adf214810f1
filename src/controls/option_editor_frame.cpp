#include "controls/option_editor_frame.h"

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
  TORVConfigFile none;
  const EditorOptions standard(none);
  auto group = [](const QString& title, auto fill) {
    auto* box = new QGroupBox(title);
    auto* layout = new QGridLayout(box);
    fill(*layout);
    layout->setRowStretch(layout->rowCount(), 1);
    return box;
  };
  auto* typing = group(QStringLiteral("入力"), [&](QGridLayout& layout) {
    AddSwitch(layout, standard.FreeCaret, QStringLiteral("フリーキャレット"));
    AddSwitch(layout, standard.KeepCaret, QStringLiteral("キープキャレット"));
    AddSwitch(layout, standard.AutoIndent, QStringLiteral("オートインデント"));
    AddSwitch(layout, standard.SaveTerminalSpaces, QStringLiteral("行末の空白を保存する"));
    AddSwitch(layout, standard.TabIndent, QStringLiteral("Tabインデント"));
    AddSwitch(layout, standard.SoftTab, QStringLiteral("ソフトTab"));
    AddNumber(layout, standard.TabSize, 100, QStringLiteral("Tab位置(&T):"));
    AddNumber(layout, standard.IndentWidth, 100, QStringLiteral("インデント幅(&I):"));
    AddSwitch(layout, standard.IndentUseTab, QStringLiteral("Tab幅"),
              QStringLiteral("インデントをスペース幅ではなく、タブ幅で指定する"));
  });
  auto* display = group(QStringLiteral("表示"), [&](QGridLayout& layout) {
    AddSwitch(layout, standard.DisplayTab, QStringLiteral("Tab文字を表示する"));
    AddSwitch(layout, standard.DisplayCRLF, QStringLiteral("改行コードを表示する"));
    AddSwitch(layout, standard.DisplayEOF, QStringLiteral("[EOF]を表示する"));
    AddSwitch(layout, standard.DisplayKanjiSpace, QStringLiteral("全角Spaceを表示する"));
    AddSwitch(layout, standard.DisplayUnderline, QStringLiteral("アンダーラインを表示する"));
    AddSwitch(layout, standard.DisplayLineNumber, QStringLiteral("行番号を表示する"));
    AddSwitch(layout, standard.DisplayIndicator, QStringLiteral("インジケータを表示する"));
    AddSwitch(layout, standard.DisplayRightMargin, QStringLiteral("右マージンを表示する"));
    AddNumber(layout, standard.RightMarginLocation, 1000, QStringLiteral("右マージン位置(&M):"));
  });
  auto* separators = group(QStringLiteral("行間セパレータ"), [&](QGridLayout& layout) {
    AddText(layout, standard.MainSeparator, QStringLiteral("メイン(&A):"));
    AddNumber(layout, standard.MainSeparatorDigits, 800, QStringLiteral("文字(&1)"));
    AddText(layout, standard.SubSeparator, QStringLiteral("サブ(&B):"));
    AddNumber(layout, standard.SubSeparatorDigits, 800, QStringLiteral("文字(&2)"));
  });
  auto* layout = new QGridLayout(this);
  layout->addWidget(typing, 0, 0);
  layout->addWidget(display, 0, 1);
  layout->addWidget(separators, 1, 0, 1, 2);
}

void TOptionEditorFrame::AddSwitch(QGridLayout& layout, const Setting<bool>& setting, const QString& caption,
                                   const QString& hint) {
  const char* const name = setting.Name();
  const bool standard = setting;
  auto* box = new QCheckBox(caption);
  box->setObjectName(QString::fromLatin1(name) + QStringLiteral("CBox"));
  box->setToolTip(hint);
  layout.addWidget(box, layout.rowCount(), 0, 1, 2);
  const size_t index = entries_.size();
  connect(box, &QCheckBox::clicked, this, [this, index] { Edited(index); });
  entries_.push_back({name, false,
                      [=](const TORVConfigElement& source) { box->setChecked(source.ReadBool(name, standard)); },
                      [=](TORVConfigElement& target) { target.WriteBool(name, box->isChecked()); },
                      [=](bool follows) {
                        const bool on = box->isChecked();
                        box->setTristate(follows);
                        box->setCheckState(follows ? Qt::PartiallyChecked : on ? Qt::Checked : Qt::Unchecked);
                      }});
}

void TOptionEditorFrame::AddNumber(QGridLayout& layout, const Setting<int>& setting, int largest,
                                   const QString& caption) {
  const char* const name = setting.Name();
  const int standard = setting;
  auto* field = new QSpinBox;
  field->setObjectName(QString::fromLatin1(name) + QStringLiteral("Ed"));
  field->setRange(1, largest);
  AddRow(layout, *field, caption);
  const size_t index = entries_.size();
  connect(field, &QSpinBox::textChanged, this, [this, index] { Edited(index); });
  entries_.push_back({name, false,
                      [=](const TORVConfigElement& source) { field->setValue(source.ReadInteger(name, standard)); },
                      [=](TORVConfigElement& target) { target.WriteInteger(name, field->value()); },
                      [=](bool follows) { ShowFollowing(*field, follows); }});
}

void TOptionEditorFrame::AddText(QGridLayout& layout, const Setting<std::string>& setting, const QString& caption) {
  const char* const name = setting.Name();
  const std::string standard = setting;
  auto* field = new QLineEdit;
  field->setObjectName(QString::fromLatin1(name) + QStringLiteral("Ed"));
  AddRow(layout, *field, caption);
  const size_t index = entries_.size();
  connect(field, &QLineEdit::textChanged, this, [this, index] { Edited(index); });
  entries_.push_back(
      {name, false,
       [=](const TORVConfigElement& source) { field->setText(ToUnicode(source.ReadString(name, standard))); },
       [=](TORVConfigElement& target) { target.WriteString(name, FromUnicode(field->text())); },
       [=](bool follows) { ShowFollowing(*field, follows); }});
}

void TOptionEditorFrame::LoadFromConfig(const TORVConfigElement* own, const TORVConfigElement& inherited) {
  loading_ = true;
  for (Entry& setting : entries_) {
    setting.follows = !own || !own->GetValueByName(setting.name);
    setting.load(setting.follows ? inherited : *own);
    setting.showState(setting.follows);
  }
  loading_ = false;
}

int TOptionEditorFrame::SaveToConfig(TORVConfigElement* own) const {
  int count = 0;
  for (const Entry& setting : entries_) {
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
  Entry& setting = entries_[index];
  if (loading_ || !setting.follows) return;
  setting.follows = false;
  setting.showState(false);
}

}  // namespace vexlor
