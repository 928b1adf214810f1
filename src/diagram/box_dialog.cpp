/*
 * Shows a dialog with three pages for one or more boxes and implements the page for ID, caption
 * and looks. The fields start with the values of the first box, and a MixedField around each tells
 * whether the boxes differ there and whether the field is to be kept. After OK, EditBoxes lets the
 * pages check their input in order, and only when all agree does every page store into every box.
 * The ID is the exception: Check writes it, to the first box alone. A failed round opens the
 * dialog again.
 */
#include "diagram/box_dialog.h"

#include "controls/dialog_buttons.h"
#include "controls/font_button.h"
#include "controls/number_field.h"
#include "diagram/mixed_field.h"
#include "diagram/sheets.h"
#include "foundation/dialog_look.h"
#include "foundation/messages.h"
#include "foundation/text_helpers.h"
#include "platform/errors.h"
#include "platform/text.h"
#include "workbench/workbench.h"

namespace vexlor {

namespace {

// Listed row by row, so index i stands in row i / 3 and column i % 3 of the button grid.
constexpr QStringView Alignments[] = {u"左上", u"上", u"右上", u"左", u"中央", u"右", u"左下", u"下", u"右下"};

// ID, caption, colours, font, size, alignment and frame.
class LooksPage : public BoxPage {
 public:
  // Needs at least one box, since the first one supplies the values shown and the options.
  LooksPage(const Boxes& boxes, Workbench& workbench)
      : first_(*boxes[0]), options_(first_.Owner().Sheet().Owner().Options()) {
    auto* rows = new QFormLayout(this);
    // Wraps a field and adds it to the form. The getter is what Differ compares the boxes by; the
    // MixedField returned is what Store asks through IsKept.
    const auto add = [&](const QString& caption, QWidget* field, auto get, const char16_t* cover = u"※ 変更しない ※") {
      auto* mixed = new MixedField(field, Differ(boxes, get), QString::fromUtf16(cover));
      // Every other field keeps its height, so that spare room goes to the caption.
      if (field != caption_) mixed->setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
      rows->addRow(caption, mixed);
      if (auto* label = qobject_cast<QLabel*>(rows->labelForField(mixed)))
        label->setBuddy(field->focusProxy() ? field->focusProxy() : field);
      return mixed;
    };
    QStringList ids;
    for (const TChartObject* box : boxes) ids += ToUnicode(box->GetUuid());
    id_->setText(ids.join(u", "_s));
    id_->setObjectName(u"ChartIDEd"_s);
    // Several IDs can only be read. The field then never counts as modified, and Check passes at
    // once.
    id_->setReadOnly(boxes.size() > 1);
    id_->setFrame(boxes.size() == 1);
    id_->setCursorPosition(0);
    rows->addRow(u"チャート&ID:"_s, id_);

    caption_->setObjectName(u"CaptionMemo"_s);
    caption_->setPlainText(ToUnicode(first_.GetCaption()));
    caption_->setLineWrapMode(QPlainTextEdit::NoWrap);
    caption_->setTabChangesFocus(true);
    caption_->setMinimumHeight(caption_->fontMetrics().lineSpacing() * 4);
    captions_ = add(u"名前(&C):"_s, caption_, std::mem_fn(&TChartObject::GetCaption));

    colour_ = new OwnColourField(workbench.dataModule, first_.GetColor(), options_.DefaultObjectColor);
    colour_->setSizePolicy(QSizePolicy::Maximum, QSizePolicy::Fixed);
    transparent_->setText(u"透過モード"_s);
    transparent_->setCheckable(true);
    transparent_->setChecked(first_.GetTransparent());
    auto* colours = new QWidget;
    auto* colourRow = new QHBoxLayout(colours);
    colourRow->setContentsMargins({});
    colourRow->addWidget(colour_);
    colourRow->addWidget(transparent_);
    colourRow->addStretch();
    // Colour and transparency share one wrapper, so they are compared, kept and stored as a pair.
    colours_ = add(u"背景色:"_s, colours,
                   [](const TChartObject& box) { return std::pair(box.GetColor(), box.GetTransparent()); });
    fore_ = new OwnColourField(workbench.dataModule, first_.GetForeColor(), options_.DefaultObjectFontColor);
    fores_ = add(u"前景色:"_s, fore_, std::mem_fn(&TChartObject::GetForeColor));

    font_->WithStyles = true;
    font_->Sample = u"Aaあぁアァ亜字"_s;
    font_->SetFont(first_.GetFont(), first_.HasOriginalFont());
    // Picking a font releases the default button. Its toggled handler acts only on being pressed,
    // so the chosen font is not overwritten.
    font_->OnChange = [this] { usualFont_->setChecked(false); };
    usualFont_->setText(u"規定値"_s);
    usualFont_->setCheckable(true);
    usualFont_->setChecked(!first_.HasOriginalFont());
    // It looks like the box.
    colour_->OnChange = fore_->OnChange = [this] { ColourSample(*font_, colour_->Shown(), fore_->Shown()); };
    // Both colour fields exist by now, which the shared handler needs; this call paints the first
    // sample.
    fore_->OnChange();
    auto* fonts = new QWidget;
    auto* fontRow = new QHBoxLayout(fonts);
    fontRow->setContentsMargins({});
    fontRow->addWidget(font_, 1);
    fontRow->addWidget(usualFont_);
    fonts_ = add(u"フォント:"_s, fonts,
                 [](const TChartObject& box) { return std::pair(box.HasOriginalFont(), box.GetFont()); });
    connect(usualFont_, &QToolButton::toggled, this, [this](bool usual) {
      if (usual) font_->SetFont(options_.DefaultObjectFont(), false);
    });

    auto* sizes = new QWidget;
    auto* sizeRow = new QHBoxLayout(sizes);
    sizeRow->setContentsMargins({});
    for (QWidget* widget :
         std::initializer_list<QWidget*>{width_, new QLabel(u"x"_s), height_, new QLabel(u"(マージン)±"_s), margin_})
      sizeRow->addWidget(widget);
    sizeRow->addStretch();
    // Must come before add, which reads the focus proxy to lead the label's shortcut to the width.
    sizes->setFocusProxy(width_);
    width_->SetValue(first_.GetWidth());
    height_->SetValue(first_.GetHeight());
    margin_->SetValue(first_.GetMargin());
    sizes_ = add(u"サイズ(&S):"_s, sizes,
                 [](const TChartObject& box) { return std::tuple(box.GetWidth(), box.GetHeight(), box.GetMargin()); });

    // Packs both directions into one number that is also the button's ID: right in the middle row
    // is 1 * 4 + 2 = 6. With three columns, 3 and 7 don't occur among the buttons.
    const auto alignmentOf = [](const TChartObject& box) {
      return box.GetVerticalAlignment() * 4 + box.GetHorizonAlignment();
    };
    auto* alignments = new QWidget;
    auto* grid = new QGridLayout(alignments);
    grid->setContentsMargins({});
    grid->setSpacing(1);
    grid->setColumnStretch(3, 1);
    for (int i = 0; i < 9; ++i) {
      auto* button = new QToolButton;
      button->setText(Alignments[i].toString());
      button->setCheckable(true);
      button->setFixedWidth(48);
      alignment_->addButton(button, i / 3 * 4 + i % 3);
      grid->addWidget(button, i / 3, i % 3);
    }
    // A stored alignment without a button leaves none checked, and Store then doesn't touch it.
    if (QAbstractButton* button = alignment_->button(alignmentOf(first_))) button->setChecked(true);
    alignments_ = add(u"文字配置:"_s, alignments, alignmentOf);

    edge_->setObjectName(u"EdgeComboBox"_s);
    // The index itself is the stored edge value, so the order of these items must stay.
    edge_->addItems({u"ラウンド"_s, u"スクウェア"_s});
    edge_->setCurrentIndex(first_.GetEdge());
    edges_ = add(u"エッジ(&E):"_s, edge_, std::mem_fn(&TChartObject::GetEdge), u"(変更しない)");
    setFocusProxy(captions_->currentWidget());
  }

  // Reads the field as it stands now, even before Check has accepted it. Parts that are no GUID
  // are dropped, the others normalised.
  std::vector<std::string> Ids() const {
    std::vector<std::string> ids;
    for (const QString& text : id_->text().split(u','))
      if (const std::string id = FromUnicode(text.trimmed()); ReadGuidText(id, 1)) ids.push_back(ToChartId(id));
    return ids;
  }

  bool Check() override {
    // An ID that the user hasn't touched is neither tested nor written.
    if (!id_->isModified()) return true;
    const std::string text = FromUnicode(id_->text()), id = ToChartId(text);
    const auto refuse = [&](QStringView reason, QStringView caption) {
      ShowMessageBox(FromUnicode(u"チャートID \"") + text + FromUnicode(reason), FromUnicode(caption), MB_ICONERROR,
                     MB_TOPMOST);
      return false;
    };
    if (!ReadGuidText(text, 1))
      return refuse(u"\" は、正しいユニバーサルユニークID文字形式(GUID)ではありません。", u"チャートIDの記述ミス");
    // Finding the box itself is no clash, as when only the case of the letters was changed.
    const TChartObject* known = first_.Owner().Find(id);
    if (known && known != &first_)
      return refuse(u"\" は、他のオブジェクトのチャートIDと重複しています。", u"チャートIDの重複");
    // Stored here and not in Store, which runs for every box and would give them all the same ID.
    // Clearing the flag spares a second test if the dialog comes up again.
    first_.SetUuid(id);
    id_->setModified(false);
    return true;
  }

  // Called once per box. A field that is kept leaves the box's own value alone, so boxes that
  // differ stay different.
  void Store(TChartObject& box) override {
    // The text field yields bare line feeds, while captions are kept with CRLF.
    if (!captions_->IsKept()) box.SetCaption(WithCrlf(FromUnicode(caption_->toPlainText())));
    if (!colours_->IsKept()) {
      box.SetColor(colour_->Colour());
      box.SetTransparent(transparent_->isChecked());
    }
    if (!fores_->IsKept()) box.SetForeColor(fore_->Colour());
    // No font means the default one: the box then drops its own.
    if (!fonts_->IsKept()) box.SetOriginalFont(usualFont_->isChecked() ? std::nullopt : std::optional(font_->Font()));
    if (!sizes_->IsKept()) {
      box.SetWidth(width_->Value());
      box.SetHeight(height_->Value());
      box.SetMargin(margin_->Value());
    }
    if (!alignments_->IsKept() && alignment_->checkedButton()) {
      // Undoes the packing above: 6 gives 6 / 4 = 1 vertically and 6 % 4 = 2 horizontally.
      box.SetVerticalAlignment(alignment_->checkedId() / 4);
      box.SetHorizonAlignment(alignment_->checkedId() % 4);
    }
    // The index is -1 while nothing is chosen, which must not reach the box.
    if (!edges_->IsKept() && edge_->currentIndex() >= 0) box.SetEdge(edge_->currentIndex());
  }

 private:
  TChartObject& first_;
  const DiagramOptions& options_;
  QLineEdit* id_ = new QLineEdit;
  QPlainTextEdit* caption_ = new QPlainTextEdit;
  OwnColourField *colour_, *fore_;
  QToolButton* transparent_ = new QToolButton;
  TFontButton* font_ = new TFontButton;
  QToolButton* usualFont_ = new QToolButton;
  TNumberField* width_ = new TNumberField(1, 32767, 1);
  TNumberField* height_ = new TNumberField(1, 32767, 1);
  TNumberField* margin_ = new TNumberField(-1, 1000, 0);
  QButtonGroup* alignment_ = new QButtonGroup(this);
  QComboBox* edge_ = new QComboBox;
  MixedField *captions_, *colours_, *fores_, *fonts_, *sizes_, *alignments_, *edges_;
};

}  // namespace

bool EditBoxes(const Boxes& boxes, Workbench& workbench, BoxActions& actions, QWidget* owner) {
  QDialog dialog(owner);
  dialog.setObjectName(u"ChartObjectPropertyDlg"_s);
  dialog.setWindowTitle(u"チャートオブジェクトのプロパティ"_s);
  auto* looks = new LooksPage(boxes, workbench);
  // The action page gets a function instead of a list, so it sees the IDs at the moment it asks.
  // The captured page lives as long as the dialog.
  BoxPage* const pages[] = {looks, MakePicturePage(boxes),
                            MakeActionPage(boxes, workbench, actions, [looks] { return looks->Ids(); })};
  auto* tabs = new QTabWidget;
  tabs->addTab(pages[0], u"基本設定"_s);
  tabs->addTab(pages[1], u"画像設定"_s);
  tabs->addTab(pages[2], u"動作設定"_s);
  auto* rows = new QVBoxLayout(&dialog);
  rows->addWidget(tabs);
  rows->addWidget(MakeDialogButtons(dialog, u"OK"_s, u"ｷｬﾝｾﾙ"_s));
  SetDialogFont(dialog);
  ApplyForceColorTabControls(dialog);
  ApplyForceWhiteSpace(dialog);
  pages[0]->setFocus();
  const TChartSheet& sheet = boxes[0]->Owner().Sheet();
  const TChartSheets& sheets = sheet.Owner();
  // The sheet or its boxes may vanish while the dialog is open. IndexOf compares only the address,
  // so it has to come before sheet.Objects(), which needs a living sheet. If either is gone,
  // nothing is stored and the result is false.
  while (dialog.exec() == QDialog::Accepted && sheets.IndexOf(&sheet) >= 0 && sheet.Objects().Have(boxes)) {
    bool complete = false;
    const bool stored = Guard([&] {
      // Stops at the first page that refuses, so the user gets one complaint at a time.
      complete = std::ranges::all_of(pages, [](BoxPage* page) { return page->Check(); });
      // When a page has refused, the loop runs over an empty list and no box is changed.
      for (TChartObject* box : complete ? boxes : Boxes())
        for (BoxPage* page : pages) page->Store(*box);
    });
    if (complete && stored) return true;
  }
  return false;
}

}  // namespace vexlor
