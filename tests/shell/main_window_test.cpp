#include "main_window_fixture.h"

#include <thread>

#include "documents/document_window.h"
#include "editor/editor.h"
#include "platform/registry.h"
#include "shell/tab_strip.h"

namespace vexlor {
namespace {

TEST_F(MainWindowTest, FilesOpenBesideTheActiveTabAndCloseToTheOneBefore) {
  std::string third = Write("c");
  window.ProcessCommandLine({Write("a"), Write("b"), third});
  EXPECT_EQ(Tabs(), "a (b) [c] ");
  window.Tabs().ActivateDocument(0);
  window.TabOpenFile(Write("d"), true);
  EXPECT_EQ(Tabs(), "(a) [d] b c ");
  EXPECT_EQ(window.TabOpenFile(third, true), Find("c"));  // once only
  EXPECT_EQ(Tabs(), "a (d) b [c] ");
  EXPECT_EQ(Find("a")->Window() != nullptr, true);
  EXPECT_EQ(Find("b")->Window(), nullptr);  // never shown

  std::string events;
  window.Tabs().OnChanging = [&](int index) { events += "to " + std::to_string(index) + " "; };
  window.Tabs().OnChanged = [&] { events += "done "; };
  EXPECT_TRUE(window.MenuFileClose());
  EXPECT_EQ(Tabs(), "a [d] (b) ");
  EXPECT_EQ(events, "to 1 done ");
  window.Tabs().CloseDocument(Find("b"));
  window.Tabs().CloseDocument(Find("a"));
  EXPECT_EQ(Tabs(), "[d] ");
  EXPECT_TRUE(window.MenuFileClose());
  EXPECT_EQ(Tabs(), "");
  EXPECT_EQ(window.Tabs().ActiveIndex(), -1);
  EXPECT_FALSE(window.MenuFileClose());
}

TEST_F(MainWindowTest, ADocumentIsFoundByItsPathOrItsBareName) {
  std::string first = Write("one/x.h"), second = Write("two/x.h"), upper = Write("one/X.h");
  window.ProcessCommandLine({first, second, upper});
  window.Tabs().ActivateDocument(0);
  auto nameOf = [&](const std::string& name, bool skipScratch = false, bool exact = false) {
    TMDIChildWrapper* found = window.Tabs().FindDocumentByName(name, skipScratch, exact);
    return found ? GetDocumentFileName(*found) : "";
  };
  EXPECT_EQ(nameOf(second), second);
  EXPECT_EQ(nameOf(upper), upper);
  EXPECT_EQ(nameOf("x.h"), first);  // the active one
  EXPECT_EQ(nameOf("x.h", false, true), "");
  EXPECT_EQ(nameOf(FromUnicode(folder.filePath(QStringLiteral("three/x.h")))), "");
  window.Tabs().Document(0)->SetScratch(true);
  EXPECT_EQ(nameOf("x.h", true), second);
  EXPECT_EQ(nameOf(first, true), "");
}

TEST_F(MainWindowTest, TabsTellTheStateOfTheirDocuments) {
  window.ProcessCommandLine({Write("a&b.txt")});
  TMDIChildWrapper* document = window.Tabs().Document(0);
  auto caption = [&] { return window.Tabs().Strip().At(0).caption; };
  EXPECT_EQ(caption(), QStringLiteral("a&b.txt"));
  GetDocumentEditor(*document).SetSelText("x");
  window.Tabs().UpdateTabCaptions(0);
  EXPECT_EQ(caption(), QStringLiteral("a&b.txt*"));
  document->Group()->SetModified(false);
  window.OpenInNewWindow(*document, 1);
  EXPECT_EQ(caption(), QStringLiteral("a&b.txt:1"));
  EXPECT_EQ(window.Tabs().Strip().At(1).caption, QStringLiteral("a&b.txt:2"));
}

TEST_F(MainWindowTest, TheStatusLogNeedsNoOtherSetting) {
  const std::string extra = "\\SOFTWARE\\Orvana\\Vexlor\\Desktop\\Extra", log = FromUnicode(folder.filePath(u"log"_qs));
  Registry key;
  key.OpenKey(extra, true);
  key.WriteInteger("OutputStatusLog", 1);
  key.WriteString("StatusLogFileName", log);
  window.LoadEnvironment();
  Registry().DeleteKey(extra);
  window.ApplyEnvironment();
  EXPECT_EQ(dataModule.StatusLogFileName(), log);
}

TEST_F(MainWindowTest, ADocumentMovesToAnotherInstanceWhole) {
  std::string name = Write("moved.txt", "one\ntwo\n");
  window.ProcessCommandLine({name});
  TMDIChildWrapper* document = window.Tabs().Document(0);
  document->Activate();
  GetDocumentEditor(*document).SetSelText("changed ");
  ChangeOwnInstance([](Instance&) {});
  Instance self = OwnInstance();
  QByteArray block;
  QDataStream out(&block, QIODevice::WriteOnly);
  out << QByteArray::fromStdString(name) << QByteArray::fromStdString(document->WriteTransferData());
  auto send = [&](const QByteArray& data) {
    std::optional<QByteArray> answer;
    std::atomic<bool> done = false;
    std::thread other([&] {
      answer = CallInstance(self, cdMoveDocument, data);
      done = true;
    });
    while (!done) QCoreApplication::processEvents(QEventLoop::AllEvents, 10);
    other.join();
    return answer;
  };
  EXPECT_EQ(send(block), "0");  // it is open here
  document->Group()->SetModified(false);
  window.MenuFileClose();
  EXPECT_EQ(Tabs(), "");
  EXPECT_EQ(send(block), "1");
  ASSERT_EQ(Tabs(), "[moved.txt] ");
  document = window.Tabs().Document(0);
  EXPECT_EQ(document->Lines().GetTextStr(), "changed one\r\ntwo\r\n");
  EXPECT_TRUE(document->Window()->GetModified());
}

}  // namespace
}  // namespace vexlor
