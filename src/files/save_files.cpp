#include "files/save_files.h"

#include "controls/file_dialog.h"
#include "controls/input_query.h"
#include "documents/data_module.h"
#include "documents/document.h"
#include "documents/document_window.h"
#include "documents/file_notifier.h"
#include "documents/window_group.h"
#include "editor/editor.h"
#include "editor/screen_strings.h"
#include "files/file_history.h"
#include "files/history_tree.h"
#include "files/open_files.h"
#include "foundation/file_helpers.h"
#include "foundation/messages.h"
#include "foundation/settings_store.h"
#include "foundation/text_helpers.h"
#include "platform/abort.h"
#include "platform/paths.h"
#include "platform/text.h"
#include "workbench/document_tabs.h"
#include "workbench/panels.h"
#include "workbench/project.h"
#include "workbench/settings.h"
#include "workbench/status_line.h"

namespace vexlor {

namespace {

void TellInterrupted(QStringView caption) {
  ShowMessageBox(FromUnicode(u"更新ファイルによる割込み処理が発生した為、保存処理を中断しました。"),
                 FromUnicode(caption), MB_ICONINFORMATION, MB_TOPMOST | MB_SETFOREGROUND);
}

void Remove(std::vector<LeftFile>& files) {
  for (const LeftFile& file : std::exchange(files, {}))
    if (file) file->remove();
}

// The desktop keeps scratch texts, but not without a project.
bool IsKept(Project& project, const std::string& text) {
  TORVConfigFile& desktop = project.Desktop();
  const TORVConfigElement* list = desktop.Modified() ? nullptr : desktop.GetElement("Tabs");
  const ConfigContent forms[] = {text, ConfigBinary{ToStored(text)}};  // bytes where it holds a zero
  return text.empty() || (list && std::ranges::any_of(list->Children(), [&](const TORVConfigElement* entry) {
                            const TORVConfigValue* kept = entry->GetValueByName("ScratchText");
                            return kept && std::ranges::count(forms, kept->Content()) > 0;
                          }));
}

}  // namespace

FileSaver::FileSaver(Workbench& workbench, FileOpener& opener, FileHistory& history)
    : workbench_(workbench), tabs_(workbench.tabs), opener_(opener), history_(history) {}

bool FileSaver::MenuFileSave() {
  TMDIChildWrapper* current = tabs_.CurrentDocument();
  if (!current) return false;
  if (current->IsUntitled()) return AfterSaving(MenuFileSaveAs());
  current->AskAgain();
  const int answer = current->CheckTimeStamp(false, 0, true);
  const auto focus = qScopeGuard([&] {
    if (answer != 0) tabs_.FocusActiveDocument();
  });
  if (answer != 0 && answer != mrNo) {
    TellInterrupted(u"上書き保存の中断");
    return false;
  }
  return AfterSaving(GetDocumentWindow(*current).Save());
}

bool FileSaver::MenuFileSaveAs() {
  TMDIChildWrapper* current = tabs_.CurrentDocument();
  return current && SaveWindowAs(GetDocumentWindow(*current));
}

bool FileSaver::SaveWindowAs(TMDIChild& window) {
  std::string name = GetDocumentFileName(window.Document());
  if (ExtractFilePath(name).empty()) {  // a new one
    const std::string project = workbench_.project.Folder();
    name = (project.empty() ? tabs_.FolderInFront() : project) + name;
  }
  TBriskSaveDialog dialog(&workbench_.panels.Window());
  dialog.Title = ExtractFileName(name) + FromUnicode(u" に名前を付けて保存");
  dialog.SetFileName(ExtractFilePath(name) + MakeSafeFileName(ExtractFileName(name), false));
  opener_.SetFileTypeFilters(dialog);
  // A script may close it while the dialog is open.
  const QPointer<TMDIChild> open(&window);
  return dialog.Execute() && open && SaveWindowAs(window, dialog.GetFileName());
}

bool FileSaver::SaveWindowAs(TMDIChild& window, const std::string& path) {
  const std::string fileName = ExpandFileName(path);
  const std::string caption = FromUnicode(u"ファイルに名前を付けて保存");
  TMDIChildWrapper& document = window.Document();
  const auto others = [&] {
    std::vector<TMDIChildWrapper*> found;
    for (int i = 0; i < tabs_.Count(); ++i) {
      TMDIChildWrapper* other = tabs_.Document(i);
      if (!other->IsUntitled() && other->Group() != &window.Group() && SameFile(GetDocumentFileName(*other), fileName))
        found.push_back(other);
    }
    return found;
  };
  if (!others().empty() &&
      ShowMessageBox(FromUnicode(u"ファイル『") + fileName +
                         FromUnicode(u"』は、現在他のタブが使用中です。\n"
                                     u"現在のタブの編集内容を使用中のタブに統合して処理を続行しますか？\n"
                                     u"続行する場合、このファイルを使用中の他のタブの編集内容は破棄されます。"),
                     caption, MB_OKCANCEL | MB_ICONWARNING | MB_DEFBUTTON2, MB_TOPMOST | MB_SETFOREGROUND) != IDOK)
    return false;

  // Scripts that are told of the saving see the new name. Until the file is written it isn't the document's own, so
  // its present state must not pass for an outside change.
  const std::string nameBefore = GetDocumentFileName(document);
  const bool wasProtected = !document.IsUntitled() && FileExists(nameBefore) && IsWriteProtected(nameBefore);
  const FileStamps stampsBefore = document.Stamps();
  FileTime present = 0;
  GetFileTimes(fileName, nullptr, nullptr, &present);
  document.SetStamps({.stored = present});
  SetWindowFileName(window, fileName);
  auto restore = qScopeGuard([&] {
    SetWindowFileName(window, nameBefore);
    document.SetStamps(stampsBefore);
  });
  if (!window.SaveToFile(fileName)) {
    ShowMessageBox(FromUnicode(u"ファイル『") + fileName +
                       FromUnicode(u"』は、現在他のアプリケーションが使用中か作成出来ない状態のようです。\n"
                                   u"ファイルの保存に失敗しました。"),
                   caption, MB_ICONERROR, MB_TOPMOST | MB_SETFOREGROUND);
    return false;
  }
  restore.dismiss();
  if (wasProtected) window.Group().Unlock();

  // Only now that the text is safe do the other tabs give up theirs. None of them comes to the front.
  document.SetUntitled(false);
  tabs_.BeginWindowUpdate();
  for (TMDIChildWrapper* other : others()) {
    other->Activate();
    other->Window()->JoinGroup(window);
  }
  tabs_.EndWindowUpdate();
  RefreshGroup(document);
  history_.Tree().ForgetFile(nameBefore);
  if (QTreeWidgetItem* entry = history_.UpdateFileHistory(true, true, &document);
      entry && &document == tabs_.CurrentDocument() && entry->parent()->isExpanded())
    history_.Tree().setCurrentItem(entry);
  return true;
}

bool FileSaver::MenuFileSaveAll() {
  return SaveAllTexts() && workbench_.project.QuerySaveProject(true);
}

bool FileSaver::SaveAllTexts() {
  for (int i = 0; i < tabs_.Count(); ++i) tabs_.Document(i)->AskAgain();
  const int answer = tabs_.CheckTimeStamps(true);
  const auto focus = qScopeGuard([&] {
    if (answer != 0) tabs_.FocusActiveDocument();
  });
  if (answer == mrCancel) {
    TellInterrupted(u"すべて保存の中断");
    return false;
  }
  return AfterSaving(tabs_.SaveAllModified());
}

// What would need an answer waits for the user, and the status line says so.
void FileSaver::AutoSave() {
  std::string waiting;
  for (int i = 0; i < tabs_.Count(); ++i) {
    TMDIChildWrapper& document = *tabs_.Document(i);
    if (!document.Window() || !document.Window()->GetModified()) continue;
    const std::string name = GetDocumentFileName(document);
    bool asks = document.IsUntitled() || document.Group()->Floating() || document.HasLostFile() ||
                document.HasOutsideChange() || (FileExists(name) && IsWriteProtected(name));
    try {
      if (!asks) asks = !document.Window()->SaveToFile(name, Asking::Nothing);
    } catch (const EAbort&) {
      asks = true;
    } catch (const Exception&) {  // the status line has told it
    }
    if (asks) waiting += ExtractFileName(name) + " ";
  }
  const UnattendedMessages nobodyThere;
  try {
    if (workbench_.project.HasOutsideChange() || !workbench_.project.QuerySaveProject(true))
      waiting += ExtractFileName(workbench_.project.FileName()) + " ";
  } catch (const Exception& error) {
    workbench_.status.ShowStatus(FromUnicode(u"エラー: ") + error.Message());
  }
  if (!waiting.empty())
    workbench_.status.ShowStatus(FromUnicode(u"確認が必要なため、自動保存しませんでした: ") + waiting);
}

void FileSaver::LeaveTexts(int& next) {
  if (workbench_.documents.phase >= ProgramPhase::Ending) return;  // what is unsaved now is so by the user's wish
  std::vector<LeftFile> before = std::exchange(left_, {});
  const bool triesAgain = next > 0;
  while (next < tabs_.Count()) {
    TMDIChildWrapper& document = *tabs_.Document(next++);
    // Several windows may show one text.
    if (document.Window() && document.Group()->FirstOpenWindow() != document.Window()) continue;
    try {
      if (IsSafe(document)) continue;
      std::string lineEnds;
      const std::string text = document.WholeText(&lineEnds);
      left_.push_back(
          WriteLeftText({GetDocumentFileName(document), document.IsUntitled() ? 0 : document.Stamps().stored,
                         document.IsScratch(), text, document.Converter(), lineEnds}));
    } catch (...) {  // no memory
      left_.push_back(nullptr);
    }
  }
  // Where the disk is full now, or a text has caused a crash, the older ones are all that there is.
  if (triesAgain || std::ranges::count(left_, LeftFile()))
    std::ranges::move(before, std::back_inserter(left_));
  else
    Remove(before);
}

void FileSaver::ForgetLeftTexts() {
  Remove(left_);
}

bool FileSaver::IsSafe(TMDIChildWrapper& document) const {
  return document.IsScratch() ? IsKept(workbench_.project, document.WholeText()) : !document.HasUnsavedText();
}

void FileSaver::ForgetSafeTexts() {
  if (left_.empty()) return;
  workbench_.project.SaveDesktopQuietly();  // for scratch texts
  bool all = true;
  for (int i = 0; all && i < tabs_.Count(); ++i) all = IsSafe(*tabs_.Document(i));
  if (all) ForgetLeftTexts();
}

bool FileSaver::AfterSaving(bool done) {
  if (done) ForgetSafeTexts();
  return done;
}

void FileSaver::TakeUpTexts() {
  std::string names;
  for (LeftFile& file : TakeLeftFiles()) {
    if (const std::optional<LeftText> left = ReadLeftText(*file)) {
      names += "\n" + left->name;
      if (!GoOnWith(*left) && left->written)
        names += FromUnicode(u"\n　(ファイルの状態が変わったため、新規の文章として開きました)");
    }
    left_.push_back(std::move(file));
  }
  if (!names.empty())
    QTimer::singleShot(0, qApp, [names] {
      ShowMessageDialog(FromUnicode(u"前回、編集内容が保存されないまま Vexlor が終了しました。\n"
                                    u"次の文章を、編集後の未保存の状態で開きました。\n") +
                            names,
                        mtWarning, mbOK);
    });
}

// As an edit, which can be undone. A file that isn't as it was then, can't be edited, or was left by two programs, is
// left alone: the text becomes a new one, and this returns false.
bool FileSaver::GoOnWith(const LeftText& left) {
  FileTime written = 0;
  const bool asBefore = left.written && FileExists(left.name) && GetFileTimes(left.name, nullptr, nullptr, &written) &&
                        written == left.written;
  std::vector<std::string> errors;
  TMDIChildWrapper* document = asBefore ? opener_.TabOpenFile(left.name, true, false, &errors) : nullptr;
  const bool asNew =
      !document || !document->Window() || document->HasUnsavedText() || GetDocumentEditor(*document).ReadOnly();
  if (asNew) {
    const std::string first = ExtractFileName(left.name);
    std::string name = first;
    for (int number = 2; tabs_.FindDocumentByName(name); ++number)
      name = ChangeFileExt(first, std::to_string(number) + ExtractFileExt(first));
    document = opener_.TabNewFile(name, tabs_.Count(), {}, true);
    document->SetScratch(left.scratch);
  }
  TEditor& editor = GetDocumentEditor(*document);
  editor.SetSelectionMode(smLine);
  editor.SelectAll();
  editor.SetSelText(left.text);
  editor.SetRowCol({0, 0});
  if (left.converter) {
    const TTextConverter before = document->Converter();
    document->Converter().OfFile() = TTextConverter(*left.converter).OfFile();
    if (document->Converter() != before) document->Group()->SetModified(true);  // undo doesn't lead back to that
    document->ShareConverterSettings();
    editor.ScreenStrings().SetLineEnds(left.lineEnds);
    document->Window()->UpdateStatusBar(true);
  }
  return !asNew;
}

void FileSaver::RenameDocument(TMDIChildWrapper& document) {
  const std::string caption = FromUnicode(u"タブ名の変更");
  const std::string nameBefore = GetDocumentFileName(document);
  std::string name;
  while (true) {
    name = ComboInputBox(caption, FromUnicode(u"新しいファイル名を入力してください"), nameBefore);
    if (name == nameBefore) return;
    const bool taken = !name.empty() && tabs_.FindDocumentByName(name, false, true);
    if (!name.empty() && !taken) break;
    ShowMessageBox(
        FromUnicode(taken ? u"ファイル名が他のタブと重複しています。" : u"空文字のファイル名は許されません。"), caption,
        MB_ICONERROR, MB_TOPMOST);
  }
  history_.Remove(document);
  SetDocumentFileName(document, name);
  RefreshGroup(document);
}

// After a change of its name: the kind of file follows the extension.
void FileSaver::RefreshGroup(TMDIChildWrapper& document) {
  tabs_.UpdateDocumentTab(&document);
  if (TMDIChildList* group = document.Group()) {
    for (TMDIChild* window : group->Windows()) {
      tabs_.UpdateDocumentTab(&window->Document());
      window->ApplyEnvironmentOptions();
    }
    group->UpdateCaptions();
  }
  tabs_.UpdateMainCaption();
}

// A dialog may be about the text that would be loaded anew.
void FileSaver::CheckFiles() {
  workbench_.settings.WhenUnused([this] {
    if (tabs_.CheckTimeStamps(false) != 0) workbench_.panels.SetFocusToMainWindow(true);
  });
}

void FileSaver::TabCheckFileUpdates() {
  TFileNotifier* notifier = workbench_.dataModule.FileNotifier();
  if (!notifier) return CheckFiles();
  // This change is the user's own doing, whatever he has said to the one before.
  for (int i = 0; i < tabs_.Count(); ++i)
    if (tabs_.Document(i)->Stamps().ignored) tabs_.Document(i)->AskAgain();
  notifier->Wake();
}

}  // namespace vexlor
