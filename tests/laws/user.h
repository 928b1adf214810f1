#pragma once

#include <QDialog>
#include <QPointer>
#include <QTimer>
#include <optional>
#include <random>

#include "documents/data_module.h"
#include "shell/program.h"

namespace vexlor {

class TEditor;

// Somebody who works with the program. Each step is a line of text, such as "key Ctrl+Left" or "command EditCut1 はい":
// what he does and, for a command, how he answers what it asks.
class User {
 public:
  // For a process of its own: in place of the folders of whoever runs this, and not for ever.
  static void LiveIn(const QString& folder);
  // With arguments the program starts up as from a command line. Without them that is left out, since it takes longer
  // than all the steps.
  explicit User(const std::optional<std::vector<std::string>>& arguments = {});
  void Do(const QString& step);

  // Some files to begin with, and what may come next.
  static QStringList RandomFiles(std::mt19937& random);
  QString RandomStep(std::mt19937& random) const;
  static QString RandomKeys(std::mt19937& random);  // a step that needs the keyboard only

  TEditor* Editor();  // null when nothing is open
  void Run(const QString& command, const QString& answer = u"はい"_s);
  static void RunEvents();
  void SetAnswer(const QString& answer) { answer_ = answer; }  // to all that is asked next
  void EndComposing();                                         // what is being converted goes into the text

  TVexlorDataModule dataModule;
  Program program;

 private:
  QString RandomCommand(std::mt19937& random) const;
  void Edit(const QString& how, int line, int other, const std::string& text);
  void Answer();
  void FillIn(const QWidget& dialog);
  static void Press(int key, Qt::KeyboardModifiers modifiers, const QString& text = {});
  void Compose(const QString& text);
  // A place is a row and a column in the view; column -1 is the margin.
  void Mouse(QEvent::Type type, const QString& row, const QString& column, Qt::KeyboardModifiers modifiers = {});

  QByteArray text_;  // of the next file
  QTimer answers_;
  QString answer_;
  QStringList fields_;  // what he puts into the next dialog
  QPointer<QDialog> answered_;
  QPointer<QWidget> composing_;
  QString composed_;
};

}  // namespace vexlor
