#pragma once

#include <QWidget>

class QLabel;
class QSizeGrip;

namespace vexlor {

// The row under a document's text: place of the caret, state, input mode, and the code of the file.
class DocumentStatusRow : public QWidget {
 public:
  explicit DocumentStatusRow(QWidget* parent);

  // 1-based, in a text of so many lines.
  void SetPosition(int line, int column, int lineCount);
  void SetState(const QString& text);
  void SetMode(const QString& text);
  void SetCode(const QString& text);
  void SetGripVisible(bool visible);

 private:
  QLabel* AddPanel(int width, Qt::Alignment alignment);

  QLabel* position_;
  QLabel* state_;
  QLabel* mode_;
  QLabel* code_;
  QSizeGrip* grip_;
  int digits_ = 0;
};

}  // namespace vexlor
