/*
 * Prints the current document or shows a preview of it. MenuFilePrint takes one copy of the text
 * with its look and passes the setup dialog functions that work on it. Print and Preview both let
 * Compose lay that text out, anew for each call, so changed options or paper take effect. Compose
 * and Print rely on device_, which MenuFilePrint has made before the dialog opens.
 */
#include "printing/printing.h"

#include "controls/file_dialog.h"
#include "documents/data_module.h"
#include "documents/document.h"
#include "documents/document_window.h"
#include "documents/host.h"
#include "documents/vx_fountain.h"
#include "editor/editor.h"
#include "editor/editor_options.h"
#include "editor/screen_strings.h"
#include "editor/settings_objects.h"
#include "foundation/messages.h"
#include "platform/paths.h"
#include "platform/text.h"
#include "printing/preview.h"
#include "printing/print_device.h"
#include "printing/print_setup_dialog.h"
#include "settings/wallpaper.h"
#include "workbench/colour_table.h"
#include "workbench/commands.h"
#include "workbench/panels.h"
#include "workbench/settings.h"
#include "workbench/status_line.h"
#include "workbench/workbench.h"

namespace vexlor {

Printing::Printing(Workbench& workbench) : workbench_(workbench) {
  workbench.commands.BindWhen(
      "FilePrint1", [this] { return MenuFilePrint(); },
      [this] { return workbench_.documents.CurrentDocument() != nullptr; });
}

// Defined here because the header only declares PrintDevice, and unique_ptr needs the whole type
// to delete it.
Printing::~Printing() = default;

bool Printing::MenuFilePrint() {
  TMDIChildWrapper* const document = workbench_.documents.CurrentDocument();
  if (!document || !document->Window()) return false;
  const PrintedText text = TextOf(*document);
  if (!device_) device_ = std::make_unique<PrintDevice>();
  // These capture the local text by reference, which holds because ShowPrintSetup returns only
  // after its window has closed.
  const PrintActions actions{
      .Print = [&](const PrintOptions& options, QWidget* owner) { return Print(options, text, owner); },
      .Preview = [&](const PrintOptions& options, QWidget* owner) { Preview(options, text, owner); },
      .SetUpPrinter = [&](QWidget* owner) { device_->SetUp(owner); },
      .ChooseColour = [&](TColor& colour, bool other,
                          QWidget* owner) { return workbench_.dataModule.ExecuteColorDialog(colour, other, owner); }};
  return ShowPrintSetup(text.fileName, actions, &workbench_.panels.Window());
}

PrintedText Printing::TextOf(TMDIChildWrapper& document) const {
  const TEditor& editor = *document.Window()->ActiveEditor();
  PrintedText text{.fileName = GetDocumentFileName(document),
                   .rows = editor.ScreenStrings().Snapshot(),
                   .tabWidth = editor.Caret().TabSpaceCount,
                   .fountain = editor.GetActiveFountain(),
                   .plain = {.Color = editor.Font().Color, .Style = editor.Font().Style},
                   .page = editor.Color()};
  // Colours that the user has chosen are printed as they are. The desktop's, which may be dark, are not meant for
  // paper.
  const auto chosen = [](const Setting<TColor>& colour) { return colour.Stored() && colour >= 0; };
  const ColourOptions colours(workbench_.settings.Environment());
  if (chosen(colours.Back)) return text;
  // Asked before the page turns white, as it decides whether the text's colours need changing too:
  // on a light screen they are left as they are.
  const bool onDark = ToQColor(text.page).lightness() < 128;
  text.page = clWhite;
  if (!onDark) return text;
  // Light text would vanish on white. A chosen grey of lightness 211 turns black, while a chosen
  // blue of 127 is below the limit and stays.
  if (!chosen(colours.Front) || ToQColor(text.plain.Color).lightness() > 160) text.plain.Color = clBlack;
  const auto* kind = dynamic_cast<const TVXFountain*>(text.fountain.get());
  if (!kind) return text;
  const TORVConfigElement& stored = workbench_.settings.Section("Colors");
  for (const auto& [name, colour] : kind->NamedColors) {
    if (stored.GetValueByName(name + ".Front")) continue;
    const TColor usual = NamedColourElement(name, false).usual.Front;
    // A name without a usual colour takes the plain one, so that has to be settled before this
    // loop.
    text.colours[colour] = usual == clNone ? text.plain.Color : usual;
  }
  return text;
}

// Null when the user has ended the work, or no page is in the range.
std::unique_ptr<TStringsPrinter> Printing::Compose(const PrintOptions& options, const PrintedText& text, QWidget* owner,
                                                   std::u16string_view noPages) {
  // Throws when the range holds no line or the margins leave no room for text.
  auto pages = std::make_unique<TStringsPrinter>(text, options, device_->GetPaper());
  if (options.Option.ColorPrint && options.Option.Background) {
    const int dots = pages->GetPaper().dotsPerInch;
    pages->OnBackDraw = [this, dots](QPainter& canvas, const QRect& page) { DrawWallpaper(canvas, page, dots); };
  }
  TFormStringsPrinterProgress progress(owner, u"プレビューを作成中"_s);
  if (!pages->Compose([&](int position, int maximum) { return progress.Progress(position, maximum); })) return nullptr;
  // Lines can be there and still no page: pages 5 to 8 of a text with three, or the even pages of
  // a text with one.
  if (pages->PageCount() > 0) return pages;
  progress.reset();  // hidden alone, it would still come up over the message
  ShowMessageBox(FromUnicode(noPages), FromUnicode(u"印刷"), MB_OK | MB_ICONERROR);
  return nullptr;
}

void Printing::Preview(const PrintOptions& options, const PrintedText& text, QWidget* owner) {
  if (const auto pages = Compose(options, text, owner, u"プレビューするページ範囲が許容範囲を超えています。"))
    PreviewPages(*pages, owner);
}

bool Printing::Print(const PrintOptions& options, const PrintedText& text, QWidget* owner) {
  const auto pages = Compose(options, text, owner, u"印刷するページ範囲が許容範囲を超えています。");
  if (!pages) return false;
  std::string file;
  if (device_->IsFile()) {
    file = SaveFileDialogBox(FromUnicode(u"PDF ファイルに印刷"), FromUnicode(u"PDF ファイル (*.pdf)|*.pdf"),
                             text.fileName + ".pdf", ".pdf", owner);
    // False keeps the setup dialog open. From here on an empty name means paper and a filled one a
    // file.
    if (file.empty()) return false;
  }
  TFormStringsPrinterProgress window(owner, u"印刷中"_s);
  const auto progress = [&](int position, int maximum) { return window.Progress(position, maximum); };
  const QString title = ToUnicode(ExtractFileName(text.fileName));
  if (!(file.empty() ? device_->Print(*pages, title, progress) : device_->Write(*pages, file, progress))) return false;
  workbench_.status.ShowStatus(FromUnicode(u"印刷しました - ") + (file.empty() ? text.fileName : file));
  return true;
}

void Printing::DrawWallpaper(QPainter& canvas, const QRect& page, int dotsPerInch) const {
  if (!workbench_.documents.backgroundTile) return;
  // Halved until both sides are at most 2048, which limits the picture and keeps its proportions:
  // 4960 x 7016 becomes 1240 x 1754.
  QSize size = page.size();
  while (size.width() > 2048 || size.height() > 2048) size /= 2;
  const QPixmap tile = workbench_.documents.backgroundTile(size);
  if (tile.isNull()) return;
  const WallpaperOptions options(workbench_.settings.Environment());
  canvas.save();
  if (options.BackgroundHold && options.BackgroundCentering) {
    canvas.drawPixmap(page, tile);
  } else {
    // As large as on the screen.
    canvas.setClipRect(page);
    canvas.translate(page.topLeft());
    // Scales screen pixels to dots: at 600 dots per inch a tile of 96 pixels covers 600 dots. The
    // rectangle below is divided by the same factor, so a page 4800 dots wide is 768 units.
    canvas.scale(dotsPerInch / 96.0, dotsPerInch / 96.0);
    canvas.drawTiledPixmap(QRectF(0, 0, page.width() * 96.0 / dotsPerInch, page.height() * 96.0 / dotsPerInch), tile);
  }
  // Clip and scale must not reach what is drawn on this canvas afterwards.
  canvas.restore();
}

}  // namespace vexlor
