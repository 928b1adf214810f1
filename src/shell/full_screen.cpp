/*
 * Slides the panels of a full-screen area in and out by asking for the mouse position on a timer.
 * Poll decides for each panel whether it comes out or goes, then gives all of them a step of their
 * motion. Poll and HideAll both send a panel back through Hide, which also sees to the keyboard.
 */
#include "shell/full_screen.h"

#include "platform/errors.h"

namespace vexlor {

namespace {

constexpr int restInterval = 100, moveInterval = 8;

bool HasFocus(const PullPanel& panel) {
  const QWidget* focus = QApplication::focusWidget();
  return focus && panel.isAncestorOf(focus);
}

}  // namespace

FullScreenPanels::FullScreenPanels(QWidget& area, PullPanel::Kind kind, int milliseconds)
    : area_(area), kind_(kind), milliseconds_(milliseconds) {
  QObject::connect(&timer_, &QTimer::timeout, &timer_, [this] { Guard([this] { Poll(); }); });
  timer_.start(restInterval);
}

std::unique_ptr<PullPanel> FullScreenPanels::NewPanel(Qt::Edge edge) {
  return std::make_unique<PullPanel>(area_, edge, kind_, milliseconds_);
}

void FullScreenPanels::Poll() {
  // While the left button is held nothing changes, so a drag to an edge calls no panel and takes
  // none away.
  if (QApplication::mouseButtons() & Qt::LeftButton) return;
  const QWidget& window = *area_.window();
  const QPoint mouse = area_.mapFromGlobal(QCursor::pos());
  // The menu bar is above the area.
  const bool atTop = mouse.y() <= 1 - area_.mapTo(&window, QPoint()).y();
  // The last two rows count: with a height of 1080, y from 1078 on.
  const bool atBottom = mouse.y() >= area_.height() - 2;
  const bool atLeft = mouse.x() < 2, atRight = mouse.x() >= area_.width() - 2;
  const bool inMenu = QApplication::activePopupWidget();
  const bool ours = window.isActiveWindow();
  const auto isOut = [](const std::unique_ptr<PullPanel>& panel) { return panel && panel->IsOut(); };
  const auto isUsed = [&](const PullPanel& panel) {
    // At an edge, a menu or the keyboard no longer holds a panel that the mouse is away from, so
    // another can take its turn.
    const bool atEdge = atTop || atBottom || atLeft || atRight;
    return ours && (panel.Reaches(mouse) || (!atEdge && (inMenu || HasFocus(panel))));
  };

  if (isOut(top)) {
    // Unlike the other two, this panel isn't held by the keyboard, but a popup menu holds it even
    // at an edge.
    if (toolBar->isHidden() || !ours || !(top->Reaches(mouse) || inMenu)) Hide(*top);
  } else if (top && !toolBar->isHidden() && !isOut(side) && ours && atTop) {
    top->ComeOut();
  }
  if (isOut(bottom)) {
    if (!isUsed(*bottom)) Hide(*bottom);
  } else if (bottom && !isOut(side) && ours && atBottom) {
    bottom->ComeOut();
  }
  if (isOut(side)) {
    if (!isUsed(*side)) Hide(*side);
  } else if (side && !isOut(bottom) && !isOut(top) && ours && (side->Edge() == Qt::LeftEdge ? atLeft : atRight)) {
    side->ComeOut();
  }

  bool moving = false;
  for (PullPanel* panel : {top.get(), bottom.get(), side.get()})
    if (panel && panel->Step()) moving = true;
  timer_.setInterval(moving ? moveInterval : restInterval);
}

void FullScreenPanels::Hide(PullPanel& panel) {
  // Asked before the panel goes, as its going can change the answer. No focus at all counts as
  // well.
  const bool hadFocus = HasFocus(panel) || !QApplication::focusWidget();
  panel.GoBack();
  if (hadFocus && QApplication::activeWindow() && OnGone) OnGone();
}

void FullScreenPanels::HideAll() {
  for (PullPanel* panel : {top.get(), bottom.get(), side.get()})
    if (panel && panel->IsOut()) Hide(*panel);
}

}  // namespace vexlor
