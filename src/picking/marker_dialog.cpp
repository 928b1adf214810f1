#include "picking/marker_dialog.h"

#include <QDialog>
#include <array>

#include "documents/data_module.h"
#include "foundation/dialog_look.h"
#include "foundation/text_helpers.h"
#include "platform/colours.h"
#include "platform/errors.h"
#include "platform/text.h"

namespace vexlor {

namespace {

class MarkerDialog : public QDialog {
 public:
  MarkerDialog(const std::string& entry, TVexlorDataModule& dataModule, QWidget* owner)
      : QDialog(owner), dataModule_(dataModule) {
    setObjectName(u"MarkEditDlg"_qs);
    setWindowTitle(u"マーカーの編集"_qs);
    std::vector<std::string> parts = SplitText(entry, ':');
    parts.resize(2);
    if (!parts[1].empty()) colour_ = StringToColor(parts[1]);

    auto* rows = new QGridLayout(this);
    auto* label = new QLabel(u"４文字コードプレフィックス(&P):"_qs);
    rows->addWidget(label, 0, 0);
    auto* letters = new QHBoxLayout;
    for (std::size_t i = 0; i < letters_.size(); ++i) {
      QLineEdit*& edit = letters_[i] = new QLineEdit;
      edit->setObjectName(u"Ed%1"_qs.arg(i + 1));
      edit->setAlignment(Qt::AlignCenter);
      edit->setMaxLength(1);
      edit->setFixedWidth(28);
      edit->setAttribute(Qt::WA_InputMethodEnabled, false);
      // What divides the stored words can't be part of one.
      edit->setValidator(new QRegularExpressionValidator(QRegularExpression(u"[A-Za-z0-9_]"_qs), edit));
      edit->setText(i < parts[0].size() ? QString(QLatin1Char(parts[0][i])).toUpper() : u"_"_qs);
      connect(edit, &QLineEdit::textEdited, this, [this, i, edit](const QString& text) {
        edit->setText(text.toUpper());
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

    rows->addWidget(new QLabel(u"前景色:"_qs), 1, 0);
    auto* colours = new QHBoxLayout;
    picker_ = new QPushButton;
    picker_->setObjectName(u"FrontColorPicker"_qs);
    picker_->setAutoDefault(false);
    auto* none = new QPushButton(u"なし"_qs);
    none->setAutoDefault(false);
    colours->addWidget(picker_);
    colours->addWidget(none);
    colours->addStretch();
    rows->addLayout(colours, 1, 1);
    picker_->installEventFilter(this);
    connect(picker_, &QPushButton::clicked, this, [this] { ChooseColour(false); });
    connect(none, &QPushButton::clicked, this, [this] { ShowColour(clNone); });

    auto* buttons = new QHBoxLayout;
    buttons->addStretch();
    ok_ = new QPushButton(u"OK"_qs);
    ok_->setDefault(true);
    auto* cancel = new QPushButton(u"ｷｬﾝｾﾙ"_qs);
    buttons->addWidget(ok_);
    buttons->addWidget(cancel);
    rows->addLayout(buttons, 2, 0, 1, 2);
    connect(ok_, &QPushButton::clicked, this, &QDialog::accept);
    connect(cancel, &QPushButton::clicked, this, &QDialog::reject);
    ShowColour(colour_);
    SetDialogFont(*this);
    ApplyForceWhiteSpace(*this);
    letters_[0]->setFocus();
    letters_[0]->selectAll();
  }

  std::string Entry() const {
    std::string word;
    for (const QLineEdit* edit : letters_) word += FromUnicode(edit->text());
    word.resize(4, '_');
    return colour_ == clNone ? word : word + ":" + ColorToString(colour_);
  }

 protected:
  bool eventFilter(QObject* object, QEvent* event) override {
    const bool middle =
        event->type() == QEvent::MouseButtonRelease && static_cast<QMouseEvent*>(event)->button() == Qt::MiddleButton;
    if (object == picker_ && middle) ChooseColour(true);
    return QDialog::eventFilter(object, event);
  }

 private:
  // There are two dialogs for colours. The middle button opens the other one, and so does Ctrl.
  void ChooseColour(bool other) {
    Guard([&] {
      TColor colour = colour_ == clNone ? clBlack : colour_;
      other = other != QApplication::keyboardModifiers().testFlag(Qt::ControlModifier);
      if (dataModule_.ExecuteColorDialog(colour, other, this)) ShowColour(colour);
    });
  }
  void ShowColour(TColor colour) {
    colour_ = colour;
    QPixmap sample(32, 14);
    sample.fill(colour == clNone ? Qt::transparent : ToQColor(colour));
    picker_->setIconSize(sample.size());
    picker_->setIcon(sample);
  }

  TVexlorDataModule& dataModule_;
  std::array<QLineEdit*, 4> letters_{};
  QPushButton* picker_;
  QPushButton* ok_;
  TColor colour_ = clNone;
};

}  // namespace

std::string EditMarkerEntry(const std::string& entry, TVexlorDataModule& dataModule, QWidget* owner) {
  MarkerDialog dialog(entry, dataModule, owner);
  return dialog.exec() == QDialog::Accepted ? dialog.Entry() : entry;
}

}  // namespace vexlor
