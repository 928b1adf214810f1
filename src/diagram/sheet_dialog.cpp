/*
 * Builds and runs a modal dialog with three pages: the current sheet, the options common to all
 * diagrams, and the shared pictures. The pages hold their edits in their own fields or in a copy
 * of the list, so nothing reaches the sheet or the settings before OK. EditSheetProperties then
 * stores the sheet first, because its name can be refused, and opens the dialog again in that
 * case. After that the options and the pictures go into the settings together, and only when one
 * of their pages says it was touched.
 */
#include "diagram/sheet_dialog.h"

#include "controls/color_picker_button.h"
#include "controls/dialog_buttons.h"
#include "controls/file_dialog.h"
#include "controls/font_button.h"
#include "controls/number_field.h"
#include "controls/setting_fields.h"
#include "diagram/glyph_views.h"
#include "diagram/mixed_field.h"
#include "diagram/sheets.h"
#include "foundation/dialog_look.h"
#include "foundation/messages.h"
#include "platform/errors.h"
#include "platform/text.h"
#include "workbench/settings.h"
#include "workbench/workbench.h"

namespace vexlor {

namespace {

// The layout has no parent yet. Its caller must install it, which also makes the widgets children.
// The stretch keeps them at the left.
QHBoxLayout* Row(std::initializer_list<QWidget*> widgets) {
  auto* row = new QHBoxLayout;
  for (QWidget* widget : widgets) row->addWidget(widget);
  row->addStretch();
  return row;
}

// The caption's access key leads to the first widget.
void AddRow(QFormLayout& rows, const QString& caption, std::initializer_list<QWidget*> widgets) {
  auto* label = new QLabel(caption);
  label->setBuddy(*widgets.begin());
  rows.addRow(label, Row(widgets));
}

class SheetPage : public QWidget {
 public:
  explicit SheetPage(const TChartSheet& sheet)
      : name_(*new QLineEdit(ToUnicode(sheet.GetCaption()))),
        space_(*new TNumberField(1, 1000, sheet.GetScreenAutoSpace())),
        width_(*new TNumberField(1, 32767, sheet.GetScreenWidth())),
        height_(*new TNumberField(1, 32767, sheet.GetScreenHeight())) {
    name_.setObjectName(u"NameEd"_s);
    name_.selectAll();
    size_ = new QComboBox;
    size_->setObjectName(u"ScreenSizeComboBox"_s);
    // The order is fixed: index 0 means automatic, both for the stacked pages below and in Store.
    size_->addItems({u"自動設定"_s, u"手動設定"_s});
    size_->setCurrentIndex(sheet.GetScreenAutoSize() ? 0 : 1);
    auto* automatic = new QWidget;
    auto* space = new QLabel(u"余白(&A):"_s);
    space->setBuddy(&space_);
    automatic->setLayout(Row({space, &space_, new QLabel(u"ドット"_s)}));
    auto* manual = new QWidget;
    manual->setLayout(Row({&width_, new QLabel(u"x"_s), &height_, new QLabel(u"ドット"_s)}));
    auto* sizes = new QStackedWidget;
    sizes->setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
    sizes->addWidget(automatic);
    sizes->addWidget(manual);
    // The combo box got its index before the connection below exists, so the first page is chosen
    // by hand.
    sizes->setCurrentIndex(size_->currentIndex());
    connect(size_, &QComboBox::currentIndexChanged, sizes, &QStackedWidget::setCurrentIndex);
    auto* rows = new QFormLayout(this);
    rows->addRow(u"名前(&N):"_s, &name_);
    rows->addRow(u"画面サイズ(&S):"_s, size_);
    rows->addRow(QString(), sizes);
    setFocusProxy(&name_);
  }

  // Raises when another sheet has the name, before anything is changed.
  void Store(TChartSheet& sheet) const {
    sheet.SetCaption(FromUnicode(name_.text()));
    const bool automatic = size_->currentIndex() == 0;
    // Stores just the fields of the chosen mode. A width typed before switching to automatic is
    // dropped.
    if (automatic) {
      sheet.SetScreenAutoSpace(space_.Value());
    } else {
      sheet.SetScreenWidth(width_.Value());
      sheet.SetScreenHeight(height_.Value());
    }
    sheet.SetScreenAutoSize(automatic);
  }

 private:
  QLineEdit& name_;
  QComboBox* size_;
  TNumberField &space_, &width_, &height_;
};

// How all diagrams look. Of these, only what the user touches is stored.
class OptionsPage : public QWidget {
 public:
  OptionsPage(Workbench& workbench) : workbench_(workbench) {
    const DiagramOptions usual(NoSettings());
    auto* rows = new QFormLayout(this);
    rows->addRow(u"タブの形状(&T):"_s,
                 fields_.Choice(usual.TabStyle, {u"標準のタブ"_s, u"ボタンタブ"_s, u"平らなボタンタブ"_s}));
    AddRow(*rows, u"スクロール単位(&S):"_s, {fields_.Number(usual.ScrollSize), new QLabel(u"ドット"_s)});
    auto* taskBar = fields_.Switch(usual.ShowInTaskBar, u"タスクバーにアイコンを表示する"_s);
    auto* note = new QLabel(u"( ダイアグラムを一度、閉じる必要があります )"_s);
    note->setVisible(false);
    // The clicked signal comes from the user and not from setChecked, so filling the fields
    // doesn't bring up the note.
    connect(taskBar, &QCheckBox::clicked, note, &QWidget::show);
    rows->addRow(taskBar);
    rows->addRow(note);
    AddRow(*rows, u"グリッド単位(&G):"_s, {fields_.Number(usual.GridSize), new QLabel(u"ドット"_s)});
    AddRow(*rows, u"グリッドの色:"_s, {Colour(usual.GridColor), new QLabel(u"　背景色:"_s), Colour(usual.BackColor)});
    AddRow(*rows, u"選択色:"_s,
           {Colour(usual.SelectionColor), new QLabel(u"　コネクションの色:"_s), Colour(usual.DefaultConnectionColor)});
    auto* objects = new QGroupBox(u"オブジェクトデフォルト"_s);
    auto* group = new QFormLayout(objects);
    TColorPickerButton *back = Colour(usual.DefaultObjectColor), *fore = Colour(usual.DefaultObjectFontColor);
    AddRow(*group, u"背景色:"_s, {back, new QLabel(u"　前景色:"_s), fore});
    font_->setObjectName(u"ObjectFontSB"_s);
    font_->WithStyles = true;
    font_->Sample = u"Aaあぁアァ亜字"_s;
    font_->SetFont(DiagramOptions(workbench.settings.Environment()).DefaultObjectFont(), true);
    // Set after the first font, so that filling the button can't mark it as touched.
    font_->OnChange = [this] { fontTouched_ = true; };
    AddRow(*group, u"フォント(&F):"_s, {font_});
    const auto number = [&](const Setting<int>& setting, const QString& hint) {
      QSpinBox* field = fields_.Number(setting);
      field->setToolTip(hint);
      return field;
    };
    AddRow(
        *group, u"サイズ(&O):"_s,
        {number(usual.DefaultObjectWidth, u"横幅"_s), new QLabel(u"x"_s), number(usual.DefaultObjectHeight, u"縦幅"_s),
         new QLabel(u"±"_s), number(usual.DefaultObjectMargin, u"マージン"_s), new QLabel(u"⊿"_s),
         number(usual.DefaultObjectSpacing, u"スペーシング"_s)});
    rows->addRow(objects);
    fields_.Load(*workbench.settings.Environment().Top());
    const auto colourSample = [=, this] { ColourSample(*font_, back->SelectionColor(), fore->SelectionColor()); };
    // This replaces the handlers that Colour has set, so it has to mark the field as touched
    // itself. A change of either colour renews the sample, which takes both.
    for (TColorPickerButton* picker : {back, fore})
      picker->OnChange = [=, this] {
        fields_.Touch(*picker);
        colourSample();
      };
    colourSample();
  }

  bool Touched() const { return fields_.Touched() || fontTouched_; }
  void Store(TORVConfigFile& settings) const {
    fields_.Store(*settings.Top());
    // The font button isn't one of fields_ and has its own flag. Without a touch its four settings
    // stay unwritten.
    if (!fontTouched_) return;
    const TFont& font = font_->Font();
    DiagramOptions options(settings);
    options.DefaultObjectFontName = font.Name;
    options.DefaultObjectFontSize = font.Size;
    options.DefaultObjectFontStyle = font.Style;
    options.DefaultObjectFontCharset = font.Charset;
  }

 private:
  // Gives fields_ a getter and a setter for the picker, which handles colours as plain integers.
  // The lambdas capture `picker` by value, because the local pointer ends with this call while the
  // widget lives on.
  TColorPickerButton* Colour(const Setting<int>& setting) {
    TColorPickerButton* picker = MakeColourPicker(workbench_.dataModule, setting);
    fields_.Add<int>(
        setting, *picker, [picker] { return picker->SelectionColor(); },
        [picker](const int& colour) { picker->SetSelectionColor(colour); });
    picker->OnChange = [this, picker] { fields_.Touch(*picker); };
    return picker;
  }

  Workbench& workbench_;
  SettingFields fields_;
  TFontButton* font_ = new TFontButton;
  bool fontTouched_ = false;
};

// The shared pictures: a copy of their list, until the user confirms.
class GlyphsPage : public QWidget {
 public:
  // Copying the list shares the decoded images, so opening the page takes nothing from the total
  // of pixels. The copy also brings OnError along, so that Add reports unreadable files.
  explicit GlyphsPage(const TChartUnitedGlyphs& glyphs) : glyphs_(glyphs) {
    auto* buttons = new QHBoxLayout;
    add_ = Button(*buttons, "GlyphAddBtn", u"追加(&A)..."_s, [this] { Add(); });
    delete_ = Button(*buttons, "GlyphDeleteBtn", u"削除(&D)"_s, [this] {
      // Delete doesn't check its index and relies on ShowSelected to disable the button without a
      // selection. The list widget still has its old row here: after deleting row 1 of three, row
      // 1 is selected again, now with the former row 2.
      glyphs_.Delete(list_.currentRow());
      Changed(list_.currentRow());
    });
    Button(*buttons, "GlyphClearBtn", u"クリア(&C)"_s, [this] {
      glyphs_.Clear();
      Changed(-1);
    });
    buttons->addStretch();
    up_ = Button(*buttons, "GlyphUpBtn", u"▲"_s, [this] { Move(-1); });
    up_->setToolTip(u"並び順を一つ上げる"_s);
    down_ = Button(*buttons, "GlyphDownBtn", u"▼"_s, [this] { Move(1); });
    down_->setToolTip(u"並び順を一つ下げる"_s);
    for (QPushButton* button : {up_, down_}) {
      // A held button goes on after half a second with ten steps a second. This moves the same
      // picture on, as Changed selects it at its new place.
      button->setAutoRepeat(true);
      button->setAutoRepeatDelay(500);
      button->setAutoRepeatInterval(100);
      button->setFixedWidth(36);
    }
    transparent_ = new QCheckBox(u"透過を有効にしてテスト描画する"_s);
    transparent_->setChecked(true);
    place_ = new QLineEdit;
    place_->setObjectName(u"GlyphURLEd"_s);
    place_->setReadOnly(true);
    place_->setFrame(false);
    info_ = new QLabel;
    auto* rows = new QVBoxLayout(this);
    rows->addWidget(&list_, 1);
    rows->addLayout(buttons);
    rows->addWidget(&preview_, 1);
    rows->addWidget(info_);
    auto* place = new QHBoxLayout;
    place->addWidget(new QLabel(u"場所:"_s));
    place->addWidget(place_, 1);
    rows->addLayout(place);
    rows->addWidget(transparent_);
    connect(&list_, &QListWidget::itemSelectionChanged, this, [this] { Guard([this] { ShowSelected(); }); });
    connect(transparent_, &QCheckBox::toggled, this, [this] { Guard([this] { ShowSelected(); }); });
    list_.Show(glyphs_, -1);
    ShowSelected();
  }

  bool Touched() const { return touched_; }
  const TChartUnitedGlyphs& Glyphs() const { return glyphs_; }

 private:
  QPushButton* Button(QHBoxLayout& row, const char* name, const QString& caption, std::function<void()> pressed) {
    QPushButton* button = MakeButton(caption, name, std::move(pressed));
    row.addWidget(button);
    return button;
  }

  void Changed(int selected) {
    // Each edit of the list ends here. The flag stays set even when a later edit restores the old
    // order.
    touched_ = true;
    list_.Show(glyphs_, selected);
    ShowSelected();
  }

  void Add() {
    std::vector<std::string> files;
    if (!OpenFilesDialogBox(files, FromUnicode(u"画像を開く"), PictureFilter(), window())) return;
    // Files that can't be read are added as well, so the last index is that of the last chosen
    // file.
    for (const std::string& file : files) glyphs_.Add(file);
    Changed(glyphs_.Count() - 1);
  }

  void Move(int step) {
    const int from = list_.currentRow(), to = from + step;
    // `from` is tested by itself, because -1 with a step of 1 gives the valid row 0, and the list
    // would then be rotated from before its beginning.
    if (from < 0 || to < 0 || to >= glyphs_.Count()) return QApplication::beep();
    glyphs_.Move(from, to);
    Changed(to);
  }

  void ShowSelected() {
    // The list has a current row as soon as it has the keyboard.
    const TChartUnitedGlyph* glyph = list_.selectedItems().isEmpty() ? nullptr : glyphs_.Get(list_.currentRow());
    for (QPushButton* button : {delete_, up_, down_}) button->setEnabled(glyph);
    place_->setText(glyph ? ToUnicode(glyph->Path) : u"(未指定)"_s);
    // No selection and a selected picture whose file failed to load both leave the preview empty;
    // `missing` tells them apart in the texts.
    const bool missing = glyph && glyph->Graphic.IsNull();
    preview_.Show(glyph ? glyph->Graphic : ChartGraphic(), transparent_->isChecked(),
                  missing ? u"(ファイルが開けない)"_s : u"(未指定)"_s);
    if (!glyph || missing) return info_->setText(missing ? u"ファイルが開けない"_s : QString());
    const QSize size = glyph->Graphic.Size();
    QString info = u"サイズ: %1x%2"_s.arg(size.width()).arg(size.height());
    if (const QString colours = ColourDepth(glyph->Graphic.Bits()); !colours.isEmpty()) info += u"  色数: "_s + colours;
    info_->setText(info + u"  形式: "_s + GlyphFormatName(glyph->Format));
  }

  static QString ColourDepth(int bits) {
    switch (bits) {
      case 1:
        return u"モノクロ"_s;
      case 4:
        return u"16色"_s;
      case 8:
        return u"256色"_s;
      case 16:
        return u"32768色"_s;
      case 24:
        return u"24ビットカラー"_s;
      case 32:
        return u"32ビットカラー"_s;
      default:
        return {};
    }
  }

  TChartUnitedGlyphs glyphs_;
  bool touched_ = false;
  GlyphListView& list_ = *new GlyphListView;
  GlyphPreview& preview_ = *new GlyphPreview;
  QPushButton *add_, *delete_, *up_, *down_;
  QCheckBox* transparent_;
  QLineEdit* place_;
  QLabel* info_;
};

}  // namespace

bool EditSheetProperties(TChartSheet& sheet, Workbench& workbench, QWidget* owner) {
  // The dialog is on the stack and owns its pages through the layouts, so the page pointers hold
  // until this function returns.
  QDialog dialog(owner);
  dialog.setObjectName(u"ChartSheetPropertyDlg"_s);
  dialog.setWindowTitle(u"チャートシートのプロパティ"_s);
  auto* pages = new QTabWidget;
  auto* current = new SheetPage(sheet);
  auto* options = new OptionsPage(workbench);
  auto* glyphs = new GlyphsPage(sheet.Owner().Glyphs);
  pages->addTab(current, u"現行シート"_s);
  pages->addTab(options, u"共通項目"_s);
  pages->addTab(glyphs, u"共有画像"_s);
  auto* rows = new QVBoxLayout(&dialog);
  rows->addWidget(pages);
  rows->addWidget(MakeDialogButtons(dialog, u"OK"_s, u"ｷｬﾝｾﾙ"_s));
  SetDialogFont(dialog);
  ApplyForceWhiteSpace(dialog);
  ApplyForceColorTabControls(dialog);
  current->setFocus();
  // Taken before the dialog opens, as the sheet may be gone when it closes. The loop looks for it
  // by its address and, when it is no longer in the list, ends without storing anything.
  const TChartSheets& sheets = sheet.Owner();
  while (dialog.exec() == QDialog::Accepted && sheets.IndexOf(&sheet) >= 0) {
    try {
      current->Store(sheet);
    } catch (const Exception& error) {
      ShowExceptionMessage(error.Message());
      // The dialog opens again with what the user typed still in place.
      continue;
    }
    // The sheet is stored by now, so a refused name has kept the settings unchanged too. Options
    // and pictures go into one change; the list of the sheet's owner isn't touched here.
    if (options->Touched() || glyphs->Touched())
      workbench.settings.Change([&](TORVConfigFile& settings) {
        options->Store(settings);
        if (glyphs->Touched()) glyphs->Glyphs().SaveToConfig(*settings.GetElement("Diagram", true));
      });
    return true;
  }
  return false;
}

}  // namespace vexlor
