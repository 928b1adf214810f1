#include "file_tools/tab_conversion.h"

#include <QDialogButtonBox>

#include "controls/dialog_buttons.h"
#include "foundation/dialog_look.h"

namespace vexlor {

namespace {

std::string TabsToSpaces(std::string_view line, size_t tabWidth) {
  std::string result;
  for (const char byte : line)
    if (byte == '\t')
      result.append(tabWidth - result.size() % tabWidth, ' ');
    else
      result += byte;
  return result;
}

// Each run of spaces that reaches a tab stop becomes a tab; the rest of a run stays.
std::string SpacesToTabs(std::string_view line, size_t tabWidth, bool leadingOnly) {
  std::string result;
  size_t column = 0, pending = 0;
  for (size_t i = 0; i < line.size(); ++i) {
    if (line[i] == ' ') {
      ++pending;
      if (++column % tabWidth == 0) {
        result += '\t';
        pending = 0;
      }
      continue;
    }
    result.append(std::exchange(pending, 0), ' ');
    if (leadingOnly) return result.append(line.substr(i));
    result += line[i];
    column += line[i] == '\t' ? tabWidth - column % tabWidth : 1;
  }
  return result.append(pending, ' ');
}

}  // namespace

std::string ConvertTabs(std::string_view line, TabConversion conversion, int tabWidth) {
  return conversion == TabConversion::TabsToSpaces
             ? TabsToSpaces(line, tabWidth)
             : SpacesToTabs(line, tabWidth, conversion == TabConversion::LeadingSpacesToTabs);
}

std::function<std::string(const std::string& line)> AskTabConversion(QWidget* owner, int tabWidth) {
  QDialog dialog(owner);
  dialog.setObjectName(u"TabConvertDlg"_s);
  dialog.setWindowTitle(u"タブ幅変換ツール"_s);
  auto* toSpaces = new QRadioButton(u"タブをスペースに変換(&S)"_s);
  auto* toTabs = new QRadioButton(u"スペースをタブに変換(&T)"_s);
  auto* leadingOnly = new QCheckBox(u"左端のみ(&E)"_s);
  toSpaces->setChecked(true);
  leadingOnly->setChecked(true);
  leadingOnly->setEnabled(false);
  QObject::connect(toTabs, &QRadioButton::toggled, leadingOnly, &QWidget::setEnabled);
  auto* width = new QSpinBox;
  width->setRange(2, 80);
  width->setValue(tabWidth);
  auto* widthLabel = new QLabel(u"タブ幅(&W):"_s);
  widthLabel->setBuddy(width);
  QDialogButtonBox* buttons = MakeDialogButtons(dialog, u"実行"_s, u"ｷｬﾝｾﾙ"_s);

  auto* rows = new QVBoxLayout(&dialog);
  rows->addWidget(toSpaces);
  rows->addWidget(toTabs);
  auto* indented = new QHBoxLayout;
  indented->addSpacing(20);
  indented->addWidget(leadingOnly);
  rows->addLayout(indented);
  auto* widthRow = new QHBoxLayout;
  widthRow->addWidget(widthLabel);
  widthRow->addWidget(width);
  widthRow->addStretch();
  rows->addLayout(widthRow);
  rows->addWidget(buttons);
  SetDialogFont(dialog);
  ApplyForceWhiteSpace(dialog);

  if (dialog.exec() != QDialog::Accepted) return {};
  const TabConversion conversion = toSpaces->isChecked()      ? TabConversion::TabsToSpaces
                                   : leadingOnly->isChecked() ? TabConversion::LeadingSpacesToTabs
                                                              : TabConversion::AllSpacesToTabs;
  return
      [conversion, chosen = width->value()](const std::string& line) { return ConvertTabs(line, conversion, chosen); };
}

}  // namespace vexlor
