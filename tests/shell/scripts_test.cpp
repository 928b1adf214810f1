// What scripts do with the documents of the program.

#include "../host_functions/script_call.h"
#include "main_window_fixture.h"

namespace vexlor {

struct Caller : HostFunctions {
  void TestBody() override {}
  using HostFunctions::Call, HostFunctions::Items, HostFunctions::List, HostFunctions::New, HostFunctions::Number,
      HostFunctions::Text;
};

class Scripts : public MainWindowTest {
 protected:
  Caller script;
};

TEST_F(Scripts, OpenAndCloseDocuments) {
  const std::string a = Write("a.txt"), b = Write("b.txt"), c = Write("c.txt"), d = Write("d.txt");
  EXPECT_EQ(script.Number("TabOpenFile", a), 0);
  EXPECT_EQ(script.Number("TabOpenFile", d), 1);
  script.Call("TabSetActiveIndex", 0);
  EXPECT_EQ(script.Number("TabOpenFiles", *script.List({b.c_str(), a.c_str(), c.c_str()})), 3);
  EXPECT_EQ(Tabs(), "b.txt (a.txt) [c.txt] d.txt ");
  EXPECT_EQ(script.Text("TabGetActiveFileName"), c);
  EXPECT_EQ(script.Text("TabGetOldActiveFileName"), a);
  EXPECT_EQ(script.Number("TabGetIndexOf", d), 3);
  EXPECT_EQ(script.Number("TabGetIndexOf", "d.txt"), -1);

  EXPECT_EQ(script.Number("TabCloseFile", a), 1);
  EXPECT_EQ(script.Number("TabCloseFile", a), 0);
  RunEvents();
  EXPECT_EQ(script.Number("TabClose", 3), 0);
  EXPECT_EQ(script.Number("TabNewFile", "", 1), 3);
  EXPECT_EQ(script.Number("TabCloseAll", 0), 1);
  RunEvents();
  EXPECT_EQ(script.Number("TabGetCount"), 1);
  const Ref<TPoolVariable> names = script.New(KIND_STRINGARRAY);
  EXPECT_EQ(script.Number("TabEnumFileNames", *names), 1);
  EXPECT_EQ(script.Items(*names).size(), 1u);
}

TEST_F(Scripts, SearchAndMark) {
  script.Call("TabOpenFile", Write("a.txt", "one\r\nTwo two\r\nthree\r\n"));
  script.Call("SearchSetMatchCase", 1);
  EXPECT_EQ(script.Number("SearchFirst", "two"), 1);
  EXPECT_EQ(script.Number("GetSelStart"), 9);
  EXPECT_EQ(script.Number("SearchNext"), 0);
  script.Call("SearchSetDirection", 5);
  script.Call("SearchSetMatchCase", 0);
  EXPECT_EQ(script.Number("SearchGetDirection"), 5);
  EXPECT_EQ(script.Number("SearchNext"), 1);
  EXPECT_EQ(script.Number("GetSelStart"), 5);
  script.Call("SearchSetDirection", 0);

  script.Call("ShioriSet", char(3), 1);
  script.Call("SetRow", 0);
  script.Call("ShioriGoto", char(3));
  EXPECT_EQ(script.Number("GetRow"), 1);
  EXPECT_THROW(script.Call("ToolBarAddMenuTag", "NoSuchCommand1"), Exception);
}

}  // namespace vexlor
