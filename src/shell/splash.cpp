/*
 * Draws and runs one frameless window that serves as the start-up splash and as the about box,
 * with a biorhythm chart that can be folded in and out. The constructor builds the common rows and
 * returns early for start-up, so the date row, the check box and the buttons exist only in the
 * about box. At start-up ShowProgress is called again and again while the program works; the about
 * box runs through RunAbout, which waits in exec and then stores the choices.
 */
#include "shell/splash.h"

#include <cmath>

#include "foundation/version.h"
#include "shell/run_program.h"

namespace vexlor {

namespace {

// The labels' margin, the painting and the mouse test all use this square, so they move together.
// Text begins at 24 + 64 + 16 = 104, 16 pixels right of the icon.
const QRect IconPlace(24, 24, 64, 64);
const QDate DayZero(1899, 12, 30);  // stored dates are days from here

}  // namespace

BiorhythmChart::BiorhythmChart(QWidget* parent) : QWidget(parent) {
  setFixedHeight(100);
  setCursor(Qt::PointingHandCursor);
  setToolTip(u"バイオリズム <青=知性> <緑=情緒> <黄=身体>　（クリックして誕生日を入力）"_s);
}

void BiorhythmChart::paintEvent(QPaintEvent*) {
  QPainter painter(this);
  painter.setRenderHint(QPainter::Antialiasing);
  // In the dialog the chart is 440 - 2 * 24 = 392 wide: pixels 0 to 391, centre 195.5, and 19.55
  // pixels to a day.
  double centre = (width() - 1) / 2.0, half = height() / 2.0;
  for (int day = -10; day <= 10; ++day) {
    double x = centre + day * centre / 10;
    painter.setPen(day == 0 ? QPen(Qt::white, 2) : QPen(QColor(255, 255, 255, 70), 1));
    painter.drawLine(QPointF(x, 0), QPointF(x, height()));
  }
  painter.setPen(QPen(Qt::white, 2));
  painter.drawLine(QPointF(0, half), QPointF(width(), half));

  QDateTime now = QDateTime::currentDateTime();
  // Today's share of the day is added, so the curves creep on by the hour: at noon it is half a
  // day.
  double days = birthday.daysTo(now.date()) + now.time().msecsSinceStartOfDay() / 86400000.0;
  const std::pair<int, QColor> cycles[] = {{33, Qt::cyan}, {28, Qt::green}, {23, Qt::yellow}};
  for (const auto& [period, colour] : cycles) {
    QPolygonF curve;
    // Each pixel is turned back into days from now, the reverse of the grid lines above. The
    // factor 2 - half is negative, because y grows downwards: at height 100 a sine of 1 gives y =
    // 2 and -1 gives 98, which leaves room for the pen.
    for (int x = 0; x < width(); ++x)
      curve << QPointF(x, half + std::sin(2 * M_PI * (days + (x - centre) * 10 / centre) / period) * (2 - half));
    painter.setPen(QPen(colour.darker(250), 3));
    painter.drawPolyline(curve.translated(0, 1));
    painter.setPen(QPen(colour, 2));
    painter.drawPolyline(curve);
  }
}

void BiorhythmChart::mouseReleaseEvent(QMouseEvent*) {
  if (OnClick) OnClick();
}

TVexlorSplash::TVexlorSplash(TORVConfigFile& environment, Mode mode, QWidget* owner)
    : QDialog(owner, mode == Mode::About ? Qt::Dialog | Qt::FramelessWindowHint
                                         : Qt::SplashScreen | Qt::WindowTransparentForInput),
      options_(environment) {
  setAttribute(Qt::WA_ShowWithoutActivating, mode == Mode::StartUp);
  setFixedWidth(440);
  QPalette colours = palette();
  colours.setColor(QPalette::WindowText, Qt::white);
  setPalette(colours);

  auto* rows = new QVBoxLayout(this);
  rows->setContentsMargins(24, 20, 24, 20);
  rows->setSpacing(6);
  auto add = [&](const QString& text, double size) {
    auto* label = new QLabel(text);
    QFont font = label->font();
    font.setPointSizeF(font.pointSizeF() * size);
    label->setFont(font);
    label->setContentsMargins(IconPlace.width() + 16, 0, 0, 0);
    rows->addWidget(label);
  };
  add(u"Vexlor"_s, 2.4);
  add(QString::fromStdString(VersionText()), 1);
  if (*appVersion.LegalCopyright) add(QString::fromUtf8(appVersion.LegalCopyright), 1);

  chart_ = new BiorhythmChart(this);
  chart_->birthday = DayZero.addDays(static_cast<qint64>(options_.Birthday.Get()));
  chart_->setVisible(options_.BirthdayVisible);
  rows->addSpacing(20);
  rows->addWidget(chart_);

  status_ = new QLabel;
  // Texts with angle brackets could otherwise be taken for markup.
  status_->setTextFormat(Qt::PlainText);
  status_->setMinimumHeight(status_->fontMetrics().height() * 2);
  status_->setAlignment(Qt::AlignLeft | Qt::AlignBottom);
  rows->addWidget(status_);
  // showAtStart_ and birthdayPanel_ stay null after this return, so RunAbout needs Mode::About.
  if (mode == Mode::StartUp) {
    if (owner) owner->installEventFilter(this);
    return;
  }

  status_->hide();
  birthdayPanel_ = new QWidget;
  auto* birthdayRow = new QHBoxLayout(birthdayPanel_);
  birthdayRow->setContentsMargins(0, 0, 0, 0);
  birthdayEdit_ = new QDateEdit;
  birthdayEdit_->setDisplayFormat(u"yyyy/MM/dd"_s);
  auto* birthdayOk = new QPushButton(u"O K"_s);
  birthdayOk->setAutoDefault(false);
  birthdayRow->addWidget(new QLabel(u"誕生日:"_s));
  birthdayRow->addWidget(birthdayEdit_);
  birthdayRow->addWidget(birthdayOk);
  birthdayRow->addStretch();
  birthdayPanel_->hide();
  rows->addWidget(birthdayPanel_);
  auto* ok = new QPushButton(u"&O K"_s);
  ok->setDefault(true);
  connect(ok, &QPushButton::clicked, this, &QDialog::accept);
  chart_->OnClick = [this, birthdayOk] {
    birthdayEdit_->setDate(chart_->birthday);
    birthdayPanel_->show();
    birthdayEdit_->setFocus();
    birthdayOk->setDefault(true);  // Enter takes the date instead of closing the box
  };
  // The date goes into the options at once, and not with the other choices after exec.
  connect(birthdayOk, &QPushButton::clicked, this, [this, ok] {
    chart_->birthday = birthdayEdit_->date();
    chart_->update();
    birthdayPanel_->hide();
    ok->setDefault(true);
    options_.Birthday = static_cast<double>(DayZero.daysTo(chart_->birthday));
  });

  auto* lastRow = new QHBoxLayout;
  showAtStart_ = new QCheckBox(u"起動時に表示する"_s);
  showAtStart_->setChecked(options_.SplashVisible);
  lastRow->addWidget(showAtStart_);
  lastRow->addStretch();
  lastRow->addWidget(ok);
  rows->addLayout(lastRow);
}

void TVexlorSplash::ShowProgress(const QString& text) {
  status_->setText(text);
  if (isHidden() && !QApplication::activeModalWidget()) show();
  // update() would wait for the event loop; this paints before the call returns.
  repaint();
}

void TVexlorSplash::RunAbout() {
  // The result isn't looked at: what was chosen is kept after Escape too.
  exec();
  // A value is stored only when it has changed, so that looking at the box leaves nothing to save.
  const auto keep = [](Setting<bool>& setting, bool value) {
    if (setting != value) setting = value;
  };
  // isHidden is asked because isVisible would be false for any child once the box has closed.
  keep(options_.BirthdayVisible, !chart_->isHidden());
  keep(options_.SplashVisible, showAtStart_->isChecked());
}

void TVexlorSplash::resizeEvent(QResizeEvent*) {
  QPainterPath shape;
  // The mask's radius is one more than that of the painted frame, which lies one pixel further in,
  // so both arcs share their centre.
  shape.addRoundedRect(rect(), 17, 17);
  setMask(QRegion(shape.toFillPolygon().toPolygon()));
  MoveToCentre();
}

void TVexlorSplash::MoveToCentre() {
  if (parentWidget()) move(parentWidget()->geometry().center() - rect().center());
}

bool TVexlorSplash::eventFilter(QObject* object, QEvent* event) {
  switch (event->type()) {
    case QEvent::Move:
    case QEvent::Resize:
      MoveToCentre();
      break;
    case QEvent::WindowBlocked:  // a question has to be read; ShowProgress comes back afterwards
      hide();
      break;
    default:
      break;
  }
  return QDialog::eventFilter(object, event);
}

void TVexlorSplash::paintEvent(QPaintEvent*) {
  QPainter painter(this);
  painter.setRenderHint(QPainter::Antialiasing);
  QLinearGradient face(rect().topLeft(), rect().bottomRight());
  face.setColorAt(0, QColor(0x17, 0x4A, 0x5E));
  face.setColorAt(1, QColor(0x0C, 0x22, 0x2E));
  painter.setBrush(face);
  painter.setPen(QPen(QColor(0x5F, 0xB8, 0xD4), 2));
  painter.drawRoundedRect(rect().adjusted(1, 1, -1, -1), 16, 16);
  windowIcon().paint(&painter, IconPlace);
}

void TVexlorSplash::keyPressEvent(QKeyEvent* event) {
  // While the date row is open, typing B must not fold the chart away.
  if (event->key() == Qt::Key_B && birthdayPanel_->isHidden()) return ToggleChart();
  QDialog::keyPressEvent(event);
}

void TVexlorSplash::mouseReleaseEvent(QMouseEvent* event) {
  if (IconPlace.contains(event->pos())) ToggleChart();
}

void TVexlorSplash::ToggleChart() {
  chart_->setVisible(chart_->isHidden());
  // The new height brings a resizeEvent, which renews the mask and centres the window again.
  adjustSize();
}

}  // namespace vexlor
