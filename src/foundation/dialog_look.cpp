#include "foundation/dialog_look.h"

#include <algorithm>

#include "platform/registry.h"
#include "platform/text.h"

namespace vexlor {

namespace {

ApplyLook forceWhiteSpaceLook, forceColorTabControlsLook;

// On a small screen, or with large letters, all that a dialog holds scrolls, but for the buttons that end it.
class ScreenFit : public QObject {
 public:
  using QObject::QObject;

 protected:
  bool eventFilter(QObject* object, QEvent* event) override {
    auto& form = static_cast<QWidget&>(*object);
    if (event->type() != QEvent::Show || event->spontaneous() || !form.isWindow()) return false;
    const QSize room = form.screen()->availableSize() - QSize(8, 40), least = form.minimumSizeHint();
    if (form.layout() && least.boundedTo(room) != least) Scroll(form);
    form.resize(form.size().boundedTo(room));
    return false;
  }

 private:
  // The buttons below all the rest or beside it, taken out of the form's layout as a row; null without any.
  static QLayoutItem* TakeButtons(const QWidget& form) {
    QLayout& all = *form.layout();
    QLayoutItem* const last = all.itemAt(all.count() - 1);
    if (!last) return nullptr;
    const auto* const box = qobject_cast<QDialogButtonBox*>(last->widget());
    if (box && box->orientation() == Qt::Horizontal) return all.takeAt(all.count() - 1);
    auto* const row = qobject_cast<QBoxLayout*>(last->layout());
    if (!row || !qobject_cast<QBoxLayout*>(&all)) return nullptr;
    const QList<QPushButton*> buttons = form.findChildren<QPushButton*>();
    const auto ends = [row](QPushButton* button) { return button->isDefault() && row->indexOf(button) >= 0; };
    if (std::ranges::none_of(buttons, ends)) return nullptr;
    row->setDirection(QBoxLayout::LeftToRight);
    return all.takeAt(all.count() - 1);
  }

  static void Scroll(QWidget& form) {
    const QPointer<QWidget> focus = form.focusWidget();
    const QMargins margins = form.layout()->contentsMargins();
    QLayoutItem* const buttons = TakeButtons(form);
    // In the form from the beginning, whose letters they measure.
    auto* page = new QWidget(&form);
    page->setLayout(form.layout());
    auto* area = new QScrollArea(&form);
    area->setFrameShape(QFrame::NoFrame);
    area->setFocusPolicy(Qt::NoFocus);
    area->setWidgetResizable(true);
    area->setWidget(page);
    auto* layout = new QVBoxLayout(&form);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(area, 1);
    const int bar = form.style()->pixelMetric(QStyle::PM_ScrollBarExtent);
    QSize room = page->sizeHint() + QSize(bar, bar);
    if (buttons) {
      auto* row = new QHBoxLayout;
      row->setContentsMargins(margins.left(), 0, margins.right(), margins.bottom());
      buttons->layout() ? row->addLayout(buttons->layout()) : row->addItem(buttons);
      layout->addLayout(row);
      room.rheight() += row->sizeHint().height();
    }
    // The room that its contents needed, or were bound to.
    form.setMinimumSize(0, 0);
    form.setMaximumSize(QWIDGETSIZE_MAX, QWIDGETSIZE_MAX);
    form.resize(form.size().expandedTo(room));
    if (focus) focus->setFocus();
  }
};

}  // namespace

bool SetDialogFont(QWidget& form) {
  if (!qobject_cast<QMessageBox*>(&form)) form.installEventFilter(new ScreenFit(&form));  // that one fits itself
  QFont font = form.font();
  const int least = QFontInfo(font).pointSize();
  auto choose = [&](const QString& family, int size) {
    font.setFamily(family);
    if (size > 0) font.setPointSize(size);
    form.setFont(font);
  };

  // A damaged value counts as none: an error would keep every dialog shut, also the one that mends it.
  const RegistryIniFile chosen("SOFTWARE\\Orvana\\Vexlor\\Desktop\\Font");
  if (chosen.ReadBool("Dialog", "ForceMSPGothic", false)) {
    choose(u"ＭＳ Ｐゴシック"_s, 9);
    return false;
  }
  const QString name = ToUnicode(chosen.ReadString("Dialog", "Name", ""));
  const int size = std::min(chosen.ReadInteger("Dialog", "Size", 0), 72);

  for (const auto& [family, points] : {std::pair(name, size),
                                       {u"Meiryo UI"_s, 9},
                                       {u"Yu Gothic UI"_s, 9},
                                       {u"MeiryoKe_UIGothic"_s, 9},
                                       {u"MeiryoKe_PGothic"_s, 9},
                                       {u"メイリオ"_s, 8},
                                       {u"BIZ UDPゴシック"_s, 8}}) {
    if (!family.isEmpty() && QFontDatabase::hasFamily(family)) {
      choose(family, family == name ? points : std::max(points, least));
      return true;
    }
  }
  return false;
}

QString HintText(const QString& text) {
  return Qt::mightBeRichText(text) ? QLatin1String("<span>") + text.toHtmlEscaped() + QLatin1String("</span>") : text;
}

void SetDialogLook(ApplyLook forceWhiteSpace, ApplyLook forceColorTabControls) {
  forceWhiteSpaceLook = std::move(forceWhiteSpace);
  forceColorTabControlsLook = std::move(forceColorTabControls);
}

void ApplyForceWhiteSpace(QWidget& form, const ExcludedWidgets& excluded) {
  if (forceWhiteSpaceLook) forceWhiteSpaceLook(form, excluded);
}

void ApplyForceColorTabControls(QWidget& form, const ExcludedWidgets& excluded) {
  if (forceColorTabControlsLook) forceColorTabControlsLook(form, excluded);
}

}  // namespace vexlor
