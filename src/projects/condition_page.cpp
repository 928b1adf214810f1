#include "controls/path_edit_dialog.h"
#include "foundation/character_codes.h"
#include "foundation/settings_store.h"
#include "foundation/text_converter.h"
#include "foundation/text_helpers.h"
#include "platform/errors.h"
#include "platform/text.h"
#include "projects/control_code_dialog.h"
#include "projects/options_page.h"

namespace vexlor {

namespace {

constexpr const char* MarkPolicies[] = {"AlwaysOff", "AlwaysOn", "OffButInherit", "OnButInherit"};
constexpr const char16_t* MarkPolicyTexts[] = {u"すべてのファイル→無効", u"すべてのファイル→出力",
                                               u"既存ファイルから継承　新規ファイル→無効",
                                               u"既存ファイルから継承　新規ファイル→出力"};

// Where sources are looked for, and how the code of a file is found out.
class ConditionPage : public ProjectOptionsPage {
 public:
  ConditionPage() {
    sourcePath_ = new QLineEdit(QStringLiteral("%PROJECT_DIR%"));
    sourcePath_->setObjectName(QStringLiteral("SourcePathEd"));
    auto* edit = new QPushButton(QStringLiteral("..."));
    edit->setAutoDefault(false);
    edit->setFixedWidth(28);
    connect(edit, &QPushButton::clicked, this, [this] { Guard([this] { EditSourcePath(); }); });
    auto* pathRow = new QHBoxLayout;
    pathRow->addWidget(sourcePath_);
    pathRow->addWidget(edit);
    auto* pathLabel =
        new QLabel(QStringLiteral("ソース検索パス(&P) (カーソル位置のファイル名を開くコマンドが検索するパス):"));
    pathLabel->setBuddy(sourcePath_);

    recognize_ = new QCheckBox(QStringLiteral("文字コードを自動認識する(&R)"));
    recognize_->setObjectName(QStringLiteral("RecognizeCharCodeCBox"));
    recognize_->setChecked(true);
    includeUtf16_ = new QCheckBox(QStringLiteral("&UTF-16を認識対象に含める"));
    includeUtf16_->setObjectName(QStringLiteral("IncludeUTF16CheckBox"));
    includeUtf16_->setChecked(true);
    shiftJis_ = new QRadioButton(QStringLiteral("Shift&JISとして認識"));
    euc_ = new QRadioButton(QStringLiteral("&EUCとして認識"));
    byLineBreak_ = new QRadioButton(QStringLiteral("改行コードで認識 (&LFコードをEUCとみなす)"));
    byLineBreak_->setChecked(true);
    newFile_ = new QComboBox;
    newFile_->setObjectName(QStringLiteral("NewFileDefaultCharCodeComboBox"));
    for (const std::string& name : CharCodeNames()) newFile_->addItem(ToUnicode(name));
    newFile_->setCurrentText(QStringLiteral("UTF-8 LF"));
    utf8Mark_ = MarkPolicyBox(2);
    utf16Mark_ = MarkPolicyBox(3);

    dependent_ = new QWidget;
    auto* codes = new QFormLayout(dependent_);
    codes->setContentsMargins(18, 0, 0, 0);
    codes->addRow(includeUtf16_);
    codes->addRow(new QLabel(QStringLiteral("ShiftJISであるか EUCであるか 判別できなかった場合:")));
    for (QRadioButton* choice : {shiftJis_, euc_, byLineBreak_}) codes->addRow(choice);
    codes->addRow(QStringLiteral("新規ファイルの文字コード(&N):"), newFile_);
    codes->addRow(QStringLiteral("UTF-8のBOM(&8):"), utf8Mark_);
    codes->addRow(QStringLiteral("UTF-16のBOM(&6):"), utf16Mark_);
    connect(recognize_, &QCheckBox::toggled, this, [this](bool on) {
      dependent_->setEnabled(on);
      if (!on) includeUtf16_->setChecked(true);
    });

    auto* controls = new QPushButton(QStringLiteral("制御文字の設定(&C)..."));
    controls->setAutoDefault(false);
    connect(controls, &QPushButton::clicked, this, [this] {
      Guard([this] {
        std::uint32_t codes = JConvert::HexListToCodeSet(controlCodes_);
        if (TControlCodeDlg(this).Execute(codes)) controlCodes_ = JConvert::CodeSetToHexList(codes);
      });
    });

    auto* layout = new QVBoxLayout(this);
    layout->addWidget(pathLabel);
    layout->addLayout(pathRow);
    layout->addSpacing(12);
    layout->addWidget(recognize_);
    layout->addWidget(dependent_);
    layout->addStretch();
    layout->addWidget(controls, 0, Qt::AlignRight);
  }

  void Load(TORVConfigElement& options, bool isScheme) override {
    auto text = [&](const char* name, const QString& present) {
      return ToUnicode(options.ReadString(name, FromUnicode(present)));
    };
    auto check = [&](const char* name, QAbstractButton& button) { return options.ReadBool(name, button.isChecked()); };
    sourcePath_->setText(text("SourcePath", sourcePath_->text()));
    includeUtf16_->setChecked(check("RecognizeCharCodeIncludeUTF16", *includeUtf16_));
    recognize_->setChecked(check("RecognizeCharCode", *recognize_));
    const bool euc = check("RecognizeCharCodeForceEUC", *euc_);
    const bool lineBreak = check("RecognizeCharCodeForceLF", *byLineBreak_);
    (euc ? euc_ : lineBreak ? byLineBreak_ : shiftJis_)->setChecked(true);
    if (const int found =
            newFile_->findText(text("RecognizeCharCodeNewFileDefault", newFile_->currentText()), Qt::MatchFixedString);
        found >= 0)
      newFile_->setCurrentIndex(found);
    for (auto [box, name, standard] : {std::tuple(utf8Mark_, "RecognizeCharCodeUTF8WriteBOM", 2),
                                       std::tuple(utf16Mark_, "RecognizeCharCodeUTF16WriteBOM", 3)}) {
      const std::string word = options.ReadString(name, "");
      if (word.empty() && !isScheme) box->setCurrentIndex(standard);
      for (int i = 0; i < int(std::size(MarkPolicies)); ++i)
        if (word == MarkPolicies[i]) box->setCurrentIndex(i);
    }
    controlCodes_ = options.ReadString("ReadableControlCodes", controlCodes_);
  }

  void Save(TORVConfigElement& options, unsigned sections) override {
    if (sections & osSourcePath) options.WriteString("SourcePath", FromUnicode(sourcePath_->text()));
    if (sections & osCharCodes) {
      options.WriteBool("RecognizeCharCode", recognize_->isChecked());
      options.WriteBool("RecognizeCharCodeIncludeUTF16", includeUtf16_->isChecked());
      options.WriteBool("RecognizeCharCodeForceEUC", euc_->isChecked());
      options.WriteBool("RecognizeCharCodeForceLF", byLineBreak_->isChecked());
      options.WriteString("RecognizeCharCodeNewFileDefault", FromUnicode(newFile_->currentText()));
      options.WriteString("RecognizeCharCodeUTF8WriteBOM", MarkPolicies[utf8Mark_->currentIndex()]);
      options.WriteString("RecognizeCharCodeUTF16WriteBOM", MarkPolicies[utf16Mark_->currentIndex()]);
    }
    if (sections & osControlCodes) options.WriteString("ReadableControlCodes", controlCodes_);
  }

 private:
  static QComboBox* MarkPolicyBox(int index) {
    auto* box = new QComboBox;
    for (const char16_t* text : MarkPolicyTexts) box->addItem(QString::fromUtf16(text));
    box->setCurrentIndex(index);
    return box;
  }

  void EditSourcePath() {
    std::string path = FromUnicode(sourcePath_->text());
    if (!TPathEditDlg(this).Execute(FromUnicode(u"ソース検索パス"), path, BrowsePathEditFolder)) return;
    sourcePath_->setText(ToUnicode(path));
    sourcePath_->selectAll();
  }

  QLineEdit* sourcePath_;
  QCheckBox *recognize_, *includeUtf16_;
  QWidget* dependent_;  // what only matters while codes are recognized
  QRadioButton *shiftJis_, *euc_, *byLineBreak_;
  QComboBox *newFile_, *utf8Mark_, *utf16Mark_;
  std::string controlCodes_ = "05,07,08,0B,0C,1A";
};

}  // namespace

std::unique_ptr<ProjectOptionsPage> MakeConditionPage() {
  return std::make_unique<ConditionPage>();
}

}  // namespace vexlor
