/*
 * Shows commands as buttons that mirror their state, and lays them out in rows with thin lines at
 * the gaps. items_ holds buttons and gaps from left to right; what changes it ends in Changed,
 * which places everything anew through Arrange and has the parent ask for the height again. State
 * flows from the TAction to its button: a timer has the actions update themselves, and their
 * Changed signal leads to Refresh. Buttons are freed with deleteLater, since their own click may
 * be what removes them.
 */
#include "workbench/tool_bar.h"

#include <QPainter>

#include "controls/menu_images.h"
#include "controls/menu_view.h"
#include "foundation/dialog_look.h"
#include "foundation/messages.h"
#include "foundation/text_helpers.h"
#include "platform/errors.h"
#include "platform/text.h"
#include "workbench/commands.h"
#include "workbench/program_menus.h"

namespace vexlor {

namespace {

constexpr int buttonHeight = 23;
constexpr QSize plainButton(23, 22);
constexpr QSize menuButton(36, 22);
constexpr int gapWidth = 8;
constexpr int indent = 5;

// Rows lie 31 pixels apart: one row makes the bar 29 high, two make it 2 * 31 - 2 = 60.
constexpr int HeightOfRows(int rows) {
  return std::max(buttonHeight + 6, (buttonHeight + 8) * rows - 2);
}

// The states of commands follow what the user does after a moment, and what threads do within a second.
constexpr int idleDelay = 100, idleInterval = 1000;

}  // namespace

ToolButton::ToolButton(TAction& action, QWidget* parent) : QToolButton(parent), action_(&action) {
  setAutoRaise(true);
  setCheckable(true);
  setFocusPolicy(Qt::NoFocus);
  setIconSize({16, 16});
  connect(this, &QToolButton::clicked, this, [this] {
    Guard([this] {
      // The command may free this button, as new settings do; its state comes by Changed.
      if (action_) action_->Execute();
    });
  });
  connect(&action, &TAction::Changed, this, [this] { Refresh(); });
  // Qt clears action_ before it emits destroyed, so whoever handles OnCommandGone finds Action()
  // null.
  connect(&action, &QObject::destroyed, this, [this] {
    if (OnCommandGone) OnCommandGone();
  });
  Refresh();
}

bool ToolButton::event(QEvent* event) {
  if (event->type() == QEvent::ToolTip) Refresh();  // another command may have taken the key
  return QToolButton::event(event);
}

void ToolButton::Refresh() {
  if (!action_) return;
  const QString caption = ToUnicode(RemoveAmpersands(FromUnicode(action_->Caption())));
  QIcon icon = MenuImages::Get().Icon(action_->ImageIndex());
  setIcon(icon);
  setText(icon.isNull() ? caption.left(2) : QString());
  // From a caption such as "Open (O)..." the hint becomes "Open": the bracketed letter goes with
  // the blanks before it, and so do three dots at the end.
  static const QRegularExpression decoration(u"\\s*\\(\\w\\)|\\.\\.\\.$"_s);
  QString hint = action_->ShortHint().isEmpty() ? QString(caption).remove(decoration) : action_->ShortHint();
  if (const QString key = ShownKey(action_->ShortCut(), action_); !key.isEmpty()) hint += u" (%1)"_s.arg(key);
  setToolTip(HintText(hint));
  setStatusTip(action_->LongHint());
  setEnabled(action_->Enabled());
  // nextCheckState does nothing, so a click by itself leaves the button as it was; the mark
  // changes here.
  setChecked(action_->Checked());
  setVisible(action_->Visible());
  TakeMenu();
}

void ToolButton::TakeMenu() {
  const std::shared_ptr<TMenuItem> menu = action_->DropDownMenu();
  // The second comparison catches a menu that has expired: then both pointers are null while the
  // button still has its view, which must go.
  if (menu != menu_.lock() || !menu != !this->menu()) {
    if (this->menu()) this->menu()->deleteLater();
    setMenu(menu ? new MenuView(*menu, this) : nullptr);
    menu_ = menu;
  }
  setPopupMode(!menu ? DelayedPopup : action_->IsMenuOnly() ? InstantPopup : MenuButtonPopup);
  setFixedSize(menu ? menuButton : plainButton);
}

void ToolButton::mousePressEvent(QMouseEvent* event) {
  std::shared_ptr<TMenuItem> menu = menu_.lock();
  const bool middle = event->button() == Qt::MiddleButton;
  if (!menu || popupMode() != InstantPopup || !OnSpeedMenu || (!middle && event->button() != Qt::RightButton))
    return QToolButton::mousePressEvent(event);
  // A modifier swaps the two buttons: middle alone and right with Shift give true, right alone and
  // middle with Shift give false.
  const bool other = event->modifiers() & (Qt::ShiftModifier | Qt::ControlModifier | Qt::AltModifier);
  Guard([&] { OnSpeedMenu(*this, *menu, middle != other); });
}

ToolBar::ToolBar(Commands& commands, ProgramMenus& menus) : commands_(commands), menus_(menus) {
  // A fixed height would be the one for the width before.
  QSizePolicy policy(QSizePolicy::Ignored, QSizePolicy::Preferred);
  policy.setHeightForWidth(true);
  setSizePolicy(policy);
  connect(&idleTimer_, &QTimer::timeout, this, [this] {
    const UnexpectedMessages whileTheUserTypes;
    Guard([this] { UpdateActions(); });
  });
  idleTimer_.start(idleInterval);
  qApp->installEventFilter(this);
}

void ToolBar::ToolBarClear() {
  // One of them may be carrying out its click.
  for (const Item& item : items_) {
    if (!item.button) continue;
    // The handler erases from items_, which this loop walks over, and the button lives on until
    // the event loop frees it.
    item.button->OnCommandGone = {};
    if (TAction* const action = item.button->Action()) {
      // On its own it would be a window, and its command would show it.
      action->disconnect(item.button);
      // While someone shows the menu, it doesn't expire by itself.
      if (item.menu) action->SetDropDownMenu(nullptr, false);
    }
    item.button->setParent(nullptr);
    item.button->deleteLater();
  }
  items_.clear();
  Changed();
}

void ToolBar::ToolBarAddMenuTag(const std::string& name, bool raise) {
  auto refuse = [&](QStringView text) {
    if (raise) throw Exception((name.empty() ? "" : '"' + name + '"') + FromUnicode(text));
  };
  if (name.empty()) return refuse(u"メニュータグの名前が空です。");
  if (ToolBarMenuTagExists(name)) return refuse(u" という名前のメニュータグは、既に登録されています。");
  TAction* action = commands_.FindMenuTag(name);
  if (!action) return refuse(u" という名前のメニュータグは存在しません。");

  Item item{new ToolButton(*action, this)};
  ToolButton& button = *item.button;
  // The bar's OnSpeedMenu is looked up at the click, so it may be set after the buttons are made.
  button.OnSpeedMenu = [this](ToolButton& from, TMenuItem& menu, bool multiColumn) {
    if (OnSpeedMenu) OnSpeedMenu(from, menu, multiColumn);
  };
  // Macros that are loaded anew take their commands along.
  button.OnCommandGone = [this, &button] {
    std::erase_if(items_, [&](const Item& each) { return each.button == &button; });
    button.hide();
    button.deleteLater();
    Changed();
  };
  const bool menuOnly = IsSubMenuAction(*action);
  if (menuOnly || name == "ProjectExecute1" || name == "InsertMARK1") {
    item.menu = std::make_shared<TMenuItem>();
    item.menu->OnPopup = [this, name](TMenuItem& menu) {
      menu.Clear();
      menus_.Fill(name, menu);
    };
    action->SetDropDownMenu(item.menu.get(), menuOnly);
  }
  items_.insert(items_.begin(), std::move(item));
  Changed();
}

void ToolBar::ToolBarAddSeparator() {
  if (!items_.empty() && !items_.front().button) return;
  items_.insert(items_.begin(), Item{nullptr});
  Changed();
}

bool ToolBar::ToolBarMenuTagExists(std::string_view name) const {
  return std::ranges::any_of(items_, [&](const Item& item) {
    return item.button && item.button->Action() && item.button->Action()->Name() == name;
  });
}

void ToolBar::Load(const std::string& actionList) {
  ToolBarClear();
  const std::vector<std::string> names = SplitLines(actionList);
  // Each entry goes in front, so the list is walked backwards: of "A", "-", "B" the B goes in
  // first and A last. Of a name that is there twice the last one stays. Gaps go in directly,
  // because ToolBarAddSeparator would merge neighbours and ActionList would no longer give them
  // all back.
  for (auto name = names.rbegin(); name != names.rend(); ++name) {
    if (*name == "-")
      items_.insert(items_.begin(), Item{nullptr});
    else
      ToolBarAddMenuTag(*name, false);
  }
  Changed();
}

std::string ToolBar::ActionList() const {
  std::string names;
  for (const Item& item : items_)
    if (!item.button || item.button->Action())
      names += (item.button ? item.button->Action()->Name() : std::string("-")) + "\r\n";
  return names;
}

void ToolBar::Changed() {
  Arrange(width(), true);
  updateGeometry();
  update();
}

// A row ends where the next button doesn't fit. Returns the height of all rows.
int ToolBar::Arrange(int width, bool place) const {
  // With a width of 100, buttons 23 wide start at 5, 28, 51 and 74; the fifth would reach 97 + 23
  // = 120 and starts the second row at 5. Without place just the height is worked out, and neither
  // buttons nor lines_ change.
  int x = indent, row = 0;
  if (place) lines_.clear();
  for (const Item& item : items_) {
    // isHidden asks for the button's own state, so the height is right even while the bar isn't on
    // screen. A gap at the start of a row takes no room.
    if (item.button ? item.button->isHidden() : x == indent) continue;
    const int itemWidth = item.button ? item.button->width() : gapWidth;
    // The first button of a row stays there however narrow the bar is, or it would leave an empty
    // row above it.
    if (item.button && x > indent && x + itemWidth > width) {
      x = indent;
      ++row;
    }
    const int y = 3 + row * (buttonHeight + 8);
    if (place && item.button) item.button->move(x, y);
    if (place && !item.button && x > indent) lines_.emplace_back(x + gapWidth / 2, y);
    x += itemWidth;
  }
  return HeightOfRows(row + 1);
}

bool ToolBar::event(QEvent* event) {
  if (event->type() == QEvent::LayoutRequest) Changed();  // a command shows or hides its button
  return QWidget::event(event);
}

void ToolBar::resizeEvent(QResizeEvent* event) {
  Arrange(width(), true);
  QWidget::resizeEvent(event);
}

void ToolBar::paintEvent(QPaintEvent*) {
  QPainter painter(this);
  painter.setPen(palette().color(QPalette::Mid));
  for (QPoint line : lines_) painter.drawLine(line + QPoint(0, 3), line + QPoint(0, buttonHeight - 5));
}

// Installed on the application, it sees the events of other widgets too, and returns false so that
// they go on to their receivers. The short delay counts from the last such event; UpdateActions
// then goes back to the long interval.
bool ToolBar::eventFilter(QObject*, QEvent* event) {
  switch (event->type()) {
    case QEvent::KeyPress:
    case QEvent::MouseButtonRelease:
    case QEvent::FocusIn:
    case QEvent::WindowActivate:
      idleTimer_.start(idleDelay);  // anew with every key: nothing is worked out while someone types
      break;
    default:
      break;
  }
  return false;
}

void ToolBar::UpdateActions() {
  if (idleTimer_.interval() != idleInterval) idleTimer_.start(idleInterval);
  // Behind other programs it waits for the next activation.
  if (QApplication::applicationState() != Qt::ApplicationActive) return idleTimer_.stop();
  if (!isVisible()) return;
  // An update may change the bar.
  std::vector<QPointer<TAction>> actions;
  for (const Item& item : items_)
    if (item.button) actions.emplace_back(item.button->Action());
  // The pointers clear themselves when an action is destroyed, so one that an earlier update has
  // removed is skipped.
  for (const auto& action : actions)
    if (action) action->Update();
}

}  // namespace vexlor
