/*
 * Carries a kind's extensions, keywords and code templates between its settings element and plain
 * structs. Lists start from the built-in ones and are stored just where they differ, so an
 * untouched list follows the built-in one. Templates have no built-in counterpart and are replaced
 * as a whole.
 */
#include "settings/file_kind.h"

#include "foundation/settings_store.h"

namespace vexlor {

FileKindLists ReadFileKindLists(const TORVConfigElement* own, const TVXFountain& kind) {
  FileKindLists lists = kind.BuiltInLists();
  // Without the Handled mark, which WriteFileKindLists sets, stored lists are ignored.
  if (!own || !own->ReadBool("Handled", false)) return lists;
  // The extensions count as a pair: if one value is absent, both stay built-in.
  if (own->GetValueByName("SourceExts") && own->GetValueByName("HeaderExts")) {
    lists.sourceExts = own->ReadString("SourceExts");
    lists.headerExts = own->ReadString("HeaderExts");
  }
  lists.keywords = own->ReadString("Keywords", lists.keywords);
  return lists;
}

void WriteFileKindLists(TORVConfigElement& own, const FileKindLists& lists, const TVXFountain& kind) {
  const FileKindLists builtIn = kind.BuiltInLists();
  // Values from an earlier write would otherwise outlive a return to the built-in lists.
  for (const char* name : {"SourceExts", "HeaderExts", "Keywords"}) own.RemoveValue(name);
  // If just the header extensions differ, the source extensions are written too, because reading
  // needs both.
  if (lists.sourceExts != builtIn.sourceExts || lists.headerExts != builtIn.headerExts) {
    own.WriteString("SourceExts", lists.sourceExts);
    own.WriteString("HeaderExts", lists.headerExts);
  }
  if (lists.keywords != builtIn.keywords) own.WriteString("Keywords", lists.keywords);
  own.WriteBool("Handled", true);
}

std::vector<CodeTemplate> ReadCodeTemplates(const TORVConfigElement* own) {
  std::vector<CodeTemplate> templates;
  const TORVConfigElement* stored = own ? own->GetChildByCaption("CodeTemplates") : nullptr;
  for (int i = 0; stored && i < stored->GetChildCount(); ++i) {
    const TORVConfigElement& each = *stored->GetChild(i);
    CodeTemplate& made = templates.emplace_back();
    made.name = each.Caption();
    made.description = each.ReadString("Description", "");
    made.isMacro = each.ReadBool("IsMacro", false);
    made.caretChar = each.ReadString("CaretChar", made.caretChar);
    // Line ends are made uniform here: "a\nb" becomes "a\r\nb\r\n".
    for (const std::string& line : SplitLines(each.ReadString("Code", ""))) made.code += line + "\r\n";
  }
  return templates;
}

void WriteCodeTemplates(TORVConfigElement& own, const std::vector<CodeTemplate>& templates) {
  TORVConfigElement* stored = own.GetChildByCaption("CodeTemplates");
  if (!stored) stored = own.AddChild("CodeTemplates");
  // Clearing first keeps deleted or renamed templates from staying behind.
  stored->ClearChildren();
  for (const CodeTemplate& each : templates) {
    TORVConfigElement& element = *stored->AddChild(each.name);
    element.WriteString("Description", each.description);
    element.WriteBool("IsMacro", each.isMacro);
    element.WriteString("CaretChar", each.caretChar);
    element.WriteString("Code", each.code);
  }
}

}  // namespace vexlor
