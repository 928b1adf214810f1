#pragma once

#include <QAbstractScrollArea>
#include <QPixmap>
#include <QTimer>
#include <bitset>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "editor/cell_text.h"
#include "editor/editor_client.h"
#include "editor/positions.h"
#include "editor/row_attributes.h"
#include "editor/row_store.h"
#include "editor/styles.h"
#include "foundation/text_search.h"
#include "platform/fonts.h"
#include "platform/known_by_number.h"

class QMenu;
class QPainter;

namespace vexlor {

class EditorMargins;
class LineMap;
class SortedStrings;
class TEditorCaret;
class TEditorImagebar;
class TEditorLeftbar;
class TEditorMargin;
class TEditorMarks;
class TEditorPopupMenu;
class TEditorRuler;
class TEditorScreenStrings;
class TEditorSpeed;
class TEditorStrings;
class TEditorViewInfo;
class TEditorWrapOption;
class TFountain;
class TFountainParser;
class TPersistent;
// Pictures by number.
using TImageList = std::vector<QPixmap>;

// sstInit: a selection is anchored at the caret but holds nothing yet. sstHitSelected: a search hit.
enum TEditorSelectionState { sstNone, sstInit, sstSelected, sstHitSelected };

enum TEditorSelDragState { sdNone, sdInit, sdDragging };
enum TEditorMouseCursorState { mcClient, mcLeftMargin, mcTopMargin, mcInSel, mcDragging, mcDraggingCopy };

// A row piece that has just been drawn, for those who draw over it.
struct TDrawLine {
  QPainter& Canvas;
  std::string_view LineStr;  // the row with its tabs expanded; a wrapped row goes on with the next one
  int X;                     // of column 0, which may lie left of the view
  int Y;
  int Index;   // of the row
  QRect Rect;  // of the piece
  TEditorSelectionState Selected;
};

// The control that shows and edits one text. The text itself is shared: several editors can show one. Rows are
// screen rows, columns are bytes with tabs expanded, text offsets count a line break as two bytes.
class TEditor : public QAbstractScrollArea, public EditorClient, public KnownByNumber {
  Q_OBJECT

 public:
  explicit TEditor(QWidget* parent = nullptr);
  ~TEditor() override;

  // Settings. They are changed in place or with Assign, and the editor follows at once.
  TEditorCaret& Caret() const { return *caret_; }
  TEditorImagebar& Imagebar() const { return *imagebar_; }
  TEditorLeftbar& Leftbar() const { return *leftbar_; }
  TEditorMargin& Margin() const { return *margin_; }
  TEditorMarks& Marks() const { return *marks_; }
  TEditorRuler& Ruler() const { return *ruler_; }
  TEditorSpeed& Speed() const { return *speed_; }
  TEditorViewInfo& View() const { return *view_; }
  TEditorWrapOption& GetWrapOption() const;

  TColor Color() const { return color_; }
  void SetColor(TColor color);
  const TFont& Font() const { return font_; }
  void SetFont(const TFont& font);
  // The font of double-byte characters, where it differs, and how their pictures are moved and sized in pixels.
  const std::string& KanjiFontName() const { return kanjiFontName_; }
  void SetKanjiFontName(const std::string& name);
  int KanjiXMargin() const { return kanjiXMargin_; }
  void SetKanjiXMargin(int pixels);
  int KanjiYMargin() const { return kanjiYMargin_; }
  void SetKanjiYMargin(int pixels);
  int KanjiSizeMargin() const { return kanjiSizeMargin_; }
  void SetKanjiSizeMargin(int pixels);
  bool Outline() const { return outline_; }
  void SetOutline(bool on);
  bool HasBorder() const { return frameShape() != QFrame::NoFrame; }
  void SetBorder(bool on);
  TScrollStyle ScrollBars() const { return scrollBars_; }
  void SetScrollBars(TScrollStyle style);
  TEditorHitStyle HitStyle() const { return hitStyle_; }
  void SetHitStyle(TEditorHitStyle style);
  bool WantReturns() const { return wantReturns_; }
  void SetWantReturns(bool on) { wantReturns_ = on; }
  bool WantTabs() const { return wantTabs_; }
  void SetWantTabs(bool on) { wantTabs_ = on; }
  // A background picture stands still while the text scrolls.
  bool HoldTilingMode() const { return holdTilingMode_; }
  void SetHoldTilingMode(bool on) { holdTilingMode_ = on; }
  // Pictures of the row marks 0 to 9 and 10 to 15 in place of the built-in ones.
  const TImageList& ImageDigits() const { return imageDigits_; }
  void SetImageDigits(TImageList images);
  const TImageList& ImageMarks() const { return imageMarks_; }
  void SetImageMarks(TImageList images);
  SortedStrings& GetReserveWordList() const;
  void SetReserveWordList(const SortedStrings& words);
  TFountain* Fountain() const { return fountain_; }
  void SetFountain(TFountain* fountain);
  // The assigned fountain, else the one that View describes.
  TFountain* GetActiveFountain() const override;
  // The menu on the right mouse button. The editor doesn't own a menu given to it; nullptr shows none.
  QMenu* PopupMenu() const { return popupMenu_; }
  void SetPopupMenu(QMenu* menu);

  bool ReadOnly() const { return readOnly_; }
  void SetReadOnly(bool on);
  bool OverWrite() const { return overWrite_; }
  void SetOverWrite(bool on);
  // Belongs to the text: undoing everything since it was set to false makes it false again.
  bool Modified() const;
  void SetModified(bool on);
  bool GetWordWrap() const;
  void SetWordWrap(bool on);
  int GetUndoListMax() const;
  void SetUndoListMax(int count);
  TEditorSelectionMode SelectionMode() const { return selectionMode_; }
  void SetSelectionMode(TEditorSelectionMode mode);
  // Bytes that separate words.
  const std::bitset<256>& Delimiters() const { return delimiters_; }
  void SetDelimiters(const std::bitset<256>& bytes) { delimiters_ = bytes; }

  // Events, each with the editor as sender. Key and character can be changed; 0 swallows them.
  using NotifyEvent = std::function<void(TEditor&)>;
  using KeyEvent = std::function<void(TEditor&, std::uint16_t& key, Qt::KeyboardModifiers shift)>;
  using KeyPressEvent = std::function<void(TEditor&, char& key)>;
  using MouseEvent = std::function<void(TEditor&, const QMouseEvent&)>;
  NotifyEvent OnCaretMoved;
  NotifyEvent OnChange;
  NotifyEvent OnChanging;
  NotifyEvent OnClick;
  NotifyEvent OnDblClick;  // without it, a double click selects a word
  NotifyEvent OnEnter;
  NotifyEvent OnExit;
  NotifyEvent OnSelectionModeChange;
  NotifyEvent OnTopColChange;
  NotifyEvent OnTopRowChange;
  std::function<void(TEditor&, bool selected)> OnSelectionChange;
  KeyEvent OnKeyDown;
  KeyEvent OnKeyUp;
  KeyPressEvent OnKeyPress;
  MouseEvent OnMouseDown;
  MouseEvent OnMouseMove;
  MouseEvent OnMouseUp;
  std::function<void(TEditor&, QPoint)> OnMiddleClick;  // without it, what is selected anywhere is pasted there
  // Scrolls in the editor's place when it gives true.
  std::function<bool(TEditor&, const QWheelEvent&)> OnMouseWheel;
  std::function<void(TEditor&, const TDrawLine&)> OnDrawLine;
  // Stands around every event: calls `handle`, or keeps the event from the editor.
  std::function<bool(TEditor&, QEvent& event, const std::function<bool()>& handle)> OnEvent;
  // Gives the background picture; a null one means none.
  std::function<QPixmap(TEditor&)> OnTiling;

  // The text. Lines presents it as logical lines.
  TEditorStrings& Lines() const { return *lines_; }
  TEditorScreenStrings& ScreenStrings() const override { return *text_; }
  // Shows the other editor's text from now on.
  void ExchangeList(TEditor& other);
  void Clear();
  bool GetUpdating() const;
  int GetListCount() const;
  std::string GetListString(int row) const;
  // The same in place, until the text changes.
  std::string_view ListStr(int row) const;
  TRowAttributeData GetListData(int row) const;
  TRowAttribute ListRows(int row) const;
  int GetTextLen() const;

  // Caret and view.
  int Row() const { return row_; }
  int Col() const { return col_; }
  void SetRow(int row) override;
  void SetCol(int column) override;
  RowPosition RowCol() const { return {row_, col_}; }
  void SetRowCol(RowPosition position);
  // The caret's place in the text.
  LinePosition LineCol() const { return RowColToLineCol(*this, RowCol()); }
  int TopRow() const { return topRow_; }
  int TopCol() const { return topCol_; }
  void SetTopRow(int row) override;
  void SetTopCol(int column) override;
  void ScrollSideways(int columns);
  RowPosition TopRowCol() const { return {topRow_, topCol_}; }
  void SetTopRowCol(RowPosition position);
  // Whole rows and columns that fit in the view.
  int RowCount() const { return rowCount_; }
  // The last row of which anything can be seen.
  int LastRowInSight() const { return topRow_ + (viewport()->height() - TopMargin()) / rowHeight_; }
  int ColCount() const { return colCount_; }
  int ColWidth() const { return colWidth_; }
  int CharHeight() const { return charHeight_; }
  int GetRowHeight() const { return rowHeight_; }
  int LeftMargin() const;
  int TopMargin() const;
  // The caret's place in the viewport.
  QPoint CaretPos() const;
  // Shows the caret at once and begins a new blink.
  void CaretBlinkUpdate();
  // Scrolls the caret into the view.
  void ScrollCaret();
  void Invalidate();
  // Between false and true nothing is drawn.
  void SetWindowRedraw(bool on);

  // Between places in the view, rows, logical lines and bytes.
  int RowToLines(int row) const;
  int LinesToRow(int line) const;
  // A row's column as a byte of its logical line.
  int ColToChar(RowPosition position) const;
  // The row may lie before or behind the text.
  RowPosition PosToRowCol(QPoint point, bool nearest) const;
  // None where no character stands under the point.
  std::optional<TextPosition> ListInfoFromPos(QPoint point) const;
  std::optional<LinePosition> StrInfoFromPos(QPoint point) const;
  int CharFromPos(QPoint point) const;
  std::string ExpandTab(std::string_view text) const;
  int ExpandTabLength(std::string_view text) const;
  std::string ExpandListStr(int row) const;
  int ExpandListLength(int row) const;
  // A TColumnKind for each column.
  std::string StrToAttributes(std::string_view text) const;

  // Selection.
  int GetSelStart() const;
  void SetSelStart(int offset);
  int GetSelLength() const;
  void SetSelLength(int length);
  std::string GetSelText() const;
  void SetSelText(std::string text) { SetSelTextBuf(std::move(text)); }
  // Where the selection was begun. The caret is at its other end, unless a click on a line's number has selected the
  // line.
  RowPosition SelAnchor() const { return {anchor_.row, anchorCol_}; }
  int HitSelLength() const { return hitSelLength_; }
  void SetHitSelLength(int length);
  void HitToSelected();
  bool GetSelected() const { return selectionState_ == sstSelected; }
  // True without a selection, and when one has come back to where it was begun.
  bool IsSelectionEmpty() const;
  bool GetHitSelected() const { return selectionState_ == sstHitSelected; }
  // Whether the caret is where a hit leaves it. The line to which a message has led looks like a hit, too, but has the
  // caret somewhere in it, and a script may have moved the caret away from one: commands at the caret mean the word
  // there then.
  bool IsCaretAtHit() const;
  // For a command that works on what is selected, else on the hit at the caret, else on the word there: that hit
  // becomes the selection, and any other is no longer shown.
  void SelectHitAtCaret();
  bool GetSelectedData() const { return selectionState_ >= sstSelected; }
  bool GetSelectedDraw() const { return GetSelected() || (GetHitSelected() && hitStyle_ == hsDraw); }
  bool GetSelDragging() const { return selDragState_ == sdDragging; }
  void InitSelection();
  void SetSelection();
  void CleanSelection() override;
  void SelectAll();
  bool IsSelectedArea(RowPosition position) const;
  bool TouchesSelection(RowPosition gap) const;
  bool CanSelDrag() const;
  void CopyToClipboard();
  void PasteSelectionAt(QPoint point);
  void CutToClipboard();
  void PasteFromClipboard();
  // As a box, whatever it was copied as.
  void PasteBox();

  // The token or word under a point or at the caret: its kind, its text, or selecting it. With "Bracket" a
  // comment or string that began on an earlier row counts as one token.
  char TokenFromPos(QPoint point) const;
  char TokenBracketFromPos(QPoint point) const;
  std::string TokenStringFromPos(QPoint point) const;
  std::string TokenStringBracketFromPos(QPoint point) const;
  std::string WordFromPos(QPoint point) const;
  void SelectTokenFromPos(QPoint point);
  void SelectTokenBracketFromPos(QPoint point);
  void SelectWordFromPos(QPoint point);
  // The word whose letter the mouse was last pressed on.
  void SelectClickedWord();
  char TokenFromCaret() const { return TokenFromPos(CaretPos()); }
  char TokenBracketFromCaret() const { return TokenBracketFromPos(CaretPos()); }
  std::string TokenStringFromCaret() const { return TokenStringFromPos(CaretPos()); }
  std::string TokenStringBracketFromCaret() const { return TokenStringBracketFromPos(CaretPos()); }
  std::string WordFromCaret() const { return WordFromPos(CaretPos()); }
  void SelectTokenFromCaret() { SelectTokenFromPos(CaretPos()); }
  void SelectTokenBracketFromCaret() { SelectTokenBracketFromPos(CaretPos()); }
  void SelectWordFromCaret() { SelectWordFromPos(CaretPos()); }

  // Editing. Each call is one step of undo.
  void PutStringToLine(const std::string& text);
  void SetSelTextBuf(std::string text);
  // Replaces a part of the text and puts the caret behind what came in its place (see ReplaceText of the text).
  void Replace(TextPosition from, TextPosition to, std::string_view text, const LineMap* lines = nullptr);
  void SetSelTextBox(const std::string& text);
  // Gives the selected box other lines in place of those of GetSelText. Rows that get nothing keep their length.
  void ChangeSelectedBox(const std::string& text);
  void DeleteSelection();
  void ClearSelection() { DeleteSelection(); }
  void DeleteRow(int row);
  void SelIndent();
  void SelUnIndent();
  void SelTabIndent();
  void SelTabUnIndent();
  bool CanUndo() const;
  bool CanRedo() const;
  void Undo();
  void Redo();
  // Finds the next match and marks it as a hit.
  bool Search(const std::string& text, TSearchOptions options);

  // Row marks: 0 to 9 are bookmarks, each on one row at most.
  TRowMarks GetListRowMarks(int row) const;
  void SetListRowMarks(int row, TRowMarks marks);
  void PutRowMark(int row, TRowMark mark);
  void DeleteRowMark(int row, TRowMark mark);
  void GotoRowMark(TRowMark mark);
  int GetRowMarkIndex(TRowMark mark) const;

  // Keys as scripts and keyboard macros send them; the keyboard's own come the same way.
  void KeyDown(std::uint16_t key, Qt::KeyboardModifiers shift, bool repeated = false);
  void KeyUp(std::uint16_t key, Qt::KeyboardModifiers shift);
  // A character, whole or byte by byte.
  void KeyPress(std::string_view character, Qt::KeyboardModifiers shift = {});
  void KeyPress(char byte, Qt::KeyboardModifiers shift = {}) { KeyPress(std::string_view(&byte, 1), shift); }
  void PutImeText(const std::string& text);

  // Answers the messages of a multi-line edit control (edit_messages.h).
  std::intptr_t Perform(unsigned message, std::uintptr_t wParam = 0, std::intptr_t lParam = 0);

  // Draws text as the editor does, one column a byte, with the font for double-byte characters.
  void DrawTextRect(QPainter& canvas, const QRect& rect, int x, int y, std::string_view text,
                    const TextLook& look) const;

  // For the text, which tells all its editors of a change.
  void DoChanging() override;
  void DoChange() override;
  bool Focused() const override { return hasFocus(); }
  int GetRow() const override { return row_; }
  int GetCol() const override { return col_; }
  TextPosition CaretPosition() const override { return {row_, static_cast<std::size_t>(CaretIndex())}; }
  int GetTopRow() const override { return topRow_; }
  int GetRowCount() const override { return rowCount_; }
  int ScreenRowCount() const override;
  bool InitBracketsFull() const override;
  ColumnRules GetColumnRules() const override;
  void SetSelIndex(int fromRow, std::int64_t offset) override;
  // Between the two the caret's moves are followed by one scroll into view and one event at the end.
  void CaretBeginUpdate() override { ++caretUpdates_; }
  void CaretEndUpdate() override;
  bool InCaretUpdate() const override { return caretUpdates_ > 0; }
  void SetUpdating(bool updating) override;
  void InitView() override;
  void InvalidateLine(int row) override;
  void InvalidateRow(int first, int last) override;
  void LineScroll(int row, int count) override;
  void InvalidateLeftbar(int first, int last) override;
  Numbers ShownNumbers() const override;

  QVariant inputMethodQuery(Qt::InputMethodQuery query) const override;

 protected:
  bool event(QEvent* event) override;
  bool viewportEvent(QEvent* event) override;
  bool focusNextPrevChild(bool next) override;
  void paintEvent(QPaintEvent* event) override;
  void resizeEvent(QResizeEvent* event) override;
  void scrollContentsBy(int dx, int dy) override;
  void keyPressEvent(QKeyEvent* event) override;
  void keyReleaseEvent(QKeyEvent* event) override;
  void inputMethodEvent(QInputMethodEvent* event) override;
  bool eventFilter(QObject* object, QEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;
  void mouseDoubleClickEvent(QMouseEvent* event) override;
  void wheelEvent(QWheelEvent* event) override;
  void contextMenuEvent(QContextMenuEvent* event) override;
  void focusInEvent(QFocusEvent* event) override;
  void focusOutEvent(QFocusEvent* event) override;

 private:
  // The part of a selection that is shown: rows and columns, the last column exclusive.
  struct DrawnRange {
    int startRow = 0, endRow = 0, startCol = 0, endCol = 0;
    bool operator==(const DrawnRange&) const = default;
  };

  void ViewChanged(TPersistent* sender);
  void InitDrawInfo();
  void InitScroll();
  // In columns, and no less than `atLeast`.
  int LongestRowInSight(int atLeast) const;
  int LastTopCol() const;
  void FontChanged();

  // Caret (caret.cpp).
  int ByteToColumn(int row, int byte) const;
  int ColumnToByte(int row, int column) const;
  int RowLength(int row) const;
  // The columns of a row as far as they can be shown.
  int RowColumns(int row) const;
  int CaretIndex() const;
  void PlaceCaret(TextPosition position);
  void LeaveWrappedRow();
  bool IsCaretFree() const;
  void AdjustColumn(bool vertical, int direction);
  void FitColumn(bool vertical, int direction);
  void UpdateCaret();
  void MoveCaret();
  bool IsCaretNoClient() const;
  QRect CaretRect() const;
  QRect UnderlineRect(int row) const;
  void ShowCaretMarks();
  void LiftCaretMarks();

  // Drawing (drawing.cpp).
  struct PaintedRow;
  void PaintRect(QPainter& canvas, const QRect& rect);
  void PaintText(QPainter& canvas, const QRect& area);
  void CutRow(PaintedRow& row, const QRect& area) const;
  void PaintTokens(QPainter& canvas, const PaintedRow& row, const QRect& area, TFountainParser& parser);
  void PaintRowEnd(QPainter& canvas, const PaintedRow& row, const QRect& area) const;
  void PaintEof(QPainter& canvas, int x, int y) const;
  struct ComposedCharacter {
    int at;  // in preedit_
    std::string text;
    QPoint place;
  };
  std::vector<ComposedCharacter> PlacePreedit() const;
  QPoint PreeditCursorPos() const;
  void PaintPreedit(QPainter& canvas);
  void EndComposition();
  TextLook SelectionLook() const;
  int RowTop(int row) const { return TopMargin() + (row - topRow_) * rowHeight_; }

  // Keys and mouse (input.cpp, typing.cpp, mouse.cpp).
  void PageVScroll(int delta);
  RowPosition GapAt(QPoint point) const;
  void OfferSelection();
  bool ArrowsChangeLines() const;
  void MoveLeft();
  void MoveRight();
  void MoveVertically(int direction, bool scroll);
  std::vector<int> WordStarts(int row) const;
  RowPosition FindNextWordStart(RowPosition from, int direction) const;
  void DeleteKey();
  void TypeByte(char character, Qt::KeyboardModifiers shift);
  void BackspaceKey();
  void TabKey();
  void ReturnKey(bool above);
  bool UnIndentByBackspace();
  std::string IndentForReturn(bool emptyRow) const;
  bool TabGivesBlanks(int row, bool typed) const;
  bool IsLineStart(int row) const;
  int TabbedTopSpace(std::string_view text) const;
  void SetCursorState(TEditorMouseCursorState state);
  int ByteAt(int row, int column) const;
  int LastCaretRow() const;
  int RowFromChar(int offset) const;
  void Press(QPoint point, bool extend);
  void PressNumber(int row, bool extend);
  bool HasMoved(QPoint point) const;
  void ExtendTo(QPoint point);
  void FollowDrag(QPoint point, bool copy);

  // Selection (selection.cpp, mouse.cpp).
  void StartSelection();
  void UpdateSelection();
  void InvalidateSelection(const DrawnRange& before);
  // The bytes of a row between two columns of a box, by the rules for tabs and double-byte characters.
  std::pair<int, int> BoxPart(int row) const;
  bool SelectedColumns(int row, int& from, int& to) const;
  void FitToText();
  void GoToSelEnd();
  std::string TextBetween(TextPosition from, TextPosition to) const;
  void SelectLines(int anchor, int row);
  void EndSelDrag(QPoint point, bool copy);
  void CancelSelDrag();

  // Tokens (token_queries.cpp).
  enum class TokenQuery { Plain, Bracket, Word };
  struct FoundToken {
    TextPosition start;
    std::string text;
    char kind = 0;
  };
  FoundToken FindToken(QPoint point, TokenQuery query) const;
  void SelectToken(QPoint point, TokenQuery query);

  // Editing (editing.cpp, indenting.cpp).
  void InsertText(std::string text, bool overWrite);
  TextPosition OverWriteEnd(TextPosition from, int columns, std::string& text) const;
  void ReplaceBox(const std::vector<std::string>& texts);
  std::string BlanksBeforeCaret() const;
  // What an indenting command does to a line: bytes that are replaced by others.
  struct LineChange {
    std::size_t from = 0, to = 0;
    std::string text;
  };
  bool SelectsLines() const;
  // What the Tab key puts before every selected line, or takes back.
  void IndentSelectedLines(bool back);
  using LineCommand = std::function<std::optional<LineChange>(std::string_view line, int edge)>;
  void ChangeLines(const LineCommand& command, bool tabs);
  bool StaysInRow(std::string_view line, const LineChange& change) const;

  TEditorScreenStrings* text_;
  std::unique_ptr<TEditorStrings> lines_;
  std::unique_ptr<TEditorCaret> caret_;
  std::unique_ptr<TEditorImagebar> imagebar_;
  std::unique_ptr<TEditorLeftbar> leftbar_;
  std::unique_ptr<TEditorMargin> margin_;
  std::unique_ptr<TEditorMarks> marks_;
  std::unique_ptr<TEditorRuler> ruler_;
  std::unique_ptr<TEditorSpeed> speed_;
  std::unique_ptr<TEditorViewInfo> view_;
  std::unique_ptr<EditorMargins> margins_;
  mutable CellText cells_;

  TFountain* fountain_ = nullptr;
  QMenu* popupMenu_ = nullptr;
  std::unique_ptr<TEditorPopupMenu> ownMenu_;
  TColor color_ = clWhite;
  TFont font_;
  std::string kanjiFontName_;
  int kanjiXMargin_ = 0;
  int kanjiYMargin_ = 0;
  int kanjiSizeMargin_ = 0;
  TImageList imageDigits_;
  TImageList imageMarks_;
  std::bitset<256> delimiters_;
  TScrollStyle scrollBars_ = ssNone;
  TEditorHitStyle hitStyle_ = hsSelect;
  bool outline_ = false;
  bool wantReturns_ = true;
  bool wantTabs_ = true;
  bool holdTilingMode_ = false;
  bool readOnly_ = false;
  bool overWrite_ = false;

  int row_ = 0;
  int col_ = 0;
  int topRow_ = 0;
  int topCol_ = 0;
  int rowCount_ = 1;
  int colCount_ = 1;
  int colWidth_ = 1;
  int charHeight_ = 1;
  int rowHeight_ = 1;
  // The caret's byte where it stands further right than columns reach, else -1.
  int farIndex_ = -1;
  // The column that vertical moves return to, -1 for none.
  int rememberedCol_ = -1;

  int caretUpdates_ = 0;
  bool caretMoved_ = false;  // inside an update of the caret
  QTimer blink_;
  bool caretLit_ = true;
  // Where the caret and its marks in the ruler and under the row were shown last.
  QRect shownCaret_;
  int shownRow_ = -1;
  int shownCol_ = -1;
  // What the input method is composing at the caret.
  QString preedit_;
  int preeditCursor_ = 0;
  std::pair<int, int> preeditFocus_;  // the part that is being converted

  TEditorSelectionMode selectionMode_ = smLine;
  TEditorSelectionState selectionState_ = sstNone;
  TextPosition anchor_;
  int anchorCol_ = 0;
  TextPosition selBegin_;
  TextPosition selEnd_;  // exclusive
  DrawnRange drawn_;
  int hitSelLength_ = 0;
  bool selectingHit_ = false;
  int hitColumns_ = 0;  // the width of a hit that is shown as a caret

  RowPosition dragTop_;  // where the view stood when the selection was taken up
  TEditorSelDragState selDragState_ = sdNone;
  TEditorMouseCursorState cursorState_ = mcClient;
  bool mouseDown_ = false;
  bool middleClick_ = false;  // the middle button is down, and nothing was scrolled with it
  QPoint pressPoint_;
  int lineSelectAnchor_ = -1;  // while whole lines are being selected: a row of the first one
  bool keyRepeats_ = false;
  std::string typedBytes_;  // of a character that is coming byte by byte
};

}  // namespace vexlor
