#include <gtest/gtest.h>

#include <QApplication>

namespace {

// The toolkit takes Ctrl for held down until a key is pressed without it.
class NoKeyIsHeld : public testing::EmptyTestEventListener {
  void OnTestStart(const testing::TestInfo&) override {
    QWidget widget;
    QKeyEvent press(QEvent::KeyPress, Qt::Key_Space, Qt::NoModifier);
    QCoreApplication::sendEvent(&widget, &press);
  }
};

}  // namespace

// Every test has an application without a screen, and folders of its own in place of the user's.
int main(int argc, char** argv) {
  if (!qEnvironmentVariableIsSet("QT_QPA_PLATFORM")) qputenv("QT_QPA_PLATFORM", "offscreen");
  QTemporaryDir home;
  for (const char* name :
       {"HOME", "XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_STATE_HOME", "XDG_CACHE_HOME", "XDG_RUNTIME_DIR"})
    qputenv(name, home.path().toUtf8());
  testing::InitGoogleTest(&argc, argv);
  QApplication app(argc, argv);
  testing::UnitTest::GetInstance()->listeners().Append(new NoKeyIsHeld);
  return RUN_ALL_TESTS();
}
