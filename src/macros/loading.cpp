/*
 * Takes macro units through compiling, linking, entering, updating and finalizing, with a Source
 * telling whose units they are. Compile has to come before Enter, which runs the ENTRY sections
 * and connects each action to its unit. Loading that can't happen at once waits for the timer
 * later_, and allDue_ decides whether RunDueLoading rebuilds everything or takes up project files
 * only. Sections are macro code and may end units, so pointers are checked with Exists before each
 * turn. An error in one section is shown and the next unit still gets its turn.
 */
#include <algorithm>
#include <set>

#include "foundation/messages.h"
#include "foundation/settings_store.h"
#include "foundation/text_helpers.h"
#include "host_functions/macro_entry.h"
#include "macros/macro_loader.h"
#include "macros/macros.h"
#include "picking/message_window.h"
#include "platform/errors.h"
#include "platform/text.h"
#include "script/native.h"
#include "script/unit.h"
#include "workbench/commands.h"
#include "workbench/document_tabs.h"
#include "workbench/settings.h"
#include "workbench/status_line.h"
#include "workbench/workbench.h"

namespace vexlor {

using SessionInterpreter::TInterpreter;

namespace {

// Where the unit first calls the function; 0 when it doesn't.
int LineOfCall(const TInterpreter& unit, std::string_view function) {
  const SessionInterpreter::INTOPCODES& code = unit.GetPackages()->code;
  // The opcode is tested first, since DllFunc is the operand of native calls only.
  for (uint32_t i = 0; i < code.size(); ++i)
    if (code[i].opcode == SessionInterpreter::OP_CALL_NATIVE && code[i].operand.DllFunc->name == function)
      return code[i].line;
  return 0;
}

}  // namespace

// True tells the caller to give up for now, whatever the user answers. After a yes the macros are
// told to stop and the rebuild follows later.
bool Macros::RefuseWhileRunning() {
  if (layer_.runDepth == 0) return false;
  // One that serves the window while it runs may have no end of its own.
  if (ShowMessageBox(FromUnicode(u"バックグラウンドでマクロが動作しています。\nすべて中断して、再読み込みしますか？"),
                     FromUnicode(u"マクロの再構築"), MB_YESNO | MB_ICONWARNING,
                     MB_TOPMOST | MB_SETFOREGROUND) == IDYES) {
    layer_.stop = layer_.runDepth > 0;  // it may have ended meanwhile
    if (layer_.leaveWait) layer_.leaveWait();
    RebuildLater();
  }
  return true;
}

// Only marks the work and starts the timer, so a macro that is still running can return first.
void Macros::RebuildLater() {
  allDue_ = true;
  later_.start(0);
}

// Looks again after 200 ms as long as a macro, a job or a dialog is in the way.
void Macros::RunDueLoading() {
  // Not below a dialog or an open menu, either.
  if (layer_.runDepth != 0 || workbench_.running.Any() || IsDialogOpen()) return later_.start(200);
  later_.stop();
  // The mark is cleared before the work starts. A full rebuild loads the project macros as well,
  // so one branch is enough.
  if (std::exchange(allDue_, false))
    RebuildMacros();
  else
    TakeUpProjectFiles();
}

bool Macros::Compile(const Source& source, const std::function<void(MacroLoader& loader)>& read, Units* instances) {
  MacroLoader loader(layer_, workbench_.tabs, *source.actions);
  bool good;
  {
    // Nothing may run while units are only half there.
    layer_.busy = true;
    // Clears the flag even when reading throws. The block ends before Link, because units must be
    // able to run again by then.
    const auto done = qScopeGuard([this] { layer_.busy = false; });
    read(loader);
    good = loader.Finish(instances);
  }
  if (!good) {
    // The count before appending is the row of the first new message: with 12 rows there already,
    // the new ones begin at row 12.
    const int row = messages_.Live.List().Count();
    messages_.Live.BufferName = source.name + FromUnicode(u"のコンパイル結果");
    messages_.Live.AppendMessageStrings(loader.Messages());
    ShowErrors(row);
  }
  ShowProgress(source, u"初期化処理実行中");
  // Done after a failed compilation too, so that the units that did compile can still be used.
  loader.Link();
  ListenToEvents();
  return good;
}

void Macros::Enter(const Source& source, const Units& units) {
  for (TInterpreter* unit : units) {
    auto* const entry = Exists(unit) ? dynamic_cast<MacroEntry*>(unit->attachment.get()) : nullptr;
    if (!entry) continue;
    ShowProgress(source, u"エントリ実行中", unit->GetFileName());
    const bool entered = EnterUnit(*unit, *entry);
    // ENTRY may have ended its own unit, and the entry with it. Neither may be touched before this
    // test.
    if (!Exists(unit)) continue;
    // The others only help.
    if (!entered) entry->DropCommand();
    if (!entry->Action) continue;
    workbench_.commands.DefaultHotKeys().Add(source.kind, *entry->Action);
    if (const std::string& name = entry->Action->Name(); !name.empty())
      Commands::RememberMacro(name, unit->GetFileName());
  }
}

// Needs an entry with an Action when the unit has an ENTRY section. The handlers are set before
// that section runs and refer to the unit itself, so they must not outlive it. False, also after
// an error, makes Enter drop the command.
bool Macros::EnterUnit(TInterpreter& unit, MacroEntry& entry) {
  if (!unit.GetExecutableStrictly() || !unit.LabelExists("ENTRY")) return false;
  entry.Action->OnExecute = [&unit] { RunAsCommand(unit, "ACTION"); };
  entry.Action->OnUpdate = [this, &unit](TAction&) { Update(unit); };
  entry.Action->OnRegister = [this, &unit](TMenuItem& item, bool editorMenu) {
    try {
      // Caught here, so that a failing section doesn't break off the building of the menu.
      RunForMenuItem(unit, editorMenu ? "EDITOR_MENU_REGISTER" : "MAIN_MENU_REGISTER", item);
    } catch (const Exception& error) {
      ShowException(error.Message());
    }
  };
  try {
    return unit.ExecuteCodeAt("ENTRY");
  } catch (const Exception& error) {
    ShowException(error.Message());
    return false;
  }
}

void Macros::TellMissedKeys(const Units& units) {
  const TORVConfigElement& chosen = workbench_.settings.Section("ShortCut");
  std::vector<std::string> lines;
  for (TInterpreter* unit : units) {
    const auto* const entry = Exists(unit) ? dynamic_cast<MacroEntry*>(unit->attachment.get()) : nullptr;
    const TAction* const action = entry ? entry->Action.data() : nullptr;
    if (!action) continue;
    const auto warn = [&](const char* call, const char16_t* kind, const std::string& name, const std::string& reason) {
      // Gives lines such as "a.qzm(12): ..." with the place where the macro made its request, or 0
      // when the code has no such call.
      lines.push_back(unit->GetFileName() + "(" + std::to_string(LineOfCall(*unit, call)) + FromUnicode(u"): 警告 ") +
                      FromUnicode(kind) + " `" + name + FromUnicode(u"' は、") + reason);
    };
    const auto taken = [](const TAction& owner) {
      return FromUnicode(u"『") + RemoveAmpersands(FromUnicode(owner.Caption())) +
             FromUnicode(u"』で既に使われている。");
    };
    // Commands of one name share their hot key.
    if (const TAction* named = workbench_.commands.FindMenuTag(action->Name()); named && named != action) {
      warn("MacroEntryMenuTag", u"メニュータグ", action->Name(), taken(*named));
      // Without its name the macro isn't the one the hot key settings mean, so its key isn't
      // looked at.
      continue;
    }
    // A key set by the user takes the place of the macro's own wish, so a clash of that wish
    // doesn't matter.
    if (chosen.GetValueByName(action->Name())) continue;
    if (!entry->UnknownKey.empty())
      warn("MacroEntryShortCut", u"ホットキー", entry->UnknownKey,
           FromUnicode(u"キーの名前ではない。(例: Ctrl+Alt+A)"));
    // A shortcut of 0 means no key, which can't have an owner.
    const TAction* const owner = action->ShortCut() ? workbench_.commands.OwnerOf(action->ShortCut()) : nullptr;
    if (owner && owner != action)
      warn("MacroEntryShortCut", u"ホットキー", ShortCutToText(action->ShortCut()),
           taken(*owner) + FromUnicode(u"(統合環境の「ホットキー」で変更できる)"));
  }
  if (lines.empty()) return;
  messages_.Live.AppendMessageStrings(lines);
  ShowMessages();
}

void Macros::Update(TInterpreter& unit) {
  auto* const entry = dynamic_cast<MacroEntry*>(unit.attachment.get());
  if (!entry || !*entry->UpdateWorks) return;
  // A section that fails isn't run again: it would fail at every idle moment.
  const std::shared_ptr<bool> works = entry->UpdateWorks;
  *works = false;
  try {
    // The flag is already false, so a nested Update of the same unit returns at once. The local
    // shared_ptr keeps the flag alive if the section ends its unit.
    unit.ExecuteCodeAt("UPDATE");
    *works = true;
  } catch (const Exception& error) {
    ShowException(error.Message());
  }
}

// The menu itself updates the commands that it shows.
void Macros::UpdateOthers(const TMenuItem& menu) {
  // Goes by index and asks for the size each time, since an UPDATE section may change the list and
  // make iterators invalid.
  for (size_t i = 0; i < layer_.Units().size(); ++i) {
    const auto* const entry = dynamic_cast<MacroEntry*>(layer_.Units()[i]->attachment.get());
    if (entry && (!entry->Action || entry->Item.Parent() != &menu)) Update(*layer_.Units()[i]);
  }
}

void Macros::Finalize(const Source& source, const Units& units) {
  for (TInterpreter* unit : units) {
    if (!Exists(unit)) continue;  // a section may end units
    ShowProgress(source, u"破棄処理実行中", unit->GetFileName());
    try {
      unit->Finalize();
    } catch (const Exception& error) {
      ShowException(error.Message());
    }
  }
}

// Takes a copy to strike out units that are gone already. The set then removes duplicates, so none
// is destroyed twice.
void Macros::Forget(Units units) {
  std::erase_if(units, [this](TInterpreter* unit) { return !Exists(unit); });
  layer_.DestroyInterpreters(std::set(units.begin(), units.end()));
}

// The timer stops first, so no loading starts during the end. While a macro runs it is only told
// to stop, and no unit is finalized.
void Macros::Finish() {
  later_.stop();
  if (layer_.runDepth != 0)
    layer_.stop = true;
  else
    Finalize(folderMacros_, Units(layer_.Units().rbegin(), layer_.Units().rend()));
}

// The status line gets the step and the short file name on one line, OnProgress gets them on two.
// Without a file both show the step alone.
void Macros::ShowProgress(const Source& source, const char16_t* step, const std::string& file) {
  const std::string text = source.name + FromUnicode(step) + "...";
  const std::string name = file.empty() ? file : source.shortName(file);
  workbench_.status.ShowStatus(name.empty() ? text : text + " " + name);
  if (OnProgress) OnProgress(name.empty() ? text : text + "\n  " + name);
}

void Macros::ShowResult(const Source& source, bool good) {
  workbench_.status.ShowStatus(source.name + FromUnicode(good ? u"コンパイル結果<成功>" : u"コンパイル結果<失敗>"));
}

}  // namespace vexlor
