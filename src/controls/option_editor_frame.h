#pragma once

#include <QWidget>
#include <functional>
#include <string>
#include <vector>

#include "editor/editor_options.h"

class QGridLayout;

namespace vexlor {

// Edits how editors behave and what they show: for a project, where each setting may follow the environment's until it
// is set.
class TOptionEditorFrame : public QWidget {
 public:
  TOptionEditorFrame();

  // What the project lacks (or all, without one) comes from the environment, and is shown as following it.
  void LoadFromConfig(const TORVConfigElement* own, const TORVConfigElement& inherited);
  // Writes what is set, removes what follows, and gives the number of those set. Without an element it only counts.
  int SaveToConfig(TORVConfigElement* own) const;

 private:
  // One setting and its control.
  struct Entry {
    const char* name;
    bool follows;
    std::function<void(const TORVConfigElement& source)> load;
    std::function<void(TORVConfigElement& target)> save;
    std::function<void(bool follows)> showState;
  };

  // The settings give their names and usual values.
  void AddSwitch(QGridLayout& layout, const Setting<bool>& setting, const QString& caption, const QString& hint = {});
  void AddNumber(QGridLayout& layout, const Setting<int>& setting, int largest, const QString& caption);
  void AddText(QGridLayout& layout, const Setting<std::string>& setting, const QString& caption);
  void Edited(size_t index);

  std::vector<Entry> entries_;
  bool loading_ = false;
};

}  // namespace vexlor
