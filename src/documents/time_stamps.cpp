#include "documents/data_module.h"
#include "documents/document.h"
#include "documents/document_window.h"
#include "documents/file_message.h"
#include "documents/file_text.h"
#include "editor/editor.h"
#include "editor/editor_view.h"
#include "editor/line_history.h"
#include "editor/screen_strings.h"
#include "foundation/file_helpers.h"
#include "foundation/messages.h"
#include "foundation/text_converter.h"
#include "platform/errors.h"
#include "platform/file_server.h"
#include "platform/text.h"

namespace vexlor {

namespace {

// Somebody is being asked about a file that was changed outside. A timer may look at the files meanwhile.
bool askingAboutFile = false;

// 0 for a file that is not there. Some servers tell only the minute, or an old time: a file that has another size since
// is a newer one.
FileTime LastWriteTime(const std::string& fileName, const FileStamps& known = {}) {
  FileTime time = 0;
  if (!FileExists(fileName) || !GetFileTimes(fileName, nullptr, nullptr, &time)) return 0;
  return time == known.stored && known.size >= 0 && known.size != GetFileSize64(fileName) ? time + 1 : time;
}

}  // namespace

void TMDIChildWrapper::SetStamps(const FileStamps& stamps) {
  stamps_ = stamps;
  if (!window_) return;
  for (TMDIChild* window : Group()->Windows()) window->Document().stamps_ = stamps_;
}

FileTime TMDIChildWrapper::NewOutsideChange() {
  const std::string name = GetDocumentFileName(*this);
  if (IsUntitled() || stamps_.stored == 0 || !FileAnswers(name)) return 0;
  const FileTime time = LastWriteTime(name, stamps_);
  if (stamps_.missing != (time == 0)) {
    stamps_.missing = time == 0;
    SetStamps(stamps_);
    if (time == 0) host_.status.ShowStatus(FileMessage(u"ファイル ", name, u" は、ディスクから削除されています."));
  }
  return time == stamps_.stored || time == stamps_.ignored || stamps_.putOff != 0 ? 0 : time;
}

int TMDIChildWrapper::CheckTimeStamp(bool withAll, int before, bool saving) {
  const std::string name = GetDocumentFileName(*this);
  if (stamps_.stored == 0 && !IsUntitled() && FileAnswers(name)) {
    SetStamps({.stored = LastWriteTime(name)});
    return before;
  }
  const FileTime time = NewOutsideChange();
  if (time == 0) return before;

  // Of a text that was never saved here no digest is known, but the text itself is.
  const auto sameText = [&] {
    if (window_ && window_->GetModified()) return false;
    try {
      TTextConverter converter = *converter_;
      const RowStore now = ReadRows(name, converter);
      return converter.Codes() == converter_->Codes() && now.HasSameText(lines_.Snapshot());
    } catch (const Exception&) {
      return false;
    }
  };
  const bool mayBeSame = stamps_.size < 0 || stamps_.size == GetFileSize64(name);
  if (mayBeSame && (FileMatchesMD5(name, stamps_.digest) || sameText())) {
    stamps_.stored = time;
    SetStamps(stamps_);
    return before;
  }
  // "Yes to all" was said without knowing whose edits it would throw away.
  const bool edited = window_ && window_->GetModified();
  int answer = before;
  if (before != mrNoToAll && (before != mrYesToAll || edited)) {
    if (askingAboutFile) return before;
    askingAboutFile = true;
    const auto asked = qScopeGuard([] { askingAboutFile = false; });
    std::string question = FileMessage(u"ファイル『", name,
                                       u"』のタイムスタンプが変更されています。\n"
                                       u"更新されたファイルを開き直しますか？\n");
    if (edited) question += FromUnicode(u"開き直すと、保存していない編集内容は失われます。\n");
    question += FromUnicode(saving ? u"『いいえ』を選ぶと、他のプログラムによる変更を上書きして保存します。\n"
                                   : u"『いいえ』を選ぶと、次の保存で他のプログラムによる変更を上書きします。\n");
    answer = ShowUnexpectedQuestion(question, mbYes | mbNo | mbCancel | (withAll ? mbNoToAll | mbYesToAll : 0),
                                    edited ? mrCancel : mrYes);
  }
  if (answer == mrYes || answer == mrYesToAll) {
    // What the input method was converting has come into the text since, and the question didn't say that it would go.
    if (!edited && window_ && window_->GetModified())
      return CheckTimeStamp(withAll, answer == mrYesToAll ? answer : before, saving);
    // When it cannot be loaded, asking again would help nobody.
    stamps_.ignored = time;
    SetStamps(stamps_);
    Reload();
  } else {
    const bool refused = answer == mrNo || answer == mrNoToAll;
    if (refused) stamps_.ignored = time;
    // The notifier would ask again at each line that a log grows by.
    if (!refused || (host_.dataModule && host_.dataModule->FileNotifier())) stamps_.putOff = time;
    SetStamps(stamps_);
  }
  return before == mrYesToAll && (answer == mrYes || answer == mrNo) ? before : answer;
}

bool TMDIChildWrapper::Reload() {
  const std::string name = GetDocumentFileName(*this);
  if (IsUntitled() || !FileExists(name)) return false;
  if (!window_) {
    Load(name);
    return true;
  }
  std::vector<std::pair<QPointer<TEditor>, EditorView>> views;  // a script may close a pane meanwhile
  for (const TMDIChild* window : Group()->Windows())
    for (TEditor* pane : window->Panes()) views.emplace_back(pane, Group()->ViewOf(*pane));
  Load(name);
  host_.lastSaved = EditClock();
  for (const auto& [pane, view] : views)
    if (pane) view.RestorePlace(*pane);
  return true;
}

bool TMDIChildWrapper::AskAgain() {
  if (!stamps_.putOff) return false;
  FileStamps stamps = stamps_;
  stamps.putOff = 0;
  SetStamps(stamps);
  return true;
}

bool TMDIChildWrapper::HasOutsideChange() const {
  if (IsUntitled() || !stamps_.stored) return false;
  const std::string name = GetDocumentFileName(*this);
  if (!FileAnswers(name)) return true;  // there may be one
  const FileTime time = LastWriteTime(name, stamps_);
  return time != 0 && time != stamps_.stored && time != stamps_.ignored;
}

bool TMDIChildWrapper::MayOverwrite(Asking asking) {
  AskServerAnew(GetDocumentFileName(*this));
  if (!HasOutsideChange()) return true;
  if (asking == Asking::Nothing) return false;
  AskAgain();
  const int answer = CheckTimeStamp(false, 0, true);
  return answer == mrNo || (answer == 0 && !HasOutsideChange());
}

bool TMDIChildWrapper::HasLostFile() const {
  return !IsUntitled() && stamps_.stored != 0 && FileIsGone(GetDocumentFileName(*this));
}

bool TMDIChildWrapper::HasUnsavedText() const {
  // Nowhere else is the text of a deleted file.
  return (window_ && window_->GetModified()) || HasLostFile();
}

bool TMDIChildWrapper::HasScratchText() {
  const bool isList = window_ ? Group()->TagJumpMode() : startup_.tagJumpMode;
  return IsScratch() && !isList && !WholeText().empty();
}

bool TMDIChildWrapper::MayClose(Asking asking) {
  if (asking == Asking::Nothing || host_.phase >= ProgramPhase::Ending) return true;
  if (window_ && Group()->OpenWindowCount() > 1) return true;  // which go on showing the text
  // It has no file, and never counts as modified.
  if (asking == Asking::All && HasScratchText())
    return ShowMessageBox(FileMessage(u"雑記モードの文章『", GetDocumentFileName(*this),
                                      u"』は、閉じると失われます。\n続行しますか？"),
                          FromUnicode(u"雑記モード(Scratch)文章破棄問い合わせ"),
                          MB_YESNO | MB_ICONWARNING | MB_DEFBUTTON2, MB_TOPMOST | MB_SETFOREGROUND) == IDYES;
  return QuerySave(true) != mrCancel;
}

int TMDIChildWrapper::QuerySave(bool alone, int answer) {
  if (!HasUnsavedText()) return answer;
  if (window_ && !Group()->SettleFloating(*window_)) return mrCancel;
  if (!HasUnsavedText()) return answer;
  if (answer != mrNoToAll && answer != mrYesToAll)
    answer = ShowMessageDialog(FileMessage(u"ファイル『", GetDocumentFileName(*this),
                                           HasLostFile() ? u"』は、ディスクから削除されています。\n保存し直しますか？"
                                                         : u"』は、変更されています。\n変更内容を適用しますか？"),
                               mtConfirmation, mbYes | mbNo | mbCancel | (alone ? 0 : mbNoToAll | mbYesToAll));
  if (answer != mrYes && answer != mrYesToAll) return answer;
  bool saved = false;
  // Whatever goes wrong, the document stays open.
  Guard([&] {
    // Before it comes to the front, where the same is asked without saying what saving does.
    AskAgain();
    const int change = CheckTimeStamp(false, 0, true);
    // The user has taken the file's text instead, if it was still there.
    saved = change == mrYes && !HasUnsavedText();
    if (change == mrYes || change == mrCancel) return;
    Activate();
    saved = window_->Save();
  });
  return saved ? answer : mrCancel;
}

void TMDIChildWrapper::TimerTick() {
  timer_.stop();
  if (host_.phase == ProgramPhase::TakingDown || ticking_) return;
  if (window_ && window_->ActiveEditor()->ScreenStrings().IsChanging()) return timer_.start();
  // What changes while the keyboard is elsewhere moves no caret. Showing it starts the timer anew.
  if (window_) window_->UpdateStatusBar(false);
  timer_.stop();
  const bool current = host_.CurrentDocument() == this;
  const bool watched = host_.dataModule && host_.dataModule->FileNotifier();
  // Who has refused a change is asked again when he saves or comes back: a log that grows would leave him no peace.
  const bool refused = stamps_.ignored || stamps_.putOff;
  if (current && !watched && !refused && window_ && window_->GetModified() && !IsDialogOpen()) {
    const int answer = CheckTimeStamp(false, 0);
    if (answer != 0) window_->ActiveEditor()->setFocus();
    if (answer == mrYes || answer == mrYesToAll) return;
  }
  ticking_ = true;
  const auto done = qScopeGuard([this] { ticking_ = false; });
  const DocumentEnvironment& environment = host_.environment;
  if (current && environment.recognizeWordHeaderCurrentOnly && !environment.recognizeWordHeaderCurrentOnlyStacking) {
    anchors_->StopRecognize(false);
    if (host_.lists) host_.lists->KeepHeadingsOf(*this);
  }
  if (!(window_ && Group()->TagJumpMode()) && !host_.IsRecognitionStopped()) anchors_->RequestRecognize();
}

}  // namespace vexlor
