#pragma once

#include <gtest/gtest.h>

#include "documents/data_module.h"
#include "documents/document.h"
#include "foundation/remembered.h"
#include "platform/registry.h"
#include "platform/text.h"
#include "shell/program.h"

namespace vexlor {

// The program as it is before it starts up, and a folder for its files.
class MainWindowTest : public testing::Test {
 protected:
  // Running a project goes into its folder, which is about to vanish.
  ~MainWindowTest() override { QDir::setCurrent(startFolder); }
  std::string Write(const char* name, const QByteArray& text = "text\n") {
    QString path = folder.filePath(QString::fromUtf8(name));
    QDir().mkpath(QFileInfo(path).path());
    QFile file(path);
    EXPECT_TRUE(file.open(QIODevice::WriteOnly));
    file.write(text);
    return FromUnicode(path);
  }
  static void RunEvents() {
    for (int i = 0; i < 3; ++i) {
      QCoreApplication::processEvents();
      QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    }
  }
  // With the keyboard, but without the steps of the start.
  void ShowActive() {
    window.OnFirstShow = {};
    window.show();
    window.activateWindow();
    RunEvents();
  }
  // The bare names in the order of the tabs: the active one in [], the one before in ().
  std::string Tabs() {
    RunEvents();
    std::string text;
    TAppTabControl& tabs = program.tabs;
    for (int i = 0; i < tabs.Count(); ++i) {
      std::string name = QFileInfo(ToUnicode(GetDocumentFileName(*tabs.Document(i)))).fileName().toStdString();
      text += i == tabs.ActiveIndex() ? "[" + name + "]" : i == tabs.OldActiveIndex() ? "(" + name + ")" : name;
      text += " ";
    }
    return text;
  }
  TMDIChildWrapper* Find(const std::string& name) { return program.tabs.FindDocumentByName(name); }

  const QString startFolder = QDir::currentPath();
  QTemporaryDir folder;
  // Nothing of what other tests have searched for and chosen.
  const bool fresh = Registry().DeleteKey(RememberedKey());
  TVexlorDataModule dataModule;
  Program program{dataModule, {}};
  TVexlorMainForm& window = program.window;
};

}  // namespace vexlor
