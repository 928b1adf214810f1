/*
 * Lets the user edit the colours of the editor's elements, the wallpaper, the two editor fonts and
 * named colour schemes. Load fills the page's own copies, rows_ and wallpaper_; the controls edit
 * these, and Store writes back only what the touched flags mark. An edit goes through Change,
 * which updates the row, drops the chosen scheme and redraws the list and the edit controls.
 * Choosing a scheme replaces the copies and marks them all as touched. Registering or deleting a
 * scheme is different: it changes the settings at once, without waiting for Store.
 */
#include <set>

#include "controls/color_picker_button.h"
#include "controls/dialog_buttons.h"
#include "controls/input_query.h"
#include "documents/data_module.h"
#include "documents/editor_props.h"
#include "documents/host.h"
#include "documents/vx_fountain.h"
#include "editor/editor_options.h"
#include "foundation/dialog_look.h"
#include "foundation/input_history.h"
#include "foundation/messages.h"
#include "foundation/text_helpers.h"
#include "platform/errors.h"
#include "platform/text.h"
#include "settings/colour_rows.h"
#include "settings/editor_font_button.h"
#include "settings/options_page.h"
#include "settings/wallpaper_dialog.h"
#include "workbench/settings.h"
#include "workbench/workbench.h"

namespace vexlor {

namespace {

constexpr char Schemes[] = "Colors/Schemes";

// What the settings and each scheme hold of the picture behind the text; what is absent is as usual.
void CopyWallpaper(const TORVConfigElement& from, TORVConfigElement& to) {
  // BackgroundHardwareBlt shares the prefix but is no part of the picture, so it is neither
  // deleted nor copied.
  const auto isPart = [](const TORVConfigValue& value) {
    return value.Name().starts_with("Background") && value.Name() != "BackgroundHardwareBlt";
  };
  // The old values go first, or one that the source lacks would survive and mix with the new
  // picture. Counting down keeps a deletion from shifting the indices still to come.
  for (int i = to.GetValueCount() - 1; i >= 0; --i)
    if (isPart(*to.GetValueAt(i))) to.DeleteValue(i);
  for (int i = 0; i < from.GetValueCount(); ++i)
    if (isPart(*from.GetValueAt(i))) to.CopyValue(*from.GetValueAt(i));
}

std::vector<std::string> NamesOfKinds(const TEditorProps& props) {
  // Several kinds of files can name the same colour. The set keeps one of each and puts them in
  // order, which is also their order in the list.
  std::set<std::string> names;
  for (const TVXFountain* kind : EnumerateFountains(props))
    for (const auto& [name, colour] : kind->NamedColors)
      if (!name.empty()) names.insert(name);
  return {names.begin(), names.end()};
}

// The entries keep their own colours, also the chosen one, which is framed.
class ElementDelegate : public QStyledItemDelegate {
 public:
  using QStyledItemDelegate::QStyledItemDelegate;

  void paint(QPainter* painter, const QStyleOptionViewItem& option, const QModelIndex& index) const override {
    QStyleOptionViewItem plain = option;
    // Only the copy loses these states; the original option still tells below whether to draw the
    // frame.
    plain.state &= ~(QStyle::State_Selected | QStyle::State_HasFocus | QStyle::State_MouseOver);
    QStyledItemDelegate::paint(painter, plain, index);
    if (!(option.state & QStyle::State_Selected)) return;
    const QColor back = index.data(Qt::BackgroundRole).value<QBrush>().color();
    // The frame is white on a dark entry and black on a light one. The inset of 1 keeps the pen,
    // which is 2 wide, inside the entry.
    painter->setPen(QPen(back.lightness() < 128 ? Qt::white : Qt::black, 2));
    painter->drawRect(option.rect.adjusted(1, 1, -1, -1));
  }
  QSize sizeHint(const QStyleOptionViewItem& option, const QModelIndex& index) const override {
    return QStyledItemDelegate::sizeHint(option, index) + QSize(0, 6);
  }
};

class ColoursPage : public OptionsPage {
 public:
  explicit ColoursPage(Workbench& workbench)
      : workbench_(workbench), rows_(NamesOfKinds(workbench.documents.editorProps)) {
    auto* scheme = new QGroupBox(u"カラースキーム"_s);
    auto* layout = new QGridLayout(scheme);
    layout->addLayout(MakeSchemeRow(), 0, 0, 1, 2);
    list_ = new QListWidget;
    list_->setObjectName(u"ColorCategoryListBox"_s);
    list_->setItemDelegate(new ElementDelegate(list_));
    for (const ColourRows::Row& row : rows_.Rows()) list_->addItem(QString::fromStdU16String(row.element.caption));
    // ShowRow needs the pickers, the style boxes and the font buttons, which are made further
    // down. No row may be chosen before that; Load chooses the first.
    connect(list_, &QListWidget::currentRowChanged, this, [this] { ShowRow(); });
    layout->addWidget(list_, 1, 0);
    layout->addLayout(MakeEditRows(), 1, 1);
    layout->setColumnStretch(0, 1);

    const ColourOptions usual(NoSettings());
    auto* rows = MakeRows(this);
    rows->addRow(scheme);
    normalFont_ = AddFont(*rows, u"通常フォント:"_s, "NormalFontSB");
    bigFont_ = AddFont(*rows, u"特大フォント:"_s, "BigFontSB");
    rows->addRow(fields.Switch(usual.ForceColorAnotherTabControls,
                               u"文章タブコントロールの配色を他のタブコントロールにも適用する"_s));
    QCheckBox* lists =
        fields.Switch(usual.ForceWhiteSpace, u"ホワイトスペースの配色をエディタ以外の配色にも適用する"_s);
    QCheckBox* dialogs =
        fields.Switch(usual.ForceWhiteSpaceDialogToo, u"ダイアログ画面にもホワイトスペースの配色を適用する"_s);
    rows->addRow(lists);
    rows->addRow(dialogs);
    EnableWith(*lists, {dialogs});
    // A click that switches the first box off also clears the second, which depends on it. The
    // signal is clicked and not toggled, so boxes set by code don't come here. For the same reason
    // setChecked doesn't look like a click on the second box, and fields has to be told of its
    // change.
    connect(lists, &QCheckBox::clicked, this, [this, dialogs](bool on) {
      if (on || !dialogs->isChecked()) return;
      dialogs->setChecked(false);
      fields.Touch(*dialogs);
    });
  }

  void Load(TORVConfigFile& settings) override {
    OptionsPage::Load(settings);
    const TORVConfigElement* colours = settings.GetElement("Colors");
    // Without stored colours an empty element is read, which leaves the rows at their defaults.
    LoadColours(colours ? *colours : *NoSettings().Top(), false);
    schemes_->clear();
    if (const TORVConfigElement* schemes = settings.GetElement(Schemes)) {
      for (int i = 0; i < schemes->GetChildCount(); ++i) schemes_->addItem(ToUnicode(schemes->GetChild(i)->Caption()));
      schemes_->model()->sort(0);
      ChooseScheme(schemes->ReadString("Current", ""));
    }
    // ChooseScheme has set this flag, so it is cleared after the call. Loading is no change by the
    // user.
    schemeTouched_ = false;
    normalFont_->SetFont(EditorFont::Load(settings, false));
    bigFont_->SetFont(EditorFont::Load(settings, true));
    // Cleared only after both fonts are set, so that showing the stored fonts can't count as a
    // change.
    normalFontTouched_ = bigFontTouched_ = false;
    ShowColours();
    // On a second Load the list keeps its row and sends no signal, hence the explicit ShowRow
    // after this.
    if (list_->currentRow() < 0) list_->setCurrentRow(0);
    ShowRow();
  }

  void Store(TORVConfigFile& settings) override {
    OptionsPage::Store(settings);
    TORVConfigElement& colours = *settings.GetElement("Colors", true);
    // Writes only touched rows: one after a single edit, but all of them after a scheme was
    // loaded.
    rows_.Store(colours, false);
    if (wallpaperTouched_) CopyWallpaper(*wallpaper_.Top(), colours);
    // After an edit no scheme is chosen and the name is empty, which Load then reads as none.
    if (schemeTouched_) settings.GetElement(Schemes, true)->WriteString("Current", SchemeName());
    if (normalFontTouched_) normalFont_->Font().Store(settings, false);
    if (bigFontTouched_) bigFont_->Font().Store(settings, true);
  }

 private:
  QLayout* MakeSchemeRow() {
    schemes_ = new QComboBox;
    schemes_->setObjectName(u"SchemeComboBox"_s);
    // Comes only when the user picks an entry, so ChooseScheme can set the index without loading
    // the scheme over the edited colours. The signal below comes for both and keeps the button and
    // the hint up to date.
    connect(schemes_, &QComboBox::activated, this, [this] { Guard([this] { LoadScheme(); }); });
    connect(schemes_, &QComboBox::currentIndexChanged, this, [this](int index) {
      deleteScheme_->setEnabled(index >= 0);
      ComboHintFromSelection(*schemes_);
    });
    deleteScheme_ = MakeButton(u"削除(&D)"_s, "SchemeDeleteBtn", [this] { DeleteScheme(); });
    deleteScheme_->setEnabled(false);
    auto* row = new QHBoxLayout;
    row->addWidget(schemes_, 1);
    row->addWidget(MakeButton(u"登録(&E)"_s, "SchemeEntryBtn", [this] { EntryScheme(); }));
    row->addWidget(deleteScheme_);
    return row;
  }

  // The colours of the row that the list is at.
  struct Picker {
    // The part tells whether an element has this colour at all. The member pointer tells which
    // field of ElementColours the button shows and changes, so front, back and gradation share the
    // same code.
    ColourPart part;
    TColor ElementColours::*colour;
    QLabel* label;
    TColorPickerButton* button;
  };

  QLayout* MakeEditRows() {
    auto* rows = MakeRows(nullptr);
    const auto add = [&](ColourPart part, TColor ElementColours::*colour, const QString& caption, const char* name,
                         const QString& hint) {
      auto* label = new QLabel(caption);
      auto* button = new TColorPickerButton([this](TColor& chosen, bool other, QWidget* owner) {
        return workbench_.dataModule.ExecuteColorDialog(chosen, other, owner);
      });
      button->setObjectName(QString::fromLatin1(name));
      button->setToolTip(hint);
      button->OnChange = [=, this] { Pick(colour, button->SelectionColor()); };
      button->setContextMenuPolicy(Qt::CustomContextMenu);
      // The menu's handler keeps the index and not a reference, because pickers_ can move its
      // elements as it grows.
      const size_t index = pickers_.size();
      connect(button, &QWidget::customContextMenuRequested, this, [=, this] { PopupColours(pickers_[index]); });
      rows->addRow(label, button);
      pickers_.push_back({part, colour, label, button});
    };
    add(cpFront, &ElementColours::Front, u"前景:"_s, "FrontColorPicker", u"右クリックで他の前景色を参照"_s);
    add(cpBack, &ElementColours::Back, u"背景:"_s, "BackColorPicker", u"右クリックで他の背景色を参照"_s);
    add(cpGradation, &ElementColours::Gradation, u"階調:"_s, "GradationColorPicker", u"右クリックで他の色を参照"_s);
    styles_ = new QGroupBox(u"装飾:"_s);
    auto* styleRows = new QGridLayout(styles_);
    // The order counts: ShowRow and PickStyle find the boxes by index, 0 to 3 for bold, italic,
    // underline and outline.
    for (auto [style, caption, name] :
         {std::tuple(fsBold, u"太字", "BoldCBox"), std::tuple(fsItalic, u"斜体", "ItalicCBox"),
          std::tuple(fsUnderline, u"下線", "UnderlineCBox"), std::tuple(fsStrikeOut, u"縁取", "OutlineCBox")}) {
      auto* box = new QCheckBox(QString::fromUtf16(caption));
      box->setObjectName(QString::fromLatin1(name));
      const size_t index = styleBoxes_.size();
      styleRows->addWidget(box, index / 2, index % 2);
      styleBoxes_.push_back(box);
      // The clicked signal isn't sent by setChecked, so ShowRow can fill the boxes without
      // PickStyle taking it for an edit.
      connect(box, &QCheckBox::clicked, this, [this] { PickStyle(); });
    }
    rows->addRow(styles_);
    background_ = MakeButton({}, "BackgroundBtn", [this] { ChooseWallpaper(); });
    background_->setIconSize({32, 25});
    rows->addRow(u"壁紙:"_s, background_);
    return rows;
  }

  EditorFontButton* AddFont(QFormLayout& rows, const QString& caption, const char* name) {
    auto* button = new EditorFontButton;
    button->setObjectName(QString::fromLatin1(name));
    // Compared when the font changes and not now, since normalFont_ gets its value only after this
    // function has returned.
    button->OnChange = [this, button] { (button == normalFont_ ? normalFontTouched_ : bigFontTouched_) = true; };
    auto* label = new QLabel(caption);
    label->setMinimumHeight(button->sizeHint().height());  // beside its middle
    rows.addRow(label, button);
    return button;
  }

  void LoadColours(const TORVConfigElement& colours, bool isScheme) {
    rows_.Load(colours, isScheme);
    CopyWallpaper(colours, *wallpaper_.Top());
    // What comes from the settings is there already, but a scheme's picture has yet to be stored.
    wallpaperTouched_ = isScheme;
    ShowWallpaper();
  }

  void ShowWallpaper() {
    const WallpaperOptions options(*wallpaper_.Top());
    const std::string& name = options.BackgroundImage;
    QImage picture = LoadWallpaper(FindWallpaper(name), background_->iconSize() * 2);
    AdjustTones(picture, options);
    background_->setIcon(QPixmap::fromImage(picture));
    // A picture that can't be loaded reads as none here, while the tooltip still has its name.
    background_->setText(picture.isNull() ? u"(未指定)"_s : QFileInfo(ToUnicode(name)).completeBaseName());
    background_->setToolTip(HintText(ToUnicode(name)));
  }

  void ChooseWallpaper() {
    TBackgroundImageDlg dialog(window(), *wallpaper_.Top());
    if (dialog.exec() != QDialog::Accepted) return;
    // The changes are laid over the present values one by one, so those that the dialog didn't
    // change stay.
    for (int i = 0; i < dialog.Changes().GetValueCount(); ++i)
      wallpaper_.Top()->CopyValue(*dialog.Changes().GetValueAt(i));
    wallpaperTouched_ = true;
    ShowWallpaper();
    // The colours with the new picture are no longer what the scheme holds.
    ChooseScheme({});
  }

  // With nothing chosen the list says -1. Row 0 stands in, so that callers have a valid index.
  int Current() const { return std::max(list_->currentRow(), 0); }

  // Each entry of the list in its own colours.
  void ShowColours() {
    for (int i = 0; i < list_->count(); ++i) {
      const ElementColours colours = rows_.Shown(i);
      const ElementColours page = rows_.Shown(0);
      QListWidgetItem& item = *list_->item(i);
      // An outlined element appears on the page's background instead of its own.
      const QColor back = ToQColor(colours.Outline ? page.Back : colours.Back);
      QColor front = ToQColor(colours.Front);
      // Some colours are for thin lines and may be pale, but their names in this list must be readable.
      if (std::abs(front.lightness() - back.lightness()) < 80) front = back.lightness() < 128 ? Qt::white : Qt::black;
      item.setForeground(front);
      item.setBackground(back);
      QFont font = list_->font();
      font.setBold(colours.Style & fsBold);
      font.setItalic(colours.Style & fsItalic);
      font.setUnderline(colours.Style & fsUnderline);
      item.setFont(font);
    }
    QPalette palette = list_->palette();
    // The space around and below the entries gets the page's background too.
    palette.setColor(QPalette::Base, ToQColor(rows_.Shown(0).Back));
    list_->setPalette(palette);
  }

  void ShowRow() {
    const ColourRows::Row& row = rows_.Rows()[Current()];
    const ElementColours shown = rows_.Shown(Current());
    for (const Picker& picker : pickers_) {
      const bool there = row.element.parts & picker.part;
      picker.label->setVisible(there);
      picker.button->setVisible(there);
      picker.button->SetSelectionColor(shown.*picker.colour);
      QFont font = this->font();
      // A struck-out label tells that the element has no colour of its own here and that the
      // button shows a borrowed one.
      font.setStrikeOut(row.value.*picker.colour == clNone);
      picker.label->setFont(font);
    }
    styles_->setVisible(row.element.parts & cpStyle);
    styleBoxes_[0]->setChecked(row.value.Style & fsBold);
    styleBoxes_[1]->setChecked(row.value.Style & fsItalic);
    styleBoxes_[2]->setChecked(row.value.Style & fsUnderline);
    styleBoxes_[3]->setChecked(row.value.Outline);
    // The font buttons show the chosen element's colours and also get those of the page.
    for (EditorFontButton* button : {normalFont_, bigFont_}) {
      button->front = rows_.Shown(0).Front;
      button->back = rows_.Shown(0).Back;
      button->SetColours(shown);
    }
  }

  void Change(const ElementColours& value) {
    // The row is set first, since the two redraws below read it. The whole list is drawn anew
    // because other rows can borrow from this one: a new page background shows in each row whose
    // Back is clNone.
    rows_.Set(Current(), value);
    ChooseScheme({});
    ShowColours();
    ShowRow();
  }

  void Pick(TColor ElementColours::*part, TColor colour) {
    // Starts from the row's own value and not from Shown. Otherwise changing the front would also
    // fix a borrowed background as the element's own.
    ElementColours value = rows_.Rows()[Current()].value;
    value.*part = colour;
    Change(value);
  }

  void PickStyle() {
    ElementColours value = rows_.Rows()[Current()].value;
    // An unchecked box counts as 0 and a checked one as 1, so each product is the flag or nothing.
    // Outline isn't a font style and has its own field.
    value.Style =
        static_cast<TFontStyles>(styleBoxes_[0]->isChecked() * fsBold | styleBoxes_[1]->isChecked() * fsItalic |
                                 styleBoxes_[2]->isChecked() * fsUnderline);
    value.Outline = styleBoxes_[3]->isChecked();
    Change(value);
  }

  // The colours of other elements and of other schemes, to take one over.
  void PopupColours(const Picker& picker) {
    QMenu menu;
    // Here colour is what a click takes over and seen is what the swatch shows. They differ for
    // clNone, which is stored as it is but shown as the colour that stands in for it.
    const auto add = [&](QMenu& to, const QString& caption, TColor colour, TColor seen, bool isCurrent) {
      QPixmap swatch(16, 16);
      swatch.fill(ToQColor(seen));
      QAction* action = to.addAction(swatch, caption, this, [=, this] { Pick(picker.colour, colour); });
      QFont font = menu.font();
      font.setBold(isCurrent);
      // Struck out as the labels are, but only in the submenus; at the top level the caption
      // itself says what clNone means.
      font.setStrikeOut(colour == clNone && &to != &menu);
      action->setFont(font);
    };
    const auto addRows = [&](QMenu& to, const ColourRows& rows, bool withCurrent) {
      // Among the page's own rows, row 0 is left out here, and so is the current row, whose colour
      // would change nothing. For another scheme both are offered, with the current element in
      // bold.
      for (int i = withCurrent ? 0 : 1; i < int(rows.Rows().size()); ++i) {
        const ColourRows::Row& row = rows.Rows()[i];
        if (!(row.element.parts & picker.part) || (i == Current() && !withCurrent)) continue;
        TColor colour = row.value.*picker.colour;
        // Taken over as clNone, the gradation would follow the background of the element being
        // edited. The other row's own background is offered instead.
        if (picker.part == cpGradation && colour == clNone) colour = row.value.Back;
        add(to, QString::fromStdU16String(row.element.caption), colour, rows.Shown(i).*picker.colour, i == Current());
      }
    };
    const ElementColours page = rows_.Shown(0);
    if (picker.part == cpGradation) {
      // What clNone means depends on the place: for a gradation it is the element's background,
      // for other rows the page's colour. Row 0 has no page to borrow from, so it is offered the
      // window colours.
      add(menu, u"背景色と同じ色"_s, clNone, rows_.Shown(Current()).Back, false);
    } else if (Current() == 0) {
      const TColor usual = picker.part == cpFront ? clWindowText : clWindow;
      add(menu, u"既定のウィンドウ色"_s, usual, usual, false);
    } else {
      add(menu, u"ホワイトスペース"_s, clNone, page.*picker.colour, false);
    }
    menu.addSeparator();
    addRows(*menu.addMenu(u"他の色"_s), rows_, false);
    QMenu& others = *menu.addMenu(u"他のスキームの色"_s);
    others.setEnabled(schemes_->count() > 0);
    for (int i = 0; i < schemes_->count(); ++i) {
      const TORVConfigElement* scheme = Scheme(FromUnicode(schemes_->itemText(i)));
      if (!scheme) continue;
      // A copy has the same elements at the same indices, so the current index fits there too, and
      // loading the scheme into it leaves the edited colours alone.
      ColourRows rows = rows_;
      rows.Load(*scheme, true);
      addRows(*others.addMenu(schemes_->itemText(i)), rows, true);
    }
    // Runs until the menu closes, so the local menu and what its actions refer to live long
    // enough.
    menu.exec(picker.button->mapToGlobal(QPoint(0, picker.button->height())));
  }

  std::string SchemeName() const { return FromUnicode(schemes_->currentText()); }

  const TORVConfigElement* Scheme(const std::string& name) const {
    // Looks in the workbench's settings, where EntryScheme and DeleteScheme make their changes.
    // The result is null when the group or the name is missing.
    const TORVConfigElement* schemes = workbench_.settings.Environment().GetElement(Schemes);
    return schemes ? schemes->GetChildByCaption(name) : nullptr;
  }

  // An empty name chooses none: the colours are no longer those of a scheme.
  void ChooseScheme(const std::string& name) {
    // Must come before the index changes, as the name is gone then. EntryScheme suggests it when
    // no scheme is chosen.
    if (schemes_->currentIndex() >= 0) lastScheme_ = SchemeName();
    // A name that isn't in the list gives -1 as well and so chooses none.
    schemes_->setCurrentIndex(name.empty() ? -1 : schemes_->findText(ToUnicode(name), Qt::MatchExactly));
    schemeTouched_ = true;
  }

  void LoadScheme() {
    const TORVConfigElement* scheme = Scheme(SchemeName());
    if (!scheme) return;
    lastScheme_ = SchemeName();
    // The combo box already stands at the scheme, so ChooseScheme isn't needed and the flag is set
    // here.
    schemeTouched_ = true;
    LoadColours(*scheme, true);
    ShowColours();
    ShowRow();
  }

  void EntryScheme() {
    std::vector<std::string> names;
    for (int i = 0; i < schemes_->count(); ++i) names.push_back(FromUnicode(schemes_->itemText(i)));
    std::string name = schemes_->currentIndex() < 0 ? lastScheme_ : SchemeName();
    const auto refused = [](const char16_t* why) {
      ShowMessageBox(FromUnicode(QStringView(why)), FromUnicode(u"カラースキーム名が無効"), MB_OK | MB_ICONERROR);
    };
    // Asks until the name will do or the user cancels. A refused name stays in the variable and is
    // offered again for correction.
    for (;;) {
      if (!ComboInputQueryHistory(FromUnicode(u"カラースキームの登録"), FromUnicode(u"スキーム名を入力してください。"),
                                  names, name))
        return;
      if (Trim(name).empty()) {
        refused(u"カラースキーム名を入力してください。");
      } else if (PosMBCS(name, "\\") > 0) {
        refused(u"カラースキーム名に `\\' 記号は使用できません。");
      } else {
        break;
      }
    }
    // A scheme of the same name is overwritten. All rows are stored, touched or not, so that the
    // scheme doesn't depend on what was edited.
    workbench_.settings.Change([&](TORVConfigFile& settings) {
      TORVConfigElement& schemes = *settings.GetElement(Schemes, true);
      TORVConfigElement* scheme = schemes.GetChildByCaption(name);
      if (!scheme) scheme = schemes.AddChild(name);
      rows_.Store(*scheme, true);
      CopyWallpaper(*wallpaper_.Top(), *scheme);
    });
    if (schemes_->findText(ToUnicode(name), Qt::MatchExactly) < 0) {
      schemes_->addItem(ToUnicode(name));
      schemes_->model()->sort(0);
    }
    // Chosen by name after sorting, since the new entry can stand anywhere in the list.
    ChooseScheme(name);
  }

  void DeleteScheme() {
    const std::string name = SchemeName();
    // The second button is the default, so a hasty Enter deletes nothing.
    if (ShowMessageBox(
            FromUnicode(u"カラースキーム『") + name + FromUnicode(u"』を削除しようとしています。\nよろしいですか？"),
            FromUnicode(u"スキームの削除"), MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2) != IDYES)
      return;
    workbench_.settings.Change([&](TORVConfigFile& settings) {
      if (TORVConfigElement* schemes = settings.GetElement(Schemes)) schemes->RemoveChild(name);
    });
    // Taken before ChooseScheme, which sets the index to -1. The edited colours stay; only their
    // name is dropped.
    const int index = schemes_->currentIndex();
    ChooseScheme({});
    schemes_->removeItem(index);
    schemes_->setCurrentIndex(-1);
    // Suggested by EntryScheme next, so the colours can be registered again under the deleted
    // name.
    lastScheme_ = name;
  }

  Workbench& workbench_;
  ColourRows rows_;
  QComboBox* schemes_;
  QPushButton* deleteScheme_;
  std::string lastScheme_;
  QListWidget* list_;
  std::vector<Picker> pickers_;
  QGroupBox* styles_;
  QPushButton* background_;
  // The page's own copy of the wallpaper values. It reaches the settings through Store or, as part
  // of a scheme, through EntryScheme.
  TORVConfigFile wallpaper_;
  std::vector<QCheckBox*> styleBoxes_;
  EditorFontButton *normalFont_ = nullptr, *bigFont_ = nullptr;
  // Each flag guards one write in Store. The touched colours are marked row by row in rows_.
  bool schemeTouched_ = false, wallpaperTouched_ = false, normalFontTouched_ = false, bigFontTouched_ = false;
};

}  // namespace

std::unique_ptr<OptionsPage> MakeColoursPage(Workbench& workbench) {
  return std::make_unique<ColoursPage>(workbench);
}

}  // namespace vexlor
