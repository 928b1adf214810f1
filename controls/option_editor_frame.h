#pragma once

#include <QWidget>
#include <functional>
#include <string>
#include <vector>

class QGridLayout;

namespace vexlor {

class TORVConfigElement;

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
  struct Setting {
    const char* name;
    bool follows;
    std::function<void(const TORVConfigElement& source)> load;
    std::function<void(TORVConfigElement& target)> save;
    std::function<void(bool follows)> showState;
  };

  void AddSwitch(QGridLayout& layout, const char* name, bool standard, const QString& caption,
                 const QString& hint = {});
  void AddNumber(QGridLayout& layout, const char* name, int standard, int largest, const QString& caption);
  void AddText(QGridLayout& layout, const char* name, const char* standard, const QString& caption);
  void Edited(size_t index);

  std::vector<Setting> settings_;
  bool loading_ = false;
};

}  // namespace vexlor
