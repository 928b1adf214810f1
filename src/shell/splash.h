#pragma once

#include <QDate>
#include <QDialog>
#include <functional>

#include "foundation/settings_section.h"

class QCheckBox;
class QDateEdit;
class QLabel;

namespace vexlor {

struct AboutOptions : SettingsSection {
  explicit AboutOptions(TORVConfigFile& environment) : SettingsSection(environment, "About") {}

  Setting<bool> SplashVisible{this, "SplashVisible", true};
  Setting<bool> BirthdayVisible{this, "BirthdayVisible", false};
  Setting<double> Birthday{this, "Birthday", 37613};  // days from 30 December 1899
};

// The three cycles of ten days before and after now, counted from a birthday.
class BiorhythmChart : public QWidget {
 public:
  explicit BiorhythmChart(QWidget* parent);

  QDate birthday;
  std::function<void()> OnClick;

 protected:
  void paintEvent(QPaintEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;
};

// The window that the program shows while it starts, and as its about box.
class TVexlorSplash : public QDialog {
 public:
  enum class Mode { StartUp, About };

  TVexlorSplash(TORVConfigFile& environment, Mode mode, QWidget* owner);

  // Shown at once, even while the program is busy.
  void ShowProgress(const QString& text);
  // Shows the about box, and keeps what the user has chosen in it.
  void RunAbout();

 protected:
  bool eventFilter(QObject* object, QEvent* event) override;
  void resizeEvent(QResizeEvent* event) override;
  void paintEvent(QPaintEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;

 private:
  void MoveToCentre();
  void ToggleChart();

  AboutOptions options_;
  QLabel* status_;
  QCheckBox* showAtStart_ = nullptr;
  BiorhythmChart* chart_;
  QWidget* birthdayPanel_ = nullptr;
  QDateEdit* birthdayEdit_ = nullptr;
};

}  // namespace vexlor
