/*
 * Checks the script functions that work on the active editor. The fixture points the running
 * program at a test host, opens documents in it and calls the functions by name. Results are read
 * back through other functions or from the whole text. Rows, columns and positions count from 0,
 * and a line break takes two positions.
 */
#include "../documents/test_host.h"
#include "foundation/character_codes.h"
#include "host_functions/program.h"
#include "script_call.h"

namespace vexlor {

class Editors : public HostFunctions {
 protected:
  Editors() { RunningProgram().documents = &host.host; }
  // The destructor body runs before the member host is destroyed, so the program is not left with
  // a pointer to a dead host.
  ~Editors() override { RunningProgram().documents = nullptr; }
  std::string All() { return host.documents[host.active]->Lines().GetTextStr(); }
  // The new document becomes the host's active one even if activate is false; the flag is only
  // handed on to NewDocument.
  void Open(const std::string& text, bool activate = true) {
    host.NewDocument("name", text, activate);
    host.active = host.Count() - 1;
  }

  TestHost host;
};

TEST_F(Editors, TextsAndLines) {
  EXPECT_EQ(Number("GetSelStart"), -1);
  EXPECT_EQ(Text("GetLine", 0), "");
  EXPECT_EQ(Number("TokenFromCaret") & 0xFF, 0xFF);
  EXPECT_EQ(Number("GetTabSize"), Number("GetDefaultTabSize"));

  Open("one\r\ntwo\r\nthree\r\n");
  EXPECT_EQ(Number("GetLineCount"), 3);
  EXPECT_EQ(Text("GetLine", 1), "two");
  EXPECT_THROW(Call("GetLine", 99), Exception);
  Call("SetSelStart", 5);
  Call("SetSelLength", 3);
  // Position 5 is the start of "two", behind "one" and its break. Writing the same text into the
  // line must not lose the selection, which SetSelText then replaces.
  Call("SetLine", 1, "two");
  EXPECT_EQ(Text("GetSelText"), "two");
  Call("SetSelText", "2\n2b");
  EXPECT_EQ(All(), "one\r\n2\r\n2b\r\nthree\r\n");
  Call("InsertLines", 1, *List({"a", "b"}));
  Call("DeleteLines", 3, 2);
  Call("SetLine", 0, "ONE");
  Call("AddLine", "end");
  EXPECT_EQ(All(), "ONE\r\na\r\nb\r\nthree\r\nend\r\n");
  Call("SetRow", 3);
  Call("SetCol", 2);
  EXPECT_EQ(Number("GetSelStart"), 5 + 3 + 3 + 2);
  EXPECT_EQ(Text("TokenStringFromCaret"), "three");
  Call("SetLine", 3, "3rd");
  // SetLine left the caret at column 2, so the "x" lands between "3r" and "d".
  Call("SetSelText", "x");
  EXPECT_EQ(Text("GetLine", 3), "3rxd");
  Call("SetLine", 3, "three");
  Call("SetCol", 2);
  EXPECT_EQ(Number("GetModified"), 1);
}

TEST_F(Editors, EmptyLinesBehindATextWithoutALastBreak) {
  Open("end");
  // The first AddLine must end the open line "end" and still add an empty line of its own.
  Call("AddLine", "");
  Call("AddLine", "a");
  EXPECT_EQ(All(), "end\r\n\r\na\r\n");
  Open("end");
  Call("AddLines", *List({"a", ""}));
  EXPECT_EQ(Number("GetLineCount"), 3);
}

TEST_F(Editors, TheWordAtAPoint) {
  Open("call(x)  end");
  const TEditor& editor = *host.documents[host.active]->Window()->ActiveEditor();
  const auto select = [&](int column) {
    // Going back to position 0 makes CaretPos the origin of column 0. The point then lies one
    // pixel inside the wanted cell.
    Call("SetSelStart", 0);
    const QPoint point = editor.CaretPos() + QPoint(column * editor.ColWidth() + 1, 1);
    Call("SelectWordFromPos", point.x(), point.y(), 0);
    return Text("GetSelText");
  };
  EXPECT_EQ(select(2), "call");
  EXPECT_EQ(select(5), "x");
  EXPECT_EQ(select(7), "");
  EXPECT_EQ(select(9), "end");
}

TEST_F(Editors, OptionsAndModes) {
  Open("text");
  Call("SetTabSize", 5);
  // A tab size of 5 is not taken as it is; 4 is read back.
  EXPECT_EQ(Number("GetTabSize"), 4);
  Call("SelectAll");
  Call("SetWordWrap", 1);
  EXPECT_EQ(Text("GetSelText"), "text");
  Call("SetSaveTerminalSpaces", 1);
  EXPECT_EQ(Number("GetSaveTerminalSpaces"), 1);
  Call("SetCRLFVisible", 1);
  EXPECT_EQ(Number("GetCRLFVisible"), 1);
  Call("SetTagJumpMode", 1);
  Call("SetReadOnly", 0);
  // In tag jump mode the text stays read-only, although 0 was just set.
  EXPECT_EQ(Number("GetReadOnly"), 1);
  Call("SetTagJumpMode", 0);
  Call("SetReadOnly", 1);
  EXPECT_EQ(Number("GetReadOnly"), 1);
  Call("SetModified", 1);
  EXPECT_EQ(Number("GetModified"), 1);
  // In others the text could not be saved.
  EXPECT_EQ(Number("SetCharCode", 4, 3), 1);
  EXPECT_THROW(Call("SetCharCode", 7, 3), Exception);
  EXPECT_THROW(Call("SetCharCode", 4, 4), Exception);

  // A document that nobody has looked at yet.
  Open("later", false);
  Call("SetRow", 7);
  // The row is kept although the text has only one line.
  EXPECT_EQ(Number("GetRow"), 7);
  EXPECT_EQ(Number("GetOverWrite"), 0);
  EXPECT_THROW(Call("SetModified", 1), Exception);
  EXPECT_EQ(Text("GetLine", 0), "later");
}

}  // namespace vexlor
