/*
 * Expands placeholders against a real program, first without documents, then with two open
 * documents and a project whose files carry tags.
 */
#include <gmock/gmock.h>

#include "documents/data_module.h"
#include "documents/document.h"
#include "documents/document_window.h"
#include "editor/editor.h"
#include "shell/program.h"

#include "foundation/tool_macros.h"

namespace vexlor {
namespace {

TEST(ProgramMacros, SeeDocumentsAndTheProject) {
  TVexlorDataModule dataModule;
  Program program(dataModule, {});
  EXPECT_EQ(ExpandFileTagMacros("%ACTIVE_NAME%|%COL%|%CURTOKEN%"), "|0|");

  program.files.opener.TabNewFile("/w/first.c", -1, "one two", true);
  program.files.opener.TabNewFile("/w/second.c", -1, "in\\out a.h", true);
  // Row 0, column 7 is the a of a.h, shown as 1:8 since the macros count from 1. The file token
  // includes the dot, the plain token ends before it.
  program.tabs.CurrentDocument()->Window()->ActiveEditor()->SetRowCol({0, 7});
  EXPECT_EQ(ExpandFileTagMacros("%ACTIVE_NAME% %OLDACTIVE_NAME% %ROW%:%COL% %CURFILETOKEN% %CURTOKEN%"),
            "second.c first.c 1:8 a.h a");

  TORVConfigElement& node = *program.project.Config().GetElement("Projects/Game", true);
  node.GetElement("files", true)->AddChild("/p/b.c")->WriteString("FileTag", "Main");
  node.GetElement("nodes/Inner/files", true)->AddChild("/p/a.c")->WriteString("FileTag", "Main");
  // An unknown tag stays as it was written.
  EXPECT_EQ(ExpandFileTagMacros("%FILETAG:Main% %FILETAG:Other%"), "/p/a.c %FILETAG:Other%");
}

}  // namespace
}  // namespace vexlor
