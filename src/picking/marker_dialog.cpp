/*
 * Shows a modal dialog for one mark word with its colour and turns the fields back into an entry.
 * The constructor splits the entry to fill four one-letter fields and a colour picker. Typing
 * leads the focus from field to field and at last to OK. The fields are read again only once the
 * dialog is accepted.
 */
#include "picking/marker_dialog.h"

#include <QDialog>
#include <array>

#include "controls/color_picker_button.h"
#include "documents/data_module.h"
#include "foundation/dialog_look.h"
#include "foundation/text_helpers.h"
#include "platform/text.h"

namespace vexlor {

namespace {

class MarkerDialog : public QDialog {
 public:
  MarkerDialog(const std::string& entry, TVexlorDataModule& dataModule, QWidget* owner) : QDialog(owner) {
    setObjectName(u"MarkEditDlg"_s);
    setWindowTitle(u"マーカーの編集"_s);
    std::vector<std::string> parts = SplitText(entry, ':');
    // An entry without a colour gets an empty second part here, so that parts[1] can be read: NOTE
    // alone leads to clNone.
    parts.resize(2);
    const TColor colour = parts[1].empty() ? clNone : StringToColor(parts[1]);

    auto* rows = new QGridLayout(this);
    auto* label = new QLabel(u"４文字コードプレフィックス(&P):"_s);
    rows->addWidget(label, 0, 0);
    auto* letters = new QHBoxLayout;
    for (std::size_t i = 0; i < letters_.size(); ++i) {
      QLineEdit*& edit = letters_[i] = new QLineEdit;
      edit->setObjectName(u"Ed%1"_s.arg(i + 1));
      edit->setAlignment(Qt::AlignCenter);
      edit->setMaxLength(2);  // what is typed takes the place of the letter
      edit->setFixedWidth(28);
      edit->setAttribute(Qt::WA_InputMethodEnabled, false);
      // What divides the stored words can't be part of one.
      edit->setValidator(new QRegularExpressionValidator(QRegularExpression(u"[A-Za-z0-9_]+"_s), edit));
      edit->setText(i < parts[0].size() ? QString(QLatin1Char(parts[0][i])).toUpper() : u"_"_s);
      // textEdited comes from the user's typing but not from setText, so the handler doesn't call
      // itself. The character before the cursor is the new one: t typed behind N gives Nt with the
      // cursor at 2, and T stays. An emptied field keeps the focus.
      connect(edit, &QLineEdit::textEdited, this, [this, i, edit](const QString& text) {
        edit->setText(text.mid(edit->cursorPosition() - 1, 1).toUpper());
        if (text.isEmpty()) return;
        if (i + 1 == letters_.size()) return ok_->setFocus();
        letters_[i + 1]->setFocus();
        letters_[i + 1]->selectAll();
      });
      letters->addWidget(edit);
    }
    letters->addStretch();
    label->setBuddy(letters_[0]);
    rows->addLayout(letters, 0, 1);

    rows->addWidget(new QLabel(u"前景色:"_s), 1, 0);
    auto* colours = new QHBoxLayout;
    picker_ = new TColorPickerButton([&dataModule](TColor& colour, bool other, QWidget* owner) {
      return dataModule.ExecuteColorDialog(colour, other, owner);
    });
    picker_->setObjectName(u"FrontColorPicker"_s);
    auto* none = new QPushButton(u"なし"_s);
    // Otherwise Enter would press this button while it has the focus, instead of OK.
    none->setAutoDefault(false);
    picker_->SetSelectionColor(colour);
    colours->addWidget(picker_);
    colours->addWidget(none);
    colours->addStretch();
    rows->addLayout(colours, 1, 1);
    connect(none, &QPushButton::clicked, this, [this] { picker_->SetSelectionColor(clNone); });

    auto* buttons = new QHBoxLayout;
    buttons->addStretch();
    ok_ = new QPushButton(u"OK"_s);
    ok_->setDefault(true);
    auto* cancel = new QPushButton(u"ｷｬﾝｾﾙ"_s);
    buttons->addWidget(ok_);
    buttons->addWidget(cancel);
    rows->addLayout(buttons, 2, 0, 1, 2);
    connect(ok_, &QPushButton::clicked, this, &QDialog::accept);
    connect(cancel, &QPushButton::clicked, this, &QDialog::reject);
    SetDialogFont(*this);
    ApplyForceWhiteSpace(*this);
    letters_[0]->setFocus();
    letters_[0]->selectAll();
  }

  // An emptied field adds no letter, and underscores fill the word up to four: N, O, T and an
  // empty field give NOT_. Without a colour the colon is left out, too.
  std::string Entry() const {
    std::string word;
    for (const QLineEdit* edit : letters_) word += FromUnicode(edit->text());
    word.resize(4, '_');
    const TColor colour = picker_->SelectionColor();
    return colour == clNone ? word : word + ":" + ColorToString(colour);
  }

 private:
  std::array<QLineEdit*, 4> letters_{};
  TColorPickerButton* picker_;
  QPushButton* ok_;
};

}  // namespace

// Accepting can change an entry even if nothing was typed, since the fields show capitals: note
// comes back as NOTE.
std::string EditMarkerEntry(const std::string& entry, TVexlorDataModule& dataModule, QWidget* owner) {
  MarkerDialog dialog(entry, dataModule, owner);
  return dialog.exec() == QDialog::Accepted ? dialog.Entry() : entry;
}

}  // namespace vexlor
