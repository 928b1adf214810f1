#pragma once

#include <QButtonGroup>
#include <QMenu>
#include <QTimer>
#include <QToolButton>
#include <QWidget>
#include <memory>
#include <vector>

#include "platform/instance_channel.h"

namespace vexlor {

// A small window on top of the others with a button for each running editor.
class TVXSwitcherMainForm : public QWidget {
 public:
  TVXSwitcherMainForm();
  ~TVXSwitcherMainForm() override;

 protected:
  void closeEvent(QCloseEvent* event) override;
  bool eventFilter(QObject* object, QEvent* event) override;

 private:
  QByteArray CarryOutOrder(quint32 order);
  // Shows the editors that run now; without any the program ends.
  void ScanEditors();
  void ArrangeButtons();
  QString ButtonCaption(const Instance& editor) const;
  void CloseEditor(const Instance& editor);
  void CloseAll();
  void CloseNext();
  void ShowMenu(const Instance& editor, QPoint position);
  void ChooseFont();
  void LoadSettings();
  void SaveSettings() const;

  std::vector<Instance> editors_;
  std::vector<Instance> closing_;      // the last one is being asked
  std::vector<QToolButton*> buttons_;  // of these, in their order
  QButtonGroup group_;
  QTimer timer_;
  InstanceListener listener_;
  bool showPath_ = false;
  bool showHint_ = false;
  bool fontChosen_ = false;
};

}  // namespace vexlor
