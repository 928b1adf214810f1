#pragma once

#include <QWidget>

#include "picking/mark_rules.h"

namespace vexlor {

class TExHeader;
class TodoWindow;
class VirtualList;

// A list of marks below its header, as the main window and other windows show it. Clicks on the header sort all of
// these lists; one on a check box ticks a TODO comment off. While it exists it is the one view of that list.
class AnchorView : public QWidget {
 public:
  AnchorView(TodoWindow& window, AnchorKind kind, const QString& listName, const QString& caption);
  ~AnchorView() override;

  const AnchorKind Kind;
  TExHeader& Header;
  VirtualList& List;

 protected:
  bool eventFilter(QObject* object, QEvent* event) override;

 private:
  TodoWindow& window_;
};

}  // namespace vexlor
