/*
 * Gives the tests a stand-alone client of TEditorScreenStrings, which answers the text's questions
 * from plain fields and records what the text tells it. A test edits through Text(), the text
 * calls back into the client, and the test then reads the counters and lists. Clients can share
 * one text: each holds a reference, taken on construction and given back in the destructor.
 */
#pragma once

#include <algorithm>
#include <string>
#include <vector>

#include "editor/editor_client.h"
#include "editor/editor_fountain.h"
#include "editor/editor_lines.h"
#include "editor/screen_strings.h"

namespace vexlor {

// An editor without a window: it only keeps what a text tells it.
class TestClient : public EditorClient {
 public:
  TestClient() : text_(TEditorScreenStrings::Create(*this)) {}
  // Shares the text only: the caret, the counters and the fountain start afresh. The new client
  // must register with Reference, because its destructor calls Release just as that of the first
  // one does.
  explicit TestClient(TestClient& other) : text_(&other.Text()) { text_->Reference(*this); }
  ~TestClient() override { text_->Release(*this); }

  TEditorScreenStrings& Text() const { return *text_; }
  // One line for each row: its text, then "\n" for a line break, "\\" for a wrapped row, nothing at the end.
  std::string Rows() const {
    std::string rows;
    for (int i = 0; i < text_->GetCount(); ++i) {
      rows += text_->Get(i);
      rows += text_->GetRows(i) == raCrlf ? "\n" : text_->GetRows(i) == raWrapped ? "\\" : "";
    }
    return rows;
  }

  TEditorScreenStrings& ScreenStrings() const override { return *text_; }
  void DoChanging() override { ++changing; }
  void DoChange() override {
    ++changed;
    info = text_->DrawInfo();
    // Cleared before RepaintChange fills them again through InvalidateRow and LineScroll, so both
    // lists describe the last change alone. The list recoloured is not cleared here and grows
    // until a test empties it.
    repainted.clear();
    scrolled.clear();
    RepaintChange(info, *this);
  }
  bool Focused() const override { return focused; }
  int GetRow() const override { return row; }
  int GetCol() const override { return col; }
  TextPosition CaretPosition() const override { return {row, static_cast<std::size_t>(col)}; }
  int GetTopRow() const override { return topRow; }
  void SetRow(int value) override { row = value; }
  void SetCol(int value) override { col = value; }
  void SetTopRow(int value) override { topRow = value; }
  void SetTopCol(int) override {}
  void SetSelIndex(int fromRow, std::int64_t index) override {
    // The index counts from the start of fromRow and may lie rows further down, so the text has to
    // work out the row as well as the byte.
    TextPosition place = text_->PositionAt(fromRow, index);
    row = place.row;
    col = static_cast<int>(place.byte);
  }
  void CleanSelection() override {}
  void CaretBeginUpdate() override {}
  void CaretEndUpdate() override {}
  bool InCaretUpdate() const override { return focused; }
  void SetUpdating(bool) override {}
  TFountain* GetActiveFountain() const override { return fountain.get(); }
  // The rules carry a pointer to this client's own set and must not outlive the client.
  ColumnRules GetColumnRules() const override { return {.tabWidth = 8, .delimiters = &delimiters}; }
  bool InitBracketsFull() const override { return false; }
  int ScreenRowCount() const override { return 10; }
  int GetRowCount() const override { return 10; }
  void InvalidateLine(int line) override { recoloured.push_back(line); }
  void InitView() override {}
  void InvalidateRow(int first, int last) override { repainted.emplace_back(first, last); }
  void LineScroll(int from, int count) override { scrolled.emplace_back(from, count); }
  void InvalidateLeftbar(int, int) override {}
  Numbers ShownNumbers() const override { return Numbers::None; }

  int row = 0;
  int col = 0;
  int topRow = 0;
  bool focused = false;
  int changing = 0;
  int changed = 0;
  TDrawInfo info;
  std::vector<int> recoloured;
  std::vector<std::pair<int, int>> repainted;
  std::vector<std::pair<int, int>> scrolled;
  std::unique_ptr<TEditorFountain> fountain = MakeFountain<TEditorFountain>();
  // ASCII bytes other than letters, digits and the underscore: a space and a full stop are in, "a"
  // and "_" are not. Bytes from 128 up stay out, so the parts of double-byte characters above that
  // are no delimiters.
  std::bitset<256> delimiters = [] {
    std::bitset<256> bytes;
    for (int i = 0; i < 128; ++i) bytes[i] = !std::isalnum(i) && i != '_';
    return bytes;
  }();

 private:
  // Declared last, so the fields above are already built when Create receives this client and may
  // ask it something.
  TEditorScreenStrings* text_;
};

}  // namespace vexlor
