#include "documents/document.h"
#include "documents/document_window.h"
#include "documents/file_message.h"
#include "editor/columns.h"
#include "editor/editor.h"
#include "editor/key_macro.h"
#include "editor/mouse_wheel.h"
#include "platform/errors.h"
#include "platform/input_message.h"

namespace vexlor {

void TMDIChild::BindEvents(TEditor& pane) {
  pane.OnEvent = [this](TEditor& pane, QEvent& event, const std::function<bool()>& handle) {
    if (!Shows(pane)) return handle();
    return host_.events.Pass(&pane, pane, event, handle);
  };
  pane.OnCaretMoved = [this](TEditor& pane) { EditorCaretMoved(pane); };
  pane.OnChanging = [this](TEditor& pane) {
    if (!Shows(pane)) return;
    // What breaks off now is begun anew, also when nothing changes after all.
    if (document_->Anchors().IsRecognizing()) document_->Timer().start();
    document_->Anchors().EditorChanging();
    RaiseEditor(PluginEvent::Changing, "EDITOR_CHANGING", pane, true);
  };
  pane.OnChange = [this](TEditor& pane) {
    if (!Shows(pane)) return;
    document_->Anchors().EditorChanging();  // for what has begun meanwhile
    document_->Timer().stop();
    RaiseEditor(PluginEvent::Changed, "EDITOR_CHANGED", pane, true);
    document_->Timer().start();
  };
  pane.OnClick = [this](TEditor& pane) { RaiseEditor(PluginEvent::Click, "EDITOR_CLICK", pane, false); };
  pane.OnDblClick = [this](TEditor& pane) {
    // Told when the button is up again, as the user then sees what the double click has done.
    doubleClicked_ = true;
    if (!(QGuiApplication::mouseButtons() & Qt::LeftButton)) EndDoubleClick(pane);
  };
  pane.OnMouseDown = [this](TEditor& pane, const QMouseEvent& mouse) { EditorMouseDown(pane, mouse); };
  pane.OnMiddleClick = [this](TEditor& pane, QPoint point) { PasteText([&] { pane.PasteSelectionAt(point); }); };
  pane.OnMouseUp = [this](TEditor& pane, const QMouseEvent& mouse) { EditorMouseUp(pane, mouse); };
  pane.OnMouseMove = [this](TEditor& pane, const QMouseEvent& mouse) {
    RaiseMouse(PluginEvent::MouseMove, "EDITOR_MOUSEMOVE", pane, mouse);
  };
  pane.OnKeyDown = [this](TEditor&, std::uint16_t& key, Qt::KeyboardModifiers) {
    BeginKeyHold();
    FireWithKey("EDITOR_KEYDOWN", host_.events.keyCode, key);
  };
  pane.OnKeyPress = [this](TEditor& pane, char& key) {
    BeginKeyHold();
    FireWithKey("EDITOR_KEYPRESS", host_.events.keyPressCode, key);
    if (pane.ReadOnly() && static_cast<unsigned char>(key) >= ' ' && !Group().TagJumpMode())
      host_.status.ShowStatus(
          FileMessage(u"ファイル \"", GetDocumentFileName(*document_), u"\" は、書き込み禁止です。"));
  };
  pane.OnKeyUp = [this](TEditor&, std::uint16_t& key, Qt::KeyboardModifiers) {
    FireWithKey("EDITOR_KEYUP", host_.events.keyCode, key);
    EndKeyHold();
  };
  pane.OnEnter = [this](TEditor& pane) { EditorEnter(pane); };
  pane.OnExit = [this](TEditor&) { EndKeyHold(); };
  pane.OnMouseWheel = [this](TEditor& pane, const QWheelEvent& wheel) {
    return HandleMouseWheel(pane, wheel, false, host_.tabs.GetWheelScrollLines());
  };
  pane.OnDrawLine = [this](TEditor& pane, const TDrawLine& line) { EditorDrawLine(pane, line); };
  pane.OnTiling = [this](TEditor& pane) {
    const QSize view = pane.viewport()->size();
    return host_.backgroundTile
               ? host_.backgroundTile({view.width() - pane.LeftMargin(), view.height() - pane.TopMargin()})
               : QPixmap();
  };
}

// A pane that an unsplit window has given up still hears of the shared text until it is gone.
bool TMDIChild::Shows(const TEditor& pane) const {
  return &pane == firstPane_ || &pane == secondPane_;
}

TEditor* TMDIChild::OtherPane() const {
  return ActiveEditor() == firstPane_ ? secondPane_ : firstPane_;
}

void TMDIChild::RaiseEditor(PluginEvent event, const char* label, TEditor& pane, bool onlyActive) {
  const auto held = host_.events.Hold(*document_);
  if (host_.events.plugins) host_.events.plugins->Raise(event, pane);
  const bool active = host_.CurrentDocument() == document_ && &pane == ActiveEditor();
  if (host_.events.scripts && (active || !onlyActive)) host_.events.scripts->FireScriptEvent(label);
}

void TMDIChild::RaiseMouse(PluginEvent event, const char* label, TEditor& pane, const QMouseEvent& mouse) {
  const auto held = host_.events.Hold(*document_);
  const int button = mouse.button() == Qt::RightButton ? 1 : mouse.button() == Qt::MiddleButton ? 2 : 0;
  if (event != PluginEvent::MouseMove) host_.events.mouseButton = button;
  host_.events.mousePosition = mouse.position().toPoint();
  std::uint8_t shift = ToShiftState(mouse.modifiers(), mouse.buttons());
  if (mouse.type() == QEvent::MouseButtonDblClick) shift |= ssDouble;
  if (host_.events.plugins) host_.events.plugins->Raise(event, pane, {button, shift, host_.events.mousePosition});
  if (host_.events.scripts) host_.events.scripts->FireScriptEvent(label);
}

// The script may change the key, or take it away with 0.
template <typename Key>
void TMDIChild::FireWithKey(const char* label, Key& shared, Key& key) {
  if (!host_.events.scripts) return;
  const auto held = host_.events.Hold(*document_);
  shared = key;
  host_.events.scripts->FireScriptEvent(label);
  key = shared;
}

void TMDIChild::EditorCaretMoved(TEditor& pane) {
  if (host_.phase == ProgramPhase::TakingDown || !Shows(pane)) return;
  UpdateStatusBar(true);
  const bool outOfSight = pane.Col() >= kMaxColumns && !pane.GetWordWrap();
  if (std::exchange(caretOutOfSight_, outOfSight) != outOfSight && outOfSight)
    host_.status.ShowStatus(
        FromUnicode(u"この行は長いため、カーソルの位置を表示できません。「右マージン折り返し」で表示できます。"));
  const auto held = host_.events.Hold(*document_);
  if (host_.events.plugins) host_.events.plugins->Raise(PluginEvent::CaretMoved, pane);
  const bool active = host_.CurrentDocument() == document_;
  host_.onCaretMoved(active);
  if (active && &pane == ActiveEditor() && host_.events.scripts)
    host_.events.scripts->FireScriptEvent("EDITOR_CARETMOVED");
}

void TMDIChild::EditorMouseDown(TEditor& pane, const QMouseEvent& mouse) {
  RaiseMouse(PluginEvent::MouseDown, "EDITOR_MOUSEDOWN", pane, mouse);
  if (mouse.button() != Qt::LeftButton) return;
  dragPane_ = &pane;
  dragTimer_.start();
}

void TMDIChild::EditorMouseUp(TEditor& pane, const QMouseEvent& mouse) {
  const bool left = mouse.button() == Qt::LeftButton;
  if (left && group_->TagJumpMode()) EditorCaretMoved(pane);
  RaiseMouse(PluginEvent::MouseUp, "EDITOR_MOUSEUP", pane, mouse);
  if (!left) return;
  dragTimer_.stop();
  if (doubleClicked_) EndDoubleClick(pane);
}

void TMDIChild::EndDoubleClick(TEditor& pane) {
  doubleClicked_ = false;
  const QPointer<TEditor> clicked = &pane;
  const RowPosition caret = pane.RowCol();
  RaiseEditor(PluginEvent::DoubleClick, "EDITOR_DBLCLICK", pane, false);
  // A plug-in or script that has moved the caret or selected something has made the double click its own.
  if (clicked && !clicked->GetSelectedData() && clicked->RowCol() == caret) clicked->SelectClickedWord();
}

// A selection drag goes on scrolling while the mouse rests outside the text.
void TMDIChild::ScrollDrag() {
  if (!dragPane_ || !(QGuiApplication::mouseButtons() & Qt::LeftButton)) {
    dragTimer_.stop();
    return;
  }
  const QPoint screen = QCursor::pos();
  const QPoint place = dragPane_->viewport()->mapFromGlobal(screen);
  const QRect text(dragPane_->LeftMargin(), dragPane_->TopMargin(), dragPane_->ColCount() * dragPane_->ColWidth(),
                   dragPane_->RowCount() * dragPane_->GetRowHeight());
  if (text.contains(place)) return;
  QMouseEvent move(QEvent::MouseMove, place, screen, Qt::NoButton, Qt::LeftButton,
                   QGuiApplication::keyboardModifiers());
  QCoreApplication::sendEvent(dragPane_->viewport(), &move);
}

void TMDIChild::EditorEnter(TEditor& pane) {
  // When another document comes to the front, the toolkit goes on to the other pane before that is hidden, too.
  if (&pane != mainEditor_ && pane.hasFocus() && !pane.isVisible()) return mainEditor_->setFocus();
  mainEditor_ = &pane;
  if (host_.keyMacro) host_.keyMacro->SetControl(&pane);
  UpdateStatusBar(false);
}

// While a key is held only the pane that is typed into is drawn; the other one follows when it is released or the
// focus goes elsewhere.
void TMDIChild::BeginKeyHold() {
  if (std::exchange(keyHeld_, true)) return;
  quietPane_ = OtherPane();
  if (quietPane_) quietPane_->SetWindowRedraw(false);
}

void TMDIChild::EndKeyHold() {
  if (!std::exchange(keyHeld_, false)) return;
  if (TEditor* pane = std::exchange(quietPane_, nullptr)) pane->SetWindowRedraw(true);
}

}  // namespace vexlor
