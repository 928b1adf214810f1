#pragma once

#include <QPlainTextEdit>
#include <functional>
#include <string>

#include "platform/timer.h"

namespace vexlor {

class TChartObject;
class TChartPanel;

// The field over a box in which its caption is typed. The box has the text at once, so that nothing is lost when the
// project is saved or closed meanwhile.
class CaptionEditor : public QPlainTextEdit {
 public:
  explicit CaptionEditor(TChartPanel& panel);

  // Opens after the time in which a double click would come.
  void BeginLater(const TChartObject& box);
  void BeginCaptionEdit(TChartObject* box);
  void EndCaptionEdit();
  void CancelCaptionEdit();
  bool IsOpen() const { return !isHidden(); }
  // The sheet has been scrolled, or the text has grown.
  void Arrange();

  // A key that the field has no use for.
  std::function<void(QKeyEvent& event)> OnOtherKey;

 protected:
  bool event(QEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;
  void focusOutEvent(QFocusEvent* event) override;

 private:
  TChartObject* Box() const;
  void Close();

  TChartPanel& panel_;
  std::string id_;      // of the box, which may go meanwhile
  std::string before_;  // its caption before
  Timer delay_{400, false};
};

}  // namespace vexlor
