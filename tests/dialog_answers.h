#pragma once

#include <QAbstractButton>
#include <QApplication>
#include <QMessageBox>
#include <QTimer>

namespace vexlor {

// Answers the message boxes that come up, each with the next button by the start of its text, or with the one that has
// the keyboard for "Enter". A box that nobody expects is closed. What they said is kept.
class DialogAnswers {
 public:
  DialogAnswers() {
    QObject::connect(&timer_, &QTimer::timeout, [this] {
      auto* box = qobject_cast<QMessageBox*>(QApplication::activeModalWidget());
      if (!box || !box->buttons()[0]->isEnabled()) return;
      texts.push_back(box->text());
      const QString answer = next.isEmpty() ? u"?"_s : next.takeFirst();
      for (QAbstractButton* button : box->buttons())
        if (answer == u"Enter"_s ? button == box->focusWidget() : button->text().startsWith(answer))
          return button->click();
      box->reject();
    });
    timer_.start(5);
  }

  QStringList next;
  QStringList texts;

 private:
  QTimer timer_;
};

}  // namespace vexlor
