#pragma once

#include <QObject>
#include <QStringList>
#include <functional>
#include <string>
#include <vector>

#include "foundation/settings_section.h"

class QAbstractButton;
class QCheckBox;
class QComboBox;
class QLineEdit;
class QSpinBox;

namespace vexlor {

// An empty tree: a section made of it has the usual values.
TORVConfigFile& NoSettings();

// These can be used while the box is checked.
void EnableWith(QCheckBox& box, std::initializer_list<QWidget*> dependents);

// The wheel scrolls the area, and changes no field in it that it only happens to be over: one without the focus.
void KeepWheelFromFields(QWidget& area);

// The settings of a page with their controls, a line each; the declaration of a setting gives its name, usual value and
// limits:
//
//   const AutoSaveOptions usual(NoSettings());
//   rows->addRow(fields.Switch(usual.OriginalBackup, u"文章保存時のオリジナルをバックアップ"_s));
//   rows->addRow(u"文章の自動保存間隔:"_s, fields.Number(usual.AutoSaveTiming));
//
// A control shows what is stored, else the usual value. Only what the user touches is stored: what is absent stays so.
class SettingFields : public QObject {
 public:
  QCheckBox* Switch(const Setting<bool>& setting, const QString& caption);
  QSpinBox* Number(const Setting<int>& setting);  // the setting has limits
  QSpinBox* Number(const Setting<int>& setting, int smallest, int largest);
  QLineEdit* Text(const Setting<std::string>& setting);
  // One of several values, numbered from 0 or by their words. A word that isn't known counts as the usual one.
  QComboBox* Choice(const Setting<int>& setting, const QStringList& captions);
  QComboBox* Choice(const Setting<std::string>& setting, const std::vector<std::string>& words,
                    const QStringList& captions);
  void Choice(const Setting<int>& setting, const std::vector<QAbstractButton*>& buttons);
  void Choice(const Setting<std::string>& setting, const std::vector<std::string>& words,
              const std::vector<QAbstractButton*>& buttons);

  // Any other control. Whoever changes it for the user calls Touch.
  template <class T>
  void Add(const Setting<T>& setting, QWidget& control, std::function<T()> get, std::function<void(const T&)> show) {
    Add({setting.Section().Path(), setting.Name(), &control, setting.Get(), [get] { return ConfigContent(get()); },
         [show](const ConfigContent& value) { show(std::get<T>(value)); }});
  }
  void Touch(const QWidget& control);
  bool Touched() const;
  std::function<void()> OnTouched;

  // The settings are the top of a file, or whatever else has the sections.
  void Load(TORVConfigElement& settings);
  void Store(TORVConfigElement& settings) const;

  // For settings that are stored all or none: only what is there takes the place of what is shown.
  void LoadStored(TORVConfigElement& settings);
  void StoreAll(TORVConfigElement& settings) const;

  // For settings that follow those of the environment, shown pale, until the user touches them. Without any of their
  // own all follow.
  void LoadOverrides(TORVConfigElement* own, TORVConfigElement& followed);
  void StoreOverrides(TORVConfigElement& own) const;

 private:
  struct Field {
    std::string section, name;
    QWidget* control;
    ConfigContent usual;
    std::function<ConfigContent()> get;
    std::function<void(const ConfigContent& value)> show;
    bool touched = false;

    const TORVConfigValue* Stored(TORVConfigElement& settings) const;
    void Show(const TORVConfigValue* value) const;
    void Store(TORVConfigElement& settings) const;
  };
  void Add(Field field);

  std::vector<Field> fields_;
  bool loading_ = false;
  bool overrides_ = false;
};

}  // namespace vexlor
