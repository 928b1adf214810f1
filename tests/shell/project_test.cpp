#include <filesystem>

#include "documents/document_window.h"
#include "editor/editor.h"
#include "main_window_fixture.h"
#include "platform/errors.h"
#include "platform/read_file.h"
#include "tests/dialog_answers.h"

namespace vexlor {
namespace {

class ProjectTest : public MainWindowTest {
 protected:
  // "Node(Inner(file) file)" for the whole tree.
  std::string Tree(TORVConfigElement* node = nullptr) {
    std::string text;
    for (TORVConfigElement* inner : nodes.NodesOf(node)) text += inner->Caption() + "(" + Tree(inner) + ")";
    if (node)
      for (TORVConfigElement* file : nodes.FilesOf(*node)) text += file->Caption().substr(file->Caption().rfind('/'));
    return text;
  }
  std::string Path(const char* name) { return FromUnicode(folder.filePath(QString::fromUtf8(name))); }

  DialogAnswers dialogs;
  NodeTree nodes{program.project};
};

TEST_F(ProjectTest, AMovedProjectComesBackWithAllThatBelongsToIt) {
  program.files.opener.TabOpenFile(Write("p/src/a.c", "one\ntwo\nthree\n"), true);
  program.files.opener.TabOpenFile(Write("p/b.h"), true);
  program.tabs.ActivateDocument(0);
  GetDocumentEditor(*Find("a.c")).SetRowCol({1, 2});
  program.bookmarks.ShioriSet(3, true, true);
  TORVConfigElement& sources = *nodes.FindNode("Sources/Parser", true);
  nodes.AddFile(sources, Path("p/src/a.c"));
  nodes.AddFile(*nodes.FindNode("Sources", false), Path("p/gone.c"));
  ASSERT_TRUE(program.project.SaveProject(Path("p/x.qzp")));
  EXPECT_EQ(ReadWholeFile(Path("p/x.qzp")).find("/p/"), std::string::npos);  // nothing names the folder
  EXPECT_TRUE(program.project.NewProject(true));
  EXPECT_EQ(Tabs(), "");

  std::filesystem::rename(ToUtf8(Path("p")), ToUtf8(Path("q")));
  ASSERT_TRUE(program.project.LoadProject(Path("q/x.qzp")));
  EXPECT_EQ(Tabs(), "[a.c] (b.h) ");
  EXPECT_EQ(GetDocumentFileName(*Find("a.c")), Path("q/src/a.c"));
  EXPECT_EQ(GetDocumentEditor(*Find("a.c")).Row(), 1);
  EXPECT_EQ(Find("a.c")->GetRowMarkIndex(3), 1);
  EXPECT_NE(program.project.FindProjectFile(Path("q/src/a.c")), nullptr);
  EXPECT_NE(program.project.FindProjectFile(Path("q/gone.c")), nullptr);
  EXPECT_FALSE(program.project.Config().Modified());
  EXPECT_TRUE(program.project.NewProject(true));
}

TEST_F(ProjectTest, WhatCannotBeLoadedChangesNothing) {
  program.files.opener.TabOpenFile(Write("a.c"), true);
  ASSERT_TRUE(program.project.SaveProject(Path("good.qzp")));
  Write("damaged.qzp", "some text\n");
  Write("newer.qzp", "[Vexlor.ProjectFile]{\n<Version>\"Talvern-2099.01.01\"\n}\n");
  for (const char* name : {"damaged.qzp", "newer.qzp", "missing.qzp"}) {
    EXPECT_FALSE(program.project.LoadProject(Path(name))) << name;
    EXPECT_EQ(program.project.FileName(), Path("good.qzp"));
    EXPECT_EQ(Tabs(), "[a.c] ");
  }
  // A damaged desktop costs the layout only.
  Write("good.qzd", "[");
  EXPECT_TRUE(program.project.LoadProject(Path("good.qzp")));
  EXPECT_TRUE(program.project.NewProject(true));
}

TEST_F(ProjectTest, NodesMoveWithTheirFilesAndKeepTheirOrder) {
  for (const char* name : {"A", "B", "C", "B/Inner"}) nodes.FindNode(name, true);
  nodes.AddFile(*nodes.FindNode("B", false), "/f/x.c");
  nodes.AddFile(*nodes.FindNode("B/Inner", false), "/f/y.c");
  TORVConfigElement* usual = nodes.NodesOf(nullptr).front();  // which a new project has
  nodes.Remove(*usual);
  EXPECT_EQ(Tree(), "A()B(Inner(/y.c)/x.c)C()");
  nodes.MoveNode(nullptr, *nodes.FindNode("C", false), 0);
  EXPECT_EQ(Tree(), "C()A()B(Inner(/y.c)/x.c)");
  nodes.MoveNode(nodes.FindNode("A", false), *nodes.FindNode("B", false), -1);
  EXPECT_EQ(Tree(), "C()A(B(Inner(/y.c)/x.c))");
  // A file that is added elsewhere moves there; in its own node it stays.
  nodes.AddFile(*nodes.FindNode("C", false), "/f/x.c");
  EXPECT_EQ(nodes.AddFile(*nodes.FindNode("C", false), "/f/x.c"), nullptr);
  EXPECT_EQ(Tree(), "C(/x.c)A(B(Inner(/y.c)))");
  EXPECT_FALSE(nodes.Step(*nodes.FindNode("A", false), 1));
  EXPECT_THROW(nodes.AddNode(nullptr, "A"), Exception);
  EXPECT_THROW(nodes.AddNode(nullptr, "a/b"), Exception);
  program.project.Config().SetModified(false);
}

}  // namespace
}  // namespace vexlor
