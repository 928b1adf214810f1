#pragma once

#include <QDialog>

#include "foundation/settings_store.h"
#include "settings/wallpaper.h"

class QCheckBox;
class QLabel;
class QLineEdit;

namespace vexlor {

// Has the user choose the picture behind the text and its tones, and shows how they come out.
class TBackgroundImageDlg : public QDialog {
 public:
  // `colours` is the section of the settings, or a colour scheme, with the present choice.
  TBackgroundImageDlg(QWidget* owner, const TORVConfigElement& colours);

  // What the user has changed, to be copied there when he confirms.
  const TORVConfigElement& Changes() const { return *changes_.Top(); }

 private:
  class Curves;
  template <class T>
  void Change(Setting<T>& setting, T value);
  QCheckBox* Switch(Setting<bool>& setting, const QString& caption, const char* name);
  template <class T>
  QWidget* Bars(QCheckBox* on, std::array<Setting<T>*, 3> channels, float least, float most, T usual);
  void Browse();
  void ShowPlaces();
  void LoadPreview();
  void UpdatePreview();

  TORVConfigFile changes_;
  WallpaperOptions values_;
  QLineEdit* file_;
  QLabel *size_, *preview_;
  Curves* curves_;
  std::vector<QCheckBox*> places_;
  QImage picture_;  // reduced to the size of the preview
  QTimer loading_, drawing_;
};

}  // namespace vexlor
