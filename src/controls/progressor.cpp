/*
 * Shows messages and a progress bar while a job keeps the event loop waiting, and so paints each
 * change of them at once through ShowNow. A wish to cancel is only noted in Canceled; stopping is
 * left to the job. The window refuses to close until AllowClose is set or IsWorking reports that
 * the work is over.
 */
#include "controls/progressor.h"

#include "foundation/dialog_look.h"
#include "foundation/monitors.h"
#include "platform/text.h"

namespace vexlor {

TProgressor::TProgressor(QWidget* mainWindow)
    : QDialog(mainWindow, Qt::Dialog | Qt::WindowStaysOnTopHint), mainWindow_(mainWindow) {
  setObjectName(u"Progressor"_s);
  setWindowTitle(u"工程"_s);
  memo_ = new QPlainTextEdit;
  memo_->setReadOnly(true);
  memo_->setFrameShape(QFrame::NoFrame);
  // Beyond 100 lines the oldest ones are dropped.
  memo_->setMaximumBlockCount(100);
  bar_ = new QProgressBar;
  bar_->setRange(0, 100);
  bar_->setValue(0);
  bar_->setTextVisible(false);
  bar_->setFixedHeight(17);
  positionLabel_ = new QLabel;
  percentLabel_ = new QLabel;

  GaugePanel = new QWidget;
  auto* gauge = new QGridLayout(GaugePanel);
  gauge->setContentsMargins({});
  gauge->setSpacing(2);
  gauge->addWidget(bar_, 0, 0, 1, 2);
  gauge->addWidget(positionLabel_, 1, 0);
  gauge->addWidget(percentLabel_, 1, 1);
  percentLabel_->setAlignment(Qt::AlignRight);
  // Nothing is laid out again while the job runs, and the texts grow.
  for (int column : {0, 1}) gauge->setColumnStretch(column, 1);

  CancelButton = new QPushButton(u"キャンセル"_s);
  CancelButton->setDefault(true);
  CancelButton->setMinimumWidth(123);
  connect(CancelButton, &QPushButton::clicked, this, &TProgressor::reject);

  auto* layout = new QVBoxLayout(this);
  layout->setContentsMargins(12, 12, 12, 9);
  layout->addWidget(memo_, 1);
  layout->addWidget(GaugePanel);
  layout->addWidget(CancelButton, 0, Qt::AlignHCenter);
  SetDialogFont(*this);
  ApplyForceWhiteSpace(*this);
  resize(482, 170);
  UpdateLabels();
}

int TProgressor::GetMax() const {
  return bar_->maximum();
}

int TProgressor::GetPosition() const {
  return bar_->value();
}

void TProgressor::SetMax(int max) {
  max = std::max(max, 0);
  if (max == GetMax()) return;
  // Read before the range changes, because the bar resets itself when its value falls outside.
  // With position 70, a new maximum of 40 gives 40.
  const int position = GetPosition();
  bar_->setRange(0, max);
  bar_->setValue(std::min(position, max));
  UpdateLabels();
}

void TProgressor::SetPosition(int position) {
  position = std::clamp(position, 0, GetMax());
  if (position == GetPosition()) return;
  bar_->setValue(position);
  UpdateLabels();
}

void TProgressor::SetCaption(const std::string& text) {
  memo_->setPlainText(ToUnicode(text));
  ShowNow();
}

void TProgressor::AddCaption(const std::string& text) {
  memo_->appendPlainText(ToUnicode(text));
  ShowNow();
}

// The object must be on the heap and not be used after this call. A dialog still open below it
// would be destroyed along with it, so the deletion then waits until that dialog is gone.
void TProgressor::End() {
  AllowClose = true;
  hide();
  if (const QDialog* const question = findChild<QDialog*>())
    connect(question, &QObject::destroyed, this, &QObject::deleteLater);
  else
    delete this;
}

void TProgressor::UpdateLabels() {
  // A bar that was reset reports one less than its minimum, here -1.
  const int position = std::max(GetPosition(), 0);
  positionLabel_->setText(u"(%1/%2)"_s.arg(position).arg(GetMax()));
  // In 64 bits, as 30000000 * 100 exceeds an int. The percentage is cut off, so 2 of 3 gives 66%;
  // a maximum of 0 is never divided by.
  percentLabel_->setText(GetMax() ? QString::number(std::int64_t{position} * 100 / GetMax()) + u'%' : u"∞%"_s);
  ShowNow();
}

// The job keeps the event loop waiting, perhaps since before the window was on the screen.
void TProgressor::ShowNow() {
  if (!isVisible()) return;
  QElapsedTimer waiting;
  waiting.start();
  // Waits at most 200 ms for the window to appear. Keys and clicks are left for later, so no
  // command starts in the middle of the job.
  while (windowHandle() && !windowHandle()->isExposed() && waiting.elapsed() < 200)
    QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents, 10);
  repaint();
}

void TProgressor::closeEvent(QCloseEvent* event) {
  // Without IsWorking the job counts as running.
  event->setAccepted(AllowClose || (IsWorking && !IsWorking()));
  if (!event->isAccepted() && CancelButton->isEnabled()) Canceled = true;
}

// Also reached by Escape. While the job runs the window stays open, and a disabled button means
// that cancelling isn't allowed now.
void TProgressor::reject() {
  if (IsWorking && !IsWorking()) return hide();
  if (CancelButton->isEnabled()) Canceled = true;
}

void TProgressor::showEvent(QShowEvent* event) {
  QDialog::showEvent(event);
  CenterFormInMonitor(*this, mainWindow_);
}

}  // namespace vexlor
