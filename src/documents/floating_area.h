#pragma once

#include <QWidget>

namespace vexlor {

class TEditor;

// Holds a copy of a selected text while something is searched and replaced in it alone.
class TSelectFloatingArea : public QWidget {
 public:
  explicit TSelectFloatingArea(QWidget* parent = nullptr);
  TEditor& Editor() const { return *editor_; }

 private:
  TEditor* editor_;
};

}  // namespace vexlor
