#include "printing/print_device.h"

#include <QPdfWriter>
#include <QPrinter>
#include <QPrinterInfo>

#include "controls/dialog_buttons.h"
#include "foundation/dialog_look.h"
#include "platform/errors.h"
#include "platform/modules.h"
#include "platform/paths.h"
#include "platform/safe_file.h"
#include "platform/text.h"

namespace vexlor {

namespace {

constexpr int fileDots = 1200;

[[noreturn]] void RaiseRefused() {
  throw Exception(FromUnicode(u"プリンターが印刷を受け付けません。"));
}

bool DrawPages(QPagedPaintDevice& device, TStringsPrinter& pages, const TStringsPrinter::Progress& progress,
               const std::function<void()>& abort) {
  QPainter canvas;
  if (!canvas.begin(&device)) RaiseRefused();
  for (int page = 0; page < pages.PageCount(); ++page) {
    if (!progress(page, pages.PageCount())) {
      abort();
      return false;
    }
    if (page > 0) device.newPage();
    pages.DrawPage(canvas, page);
  }
  return true;
}

// The toolkit hands the pages to the system's printing service, and says nothing when that refuses them.
bool ServiceRefused() {
  const std::unique_ptr<Module> service = Module::Load("libcups.so.2");
  const auto lastError = service ? reinterpret_cast<int (*)()>(service->Find("cupsLastError")) : nullptr;
  constexpr int firstError = 0x0400;
  return lastError && lastError() >= firstError;
}

std::unique_ptr<QPrinter> MakePrinter(const QString& name, const QPageLayout& layout) {
  const QPrinterInfo info = QPrinterInfo::printerInfo(name);
  if (info.isNull()) RaiseRefused();  // the toolkit would take another one
  auto printer = std::make_unique<QPrinter>(info, QPrinter::HighResolution);
  printer->setPageSize(layout.pageSize());
  printer->setPageOrientation(layout.orientation());
  printer->setFullPage(true);
  return printer;
}

// The papers of a printer, else those that are in use.
QList<QPageSize> PaperSizes(const QString& printer) {
  QList<QPageSize> sizes = QPrinterInfo::printerInfo(printer).supportedPageSizes();
  if (!sizes.isEmpty()) return sizes;
  for (const QPageSize::PageSizeId id : {QPageSize::A3, QPageSize::A4, QPageSize::A5, QPageSize::JisB4,
                                         QPageSize::JisB5, QPageSize::Postcard, QPageSize::Letter, QPageSize::Legal})
    sizes << QPageSize(id);
  return sizes;
}

}  // namespace

PrintDevice::PrintDevice() {
  const QPrinterInfo printer = QPrinterInfo::defaultPrinter();
  if (!printer.isNull()) printer_ = printer.printerName();
  const QPageSize size = printer.isNull() ? QPageSize() : printer.defaultPageSize();
  layout_ = QPageLayout(size.isValid() ? size : QPageSize(QPageSize::A4), QPageLayout::Portrait, {});
}

Paper PrintDevice::GetPaper() const {
  if (IsFile()) return {fileDots, layout_.fullRectPixels(fileDots).size(), {}};
  const std::unique_ptr<QPrinter> printer = MakePrinter(printer_, layout_);
  const int dots = printer->resolution();
  QPageLayout layout = printer->pageLayout();
  layout.setUnits(QPageLayout::Point);
  const QMarginsF border = layout.minimumMargins() * (dots / 72.0);
  return {dots, layout.fullRectPixels(dots).size(),
          QMargins(qCeil(border.left()), qCeil(border.top()), qCeil(border.right()), qCeil(border.bottom()))};
}

bool PrintDevice::Print(TStringsPrinter& pages, const QString& title, const TStringsPrinter::Progress& progress) const {
  const std::unique_ptr<QPrinter> printer = MakePrinter(printer_, layout_);
  printer->setDocName(title);
  const bool whole = DrawPages(*printer, pages, progress, [&] { printer->abort(); });
  if (whole && (printer->printerState() == QPrinter::Error || ServiceRefused())) RaiseRefused();
  return whole;
}

bool PrintDevice::Write(TStringsPrinter& pages, const std::string& fileName,
                        const TStringsPrinter::Progress& progress) const {
  // The writer doesn't tell of a full disk.
  QByteArray content;
  QBuffer buffer(&content);
  buffer.open(QIODevice::WriteOnly);
  {
    QPdfWriter writer(&buffer);
    writer.setPageLayout(layout_);
    writer.setResolution(fileDots);
    writer.setTitle(ToUnicode(ExtractFileName(fileName)));
    if (!DrawPages(writer, pages, progress, [] {})) return false;
  }
  WriteFileSafely(fileName, std::string_view(content.constData(), content.size()));
  return true;
}

void PrintDevice::SetUp(QWidget* owner) {
  QDialog dialog(owner);
  dialog.setObjectName(u"PrinterSetupDlg"_qs);
  dialog.setWindowTitle(u"プリンターの設定"_qs);
  auto* printers = new QComboBox;
  auto* sizes = new QComboBox;
  auto* upright = new QRadioButton(u"縦(&V)"_qs);
  auto* across = new QRadioButton(u"横(&L)"_qs);
  for (const QString& name : QPrinterInfo::availablePrinterNames()) printers->addItem(name, name);
  printers->addItem(u"PDF ファイル"_qs, QString());
  printers->setCurrentIndex(std::max(printers->findData(printer_), 0));
  (layout_.orientation() == QPageLayout::Landscape ? across : upright)->setChecked(true);

  const auto offerSizes = [&] {
    const QPageSize chosen = sizes->count() ? sizes->currentData().value<QPageSize>() : layout_.pageSize();
    sizes->clear();
    for (const QPageSize& size : PaperSizes(printers->currentData().toString())) {
      sizes->addItem(size.name(), QVariant::fromValue(size));
      if (size.isEquivalentTo(chosen)) sizes->setCurrentIndex(sizes->count() - 1);
    }
  };
  offerSizes();
  QObject::connect(printers, &QComboBox::currentIndexChanged, &dialog, offerSizes);

  auto* direction = new QHBoxLayout;
  direction->addWidget(upright);
  direction->addWidget(across);
  direction->addStretch();
  auto* rows = new QFormLayout(&dialog);
  rows->addRow(u"プリンター(&N):"_qs, printers);
  rows->addRow(u"用紙サイズ(&Z):"_qs, sizes);
  rows->addRow(u"用紙の向き:"_qs, direction);
  rows->addRow(MakeDialogButtons(dialog));
  SetDialogFont(dialog);
  ApplyForceWhiteSpace(dialog);
  if (dialog.exec() != QDialog::Accepted) return;
  printer_ = printers->currentData().toString();
  layout_ = QPageLayout(sizes->currentData().value<QPageSize>(),
                        across->isChecked() ? QPageLayout::Landscape : QPageLayout::Portrait, {});
}

}  // namespace vexlor
