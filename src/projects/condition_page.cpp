/*
 * Builds an options page for the source search path, the recognition of character codes and the
 * control characters allowed in texts. The constructor ties each setting to a control or a pair of
 * functions, in three groups of fields; Load and Save then just pass a configuration element to
 * these groups. Changes made on the page or in the two dialogs it opens stay in the controls and
 * in `controlCodes_` until Save is called.
 */
#include "controls/dialog_buttons.h"
#include "controls/path_edit_dialog.h"
#include "controls/setting_fields.h"
#include "foundation/char_code_settings.h"
#include "foundation/character_codes.h"
#include "foundation/text_converter.h"
#include "platform/errors.h"
#include "platform/text.h"
#include "projects/control_code_dialog.h"
#include "projects/options_page.h"
#include "workbench/project_settings.h"

namespace vexlor {

namespace {

// The order must match that of `policies` in the constructor, as the two lists are paired by
// position.
const std::vector<std::string> MarkPolicies = {"AlwaysOff", "AlwaysOn", "OffButInherit", "OnButInherit"};

// Where sources are looked for, and how the code of a file is found out.
class ConditionPage : public ProjectOptionsPage {
 public:
  ConditionPage() {
    const ProjectSettings usual(*NoSettings().Top());
    const CharCodeSettings codes(*NoSettings().Top());
    sourcePath_ = path_.Text(usual.SourcePath);
    QPushButton* edit = MakeButton(u"..."_s, "", [this] { EditSourcePath(); });
    edit->setFixedWidth(28);
    auto* pathRow = new QHBoxLayout;
    pathRow->addWidget(sourcePath_);
    pathRow->addWidget(edit);
    // The label's shortcut moves the focus to its buddy, the path field.
    auto* pathLabel = new QLabel(u"ソース検索パス(&P) (カーソル位置のファイル名を開くコマンドが検索するパス):"_s);
    pathLabel->setBuddy(sourcePath_);

    QCheckBox* recognize = codes_.Switch(codes.RecognizeCharCode, u"文字コードを自動認識する(&R)"_s);
    QCheckBox* utf16 = codes_.Switch(codes.IncludeUTF16, u"&UTF-16を認識対象に含める"_s);
    auto* shiftJis = new QRadioButton(u"Shift&JISとして認識"_s);
    auto* euc = new QRadioButton(u"&EUCとして認識"_s);
    auto* byLineBreak = new QRadioButton(u"改行コードで認識 (&LFコードをEUCとみなす)"_s);

    // One parent for these rows lets a single setEnabled call reach them all, and makes the three
    // radio buttons exclude each other.
    auto* dependent = new QWidget;  // what only matters while codes are recognized
    auto* rows = new QFormLayout(dependent);
    rows->setContentsMargins(18, 0, 0, 0);
    rows->addRow(utf16);
    rows->addRow(new QLabel(u"ShiftJISであるか EUCであるか 判別できなかった場合:"_s));
    for (QRadioButton* choice : {shiftJis, euc, byLineBreak}) rows->addRow(choice);
    // Three choices in two switches.
    codes_.Add<bool>(
        codes.ForceLF, *byLineBreak, [=] { return byLineBreak->isChecked(); },
        [=](bool on) { (on ? byLineBreak : shiftJis)->setChecked(true); });
    codes_.Add<bool>(
        codes.ForceEUC, *euc, [=] { return euc->isChecked(); },
        [=](bool on) {
          // Off changes nothing here, or it would undo the choice that ForceLF has just made. The
          // two setters therefore depend on their order.
          if (on) euc->setChecked(true);
        });
    const QStringList policies = {u"すべてのファイル→無効"_s, u"すべてのファイル→出力"_s,
                                  u"既存ファイルから継承　新規ファイル→無効"_s,
                                  u"既存ファイルから継承　新規ファイル→出力"_s};
    QStringList names;
    for (const std::string& name : CharCodeNames()) names += ToUnicode(name);
    rows->addRow(u"新規ファイルの文字コード(&N):"_s, codes_.Choice(codes.NewFileDefault, CharCodeNames(), names));
    rows->addRow(u"UTF-8のBOM(&8):"_s, codes_.Choice(codes.UTF8WriteBOM, MarkPolicies, policies));
    rows->addRow(u"UTF-16のBOM(&6):"_s, codes_.Choice(codes.UTF16WriteBOM, MarkPolicies, policies));
    // Turning recognition off also checks UTF-16, and turning it on again doesn't bring back the
    // earlier choice.
    connect(recognize, &QCheckBox::toggled, this, [=](bool on) {
      dependent->setEnabled(on);
      if (!on) utf16->setChecked(true);
    });

    // The dialog works on a set of bits, while the setting is kept as hexadecimal text. The text
    // is replaced only after the user confirms, so cancelling keeps it character for character.
    QPushButton* controls = MakeButton(u"制御文字の設定(&C)..."_s, "", [this] {
      std::uint32_t set = JConvert::HexListToCodeSet(controlCodes_);
      if (TControlCodeDlg(this).Execute(set)) controlCodes_ = JConvert::CodeSetToHexList(set);
    });
    // No control shows this value, so the field reads and writes the member, and the button stands
    // as its control.
    controls_.Add<std::string>(
        usual.ReadableControlCodes, *controls, [this] { return controlCodes_; },
        [this](const std::string& text) { controlCodes_ = text; });

    auto* layout = new QVBoxLayout(this);
    layout->addWidget(pathLabel);
    layout->addLayout(pathRow);
    layout->addSpacing(12);
    layout->addWidget(recognize);
    layout->addWidget(dependent);
    layout->addStretch();
    layout->addWidget(controls, 0, Qt::AlignRight);
  }

  // The three groups are loaded alike; a scheme goes through LoadStored instead of Load.
  void Load(TORVConfigElement& options, bool isScheme) override {
    for (SettingFields* fields : {&path_, &codes_, &controls_})
      isScheme ? fields->LoadStored(options) : fields->Load(options);
  }

  // Each bit writes one whole group. With osSourcePath and osControlCodes set, the character code
  // settings in `options` stay as they are.
  void Save(TORVConfigElement& options, unsigned sections) override {
    if (sections & osSourcePath) path_.StoreAll(options);
    if (sections & osCharCodes) codes_.StoreAll(options);
    if (sections & osControlCodes) controls_.StoreAll(options);
  }

 private:
  // The dialog edits a copy of the path. Confirming puts it into the field, from where Save takes
  // it.
  void EditSourcePath() {
    std::string path = FromUnicode(sourcePath_->text());
    if (!TPathEditDlg(this).Execute(FromUnicode(u"ソース検索パス"), path, BrowsePathEditFolder)) return;
    sourcePath_->setText(ToUnicode(path));
    sourcePath_->selectAll();
  }

  // They are separate because Save can store each without the others.
  SettingFields path_, codes_, controls_;
  QLineEdit* sourcePath_;
  // Hexadecimal text, as the setting has it; the functions given to `controls_` reach it through
  // `this`.
  std::string controlCodes_;
};

}  // namespace

// The class is local to this source, so callers get the page through its base class.
std::unique_ptr<ProjectOptionsPage> MakeConditionPage() {
  return std::make_unique<ConditionPage>();
}

}  // namespace vexlor
