/*
 * Searches the active document while the text is typed, and keeps a stack of steps, each with a
 * text and the view where it was found. A change of the field drops the steps that no longer fit,
 * puts the editor back to the one that is left and searches on from there. The search text and
 * options live in the DocumentSearch shared with the menu commands. Begin has to run before the
 * steps are used, since they belong to one editor and another may be active by now.
 */
#include "search/search_bar.h"

#include "controls/text_field_menu.h"
#include "documents/document.h"
#include "documents/document_window.h"
#include "documents/host.h"
#include "editor/editor.h"
#include "editor/key_macro.h"
#include "foundation/dialog_look.h"
#include "foundation/tool_macros.h"
#include "platform/errors.h"
#include "platform/text.h"
#include "search/document_search.h"
#include "search/search_state.h"
#include "workbench/document_tabs.h"
#include "workbench/panels.h"

namespace vexlor {

SearchBar::SearchBar(Workbench& workbench, DocumentSearch& search) : workbench_(workbench), search_(search) {
  setObjectName(u"IncrementalSearchPanel"_s);
  auto* row = new QHBoxLayout(this);
  row->setContentsMargins(4, 2, 4, 2);
  // The bar never keeps the window wide.
  row->setSizeConstraint(QLayout::SetNoConstraint);
  setMinimumWidth(1);
  auto* close = new QToolButton;
  close->setObjectName(u"IncrementalSearchCloseBtn"_s);
  close->setIcon(style()->standardIcon(QStyle::SP_TitleBarCloseButton));
  close->setAutoRaise(true);
  close->setToolTip(u"インクリメンタル検索バーを閉じる"_s);
  text_ = new QLineEdit;
  text_->setObjectName(u"IncrementalSearchEd"_s);
  UseEdPopupMenu(*text_);
  text_->setMinimumWidth(20 * fontMetrics().averageCharWidth());
  next_ = new QPushButton;
  next_->setObjectName(u"IncrementalSearchNextBtn"_s);
  back_ = new QPushButton;
  back_->setObjectName(u"IncrementalSearchBackBtn"_s);
  matchCase_ = new QCheckBox;
  matchCase_->setObjectName(u"IncrementalSearchMatchCaseCBox"_s);
  row->addWidget(close);
  row->addWidget(new QLabel(u"検索："_s));
  row->addWidget(text_, 1);
  for (QWidget* widget : std::initializer_list<QWidget*>{next_, back_, matchCase_}) row->addWidget(widget);

  connect(close, &QToolButton::clicked, this, [this] { Guard([this] { Close(); }); });
  connect(text_, &QLineEdit::textChanged, this, [this] { Guard([this] { TextChanged(); }); });
  connect(next_, &QPushButton::clicked, this, [this] { Guard([this] { Go(false); }); });
  connect(back_, &QPushButton::clicked, this, [this] { Guard([this] { Go(true); }); });
  connect(matchCase_, &QCheckBox::toggled, this, [this](bool on) { Guard([=, this] { SetMatchCase(on); }); });
  for (QWidget* widget : std::initializer_list<QWidget*>{text_, next_, back_, matchCase_})
    widget->installEventFilter(this);
  connect(qApp, &QApplication::focusChanged, this, [this](QWidget*, QWidget* now) {
    const bool focused = now && isAncestorOf(now);
    // The signal comes for each change of focus in the application; only entering or leaving the
    // bar matters.
    if (focused == focused_) return;
    focused_ = focused;
    ShowDirection();
  });
  ShowDirection();
}

// The field that goes with it may have the keyboard, whose way must not lead back here.
SearchBar::~SearchBar() {
  qApp->disconnect(this);
}

TEditor* SearchBar::ActiveEditor() const {
  const TMDIChildWrapper* document = workbench_.tabs.CurrentDocument();
  return document && document->Window() ? document->Window()->ActiveEditor() : nullptr;
}

void SearchBar::Open() {
  workbench_.panels.HideAllPullPanels();
  if (isHidden()) {
    ApplyForceWhiteSpace(*this);
    TEditor* editor = ActiveEditor();
    // Asked before the bar is shown, as the editor has fewer rows afterwards.
    const bool caretSeen = editor && editor->Row() < editor->TopRow() + editor->RowCount();
    show();
    // Its room comes from the text above it, where the caret may be in the last row.
    if (QLayout* layout = parentWidget()->layout()) layout->activate();
    // With top row 10, 30 rows and the caret in row 39, a bar that takes two rows gives max(10, 39
    // - 28 + 1) = 12, and the caret is in the last row again.
    if (caretSeen) editor->SetTopRow(std::max(editor->TopRow(), editor->Row() - editor->RowCount() + 1));
    ShowFound(true);
    Reset(true);
  }
  window()->activateWindow();
  text_->selectAll();
  text_->setFocus();
}

void SearchBar::Close() {
  // Has to be asked before hiding, which takes the focus away from the bar.
  const bool focused = isAncestorOf(window()->focusWidget());
  hide();
  if (QLayout* layout = parentWidget()->layout()) layout->activate();
  if (focused) workbench_.tabs.FocusActiveDocument();
  // What follows in a keyboard macro is meant for the hit.
  if (TKeyMacro* macro = workbench_.documents.keyMacro; macro && missed_) macro->CancelExe();
}

void SearchBar::Reset(bool takeText) {
  if (takeText) {
    // Otherwise the new text would run TextChanged, which searches and moves the caret.
    const QSignalBlocker quiet(text_);
    text_->setText(ToUnicode(UnescapeControlChars(search_.searchText)));
  }
  Begin(true);
}

void SearchBar::Begin(bool force) {
  ShowDirection();
  {
    // Otherwise the tick would run SetMatchCase, which saves the option and may move the focus.
    const QSignalBlocker quiet(matchCase_);
    matchCase_->setChecked(search_.options & soMatchCase);
  }
  search_.ClearHighlights();
  const TEditor* editor = ActiveEditor();
  // `editor_` is only compared and never followed, since that editor may be gone.
  if (!force && editor == editor_) return;
  editor_ = editor;
  steps_.clear();
  // The step with the empty text is the view to return to. With it `steps_` is never empty while
  // there is an editor, which TextChanged relies on.
  if (editor) AddStep({});
}

// Needs an active editor. The position is the start of the part at the caret, so a step holds the
// same place whichever way the search goes.
void SearchBar::AddStep(const std::string& text) {
  const TEditor& editor = *ActiveEditor();
  const int start = OffsetOf(editor, PartAtCaret(editor).start);
  steps_.push_back({text, start, text.empty() ? 0 : editor.HitSelLength(), editor.TopRow(), editor.TopCol()});
}

bool SearchBar::Find(SearchOptions options) {
  // A word still being typed is rarely whole: "sea" on the way to "search" would be missed.
  const bool found = search_.FindNext(options & ~soWholeWord);
  // A miss adds no step, so the next change starts from the last text that was found.
  if (found) AddStep(FromUnicode(text_->text()));
  ShowFound(found);
  return found;
}

// With steps for "", "a", "ab" and "abc", typing "abd" drops "abc", goes back to the view of "ab"
// and searches for "abd" from there. The first step is never dropped.
void SearchBar::TextChanged() {
  Begin(false);
  const std::string text = FromUnicode(text_->text());
  TEditor* editor = ActiveEditor();
  if (!editor) return ShowFound(false);
  while (steps_.size() > 1 && !text.starts_with(steps_.back().text)) steps_.pop_back();
  const Step step = steps_.back();
  editor->SetSelStart(step.start);
  editor->SetHitSelLength(step.length);
  editor->SetTopRow(step.topRow);
  editor->SetTopCol(step.topColumn);
  search_.SetSearchText(QuoteSearchText(text, search_.options));
  // The text begins with that of the step, so it is the same text here, and its hit has just been
  // restored without a search.
  if (text.size() <= step.text.size()) return ShowFound(true);

  // The longer text may stand where the shorter one was found.
  const bool backward = search_.options & soBackward;
  editor->SetHitSelLength(0);
  int start = step.start;
  // Backward the caret must stand behind the longer text: for a hit at 100 of length 3 and one
  // more byte that is 104, and a hit from 100 to 104 still counts.
  if (backward) start += step.length + static_cast<int>(text.size() - step.text.size());
  editor->SetSelStart(start);
  // Within a character the caret goes behind it.
  while (editor->GetSelStart() > start) editor->SetSelStart(--start);
  Find(search_.options);
}

// A new direction is also saved, after loading, so that the other stored options stay as they are.
void SearchBar::Go(bool backward) {
  Begin(false);
  if (backward != static_cast<bool>(search_.options & soBackward)) {
    CTransitSearchBase state;
    state.Load();
    state.Set(soBackward, backward);
    state.Save();
    search_.options ^= soBackward;
  }
  ShowDirection();
  // Set again, since another command may have changed the shared text.
  search_.SetSearchText(QuoteSearchText(FromUnicode(text_->text()), search_.options));
  if (!search_.searchText.empty() && ActiveEditor()) Find(search_.options);
  // Coming from a button this brings a FocusIn, by which Begin makes the hit the new starting
  // point.
  text_->setFocus();
}

void SearchBar::SetMatchCase(bool on) {
  CTransitSearchBase state;
  state.Load();
  state.Set(soMatchCase, on);
  state.Save();
  search_.options = on ? search_.options | soMatchCase : search_.options & ~soMatchCase;
  if (matchCase_->hasFocus()) text_->setFocus();
}

void SearchBar::ShowFound(bool found) {
  // The editor tells of its caret only while it has the keyboard.
  if (ActiveEditor()) workbench_.tabs.CurrentDocument()->Window()->UpdateStatusBar(true);
  // Colour and beep come only with a change, so several misses in a row beep once.
  if (found == !missed_) return;
  missed_ = !found;
  if (!missed_) return ApplyForceWhiteSpace(*this);
  QApplication::beep();
  QPalette colours = palette();
  colours.setColor(QPalette::Base, Qt::red);
  colours.setColor(QPalette::Text, Qt::white);
  text_->setPalette(colours);
}

// A filled triangle marks the way that Enter goes. In a narrow window there is room for no more than that.
void SearchBar::ShowDirection() {
  // Sets the buttons with captions first and measures; if the layout then needs more than the
  // bar's width, it sets them again without.
  const bool backward = search_.options & soBackward;
  auto show = [&](bool captions) {
    auto showButton = [&](QPushButton& button, bool first, const QString& filled, const QString& hollow,
                          const QString& caption) {
      const bool enter = focused_ && first;
      button.setText((enter ? filled : hollow) + (captions ? u' ' + caption : QString()));
      button.setMaximumWidth(captions ? QWIDGETSIZE_MAX : 2 * fontMetrics().height());
      button.setToolTip(caption + (enter ? u"(Enter)"_s : focused_ ? u"(Shift+Enter)"_s : QString()));
    };
    showButton(*next_, !backward, u"▼"_s, u"▽"_s, u"前方を検索"_s);
    showButton(*back_, backward, u"▲"_s, u"△"_s, u"後方を検索"_s);
    const QString matchCase = u"大/小文字区別"_s;
    matchCase_->setText(!captions ? QString() : focused_ ? matchCase + u"(&C)"_s : matchCase);
    matchCase_->setToolTip(matchCase);
  };
  show(true);
  // Makes the layout forget the minimum size it worked out for the former captions.
  layout()->invalidate();
  if (layout()->minimumSize().width() > width()) show(false);
}

void SearchBar::resizeEvent(QResizeEvent* event) {
  QWidget::resizeEvent(event);
  // The width decides whether captions fit, so it is looked at anew.
  ShowDirection();
}

bool SearchBar::eventFilter(QObject* object, QEvent* event) {
  // The caret may have moved while the keyboard was elsewhere, so the search starts from where it
  // is now.
  if (event->type() == QEvent::FocusIn && object == text_) Guard([this] { Begin(true); });
  if (event->type() != QEvent::KeyPress) return false;
  const auto& key = static_cast<const QKeyEvent&>(*event);
  switch (key.key()) {
    case Qt::Key_Escape:
      Guard([this] { Close(); });
      return true;
    case Qt::Key_Return:
    case Qt::Key_Enter: {
      const bool backward = search_.options & soBackward, turn = key.modifiers() & Qt::ShiftModifier;
      // Shift turns the present direction round, and Go keeps the result: after Shift+Enter in a
      // forward search, Enter alone goes on backward.
      Guard([&] { Go(backward != turn); });
      return true;
    }
    case Qt::Key_Down:
    case Qt::Key_Up:
      // The arrows name a direction outright, whatever the present one is.
      Guard([&] { Go(key.key() == Qt::Key_Up); });
      return true;
    default:
      return false;
  }
}

}  // namespace vexlor
