#pragma once

#include <QDialog>
#include <string>
#include <vector>

#include "settings/options_page.h"

class QStackedWidget;

namespace vexlor {

class TShineSpeedButton;

// The one place where the user edits the environment settings: a list of pages, and the page that is shown.
class TOptionDlg : public QDialog {
 public:
  explicit TOptionDlg(Workbench& workbench);

  void accept() override;

 protected:
  bool eventFilter(QObject* object, QEvent* event) override;

 private:
  struct Page {
    TShineSpeedButton* button;
    MakeOptionsPage* make;
    OptionsPage* page = nullptr;  // until it is first shown
    QWidget* frame = nullptr;
  };

  void AddPage(const QString& caption, MakeOptionsPage& make);
  void ColorPageButtons();
  void ShowPage(int index);
  void UpdateCaption();
  bool Walk(int key);
  // False when something could not be stored, and the user knows.
  bool Store();
  void Adopt();

  Workbench& workbench_;
  std::vector<Page> pages_;
  int current_ = -1;
  QWidget* menuBox_;
  QStackedWidget* clientPanel_;
};

}  // namespace vexlor
