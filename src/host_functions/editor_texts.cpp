// The text of an editor: what is selected, words, and places. Everything counts from 0; a place in the whole text
// counts bytes, two for the end of a line.

#include "editor/screen_strings.h"
#include "foundation/text_helpers.h"
#include "host_functions/current_editor.h"
#include "host_functions/families.h"
#include "host_functions/script_file.h"
#include "platform/text.h"

namespace vexlor {

namespace {

using Text = std::string_view;

std::string GetSelText(TEditor& editor) {
  return editor.GetSelText();
}

// Changes go through EditPane, while reading asks the editor directly.
void SetSelText(TEditor& editor, Text text) {
  EditPane(editor, [&](TEditor& pane) { pane.SetSelText(std::string(text)); });
}

void SetSelTextBox(TEditor& editor, Text text) {
  EditPane(editor, [&](TEditor& pane) { pane.SetSelTextBox(std::string(text)); });
}

// Reads from where the file stands now until ReadLine gives an empty string. Nothing is put
// between the pieces, so line ends come into the text only as far as ReadLine delivers them.
std::string ReadRest(int32_t file) {
  ScriptFile& source = Handles().Get<ScriptFile>(file);
  std::string text;
  for (std::string line; !(line = source.ReadLine()).empty();) text += line;
  return text;
}

void GetSelTextToStream(TEditor& editor, int32_t file) {
  Handles().Get<ScriptFile>(file).WriteText(editor.GetSelText());
}

void SetSelTextFromStream(TEditor& editor, int32_t file) {
  // The temporary string lives until the call is over, long enough for the view that SetSelText
  // takes.
  SetSelText(editor, ReadRest(file));
}

void SetSelTextBoxFromStream(TEditor& editor, int32_t file) {
  SetSelTextBox(editor, ReadRest(file));
}

// A place that the document keeps for its window until that exists.
template <auto get, auto set, auto stored, int32_t none>
struct Place {
  // Get and Set work on an editor that exists, through the member functions given as arguments.
  // The third argument, stored, returns a reference into the startup values, so that one lambda
  // serves for reading in Current and for writing in SetCurrent.
  static int32_t Get(TEditor& editor) { return (editor.*get)(); }
  static void Set(TEditor& editor, int32_t value) { (editor.*set)(value); }
  // Asks the editor, then the startup values of a document without one, and last gives none: with
  // nothing open SelStart is -1, while Row is 0.
  static int32_t Current() {
    if (CurrentEditor()) return Get(*CurrentEditor());
    return CurrentDocument() ? stored(CurrentDocument()->Startup()) : none;
  }
  // The counterpart of Current, with the same order of places; with neither editor nor document
  // the value is dropped.
  static void SetCurrent(int32_t value) {
    if (CurrentEditor())
      Set(*CurrentEditor(), value);
    else if (CurrentDocument())
      stored(CurrentDocument()->Startup()) = value;
  }
};

using Startup = TMDIChildWrapperStartupStruct;
using SelStart = Place<&TEditor::GetSelStart, &TEditor::SetSelStart,
                       +[](Startup& startup) -> int& { return startup.selectionStart; }, -1>;
using SelLength = Place<&TEditor::GetSelLength, &TEditor::SetSelLength,
                        +[](Startup& startup) -> int& { return startup.selectionLength; }, 0>;
using Row = Place<&TEditor::Row, &TEditor::SetRow, +[](Startup& startup) -> int& { return startup.caret.row; }, 0>;
using Col = Place<&TEditor::Col, &TEditor::SetCol, +[](Startup& startup) -> int& { return startup.caret.column; }, 0>;
using TopRow =
    Place<&TEditor::TopRow, &TEditor::SetTopRow, +[](Startup& startup) -> int& { return startup.top.row; }, 0>;
using TopCol =
    Place<&TEditor::TopCol, &TEditor::SetTopCol, +[](Startup& startup) -> int& { return startup.top.column; }, 0>;

int32_t GetHitSelLength(TEditor& editor) {
  return editor.HitSelLength();
}

void SetHitSelLength(TEditor& editor, int32_t length) {
  editor.SetHitSelLength(length);
}

bool GetHitSelected(TEditor& editor) {
  return editor.GetHitSelected();
}

void HitToSelected(TEditor& editor) {
  editor.HitToSelected();
}

void SelectAll(TEditor& editor) {
  editor.SelectAll();
}

// A question about the token under a point of the view, or at the caret.
template <auto ask>
auto FromPos(TEditor& editor, int32_t x, int32_t y) {
  // Here ask is a pointer to a member function of TEditor, so this one template serves for
  // questions and, in SelectFromPos, for selecting.
  return (editor.*ask)(QPoint(x, y));
}

template <auto ask>
auto FromCaret(TEditor& editor) {
  return (editor.*ask)(editor.CaretPos());
}

// The result is whether there was anything to select; what is selected stays otherwise.
template <auto select, auto text>
bool SelectFromPos(TEditor& editor, int32_t x, int32_t y) {
  // Asked before selecting, so the answer is about the text as it was found. The selecting
  // function is called even if the answer is empty.
  const bool any = !FromPos<text>(editor, x, y).empty();
  FromPos<select>(editor, x, y);
  return any;
}

template <auto select, auto text>
bool SelectFromCaret(TEditor& editor) {
  // The caret is read once, and both the question and the selecting use this point, even if
  // selecting moves the caret.
  const QPoint caret = editor.CaretPos();
  return SelectFromPos<select, text>(editor, caret.x(), caret.y());
}

// These names are needed for SELECTING_NAMES: a macro would split SelectFromPos<a, b> at its comma
// into two arguments. FromPos with its single argument can stand in a table directly.
constexpr auto SelectTokenAt = SelectFromPos<&TEditor::SelectTokenFromPos, &TEditor::TokenStringFromPos>;
constexpr auto SelectTokenAtCaret = SelectFromCaret<&TEditor::SelectTokenFromPos, &TEditor::TokenStringFromPos>;
constexpr auto SelectBracketAt =
    SelectFromPos<&TEditor::SelectTokenBracketFromPos, &TEditor::TokenStringBracketFromPos>;
constexpr auto SelectBracketAtCaret =
    SelectFromCaret<&TEditor::SelectTokenBracketFromPos, &TEditor::TokenStringBracketFromPos>;

// The result is whether the window's SelectWord returned any text.
bool SelectWordFromCaret(TEditor& editor, bool own) {
  return !InPane(editor, [=](TMDIChild& window) { return window.SelectWord(own); }).empty();
}

bool SelectWordFromPos(TEditor& editor, int32_t x, int32_t y, bool own) {
  // Leaves before anything is touched, so a point without a word keeps the old selection.
  if (editor.WordFromPos(QPoint(x, y)).empty()) return false;
  // Goes by way of the caret, because own is only understood by SelectWordFromCaret. The word
  // under the point is selected to learn where it starts, then the start is set again: for a word
  // from 4 to 7 the caret search begins at 4, not at 7, where it could take the next word.
  editor.SelectWordFromPos(QPoint(x, y));
  editor.SetSelStart(editor.GetSelStart());  // behind the word the next one begins
  return SelectWordFromCaret(editor, own);
}

// True only if the text that the window selected can be read as a GUID; a selection alone is not
// enough.
bool SelectUuidFromCaret(TEditor& editor) {
  return ReadGuidText(InPane(editor, [](TMDIChild& window) { return window.SelectUuid(false); }), 1);
}

// All rows of the text. Plug-ins get this as GetRowCount, but scripts get GetShownRows under the
// same name, so the two must not be merged.
int32_t GetRowCount(TEditor& editor) {
  return editor.GetListCount();
}

int32_t GetShownRows(TEditor& editor) {
  return editor.RowCount();
}

int32_t GetColCount(TEditor& editor) {
  return editor.ColCount();
}

// Places outside the text are taken for its ends.

int32_t LinesToRow(TEditor& editor, int32_t line) {
  const TEditorScreenStrings& text = editor.ScreenStrings();
  return text.LinesToRow(std::clamp(line, 0, text.LineCount()));
}

int32_t RowToLines(TEditor& editor, int32_t row) {
  const TEditorScreenStrings& text = editor.ScreenStrings();
  // As in LinesToRow, the count is allowed too and stands for the end.
  return text.RowToLines(std::clamp(row, 0, text.GetCount()));
}

void LinesToRowCol(TEditor& editor, int32_t line, int32_t index, int32_t& row, int32_t& column) {
  const RowPosition place = LineColToRowCol(editor, {line, index});
  row = place.row;
  column = place.column;
}

void CurrentLinesToRowCol(int32_t line, int32_t index, int32_t& row, int32_t& column) {
  // Scripts get defined results even without an editor: both stay 0.
  row = column = 0;
  if (CurrentEditor()) LinesToRowCol(*CurrentEditor(), line, index, row, column);
}

int32_t ColToChar(TEditor& editor, int32_t row, int32_t column) {
  return editor.ColToChar({row, column});
}

// Turns a number from outside into a mark, or throws if it isn't between 0 and rm9. The three
// functions for bookmarks below all go through here, so the cast never sees another number.
TRowMark Bookmark(int32_t number) {
  if (number < 0 || number > rm9) throw ERangeError(FromUnicode(u"しおりの番号が範囲を超えています。"));
  return static_cast<TRowMark>(number);
}

// Number and row are both checked before the first change, so an exception leaves the bookmarks as
// they were. The row must exist: the count itself is already too much here, unlike in RowToLines.
void SetShiori(TEditor& editor, int32_t row, int32_t number, bool on) {
  const TRowMark mark = Bookmark(number);
  if (row < 0 || row >= editor.GetListCount()) throw ERangeError(FromUnicode(u"行が範囲を超えています。"));
  editor.PutRowMark(row, mark);
  // Off is done as on followed by deleting, with the same row and mark in both calls.
  if (!on) editor.DeleteRowMark(row, mark);
}

int32_t GetShiori(TEditor& editor, int32_t number) {
  return editor.GetRowMarkIndex(Bookmark(number));
}

void GotoShiori(TEditor& editor, int32_t number) {
  editor.GotoRowMark(Bookmark(number));
}

// Makes a getter of TEditor into a plain function that takes an editor, which is the form the
// tables need.
template <auto get>
int32_t Measure(TEditor& editor) {
  return (editor.*get)();
}

void InsertCodeTemplate(TEditor& editor, const Strings& lines, char marker) {
  InPane(editor, [&](TMDIChild& window) { window.InsertCodeTemplate(lines, marker); });
}

// Returns the chosen name itself; this is what scripts get, while plug-ins get the index from
// PopupCaretIndex.
std::string PopupCaret(TEditor& editor, const Strings& names, const Strings& descriptions) {
  return InPane(editor, [&](TMDIChild& window) { return window.PopupCaret(names, descriptions); });
}

// -1 when the user has chosen none.
int32_t PopupCaretIndex(TEditor& editor, const Strings& names, const Strings& descriptions) {
  const std::string name = PopupCaret(editor, names, descriptions);
  const auto found = std::ranges::find(names, name);
  // The index is found by comparing names, so with duplicates the first one wins: choosing the
  // last of "a", "b", "a" gives 0. An empty name is -1 even if the list contains one.
  return name.empty() || found == names.end() ? -1 : static_cast<int32_t>(found - names.begin());
}

}  // namespace

#define PLACE_NAMES(ONE)    \
  ONE(SelStart, SelStart)   \
  ONE(SelLength, SelLength) \
  ONE(Row, Row)             \
  ONE(Col, Col)             \
  ONE(TopRow, TopRow)       \
  ONE(TopCol, TopCol)

// For plug-ins and scripts alike. A template in a row may have only one argument, since a comma
// would end the macro argument.
#define TEXT_NAMES(ONE)                                                            \
  ONE(GetSelText, GetSelText)                                                      \
  ONE(SetSelText, SetSelText)                                                      \
  ONE(SetSelTextBox, SetSelTextBox)                                                \
  ONE(SetHitSelLength, SetHitSelLength)                                            \
  ONE(HitToSelected, HitToSelected)                                                \
  ONE(SelectAll, SelectAll)                                                        \
  ONE(TokenFromCaret, FromCaret<&TEditor::TokenFromPos>)                           \
  ONE(TokenFromPos, FromPos<&TEditor::TokenFromPos>)                               \
  ONE(TokenBracketFromCaret, FromCaret<&TEditor::TokenBracketFromPos>)             \
  ONE(TokenBracketFromPos, FromPos<&TEditor::TokenBracketFromPos>)                 \
  ONE(TokenStringFromCaret, FromCaret<&TEditor::TokenStringFromPos>)               \
  ONE(TokenStringFromPos, FromPos<&TEditor::TokenStringFromPos>)                   \
  ONE(TokenStringBracketFromCaret, FromCaret<&TEditor::TokenStringBracketFromPos>) \
  ONE(TokenStringBracketFromPos, FromPos<&TEditor::TokenStringBracketFromPos>)     \
  ONE(GetColCount, GetColCount)                                                    \
  ONE(LinesToRow, LinesToRow)                                                      \
  ONE(RowToLines, RowToLines)                                                      \
  ONE(ColToChar, ColToChar)                                                        \
  ONE(InsertCodeTemplate, InsertCodeTemplate)

// Scripts don't get their results.
#define SELECTING_NAMES(ONE)                             \
  ONE(SelectTokenFromCaret, SelectTokenAtCaret)          \
  ONE(SelectTokenFromPos, SelectTokenAt)                 \
  ONE(SelectTokenBracketFromCaret, SelectBracketAtCaret) \
  ONE(SelectTokenBracketFromPos, SelectBracketAt)        \
  ONE(SelectUuidFromCaret, SelectUuidFromCaret)          \
  ONE(SelectWordFromCaret, SelectWordFromCaret)          \
  ONE(SelectWordFromPos, SelectWordFromPos)

// Not offered to scripts in this form. For GetHitSelLength, GetRowCount, LinesToRowCol and
// PopupCaret they get versions of their own in AddEditorTexts; the bookmarks, margins and cell
// sizes have none there.
#define PLUGIN_TEXT_NAMES(ONE)                       \
  ONE(GetHitSelLength, GetHitSelLength)              \
  ONE(GetRowCount, GetRowCount)                      \
  ONE(LinesToRowCol, LinesToRowCol)                  \
  ONE(SetShiori, SetShiori)                          \
  ONE(GetShiori, GetShiori)                          \
  ONE(GotoShiori, GotoShiori)                        \
  ONE(GetLeftMargin, Measure<&TEditor::LeftMargin>)  \
  ONE(GetTopMargin, Measure<&TEditor::TopMargin>)    \
  ONE(GetColWidth, Measure<&TEditor::ColWidth>)      \
  ONE(GetRowHeight, Measure<&TEditor::GetRowHeight>) \
  ONE(PopupCaret, PopupCaretIndex)

// Place is the macro's parameter here, not the template: the row SelStart gives SelStart::Get and
// SelStart::Set.
#define EXPORT_PLACE(name, Place)              \
  PLUGIN_FUNCTION(EditorGet##name, Place::Get) \
  PLUGIN_FUNCTION(EditorSet##name, Place::Set)
// Plug-ins get the functions that need an editor, scripts those that fall back on the startup
// values.
#define OFFER_PLACE(name, Place)                  \
  INTERFACE_FUNCTION(EditorGet##name, Place::Get) \
  INTERFACE_FUNCTION(EditorSet##name, Place::Set) \
  SCRIPT_FUNCTION(Get##name, Place::Current)      \
  SCRIPT_FUNCTION(Set##name, Place::SetCurrent)

PLACE_NAMES(EXPORT_PLACE)
TEXT_NAMES(EDITOR_FUNCTION)
SELECTING_NAMES(EDITOR_FUNCTION)
PLUGIN_TEXT_NAMES(EDITOR_FUNCTION)

void AddEditorTexts() {
  // GetHitSelLength is registered separately at the end because without an editor it has to answer
  // -1.
  PLACE_NAMES(OFFER_PLACE)
  TEXT_NAMES(EDITOR_INTERFACE)
  SELECTING_NAMES(EDITOR_INTERFACE)
  PLUGIN_TEXT_NAMES(EDITOR_INTERFACE)
  TEXT_NAMES(CURRENT_EDITOR_FUNCTION)
  SELECTING_NAMES(CURRENT_EDITOR_COMMAND)
  CURRENT_EDITOR_FUNCTION(GetSelTextToStream, GetSelTextToStream)
  CURRENT_EDITOR_FUNCTION(SetSelTextFromStream, SetSelTextFromStream)
  CURRENT_EDITOR_FUNCTION(SetSelTextBoxFromStream, SetSelTextBoxFromStream)
  CURRENT_EDITOR_FUNCTION(GetHitSelected, GetHitSelected)
  CURRENT_EDITOR_FUNCTION(GetRowCount, GetShownRows)
  CURRENT_EDITOR_FUNCTION(PopupCaret, PopupCaret)
  SCRIPT_FUNCTION(LinesToRowCol, CurrentLinesToRowCol)
  Script("GetHitSelLength", [] { return CurrentEditor() ? GetHitSelLength(*CurrentEditor()) : -1; });
}

}  // namespace vexlor
