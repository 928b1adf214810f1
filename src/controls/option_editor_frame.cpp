#include "controls/option_editor_frame.h"

#include "editor/editor_options.h"

namespace vexlor {

namespace {

void AddSwitch(QGridLayout& layout, QCheckBox* box, const QString& hint = {}) {
  box->setToolTip(hint);
  layout.addWidget(box, layout.rowCount(), 0, 1, 2);
}

void AddRow(QGridLayout& layout, QWidget& field, const QString& caption) {
  auto* label = new QLabel(caption);
  label->setBuddy(&field);
  const int row = layout.rowCount();
  layout.addWidget(label, row, 0);
  layout.addWidget(&field, row, 1);
}

void AddBeside(QGridLayout& layout, QWidget& field, const QString& unit) {
  auto* label = new QLabel(unit);
  label->setBuddy(&field);
  const int row = layout.rowCount() - 1;
  layout.addWidget(&field, row, 2);
  layout.addWidget(label, row, 3);
}

}  // namespace

TOptionEditorFrame::TOptionEditorFrame() {
  const EditorOptions usual(NoSettings());
  auto group = [](const QString& title, auto fill) {
    auto* box = new QGroupBox(title);
    auto* layout = new QGridLayout(box);
    fill(*layout);
    layout->setRowStretch(layout->rowCount(), 1);
    return box;
  };
  auto* typing = group(QStringLiteral("入力"), [&](QGridLayout& layout) {
    AddSwitch(layout, fields.Switch(usual.FreeCaret, QStringLiteral("フリーキャレット")));
    AddSwitch(layout, fields.Switch(usual.KeepCaret, QStringLiteral("キープキャレット")));
    AddSwitch(layout, fields.Switch(usual.AutoIndent, QStringLiteral("オートインデント")));
    AddSwitch(layout, fields.Switch(usual.SaveTerminalSpaces, QStringLiteral("行末の空白を保存する")));
    AddSwitch(layout, fields.Switch(usual.TabIndent, QStringLiteral("Tabインデント")));
    AddSwitch(layout, fields.Switch(usual.SoftTab, QStringLiteral("ソフトTab")));
    AddRow(layout, *fields.Number(usual.TabSize, 1, 100), QStringLiteral("Tab位置(&T):"));
    AddRow(layout, *fields.Number(usual.IndentWidth, 1, 100), QStringLiteral("インデント幅(&I):"));
    AddSwitch(layout, fields.Switch(usual.IndentUseTab, QStringLiteral("Tab幅")),
              QStringLiteral("インデントをスペース幅ではなく、タブ幅で指定する"));
  });
  auto* display = group(QStringLiteral("表示"), [&](QGridLayout& layout) {
    AddSwitch(layout, fields.Switch(usual.DisplayTab, QStringLiteral("Tab文字を表示する")));
    AddSwitch(layout, fields.Switch(usual.DisplayCRLF, QStringLiteral("改行コードを表示する")));
    AddSwitch(layout, fields.Switch(usual.DisplayEOF, QStringLiteral("[EOF]を表示する")));
    AddSwitch(layout, fields.Switch(usual.DisplayKanjiSpace, QStringLiteral("全角Spaceを表示する")));
    AddSwitch(layout, fields.Switch(usual.DisplayUnderline, QStringLiteral("アンダーラインを表示する")));
    AddSwitch(layout, fields.Switch(usual.DisplayLineNumber, QStringLiteral("行番号を表示する")));
    AddSwitch(layout, fields.Switch(usual.DisplayIndicator, QStringLiteral("インジケータを表示する")));
    AddSwitch(layout, fields.Switch(usual.DisplayRightMargin, QStringLiteral("右マージンを表示する")));
    AddRow(layout, *fields.Number(usual.RightMarginLocation, 1, 1000), QStringLiteral("右マージン位置(&M):"));
  });
  auto* separators = group(QStringLiteral("行間セパレータ"), [&](QGridLayout& layout) {
    AddRow(layout, *fields.Text(usual.MainSeparator), QStringLiteral("メイン(&A):"));
    AddBeside(layout, *fields.Number(usual.MainSeparatorDigits, 1, 800), QStringLiteral("文字(&1)"));
    AddRow(layout, *fields.Text(usual.SubSeparator), QStringLiteral("サブ(&B):"));
    AddBeside(layout, *fields.Number(usual.SubSeparatorDigits, 1, 800), QStringLiteral("文字(&2)"));
  });
  auto* layout = new QGridLayout(this);
  layout->addWidget(typing, 0, 0);
  layout->addWidget(display, 0, 1);
  layout->addWidget(separators, 1, 0, 1, 2);
}

}  // namespace vexlor
