/*
 * Edits the picture of the chosen boxes together with its layout and spacing. The controls start
 * from the first box, and each edit goes into glyph_, a copy; Changed then marks it as touched and
 * ShowGlyph brings the controls and the preview in line with it. Nothing reaches a box before
 * Store is called for it. Each of the three groups sits in a MixedField, so boxes that differ keep
 * their own values until the user uncovers that group.
 */
#include "controls/dialog_buttons.h"
#include "controls/file_dialog.h"
#include "controls/number_field.h"
#include "diagram/box_dialog.h"
#include "diagram/glyph_views.h"
#include "diagram/mixed_field.h"
#include "diagram/sheets.h"
#include "platform/errors.h"
#include "platform/read_file.h"
#include "platform/safe_file.h"
#include "platform/text.h"

namespace vexlor {

namespace {

// The picture of the boxes, and where it stands. It works on a copy, which replaces theirs only when it was touched: a
// picture whose file is away for a moment stays.
class PicturePage : public BoxPage {
 public:
  // There must be at least one box, as the first supplies the starting values and the shared
  // pictures.
  explicit PicturePage(const Boxes& boxes)
      : glyph_(boxes[0]->Glyph()), shared_(boxes[0]->Owner().Sheet().Owner().Glyphs) {
    kind_->setObjectName(u"GlyphKindComboBox"_s);
    kind_->addItems({u"オリジナルイメージをファイルから読み込んでバイナリとして埋め込む"_s,
                     u"オリジナルイメージをファイルから読み込みパス情報へのリンクを張る"_s,
                     u"共有画像から番号を指定してイメージを選択する（リソースの共有）"_s});
    // A box without a picture has no path either and so starts as Embedded.
    kind_->setCurrentIndex(glyph_.Format() == GlyphFormat::United ? Shared
                           : glyph_.StoredPath().empty()          ? Embedded
                                                                  : Linked);
    path_->setObjectName(u"GlyphFileEd"_s);
    path_->setReadOnly(true);
    path_->setFrame(false);
    absolute_->addItems({u"相対パス"_s, u"絶対パス"_s});
    absolute_->setCurrentIndex(glyph_.IsPathAbsolute());
    file_ = new QWidget;
    auto* place = new QHBoxLayout(file_);
    place->setContentsMargins({});
    place->addWidget(new QLabel(u"場所:"_s));
    place->addWidget(path_, 1);
    place->addWidget(absolute_);

    auto* views = new QHBoxLayout;
    views->addWidget(preview_, 1);
    views->addWidget(list_, 1);
    auto* buttons = new QHBoxLayout;
    // The switches write straight into the fields of glyph_.
    outline_ = AddSwitch(*buttons, u"透過(&T)"_s, glyph_.Outline);
    enlarge_ = AddSwitch(*buttons, u"拡大(&A)"_s, glyph_.ScalingMag);
    shrink_ = AddSwitch(*buttons, u"縮小(&I)"_s, glyph_.ScalingMin);
    buttons->addStretch();
    browse_ = AddButton(*buttons, "GlyphBrowseBtn", u"参照(&B)..."_s, [this] { Browse(); });
    save_ = AddButton(*buttons, "GlyphSaveBtn", u"保存(&S)..."_s, [this] { Save(); });
    clear_ = AddButton(*buttons, "GlyphClearBtn", u"クリア(&C)"_s, [this] {
      glyph_.Clear();
      Changed();
    });
    auto* area = new QWidget;
    auto* areaRows = new QVBoxLayout(area);
    areaRows->setContentsMargins({});
    areaRows->addWidget(kind_);
    areaRows->addLayout(views, 1);
    areaRows->addWidget(file_);
    areaRows->addLayout(buttons);
    // What must be equal for the boxes to count as having the same picture; a single different
    // switch is enough to cover the area. The index is compared only for shared pictures and is 0
    // for the others.
    const auto pictureOf = [](const TChartObject& box) {
      const TChartGlyphImage& glyph = box.Glyph();
      return std::tuple(glyph.Format(), glyph.StoredPath(), glyph.Bytes(),
                        glyph.Format() == GlyphFormat::United ? glyph.UnitedIndex() : 0, glyph.Outline,
                        glyph.ScalingMin, glyph.ScalingMag);
    };
    pictures_ = new MixedField(area, Differ(boxes, pictureOf), u"※　変更しない　※"_s);
    // Uncovering alone counts as a touch: from then on the first box's picture goes to all the
    // boxes, even without a further edit.
    pictures_->OnOpen = [this] { touched_ = true; };

    layout_->setObjectName(u"LayoutComboBox"_s);
    layout_->addItems({u"左"_s, u"右"_s, u"上"_s, u"下"_s});
    layout_->setCurrentIndex(boxes[0]->GetLayout());
    spacing_->SetValue(boxes[0]->GetSpacing());
    spacing_->setToolTip(u"-1: 自動"_s);
    layouts_ = new MixedField(layout_, Differ(boxes, std::mem_fn(&TChartObject::GetLayout)));
    spacings_ = new MixedField(spacing_, Differ(boxes, std::mem_fn(&TChartObject::GetSpacing)), u"(変更しない)"_s);
    auto* bottom = new QHBoxLayout;
    bottom->addWidget(new QLabel(u"画像配置:"_s));
    bottom->addWidget(layouts_);
    bottom->addSpacing(16);
    auto* spacingLabel = new QLabel(u"スペーシング(&P): ⊿"_s);
    spacingLabel->setBuddy(spacing_);
    bottom->addWidget(spacingLabel);
    bottom->addWidget(spacings_);
    bottom->addStretch();
    auto* rows = new QVBoxLayout(this);
    rows->addWidget(pictures_, 1);
    rows->addLayout(bottom);

    // Filled before the signals are connected, so that selecting the current picture isn't taken
    // for an edit. Without a shared picture, -1 leaves the list unselected.
    list_->Show(shared_, glyph_.Format() == GlyphFormat::United ? glyph_.UnitedIndex() : -1);
    // Another kind only shows other controls. The picture stays as it is, and untouched, until one
    // is loaded or picked.
    connect(kind_, &QComboBox::currentIndexChanged, this, [this] { Guard([this] { ShowGlyph(); }); });
    connect(absolute_, &QComboBox::activated, this, [this](int absolute) {
      Guard([&] {
        glyph_.SetPathAbsolute(absolute == 1);
        Changed();
      });
    });
    connect(list_, &QListWidget::itemSelectionChanged, this, [this] {
      Guard([this] {
        // ShowGlyph clears the selection when the picture isn't a shared one. That arrives here
        // too and must not replace the picture just loaded.
        if (list_->selectedItems().isEmpty()) return;
        glyph_.SetUnited(list_->currentRow());
        Changed();
      });
    });
    // Needs all the widgets, so it comes last.
    ShowGlyph();
  }

  void Store(TChartObject& box) override {
    // Where the pictures were equal there is no cover, and only touched_ tells whether the user
    // changed anything. Layout and spacing have no such flag and are stored whenever they aren't
    // covered.
    if (touched_ && !pictures_->IsKept()) box.SetGlyph(glyph_);
    if (!spacings_->IsKept()) box.SetSpacing(spacing_->Value());
    if (!layouts_->IsKept() && layout_->currentIndex() >= 0) box.SetLayout(layout_->currentIndex());
  }

 private:
  // In the order of the entries of kind_, whose index is compared with these.
  enum Kind { Embedded, Linked, Shared };

  QCheckBox* AddSwitch(QHBoxLayout& row, const QString& caption, bool& flag) {
    auto* box = new QCheckBox(caption);
    box->setChecked(flag);
    // The reference is to the field of glyph_ itself, so it outlives this call. Connecting after
    // setChecked matters: Changed would otherwise run in the constructor before the buttons exist.
    connect(box, &QCheckBox::toggled, this, [this, &flag](bool on) {
      flag = on;
      Changed();
    });
    row.addWidget(box);
    return box;
  }
  QPushButton* AddButton(QHBoxLayout& row, const char* name, const QString& caption, std::function<void()> pressed) {
    QPushButton* button = MakeButton(caption, name, std::move(pressed));
    row.addWidget(button);
    return button;
  }

  void Changed() {
    touched_ = true;
    ShowGlyph();
  }

  // Goes by two different things: the chosen kind decides between the list and the browse button,
  // while the path, saving and clearing follow the picture that is there. After a switch from a
  // linked picture to Shared, the path therefore stays visible until a shared one is picked.
  void ShowGlyph() {
    const ChartGraphic& graphic = glyph_.GetGraphic();
    const bool linked = !glyph_.StoredPath().empty(), shared = glyph_.Format() == GlyphFormat::United;
    list_->setVisible(kind_->currentIndex() == Shared);
    browse_->setVisible(kind_->currentIndex() != Shared);
    if (!shared) list_->clearSelection();
    file_->setVisible(linked);
    path_->setText(ToUnicode(glyph_.StoredPath()));
    // Only an embedded picture can be saved. Save relies on this, as its table has no entry for a
    // shared one or for none.
    save_->setEnabled(!linked && !shared && !graphic.IsNull());
    clear_->setEnabled(glyph_.Format() != GlyphFormat::None);
    // The middle text appears only without a graphic; if there is a path, that means its file gave
    // none.
    preview_->Show(graphic, glyph_.Outline, linked ? u"(ファイルが開けない)"_s : u"(未指定)"_s, InfoText());
  }

  // An embedded GIF of 32 x 16 with 8 bits reads "GIF Binary  32 x 16 (256 colors)", and one of 24
  // bits ends in "(24bit colors)". A bit count of 0 leaves the colours out.
  QString InfoText() const {
    const ChartGraphic& graphic = glyph_.GetGraphic();
    QString text = GlyphFormatName(glyph_.Format());
    if (glyph_.Format() == GlyphFormat::United)
      text += u"[%1]"_s.arg(glyph_.UnitedIndex());
    else
      text += glyph_.StoredPath().empty() ? u" Binary"_s : u" File"_s;
    text += u"  %1 x %2"_s.arg(graphic.Size().width()).arg(graphic.Size().height());
    const int bits = graphic.Bits();
    if (bits != 0) text += bits <= 8 ? u" (%1 colors)"_s.arg(1 << bits) : u" (%1bit colors)"_s.arg(bits);
    return text;
  }

  void Browse() {
    const std::string path = OpenFileDialogBox(FromUnicode(u"画像を開く"), PictureFilter(), glyph_.GetPath(), window());
    if (path.empty()) return;
    // Loaded into a second copy, so that a failure that throws leaves glyph_ and the display as
    // they were.
    TChartGlyphImage loaded = glyph_;
    // Linked passes on the path; otherwise the contents are read now and handed over as data.
    if (kind_->currentIndex() == Linked)
      loaded.LoadFromFile(GlyphFormatOf(path), path);
    else
      loaded.LoadFromStream(GlyphFormatOf(path), ReadPicture(path));
    glyph_.Assign(loaded);
    Changed();
  }

  void Save() const {
    constexpr std::pair<QStringView, const char*> kinds[] = {{u"ビットマップ (*.bmp)|*.bmp", ".bmp"},
                                                             {u"CompuServeGIF (*.gif)|*.gif", ".gif"},
                                                             {u"JPEG (*.jpg;*.jpeg)|*.jpg;*.jpeg", ".jpg"},
                                                             {u"PNG (*.png)|*.png", ".png"}};
    // The table begins with Bitmap, so its value is subtracted: GIF, the next one, gives 1. The
    // order must follow that of GlyphFormat.
    const auto& [filter, extension] = kinds[static_cast<int>(glyph_.Format()) - static_cast<int>(GlyphFormat::Bitmap)];
    const std::string path =
        SaveFileDialogBox(FromUnicode(u"画像に名前を付けて保存"), FromUnicode(filter), {}, extension, window());
    if (path.empty()) return;
    SafeFile file(path);
    // The stored bytes are written unchanged, hence the single file type on offer.
    file.Write(glyph_.Bytes());
    file.Commit();
  }

  TChartGlyphImage glyph_;
  // Belongs to the owner of the sheet and must outlive the page.
  const TChartUnitedGlyphs& shared_;
  bool touched_ = false;
  QComboBox* kind_ = new QComboBox;
  GlyphPreview* preview_ = new GlyphPreview;
  GlyphListView* list_ = new GlyphListView;
  QWidget* file_;
  QLineEdit* path_ = new QLineEdit;
  QComboBox* absolute_ = new QComboBox;
  QCheckBox *outline_, *enlarge_, *shrink_;
  QPushButton *browse_, *save_, *clear_;
  QComboBox* layout_ = new QComboBox;
  TNumberField* spacing_ = new TNumberField(-1, 100, -1);
  MixedField *pictures_, *layouts_, *spacings_;
};

}  // namespace

// The page has no parent yet; the caller takes it over.
BoxPage* MakePicturePage(const Boxes& boxes) {
  return new PicturePage(boxes);
}

}  // namespace vexlor
