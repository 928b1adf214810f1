/*
 * Compiles the macro files and turns their units into commands of the macro menu. RebuildMacros
 * leads the work: it finalizes and clears the old units, has a Loader compile the folders, links,
 * lets Enter run the ENTRY sections and fills the menu from the folder tree. It refuses while a
 * macro runs, so applied settings then start a timer that waits for the end. Reload does the same
 * on command and can pass the order on to other instances. Sections can end units, so stored
 * pointers are checked with Exists before use.
 */
#include <QDir>
#include <algorithm>
#include <deque>
#include <set>

#include "documents/document.h"
#include "documents/document_window.h"
#include "editor/editor.h"
#include "editor/undo.h"
#include "foundation/messages.h"
#include "foundation/text_helpers.h"
#include "host_functions/macro_entry.h"
#include "macros/macro_files.h"
#include "macros/macros.h"
#include "picking/message_window.h"
#include "platform/errors.h"
#include "platform/instance_channel.h"
#include "platform/instances.h"
#include "platform/paths.h"
#include "platform/text.h"
#include "script/compiler.h"
#include "script/unit.h"
#include "workbench/arrange_commands.h"
#include "workbench/commands.h"
#include "workbench/document_tabs.h"
#include "workbench/program_menus.h"
#include "workbench/settings.h"
#include "workbench/status_line.h"
#include "workbench/workbench.h"

namespace vexlor {

using SessionInterpreter::TCompiler;
using SessionInterpreter::TInterpreter;

namespace {

constexpr unsigned InFront = MB_TOPMOST | MB_SETFOREGROUND;

// Looks only at the direct children, and the name must be among them.
TMenuItem& Named(const TMenuItem& menu, std::string_view name) {
  return **std::ranges::find_if(menu.Items(), [&](const TMenuItem* item) { return item->Name == name; });
}

}  // namespace

// Compiles macro files, each as it is in its editor, if it is open.
class Macros::Loader {
 public:
  explicit Loader(Macros& macros) : macros_(macros), compiler_(macros.layer_) {}

  // A folder met a second time comes back without units or folders, and FillMenu leaves out a
  // submenu that stays empty.
  Loaded Load(const std::string& path, const std::string& caption) {
    Loaded loaded{caption};
    // A link may lead back to a folder above it.
    if (!seen_.insert(QDir(ToUnicode(path)).canonicalPath()).second) return loaded;
    const MacroFolder folder(path);
    for (const std::string& name : folder.files) Compile(path + "/" + name, loaded.units);
    for (const std::string& name : folder.folders)
      if (name[0] != '.') loaded.folders.push_back(Load(path + "/" + name, name));
    return loaded;
  }

  // Units may come before those that they use.
  bool Finish() {
    // A second pass is needed only if a file failed in the first. Its success makes up for those
    // failures, but not for files that yielded no unit at all.
    good_ = good_ || compiler_.Compile();
    return good_ && unreadable_.empty();
  }
  void Link() { good_ &= compiler_.Link(); }

  std::vector<std::string> Messages() const {
    std::vector<std::string> messages = unreadable_;
    messages.insert(messages.end(), compiler_.messages.begin(), compiler_.messages.end());
    return messages;
  }

 private:
  void Compile(const std::string& file, std::vector<TInterpreter*>& units) {
    // The files of a folder share one list, so this marks where the units of this file begin.
    const size_t before = units.size();
    if (const TMDIChildWrapper* open = macros_.workbench_.tabs.FindDocumentByName(file, false, true)) {
      // What the editor holds counts, saved or not.
      texts_.push_back(SplitLines(const_cast<TMDIChildWrapper*>(open)->Lines().GetTextStr()));
      good_ &= compiler_.CompileStrings(file, texts_.back(), &units);
    } else {
      const bool compiled = compiler_.CompileFile(file, &units);
      // No new unit means that the file could not be read. Its message moves to unreadable_, which
      // also makes Finish report failure.
      if (units.size() == before) {
        // The next pass forgets the messages of this one.
        unreadable_.push_back(compiler_.messages.back());
        compiler_.messages.pop_back();
      } else {
        good_ &= compiled;
      }
    }
    // Ampersands are escaped, as a menu would take them for shortcut marks.
    const QString caption = ToUnicode(EscapeAmpersands(ChangeFileExt(ExtractFileName(file), {})));
    // Each unit gets an entry, even one that only helps others; Enter drops the command of those
    // later.
    for (size_t i = before; i < units.size(); ++i) {
      auto entry = std::make_unique<MacroEntry>(&macros_.workbench_.commands.MacroActionList);
      entry->Action->SetCaption(caption);
      entry->Action->SetCategory(QStringLiteral("マクロ"));
      units[i]->attachment = std::move(entry);
    }
  }

  Macros& macros_;
  // A deque leaves its elements where they are while more are added. Declared before compiler_, it
  // is also destroyed after it.
  std::deque<std::vector<std::string>> texts_;  // must outlive the compiler's use of them
  TCompiler compiler_;
  std::vector<std::string> unreadable_;
  std::set<QString> seen_;
  bool good_ = true;
};

void Macros::BindCommands() {
  workbench_.commands.BindWhen(
      "MacroReload1", [this] { Reload(); }, [this] { return !workbench_.running.Any(); });
  TMenuItem& menu = Named(workbench_.menus.MainMenu1, "Macro1");
  TMenuItem& files = Named(menu, "MacroArrangeItem1");
  // Asked anew at each opening, since the answer changes as macros start and end.
  menu.OnPopup = [this, &files](TMenuItem&) { files.SetEnabled(!workbench_.running.Any()); };
  files.OnPopup = [this](TMenuItem& list) {
    ListMacroFiles(list, [this](const std::vector<std::string>& names) {
      for (const std::string& name : names) workbench_.documents.files->TabOpenFile(name);
      workbench_.documents.frame.SetFocusToMainWindow(true);
    });
  };
  // Before the commands are arranged, which is the last thing that new settings do.
  workbench_.settings.OnApply([this] {
    // Rebuilding destroys the units, which can't happen while one of them is running.
    if (layer_.runDepth == 0)
      RebuildMacros();
    else
      RebuildLater();
  });
  later_.setInterval(500);
  QObject::connect(&later_, &QTimer::timeout, &later_, [this] {
    // The timer goes on ticking until nothing runs any more.
    if (layer_.runDepth != 0 || workbench_.running.Any()) return;
    // Stopped first, so that no further tick comes in while a message box of the rebuild is open.
    later_.stop();
    Guard([this] {
      RebuildMacros();
      ArrangeCommands(workbench_);
    });
  });
}

void Macros::Reload() {
  messages_.Live.ClearMessages();
  const bool loaded = RebuildMacros();
  ArrangeCommands(workbench_);
  // After a failure the errors stay listed, and no other instance is asked to load the same files.
  if (!loaded) return;
  messages_.Live.ClearMessages();
  if (OtherInstances(InstanceKind::Editor).empty()) return;
  if (ShowMessageBox(FromUnicode(u"マクロのリロードに成功しました。\n現在の編集内容をファイルに適用し、"
                                 u"バックグラウンドで動作している他の Vexlor 上でもリロードしますか？"),
                     FromUnicode(u"マクロのリロード操作の完了"), MB_YESNO | MB_ICONQUESTION, InFront) != IDYES)
    return;
  // The others load from disk, so changed macro files are saved before the order goes out. A file
  // may hold several units; the set handles it once.
  std::set<std::string> files;
  for (const TInterpreter* unit : layer_.Units()) files.insert(unit->GetFileName());
  for (const std::string& file : files) {
    TMDIChildWrapper* const document = workbench_.tabs.FindDocumentByName(file, true, true);
    if (document && document->Window() && document->Window()->GetModified()) document->Window()->Save();
  }
  BroadcastAppOrder(OrderRebuildMacros, 0);
}

void Macros::FinalizeAll() {
  // Goes from the last unit to the first. An exception is shown and the next unit still gets its
  // turn.
  for (size_t i = layer_.Units().size(); i-- > 0;) {
    if (i >= layer_.Units().size()) continue;  // a section may end units
    try {
      layer_.Units()[i]->Finalize();
    } catch (const Exception& error) {
      ShowException(error.Message());
    }
  }
}

void Macros::Finish() {
  later_.stop();
  // A running macro is only told to stop; the units are not finalized here in that case.
  if (layer_.runDepth != 0)
    layer_.stop = true;
  else
    FinalizeAll();
}

// Deletes from the end back to MacroBorder1, which must exist. RebuildMacros and the destructor
// call it while the units, whose entries hold the items, still exist.
void Macros::ClearMenu() {
  TMenuItem& menu = Named(workbench_.menus.MainMenu1, "Macro1");
  while (menu.Items().back()->Name != "MacroBorder1") menu.Delete(static_cast<int>(menu.Items().size()) - 1);
}

void Macros::FillMenu(TMenuItem& menu, const Loaded& folder) {
  for (const Loaded& each : folder.folders) {
    // Filled before it is added, as only then it is known whether anything is in it.
    auto below = std::make_unique<TMenuItem>(ToUnicode(EscapeAmpersands(each.caption)));
    FillMenu(*below, each);
    if (!below->Items().empty()) menu.Add(std::move(below));
  }
  for (TInterpreter* unit : folder.units) {
    // The folder tree was built before the ENTRY sections ran, and these may have ended the unit.
    if (!Exists(unit)) continue;
    auto& entry = static_cast<MacroEntry&>(*unit->attachment);
    if (entry.Action) menu.Insert(-1, entry.Item);
  }
}

void Macros::Enter(TInterpreter& unit) {
  // Only units that came through the Loader have an entry.
  auto* const entry = dynamic_cast<MacroEntry*>(unit.attachment.get());
  if (!entry) return;
  if (!unit.GetExecutableStrictly() || !unit.LabelExists("ENTRY")) return entry->DropCommand();
  entry->Action->OnExecute = [this, &unit] {
    // What a macro does to the text is one command to undo.
    std::unique_ptr<UndoStep> step;
    TMDIChildWrapper* const document = workbench_.documents.CurrentDocument();
    if (document && document->Window())
      step = std::make_unique<UndoStep>(document->Window()->ActiveEditor()->ScreenStrings());
    // The step lives until the section ends or throws, so it spans all that the section does.
    unit.ExecuteCodeAt("ACTION");
  };
  // A section that fails isn't run again: it would fail at every idle moment.
  entry->Action->OnUpdate = [this, &unit, works = unit.LabelExists("UPDATE")](TAction&) mutable {
    if (!works) return;
    // Cleared before the run and set again only after success. A failure thus leaves it off, and
    // an update that arrives during the run does not start a second one.
    works = false;
    try {
      unit.ExecuteCodeAt("UPDATE");
      works = true;
    } catch (const Exception& error) {
      ShowException(error.Message());
    }
  };
  entry->Action->OnRegister = [this, &unit](TMenuItem& item, bool editorMenu) {
    try {
      RunForMenuItem(unit, editorMenu ? "EDITOR_MENU_REGISTER" : "MAIN_MENU_REGISTER", item);
    } catch (const Exception& error) {
      ShowException(error.Message());
    }
  };
  try {
    unit.ExecuteCodeAt("ENTRY");
  } catch (const Exception& error) {
    ShowException(error.Message());
    // The section may have ended its own unit before it failed, and the entry would be gone with
    // it.
    if (Exists(&unit)) entry->DropCommand();
  }
}

bool Macros::RebuildMacros() {
  if (layer_.runDepth != 0) {
    ShowMessageBox(FromUnicode(u"バックグラウンドで動作しているマクロをすべて停止させてください。"),
                   FromUnicode(u"マクロの再構築"), MB_OK | MB_ICONWARNING, InFront);
    return false;
  }
  // This rebuild also settles one that was waiting.
  later_.stop();
  // The sections run while everything is still there. Then listeners_ and the menu let go of the
  // units before the layer destroys them.
  FinalizeAll();
  listeners_.clear();
  ClearMenu();
  layer_.Clear();

  Loader loader(*this);
  std::vector<Loaded> folders;
  bool good;
  {
    // Nothing may run while units are only half there.
    layer_.busy = true;
    // The guard clears the flag even if compiling throws.
    const auto done = qScopeGuard([this] { layer_.busy = false; });
    // The top folders have no caption, because their contents go straight into the macro menu.
    for (const std::string& path : MacroFolders()) folders.push_back(loader.Load(path, {}));
    good = loader.Finish();
  }
  if (!good) {
    // Taken before the new messages are added, so that the jump looks for an error among these
    // only.
    const int row = messages_.Live.List().Count();
    messages_.Live.AppendMessageStrings(loader.Messages());
    ShowErrors(row);
  }
  loader.Link();
  ListenToEvents();
  // Goes by index and asks for the size each time, since an ENTRY section can change the list.
  for (size_t i = 0; i < layer_.Units().size(); ++i) Enter(*layer_.Units()[i]);
  TMenuItem& menu = Named(workbench_.menus.MainMenu1, "Macro1");
  // Comes after the ENTRY sections, which decide which units remain commands.
  for (const Loaded& folder : folders) FillMenu(menu, folder);

  std::vector<TAction*> actions;
  for (const auto& action : workbench_.commands.MacroActionList.Actions()) actions.push_back(action.get());
  workbench_.commands.DefaultHotKeys().Capture(DefaultShortCuts::Macros, actions);
  ExecuteMacroEvent("MACRO_RELOADED");
  // Without macros and without errors the status line is left alone.
  if (!layer_.Units().empty() || !good)
    workbench_.status.ShowStatus(FromUnicode(good ? u"マクロコンパイル結果<成功>" : u"マクロコンパイル結果<失敗>"));
  return good;
}

}  // namespace vexlor
