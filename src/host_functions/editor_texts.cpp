// The text of the current document: what is selected, lines, words, and places. Everything counts from 0; a place in
// the whole text counts bytes, two for the end of a line.

#include "editor/editor.h"
#include "editor/screen_strings.h"
#include "host_functions/current_editor.h"
#include "host_functions/families.h"
#include "host_functions/script_file.h"
#include "platform/text.h"

namespace vexlor {

namespace {

using Text = std::string_view;

// Runs a change that the other windows on the text follow, and no recognizer reads it meanwhile.
template <class Work>
void Edit(Work work) {
  TMDIChild* const window = CurrentWindow();
  if (!window) return;
  CurrentDocument()->Anchors().StopRecognize(false);
  window->EditText([&] { work(*window->ActiveEditor()); });
}

template <class Work>
void ChangeLines(Work work) {
  TMDIChildWrapper* const document = CurrentDocument();
  if (!document) return;
  document->Anchors().StopRecognize(false);
  document->Lines().BeginUpdate();
  try {
    work(document->Lines());
  } catch (...) {
    document->Lines().EndUpdate();
    throw;
  }
  document->Lines().EndUpdate();
}

std::string ReadRest(int32_t file) {
  ScriptFile& source = Handles().Get<ScriptFile>(file);
  std::string text;
  for (std::string line; !(line = source.ReadLine()).empty();) text += line;
  return text;
}

// A place that the document keeps for its window until that exists.
template <class Stored, class Get, class Set>
void Place(const std::string& name, int32_t none, Stored, Get, Set) {
  const auto get = [](int32_t without) {
    if (TEditor* const editor = CurrentEditor()) return static_cast<int32_t>(Get{}(*editor));
    return CurrentDocument() ? Stored{}(CurrentDocument()->Startup()) : without;
  };
  if (none == 0) {
    Script(("Get" + name).c_str(), [] { return decltype(get){}(0); });
  } else {
    Script(("Get" + name).c_str(), [] { return decltype(get){}(-1); });
  }
  Script(("Set" + name).c_str(), [](int32_t value) {
    if (TEditor* const editor = CurrentEditor()) return Set{}(*editor, value);
    if (CurrentDocument()) Stored{}(CurrentDocument()->Startup()) = value;
  });
}

void AddSelection() {
  Script("GetSelText", [] { return CurrentWindow() ? CurrentWindow()->GetSelText() : std::string(); });
  Script("GetSelTextToStream", [](int32_t file) {
    if (CurrentWindow()) Handles().Get<ScriptFile>(file).Write(CurrentWindow()->GetSelText());
  });
  Script("SetSelText", [](Text text) { Edit([&](TEditor& editor) { editor.SetSelText(std::string(text)); }); });
  Script("SetSelTextBox", [](Text text) { Edit([&](TEditor& editor) { editor.SetSelTextBox(std::string(text)); }); });
  Script("SetSelTextFromStream",
         [](int32_t file) { Edit([&](TEditor& editor) { editor.SetSelText(ReadRest(file)); }); });
  Script("SetSelTextBoxFromStream",
         [](int32_t file) { Edit([&](TEditor& editor) { editor.SetSelTextBox(ReadRest(file)); }); });
  using Startup = TMDIChildWrapperStartupStruct;
  Place(
      "SelStart", -1, [](Startup& startup) -> int& { return startup.selectionStart; },
      [](TEditor& editor) { return editor.GetSelStart(); },
      [](TEditor& editor, int32_t value) { editor.SetSelStart(value); });
  Place(
      "SelLength", 0, [](Startup& startup) -> int& { return startup.selectionLength; },
      [](TEditor& editor) { return editor.GetSelLength(); },
      [](TEditor& editor, int32_t value) { editor.SetSelLength(value); });
  Place(
      "Row", 0, [](Startup& startup) -> int& { return startup.caret.row; },
      [](TEditor& editor) { return editor.Row(); }, [](TEditor& editor, int32_t value) { editor.SetRow(value); });
  Place(
      "Col", 0, [](Startup& startup) -> int& { return startup.caret.column; },
      [](TEditor& editor) { return editor.Col(); }, [](TEditor& editor, int32_t value) { editor.SetCol(value); });
  Place(
      "TopRow", 0, [](Startup& startup) -> int& { return startup.top.row; },
      [](TEditor& editor) { return editor.TopRow(); }, [](TEditor& editor, int32_t value) { editor.SetTopRow(value); });
  Place(
      "TopCol", 0, [](Startup& startup) -> int& { return startup.top.column; },
      [](TEditor& editor) { return editor.TopCol(); }, [](TEditor& editor, int32_t value) { editor.SetTopCol(value); });
  Script("GetHitSelLength", [] { return CurrentEditor() ? CurrentEditor()->HitSelLength() : -1; });
  Script("SetHitSelLength", [](int32_t length) {
    if (CurrentEditor()) CurrentEditor()->SetHitSelLength(length);
  });
  Script("GetHitSelected", [] { return CurrentEditor() && CurrentEditor()->GetHitSelected(); });
  Script("HitToSelected", [] {
    if (CurrentEditor()) CurrentEditor()->HitToSelected();
  });
  Script("SelectAll", [] {
    if (CurrentEditor()) CurrentEditor()->SelectAll();
  });
}

constexpr char noToken = '\xFF';

// The same at the caret and at a point of the view.
template <class Ask, class Nothing>
void Token(const std::string& name, Ask, Nothing nothing) {
  using Result = std::conditional_t<std::is_same_v<Nothing, char>, char, std::string>;
  Script((name + "FromCaret").c_str(), []() -> Result {
    TEditor* const editor = CurrentEditor();
    if (editor) return Ask{}(*editor, editor->CaretPos());
    if constexpr (std::is_same_v<Result, char>) return noToken;
    return Result();
  });
  Script((name + "FromPos").c_str(), [](int32_t x, int32_t y) -> Result {
    if (CurrentEditor()) return Ask{}(*CurrentEditor(), QPoint(x, y));
    if constexpr (std::is_same_v<Result, char>) return noToken;
    return Result();
  });
}

template <class Select>
void SelectToken(const std::string& name, Select) {
  Script((name + "FromCaret").c_str(), [] {
    if (CurrentEditor()) Select{}(*CurrentEditor(), CurrentEditor()->CaretPos());
  });
  Script((name + "FromPos").c_str(), [](int32_t x, int32_t y) {
    if (CurrentEditor()) Select{}(*CurrentEditor(), QPoint(x, y));
  });
}

void AddTokens() {
  Token(
      "Token", [](TEditor& editor, QPoint point) { return editor.TokenFromPos(point); }, noToken);
  Token(
      "TokenBracket", [](TEditor& editor, QPoint point) { return editor.TokenBracketFromPos(point); }, noToken);
  Token(
      "TokenString", [](TEditor& editor, QPoint point) { return editor.TokenStringFromPos(point); }, "");
  Token(
      "TokenStringBracket", [](TEditor& editor, QPoint point) { return editor.TokenStringBracketFromPos(point); }, "");
  SelectToken("SelectToken", [](TEditor& editor, QPoint point) { editor.SelectTokenFromPos(point); });
  SelectToken("SelectTokenBracket", [](TEditor& editor, QPoint point) { editor.SelectTokenBracketFromPos(point); });
  Script("SelectWordFromCaret", [](bool own) {
    if (CurrentWindow()) CurrentWindow()->SelectWord(own);
  });
  Script("SelectWordFromPos", [](int32_t x, int32_t y, bool own) {
    if (!CurrentWindow()) return;
    CurrentEditor()->SelectWordFromPos(QPoint(x, y));
    CurrentWindow()->SelectWord(own);
  });
  Script("SelectUuidFromCaret", [] {
    if (CurrentWindow()) CurrentWindow()->SelectUuid(true);
  });
}

using Lines = TMDIChildWrapperStrings;

void AddLineFunctions() {
  Script("GetLineCount", [] { return CurrentDocument() ? int32_t{CurrentDocument()->Lines().GetCount()} : 0; });
  Script("GetLine",
         [](int32_t index) { return CurrentDocument() ? CurrentDocument()->Lines().Get(index) : std::string(); });
  Script("SetLine",
         [](int32_t index, Text text) { ChangeLines([&](Lines& lines) { lines.Put(index, std::string(text)); }); });
  Script("AddLine", [](Text text) { ChangeLines([&](Lines& lines) { lines.Add(std::string(text)); }); });
  Script("AddLines", [](const Strings& texts) {
    ChangeLines([&](Lines& lines) {
      for (const std::string& text : texts) lines.Add(text);
    });
  });
  Script("InsertLine",
         [](int32_t index, Text text) { ChangeLines([&](Lines& lines) { lines.Insert(index, std::string(text)); }); });
  Script("InsertLines", [](int32_t index, const Strings& texts) {
    ChangeLines([&](Lines& lines) {
      for (const std::string& text : texts) lines.Insert(index++, text);
    });
  });
  Script("DeleteLine", [](int32_t index) { ChangeLines([&](Lines& lines) { lines.Delete(index); }); });
  Script("DeleteLines", [](int32_t index, int32_t count) {
    ChangeLines([&](Lines& lines) {
      for (; count > 0; --count) lines.Delete(index + count - 1);
    });
  });
}

void AddPlaces() {
  Script("GetRowCount", [] { return CurrentEditor() ? CurrentEditor()->RowCount() : 0; });
  Script("GetColCount", [] { return CurrentEditor() ? CurrentEditor()->ColCount() : 0; });
  // Places outside the text are taken for its ends.
  Script("LinesToRow", [](int32_t line) {
    if (!CurrentEditor()) return 0;
    const TEditorScreenStrings& text = CurrentEditor()->ScreenStrings();
    return text.LinesToRow(std::clamp(line, 0, text.LineCount()));
  });
  Script("RowToLines", [](int32_t row) {
    if (!CurrentEditor()) return 0;
    const TEditorScreenStrings& text = CurrentEditor()->ScreenStrings();
    return text.RowToLines(std::clamp(row, 0, text.GetCount()));
  });
  Script("LinesToRowCol", [](int32_t line, int32_t index, int32_t& row, int32_t& column) {
    const RowPosition place = CurrentEditor() ? LineColToRowCol(*CurrentEditor(), {line, index}) : RowPosition();
    row = place.row;
    column = place.column;
  });
  Script("ColToChar", [](int32_t row, int32_t column) {
    return CurrentEditor() ? CurrentEditor()->ColToChar({row, column}) : 0;
  });
}

}  // namespace

void AddEditorTexts() {
  AddSelection();
  AddTokens();
  AddLineFunctions();
  AddPlaces();
  Script("InsertCodeTemplate", [](const Strings& lines, char marker) {
    if (!CurrentWindow()) return;
    CurrentDocument()->Anchors().StopRecognize(false);
    CurrentWindow()->InsertCodeTemplate(lines, marker);
  });
  Script("PopupCaret", [](const Strings& names, const Strings& descriptions) {
    return CurrentWindow() ? CurrentWindow()->PopupCaret(names, descriptions) : std::string();
  });
}

}  // namespace vexlor
