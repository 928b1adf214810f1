// A plug-in calls all that the program offers, with good objects and with others: it gets nothing for those, and the
// program goes on.

#include <dlfcn.h>
#include <gmock/gmock.h>

#include <thread>

#include "foundation/file_helpers.h"
#include "main_window_fixture.h"
#include "places.h"
#include "platform/modules.h"
#include "plugin_host/added_files.h"
#include "workbench/tool_bar.h"

namespace vexlor {

// Stands in the user's folder while the program starts.
struct InstalledPlugin {
  InstalledPlugin() {
    QDir().mkpath(QFileInfo(path).path());
    EXPECT_TRUE(QFile::copy(TESTS_FOLDER u"libcaller.so"_s, path));
  }
  ~InstalledPlugin() { QFile::remove(path); }
  const QString path = ToUnicode(AddedFolders("Plugins").back()) + u"caller.qzx"_s;
};

class PluginCalls : private InstalledPlugin, public MainWindowTest {
 protected:
  PluginCalls() {
    before = QDir::currentPath();
    QDir::setCurrent(folder.path());
    Write("macro.qzm", "unit macro;\n");
    closer.start(5);
    // Whatever asks is refused.
    QObject::connect(&closer, &QTimer::timeout, [] {
      if (QWidget* const popup = QApplication::activePopupWidget()) popup->close();
      if (QWidget* const window = QApplication::activeModalWidget()) {
        if (auto* const dialog = qobject_cast<QDialog*>(window)) return dialog->reject();
        window->close();
      }
    });
  }
  ~PluginCalls() override {
    QDir::setCurrent(before);
    for (QWidget* left : QApplication::topLevelWidgets())
      if (left != &window) left->hide();
  }

  TPluginBase& Plugin() { return *program.plugins.FindByDllPrefix("caller"); }

  // The functions that gave something for an object that isn't one.
  std::string CallAll(int handles, int number) {
    return CallAll(handles, number, [this] {
      RunEvents();
      if (!window.isVisible() || window.isMinimized()) window.showNormal();  // some hide it
    });
  }
  std::string CallAll(int handles, int number, const std::function<void()>& afterEach) {
    const auto call = reinterpret_cast<bool (*)(int, int, int, std::string&, bool&)>(Plugin().GetProcAddress("Call"));
    std::string answered, name;
    bool bad = false;
    for (int i = 0; call(i, handles, number, name, bad); ++i) {
      if (bad) answered += name + " ";
      afterEach();
    }
    return answered;
  }

  QString before;
  QTimer closer;
};

TEST_F(PluginCalls, WithObjectsOfAllKinds) {
  window.show();
  for (const int number : {0, 1, -1, 1'000'000}) EXPECT_EQ(CallAll(0, number), "");
  // A document that is gone has no tab, and null stands for the expressions that all share.
  EXPECT_EQ(CallAll(1, 0), "TabGetIndexOf BRegGetModifier BRegLastError ");
  EXPECT_EQ(CallAll(2, 0), "TabGetIndexOf ");
  EXPECT_EQ(CallAll(3, 0), "TabGetIndexOf ");
  EXPECT_THAT(ToUtf8(Plugin().ErrorText()), testing::HasSubstr("ハンドルが無効です。"));
}

TEST_F(PluginCalls, FromAThreadOfItsOwn) {
  program.files.opener.TabNewFile("a", -1, "text", true);
  std::atomic<bool> done = false;
  std::thread thread([&] {
    CallAll(0, 0, [] {});
    done = true;
  });
  while (!done) RunEvents();
  thread.join();
  EXPECT_EQ(Tabs(), "[a] ");
  EXPECT_EQ(Find("a")->Lines().GetTextStr(), "text");
  EXPECT_THAT(ToUtf8(Plugin().ErrorText()), testing::HasSubstr("メインスレッド"));
}

// As it does after each change of the settings, which may have left them where they were.
TEST_F(PluginCalls, MenusAndButtonsAreMadeAnew) {
  const auto bind = [](auto*& function, const char* name) {
    function = reinterpret_cast<std::decay_t<decltype(function)>>(dlsym(ProgramModule(), name));
  };
  TMenuItem* (*getMenu)(int32_t);
  TMenuItem* (*create)(TMenuItem*, void (*)(TMenuItem*));
  void (*setKeys)(TMenuItem*, const char*);
  void (*destroy)(TMenuItem*);
  void (*addButton)(const char*);
  void (*addGap)();
  bind(getMenu, "_INTERFACE_MainMenuGetHandle");
  bind(create, "_INTERFACE_SubMenuCreate");
  bind(setKeys, "_INTERFACE_SubMenuEntryShortCut");
  bind(destroy, "_INTERFACE_SubMenuDestroy");
  bind(addButton, "_INTERFACE_ToolBarAddMenuTag");
  bind(addGap, "_INTERFACE_ToolBarAddSeparator");

  TMenuItem* const menu = create(getMenu(-1), nullptr);
  setKeys(create(menu, [](TMenuItem*) {}), "Ctrl+Alt+K");
  EXPECT_TRUE(program.commands.RunShortCut(scCtrl | scAlt | 'K'));
  destroy(menu);
  EXPECT_FALSE(program.commands.RunShortCut(scCtrl | scAlt | 'K'));

  static std::string failure;
  SetPluginErrorSink([](const void*, const std::string& message) { failure = message; });
  program.workbench.toolBar.Load("FileOpen1");
  for (int i = 0; i < 3; ++i) {
    addGap();
    addButton("FileNew1");
  }
  EXPECT_EQ(program.workbench.toolBar.ActionList(), "-\r\nFileNew1\r\n-\r\nFileOpen1\r\n");
  EXPECT_EQ(failure, "");
  addButton("NoSuchCommand");
  EXPECT_NE(failure, "");
}

}  // namespace vexlor
