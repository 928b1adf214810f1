#include <QApplication>
#include <QPlainTextEdit>

int main(int argc, char** argv) {
  QApplication app(argc, argv);
  QPlainTextEdit window;
  window.show();
  return app.exec();
}
