/*
 * Lays out the editor settings in three titled groups: typing and display side by side, the
 * separators below across both. The fields object makes each input widget from a member of one
 * EditorOptions, and AddSwitch, AddRow or AddBeside puts it into the group's grid. These take
 * their row from the layout's own count, so the order of the calls is the order on the screen.
 */
#include "controls/option_editor_frame.h"

#include "editor/editor_options.h"

namespace vexlor {

namespace {

// The box spans the columns of caption and field. An empty grid already counts one row, so the
// first entry lands in row 1 and row 0 stays empty.
void AddSwitch(QGridLayout& layout, QCheckBox* box, const QString& hint = {}) {
  box->setToolTip(hint);
  layout.addWidget(box, layout.rowCount(), 0, 1, 2);
}

void AddRow(QGridLayout& layout, QWidget& field, const QString& caption) {
  auto* label = new QLabel(caption);
  // The letter behind the & in the caption moves the focus to the field.
  label->setBuddy(&field);
  const int row = layout.rowCount();
  layout.addWidget(label, row, 0);
  layout.addWidget(&field, row, 1);
}

void AddBeside(QGridLayout& layout, QWidget& field, const QString& unit) {
  auto* label = new QLabel(unit);
  label->setBuddy(&field);
  // Uses the last row instead of a new one, so it must follow the AddRow whose field it stands
  // beside.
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
    // The empty row below the last one takes the spare height, which keeps the entries together at
    // the top when the neighbouring group is higher.
    layout->setRowStretch(layout->rowCount(), 1);
    return box;
  };
  auto* typing = group(u"入力"_s, [&](QGridLayout& layout) {
    AddSwitch(layout, fields.Switch(usual.FreeCaret, u"フリーキャレット"_s));
    AddSwitch(layout, fields.Switch(usual.KeepCaret, u"キープキャレット"_s));
    AddSwitch(layout, fields.Switch(usual.AutoIndent, u"オートインデント"_s));
    AddSwitch(layout, fields.Switch(usual.SaveTerminalSpaces, u"行末の空白を保存する"_s));
    AddSwitch(layout, fields.Switch(usual.TabIndent, u"Tabインデント"_s));
    AddSwitch(layout, fields.Switch(usual.SoftTab, u"ソフトTab"_s));
    AddRow(layout, *fields.Number(usual.TabSize, 1, 100), u"Tab位置(&T):"_s);
    AddRow(layout, *fields.Number(usual.IndentWidth, 1, 100), u"インデント幅(&I):"_s);
    AddSwitch(layout, fields.Switch(usual.IndentUseTab, u"Tab幅"_s),
              u"インデントをスペース幅ではなく、タブ幅で指定する"_s);
  });
  auto* display = group(u"表示"_s, [&](QGridLayout& layout) {
    AddSwitch(layout, fields.Switch(usual.DisplayTab, u"Tab文字を表示する"_s));
    AddSwitch(layout, fields.Switch(usual.DisplayCRLF, u"改行コードを表示する"_s));
    AddSwitch(layout, fields.Switch(usual.DisplayEOF, u"[EOF]を表示する"_s));
    AddSwitch(layout, fields.Switch(usual.DisplayKanjiSpace, u"全角Spaceを表示する"_s));
    AddSwitch(layout, fields.Switch(usual.DisplayUnderline, u"アンダーラインを表示する"_s));
    AddSwitch(layout, fields.Switch(usual.DisplayLineNumber, u"行番号を表示する"_s));
    AddSwitch(layout, fields.Switch(usual.DisplayIndicator, u"インジケータを表示する"_s));
    AddSwitch(layout, fields.Switch(usual.DisplayRightMargin, u"右マージンを表示する"_s));
    AddRow(layout, *fields.Number(usual.RightMarginLocation, 1, 1000), u"右マージン位置(&M):"_s);
  });
  auto* separators = group(u"行間セパレータ"_s, [&](QGridLayout& layout) {
    AddRow(layout, *fields.Text(usual.MainSeparator), u"メイン(&A):"_s);
    AddBeside(layout, *fields.Number(usual.MainSeparatorDigits, 1, 800), u"文字(&1)"_s);
    AddRow(layout, *fields.Text(usual.SubSeparator), u"サブ(&B):"_s);
    AddBeside(layout, *fields.Number(usual.SubSeparatorDigits, 1, 800), u"文字(&2)"_s);
  });
  // The group boxes are made without a parent; adding them to this layout makes the frame their
  // owner.
  auto* layout = new QGridLayout(this);
  layout->addWidget(typing, 0, 0);
  layout->addWidget(display, 0, 1);
  layout->addWidget(separators, 1, 0, 1, 2);
}

}  // namespace vexlor
