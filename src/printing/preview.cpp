/*
 * Shows progress while pages are being made, and shows finished pages on the screen before they
 * are printed. The preview window keeps the current page and the mode of scaling; its buttons
 * change one or the other, and the sheet inside a scroll area is then given a new page or a new
 * size. The sheet lets TStringsPrinter draw the page into a picture and reuses that picture until
 * page or size changes. All positions on a page are in the dots of the paper, and only the sheet
 * converts them to pixels.
 */
#include "printing/preview.h"

#include "controls/menu_images.h"
#include "foundation/dialog_look.h"
#include "platform/errors.h"

namespace vexlor {

TFormStringsPrinterProgress::TFormStringsPrinterProgress(QWidget* owner, const QString& caption)
    : QProgressDialog(caption, u"Cancel"_s, 0, 100, owner) {
  setWindowTitle(u"処理中..."_s);
  setWindowModality(Qt::ApplicationModal);
  setMinimumDuration(200);
  // On reaching 100 the dialog would otherwise reset and hide itself, though the caller may have
  // more to do.
  setAutoReset(false);
  setAutoClose(false);
  findChild<QPushButton*>()->setObjectName(u"Button1"_s);
  SetDialogFont(*this);
  setValue(0);
}

// Meant to be called often from within the work: most of the cost is skipped by the time check,
// and the answer still tells whether the user has pressed the button.
bool TFormStringsPrinterProgress::Progress(int position, int maximum) {
  // Redrawn every 50 ms at most: that is enough for the button, and redrawing takes longer than laying out a page.
  if (shown_.isValid() && shown_.elapsed() < 50) return !wasCanceled();
  shown_.start();
  // The product is taken in 64 bits, since a position above some 21 million times 100 doesn't fit
  // into 32. Position 30 of 120 gives 25; with nothing to do the bar is full.
  setValue(maximum > 0 ? static_cast<int>(std::int64_t{position} * 100 / maximum) : 100);
  // Before this window covers the others, nobody may press their buttons.
  QCoreApplication::processEvents(isVisible() ? QEventLoop::AllEvents : QEventLoop::ExcludeUserInputEvents);
  return !wasCanceled();
}

namespace {

enum TPreviewMode { pmHundred, pmWidth, pmHeight };

// The paper with a page on it. Drawn once for each size.
class Sheet : public QWidget {
 public:
  Sheet(TStringsPrinter& pages, QScrollArea& area) : pages_(pages), area_(area) {}

  // Throws the picture away even for the same page. The null picture has no size and the sheet has
  // at least one pixel, so the next paintEvent draws anew.
  void Show(int page) {
    page_ = page;
    picture_ = {};
    update();
  }

 protected:
  void paintEvent(QPaintEvent* event) override {
    // In the pixels of the screen, not in Qt's logical ones: a sheet of 400 x 600 at a ratio of
    // 1.5 gets a picture of 600 x 900, which drawPixmap fits into the sheet again without loss.
    const QSize size = (QSizeF(this->size()) * devicePixelRatioF()).toSize();
    // If drawing throws, picture_ keeps its old size, so that a later paint tries again.
    if (picture_.size() != size) Guard([&] { picture_ = Draw(size); });
    QPainter(this).drawPixmap(rect(), picture_);
  }
  void mousePressEvent(QMouseEvent* event) override { pressed_ = event->pos(); }
  void mouseMoveEvent(QMouseEvent* event) override {
    if (!event->buttons().testFlag(Qt::LeftButton)) return;
    // Both points are measured on the sheet, which moves along with the pointer, so pressed_ needs
    // no update. Pressed at 100 and dragged to 130, the bar goes back by 30 and the pointer is
    // over 100 again.
    const QPoint moved = event->pos() - pressed_;
    area_.horizontalScrollBar()->setValue(area_.horizontalScrollBar()->value() - moved.x());
    area_.verticalScrollBar()->setValue(area_.verticalScrollBar()->value() - moved.y());
  }

 private:
  QPixmap Draw(QSize size) {
    QPixmap picture(size);
    picture.fill(Qt::white);
    QPainter canvas(&picture);
    canvas.setRenderHint(QPainter::SmoothPixmapTransform);
    const QSize paper = pages_.GetPaper().size;
    // From the dots of the paper to those of the picture: paper 5000 dots wide in a picture of
    // 1000 gives a scale of 0.2, and DrawPage works as it does for the printer.
    canvas.scale(static_cast<double>(size.width()) / paper.width(),
                 static_cast<double>(size.height()) / paper.height());
    pages_.DrawPage(canvas, page_);
    return picture;
  }

  TStringsPrinter& pages_;
  QScrollArea& area_;
  QPixmap picture_;
  int page_ = 0;
  QPoint pressed_;
};

class SheetArea : public QScrollArea {
 protected:
  void wheelEvent(QWheelEvent* event) override { event->ignore(); }  // the window takes it
};

class TFormStringsPrinterPreview : public QDialog {
 public:
  // The order matters: SetMetaFileIndex uses the label, the four buttons and the sheet, and the
  // window's width is taken from the sheet after SetPreviewMode has sized it.
  TFormStringsPrinterPreview(TStringsPrinter& pages, QWidget* owner) : QDialog(owner), pages_(pages) {
    setObjectName(u"FormStringsPrinterPreview"_s);
    setWindowTitle(u"Preview"_s);
    setWindowFlag(Qt::WindowMaximizeButtonHint);
    area_ = new SheetArea;
    sheet_ = new Sheet(pages, *area_);
    sheet_->setObjectName(u"Image1"_s);
    area_->setWidget(sheet_);
    area_->setAlignment(Qt::AlignCenter);
    area_->setBackgroundRole(QPalette::Dark);

    auto* tools = new QHBoxLayout;
    label_ = new QLabel;
    label_->setMinimumWidth(label_->fontMetrics().horizontalAdvance(u"1234 / 1234 "_s));
    tools->addWidget(label_);
    int count = 0;
    const auto place = [&](QAbstractButton* button) {
      button->setObjectName(u"SpeedButton%1"_s.arg(++count));
      tools->addWidget(button);
    };
    const auto add = [&](const QString& name, int key, auto page) {
      auto* button = new QToolButton;
      button->setIcon(ProgramIcon(name));
      button->setAutoRaise(true);
      button->setShortcut(key);
      // `page` is a function and is called at each click, so that "back" and "forward" start from
      // the page shown then. SetMetaFileIndex limits the result.
      connect(button, &QToolButton::clicked, this, [=, this] { SetMetaFileIndex(page()); });
      place(button);
      return button;
    };
    first_ = add(u"first-page"_s, Qt::Key_Home, [] { return 0; });
    previous_ = add(u"back"_s, Qt::Key_PageUp, [this] { return page_ - 1; });
    next_ = add(u"forward"_s, Qt::Key_PageDown, [this] { return page_ + 1; });
    last_ = add(u"last-page"_s, Qt::Key_End, [this] { return pages_.PageCount() - 1; });
    const auto addText = [&](const QString& text, auto press) {
      auto* button = new QPushButton(text);
      button->setAutoDefault(false);
      button->setFocusPolicy(Qt::TabFocus);  // after a click the keys still move the page
      connect(button, &QPushButton::clicked, this, press);
      place(button);
    };
    addText(u"高さに合わせる"_s, [this] { SetPreviewMode(pmHeight); });
    addText(u"幅に合わせる"_s, [this] { SetPreviewMode(pmWidth); });
    addText(u"100%"_s, [this] { SetPreviewMode(pmHundred); });
    addText(u"閉じる"_s, [this] { close(); });
    tools->addStretch();

    auto* rows = new QVBoxLayout(this);
    rows->setContentsMargins(4, 4, 4, 4);
    rows->addLayout(tools);
    rows->addWidget(area_, 1);
    SetDialogFont(*this);
    SetMetaFileIndex(0);
    SetPreviewMode(pmHundred);
    const QRect screen = this->screen()->availableGeometry();
    resize(std::min(screen.width(), sheet_->width() + style()->pixelMetric(QStyle::PM_ScrollBarExtent) + 16),
           screen.height() / 6 * 5);
    area_->setFocus();
  }

 protected:
  void resizeEvent(QResizeEvent* event) override {
    QDialog::resizeEvent(event);
    // At 100% the sheet's size doesn't depend on the window; in the other two modes it follows.
    if (mode_ != pmHundred) SetPreviewMode(mode_);
  }
  // A notch moves the page by its own measure, wherever the pointer is.
  void wheelEvent(QWheelEvent* event) override {
    QScrollBar* bar = area_->verticalScrollBar();
    bar->setValue(bar->value() - event->angleDelta().y());
  }

 private:
  // Each change of page passes through here, which keeps label, buttons and sheet in step. There
  // must be at least one page, since std::clamp needs an upper bound that isn't below the lower
  // one.
  void SetMetaFileIndex(int page) {
    const int count = pages_.PageCount();
    page_ = std::clamp(page, 0, count - 1);
    label_->setText(u"%1 / %2"_s.arg(page_ + 1, 3).arg(count, 3));
    first_->setEnabled(page_ > 0);
    previous_->setEnabled(page_ > 0);
    next_->setEnabled(page_ < count - 1);
    last_->setEnabled(page_ < count - 1);
    sheet_->Show(page_);
    area_->verticalScrollBar()->setValue(0);
  }

  void SetPreviewMode(TPreviewMode mode) {
    mode_ = mode;
    const Paper& paper = pages_.GetPaper();
    // The width of a scroll bar is left free on both sides, so that a bar needed in one direction
    // doesn't take room from the other and call up a second bar.
    const QSize room = area_->maximumViewportSize() - QSize(1, 1) * style()->pixelMetric(QStyle::PM_ScrollBarExtent);
    // The true size on the screen: at 96 dots per inch against 600 on the paper the scale is 0.16,
    // and a sheet 5000 dots wide becomes 800.
    double scale = static_cast<double>(logicalDpiX()) / paper.dotsPerInch;
    if (mode == pmWidth) scale = static_cast<double>(room.width()) / paper.size.width();
    if (mode == pmHeight) scale = static_cast<double>(room.height()) / paper.size.height();
    // Never empty, however small the window: Draw needs a picture that can be painted on.
    sheet_->resize((QSizeF(paper.size) * scale).toSize().expandedTo({1, 1}));
    const bool scrolls = sheet_->width() > room.width() || sheet_->height() > room.height();
    sheet_->setCursor(scrolls ? Qt::OpenHandCursor : Qt::ArrowCursor);
  }

  TStringsPrinter& pages_;
  QScrollArea* area_;
  Sheet* sheet_;
  QLabel* label_;
  QToolButton* first_;
  QToolButton* previous_;
  QToolButton* next_;
  QToolButton* last_;
  int page_ = 0;
  TPreviewMode mode_ = pmHundred;
};

}  // namespace

// Returns when the window is closed; `pages` is only referred to and must last until then.
void PreviewPages(TStringsPrinter& pages, QWidget* owner) {
  TFormStringsPrinterPreview(pages, owner).exec();
}

}  // namespace vexlor
