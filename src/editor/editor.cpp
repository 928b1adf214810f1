#include "editor/editor.h"

#include <QMenu>

#include "editor/editor_fountain.h"
#include "editor/editor_lines.h"
#include "editor/margins.h"
#include "editor/popup_menu.h"
#include "editor/screen_strings.h"
#include "editor/settings_objects.h"
#include "editor/still_scroll_bar.h"
#include "editor/view_info.h"

namespace vexlor {

namespace {

std::bitset<256> DefaultDelimiters() {
  std::bitset<256> bytes;
  auto add = [&](int first, int last) {
    for (int byte = first; byte <= last; ++byte) bytes.set(byte);
  };
  add(0x00, 0x2F);
  add(0x3A, 0x40);
  add(0x5B, 0x5E);
  add(0x60, 0x60);
  add(0x7B, 0x80);
  add(0xA0, 0xA5);
  add(0xFD, 0xFF);
  return bytes;
}

}  // namespace

TEditor::TEditor(QWidget* parent)
    : QAbstractScrollArea(parent),
      text_(TEditorScreenStrings::Create(*this)),
      lines_(std::make_unique<TEditorStrings>(*this)),
      caret_(std::make_unique<TEditorCaret>()),
      imagebar_(std::make_unique<TEditorImagebar>()),
      leftbar_(std::make_unique<TEditorLeftbar>()),
      margin_(std::make_unique<TEditorMargin>()),
      marks_(std::make_unique<TEditorMarks>()),
      ruler_(std::make_unique<TEditorRuler>()),
      speed_(std::make_unique<TEditorSpeed>()),
      view_(std::make_unique<TEditorViewInfo>()),
      margins_(std::make_unique<EditorMargins>(*this)),
      delimiters_(DefaultDelimiters()) {
  font_.Color = clBlack;
  for (TNotifyPersistent* settings : std::initializer_list<TNotifyPersistent*>{
           caret_.get(), imagebar_.get(), leftbar_.get(), margin_.get(), marks_.get(), ruler_.get(), view_.get()}) {
    settings->OnChange = [this](TPersistent* sender) { ViewChanged(sender); };
  }

  setFrameStyle(QFrame::StyledPanel | QFrame::Sunken);
  setFocusPolicy(Qt::StrongFocus);
  setAttribute(Qt::WA_InputMethodEnabled);
  setHorizontalScrollBar(new StillScrollBar(Qt::Horizontal));
  setVerticalScrollBar(new StillScrollBar(Qt::Vertical));
  setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
  setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
  viewport()->setAttribute(Qt::WA_OpaquePaintEvent);
  viewport()->setMouseTracking(true);
  viewport()->setCursor(Qt::IBeamCursor);
  connect(&blink_, &QTimer::timeout, this, [this] {
    caretLit_ = !caretLit_;
    viewport()->update(shownCaret_);
  });

  ownMenu_ = std::make_unique<TEditorPopupMenu>(this);
  popupMenu_ = ownMenu_.get();
  InitView();
}

TEditor::~TEditor() {
  if (fountain_) fountain_->NotifyEvents.Remove(this);
  text_->Release(*this);
}

TEditorWrapOption& TEditor::GetWrapOption() const {
  return text_->WrapOption();
}

// Every settings object but Speed reports here.
void TEditor::ViewChanged(TPersistent* sender) {
  if (sender == marks_.get()) margin_->SetUnderline(marks_->Underline->Visible ? 1 : 0);
  if (sender == view_.get() || sender == fountain_) text_->InitBrackets();
  if (sender == caret_.get()) {
    text_->TabWidthChanged();
    AdjustColumn(false, -1);  // other tabs may have moved a character under the caret
  }
  InitView();
  UpdateCaret();
}

void TEditor::SetColor(TColor color) {
  if (color == color_) return;
  color_ = color;
  Invalidate();
}

void TEditor::FontChanged() {
  InitView();
  UpdateCaret();
}

void TEditor::SetFont(const TFont& font) {
  if (font == font_) return;
  font_ = font;
  FontChanged();
}

void TEditor::SetKanjiFontName(const std::string& name) {
  if (name == kanjiFontName_) return;
  kanjiFontName_ = name;
  FontChanged();
}

void TEditor::SetKanjiXMargin(int pixels) {
  if (pixels == kanjiXMargin_) return;
  kanjiXMargin_ = pixels;
  FontChanged();
}

void TEditor::SetKanjiYMargin(int pixels) {
  if (pixels == kanjiYMargin_) return;
  kanjiYMargin_ = pixels;
  FontChanged();
}

void TEditor::SetKanjiSizeMargin(int pixels) {
  if (pixels == kanjiSizeMargin_) return;
  kanjiSizeMargin_ = pixels;
  FontChanged();
}

void TEditor::SetOutline(bool on) {
  if (on == outline_) return;
  outline_ = on;
  Invalidate();
}

void TEditor::SetBorder(bool on) {
  setFrameShape(on ? QFrame::StyledPanel : QFrame::NoFrame);
}

void TEditor::SetScrollBars(TScrollStyle style) {
  if (style == scrollBars_) return;
  scrollBars_ = style;
  auto policy = [](bool on) { return on ? Qt::ScrollBarAlwaysOn : Qt::ScrollBarAlwaysOff; };
  setHorizontalScrollBarPolicy(policy(style == ssHorizontal || style == ssBoth));
  setVerticalScrollBarPolicy(policy(style == ssVertical || style == ssBoth));
  InitView();
}

void TEditor::SetHitStyle(TEditorHitStyle style) {
  if (style == hitStyle_) return;
  CleanSelection();
  hitStyle_ = style;
}

void TEditor::SetImageDigits(TImageList images) {
  imageDigits_ = std::move(images);
  if (imagebar_->Visible) Invalidate();
}

void TEditor::SetImageMarks(TImageList images) {
  imageMarks_ = std::move(images);
  if (imagebar_->Visible) Invalidate();
}

SortedStrings& TEditor::GetReserveWordList() const {
  return view_->Fountain()->ReserveWordList;
}

void TEditor::SetReserveWordList(const SortedStrings& words) {
  GetReserveWordList().Assign(words);
  text_->InitBrackets();
  Invalidate();
}

void TEditor::SetFountain(TFountain* fountain) {
  if (fountain == fountain_) return;
  if (fountain_) {
    fountain_->NotifyEvents.Remove(this);
    disconnect(fountain_, nullptr, this, nullptr);
  }
  fountain_ = fountain;
  if (fountain_) {
    fountain_->NotifyEvents.Add(this, [this](TPersistent* sender) { ViewChanged(sender); });
    connect(fountain_, &QObject::destroyed, this, [this] {
      fountain_ = nullptr;
      text_->InitBrackets();
      Invalidate();
    });
  }
  text_->InitBrackets();
  Invalidate();
}

TFountain* TEditor::GetActiveFountain() const {
  return fountain_ ? fountain_ : view_->Fountain();
}

void TEditor::SetPopupMenu(QMenu* menu) {
  popupMenu_ = menu;
  if (menu != ownMenu_.get()) ownMenu_.reset();
}

void TEditor::SetReadOnly(bool on) {
  if (on == readOnly_ || GetSelDragging()) return;
  EndComposition();
  readOnly_ = on;
  setAttribute(Qt::WA_InputMethodEnabled, !on);
  if (on && GetSelected()) SetCursorState(mcClient);
}

void TEditor::SetOverWrite(bool on) {
  if (on == overWrite_) return;
  overWrite_ = on;
  UpdateCaret();
}

bool TEditor::GetWordWrap() const {
  return text_->GetWordWrap();
}
void TEditor::SetWordWrap(bool on) {
  text_->SetWordWrap(on);
}
int TEditor::GetUndoListMax() const {
  return text_->UndoObj().GetListMax();
}
void TEditor::SetUndoListMax(int count) {
  text_->UndoObj().SetListMax(count);
}

// The text.

void TEditor::ExchangeList(TEditor& other) {
  if (other.text_ == text_) return;
  CleanSelection();
  selectionState_ = sstNone;
  text_->Release(*this);
  text_ = other.text_;
  text_->Reference(*this);
  InitView();
}

void TEditor::Clear() {
  lines_->Clear();
}
bool TEditor::GetUpdating() const {
  return lines_->GetUpdating();
}
int TEditor::GetListCount() const {
  return text_->GetCount();
}

std::string TEditor::GetListString(int row) const {
  return std::string(ListStr(row));
}

std::string_view TEditor::ListStr(int row) const {
  return row >= 0 && row < text_->GetCount() ? text_->Get(row) : std::string_view();
}

TRowAttributeData TEditor::GetListData(int row) const {
  return row >= 0 && row < text_->GetCount() ? text_->GetState(row) : TRowAttributeData();
}

TRowAttribute TEditor::ListRows(int row) const {
  return row >= 0 && row < text_->GetCount() ? text_->GetRows(row) : raEof;
}

int TEditor::GetTextLen() const {
  return static_cast<int>(text_->TextLength());
}

bool TEditor::CanUndo() const {
  return text_->UndoObj().CanUndo();
}
bool TEditor::Modified() const {
  return text_->UndoObj().Modified();
}
void TEditor::SetModified(bool on) {
  text_->UndoObj().SetModified(on);
}
bool TEditor::CanRedo() const {
  return text_->UndoObj().CanRedo();
}

void TEditor::Undo() {
  text_->Undo();
}

void TEditor::Redo() {
  text_->Redo();
}

void TEditor::DoChanging() {
  if (OnChanging) OnChanging(*this);
}

void TEditor::DoChange() {
  const TDrawInfo& info = text_->DrawInfo();
  const bool edited = info.Valid;
  // Another view's edit must not leave a selection on other text than the user has seen selected.
  if (edited && info.StartRow <= drawn_.endRow && !InCaretUpdate()) CleanSelection();
  RepaintChange(info, *this);
  if (leftbar_->Visible && leftbar_->ShowNumber && margins_->AdjustLeftbarColumn()) {
    InitView();
  } else {
    InitScroll();
  }
  if (!edited) return;
  FitToText();
  if (OnChange) OnChange(*this);
}

void TEditor::SetUpdating(bool updating) {
  viewport()->setUpdatesEnabled(!updating);
  if (!updating) UpdateCaret();
}

// Row marks.

TRowMarks TEditor::GetListRowMarks(int row) const {
  return row >= 0 && row < text_->GetCount() ? text_->GetRowMarks(row) : 0;
}

void TEditor::SetListRowMarks(int row, TRowMarks marks) {
  if (row < 0 || row >= text_->GetCount() || marks == text_->GetRowMarks(row)) return;
  text_->SetRowMarks(row, marks);
  for (EditorClient* client : text_->Clients()) client->InvalidateRow(row, row);
}

void TEditor::PutRowMark(int row, TRowMark mark) {
  if (mark <= rm9) DeleteRowMark(GetRowMarkIndex(mark), mark);
  SetListRowMarks(row, GetListRowMarks(row) | MarkBit(mark));
}

void TEditor::DeleteRowMark(int row, TRowMark mark) {
  SetListRowMarks(row, GetListRowMarks(row) & ~MarkBit(mark));
}

void TEditor::GotoRowMark(TRowMark mark) {
  const int row = GetRowMarkIndex(mark);
  if (row < 0) return;
  CleanSelection();  // what is typed next must not replace a text far from the caret
  if (row < topRow_ || row >= topRow_ + rowCount_) SetTopRow(row - rowCount_ / 2);
  SetRow(row);
}

int TEditor::GetRowMarkIndex(TRowMark mark) const {
  return text_->FindRowMark(mark);
}

// Measures.

void TEditor::InitDrawInfo() {
  cells_.SetFonts({font_, kanjiFontName_, {kanjiXMargin_, kanjiYMargin_}, kanjiSizeMargin_, margin_->Character});
  colWidth_ = cells_.ColWidth();
  charHeight_ = cells_.CharHeight();
  rowHeight_ = charHeight_ + margin_->Line + margin_->Underline();
  margins_->AdjustLeftbarColumn();
  // The margins of 5 pixels and half a column keep the last row and column clear of the edge.
  const int frame = 2 * frameWidth();
  rowCount_ = std::max(1, (viewport()->height() + frame - TopMargin() - 5) / rowHeight_);
  colCount_ = std::max(1, (viewport()->width() + frame - LeftMargin() - colWidth_ / 2) / colWidth_);
}

// The scroll bars' ranges hold what can stand in the first row and column.
void TEditor::InitScroll() {
  const QSignalBlocker vertical(verticalScrollBar()), horizontal(horizontalScrollBar());
  const RowPosition top = TopRowCol();
  topRow_ = std::min(topRow_, text_->GetCount());
  topCol_ = std::min(topCol_, LastTopCol());
  if (TopRowCol() != top) Invalidate();
  verticalScrollBar()->setRange(0, text_->GetCount());
  verticalScrollBar()->setPageStep(rowCount_);
  verticalScrollBar()->setValue(topRow_);
  horizontalScrollBar()->setRange(0, LastTopCol());
  horizontalScrollBar()->setPageStep(colCount_);
  horizontalScrollBar()->setValue(topCol_);
}

int TEditor::LongestRowInSight(int atLeast) const {
  const int end = std::min(topRow_ + rowCount_, text_->GetCount()),
            widest = std::max(text_->GetColumnRules().tabWidth, 1);
  for (int row = topRow_; row < end; ++row) {
    const std::string_view text = ListStr(row).substr(0, kMaxColumns);
    if (static_cast<int>(text.size()) * widest > atLeast) atLeast = std::max(atLeast, ExpandTabLength(text));
  }
  return std::min(atLeast, kMaxColumns);
}

// Usually the same for all texts; only a longer row that is in sight, or holds the caret, can be followed further.
int TEditor::LastTopCol() const {
  constexpr int kUsualColumns = 1000;
  return std::max(0, std::max(LongestRowInSight(kUsualColumns), col_) - colCount_ / 2);
}

void TEditor::InitView() {
  InitDrawInfo();
  InitScroll();
  Invalidate();
}

int TEditor::LeftMargin() const {
  return margins_->LeftMargin();
}
int TEditor::TopMargin() const {
  return margins_->TopMargin();
}
bool TEditor::InitBracketsFull() const {
  return speed_->InitBracketsFull;
}

int TEditor::ScreenRowCount() const {
  const QScreen* screen = this->screen();
  return (screen ? screen->size().height() : 1080) / std::max(1, rowHeight_);
}

ColumnRules TEditor::GetColumnRules() const {
  return {caret_->TabSpaceCount, 0, &delimiters_};
}

EditorClient::Numbers TEditor::ShownNumbers() const {
  if (!leftbar_->Visible || !leftbar_->ShowNumber) return Numbers::None;
  // Without word wrap both are the same, and row numbers change less often.
  return leftbar_->ShowNumberMode == nmLine && GetWordWrap() ? Numbers::Lines : Numbers::Rows;
}

// Repainting.

void TEditor::Invalidate() {
  shownCaret_ = {};
  viewport()->update();
  ShowCaretMarks();
}

void TEditor::InvalidateLine(int row) {
  if (row < topRow_ || row > LastRowInSight()) return;
  viewport()->update(LeftMargin(), RowTop(row), viewport()->width(), rowHeight_);
}

void TEditor::InvalidateRow(int first, int last) {
  if (first > last) std::swap(first, last);
  first = std::max(first, topRow_);
  last = std::min(last, LastRowInSight());
  if (first > last) return;
  // Row numbers stay when the rows' text changes, those of logical lines may not.
  const bool whole = first == topRow_ && last == LastRowInSight();
  const int left = whole || ShownNumbers() == Numbers::Lines ? 0 : LeftMargin();
  viewport()->update(left, RowTop(first), viewport()->width() - left, (last - first + 1) * rowHeight_);
  if (left > 0) viewport()->update(margins_->ImagebarRect(first, last));
}

void TEditor::InvalidateLeftbar(int first, int last) {
  viewport()->update(margins_->LeftbarRect(std::min(first, last), std::max(first, last)));
}

void TEditor::SetWindowRedraw(bool on) {
  if (!GetUpdating()) viewport()->setUpdatesEnabled(on);
}

}  // namespace vexlor
