/*
 * Brings the trees of older project and desktop files to the present form. Two tables list the
 * steps from version to version, and Upgrade runs a file through its table from the place where
 * its version stands. UpgradeProject first hands the screen's part of the first projects to the
 * desktop tree, because later steps expect it there. The functions change the tree in memory only,
 * and their result tells whether the version has changed.
 */
#include "workbench/project_upgrade.h"

#include "foundation/settings_store.h"
#include "foundation/text_helpers.h"
#include "platform/errors.h"
#include "platform/text.h"

namespace vexlor {

namespace {

// Without a function only the version is rewritten.
struct Step {
  const char *from, *to;
  void (*upgrade)(TORVConfigElement& top);
};

// Runs every step from the file's version on.
template <std::size_t Count>
bool Upgrade(TORVConfigFile& file, const Step (&steps)[Count], const char* kind) {
  TORVConfigElement& top = *file.Top();
  const std::string stored = top.ReadString("Version", "");
  std::string version = stored;
  // One pass is enough because the steps stand in order and each begins where the one before ends.
  // A project of "tamber-2007.04.27" skips the first four and runs the last three. One in the
  // present form matches no step and gives false.
  for (const Step& step : steps) {
    if (version != step.from) continue;
    if (step.upgrade) step.upgrade(top);
    version = step.to;
    top.WriteString("Version", version);
  }
  // A version that isn't in the table matches no step, so this raises before anything in the tree
  // was changed.
  if (version != steps[Count - 1].to)
    throw Exception(kind + FromUnicode(u"バージョン ") + version + FromUnicode(u" の更新に失敗しました。"));
  return version != stored;
}

void MoveCommandsToFormat(TORVConfigElement& top) {
  TORVConfigElement& projects = *top.GetElement("Projects", true);
  TORVConfigElement& options = *top.GetElement("Options", true);
  // MoveValueTo takes the value out of projects, which ends the loop. It comes before the reading
  // below, so that commands which stood in "Projects" are found among the options.
  while (projects.GetValueCount() > 0) {
    const std::string name = projects.GetValueAt(0)->Name();
    projects.MoveValueTo(name, options);
  }
  TORVConfigElement& formats = *options.GetElement("ExecuteFormats", true);
  const std::string usual = FromUnicode(u"デフォルト");
  TORVConfigElement* format = formats.GetChildByCaption(usual);
  if (!format) format = formats.AddChild(usual);
  format->WriteString("Commands",
                      options.ReadString("ExecuteCommands", "%SAVEALL%\r\nmake -f \"./%PROJECT_PREFIX%.mak\"\r\n"));
  format->WriteString("AutoTagJumpWord",
                      options.ReadString("ExecuteAutoTagJumpWord", FromUnicode(u"/error/i;エラー;ｴﾗｰ")));
}

// A node's children were its files; they stand in "files" now, beside the nodes below it.
void GiveNodesFiles(TORVConfigElement& top) {
  TORVConfigElement* projects = top.GetChildByCaption("Projects");
  std::vector<TORVConfigElement*> nodes;
  for (int i = 0; projects && i < projects->GetChildCount(); ++i) {
    TORVConfigElement& node = *projects->GetChild(i);
    nodes.push_back(&node);
    // The copy holds the node's children while the node is emptied and gets its new "files" child.
    TORVConfigFile copy;
    copy.PatchDisabled = true;
    copy.Top()->CopyFrom(node, false);
    node.ClearChildren();
    TORVConfigElement& files = *node.AddChild("files");
    files.CopyFrom(*copy.Top(), false);
    // CopyFrom has brought the node's own values along; they stay with the node and don't belong
    // to its files.
    files.ClearValues();
    node.AddChild("nodes");
    std::string name = node.Caption();
    // A "/" separates the levels in the paths given to GetElement, so a caption can't keep it.
    // "a/b" becomes "a_b", or "a_b_" if that name is taken.
    std::ranges::replace(name, '/', '_');
    if (name == node.Caption()) continue;
    while (projects->GetChildByCaption(name)) name += '_';
    node.SetCaption(name);
  }
  // Priorities become 0, 1, 2 and so on without gaps or repeats. Nodes with 2, none and 1 get 2, 0
  // and 1: a missing priority counts as 1, and equal ones keep the order of the file.
  std::ranges::stable_sort(nodes, {}, [](const auto* node) { return node->ReadInteger("Priority", 1); });
  for (std::size_t i = 0; i < nodes.size(); ++i) nodes[i]->WriteInteger("Priority", static_cast<int>(i));
}

void MakeJumpsSubstitutions(TORVConfigElement& top) {
  TORVConfigElement* options = top.GetChildByCaption("Options");
  // Without a stored list nothing is written, so the default stays in force.
  if (!options || !options->GetValueByName("RegExpTagJumpList")) return;
  std::string text;
  // A line holding just an expression becomes a substitution with that expression between slashes:
  // "x(.*)" turns into "/x(.*)/$1\n$2\n/", where "\n" is a backslash and a letter, not a line
  // break.
  for (const std::string& line : SplitLines(options->ReadString("RegExpTagJumpList")))
    text += "/" + line + "/$1\\n$2\\n/\r\n";
  options->WriteString("RegExpTagJumpList", text);
}

// Goes down through all nodes; a null list ends the descent. The filter ".cpp;h;*.*" becomes
// "*.cpp;*.h;*.*".
void MakeFiltersMasks(TORVConfigElement* nodes) {
  for (int i = 0; nodes && i < nodes->GetChildCount(); ++i) {
    TORVConfigElement& node = *nodes->GetChild(i);
    if (const std::string filter = node.ReadString("LastImportedFilter", ""); !filter.empty()) {
      std::string masks;
      for (const std::string& item : SplitText(filter, ';')) {
        if (!masks.empty()) masks += ';';
        masks += item.empty() || item == "*.*" ? item : (item[0] == '.' ? "*" : "*.") + item;
      }
      node.WriteString("LastImportedFilter", masks);
    }
    MakeFiltersMasks(node.GetChildByCaption("nodes"));
  }
}

// A new form needs a step at the end that starts from the present last version; a gap in the chain
// would make Upgrade raise for older files. The empty version stands for files that have none.
constexpr Step kProjectSteps[] = {
    {"", "pre-rel-2004.04.25", nullptr},
    {"pre-rel-2004.04.25", "pre-rel-2004.05.02", MoveCommandsToFormat},
    {"pre-rel-2004.05.02", "tamber-2004.07.25", nullptr},
    {"tamber-2004.07.25", "tamber-2007.04.27", GiveNodesFiles},
    {"tamber-2007.04.27", "tamber-2009.01.28",
     [](TORVConfigElement& top) {
       MakeJumpsSubstitutions(top);
       top.SetCaption("Vexlor.ProjectFile");
     }},
    {"tamber-2009.01.28", "Talvern-2010.02.01", nullptr},
    {"Talvern-2010.02.01", kProjectVersion,
     [](TORVConfigElement& top) { MakeFiltersMasks(top.GetChildByCaption("Projects")); }},
};

// There is no step from an empty version here, so a desktop tree must have one before it is
// upgraded.
constexpr Step kDesktopSteps[] = {
    {"pre-rel-2004.04.25", "pre-rel-2004.05.02",
     [](TORVConfigElement& top) {
       top.GetElement("Desktop", true)->WriteString("ExecuteFormat", FromUnicode(u"デフォルト"));
     }},
    {"pre-rel-2004.05.02", "tamber-2004.07.25", nullptr},
    {"tamber-2004.07.25", "tamber-2007.04.27",
     [](TORVConfigElement& top) { top.GetElement("Desktop", true)->RemoveValue("ProjectExpandedNodeNames"); }},
    {"tamber-2007.04.27", "tamber-2009.01.27",
     [](TORVConfigElement& top) {
       TORVConfigElement& desktop = *top.GetElement("Desktop", true);
       for (const char* name : {"SplitterVisible", "SplitterPosition"}) {
         TORVConfigValue* old = desktop.GetValueByName(std::string("Message") + name);
         // A value that already has the new name wins, and the old one then stays under its own
         // name.
         if (old && !desktop.GetValueByName(std::string("Picking") + name)) old->SetName(std::string("Picking") + name);
       }
     }},
    {"tamber-2009.01.27", "tamber-2009.01.28", [](TORVConfigElement& top) { top.SetCaption("Vexlor.DesktopFile"); }},
    {"tamber-2009.01.28", "Talvern-2010.02.01", nullptr},
    {"Talvern-2010.02.01", kDesktopVersion, [](TORVConfigElement& top) { top.RemoveChild("History"); }},
};

}  // namespace

void MakeEmptyFile(TORVConfigFile& file, const char* caption, const char* version) {
  file.Top()->Clear();
  file.Top()->SetCaption(caption);
  file.Top()->WriteString("Version", version);
  file.PatchDisabled = true;
  // Comes last, so that filling the tree doesn't count as a change.
  file.SetModified(false);
}

bool UpgradeProject(TORVConfigFile& project, TORVConfigFile& desktop) {
  TORVConfigElement& top = *project.Top();
  // Projects without a version kept the screen's part in their own tree. It has to be moved before
  // Upgrade writes a version, by which they are recognised.
  if (!top.GetValueByName("Version")) {
    for (const char* name : {"Desktop", "Tabs", "History"})
      if (const TORVConfigElement* part = top.GetChildByCaption(name)) {
        desktop.GetElement(name, true)->Assign(*part, false);
        top.RemoveChild(name);
      }
    if (desktop.Top()->GetChildCount() > 0) {
      // The parts moved over carry no version of their own. They get the one where the desktop's
      // table begins, so that all its steps are run on them.
      desktop.Top()->WriteString("Version", kDesktopSteps[0].from);
      UpgradeDesktop(desktop);
    }
  }
  return Upgrade(project, kProjectSteps, "QZP");
}

bool UpgradeDesktop(TORVConfigFile& desktop) {
  return Upgrade(desktop, kDesktopSteps, "QZD");
}

std::string ProjectFilter() {
  return FromUnicode(u"Vexlor Project (*.qzp)|*.qzp|すべてのファイル(*.*)|*.*");
}

}  // namespace vexlor
