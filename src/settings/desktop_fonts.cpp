/*
 * Builds a tab with a font button for each listed part of the main window and a list of fonts for
 * the dialogs, and carries their values from and to the settings. Load fills the widgets and
 * clears the touched marks, the user's actions set them, and Store writes just the marked ones, so
 * a font that was merely shown doesn't become a stored choice. A ticked reset box overrides this:
 * Store then removes the font section and writes nothing.
 */
#include "settings/desktop_fonts.h"

#include "controls/font_button.h"
#include "controls/setting_fields.h"
#include "editor/editor_font.h"
#include "platform/text.h"
#include "workbench/desktop_options.h"
#include "workbench/document_tabs.h"
#include "workbench/panels.h"
#include "workbench/settings.h"
#include "workbench/tab_strip.h"
#include "workbench/workbench.h"

namespace vexlor {

namespace {

constexpr char DialogFont[] = "Desktop/Font/Dialog";

// This is entry 0 of the dialog font list. Load selects it when no name is stored, and
// StoreDialogFont writes no name or size for it.
QString Automatic() {
  return u"(自動)"_s;
}

}  // namespace

DesktopFonts::DesktopFonts(Workbench& workbench) : workbench_(workbench) {
  auto* fonts = new QWidget;
  auto* rows = new QFormLayout(fonts);
  rows->setContentsMargins(0, 0, 0, 0);
  rows->setFieldGrowthPolicy(QFormLayout::ExpandingFieldsGrow);
  const auto add = [&](const char* name, const QString& caption) {
    auto* button = new TFontButton;
    button->setObjectName(QString::fromLatin1(name) + u"FontSB"_s);
    // The handler keeps an index and not a pointer, since parts_ may move its elements when
    // another part is pushed.
    const size_t index = parts_.size();
    button->OnChange = [this, index] { parts_[index].touched = true; };
    parts_.push_back({name, button});
    rows->addRow(caption, button);
    return button;
  };
  TFontButton* clock = add("Clock", u"時計のフォント:"_s);
  clock->WithStyles = true;
  clock->Sample = u"01234:56789"_s;
  TFontButton* main = add("Main", u"メインフォント:"_s);
  // This replaces the handler set by add, so it has to mark the part itself. Index 1 holds as long
  // as Main is the second part added.
  main->OnChange = [this, main] {
    parts_[1].touched = true;
    main->setToolTip(main->toolTip() + u"\r\n※再起動後に反映されます。"_s);
  };
  add("Tab", u"タブフォント:"_s);
  add("Project", u"プロジェクトフォント:"_s);
  add("Picking", u"ピッキングフォント:"_s);

  useDialogFonts_ = new QCheckBox(u"ダイアログ画面を「メイリオ」系フォントで描画"_s);
  useDialogFonts_->setObjectName(u"UseMeiryoFontCBox"_s);
  dialogFont_ = new QComboBox;
  dialogFont_->setObjectName(u"DialogFontComboBox"_s);
  dialogFont_->setToolTip(u"優先的に使用するフォントの候補"_s);
  dialogFont_->addItem(Automatic());
  for (const QString& family : UsualFonts(FontKind::Any))
    for (const int size : {8, 9, 10, 12, 14, 16, 18, 20, 24}) dialogFont_->addItem(u"%1 %2pt"_s.arg(family).arg(size));
  rows->addRow(useDialogFonts_);
  rows->addRow(dialogFont_);
  EnableWith(*useDialogFonts_, {dialogFont_});
  // clicked and activated come from the user, not from setChecked or setCurrentText, so Load can
  // fill both widgets without marking them.
  connect(useDialogFonts_, &QCheckBox::clicked, this, [this] { dialogFontTouched_ = true; });
  connect(dialogFont_, &QComboBox::activated, this, [this] { dialogFontTouched_ = true; });

  reset_ = new QCheckBox(u"再起動後にシステムの既定フォントに戻す"_s);
  reset_->setObjectName(u"ResetFontCBox"_s);
  connect(reset_, &QCheckBox::toggled, fonts, &QWidget::setDisabled);
  auto* layout = new QVBoxLayout(this);
  layout->addWidget(fonts);
  layout->addWidget(reset_);
  layout->addStretch();
}

QFont DesktopFonts::Shown(const std::string& part) const {
  QWidget& window = workbench_.panels.Window();
  if (part == "Tab") return workbench_.tabs.Strip().font();
  const char* widget = part == "Clock"     ? "TimePanel"
                       : part == "Project" ? "ProjectTreeView"
                       : part == "Picking" ? "TodoListView"
                                           : nullptr;
  // Main has no widget name here and takes the window's font, which also serves when a named
  // widget isn't found.
  const auto* shown = widget ? window.findChild<QWidget*>(QLatin1String(widget)) : &window;
  return shown ? shown->font() : window.font();
}

void DesktopFonts::Load(TORVConfigFile& settings) {
  for (Part& part : parts_) {
    const DesktopFont stored(settings, part.name);
    const QFont shown = Shown(part.name);
    // QFontInfo gives a point size even for a font that was set in pixels, where QFont::pointSize
    // returns -1.
    part.button->SetFont(stored.Chosen()
                             ? stored.Value()
                             : TFont{.Name = FromUnicode(shown.family()), .Size = QFontInfo(shown).pointSize()},
                         stored.Chosen());
    part.touched = false;
  }
  const TORVConfigElement* dialogs = settings.GetElement(DialogFont);
  // The setting is stored the other way round: the box is ticked unless ForceMSPGothic is true.
  useDialogFonts_->setChecked(!dialogs || !dialogs->ReadBool("ForceMSPGothic", false));
  QString name = Automatic();
  if (dialogs && !dialogs->ReadString("Name", "").empty())
    name = u"%1 %2pt"_s.arg(ToUnicode(dialogs->ReadString("Name"))).arg(dialogs->ReadInteger("Size", 9));
  // A stored font that isn't among the usual ones joins the end of the list, so that it can be
  // selected and keeps an index above 0.
  if (dialogFont_->findText(name) < 0) dialogFont_->addItem(name);
  dialogFont_->setCurrentText(name);
  dialogFontTouched_ = false;
  reset_->setChecked(false);
}

void DesktopFonts::Store(TORVConfigFile& settings) {
  if (reset_->isChecked()) {
    // The dialog font lies under this path too and goes with the rest.
    if (TORVConfigElement* fonts = settings.GetElement("Desktop/Font")) fonts->Remove();
    return;
  }
  for (const Part& part : parts_) {
    if (!part.touched) continue;
    const TFont& font = part.button->Font();
    DesktopFont stored(settings, part.name);
    stored.Name = font.Name;
    stored.Size = font.Size;
    stored.Charset = font.Charset;
    if (part.button->WithStyles) stored.Style = font.Style;
  }
  if (dialogFontTouched_) StoreDialogFont(settings);
}

void DesktopFonts::StoreDialogFont(TORVConfigFile& settings) const {
  TORVConfigElement& dialogs = *settings.GetElement(DialogFont, true);
  dialogs.ClearValues();
  if (!useDialogFonts_->isChecked()) dialogs.WriteBool("ForceMSPGothic", true);
  if (dialogFont_->currentIndex() > 0) {
    const QString text = dialogFont_->currentText();
    // A family name may have spaces itself, so the last one parts name and size: "Yu Gothic UI
    // 10pt" gives "Yu Gothic UI", and "10pt" without its last two characters gives 10.
    const qsizetype space = text.lastIndexOf(u' ');
    dialogs.WriteString("Name", FromUnicode(text.first(space)));
    dialogs.WriteInteger("Size", text.sliced(space + 1).chopped(2).toInt());
  }
  // A ticked box with the automatic entry leaves no value to keep, so the element goes as well.
  if (dialogs.GetValueCount() == 0) dialogs.Remove();
}

}  // namespace vexlor
