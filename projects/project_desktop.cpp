#include "projects/project_desktop.h"

#include "documents/document.h"
#include "documents/document_window.h"
#include "editor/editor.h"
#include "files/files.h"
#include "foundation/file_helpers.h"
#include "foundation/text_helpers.h"
#include "platform/paths.h"
#include "projects/project_tree.h"
#include "workbench/document_tabs.h"
#include "workbench/panels.h"
#include "workbench/project.h"
#include "workbench/settings.h"

namespace vexlor {

namespace {

// A value that is the usual one isn't stored, and one that is stored already is no change.
void Set(TORVConfigElement& element, const char* name, int value) {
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

std::string Bookmark(int number) {
  return "rm" + std::to_string(number);
}

void SaveDocument(TMDIChildWrapper& document, TORVConfigElement& entry) {
  const TMDIChild* window = document.Window();
  const TMDIChildWrapperStartupStruct& startup = document.Startup();
  const TEditor* editor = window ? window->ActiveEditor() : nullptr;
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
  if (!document.IsScratch()) {
    entry.RemoveValue("ScratchText");
  } else if (const std::string text = document.Lines().GetTextStr(); entry.ReadString("ScratchText", "") != text) {
    entry.WriteString("ScratchText", text);
  }
  for (int number = 0; number < 10; ++number) {
    int row = document.GetRowMarkIndex(number);
    if (row >= 0 && editor) row = editor->RowToLines(row);
    if (row < 0)
      entry.RemoveValue(Bookmark(number));
    else if (entry.ReadInteger(Bookmark(number), -1) != row)
      entry.WriteInteger(Bookmark(number), row);
  }
}

// The document has no window yet: it takes these when it gets one.
void RestoreDocument(TMDIChildWrapper& document, const TORVConfigElement& entry) {
  const auto number = [&](const char* name) { return std::max(entry.ReadInteger(name, 0), 0); };
  TMDIChildWrapperStartupStruct& startup = document.Startup();
  for (int i = 0; i < 10; ++i)
    if (const int row = entry.ReadInteger(Bookmark(i), -1); row >= 0) document.PutRowMark(row, i);
  startup.wordWrap = entry.ReadBool("WordWrap", false);
  startup.caret.row = number("Row");
  startup.caret.column = number("Col");
  startup.top.row = number("TopRow");
  startup.top.column = number("TopCol");
  startup.selectionStart = number("SelStart");
  startup.selectionLength = number("SelLength");
  startup.selectionMode = number("SelectionMode") == smBox ? smBox : smLine;
  startup.tagJumpMode = entry.ReadBool("TagJumpEnabled", false);
  startup.readOnly = startup.tagJumpMode || entry.ReadBool("ReadOnly", false) || startup.readOnly;
}

}  // namespace

ProjectDesktop::ProjectDesktop(Workbench& workbench, Files& files, ProjectTreeView& tree)
    : workbench_(workbench), files_(files), tree_(tree) {
  workbench.project.OnClosing([this] { return files_.closer.MenuFileCloseAll(false); });
  workbench.project.OnLoaded([this] { Restore(); });
  workbench.project.OnSavingDesktop([this] { Save(); });
}

void ProjectDesktop::Restore() {
  const TORVConfigElement& saving = workbench_.settings.Section("AutoSave");
  TORVConfigElement* layout = workbench_.project.Desktop().GetElement("Desktop");
  std::vector<std::string> expanded;
  if (layout && saving.ReadBool("ProjectDesktop", true)) {
    workbench_.panels.RestoreLayout(*layout);
    workbench_.tabs.SetBigFont(layout->ReadBool("BigFont", false));
    expanded = SplitLines(layout->ReadString("ProjectExpandedNodePaths", ""));
  }
  tree_.Rebuild(expanded);
  if (!workbench_.project.FileName().empty() && saving.ReadBool("ProjectTabList", true)) RestoreTabs();
}

void ProjectDesktop::RestoreTabs() {
  const TORVConfigElement* list = workbench_.project.Desktop().GetElement("Tabs");
  if (!list) return;
  TAppTabControl& tabs = workbench_.tabs;
  const std::string folder = workbench_.project.Folder();
  TMDIChildWrapper *active = nullptr, *oldActive = nullptr;
  {
    tabs.BeginUpdate();
    tabs.BeginWindowUpdate();
    const auto done = qScopeGuard([&] {
      tabs.EndWindowUpdate();
      tabs.EndUpdate();
    });
    for (int i = 0; i < list->GetChildCount(); ++i) {
      const TORVConfigElement& entry = *list->GetChild(i);
      TMDIChildWrapper* document = nullptr;
      if (entry.ReadBool("Scratch", false)) {
        document = files_.opener.TabNewFile(entry.Caption(), tabs.Count(), entry.ReadString("ScratchText", ""), false);
        document->SetScratch(true);
      } else {
        const std::string stored = FromStoredPath(entry.Caption());
        const std::string name = ExpandFileName(IsAbsolutePath(stored) ? stored : folder + stored);
        if (FileExists(name)) document = files_.opener.TabOpenFile(name, false);
      }
      if (!document) continue;
      RestoreDocument(*document, entry);
      if (i == list->ReadInteger("ActiveIndex", 0)) active = document;
      if (i == list->ReadInteger("OldActiveIndex", -1)) oldActive = document;
    }
  }
  if (!active) active = tabs.Document(tabs.Count() - 1);
  if (active) tabs.ActivateDocument(tabs.IndexOf(active));
  if (oldActive && oldActive != active) tabs.SetOldActiveIndex(tabs.IndexOf(oldActive));
}

void ProjectDesktop::Save() {
  const TORVConfigElement& saving = workbench_.settings.Section("AutoSave");
  TORVConfigElement& desktop = *workbench_.project.Desktop().Top();
  if (saving.ReadBool("ProjectTabList", true) && !workbench_.project.FileName().empty())
    SaveTabs();
  else
    desktop.RemoveChild("Tabs");
  if (!saving.ReadBool("ProjectDesktop", true)) {
    desktop.RemoveChild("Desktop");
    return;
  }
  TORVConfigElement& layout = *desktop.GetElement("Desktop", true);
  workbench_.panels.SaveLayout(layout);
  Set(layout, "BigFont", workbench_.tabs.IsBigFont());
  std::string expanded;
  for (const std::string& path : tree_.ExpandedPaths()) expanded += path + "\r\n";
  if (layout.ReadString("ProjectExpandedNodePaths", "") != expanded)
    layout.WriteString("ProjectExpandedNodePaths", expanded);
}

// Entries that haven't changed stay as they are, so that only changes are written.
void ProjectDesktop::SaveTabs() {
  TAppTabControl& tabs = workbench_.tabs;
  const std::string folder = ExtractFileDir(workbench_.project.FileName());
  TORVConfigElement& list = *workbench_.project.Desktop().GetElement("Tabs", true);
  int count = 0, active = -1, oldActive = -1;
  for (int i = 0; i < tabs.Count(); ++i) {
    TMDIChildWrapper& document = *tabs.Document(i);
    std::string name = GetDocumentFileName(document);
    // A text that was never saved has no file to come from.
    if (document.IsUntitled() && !document.IsScratch()) continue;
    if (!document.IsScratch()) {
      name = MakeRelativePath(name, folder);
      if (!IsAbsolutePath(name)) name = ToStoredPath(name);
    }
    TORVConfigElement* entry = list.GetChildByCaption(name);
    // Two tabs on one file share their entry.
    const bool seen = entry && entry->GetIndex() < count;
    if (!entry) entry = list.AddChild(name);
    if (!seen) {
      if (entry->GetIndex() != count) list.MoveChild(entry->GetIndex(), count);
      ++count;
    }
    if (!seen || i == tabs.ActiveIndex()) SaveDocument(document, *entry);
    if (i == tabs.ActiveIndex()) active = entry->GetIndex();
    if (i == tabs.OldActiveIndex()) oldActive = entry->GetIndex();
  }
  while (list.GetChildCount() > count) list.DeleteChild(list.GetChildCount() - 1);
  for (const auto& [name, value] : {std::pair("ActiveIndex", active), std::pair("OldActiveIndex", oldActive)})
    if (list.ReadInteger(name, -2) != value) list.WriteInteger(name, value);
}

}  // namespace vexlor
