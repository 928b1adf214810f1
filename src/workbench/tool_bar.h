#pragma once

#include <QPointer>
#include <QTimer>
#include <QToolButton>
#include <functional>
#include <vector>

#include "platform/actions.h"

namespace vexlor {

class Commands;
class ProgramMenus;

// A button that runs a command and shows its state, with the command's drop-down menu if it has one.
class ToolButton : public QToolButton {
  Q_OBJECT

 public:
  ToolButton(TAction& action, QWidget* parent);

  TAction* Action() const { return action_; }
  // Shows the menu in another way on the right and, with true, the middle button.
  std::function<void(ToolButton& button, TMenuItem& menu, bool multiColumn)> OnSpeedMenu;
  std::function<void()> OnCommandGone;

 protected:
  bool event(QEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void nextCheckState() override {}  // the command says whether it is on

 private:
  void Refresh();
  void TakeMenu();

  QPointer<TAction> action_;
  std::weak_ptr<TMenuItem> menu_;
};

// The main window's tool bar: commands by name, in as many rows as they need.
class ToolBar : public QWidget {
 public:
  ToolBar(Commands& commands, ProgramMenus& menus);

  std::function<void(ToolButton& button, TMenuItem& menu, bool multiColumn)> OnSpeedMenu;

  void ToolBarClear();
  // New buttons come before the others. With `raise` a name that is empty, unknown or there already is an error, else
  // it is left out.
  void ToolBarAddMenuTag(const std::string& name, bool raise);
  // Puts a gap in front, unless there is one: whoever adds buttons after each change of the settings may find them
  // there, with their gap.
  void ToolBarAddSeparator();
  bool ToolBarMenuTagExists(std::string_view name) const;
  // One name a line, "-" for a gap.
  void Load(const std::string& actionList);
  std::string ActionList() const;

  bool hasHeightForWidth() const override { return true; }
  int heightForWidth(int width) const override { return Arrange(width, false); }
  QSize sizeHint() const override { return {200, heightForWidth(width())}; }
  QSize minimumSizeHint() const override { return {50, heightForWidth(width())}; }

 protected:
  bool event(QEvent* event) override;
  void resizeEvent(QResizeEvent* event) override;
  void paintEvent(QPaintEvent* event) override;
  bool eventFilter(QObject* object, QEvent* event) override;

 private:
  int Arrange(int width, bool place) const;
  void Changed();
  void UpdateActions();

  struct Item {
    ToolButton* button;  // null for a gap
    std::shared_ptr<TMenuItem> menu = {};
  };

  Commands& commands_;
  ProgramMenus& menus_;
  std::vector<Item> items_;
  mutable std::vector<QPoint> lines_;  // where gaps are, as placed last
  QTimer idleTimer_;
};

}  // namespace vexlor
