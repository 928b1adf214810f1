#include "projects/execute_format.h"

#include "foundation/settings_store.h"
#include "foundation/text_helpers.h"
#include "platform/text.h"

namespace vexlor {

namespace {

std::string DefaultCommands() {
  return "%SAVEALL%\r\n" + std::string(MakeProjectLine) + "\r\n" + std::string(RunProgramLine);
}

constexpr char DefaultMacros[] =
    "uses Reserved ;\r\n"
    "{\r\n"
    "  SetLastResultCode( ExecuteCommands(\r\n"
    "    R\"><(%SAVEALL%\r\n"
    "    make -f \"./%PROJECT_PREFIX%.mak\"\r\n"
    "    /Dw \"%PROJECT_SHORTPATH%%PROJECT_SHORTPREFIX%\")><\" ) );\r\n"
    "}\r\n";

constexpr char16_t ErrorWords[] = u"/error/i;エラー;ｴﾗｰ";

}  // namespace

TExecFormat::TExecFormat(const TORVConfigElement& element) : Name(element.Caption()) {
  const std::string kind = element.ReadString("Kind", "Command");
  Kind = kind == "Command" ? Command : kind == "Macro" ? Macro : Unknown;
  Commands = element.ReadString("Commands", DefaultCommands());
  Macros = element.ReadString("Macros", DefaultMacros);
  ViaBatch = element.ReadBool("ViaBatch", false);
  ViaX64 = element.ReadBool("ViaX64", false);
  ViaBatchOption = element.ReadString("ViaBatchOption", "%SAVEALL% /c");
  ViaBatchParameter = element.ReadString("ViaBatchParameter", "\"%PROJECT_PREFIX%\"");
  AutoTagJumpWord = element.ReadString("AutoTagJumpWord", "");
}

void TExecFormat::SaveTo(TORVConfigElement& element) const {
  element.SetCaption(Name);
  element.WriteString("Kind", Kind == Macro ? "Macro" : "Command");
  element.WriteString("Commands", Commands);
  element.WriteString("Macros", Macros);
  if (ViaBatch) {
    element.WriteBool("ViaBatch", true);
    element.WriteString("ViaBatchOption", ViaBatchOption);
    element.WriteString("ViaBatchParameter", ViaBatchParameter);
  } else {
    for (const char* name : {"ViaBatch", "ViaBatchOption", "ViaBatchParameter"}) element.RemoveValue(name);
  }
  if (ViaX64) {
    element.WriteBool("ViaX64", true);
  } else {
    element.RemoveValue("ViaX64");
  }
  element.WriteString("AutoTagJumpWord", AutoTagJumpWord);
}

TExecFormat DefaultExecFormat() {
  TExecFormat format(FromUnicode(u"デフォルト"));
  format.Commands = DefaultCommands();
  format.Macros = DefaultMacros;
  format.AutoTagJumpWord = FromUnicode(ErrorWords);
  return format;
}

void AddDefaultExecFormat(TORVConfigElement& formats) {
  const TExecFormat format = DefaultExecFormat();
  TORVConfigElement& element = *formats.AddChild(format.Name);
  element.WriteString("Commands", format.Commands);
  element.WriteString("AutoTagJumpWord", format.AutoTagJumpWord);
}

}  // namespace vexlor
