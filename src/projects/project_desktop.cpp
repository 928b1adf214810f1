/*
 * Carries the open files, the window's layout and the tree's open nodes between a project's
 * desktop file and the running program. The constructor hooks into the project's events: the
 * layout is restored when the project is loaded and the tabs when it is ready, while saving
 * collects both again. The children of the "Tabs" element are what the steps share: an entry names
 * a file or holds a scratch text, which scratch_ looks after. A restored document first holds its
 * state in its startup values; once it has a window, the editor is asked instead. AutoSaveOptions
 * decide which parts are kept.
 */
#include "projects/project_desktop.h"

#include <set>

#include "documents/data_module.h"
#include "documents/document.h"
#include "documents/document_options.h"
#include "documents/document_window.h"
#include "documents/project_file.h"
#include "documents/read_ahead.h"
#include "editor/editor.h"
#include "editor/editor_lines.h"
#include "files/files.h"
#include "foundation/checksums.h"
#include "foundation/file_helpers.h"
#include "foundation/text_helpers.h"
#include "platform/errors.h"
#include "platform/paths.h"
#include "platform/text.h"
#include "projects/project_tree.h"
#include "projects/scratch_texts.h"
#include "workbench/document_tabs.h"
#include "workbench/panels.h"
#include "workbench/project.h"
#include "workbench/settings.h"
#include "workbench/tab_strip.h"

namespace vexlor {

namespace {

// A value that is the usual one isn't stored, and one that is stored already is no change.
void Set(TORVConfigElement& element, const char* name, int value) {
  // RestoreDocument has to read with the same default: with 5 stored, a new 5 writes nothing, and
  // a 0 removes the value, which then reads as 0 again.
  if (value == 0)
    element.RemoveValue(name);
  else if (element.ReadInteger(name, 0) != value)
    element.WriteInteger(name, value);
}
void Set(TORVConfigElement& element, const char* name, bool value) {
  if (!value)
    element.RemoveValue(name);
  else if (!element.ReadBool(name, false))
    element.WriteBool(name, true);
}

// Marks the entry of a file that is there but could not be read: it stays until the file can be opened again.
constexpr const char* kUnopened = "Unopened";

// Bookmark 3 is stored as rm3 and its sum as rm3Sum.
std::string Bookmark(int number) {
  return "rm" + std::to_string(number);
}

// Of the marked line's text, to find it again, and of its number, since an older version stores another number only.
std::string BookmarkSum(int number) {
  return Bookmark(number) + "Sum";
}
// The number is the start value of the CRC, so the same text on another line gives another sum.
// Who compares must pass the line where the mark was set, not the one being looked at.
int LineSum(int line, std::string_view text) {
  return static_cast<int>(Crc32Update(static_cast<uint32_t>(line), ToStored(text)));
}

// Where a marked line is now, near its old place: its file may have been changed while it wasn't open.
int FindMarkedLine(const TMDIChildStartupStrings& lines, int line, int sum) {
  constexpr int kNear = 10'000;
  const int count = lines.GetCount();
  for (int away = 0; sum != 0 && away < kNear; ++away)
    for (const int each : {line - away, line + away})
      if (each >= 0 && each < count && LineSum(line, lines.Get(each)) == sum) return each;
  return line;
}

void SaveDocument(TMDIChildWrapper& document, TORVConfigElement& entry) {
  // The entry has a tab, so its file could be opened and the mark has to go.
  entry.RemoveValue(kUnopened);
  TMDIChild* window = document.Window();
  const TMDIChildWrapperStartupStruct& startup = document.Startup();
  // Without a window there is no editor. The startup values are then written back, so a tab that
  // was never looked at keeps its caret and bookmarks.
  const TEditor* editor = window ? &document.Group()->WholeTextEditor(*window) : nullptr;
  Set(entry, "WordWrap", editor ? editor->GetWordWrap() : startup.wordWrap);
  Set(entry, "Row", editor ? editor->Row() : startup.caret.row);
  Set(entry, "Col", editor ? editor->Col() : startup.caret.column);
  Set(entry, "TopRow", editor ? editor->TopRow() : startup.top.row);
  Set(entry, "TopCol", editor ? editor->TopCol() : startup.top.column);
  Set(entry, "SelStart", editor ? editor->GetSelStart() : startup.selectionStart);
  Set(entry, "SelLength", editor ? editor->GetSelLength() : startup.selectionLength);
  Set(entry, "SelectionMode", editor ? static_cast<int>(editor->SelectionMode()) : startup.selectionMode);
  Set(entry, "ReadOnly", IsDocumentReadOnly(document));
  Set(entry, "TagJumpEnabled", window ? document.Group()->TagJumpMode() : startup.tagJumpMode);
  Set(entry, "Scratch", document.IsScratch());
  for (int number = 0; number < 10; ++number) {
    int row = editor ? editor->GetRowMarkIndex(static_cast<TRowMark>(number)) : document.GetRowMarkIndex(number);
    // The editor gives a row, but what is stored is a line number, as the document without a
    // window gives it.
    if (row >= 0 && editor) row = editor->RowToLines(row);
    if (row < 0)
      entry.RemoveValue(Bookmark(number));
    else if (entry.ReadInteger(Bookmark(number), -1) != row)
      entry.WriteInteger(Bookmark(number), row);
    // A mark can stand behind the last line. Its sum is then 0, which isn't stored, and it comes
    // back by its number alone.
    const bool isLine = row >= 0 && row < (editor ? editor->Lines().GetCount() : startup.lines.GetCount());
    Set(entry, BookmarkSum(number).c_str(),
        isLine ? LineSum(row, editor ? editor->Lines().Get(row) : startup.lines.Get(row)) : 0);
  }
}

// The document has no window yet: it takes these when it gets one.
void RestoreDocument(TMDIChildWrapper& document, const TORVConfigElement& entry) {
  // Negative numbers count as 0. There is no upper limit here, although the file may have become
  // shorter.
  const auto number = [&](const char* name) { return std::max(entry.ReadInteger(name, 0), 0); };
  TMDIChildWrapperStartupStruct& startup = document.Startup();
  // Searches the document's text, so this must run after the file or scratch text has been loaded.
  for (int i = 0; i < 10; ++i)
    if (const int line = entry.ReadInteger(Bookmark(i), -1); line >= 0)
      document.PutRowMark(FindMarkedLine(startup.lines, line, entry.ReadInteger(BookmarkSum(i), 0)), i);
  startup.wordWrap = entry.ReadBool("WordWrap", false);
  startup.caret.row = number("Row");
  startup.caret.column = number("Col");
  startup.top.row = number("TopRow");
  startup.top.column = number("TopCol");
  startup.selectionStart = number("SelStart");
  startup.selectionLength = number("SelLength");
  startup.selectionMode = number("SelectionMode") == smBox ? smBox : smLine;
  startup.tagJumpMode = entry.ReadBool("TagJumpEnabled", false);
  // Can only add the protection: tag jump mode brings it along, and a document that was opened
  // read-only stays so whatever its entry says.
  startup.readOnly = startup.tagJumpMode || entry.ReadBool("ReadOnly", false) || startup.readOnly;
}

// Where the window's layout isn't to be stored, its element is there all the same, but never written: it holds the
// recipe that the user has chosen.
TORVConfigElement& Layout(TORVConfigElement& desktop, bool stored) {
  // Whether an element is stored is settled when it is added, so a change of the setting needs a
  // new one. The content waits in this copy while the old element is removed and the new one takes
  // its name. An element of the right kind is returned as it is, and where there was none the new
  // one is empty.
  TORVConfigFile copy;
  if (TORVConfigElement* present = desktop.GetChildByCaption("Desktop")) {
    if (present->Shadow() != stored) return *present;
    copy.Top()->CopyFrom(*present, false);
    present->Remove();
  }
  TORVConfigElement& layout = *(stored ? desktop.AddChild("Desktop") : desktop.AddShadowChild("Desktop"));
  layout.CopyFrom(*copy.Top(), false);
  return layout;
}

}  // namespace

ProjectDesktop::ProjectDesktop(Workbench& workbench, Files& files, ProjectTreeView& tree)
    : workbench_(workbench), files_(files), tree_(tree), scratch_(workbench.tabs) {
  workbench.project.OnClosing([this] {
    // The user has been asked about each.
    if (!workbench_.tabs.CloseDocuments(Asking::Nothing, [](TMDIChildWrapper&) { return true; })) return false;
    if (workbench_.panels.Window().isVisible()) workbench_.panels.SetFocusToMainWindow(true);
    return true;
  });
  workbench.project.OnLoaded([this] { RestoreLayout(); });
  workbench.project.OnReady([this] { RestoreTabs(); });
  // Brings the scratch texts of another desktop file into the list of this one. A project without
  // a name takes none and answers false.
  workbench.project.desktopFile.OnJoining([this](TORVConfigFile& others) {
    return !workbench_.project.FileName().empty() &&
           scratch_.Join(*workbench_.project.Desktop().GetElement("Tabs", true), *others.GetElement("Tabs", true));
  });
  workbench.project.desktopFile.OnSaving([this] { Save(); });
  workbench.settings.OnApply([this] {
    const AutoSaveOptions saving(workbench_.settings.Environment());
    workbench_.project.desktopFile.PatchRecordMaxCount = saving.PatchRecordMaxCount;
    workbench_.project.KeepsTabs = saving.ProjectTabList;
    // One wanted part is enough to keep the desktop file, even when the tabs aren't wanted.
    workbench_.project.KeepsDesktop =
        saving.ProjectTabList || saving.ProjectDesktop || saving.ProjectHistory || saving.ProjectDiagram;
  });
}

void ProjectDesktop::RestoreLayout() {
  const AutoSaveOptions saving(workbench_.settings.Environment());
  TORVConfigFile& desktop = workbench_.project.Desktop();
  // What an earlier session has stored is taken out when the user no longer wants it kept.
  if (!saving.ProjectDiagram) desktop.Top()->RemoveChild("Diagram");
  if (!saving.ProjectDesktop) {
    desktop.Top()->RemoveChild("Desktop");
    desktop.Top()->AddShadowChild("Desktop");
    // Every way out of this method rebuilds the tree, with no paths to open if need be, since the
    // tree has to show the project just loaded.
    return tree_.Rebuild({});
  }
  const TORVConfigElement* layout = desktop.GetElement("Desktop");
  if (!layout) return tree_.Rebuild({});
  workbench_.panels.RestoreLayout(*layout);
  workbench_.tabs.SetBigFont(layout->ReadBool("BigFont", false));
  // Save writes the paths one to a line.
  tree_.Rebuild(SplitLines(layout->ReadString("ProjectExpandedNodePaths", "")));
  tree_.SetFollowsDocument(layout->ReadBool("ProjectAutoScanMode", true));
}

void ProjectDesktop::RestoreTabs() {
  Project& project = workbench_.project;
  if (project.FileName().empty()) return;
  TORVConfigElement* list = project.Desktop().GetElement("Tabs", true);
  // Comes before the test of the setting: scratch texts are kept even where the list of tabs
  // isn't.
  scratch_.Begin(*list, project.FileName());
  if (!AutoSaveOptions(workbench_.settings.Environment()).ProjectTabList) return;
  // The next files are read while one is opened.
  std::vector<std::string> names;
  // Stays null without a cache; the files are then read only when their turn comes.
  std::shared_ptr<TFileReadAheadThread> ahead;
  if (TFileReadAheadCache* cache = workbench_.dataModule.ReadAheadCache()) {
    ahead = cache->AddThread();
    ahead->SetOptions(project.Options());
    ahead->StartConversion();
  }
  for (int i = 0; i < list->GetChildCount(); ++i) {
    const TORVConfigElement& entry = *list->GetChild(i);
    const std::string stored = FromProjectPath(entry.Caption());
    // Every entry adds a name, before anything is skipped, because the loop below finds the name
    // by the entry's index. A relative name counts from the project's folder.
    names.push_back(ExpandFileName(IsAbsolutePath(stored) ? stored : project.Folder() + stored));
    // A scratch text has its content in the entry, so there is no file to read ahead.
    if (!ahead || ScratchTexts::IsScratch(entry) || !FileExists(names.back())) continue;
    const TORVConfigElement* file = project.FindProjectFile(names.back());
    ahead->AddFile(names.back(), false, ProjectFile::CharCode(file));
  }

  TAppTabControl& tabs = workbench_.tabs;
  std::vector<TMDIChildWrapper*> documents;  // by entry; null for what is gone
  std::vector<std::string> errors;
  {
    tabs.BeginUpdate();
    tabs.BeginWindowUpdate();
    // Ends both updates in reverse order, also when opening throws, and before a tab is activated
    // below.
    const auto done = qScopeGuard([&] {
      tabs.EndWindowUpdate();
      tabs.EndUpdate();
    });
    for (int i = 0; i < list->GetChildCount(); ++i) {
      TORVConfigElement& entry = *list->GetChild(i);
      // Added before any way out of this round, so that its index stays that of the entry.
      TMDIChildWrapper*& document = documents.emplace_back();
      if (project.OnProgress)
        project.OnProgress(FromUnicode(u"文章を読み込んでいます...\n  %1\n    - 展開中 ( %2 文章中 %3 )"_s.arg(
            ToUnicode(ExtractFileName(names[i])), QString::number(names.size()), QString::number(i + 1))));
      if (ScratchTexts::IsScratch(entry)) {
        // A closed scratch text stays in the list but gets no tab.
        if (!ScratchTexts::IsOpen(entry)) continue;
        document = files_.opener.TabNewFile(entry.Caption(), tabs.Count(), ScratchTexts::Text(entry), false);
        document->SetScratch(true);
        scratch_.Opened(*document, entry);
      } else {
        std::vector<std::string> error;
        // A file that is gone gives neither a tab nor an error, and the next SaveTabs drops its
        // entry. One that is there but fails is marked below, which keeps the entry.
        if (!FileIsGone(names[i])) document = files_.opener.TabOpenFile(names[i], false, false, &error);
        // Told once, not at each start.
        if (!error.empty() && !entry.ReadBool(kUnopened, false)) errors.push_back(error.front());
        // Success takes the mark away, so that a later failure is told again.
        Set(entry, kUnopened, !error.empty());
      }
      if (document) RestoreDocument(*document, entry);
    }
  }
  // Runs at every return below, so the errors are told even when no tab could be opened.
  const auto tell = qScopeGuard([&] { Guard([&] { FileOpener::ShowErrors(errors); }); });
  // In the place of one that is gone comes the one before it.
  const auto find = [&](const char* name, int otherwise) -> TMDIChildWrapper* {
    // With four entries of which 0 and 3 were opened, a stored 2 passes over 2 and 1 and gives 0.
    // An index behind the end starts at the last entry, and -1 finds nothing.
    const int last = static_cast<int>(documents.size()) - 1;
    for (int i = std::min(list->ReadInteger(name, otherwise), last); i >= 0; --i)
      if (documents[i]) return documents[i];
    return nullptr;
  };
  TMDIChildWrapper* active = find("ActiveIndex", 0);
  // The search goes only towards the front, so documents behind the stored index are still left:
  // then the first tab is taken.
  if (!active) active = tabs.Document(0);
  if (!active) return;
  tabs.ActivateDocument(tabs.IndexOf(active));
  if (TMDIChildWrapper* old = find("OldActiveIndex", -1); old && old != active)
    tabs.SetOldActiveIndex(tabs.IndexOf(old));
  if (TMDIChildWrapper* first = find("TopIndex", 0)) tabs.Strip().SetFirstVisible(tabs.IndexOf(first));
  // Comes after the scroll position, which alone might leave the active tab out of sight.
  tabs.Strip().KeepVisible(tabs.ActiveIndex());
  if (!tabs.IsSingleDisplay() && active->Window() && !list->ReadBool("Maximized", true)) active->Window()->showNormal();
}

void ProjectDesktop::Save() {
  const AutoSaveOptions saving(workbench_.settings.Environment());
  TORVConfigElement& desktop = *workbench_.project.Desktop().Top();
  if (saving.ProjectTabList && !workbench_.project.FileName().empty())
    SaveTabs();
  else if (TORVConfigElement* list = desktop.GetChildByCaption("Tabs")) {
    // Scratch texts belong to those who keep them.
    for (int i = list->GetChildCount() - 1; i >= 0; --i)
      if (!ScratchTexts::IsScratch(*list->GetChild(i))) list->DeleteChild(i);
    // The element goes too once no scratch text needs it.
    if (list->GetChildCount() == 0) list->Remove();
  }
  // Called even if the layout isn't kept: a stored element then becomes one that isn't written,
  // without losing the recipe.
  TORVConfigElement& layout = Layout(desktop, saving.ProjectDesktop);
  if (!saving.ProjectDesktop) return;
  workbench_.panels.SaveLayout(layout);
  layout.WriteBool("BigFont", workbench_.tabs.IsBigFont());
  std::string expanded;
  for (const std::string& path : tree_.ExpandedPaths()) expanded += path + "\r\n";
  layout.WriteString("ProjectExpandedNodePaths", expanded);
  layout.WriteBool("ProjectAutoScanMode", tree_.FollowsDocument());
}

// Entries that haven't changed stay as they are, so that only changes are written.
void ProjectDesktop::SaveTabs() {
  // The order matters: first each tab finds its entry, then entries without a tab are dropped and
  // scratch texts stored, and only then are places and indexes settled. Entries added or removed
  // later would shift the indexes that are written at the end.
  TAppTabControl& tabs = workbench_.tabs;
  const std::string folder = ExtractFileDir(workbench_.project.FileName());
  TORVConfigElement& list = *workbench_.project.Desktop().GetElement("Tabs", true);
  std::vector<TORVConfigElement*> entries(tabs.Count());  // by tab; null for what isn't stored
  for (int i = 0; i < tabs.Count(); ++i) {
    const TMDIChildWrapper& document = *tabs.Document(i);
    // A text that was never saved has no file to come from.
    if (document.IsUntitled()) continue;
    std::string name = MakeRelativePath(GetDocumentFileName(document), folder);
    // Only relative names are put into the stored form. RestoreTabs tells by the same test whether
    // to put the folder in front.
    if (!IsAbsolutePath(name)) name = ToStoredPath(name);
    // A scratch text that happens to bear this name gives way, or the file would be stored in its
    // entry.
    if (TORVConfigElement* entry = list.GetChildByCaption(name); entry && ScratchTexts::IsScratch(*entry))
      ScratchTexts::Rename(*entry, name);
    // Two tabs on one file share their entry.
    entries[i] = list.GetChildByCaption(name);
    if (!entries[i]) entries[i] = list.AddChild(name);
  }
  std::set<const TORVConfigElement*> shown(entries.begin(), entries.end());
  // From the end, since each deletion shifts those behind it. Scratch texts and files that
  // couldn't be read keep their entries without a tab.
  for (int i = list.GetChildCount() - 1; i >= 0; --i)
    if (const TORVConfigElement* entry = list.GetChild(i);
        !shown.contains(entry) && !ScratchTexts::IsScratch(*entry) && !entry->ReadBool(kUnopened, false))
      list.DeleteChild(i);
  scratch_.StoreClosed(list);
  for (int i = 0; i < tabs.Count(); ++i)
    if (tabs.Document(i)->IsScratch()) shown.insert(entries[i] = scratch_.Store(*tabs.Document(i), list));
  scratch_.KeepCopy(list, workbench_.project.FileName());

  // Those without a tab keep their places among the others.
  int place = 0, top = 0, active = -1, oldActive = -1;
  for (int i = 0; i < tabs.Count(); ++i) {
    TORVConfigElement* entry = entries[i];
    if (!entry) continue;
    // From here on the set holds the entries that still wait for their place. Nothing is erased
    // for the second tab on a file, whose entry has been placed already.
    const bool seen = shown.erase(entry) == 0;
    // With A, X, B, C in the list, no tab for X, and the tabs B, A, C, the result is B, A, X, C: B
    // moves to 0, A is in place at 1, X is passed over, and C stays at 3. What lies before the
    // place is settled or has no tab, so the walk always meets the entry.
    if (!seen) {
      while (list.GetChild(place) != entry && !shown.contains(list.GetChild(place))) ++place;
      if (entry->GetIndex() != place) list.MoveChild(entry->GetIndex(), place);
      ++place;
    }
    // Of two tabs on one file the first one's state is stored, unless the other is the active one,
    // which then overwrites it.
    if (!seen || i == tabs.ActiveIndex()) SaveDocument(*tabs.Document(i), *entry);
    // Indexes of entries, not of tabs, since a tab may have no entry. They can be taken at once,
    // because later moves only touch places further back.
    if (i > 0 && i == tabs.Strip().FirstVisible()) top = entry->GetIndex();
    if (i == tabs.ActiveIndex()) active = entry->GetIndex();
    if (i == tabs.OldActiveIndex()) oldActive = entry->GetIndex();
  }
  list.WriteInteger("TopIndex", top);
  if (active < 0) active = oldActive;  // the active one was never saved
  list.WriteInteger("ActiveIndex", active);
  list.WriteInteger("OldActiveIndex", oldActive);
  // Where no window can tell, as in single display, the answer is true, which is also what
  // RestoreTabs assumes when nothing is stored.
  const TMDIChildWrapper* current = tabs.CurrentDocument();
  list.WriteBool("Maximized",
                 !current || !current->Window() || tabs.IsSingleDisplay() || current->Window()->isMaximized());
}

}  // namespace vexlor
