#include "documents/document.h"
#include "documents/document_window.h"
#include "documents/window_group.h"
#include "editor/editor.h"
#include "editor/editor_lines.h"
#include "editor/editor_view.h"
#include "editor/screen_strings.h"
#include "editor/settings_objects.h"
#include "editor/undo.h"
#include "editor/wrap_option.h"
#include "foundation/messages.h"
#include "platform/text.h"

namespace vexlor {

namespace {

void PutBack(TEditor& whole, const std::string& floating) {
  if (whole.SelectionMode() == smBox)
    whole.ChangeSelectedBox(floating);
  else
    whole.SetSelText(floating);
}

}  // namespace

EditorView TMDIChildList::ViewOf(const TEditor& pane) const {
  if (!floating_) return EditorView(pane);
  const auto view = floating_->views.find(&pane);
  return view == floating_->views.end() ? floating_->selection : view->second;
}

TEditor& TMDIChildList::WholeTextEditor(TMDIChild& window) const {
  return floating_ ? *floating_->keeper : *window.ActiveEditor();
}

std::string TMDIChildWrapper::WholeText(std::string* lineEnds) {
  std::string text = lines_.GetTextStr();
  if (lineEnds) *lineEnds = MixedLineEnds();
  if (!window_ || !Group()->Floating()) return text;
  const TEditor& keeper = Group()->WholeTextEditor(*window_);
  TEditor whole;  // in the same rows and columns, since those of a box can't be found in others
  whole.Caret().Assign(keeper.Caret());
  whole.GetWrapOption().Assign(keeper.GetWrapOption());
  whole.SetWordWrap(keeper.GetWordWrap());
  whole.Lines().SetText(keeper.ScreenStrings().Snapshot());
  if (lineEnds) whole.ScreenStrings().SetLineEnds(*lineEnds);
  EditorView(keeper).Restore(whole);
  PutBack(whole, text);
  if (lineEnds) *lineEnds = whole.ScreenStrings().LineEnds();
  return whole.Lines().GetTextStr();
}

void TMDIChildList::SetFloating(TMDIChild& window, bool on) {
  // A script may ask for it while the text changes; the change would go on in the other text.
  if (on == Floating() || window.ActiveEditor()->ScreenStrings().IsChanging()) return;
  if (on)
    BeginFloating(window);
  else
    EndFloating(window);
  // No editor tells of it.
  for (const TMDIChild* each : windows_) each->Document().Anchors().EditorChanging();
  window.UpdateStatusBar(true);
}

bool TMDIChildList::SettleFloating(TMDIChild& window) {
  if (!floating_ || !window.ActiveEditor()->Modified()) return true;
  SetFloating(window, false);
  return !floating_;
}

void TMDIChildList::BeginFloating(TMDIChild& window) {
  TEditor& editor = *window.ActiveEditor();
  if (editor.ReadOnly()) return;
  auto state = std::make_unique<FloatingState>(FloatingState{
      .keeper = std::make_unique<TEditor>(), .selection = EditorView(editor), .views = {}, .modified = GetModified()});
  state->keeper->Caret().Assign(editor.Caret());  // columns depend on the tab width
  state->keeper->ExchangeList(editor);
  state->selection.Restore(*state->keeper);
  if (editor.SelectionMode() == smLine) {  // whose ends are no columns
    state->keeper->SetSelStart(editor.GetSelStart());
    state->keeper->SetSelLength(editor.GetSelLength());
  }

  TEditor floating;
  floating.Lines().SetTextStr(editor.GetSelText());
  floating.GetWrapOption().Assign(editor.GetWrapOption());
  for (TEditor* pane : Panes()) {
    state->views.emplace(pane, *pane);
    pane->CleanSelection();
    pane->ExchangeList(floating);
    pane->SetRowCol({});
    pane->SetTopRowCol({});
    pane->SetModified(false);
  }
  floating_ = std::move(state);
}

void TMDIChildList::EndFloating(TMDIChild& window) {
  bool apply = false;
  if (window.ActiveEditor()->Modified()) {
    const int answer = ShowMessageBox(
        FromUnicode(u"ファイル『") + fileName_ +
            FromUnicode(u"』のフローティング選択領域が変更されています。\n"
                        u"このフローティング領域を現在の選択領域に適用しますか？\n"
                        u"適用してエディタに戻る場合は「はい」を、\n"
                        u"適用しないでエディタに戻る場合は「いいえ」を、\n"
                        u"フローティング状態のまま編集を続行する場合は「キャンセル」を選択してください。"),
        FromUnicode(u"フローティング選択領域の適用"), MB_YESNOCANCEL | MB_ICONQUESTION, MB_SETFOREGROUND | MB_TOPMOST);
    if (answer == mrCancel || !floating_) return;  // a script may have ended it meanwhile
    apply = answer == mrYes;
  }
  TEditor& editor = *window.ActiveEditor();
  BringBackWholeText(apply ? &editor : nullptr);
  // Saving all comes here for texts that are not in front, too.
  if (GetActiveEditor() == &editor) editor.setFocus();
}

void TMDIChildList::DropFloating() {
  if (floating_) BringBackWholeText(nullptr);
}

void TMDIChildList::BringBackWholeText(TEditor* edited) {
  const std::string floatingText = edited ? edited->Lines().GetTextStr() : std::string();
  const std::unique_ptr<FloatingState> state = std::move(floating_);
  std::map<const TEditor*, EditorView>& views = state->views;
  const auto restoreViews = [&] {  // a new pane has none yet
    for (TEditor* pane : Panes()) views.try_emplace(pane, state->selection).first->second.Restore(*pane);
  };
  for (TEditor* pane : Panes()) {
    pane->CleanSelection();
    pane->ExchangeList(*state->keeper);
    if (pane->Modified() != state->modified) pane->SetModified(state->modified);
  }
  if (edited) {
    restoreViews();
    // As long as the keeper is there, the rows are those in which the selection was made.
    const UndoStep step(state->keeper->ScreenStrings());
    PutBack(*state->keeper, floatingText);
    views.clear();
    for (const TEditor* pane : Panes()) views.emplace(pane, pane == edited ? *state->keeper : *pane);
  }
  // Tabs and wrapping may have been set otherwise meanwhile. Wrapping anew takes selections away, so they come last.
  state->keeper.reset();
  for (TMDIChild* each : windows_) each->ApplyEditorProp();
  restoreViews();
}

}  // namespace vexlor
