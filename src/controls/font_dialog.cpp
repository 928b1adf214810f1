/*
 * Lets the user choose a font and shows each change at once in a sample, which is either an editor
 * or a line of text. The constructor builds the fields and joins their signals to ShowSample,
 * which reads them through Chosen. Execute and ExecuteFont prepare the dialog and leave the rest
 * to Run, which shows the rows that apply, calls ChangeComposition and opens the dialog. The flag
 * plain_ tells the two uses apart and steers what the helpers return, so it must be set before Run
 * and stay until Chosen has read the result.
 */
#include "controls/font_dialog.h"

#include "controls/auto_complete_combo_box.h"
#include "controls/dialog_buttons.h"
#include "editor/editor.h"
#include "editor/editor_lines.h"
#include "foundation/dialog_look.h"
#include "platform/text.h"

namespace vexlor {

namespace {

constexpr char16_t SampleLines[] =
    u"AaBbCc 0123456789 (O0 Il1 {}[] ;:,.)\r\n"
    u"あいうえお　アイウエオ ｱｲｳｴｵ 日本語の文章\r\n"
    u"if (name == \"文字列\") return; // コメント";

// Goes down to the larger number, as a list of sizes does.
class PitchField : public QSpinBox {
 public:
  PitchField() { setButtonSymbols(NoButtons); }

  // The Up key arrives here as +1 and lowers the value, so 3 becomes 2. QSpinBox::stepBy still
  // keeps the result within the range.
  void stepBy(int steps) override { QSpinBox::stepBy(-steps); }

 protected:
  // At its lowest value a QSpinBox refuses the step down, but here that step raises the value.
  // Both directions stay open, and the range is kept by stepBy.
  StepEnabled stepEnabled() const override { return StepUpEnabled | StepDownEnabled; }
  void keyPressEvent(QKeyEvent* event) override {
    if (event->key() == Qt::Key_Space)
      focusNextChild();
    else
      QSpinBox::keyPressEvent(event);
  }
};

// The wheel finds the sizes between those of its list, too.
class SizeField : public QComboBox {
 protected:
  void wheelEvent(QWheelEvent* event) override {
    // One event moves the size by one, however far the wheel has turned: from 12, up gives 11 and
    // down gives 13. A typed 60 becomes 48 either way, and an empty field counts as 0 and becomes
    // 8.
    if (const int delta = event->angleDelta().y())
      setCurrentText(QString::number(std::clamp(currentText().toInt() + (delta > 0 ? -1 : 1), 8, 48)));
    event->accept();
  }
};

// A click shows the font on the page of a field, the next one on that of the dialog.
class SampleText : public QLabel {
 public:
  using QLabel::QLabel;

 protected:
  void mousePressEvent(QMouseEvent*) override {
    // The role is the only state: a label doesn't start with Base, so the first click turns the
    // page on. Without the fill, the ground of the dialog shows through.
    const bool onField = backgroundRole() != QPalette::Base;
    setAutoFillBackground(onField);
    setBackgroundRole(onField ? QPalette::Base : QPalette::Window);
    setForegroundRole(onField ? QPalette::Text : QPalette::WindowText);
  }
};

template <class Widget>
Widget* Named(Widget* widget, const char* name) {
  widget->setObjectName(QString::fromLatin1(name));
  return widget;
}

}  // namespace

TFontSettingDlg::TFontSettingDlg(QWidget* owner) : QDialog(owner) {
  setObjectName(u"FontSettingDlg"_s);
  setWindowTitle(u"フォントの設定"_s);
  auto* rows = new QGridLayout;
  // A single field fills its column; several fields keep together at the left, as a stretch
  // follows them.
  const auto addRow = [rows](const QString& caption, QWidget* buddy, std::initializer_list<QWidget*> fields) {
    auto* label = new QLabel(caption);
    label->setBuddy(buddy);
    const int row = rows->rowCount();
    rows->addWidget(label, row, 0);
    auto* line = new QHBoxLayout;
    for (QWidget* field : fields) line->addWidget(field);
    if (fields.size() > 1) line->addStretch();
    rows->addLayout(line, row, 1);
    return label;
  };
  composition_ = Named(new QComboBox, "CompositionCombo");
  composition_->addItems({u"シングルフォント"_s, u"マルチフォント(欧文+和文)"_s});
  compositionLabel_ = addRow(u"構成(&C):"_s, composition_, {composition_});
  font_ = Named(new TAutoCompleteComboBox, "FontCombo");
  fontLabel_ = addRow({}, font_, {font_});
  kanjiFont_ = Named(new TAutoCompleteComboBox, "KanjiFontCombo");
  kanjiFontLabel_ = addRow(u"和文フォント(&K):"_s, kanjiFont_, {kanjiFont_});
  size_ = Named(new SizeField, "SizeCombo");
  size_->setEditable(true);
  size_->setValidator(new QIntValidator(1, 999, size_));
  for (const int size : {8, 9, 10, 11, 12, 14, 16, 18, 20, 22, 24, 26, 28, 36, 48})
    size_->addItem(QString::number(size));
  // The empty widget makes this a row of two fields, so that it gets the stretch and the size box
  // doesn't fill the column.
  addRow(u"サイズ(&S):"_s, size_, {size_, new QWidget});
  const QString keys = u"(上下矢印キーで調整)"_s;
  xPitch_ = AddPitch("XPitchEd", 0, 48, u"Xﾋﾟｯﾁ"_s + keys);
  yPitch_ = AddPitch("YPitchEd", 0, 48, u"Yﾋﾟｯﾁ"_s + keys);
  pitchLabel_ = addRow(u"ﾋﾟｯﾁ(&P):"_s, xPitch_, {xPitch_, yPitch_});
  kanjiXMargin_ = AddPitch("KanjiXMarginEd", -24, 24, u"Xﾏｰｼﾞﾝ"_s + keys);
  kanjiYMargin_ = AddPitch("KanjiYMarginEd", -24, 24, u"Yﾏｰｼﾞﾝ"_s + keys);
  kanjiSizeMargin_ = AddPitch("KanjiSizeMarginEd", -24, 24, u"ｻｲｽﾞﾏｰｼﾞﾝ"_s + keys);
  kanjiMarginLabel_ = addRow(u"和文ﾏｰｼﾞﾝ(&M):"_s, kanjiXMargin_, {kanjiXMargin_, kanjiYMargin_, kanjiSizeMargin_});
  rows->setColumnStretch(1, 1);

  sampleEditor_ = Named(new TEditor, "SampleEditor");
  sampleEditor_->Lines().SetTextStr(FromUnicode(QStringView(SampleLines)));
  sampleEditor_->setMinimumSize(460, 120);
  sampleText_ = Named(new SampleText(u"98765 AaOgZz あ亜アｱ 01234"_s), "SampleTextPanel");
  sampleText_->setAlignment(Qt::AlignCenter);
  sampleText_->setMinimumSize(460, 90);
  auto* sample = new QGroupBox(u"フォント見本"_s);
  auto* sampleRows = new QVBoxLayout(sample);
  sampleRows->addWidget(sampleEditor_);
  sampleRows->addWidget(sampleText_);

  auto* layout = new QVBoxLayout(this);
  layout->addLayout(rows);
  layout->addWidget(sample, 1);
  layout->addWidget(MakeDialogButtons(*this));

  // Connected only after the boxes are filled, as the first item added already changes index and
  // text, and the handlers need the fields and samples to exist.
  connect(composition_, &QComboBox::currentIndexChanged, this, [this] {
    if (!TwoFonts()) font_->setCurrentText(kanjiFont_->currentText());  // the one that has all characters stays
    ChangeComposition();
  });
  for (QComboBox* box : {static_cast<QComboBox*>(font_), static_cast<QComboBox*>(kanjiFont_), size_})
    connect(box, &QComboBox::currentTextChanged, this, [this] { ShowSample(); });
  SetDialogFont(*this);
  ApplyForceWhiteSpace(*this, {sampleEditor_});
}

QSpinBox* TFontSettingDlg::AddPitch(const char* name, int lowest, int highest, const QString& hint) {
  auto* field = Named(new PitchField, name);
  field->setRange(lowest, highest);
  field->setToolTip(hint);
  connect(field, &QSpinBox::valueChanged, this, [this] { ShowSample(); });
  return field;
}

bool TFontSettingDlg::TwoFonts() const {
  return !plain_ && composition_->currentIndex() == 1;
}

// A single font has to draw Japanese, too, so it is picked from the Kanji kind. Only beside a
// second font may it be a Latin one.
FontKind TFontSettingDlg::KindOfFont() const {
  return plain_ ? FontKind::Any : TwoFonts() ? FontKind::Latin : FontKind::Kanji;
}

// Fits lists, captions and visible rows to the number of fonts. With one font the Japanese box is
// hidden but keeps its text, so going back to two fonts finds that name again.
void TFontSettingDlg::ChangeComposition() {
  const auto offer = [](TAutoCompleteComboBox& box, FontKind kind) {
    // Read before clear(), which empties the text as well.
    const std::string name = box.Text();
    box.clear();
    box.OnNeedItems = [&box, kind] { box.addItems(InstalledFonts(kind)); };  // many fonts have to be measured for that
    box.SetText(ValidFont(kind, name));
  };
  offer(*font_, KindOfFont());
  fontLabel_->setText(TwoFonts() ? u"欧文フォント(&F):"_s : u"フォント(&F):"_s);
  for (QWidget* widget : std::initializer_list<QWidget*>{kanjiFontLabel_, kanjiFont_, kanjiMarginLabel_, kanjiXMargin_,
                                                         kanjiYMargin_, kanjiSizeMargin_})
    widget->setVisible(TwoFonts());
  if (TwoFonts()) offer(*kanjiFont_, FontKind::Kanji);
  ShowSample();
}

// A name that isn't installed gives way to one that is.
EditorFont TFontSettingDlg::Chosen() const {
  // While the user retypes the size the field can be empty, which gives 0; the size that Run was
  // given then stands in. An empty kanjiName means a single font, and Execute reads it back in
  // that sense.
  const int size = size_->currentText().toInt();
  return {.font = {.Name = ValidFont(KindOfFont(), font_->Text()),
                   .Size = size > 0 ? size : usualSize_,
                   .Charset = TwoFonts() ? 0 : 128},
          .kanjiName = TwoFonts() ? ValidKanjiFontName(kanjiFont_->Text()) : std::string(),
          .xPitch = xPitch_->value(),
          .yPitch = yPitch_->value(),
          .kanjiXMargin = kanjiXMargin_->value(),
          .kanjiYMargin = kanjiYMargin_->value(),
          .kanjiSizeMargin = kanjiSizeMargin_->value()};
}

void TFontSettingDlg::ShowSample() {
  const EditorFont chosen = Chosen();
  if (plain_) {
    sampleText_->setFont(ToQFont(chosen.font));
  } else {
    chosen.ApplyTo(*sampleEditor_);
  }
}

// Expects plain_ and, for editors, the composition, pitches and margins to be set by the caller.
bool TFontSettingDlg::Run(const TFont& font) {
  // Comes before the fields are set, since setting them runs ShowSample, and Chosen may need this
  // size.
  usualSize_ = font.Size;
  sampleEditor_->setVisible(!plain_);
  sampleText_->setVisible(plain_);
  for (QWidget* widget :
       std::initializer_list<QWidget*>{compositionLabel_, composition_, pitchLabel_, xPitch_, yPitch_})
    widget->setVisible(!plain_);
  font_->SetText(font.Name);
  size_->setCurrentText(QString::number(font.Size));
  // Called directly, because the composition box sends its signal only when its index changes, and
  // plain_ may have changed without that.
  ChangeComposition();
  findChild<QPushButton*>(u"OkBtn"_s)->setFocus();
  return exec() == Accepted;
}

bool TFontSettingDlg::Execute(EditorFont& font, TColor front, TColor back) {
  TFont colours = sampleEditor_->Font();
  colours.Color = front;
  sampleEditor_->SetFont(colours);
  sampleEditor_->SetColor(back);
  // A change here runs the handler, which may copy the Japanese font's name into font_ and replace
  // the text of kanjiFont_. Both names are therefore set afterwards, the one of font_ in Run.
  composition_->setCurrentIndex(!font.kanjiName.empty());
  kanjiFont_->SetText(font.kanjiName);
  xPitch_->setValue(font.xPitch);
  yPitch_->setValue(font.yPitch);
  kanjiXMargin_->setValue(font.kanjiXMargin);
  kanjiYMargin_->setValue(font.kanjiYMargin);
  kanjiSizeMargin_->setValue(font.kanjiSizeMargin);
  if (!Run(font.font)) return false;
  font = Chosen();
  return true;
}

bool TFontSettingDlg::ExecuteFont(TFont& font) {
  plain_ = true;
  const bool confirmed = Run(font);
  if (confirmed) {
    // Read while plain_ still holds, or the composition left from an earlier use would count. Just
    // these three members are copied, so the others, such as the colour, stay as the caller had
    // them.
    const TFont chosen = Chosen().font;
    font.Name = chosen.Name;
    font.Size = chosen.Size;
    font.Charset = chosen.Charset;
  }
  plain_ = false;
  return confirmed;
}

}  // namespace vexlor
