/*
 * Shows the control characters as a list with check boxes and translates between these and a set
 * of bits. The code of an entry isn't stored anywhere but in its text, from which BitOf reads it.
 * The constructor fills the list without check marks; Execute sets them from the caller's set,
 * runs the dialog and writes them back after a confirmation.
 */
#include "projects/control_code_dialog.h"

#include "controls/dialog_buttons.h"
#include "foundation/dialog_look.h"

namespace vexlor {

namespace {

// Tabs and line ends are always text.
constexpr const char16_t* Codes[] = {
    u"00h  NUL ^@  NULl（ヌル）",
    u"01h  SOH ^A  Start Of Heading（ヘッダ開始）",
    u"02h  STX ^B  Start of TeXt（テキスト開始）",
    u"03h  ETX ^C  End of TeXt（テキスト終了）",
    u"04h  EOT ^D  End Of Transmission（転送終了）",
    u"05h  ENQ ^E  ENQuiry（問合せ）",
    u"06h  ACK ^F  ACKnowledge（肯定応答）",
    u"07h  BEL ^G  BELl（ベル）",
    u"08h  BS  ^H  Back Space（後退）",
    u"0Bh  VT  ^K  Vertical Tabulation（垂直タブ）",
    u"0Ch  FF  ^L  Form Feed（改ページ）",
    u"0Eh  SO  ^N  Shift Out（シフトアウト）",
    u"0Fh  SI  ^O  Shift In（シフトイン）",
    u"10h  DLE ^P  Data Link Escape（伝送制御拡張）",
    u"11h  DC1 ^Q  Device Control 1（装置制御1）",
    u"12h  DC2 ^R  Device Control 2（装置制御2）",
    u"13h  DC3 ^S  Device Control 3（装置制御3）",
    u"14h  DC4 ^T  Device Control 4（装置制御4）",
    u"15h  NAK ^U  Negative AcKnowledge（否定応答）",
    u"16h  SYN ^V  SYNchronous idle（同期信号）",
    u"17h  ETB ^W  End of Transmission Block（転送ブロック終了）",
    u"18h  CAN ^X  CANcel（取消）",
    u"19h  EM  ^Y  End of Medium（媒体終端）",
    u"1Ah  SUB ^Z  SUBstitute（置換） または、End Of File (EOF)",
    u"1Bh  ESC ^[  ESCape（拡張）",
    u"1Ch  FS  ^\\  File Separator（ファイル分離）",
    u"1Dh  GS  ^]  Group Separator（グループ分離）",
    u"1Eh  RS  ^^  Record Separator（レコード分離）",
    u"1Fh  US  ^_  Unit Separator（ユニット分離）",
};

// The first two characters must be the code in hexadecimal: "0Bh" gives 11 and the bit 0x800. The
// highest, "1Fh", gives bit 31, which is why the 1 is unsigned.
std::uint32_t BitOf(const QListWidgetItem& item) {
  return 1u << item.text().left(2).toInt(nullptr, 16);
}

}  // namespace

TControlCodeDlg::TControlCodeDlg(QWidget* owner) : QDialog(owner) {
  setWindowTitle(u"制御文字の設定"_s);
  auto label = [](const QString& text) {
    auto* made = new QLabel(text);
    made->setWordWrap(true);
    return made;
  };
  list_ = new QListWidget;
  list_->setObjectName(u"BinaryCheckListBox"_s);
  // The row isn't the code, because 09h, 0Ah and 0Dh are left out: row 9 holds 0Bh.
  for (const char16_t* code : Codes) list_->addItem(QString::fromUtf16(code));
  auto* note = label(
      u"※ 文章を読み込む際、一般的なエンドマーカー 00h または、1Ah "
      "が検出された場合に強制的に読み込みを停止するのは仕様です。"_s);
  // A window background in the darker half of the lightness range gets a paler red, which stays
  // readable on it.
  const bool dark = palette().color(QPalette::Window).lightness() < 128;
  note->setStyleSheet(u"color: %1; font-weight: bold"_s.arg(dark ? u"#ff8a7a" : u"red"));

  auto* layout = new QVBoxLayout(this);
  layout->addWidget(
      label(u"以下のコントロールコードが文章から発見された場合、ファイルの内容をバイナリとみなしファイル"
            "の読み込み処理を中断します"
            "。 バイナリとして扱わないコントロールコードは、チェックを外しておいてください。 "_s));
  layout->addWidget(new QLabel(u"バイナリとして扱うコントロールコード:"_s));
  layout->addWidget(list_, 1);
  layout->addWidget(note);
  layout->addWidget(MakeDialogButtons(*this));
  resize(480, 460);
  SetDialogFont(*this);
  ApplyForceWhiteSpace(*this);
  // The list needs a font of fixed width for its columns to line up. Its size is taken from the
  // dialog, so this has to follow SetDialogFont.
  QFont fixed = QFontDatabase::systemFont(QFontDatabase::FixedFont);
  fixed.setPointSize(font().pointSize());
  list_->setFont(fixed);
}

// A check mark means binary, the opposite of a set bit. With just bit 27 set, ESC is unchecked and
// the other entries are checked. When the user cancels, `readable` is left untouched.
bool TControlCodeDlg::Execute(std::uint32_t& readable) {
  for (int i = 0; i < list_->count(); ++i)
    list_->item(i)->setCheckState(readable & BitOf(*list_->item(i)) ? Qt::Unchecked : Qt::Checked);
  if (exec() != Accepted) return false;
  for (int i = 0; i < list_->count(); ++i) {
    const std::uint32_t bit = BitOf(*list_->item(i));
    // Only the bit of this entry changes, so the bits for tab and line ends, which have no entry,
    // keep the values the caller gave them. Checking ESC clears bit 27; unchecking it sets the
    // bit.
    readable = list_->item(i)->checkState() == Qt::Checked ? readable & ~bit : readable | bit;
  }
  return true;
}

}  // namespace vexlor
