#pragma once

#include <QWidget>

#include "controls/setting_fields.h"

namespace vexlor {

// Edits how editors behave and what they show: for a project, where each setting may follow the environment's until it
// is set.
class TOptionEditorFrame : public QWidget {
 public:
  TOptionEditorFrame();

  SettingFields fields;
};

}  // namespace vexlor
