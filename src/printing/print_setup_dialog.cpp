/*
 * Asks how a text is printed and starts printing or a preview through functions the caller
 * supplies. While the dialog is built, the controls are registered in fields_, which moves values
 * between them and a settings object. Loading comes after that, and the font sample is drawn last,
 * from the loaded values. Printing and preview both store the controls into fresh settings and
 * read their options back from there. Only a successful print writes those settings to the
 * registry and notes the text's name.
 */
#include "printing/print_setup_dialog.h"

#include "controls/color_picker_button.h"
#include "controls/dialog_buttons.h"
#include "controls/setting_fields.h"
#include "editor/editor_font.h"
#include "foundation/dialog_look.h"
#include "foundation/messages.h"
#include "foundation/monitors.h"
#include "foundation/remembered.h"
#include "platform/errors.h"
#include "platform/fonts.h"
#include "platform/paths.h"
#include "platform/text.h"
#include "printing/print_options.h"

namespace vexlor {

namespace {

constexpr const char* settingsKey = "\\Software\\Orvana\\Delphi\\TStrings Printer Editor";

// The toolkit's own choice of such fonts lacks all Japanese ones.
void OfferFixedFonts(QFontDialog& dialog) {
  auto* families = dialog.findChild<QListView*>();
  const auto hideOthers = [families] {
    const QAbstractItemModel& model = *families->model();
    for (int row = 0; row < model.rowCount(); ++row) {
      const QString family = model.index(row, 0).data().toString();
      // Set both ways, so that a row hidden for an earlier list shows again when its new family is
      // in one of the two sets.
      families->setRowHidden(
          row, !InstalledFonts(FontKind::Latin).contains(family) && !InstalledFonts(FontKind::Kanji).contains(family));
    }
  };
  hideOthers();
  // Hiding belongs to row numbers, and after a refill these stand for other families. With the
  // list as context, the connection ends when the list goes.
  QObject::connect(families->model(), &QAbstractItemModel::modelReset, families, hideOthers);
}

// The text printed last.
std::string& LastPrinted() {
  // Lives as long as the program and is not stored, so after a restart the range kept in the
  // registry counts as chosen for another text.
  static std::string fileName;
  return fileName;
}

class TPrintSetupDlg : public QDialog {
 public:
  TPrintSetupDlg(const std::string& fileName, const PrintActions& actions, QWidget* owner)
      : QDialog(owner), fileName_(fileName), actions_(actions) {
    setObjectName(u"PrintSetupDlg"_s);
    setWindowTitle(ToUnicode(ExtractFileName(fileName)) + u" - 印刷"_s);
    // Made from no stored settings: the groups take from it which setting belongs to which
    // control. The user's own values come with LoadSettings.
    const PrintOptions usual(*NoSettings().Top());
    auto* groups = new QGridLayout;
    groups->addWidget(FontGroup(usual), 0, 0, 2, 1);
    groups->addWidget(LineGroup(usual), 0, 1);
    groups->addWidget(PageGroup(usual), 1, 1);
    groups->addWidget(MarginGroup(usual), 2, 0);
    groups->addWidget(ColumnGroup(usual), 2, 1);
    groups->addWidget(HeaderGroup(u"ヘッダ"_s, u"Header"_s, usual.Header), 3, 0);
    groups->addWidget(HeaderGroup(u"フッタ"_s, u"Footer"_s, usual.Footer), 3, 1);
    auto* rows = new QVBoxLayout(this);
    rows->addLayout(groups);
    rows->addLayout(Buttons());
    // The controls have to be in fields_ by now, as loading reaches only what is registered. It
    // also fills font_, which ShowFont needs.
    LoadSettings();
    SetDialogFont(*this);
    ApplyForceWhiteSpace(*this);
    ShowFont();
  }

  // Runs when the user confirms. Without a successful print it returns before QDialog::accept, so
  // the window stays open with the choices in it and nothing is remembered.
  void accept() override {
    Guard([this] {
      TORVConfigFile settings;
      fields_.StoreAll(*settings.Top());
      if (!actions_.Print(PrintOptions(*settings.Top()), this)) return;
      LastPrinted() = fileName_;
      StoreRemembered([&] { settings.SaveToRegistry(settingsKey); });
      QDialog::accept();
    });
  }

 private:
  void LoadSettings() {
    TORVConfigFile settings;
    try {
      settings.LoadFromRegistry(settingsKey);
    } catch (const ERegistryException&) {  // the first time
    }
    if (fileName_ != LastPrinted()) {
      // Lines and pages were chosen for that text: most of another one would be missing.
      PrintOptions stored(*settings.Top());
      // These assignments go through to the settings from which the controls are loaded below. The
      // end values stay: a range of 10 to 20 becomes one from 1 without an end, with 20 still in
      // the disabled box.
      stored.Line.Start = 1;
      stored.Line.Limited = false;
      stored.Page.Start = 1;
      stored.Page.Limited = false;
      stored.Page.Option = poBoth;
    }
    fields_.Load(*settings.Top());
  }

  template <class Control>
  static Control* Named(Control* control, const char* name) {
    control->setObjectName(QLatin1String(name));
    return control;
  }

  // Shows a control only as usable while the box is checked.
  static void Follow(QCheckBox* box, const std::vector<QWidget*>& controls) {
    // Captured by value, as the list of controls is gone when the box is toggled later.
    const auto follow = [=](bool on) {
      for (QWidget* control : controls) control->setEnabled(on);
    };
    connect(box, &QCheckBox::toggled, box, follow);
    // The signal comes only with a change, so the state at the start has to be applied by hand.
    follow(box->isChecked());
  }

  // Radio buttons for the numbers from `first` on.
  QLayout* Choice(const Setting<int>& setting, int first,
                  const std::vector<std::pair<QString, const char*>>& captions) {
    auto* row = new QHBoxLayout;
    auto* group = new QButtonGroup(this);
    for (const auto& [caption, name] : captions) {
      auto* button = Named(new QRadioButton(caption), name);
      // The buttons already in the group give the next number: from 1 on, three captions get 1, 2
      // and 3. The order of the captions therefore decides what is stored.
      group->addButton(button, first + static_cast<int>(group->buttons().size()));
      row->addWidget(button);
    }
    row->addStretch();
    fields_.Add<int>(
        setting, *group->button(first), [group] { return group->checkedId(); },
        [group](int value) {
          if (QAbstractButton* button = group->button(value)) button->setChecked(true);
        });
    return row;
  }

  QWidget* FontGroup(const PrintOptions& usual) {
    auto* group = new QGroupBox(u"文字"_s);
    auto* rows = new QGridLayout(group);
    fontLabel_ = Named(new QLabel, "FontLb");
    fontLabel_->setMinimumWidth(180);
    // Ties a setting to a part of font_ and not to what a control shows; the label is only the
    // widget handed to fields_ with it. So ChooseFont needs to change font_ alone, and StoreAll
    // finds the new values there.
    const auto keep = [this](const auto& setting, auto TFont::*part) {
      using Value = std::remove_cvref_t<decltype(setting.Get())>;
      fields_.Add<Value>(
          setting, *fontLabel_, [this, part] { return static_cast<Value>(font_.*part); },
          [this, part](const Value& value) { font_.*part = value; });
    };
    keep(usual.Font.Name, &TFont::Name);
    keep(usual.Font.Charset, &TFont::Charset);
    keep(usual.Font.Size, &TFont::Size);
    keep(usual.Font.Style, &TFont::Style);
    rows->addWidget(fontLabel_, 0, 0, 1, 2);
    rows->addWidget(MakeButton(u"変更"_s, "FontModifyBtn", [this] { ChooseFont(); }), 0, 2);

    fixed_ = fields_.Switch(usual.Font.Fixed, u"等幅"_s);
    auto* fixedLabel = new QLabel(u"文字間pt:"_s);
    auto* fixedPoints = Named(fields_.Number(usual.Font.FixedPoints), "FixedEd");
    rows->addWidget(fixed_, 1, 0);
    rows->addWidget(fixedLabel, 1, 1, Qt::AlignRight);
    rows->addWidget(fixedPoints, 1, 2);
    Follow(fixed_, {fixedLabel, fixedPoints});
    rows->addWidget(new QLabel(u"縁取りpt:"_s), 2, 1, Qt::AlignRight);
    rows->addWidget(Named(fields_.Number(usual.Font.OutlinePoints), "OutlineEd"), 2, 2);

    auto* colours = fields_.Switch(usual.Option.ColorPrint, u"カラー印刷"_s);
    auto* wallpaper = fields_.Switch(usual.Option.Background, u"壁紙表示"_s);
    auto* indicator = new QLabel(u"インジケータ色:"_s);
    auto* picker = Named(new TColorPickerButton(actions_.ChooseColour), "IndicatorColorBtn");
    fields_.Add<TColor>(
        usual.Option.IndicatorColor, *picker, [picker] { return picker->SelectionColor(); },
        [picker](TColor colour) { picker->SetSelectionColor(colour); });
    rows->addWidget(colours, 3, 0, 1, 2);
    rows->addWidget(wallpaper, 3, 2);
    rows->addWidget(indicator, 4, 1, Qt::AlignRight);
    rows->addWidget(picker, 4, 2);
    // In black and white, wallpaper and indicator colour have no effect, so they cannot be changed
    // then.
    Follow(colours, {wallpaper, indicator, picker});
    rows->addWidget(fields_.Switch(usual.Option.WordBreak, u"単語折り返し"_s), 5, 0, 1, 3);
    rows->setRowStretch(6, 1);
    return group;
  }

  // From a first one to a last one that counts only when it is checked.
  template <class Section>
  void AddRange(QGridLayout& rows, const Section& range, const QString& from, const char* fromName, const QString& to,
                const char* limitedName, const char* toName) {
    // Here rowCount() opens a new row, and rowCount() - 1 then stays in it. An empty grid already
    // counts as one row, so there the range begins in row 1.
    rows.addWidget(new QLabel(from), rows.rowCount(), 0);
    rows.addWidget(Named(fields_.Number(range.Start), fromName), rows.rowCount() - 1, 1);
    QCheckBox* limited = Named(fields_.Switch(range.Limited, to), limitedName);
    QSpinBox* end = Named(fields_.Number(range.End), toName);
    rows.addWidget(limited, rows.rowCount(), 0);
    rows.addWidget(end, rows.rowCount() - 1, 1);
    rows.setColumnStretch(1, 1);
    Follow(limited, {end});
  }

  QWidget* LineGroup(const PrintOptions& usual) {
    auto* group = new QGroupBox(u"行番号設定"_s);
    auto* rows = new QGridLayout(group);
    rows->addWidget(Named(fields_.Switch(usual.Line.Display, u"行番号表示"_s), "LineDispCBox"), 0, 0, 1, 2);
    AddRange(*rows, usual.Line, u"開始行番号:"_s, "StartLineEd", u"終了行番号:"_s, "EndLineCBox", "EndLineEd");
    return group;
  }

  QWidget* PageGroup(const PrintOptions& usual) {
    auto* group = new QGroupBox(u"ページ設定"_s);
    auto* rows = new QGridLayout(group);
    AddRange(*rows, usual.Page, u"開始ページ:"_s, "StartPageEd", u"終了ページ:"_s, "EndPageCBox", "EndPageEd");
    // CountPages compares the stored number with poBoth and poOdd, so the captions must follow the
    // order of those values.
    rows->addLayout(
        Choice(usual.Page.Option, poBoth,
               {{u"両面印刷"_s, "BothPageRB"}, {u"奇数ページ"_s, "OddPageRB"}, {u"偶数ページ"_s, "EvenPageRB"}}),
        rows->rowCount(), 0, 1, 2);
    return group;
  }

  QWidget* MarginGroup(const PrintOptions& usual) {
    auto* group = new QGroupBox(u"マージン(mm単位)"_s);
    auto* rows = new QGridLayout(group);
    int place = 0;
    const auto add = [&](const QString& caption, const Setting<int>& setting, const char* name) {
      // Two settings share a row, each with a label and a field. The top margin has place 2 and
      // goes to row 1, columns 0 and 1; the bottom one has place 3 and goes to row 1, columns 2
      // and 3.
      rows->addWidget(new QLabel(caption), place / 2, place % 2 * 2, Qt::AlignRight);
      rows->addWidget(Named(fields_.Number(setting), name), place / 2, place % 2 * 2 + 1);
      ++place;
    };
    add(u"左:"_s, usual.Margin.Left, "LeftMarginEd");
    add(u"右:"_s, usual.Margin.Right, "RightMarginEd");
    add(u"上:"_s, usual.Margin.Top, "TopMarginEd");
    add(u"下:"_s, usual.Margin.Bottom, "BottomMarginEd");
    add(u"行間:"_s, usual.Margin.Line, "LineMarginEd");
    rows->setRowStretch(3, 1);
    return group;
  }

  QWidget* ColumnGroup(const PrintOptions& usual) {
    auto* group = new QGroupBox(u"段組"_s);
    auto* rows = new QVBoxLayout(group);
    // The number of the button is the number of columns, by which SetUpPage divides the width.
    rows->addLayout(Choice(usual.Column.Count, 1,
                           {{u"一段"_s, "ColumnOneRB"}, {u"二段"_s, "ColumnTwoRB"}, {u"三段"_s, "ColumnThreeRB"}}));
    auto* margin = new QHBoxLayout;
    margin->addWidget(new QLabel(u"マージン(mm単位):"_s));
    margin->addWidget(Named(fields_.Number(usual.Column.Margin), "ColumnMarginEd"));
    margin->addStretch();
    rows->addLayout(margin);
    rows->addStretch();
    return group;
  }

  QWidget* HeaderGroup(const QString& title, const QString& name, const PrintOptions::HeaderSection& section) {
    auto* group = new QGroupBox(title);
    auto* rows = new QFormLayout(group);
    auto* place = Named(new QWidget, (name.toLatin1() + "LocationRG").data());
    QLayout* places =
        Choice(section.Location, haNone, {{u"なし"_s, ""}, {u"左寄"_s, ""}, {u"中央"_s, ""}, {u"右寄"_s, ""}});
    places->setContentsMargins(0, 0, 0, 0);
    place->setLayout(places);
    rows->addRow(u"位置:"_s, place);
    rows->addRow(u"インジケータ:"_s, Named(fields_.Text(section.Indicator), (name.toLatin1() + "IndicatorEd").data()));
    return group;
  }

  QLayout* Buttons() {
    auto* row = new QHBoxLayout;
    row->addWidget(MakeButton(u"設定(&T)..."_s, "SettingBtn", [this] { actions_.SetUpPrinter(this); }));
    row->addWidget(MakeButton(u"プレビュー(&P)..."_s, "PreviewBtn", [this] {
      TORVConfigFile settings;
      // A preview uses the values now in the controls, but saves nothing and leaves LastPrinted
      // alone.
      fields_.StoreAll(*settings.Top());
      actions_.Preview(PrintOptions(*settings.Top()), this);
    }));
    auto* help = MakeButton(u"ヘルプ(F1)"_s, "HelpBtn", [] {
      ShowMessageBox(FromUnicode(u"インジケータ に利用出来るキーワードは以下の通りです。\r\n"
                                 u"%p  ページ番号\r\n%f  ファイル名パス付き\r\n%F  ファイル名パス無し\r\n"
                                 u"%y  年\r\n%m  月\r\n%d  日\r\n%t  時間"),
                     FromUnicode(u"ヘルプ"), MB_OK | MB_ICONINFORMATION);
    });
    help->setShortcut(Qt::Key_F1);
    row->addWidget(help);
    row->addStretch();
    auto* print = Named(new QPushButton(u"印刷(&O)"_s), "OkBtn");
    // QDialog::accept is virtual, so the click runs the override above. Enter does the same, as
    // this is the default button.
    connect(print, &QPushButton::clicked, this, &QDialog::accept);
    print->setDefault(true);
    row->addWidget(print);
    row->addWidget(MakeButton(u"キャンセル"_s, "CancelBtn", [this] { reject(); }));
    print->setFocus();
    return row;
  }

  void ChooseFont() {
    QFontDialog dialog(WithListedNames(ToQFont(font_, fixed_->isChecked())), this);
    SetDialogFont(dialog);
    if (fixed_->isChecked()) OfferFixedFonts(dialog);
    if (dialog.exec() != QDialog::Accepted) return;
    const QFont chosen = dialog.selectedFont();
    font_.Name = FromUnicode(chosen.family());
    // Sizes are whole points from 1 up: 9.4 becomes 9, and the -1 that Qt gives for a font set in
    // pixels becomes 1. The character set is not taken over, so the loaded one stays.
    font_.Size = std::max(1, qRound(chosen.pointSizeF()));
    font_.Style = StylesOf(chosen);
    ShowFont();
  }

  void ShowFont() {
    fontLabel_->setText(u"%1 %2pt"_s.arg(ToUnicode(font_.Name)).arg(font_.Size));
    // As large as there is room for.
    TFont shown = font_;
    // Only the sample is capped: a 36pt font is drawn in 14pt, while its caption and font_ still
    // say 36.
    shown.Size = std::min(font_.Size, 14);
    fontLabel_->setFont(ToQFont(shown, fixed_->isChecked()));
  }

  const std::string fileName_;
  // Not owned and not copied: the caller's functions must live until the dialog has closed.
  const PrintActions& actions_;
  SettingFields fields_;
  TFont font_;
  QLabel* fontLabel_ = nullptr;
  QCheckBox* fixed_ = nullptr;
};

}  // namespace

bool ShowPrintSetup(const std::string& fileName, const PrintActions& actions, QWidget* owner) {
  return TPrintSetupDlg(fileName, actions, owner).exec() == QDialog::Accepted;
}

}  // namespace vexlor
