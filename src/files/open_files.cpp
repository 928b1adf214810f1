/*
 * Turns file names into documents with tabs and builds the filter list of the file dialogs. Files
 * on disk go through OpenDocument, which loads them or closes the new document again and throws;
 * texts without a file start in TabNewFile. Loading or activating can run events that close the
 * document, so its index in tabs_ is checked before it is moved or activated. Errors of single
 * files are collected where several are opened, and shown together at the end.
 */
#include "files/open_files.h"

#include "controls/file_dialog.h"
#include "controls/file_finder.h"
#include "documents/document.h"
#include "documents/document_window.h"
#include "documents/editor_props.h"
#include "documents/file_message.h"
#include "documents/vx_fountain.h"
#include "foundation/file_helpers.h"
#include "foundation/messages.h"
#include "foundation/remembered.h"
#include "platform/errors.h"
#include "platform/file_server.h"
#include "platform/paths.h"
#include "platform/registry.h"
#include "platform/text.h"
#include "workbench/desktop_options.h"
#include "workbench/document_tabs.h"
#include "workbench/panels.h"
#include "workbench/project.h"
#include "workbench/settings.h"
#include "workbench/status_line.h"
#include "workbench/tab_strip.h"

namespace vexlor {

FileOpener::FileOpener(Workbench& workbench) : workbench_(workbench), tabs_(workbench.tabs) {
  // Follows the setting each time settings are applied; until then new tabs go behind the active
  // one.
  workbench.settings.OnApply(
      [this] { newTabAtEnd_ = DesktopOptions(workbench_.settings.Environment()).NewTabOpenPlace != 0; });
}

// Throws when the file cannot be read.
TMDIChildWrapper& FileOpener::OpenDocument(const std::string& fileName, bool windowFirst) {
  auto* document = new TMDIChildWrapper(workbench_.documents, tabs_.IsSingleDisplay());
  try {
    // The window comes up before Load has run, so the document needs its name beforehand.
    if (windowFirst) {
      SetDocumentFileName(*document, fileName);
      document->Activate();
    }
    document->Load(fileName);
  } catch (const Exception& error) {
    // An empty tab under the file's name would destroy the file when it is saved.
    tabs_.CloseDocument(document, Asking::Nothing);
    workbench_.status.ShowStatus(FromUnicode(u"エラー: ") + error.Message());
    throw;
  } catch (...) {  // no memory
    tabs_.CloseDocument(document, Asking::Nothing);
    throw;
  }
  tabs_.UpdateDocumentTab(document);
  return *document;
}

TMDIChildWrapper* FileOpener::FindOpenFile(const std::string& path, bool skipScratch) const {
  TMDIChildWrapper* const document = tabs_.FindDocumentByName(path, skipScratch, true);
  return document ? document : tabs_.FindDocumentByName(FullFileName(path), skipScratch, true);
}

TMDIChildWrapper* FileOpener::TabOpenFile(const std::string& path, bool activate, bool windowFirst,
                                          std::vector<std::string>* errors) {
  if (TMDIChildWrapper* open = FindOpenFile(path)) {
    tabs_.ActivateDocument(tabs_.IndexOf(open));
    return open;
  }
  const std::string fileName = FullFileName(path);
  if (FileIsGone(fileName)) {
    ShowMessageBox(FromUnicode(u"『") + fileName + FromUnicode(u"』 は、存在しません。"), "Vexlor", MB_OK);
    return nullptr;
  }
  // Worked out before loading, since the new document changes the number of tabs. With five tabs
  // and the second one active (index 1), the place is 2, or 5 when new tabs go to the end.
  int place = newTabAtEnd_ ? tabs_.Count() : tabs_.ActiveIndex() + 1;
  TMDIChildWrapper* document;
  try {
    document = &OpenDocument(fileName, windowFirst);
  } catch (const Exception& error) {
    // With a list from the caller nothing is shown here; the caller passes it to ShowErrors.
    errors ? errors->push_back(error.Message()) : ShowExceptionMessage(error.Message());
    return nullptr;
  }
  if (tabs_.IndexOf(document) < 0) return nullptr;  // an event has closed it
  if (activate) {
    // The limit keeps the place valid if tabs have gone in the meantime. Place 5 with six tabs
    // stays 5, with four tabs it becomes 3.
    tabs_.MoveTab(tabs_.IndexOf(document), std::min(place, tabs_.Count() - 1), false);
    tabs_.ActivateDocument(tabs_.IndexOf(document));
  }
  return document;
}

TMDIChildWrapper* FileOpener::TabNewFile(const std::string& name, int index, const std::string& text, bool activate) {
  if (index < 0) index = newTabAtEnd_ ? tabs_.Count() : tabs_.ActiveIndex() + 1;
  auto* document = new TMDIChildWrapper(workbench_.documents, tabs_.IsSingleDisplay());
  // The strip goes straight to the tab's place, not to the end first.
  tabs_.Strip().BeginUpdate();
  // Ends the update on each way out, also on the early return below and when NewFile throws.
  const auto laidOut = qScopeGuard([this] { tabs_.Strip().EndUpdate(); });
  document->NewFile(name, activate, text);
  if (tabs_.IndexOf(document) < 0) return document;  // an event has closed it, and it goes soon
  tabs_.UpdateDocumentTab(document);
  tabs_.MoveTab(tabs_.IndexOf(document), std::min(index, tabs_.Count() - 1), activate);
  if (activate) tabs_.ActivateDocument(tabs_.IndexOf(document));
  return document;
}

// Opens the files beside one another and activates the last one. Those that are open stay where they are. What
// cannot be read is told once, at the end.
int FileOpener::OpenFiles(const std::vector<std::string>& names, bool atInsertIndex, int& insertIndex) {
  // Holds the files that were open already as well as the new ones, in the order of the names.
  std::vector<TMDIChildWrapper*> reached;
  std::vector<std::string> errors;
  {
    tabs_.BeginUpdate();
    tabs_.BeginWindowUpdate();
    // Ends both updates in reverse order, even after an exception. The block closes before the
    // activation below, which therefore runs with updates on again.
    auto done = qScopeGuard([this] {
      tabs_.EndWindowUpdate();
      tabs_.EndUpdate();
    });
    for (const std::string& name : names) {
      TMDIChildWrapper* document = tabs_.FindDocumentByName(name, false, true);
      if (!document) {
        try {
          document = &OpenDocument(name, false);
        } catch (const Exception& error) {
          // One unreadable file doesn't keep the others from being opened.
          errors.push_back(error.Message());
          continue;
        }
        if (tabs_.IndexOf(document) < 0) continue;  // an event has closed it
        // Only new tabs use up a place. From index 3, with a and c new and b open already, a goes
        // to 3, c to 4, and insertIndex ends at 5.
        if (atInsertIndex) tabs_.MoveTab(tabs_.IndexOf(document), std::min(insertIndex++, tabs_.Count() - 1), false);
      }
      reached.push_back(document);
    }
  }
  if (!reached.empty()) {
    tabs_.ActivateDocument(tabs_.IndexOf(reached.back()));
    // The last but one counts as the previously active document: after a, b and c, that is b, with
    // c in front.
    if (reached.size() > 1) tabs_.SetOldActiveIndex(tabs_.IndexOf(reached[reached.size() - 2]));
  }
  ShowErrors(errors);
  return static_cast<int>(reached.size());
}

void FileOpener::ShowErrors(const std::vector<std::string>& errors) {
  if (errors.empty()) return;
  constexpr size_t shown = 10;
  std::string text;
  for (size_t i = 0; i < std::min(errors.size(), shown); ++i) text += (i ? "\n" : "") + errors[i];
  // Thirteen errors give ten lines and one that tells of 3 more.
  if (errors.size() > shown) text += FromUnicode(u"\n他 %1 個のファイルも開けません。"_s.arg(errors.size() - shown));
  ShowExceptionMessage(text);
}

int FileOpener::OpenFileList(const std::vector<std::string>& names, int& insertIndex) {
  std::vector<std::string> files;
  // A missing name is dropped without a message if FileAnswers holds for it. If not, it stays in
  // the list, and the attempt to open it reports the failure.
  for (const std::string& name : names)
    if (FileExists(name) || !FileAnswers(name)) files.push_back(ExpandFileName(name));
  const auto isProject = [](const std::string& name) { return SameText(ExtractFileExt(name), ".qzp"); };
  // Both counts matter: the questions about projects come only for a single name, not when one of
  // several is left over.
  if (names.size() == 1 && files.size() == 1) {
    const std::string caption = FromUnicode(u"プロジェクトファイルのドロップ操作");
    if (SameFile(files[0], workbench_.project.FileName())) {
      ShowMessageBox(FromUnicode(u"現在開いているプロジェクトファイルを編集、または、オープンすることはできません。"),
                     caption, MB_ICONERROR, MB_TOPMOST | MB_SETFOREGROUND);
      return 0;
    }
    if (isProject(files[0])) {
      const int answer = ShowMessageBox(FromUnicode(u"プロジェクトファイルがドロップされました。\n"
                                                    u"プロジェクトとして開きますか？\n\n"
                                                    u"プロジェクトとして開く場合は『はい』を\n"
                                                    u"ファイルとして開く場合は『いいえ』を\n"
                                                    u"処理を中断する場合は『キャンセル』を選択してください。"),
                                        caption, MB_YESNOCANCEL | MB_ICONQUESTION, MB_TOPMOST | MB_SETFOREGROUND);
      if (answer == IDYES) workbench_.project.OpenProject(files[0]);
      // Only "No" opens the project file as a text, and counts 1 if that works. "Yes" and "Cancel"
      // give 0, as no document was reached. insertIndex stays unchanged in each case.
      return answer == IDNO && TabOpenFile(files[0], true) ? 1 : 0;
    }
  }
  // Among several names, project files are left out without a question: a.cpp and b.qzp open a.cpp
  // alone.
  std::erase_if(files, isProject);
  if (files.empty()) return 0;
  const int count = OpenFiles(files, insertIndex);
  // A caller that holds window updates back keeps the focus in its own hands.
  if (!tabs_.IsWindowUpdating()) workbench_.panels.SetFocusToMainWindow(true);
  return count;
}

bool FileOpener::MenuFileNew() {
  std::string name = "Untitled";
  // Takes the first free name: Untitled, then Untitled2, Untitled3.
  for (int number = 2; tabs_.FindDocumentByName(name); ++number) name = "Untitled" + std::to_string(number);
  TabNewFile(name, -1, {}, true);
  return true;
}

bool FileOpener::MenuFileOpen() {
  TBriskMultiOpenDialog dialog(&workbench_.panels.Window());
  dialog.Title = FromUnicode(u"ファイルを開く");
  SetFileTypeFilters(dialog);
  // The last one chosen, by its name: the known kinds of files, and with them the masks, may be others by now.
  const std::string chosen = RegistryIniFile(RememberedKey()).ReadString("FileDialog", "OpenFilter", "");
  const QStringList filters = ToUnicode(dialog.Filter).split(u'|');
  // The filter is a row of label and mask pairs, while filter indexes start at 1: index 2 has its
  // label at position 2 and its mask at 3. The label is cut before " (", so that changed masks
  // don't matter to the comparison.
  const auto name = [&](unsigned index) { return FromUnicode(filters[(index - 1) * 2].section(u" ("_s, 0, 0)); };
  // Without a match, the index that SetFileTypeFilters has chosen stays.
  for (unsigned index = 1; index * 2 <= filters.size(); ++index)
    if (name(index) == chosen) dialog.FilterIndex = index;
  TMDIChildWrapper* current = tabs_.CurrentDocument();
  dialog.InitialDir =
      current && !current->IsUntitled() ? ExtractFileDir(GetDocumentFileName(*current)) : workbench_.project.Folder();
  if (!dialog.Execute()) return false;
  if (const std::string now = name(dialog.FilterIndex); now != chosen)
    StoreRemembered([&] { RegistryIniFile(RememberedKey()).WriteString("FileDialog", "OpenFilter", now); });

  // Files from the dialog go behind the active tab, whatever newTabAtEnd_ says.
  int index = tabs_.ActiveIndex() + 1;
  // True only if each chosen file was reached; two out of three give false.
  const bool all = OpenFiles(dialog.Files, true, index) == static_cast<int>(dialog.Files.size());
  tabs_.FocusActiveDocument();
  return all;
}

std::string FileOpener::FileTypeFilter() const {
  // This dialog is never executed; it only holds the filter while it is built.
  TBriskOpenDialog dialog;
  SetFileTypeFilters(dialog);
  return dialog.Filter;
}

void FileOpener::SetFileTypeFilters(TBriskFileDialog& dialog) const {
  const std::string extension = ExtractFileExt(dialog.GetFileName());
  std::string list, all, others;
  unsigned count = 0, chosen = 0;
  // Puts a semicolon only between two masks that aren't empty, so a kind without extensions leaves
  // no gap.
  const auto append = [](std::string& masks, const std::string& more) {
    masks += (masks.empty() || more.empty() ? "" : ";") + more;
  };
  const auto masksOf = [&](const SortedStrings& extensions) {
    std::string masks;
    for (const std::string& each : extensions) {
      append(masks, "*" + each);
      // A name without an extension counts as one: "Makefile" as ".makefile".
      constexpr size_t shortestName = 9;
      if (each.size() >= shortestName) append(masks, each.substr(1));
    }
    return masks;
  };
  // Adds one label and mask pair and counts it. `chosen` is the number of the last entry that fits
  // the dialog's file, 0 when none does.
  const auto entry = [&](const std::string& label, const std::string& masks, bool choose) {
    list += "|" + label + " (" + masks + ")|" + masks;
    ++count;
    if (choose) chosen = count;
  };

  for (const TVXFountain* kind : EnumerateFountains(workbench_.documents.editorProps)) {
    const std::string sources = masksOf(kind->SourceExts);
    const std::string headers = kind->HasHeader ? masksOf(kind->HeaderExts) : std::string();
    // Kinds without a caption get no entry of their own; their masks gather in the one for other
    // files.
    std::string& masks = kind->Caption.empty() ? others : all;
    append(masks, sources);
    append(masks, headers);
    if (kind->Caption.empty()) continue;
    const std::string files = kind->Caption + FromUnicode(u" ファイル");
    // A kind with headers gets up to three entries: sources, headers and both together. One
    // without gets a single entry.
    entry(kind->HasHeader ? kind->Caption + FromUnicode(u" ソース") : files, sources, kind->SourceExts.Has(extension));
    if (!kind->HasHeader) continue;
    entry(kind->Caption + FromUnicode(u" ヘッダ"), headers, kind->HeaderExts.Has(extension));
    if (!sources.empty() && !headers.empty()) entry(files, sources + ";" + headers, false);
  }
  // Must be settled before "*.tag" is added to `all`, which is never empty after that.
  const bool kindsKnown = !all.empty() || !others.empty();
  entry(FromUnicode(u"タグファイル"), "*.tag", SameText(extension, ".tag"));
  append(all, "*.tag");
  if (!others.empty()) {
    append(all, others);
    entry(FromUnicode(u"その他のファイル"), others, false);
  }
  // This entry goes in front of the list, so each number in it moves up by one: chosen 3 becomes
  // index 4, and 0 becomes 1, the entry for all known kinds. With just the tag entry in the list,
  // count is 1, and index 3 is the one for all files.
  dialog.Filter = FromUnicode(u"判別可能な全ての形式") + " (" + all + ")|" + all + list;
  dialog.Filter += FromUnicode(u"|すべてのファイル (*.*)|*.*");
  // As long as no kind of file is known, the first entry would show next to nothing.
  dialog.FilterIndex = chosen || kindsKnown ? chosen + 1 : count + 2;
}

void FileOpener::OpenInNewWindow(TMDIChildWrapper& document, int index) {
  // A document may be without a window, so both are activated before Window() is used on them.
  document.Activate();
  TMDIChildWrapper* added = TabNewFile(GetDocumentFileName(document), index, {}, true);
  added->Activate();
  // The new document starts empty under the same name; joining the group is what connects it with
  // the text.
  added->Window()->JoinGroup(*document.Window());
  for (TMDIChild* window : document.Group()->Windows()) tabs_.UpdateDocumentTab(&window->Document());
  document.Group()->UpdateCaptions();
  tabs_.UpdateMainCaption();
  workbench_.status.ShowStatus(
      FileMessage(u"ファイル ", GetDocumentFileName(document), u" をもう一つのウィンドウで開きました."));
}

}  // namespace vexlor
