#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "editor/columns.h"
#include "editor/line_history.h"
#include "editor/row_list.h"
#include "editor/undo.h"
#include "editor/word_wrap.h"

namespace vexlor {

class EditorClient;

// What the last edit changed, for the repaint.
struct TDrawInfo {
  int StartRow = 0;
  int DeletedRows = 0;
  int InsertedRows = 0;
  int BracketRows = 0;  // rows from StartRow on whose colouring changed
  bool Valid = false;
};

// The text of an editor as rows of the screen, shared by all editors that show it (its clients). Every edit goes
// through here: it is recorded for undo, wrapped anew, its rows' colouring is brought up to date and the clients
// are told once. The last client that leaves takes the text with it.
class TEditorScreenStrings : public TRowAttributeStringList {
 public:
  // A text belongs to its clients: each calls Reference when it takes the text and Release when it leaves.
  static TEditorScreenStrings* Create(EditorClient& client);
  void Reference(EditorClient& client);
  void Release(EditorClient& client);
  const std::vector<EditorClient*>& Clients() const { return clients_; }
  EditorClient& GetClient() const { return *clients_.front(); }
  // The client with the input focus, else the first.
  EditorClient& GetActiveClient() const;

  // Replaces count rows from index on by a text with its own line breaks, as one step to undo. When there are as many
  // lines as before, bookmarks and messages stay at theirs, unless the lines have only been put into another order.
  void UpdateList(int index, int count, std::string_view text);
  // The same for any part of the text; a row's break lies behind its last byte. The quick way for small edits
  // of long rows. Positions past the end mean the end. Whoever changes many places at once tells where the lines go.
  void ReplaceText(TextPosition from, TextPosition to, std::string_view text, const LineMap* lines = nullptr);

  // The joined text of some rows (-1: up to the end of the logical line), how many there were and how the last
  // one ends.
  struct RowsInfo {
    std::string text;
    int rowCount = 0;
    TRowAttribute attribute = raInvalid;
  };
  RowsInfo ListInfo(int index, int count) const;
  // The first and the last row of the logical line that holds this one.
  int RowStart(int index) const;
  int RowEnd(int index) const;
  // Adds the line break that the row ends with.
  void CheckCrlf(int index, std::string& text) const;

  // Logical lines. All of these are quick in texts of any length.
  int LineCount() const { return rows_.LineCount(); }
  int LinesToRow(int line) const { return rows_.RowOfLine(line); }
  int RowToLines(int row) const { return rows_.LinesBefore(row); }
  // The text's length, the bytes before a row, and the row that holds a byte (the row count past the end). A
  // line break counts two.
  std::int64_t TextLength() const { return rows_.Bytes(); }
  std::int64_t RowToOffset(int row) const { return rows_.BytesBefore(row); }
  int OffsetToRow(std::int64_t offset) const { return rows_.RowOfByte(offset); }
  // The place so many bytes behind the start of a row.
  TextPosition PositionAt(int fromRow, std::int64_t bytes) const;

  // Where lines are that were noted earlier.
  const LineHistory& History() const { return history_; }

  void SetRowMarks(int row, TRowMarks marks);
  TRowMarks ValidRowMarks() const { return rows_.AllMarks(); }
  int FindRowMark(TRowMark mark) const { return rows_.FindMark(mark); }

  // Brings the parser states up to this row and about two screens more up to date; painting asks for it when a
  // row's Brackets is kNotComputed.
  void UpdateBrackets(int index) { UpdateBrackets(index, 0, false); }
  // Forgets all states, for another fountain or other brackets.
  void InitBrackets();

  bool GetWordWrap() const { return wordWrap_; }
  void SetWordWrap(bool value);
  TEditorWrapOption& WrapOption() { return wrapOption_; }
  // Wraps anew when the rows were cut with other tabs than the client has now.
  void TabWidthChanged();
  // The rules by which this text is shown: the client's tabs and this text's wrap width.
  ColumnRules GetColumnRules() const;

  TEditorUndoObj& UndoObj() { return undo_; }
  void Undo() { undo_.Undo(); }
  void Redo() { undo_.Redo(); }

  const TDrawInfo& DrawInfo() const { return drawInfo_; }

  void Clear() override;
  // Takes over a new text without a step to undo. Lines may end with CR LF, CR or LF.
  void SetTextStr(std::string text) { SetText(RowStore::FromText(std::move(text))); }
  void SetText(RowStore text);
  // A copy that costs next to nothing and may be read on another thread.
  RowStore Snapshot() const { return rows_; }

  // How the lines are to end in the file when not all do alike, as RowStore::FileLineEnds; 0 for new ones at the start.
  std::string LineEnds() const;
  // For the lines as they are now, in a text that goes on from another one. Undo leads back to the file's.
  void SetLineEnds(std::string ends);
  void ForgetLineEnds();

 private:
  friend class TEditorUndoObj;

  TEditorScreenStrings();
  ~TEditorScreenStrings() override = default;

  TextPosition Clamped(TextPosition position) const;
  std::string TextBetween(TextPosition from, TextPosition to) const;
  // Changes the text, and returns the edit that takes this back. The line history knows of it already; the version is
  // the one before. The caller colours the rows afterwards, by UpdateColouring.
  TUndoData Replace(TextPosition from, TextPosition to, std::string_view text, int versionBefore);
  TUndoData TakeBack(const TUndoData& edit);
  void ReplaceRows(TextPosition from, TextPosition to, std::string_view text, TUndoData& inverse);
  void MoveBookmark(TRowMark mark, int row);
  // Where the text of a line begins that the user had before he put something in front of it.
  std::int64_t OwnTextStart(int row) const;
  // Where an edit takes the lines.
  LineMap LinesAfter(TextPosition from, TextPosition to, std::string_view text) const;
  bool OnlyMovesLines(TextPosition from, TextPosition to, std::string_view text) const;
  // All of the lines that an edit changes, before and after it.
  struct LinesChange {
    std::string before, now;
  };
  LinesChange LinesWith(TextPosition from, TextPosition to, std::string_view text) const;
  void ShortenHistory();
  // Adds the changed rows to the draw information.
  void AddDrawInfo(int startRow, int deletedRows, int insertedRows);
  void UpdateColouring(int startRow, int insertedRows);
  int UpdateBrackets(int index, int firstKept, bool invalidate);

  // A row by its logical line and how many rows down it is in that.
  struct RowPlace {
    int line;
    int down;
  };
  RowPlace PlaceOf(int row) const;
  int RowAt(RowPlace place) const;
  // The row that was there in an earlier version of the lines.
  int RowNow(RowPlace place, int version) const;
  // The other editors stay at their text while one edits.
  struct Views {
    struct View {
      EditorClient* client;
      RowPlace top, caret;
      int column;
    };
    std::vector<View> all;
    int version = 0;
    double history = 0;  // since when it is known
  };
  void NoteViews();
  void KeepViews(const Views& views);

  // Cuts a logical line into rows; the text stays where its owner keeps it.
  void AppendLine(RowStore& rows, const TextOwner& owner, std::string_view line, int breakLength,
                  TRowAttribute attribute) const;
  // Cuts the text of an edit, going on with the rows from `next` as long as their cuts change.
  RowStore WrapEdited(std::string text, bool joinsNext, int& next) const;
  void Rewrap();
  void WrapChanged();
  void UpdateEnded() override;
  template <class Work>
  void ForClients(Work work);

  std::vector<EditorClient*> clients_;
  TDrawInfo drawInfo_;
  TEditorUndoObj undo_{*this};
  bool wordWrap_ = false;
  int wrappedTabWidth_ = 0;
  TEditorWrapOption wrapOption_;
  LineHistory history_;
  std::string setLineEnds_;  // instead of the file's, from this version of the lines on
  int lineEndsVersion_ = 0;
  std::array<int, 10> bookmarkPuts_{};  // how often the user or a script has put or removed each
  Views views_;                         // when the change began
  std::int64_t ownTextStart_ = -1;      // of the line that the last edit stood before, in bytes of the whole text
};

// Repaints in an editor what the last edit changed and scrolls the rows behind it.
void RepaintChange(const TDrawInfo& info, EditorClient& editor);

}  // namespace vexlor
