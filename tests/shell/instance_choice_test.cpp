/*
 * Checks ChooseInstance, which decides from a policy, a document and the running instances where
 * the document goes. The target is an index into the list of instances, or -1 where none of them
 * takes it; firstLine and projectToStart tell what else has to be sent or started. The table gets
 * by with paths that need not exist, while the second test puts a project file on the disk for the
 * search to find.
 */
#include "shell/instance_choice.h"

#include <gtest/gtest.h>

#include "platform/text.h"

namespace vexlor {
namespace {

// The order of the projects is kept, since the target is a position in this list. The strings come
// by value and are moved out.
std::vector<Instance> Instances(std::vector<std::string> projects) {
  std::vector<Instance> instances;
  for (std::string& project : projects) instances.push_back({.project = std::move(project)});
  return instances;
}

TEST(InstanceChoiceTest, FilesGoWhereThePolicySays) {
  // This plays three parts in the table: no document, an instance without a project, and no first
  // line to send.
  const std::string none;
  // An example of the search: above /p/q/r/x.c lie both /p and /p/q, and the deeper one wins,
  // which gives target 1. The folder /p/qr merely begins with the same letters and does not count.
  struct {
    const char* what;
    InstancePolicy policy;
    std::string document;
    std::vector<std::string> projects;
    int target;
    std::string firstLine;
  } cases[] = {
      {"a second instance by default", {}, "/a/x.c", {none}, -1, none},
      {"a single instance", {.preventDoubleStandup = true}, none, {"/p/p.qzp", none}, 0, none},
      {"documents begin a new project there",
       {.preventDoubleStandup = true},
       "/a/x.c",
       {"/p/p.qzp"},
       0,
       "<NewProject>"},
      {"where no project is open, they are one more tab", {.preventDoubleStandup = true}, "/a/x.c", {none}, 0, none},
      {"documents without a project share an instance",
       {.newProjectPreventDoubleCreate = true},
       "/a/x.c",
       {"/p/p.qzp", none},
       1,
       none},
      {"no such instance yet", {.newProjectPreventDoubleCreate = true}, "/a/x.c", {"/p/p.qzp"}, -1, none},
      {"projects start alone", {.newProjectPreventDoubleCreate = true}, none, {none}, -1, none},
      {"the instance used last", {.documentPlacement = "ActiveProject"}, "/a/x.c", {"/p/p.qzp", none}, 0, none},
      {"but not for a project", {.documentPlacement = "ActiveProject"}, none, {"/p/p.qzp"}, -1, none},
      {"the nearest project above",
       {.documentPlacement = "ParentProject"},
       "/p/q/r/x.c",
       {"/p/p.qzp", "/p/q/q.qzp", "/p/qr/s.qzp", none},
       1,
       none},
      {"a project elsewhere", {.documentPlacement = "ParentProject"}, "/a/x.c", {"/p/p.qzp"}, -1, none},
      {"a project elsewhere, and one instance only",
       {.preventDoubleStandup = true, .documentPlacement = "ParentProject"},
       "/a/x.c",
       {"/p/p.qzp"},
       0,
       "<NewProject>"},
      {"one instance only, and the project above comes first",
       {.preventDoubleStandup = true, .documentPlacement = "ParentProject"},
       "/p/x.c",
       {"/o/o.qzp", "/p/p.qzp"},
       1,
       none},
  };
  for (const auto& test : cases) {
    InstanceChoice choice = ChooseInstance(test.policy, test.document, Instances(test.projects));
    EXPECT_EQ(choice.target, test.target) << test.what;
    EXPECT_EQ(choice.firstLine, test.firstLine) << test.what;
  }
}

TEST(InstanceChoiceTest, AProjectAboveTheDocumentIsStartedFirst) {
  QTemporaryDir folder;
  // The folders between project and document exist, but the document itself is not created.
  QDir(folder.path()).mkpath(u"a/b"_s);
  std::string project = FromUnicode(folder.filePath(u"仕事.qzp"_s));
  (void)QFile(ToUnicode(project)).open(QIODevice::WriteOnly);
  InstancePolicy policy{.parentProjectForceOpen = true, .documentPlacement = "ParentProject"};
  std::string document = FromUnicode(folder.filePath(u"a/b/x.c"_s));
  // Neither an empty list nor an instance without the project will do, so the answer is -1
  // together with the project to start.
  for (const auto& running : {Instances({}), Instances({""})}) {
    const InstanceChoice choice = ChooseInstance(policy, document, running);
    EXPECT_EQ(choice.target, -1);
    EXPECT_EQ(choice.projectToStart, project);
  }
  // Now the second instance has the project open, so it is chosen by its index 1 and needs no
  // first line.
  const InstanceChoice choice = ChooseInstance(policy, document, Instances({"", project}));
  EXPECT_EQ(choice.target, 1);
  EXPECT_EQ(choice.firstLine, "");
}

}  // namespace
}  // namespace vexlor
