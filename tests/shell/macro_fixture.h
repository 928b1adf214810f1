#pragma once

#include "../dialog_answers.h"
#include "main_window_fixture.h"

namespace vexlor {

// The program, what macros say in it, and who answers them.
class MacroTest : public MainWindowTest {
 protected:
  // Before the macro's own text.
  inline static const QByteArray head =
      "dllimport(\"\") reserved SetSelText(text as str);\n"
      "dllimport(\"\") reserved MacroEntryCaption(text as str);\n"
      "dllimport(\"\") reserved MacroEntryMenuTag(text as str);\n"
      "dllimport(\"\") reserved MacroEntryShortCut(text as str);\n"
      "dllimport(\"\") reserved AppendMessage(text as str);\n"
      "dllimport(\"\") reserved KeyPressSetCode(code as chr);\n"
      "dllimport(\"\") reserved KeyPressGetCode() as chr;\n"
      "dllimport(\"\") reserved error(message as str);\n"
      "@global\n";

  std::string Messages() { return ToUtf8(program.messages.Live.List().GetAllText()); }

  DialogAnswers dialogs;
};

}  // namespace vexlor
