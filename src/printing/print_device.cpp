/*
 * Remembers where pages go and brings them there. Both ways out first draw all pages into a PDF in
 * memory; Print then hands it to the printing service through a temporary file, and Write stores
 * it under a name. The printing service is loaded at run time and asked with a time limit before
 * the toolkit's own printer functions are used where they could wait for it. An empty printer name
 * means a PDF file throughout, in the dialog and in the stored settings as well. Pages have to be
 * laid out for the result of GetPaper, as their coordinates are its dots.
 */
#include "printing/print_device.h"

#include <QPdfWriter>
#include <QPrinter>
#include <QPrinterInfo>

#include "controls/dialog_buttons.h"
#include "foundation/dialog_look.h"
#include "foundation/remembered.h"
#include "platform/errors.h"
#include "platform/modules.h"
#include "platform/paths.h"
#include "platform/registry.h"
#include "platform/safe_file.h"
#include "platform/text.h"
#include "platform/threads.h"

namespace vexlor {

namespace {

// Dots per inch of the paper when the pages go to a file, where no printer sets a resolution.
constexpr int fileDots = 1200;
constexpr char section[] = "Printer";  // what the user has chosen

[[noreturn]] void RaiseRefused() {
  throw Exception(FromUnicode(u"プリンターが印刷を受け付けません。"));
}

// A function of the system's printing service. That stays loaded: threads that have used it need it when they end.
template <class Function>
Function* FindInService(const char* name) {
  // Loaded at the first call and then kept for good, as release() gives up the owner that would
  // unload it. A failure is kept too, and each later search then gives null.
  static const Module* const service = Module::Load("libcups.so.2").release();
  return service ? reinterpret_cast<Function*>(service->Find(name)) : nullptr;
}

// Whether the service answers. The toolkit would wait for it without a limit.
bool ServiceAnswers() {
  const auto get = FindInService<int(void**)>("cupsGetDests");
  const auto free = FindInService<void(int, void*)>("cupsFreeDests");
  if (!get || !free) return false;
  // Shared with the thread, which may still be waiting for the service after this function has
  // given up. Its own copy keeps the event alive until then.
  const auto answered = std::make_shared<event_object>();
  std::thread([=] {
    void* printers = nullptr;
    const int count = get(&printers);
    free(count, printers);
    // Set only after the list has been freed, so the thread has nothing left to do in the
    // service's library once the caller goes on.
    answered->Set();
  }).detach();
  return answered->Wait(3000);
}

// All pages as a PDF file's content; empty when the work was ended.
QByteArray DrawPages(TStringsPrinter& pages, const QPageLayout& layout, const QString& title,
                     const TStringsPrinter::Progress& progress) {
  QByteArray content;
  QBuffer buffer(&content);
  buffer.open(QIODevice::WriteOnly);
  QPdfWriter writer(&buffer);
  writer.setPageLayout(layout);
  // Makes one unit of the canvas one dot of the paper for which the pages were laid out. Any other
  // value would draw them too large or too small.
  writer.setResolution(pages.GetPaper().dotsPerInch);
  writer.setTitle(title);
  QPainter canvas(&writer);
  for (int page = 0; page < pages.PageCount(); ++page) {
    // Asked before each page, so a cancelled job costs one more page at most. What has been drawn
    // is dropped, and the empty content tells the callers so.
    if (!progress(page, pages.PageCount())) return {};
    // The writer opens its first page by itself; a call for page 0 would leave an empty sheet in
    // front.
    if (page > 0) writer.newPage();
    pages.DrawPage(canvas, page);
  }
  // The end of the PDF is written only here, so `content` isn't complete before.
  canvas.end();
  return content;
}

// The toolkit's printer sends the pages drawn so far even when the user has ended the work, and says nothing when the
// system's printing service refuses them.
void Send(const QByteArray& content, const QString& printer, const QPageLayout& layout, const QString& title) {
  // Passed to a C function as an array, so the order and the types of the two members must stay as
  // they are.
  struct Option {  // as the service has it
    const char *name, *value;
  };
  const auto print =
      FindInService<int(const char* printer, const char* file, const char* title, int count, const Option* options)>(
          "cupsPrintFile");
  QTemporaryFile file;
  // The service opens the file by its name, so everything must have left the buffer. The file is
  // deleted when this function ends, after the call has handed its content over.
  if (!print || !file.open() || file.write(content) != content.size() || !file.flush()) RaiseRefused();
  if (!ServiceAnswers()) RaiseRefused();  // drawing many pages takes its time
  const QPrinter::DuplexMode duplex = QPrinterInfo::printerInfo(printer).defaultDuplexMode();
  // Where the printer decides by itself, the direction of the paper settles it: landscape turns
  // over the short edge, portrait over the long one.
  const bool shortEdge = duplex == QPrinter::DuplexShortSide ||
                         (duplex == QPrinter::DuplexAuto && layout.orientation() == QPageLayout::Landscape);
  const QByteArray size = layout.pageSize().key().toUtf8();
  const Option options[] = {{"media", size.constData()},
                            {"sides", duplex == QPrinter::DuplexNone ? "one-sided"
                                      : shortEdge                    ? "two-sided-short-edge"
                                                                     : "two-sided-long-edge"}};
  // "Office/draft" gives "Office".
  const QByteArray name = printer.section(u'/', 0, 0).toUtf8();  // the rest names a choice of options
  const int job = print(name.constData(), QFile::encodeName(file.fileName()).constData(), title.toUtf8().constData(),
                        std::size(options), options);
  // The service numbers its jobs from 1 and returns 0 for a failure.
  if (job == 0) RaiseRefused();
}

std::unique_ptr<QPrinter> MakePrinter(const QString& name, const QPageLayout& layout) {
  if (!ServiceAnswers()) RaiseRefused();
  const QPrinterInfo info = QPrinterInfo::printerInfo(name);
  if (info.isNull()) RaiseRefused();  // the toolkit would take another one
  auto printer = std::make_unique<QPrinter>(info, QPrinter::HighResolution);
  printer->setPageSize(layout.pageSize());
  printer->setPageOrientation(layout.orientation());
  // Positions count from the corner of the paper and not from that of the printable area, as in
  // the PDF. The border is reported separately by GetPaper.
  printer->setFullPage(true);
  return printer;
}

// The papers of a printer, else those that are in use.
QList<QPageSize> PaperSizes(const QString& printer) {
  // No printer has the empty name of a file, so a file gets the fixed list below.
  QList<QPageSize> sizes = QPrinterInfo::printerInfo(printer).supportedPageSizes();
  if (!sizes.isEmpty()) return sizes;
  for (const QPageSize::PageSizeId id : {QPageSize::A3, QPageSize::A4, QPageSize::A5, QPageSize::JisB4,
                                         QPageSize::JisB5, QPageSize::Postcard, QPageSize::Letter, QPageSize::Legal})
    sizes << QPageSize(id);
  return sizes;
}

QPageLayout::Orientation DirectionOf(bool landscape) {
  return landscape ? QPageLayout::Landscape : QPageLayout::Portrait;
}

}  // namespace

// Takes up the choice of an earlier session as far as it still holds. When the service doesn't
// answer, printer_ stays empty and pages go to a file, but the stored name is left alone.
PrintDevice::PrintDevice() {
  const RegistryIniFile chosen(RememberedKey());
  const QString name = ToUnicode(chosen.ReadString(section, "Name", ""));
  QPrinterInfo printer;
  if (ServiceAnswers()) {
    printer = QPrinterInfo::printerInfo(name);
    // An empty name that is stored means that the user chose a file; no stored name means that
    // nothing was chosen yet. Only the latter, or a printer that is gone, leads to the default
    // printer.
    const bool toFile = name.isEmpty() && chosen.ValueExists(section, "Name");
    if (printer.isNull() && !toFile) printer = QPrinterInfo::defaultPrinter();
  }
  if (!printer.isNull()) printer_ = printer.printerName();
  QPageSize size = printer.isNull() ? QPageSize() : printer.defaultPageSize();
  if (!size.isValid()) size = QPageSize(QPageSize::A4);
  const QString paper = ToUnicode(chosen.ReadString(section, "Paper", ""));
  // A stored paper counts only if this printer offers it; otherwise its default size stays, or A4
  // without one.
  for (const QPageSize& offered : PaperSizes(printer_))
    if (offered.key() == paper) size = offered;
  layout_ = QPageLayout(size, DirectionOf(chosen.ReadBool(section, "Landscape", false)), {});
}

Paper PrintDevice::GetPaper() const {
  if (IsFile()) return {fileDots, layout_.fullRectPixels(fileDots).size(), {}};
  const std::unique_ptr<QPrinter> printer = MakePrinter(printer_, layout_);
  const int dots = printer->resolution();
  QPageLayout layout = printer->pageLayout();
  layout.setUnits(QPageLayout::Point);
  // A point is 1/72 inch: a margin of 18 points at 600 dots per inch is 18 * 600 / 72 = 150 dots.
  // The result is rounded up below, so that the border never reaches into the part the printer
  // can't print.
  const QMarginsF border = layout.minimumMargins() * (dots / 72.0);
  return {dots, layout.fullRectPixels(dots).size(),
          QMargins(qCeil(border.left()), qCeil(border.top()), qCeil(border.right()), qCeil(border.bottom()))};
}

// Nothing is sent before all pages are drawn, so a cancelled job leaves no half document at the
// printer. Suits a chosen printer only, as Send needs its name.
bool PrintDevice::Print(TStringsPrinter& pages, const QString& title, const TStringsPrinter::Progress& progress) const {
  const QByteArray content = DrawPages(pages, layout_, title, progress);
  if (!content.isEmpty()) Send(content, printer_, layout_, title);
  return !content.isEmpty();
}

bool PrintDevice::Write(TStringsPrinter& pages, const std::string& fileName,
                        const TStringsPrinter::Progress& progress) const {
  // The writer doesn't tell of a full disk.
  const QByteArray content = DrawPages(pages, layout_, ToUnicode(ExtractFileName(fileName)), progress);
  if (!content.isEmpty()) WriteFileSafely(fileName, std::string_view(content.constData(), content.size()));
  return !content.isEmpty();
}

// Works on the dialog's own fields and takes them over only after it was accepted; cancelling
// changes neither this object nor the stored settings.
void PrintDevice::SetUp(QWidget* owner) {
  QDialog dialog(owner);
  dialog.setObjectName(u"PrinterSetupDlg"_s);
  dialog.setWindowTitle(u"プリンターの設定"_s);
  auto* printers = new QComboBox;
  auto* sizes = new QComboBox;
  auto* upright = new QRadioButton(u"縦(&V)"_s);
  auto* across = new QRadioButton(u"横(&L)"_s);
  if (ServiceAnswers())
    for (const QString& name : QPrinterInfo::availablePrinterNames()) printers->addItem(name, name);
  printers->addItem(u"PDF ファイル"_s, QString());
  // findData gives -1 for a printer that isn't listed, and the first entry is then taken.
  printers->setCurrentIndex(std::max(printers->findData(printer_), 0));
  (layout_.orientation() == QPageLayout::Landscape ? across : upright)->setChecked(true);

  const auto offerSizes = [&] {
    // Must be read before clear(). The first time the list is empty and the size comes from
    // layout_; later the size chosen in the dialog is carried over to the next printer. If that
    // one has no equivalent, its first size is selected.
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
  rows->addRow(u"プリンター(&N):"_s, printers);
  rows->addRow(u"用紙サイズ(&Z):"_s, sizes);
  rows->addRow(u"用紙の向き:"_s, direction);
  rows->addRow(MakeDialogButtons(dialog));
  SetDialogFont(dialog);
  ApplyForceWhiteSpace(dialog);
  if (dialog.exec() != QDialog::Accepted) return;
  printer_ = printers->currentData().toString();
  layout_ = QPageLayout(sizes->currentData().value<QPageSize>(), DirectionOf(across->isChecked()), {});
  StoreRemembered([&] {
    RegistryIniFile chosen(RememberedKey());
    // Away from all printers there is nothing to choose.
    if (printers->count() > 1) chosen.WriteString(section, "Name", FromUnicode(printer_));
    chosen.WriteString(section, "Paper", FromUnicode(layout_.pageSize().key()));
    chosen.WriteBool(section, "Landscape", layout_.orientation() == QPageLayout::Landscape);
  });
}

}  // namespace vexlor
