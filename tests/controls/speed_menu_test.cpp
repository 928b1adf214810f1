/*
 * Builds quick menus, opens them and operates them by mouse and keyboard, then checks the grouped
 * buttons and the numbering of menu icons. Popup returns only when its menu is closed, so timers
 * set up beforehand do the pointing, the key presses and finally the closing. An open submenu is a
 * window of its own, which is why counting visible windows tells whether one has opened.
 */
#include <gmock/gmock.h>

#include "controls/menu_images.h"
#include "controls/shine_speed_button.h"
#include "controls/speed_menu.h"
#include "platform/errors.h"
#include "platform/text.h"

namespace vexlor {
namespace {

// Disabled entries and separators at the beginning are left out, and separators in a row become
// one, also where a dropped entry stood before them. One at the end stays. The checked entry gets
// a picture, the unchecked one none.
TEST(SpeedMenu, TakesWhatCanBeUsedFromAMenu) {
  TMenuItem menu;
  for (const char* caption : {"-", "-", "A", "off", "-", "-", "B", "-"}) menu.Add(QString::fromLatin1(caption));
  menu.Items()[3]->SetEnabled(false);
  menu.Items()[6]->SetChecked(true);
  TSpeedPopupMenu speed(menu, false);
  QString shown;
  for (const auto& item : speed.Root.Items()) shown += item->IsSeparator() ? u"-"_s : item->Caption;
  EXPECT_EQ(shown, u"A-B-");
  EXPECT_TRUE(speed.Root.Items()[0]->Glyph.isNull());
  EXPECT_FALSE(speed.Root.Items()[2]->Glyph.isNull());
}

TEST(SpeedMenu, OpensAMenuBelowTheRowThatTheMouseRestsOn) {
  auto menu = std::make_shared<TSpeedPopupMenu>(false);
  menu->Root.Add(u"plain"_s);
  menu->Root.Add(u"more"_s).Add(u"inner"_s);
  const auto windows = [] {
    QWidgetList shown = QApplication::topLevelWidgets();
    erase_if(shown, [](const QWidget* each) { return !each->isVisible(); });
    return shown;
  };
  // With two rows of about equal height, 0.25 of the height lies in the first and 0.75 in the
  // second. The front window is the menu itself, as no other is visible yet.
  const auto restOn = [&](double part) {
    QWidget* first = windows().front();
    const QPointF place(first->width() / 2, first->height() * part);
    QMouseEvent move(QEvent::MouseMove, place, first->mapToGlobal(place), Qt::NoButton, Qt::NoButton, Qt::NoModifier);
    QCoreApplication::sendEvent(first, &move);
  };
  std::vector<qsizetype> counts;
  // The pauses give the menu time to react to a resting mouse. By 800 ms the plain row has opened
  // nothing, so one window is counted; by 1600 ms the second row has added its submenu.
  QTimer::singleShot(50, [&] { restOn(0.25); });
  QTimer::singleShot(800, [&] {
    counts.push_back(windows().size());
    restOn(0.75);
  });
  QTimer::singleShot(1600, [&] {
    counts.push_back(windows().size());
    CloseAllSpeedMenus();
  });
  TSpeedPopupMenu::Popup(menu, {100, 100});  // until it is closed
  EXPECT_EQ(counts, (std::vector<qsizetype>{1, 2}));
}

TEST(SpeedMenu, RunsTheRowWithAnAccessKey) {
  auto menu = std::make_shared<TSpeedPopupMenu>(false);
  std::string clicked;
  const auto add = [&](TSpeedMenuItem& to, const char* caption, bool enabled) -> TSpeedMenuItem& {
    TSpeedMenuItem& item = to.Add(QString::fromLatin1(caption));
    item.ShowAccelChar = true;
    item.Enabled = enabled;
    item.OnClick = [&clicked, caption] { clicked += caption; };
    return item;
  };
  TSpeedMenuItem& more = add(menu->Root, "more(&M)", true);
  // Without an action of its own, this entry adds nothing to the record; its key only opens the
  // submenu.
  more.OnClick = {};
  // Shares its key with the entry below, which must run in its place because this one is disabled.
  add(more, "off(&S)", false);
  add(more, "on(&S)", true);  // the key also scrolls
  QTimer::singleShot(50, [] {
    for (const int key : {Qt::Key_M, Qt::Key_S}) {
      QKeyEvent press(QEvent::KeyPress, key, Qt::NoModifier);
      // The active popup is looked up anew for each key, since the submenu may have become the
      // active one after the first.
      QCoreApplication::sendEvent(QApplication::activePopupWidget(), &press);
    }
    CloseAllSpeedMenus();
  });
  TSpeedPopupMenu::Popup(menu, {100, 100});
  EXPECT_EQ(clicked, "on(&S)");
}

// Pressing the second button releases the first. The one that is down can't be released directly,
// so the group keeps its choice, and a button without a group doesn't stay down at all.
TEST(ShineSpeedButton, OneOfAGroupIsDown) {
  QWidget parent;
  TShineSpeedButton first(&parent), second(&parent), alone(&parent);
  first.SetGroupIndex(1);
  second.SetGroupIndex(1);
  first.SetDown(true);
  second.SetDown(true);
  EXPECT_FALSE(first.Down());
  second.SetDown(false);
  EXPECT_TRUE(second.Down());
  alone.SetDown(true);
  EXPECT_FALSE(alone.Down());
}

TEST(MenuImages, UseFreeNumbersInTheirOrder) {
  QTemporaryDir folder;
  std::string path = FromUnicode(folder.filePath(u"a.txt"_s));
  // The file doesn't exist yet, and that is reported by an exception, not by a number.
  EXPECT_THROW(MenuImages::Get().LoadMenuIcon(path), Exception);
  QFile file(folder.filePath(u"a.txt"_s));
  ASSERT_TRUE(file.open(QFile::WriteOnly));
  // The images are shared by the whole program, so the numbers are compared with each other and
  // not with fixed values.
  MenuImages& images = MenuImages::Get();
  int first = images.LoadMenuIcon(path), second = images.LoadMenuIcon(path);
  images.FreeMenuIcon(second);
  images.FreeMenuIcon(first);
  // Freed numbers are given out again in the order of their release: the second was freed first
  // and so comes back first.
  EXPECT_EQ(images.LoadMenuIcon(path), second);
  EXPECT_EQ(images.LoadMenuIcon(path), first);
}

}  // namespace
}  // namespace vexlor
