// Keys, characters and the input method.

#include "platform/input.h"

#include <QInputMethod>

#include "editor/editor.h"
#include "editor/editor_fountain.h"
#include "editor/fountain.h"
#include "editor/fountain_parser.h"
#include "editor/popup_menu.h"
#include "editor/screen_strings.h"
#include "editor/settings_objects.h"
#include "platform/errors.h"
#include "platform/text.h"

namespace vexlor {

bool TEditor::event(QEvent* event) {
  // Shortcuts of the editor's own menu work without opening it, as far as its items apply now.
  if (event->type() == QEvent::ShortcutOverride && ownMenu_ &&
      static_cast<QKeyEvent*>(event)->modifiers() & Qt::ControlModifier &&
      static_cast<QKeyEvent*>(event)->key() != Qt::Key_Control)
    ownMenu_->SetMenu();
  const auto handle = [&] { return QAbstractScrollArea::event(event); };
  return OnEvent ? OnEvent(*this, *event, handle) : handle();
}

// What the mouse does.
bool TEditor::viewportEvent(QEvent* event) {
  const auto handle = [&] { return QAbstractScrollArea::viewportEvent(event); };
  return OnEvent ? OnEvent(*this, *event, handle) : handle();
}

bool TEditor::focusNextPrevChild(bool next) {
  return !wantTabs_ && QAbstractScrollArea::focusNextPrevChild(next);
}

void TEditor::keyPressEvent(QKeyEvent* event) {
  Guard([&] {
    const bool isReturn = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    if ((isReturn || event->key() == Qt::Key_Escape) && !wantReturns_) return event->ignore();
    KeyDown(ToVirtualKey(*event), event->modifiers(), event->isAutoRepeat());
    const std::string typed = KeyCharacters(*event);
    for (std::size_t i = 0, length; i < typed.size(); i += length) {
      length = CharacterLength(typed, i);
      KeyPress(std::string_view(typed).substr(i, length), event->modifiers());
    }
  });
}

void TEditor::keyReleaseEvent(QKeyEvent* event) {
  if (event->isAutoRepeat()) return;
  Guard([&] { KeyUp(ToVirtualKey(*event), event->modifiers()); });
}

void TEditor::KeyDown(std::uint16_t key, Qt::KeyboardModifiers shift, bool repeated) {
  if (mouseDown_ || selDragState_ != sdNone) {
    // The mouse is at work: only the drag of a selection listens to keys.
    if (!GetSelDragging()) return;
    if (key == VK_CONTROL) SetCursorState(mcDraggingCopy);
    if (key == VK_ESCAPE) return CancelSelDrag();
  }
  if (OnKeyDown) OnKeyDown(*this, key, shift);
  keyRepeats_ = repeated;
  if (shift & Qt::AltModifier) return;
  if (key == VK_DELETE) {
    if (!readOnly_) DeleteKey();
    return;
  }
  if (key < VK_PRIOR || key > VK_DOWN) return;

  const bool control = shift & Qt::ControlModifier, select = shift & Qt::ShiftModifier;
  const CaretUpdate update(*this);
  if (!select) {
    CleanSelection();
  } else if (!GetSelected()) {
    InitSelection();  // also in place of a search hit, which isn't a selection of the user's
  } else if (selectionMode_ == smLine) {
    GoToSelEnd();
  }
  const int page = (rowCount_ - 1) / 2 * (repeated ? speed_->PageVerticalRangeAc : speed_->PageVerticalRange);
  switch (key) {
    case VK_PRIOR:
      PageVScroll(-page);
      break;
    case VK_NEXT:
      PageVScroll(page);
      break;
    case VK_END:
      if (control) SetRow(text_->GetCount());
      PlaceCaret({row_, static_cast<std::size_t>(RowLength(row_))});
      break;
    case VK_HOME:
      if (control) SetRow(0);
      SetCol(0);
      break;
    case VK_RIGHT:
      LeaveWrappedRow();
      [[fallthrough]];
    case VK_LEFT:
      if (control) {
        const RowPosition word = FindNextWordStart(RowCol(), key == VK_LEFT ? -1 : 1);
        if (word.column < kMaxColumns)
          SetRowCol(word);
        else
          PlaceCaret({word.row, static_cast<std::size_t>(RowLength(word.row))});
      } else if (key == VK_LEFT) {
        MoveLeft();
      } else {
        MoveRight();
      }
      break;
    case VK_UP:
    case VK_DOWN:
      MoveVertically(key == VK_UP ? -1 : 1, control);
      break;
  }
  if (select) SetSelection();
}

void TEditor::KeyUp(std::uint16_t key, Qt::KeyboardModifiers shift) {
  if (mouseDown_ || selDragState_ != sdNone) {
    if (!GetSelDragging() || key != VK_CONTROL) return;
    SetCursorState(mcDragging);
  }
  if (OnKeyUp) OnKeyUp(*this, key, shift);
  keyRepeats_ = false;
  OfferSelection();
}

void TEditor::KeyPress(std::string_view character, Qt::KeyboardModifiers shift) {
  if (character.empty() || mouseDown_ || selDragState_ != sdNone) return;
  // The other bytes of a character look like keys of their own, such as "\" or "[".
  char first = character[0];
  if (OnKeyPress && typedBytes_.empty()) OnKeyPress(*this, first);
  if (first != character[0]) return TypeByte(first, shift);
  for (char byte : character) TypeByte(byte, shift);
}

void TEditor::TypeByte(char character, Qt::KeyboardModifiers shift) {
  const auto byte = static_cast<unsigned char>(character);
  if (!typedBytes_.empty()) {
    if (typedBytes_.size() % 2 ? IsTrailByte(byte) : IsSecondHalf(byte)) {
      typedBytes_ += character;
      const std::size_t length = CharacterLength(typedBytes_, 0);
      if (length != typedBytes_.size() || (length == 2 && IsFirstHalf(typedBytes_[0]))) return;
      const std::string typed = std::exchange(typedBytes_, {});
      if (!readOnly_) PutStringToLine(typed);
      return;
    }
    typedBytes_.clear();
  }
  // Ctrl+H and Ctrl+M are the characters of Backspace and Return. Nobody who presses them wants to edit.
  if (shift & Qt::ControlModifier && (byte == '\b' || byte == '\r')) return;
  switch (byte) {
    case 0:
      return;
    case '\b':
      if (!readOnly_) BackspaceKey();
      return;
    case '\t':
      if (readOnly_ || !wantTabs_ || shift & Qt::ControlModifier) return;
      if (SelectsLines()) {
        IndentSelectedLines(shift & Qt::ShiftModifier);
      } else if (!(shift & Qt::ShiftModifier)) {
        TabKey();
      }
      return;
    case '\r':
      if (!readOnly_ && !(shift & Qt::ShiftModifier && !IsSelectionEmpty())) ReturnKey(shift & Qt::ShiftModifier);
      return;
  }
  if (IsLeadByte(byte)) {
    typedBytes_ = character;
  } else if (!readOnly_ && byte >= 0x20 && byte != 0x7F) {
    PutStringToLine({character});
  }
}

// Moves.

// Left and Right go on in the next line, unless the caret may stand behind the text, where it would never come back.
bool TEditor::ArrowsChangeLines() const {
  return caret_->NextLine || !IsCaretFree();
}

void TEditor::MoveLeft() {
  if (col_ > 0) {
    SetCol(col_ - 1);
  } else if (row_ > 0 && (ListRows(row_ - 1) == raWrapped || ArrowsChangeLines())) {
    PlaceCaret({row_ - 1, static_cast<std::size_t>(RowLength(row_ - 1))});
    if (ListRows(row_) == raWrapped) SetCol(col_ - 1);
  }
}

void TEditor::MoveRight() {
  const int before = col_;
  SetCol(col_ + 1);
  if (col_ > before) return LeaveWrappedRow();
  if (row_ < text_->GetCount() && ListRows(row_) != raEof && ArrowsChangeLines()) SetRowCol({row_ + 1, 0});
}

// With `scroll` the view moves, and the caret only where it would leave it.
void TEditor::MoveVertically(int direction, bool scroll) {
  const int edge = direction < 0 ? topRow_ : topRow_ + rowCount_ - 1;
  const int step = direction * (keyRepeats_ && row_ == edge ? speed_->CaretVerticalAc : 1);
  if (direction < 0 ? row_ == 0 : !scroll && ListRows(row_) == raEof) return;
  if (scroll) {
    SetTopRow(topRow_ + step);
    if (direction < 0 ? row_ < topRow_ + rowCount_ : row_ >= topRow_) return;
  }
  SetRow(row_ + step);
}

// The places in a row at which its words begin, as columns. A token can hold several: a string does, and in a plain
// text a whole row is one.
std::vector<int> TEditor::WordStarts(int row) const {
  std::vector<int> starts;
  const std::string text = ExpandTab(ListStr(row).substr(0, kMaxColumns + 2));
  auto parser = GetActiveFountain()->CreateParser();
  TRowAttributeData state;
  state.Brackets = kNotComputed;  // comments are read as words
  parser->NewData(text.c_str(), state);
  const auto plain = MakeFountain<TEditorFountain>();
  auto words = plain->CreateParser();
  while (const std::uint8_t kind = parser->NextToken()) {
    if (parser->TokenLength() == 0) break;
    if (kind == tokSymbol) continue;
    starts.push_back(parser->SourcePos());
    if (kind <= tokKana || kind == tokHex) continue;  // a single word
    const std::string token(parser->TokenString());
    words->NewData(token.c_str(), state);
    // Right behind a string's quotation mark is no new place.
    const int first = token.find_first_of("\"'`") == 0 ? 2 : 1;
    while (const std::uint8_t inner = words->NextToken())
      if (inner != tokSymbol && words->SourcePos() >= first) starts.push_back(parser->SourcePos() + words->SourcePos());
  }
  return starts;
}

RowPosition TEditor::FindNextWordStart(RowPosition from, int direction) const {
  const int count = text_->GetCount();
  auto [row, column] = from;
  if (direction > 0) {
    if (row >= count) return from;
    int behind = column;
    while (true) {
      if (behind >= RowColumns(row)) {
        if (ListRows(row) == raEof) break;
        ++row;
        column = 0;
        behind = -1;
        if (row >= count || RowColumns(row) == 0) break;
      }
      const std::vector<int> starts = WordStarts(row);
      const auto next = std::upper_bound(starts.begin(), starts.end(), behind);
      if (next != starts.end()) {
        column = *next;
        break;
      }
      behind = column = RowColumns(row);
      if (ListRows(row) != raWrapped) break;
    }
  } else {
    while (true) {
      if (column == 0) {
        if (row == 0) break;
        column = RowColumns(--row);
        if (ListRows(row) != raWrapped) break;
      }
      const std::vector<int> starts = WordStarts(row);
      const auto next = std::lower_bound(starts.begin(), starts.end(), column);
      if (next != starts.begin()) {
        column = *std::prev(next);
        break;
      }
      column = 0;
      if (row == 0) break;
    }
  }
  return {row, column};
}

// The input method.

void TEditor::PutImeText(const std::string& text) {
  if (readOnly_ || text.empty()) return;
  if (text.find_first_of("\r\n") == std::string::npos) {
    PutStringToLine(text);
  } else {
    SetSelTextBuf(text);
  }
}

void TEditor::inputMethodEvent(QInputMethodEvent* event) {
  Guard([&] {
    if (readOnly_) return event->ignore();
    if (event->replacementLength() > 0) {
      // The method takes back characters next to the caret, counted as the row's Unicode text.
      const QString text = ToUnicode(ListStr(row_));
      const int start = ToUnicode(ListStr(row_).substr(0, CaretIndex())).size() + event->replacementStart();
      const std::size_t from = FromUnicode(text.left(start)).size();
      const std::size_t to = FromUnicode(text.left(start + event->replacementLength())).size();
      CleanSelection();
      Replace({row_, from}, {row_, to}, {});
    }
    const QString before = std::exchange(preedit_, event->preeditString());
    preeditCursor_ = preedit_.size();
    preeditFocus_ = {};
    for (const QInputMethodEvent::Attribute& attribute : event->attributes()) {
      if (attribute.type == QInputMethodEvent::Cursor) preeditCursor_ = attribute.start;
      if (attribute.type == QInputMethodEvent::TextFormat &&
          attribute.value.value<QTextFormat>().hasProperty(QTextFormat::BackgroundBrush))
        preeditFocus_ = {attribute.start, attribute.start + attribute.length};
    }
    if (!event->commitString().isEmpty()) PutImeText(FromUnicode(event->commitString()));
    if (before.isEmpty() && !preedit_.isEmpty()) qApp->installEventFilter(this);
    if (preedit_.isEmpty()) qApp->removeEventFilter(this);
    if (before != preedit_ || !preedit_.isEmpty()) {
      if (!preedit_.isEmpty()) {
        // In view like text that is typed, with the rows that it goes on over.
        ScrollCaret();
        const int further = (PlacePreedit().back().place.y() - CaretPos().y()) / rowHeight_;
        SetTopRow(std::min(row_, std::max(topRow_, row_ + further - rowCount_ + 1)));
      }
      viewport()->update();
      updateMicroFocus();
    }
    event->accept();
  });
}

// Puts what is being composed into the text.
void TEditor::EndComposition() {
  // Some input methods commit only when they are reset.
  if (!preedit_.isEmpty()) QGuiApplication::inputMethod()->commit();
  if (!preedit_.isEmpty()) QGuiApplication::inputMethod()->reset();
  if (preedit_.isEmpty()) return;
  QInputMethodEvent event;
  event.setCommitString(preedit_);
  QApplication::sendEvent(this, &event);
}

// Keys that do nothing alone, or are for the input method.
static bool OnlyPrepares(int key) {
  return (key >= Qt::Key_Shift && key <= Qt::Key_ScrollLock) || key == Qt::Key_Super_L || key == Qt::Key_Super_R ||
         key >= Qt::Key_AltGr;
}

// Sees the whole program's events while the input method composes. Whoever clicks somewhere, closes the window or
// presses a key that the method leaves to the program, such as the one that saves, means the text as it looks.
bool TEditor::eventFilter(QObject* object, QEvent* event) {
  const bool closes =
      event->type() == QEvent::Close && object->isWidgetType() && static_cast<QWidget*>(object)->isAncestorOf(this);
  const bool commands =
      event->type() == QEvent::ShortcutOverride && !OnlyPrepares(static_cast<QKeyEvent*>(event)->key());
  if (closes || commands || event->type() == QEvent::MouseButtonPress) Guard([this] { EndComposition(); });
  return QAbstractScrollArea::eventFilter(object, event);
}

QVariant TEditor::inputMethodQuery(Qt::InputMethodQuery query) const {
  switch (query) {
    case Qt::ImEnabled:
      return !readOnly_;
    case Qt::ImCursorRectangle: {
      QRect rect(preedit_.isEmpty() ? CaretPos() : PreeditCursorPos(), QSize(2, charHeight_));
      if (rect.right() > viewport()->width()) rect.moveLeft(viewport()->width() - 2);
      return rect.translated(viewport()->pos());
    }
    case Qt::ImFont:
      return cells_.BaseFont();
    case Qt::ImSurroundingText:
      return ToUnicode(ListStr(row_).substr(0, kMaxColumns));
    case Qt::ImCursorPosition:
    case Qt::ImAnchorPosition:
      return static_cast<int>(ToUnicode(ListStr(row_).substr(0, std::min(CaretIndex(), kMaxColumns))).size());
    case Qt::ImCurrentSelection:
      return selBegin_.row == selEnd_.row ? ToUnicode(GetSelText()) : QString();
    default:
      return QAbstractScrollArea::inputMethodQuery(query);
  }
}

}  // namespace vexlor
