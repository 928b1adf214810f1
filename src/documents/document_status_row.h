#pragma once

#include <QWidget>

#include "editor/positions.h"

class QSizeGrip;

namespace vexlor {

// A text in a sunken frame. It changes with every key, so unlike a label it neither asks for a new layout nor has
// the window behind it drawn.
class StatusPanel : public QWidget {
 public:
  StatusPanel(QWidget* parent, Qt::Alignment alignment);
  // Wide enough for each of these.
  void FitTo(int least, const QStringList& texts);
  void SetText(const QString& text);

 protected:
  void paintEvent(QPaintEvent* event) override;

 private:
  QString text_;
  Qt::Alignment alignment_;
};

// The row under a document's text: place of the caret, state, input mode, and the code of the file.
class DocumentStatusRow : public QWidget {
 public:
  explicit DocumentStatusRow(QWidget* parent);

  void SetPosition(LinePosition caret, int lineCount);
  void SetState(const QString& text);
  void SetMode(const QString& text);
  void SetCode(const QString& text);
  void SetGripVisible(bool visible);

 protected:
  void changeEvent(QEvent* event) override;

 private:
  StatusPanel* AddPanel(Qt::Alignment alignment);
  void FitToFont();
  void FitPosition();

  StatusPanel* position_;
  StatusPanel* state_;
  StatusPanel* mode_;
  StatusPanel* code_;
  QSizeGrip* grip_;
  qsizetype positionLength_ = 0;
};

}  // namespace vexlor
