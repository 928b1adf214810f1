#include "foundation/messages.h"

#include <QDialogButtonBox>
#include <QMessageBox>
#include <QPointer>
#include <QScrollArea>
#include <QScrollBar>
#include <QTimer>

#include "foundation/dialog_look.h"
#include "platform/errors.h"
#include "platform/paths.h"
#include "platform/process.h"
#include "platform/shell.h"
#include "platform/text.h"

namespace vexlor {

namespace {

QPointer<QWidget>& MainWindowPointer() {
  static QPointer<QWidget> window;
  return window;
}

// The window that ReturnTo has activated, until the window manager has followed.
QPointer<QWidget> returnedTo;

int unattended = 0;
int unexpected = 0;

struct Button {
  MessageResult result;
  unsigned bit;
  QMessageBox::ButtonRole role;
  QStringView text;
};

// In the order in which they stand.
constexpr Button allButtons[] = {
    {mrYes, mbYes, QMessageBox::YesRole, u"はい(&Y)"},
    {mrNo, mbNo, QMessageBox::NoRole, u"いいえ(&N)"},
    {mrOk, mbOK, QMessageBox::AcceptRole, u"OK"},
    {mrCancel, mbCancel, QMessageBox::RejectRole, u"キャンセル"},
    {mrAbort, mbAbort, QMessageBox::RejectRole, u"中止(&A)"},
    {mrRetry, mbRetry, QMessageBox::AcceptRole, u"再試行(&R)"},
    {mrIgnore, mbIgnore, QMessageBox::AcceptRole, u"無視(&I)"},
    {mrAll, mbAll, QMessageBox::AcceptRole, u"すべて(&A)"},
    {mrNoToAll, mbNoToAll, QMessageBox::NoRole, u"すべていいえ(&O)"},
    {mrYesToAll, mbYesToAll, QMessageBox::YesRole, u"すべてはい(&A)"},
};

// Corrects the size that the toolkit gives a message box. It breaks lines at 500 pixels, which cuts Japanese sentences
// anywhere, makes the box as high as the text even if the screen is lower, and leaves too little room for the title and
// for many buttons. In a label narrower than 480 pixels it would cut lines off instead of breaking them.
void MakeRoom(QMessageBox& box) {
  auto* label = box.findChild<QLabel*>(u"qt_msgbox_label"_s);
  if (!label) return;
  const int text = label->sizeHint().width();
  const int title = label->fontMetrics().horizontalAdvance(box.windowTitle()) + 90;
  const QSize screen = box.screen()->availableSize();
  const int width = std::min(std::max(screen.width() - 600, 480), std::max(text, title));
  label->setMinimumWidth(width);
  auto* const buttons = box.findChild<QDialogButtonBox*>();
  const int widest = screen.width() > 1024 ? std::min(screen.width() - 480, 1000) : screen.width();
  if (buttons && buttons->sizeHint().width() + 40 > widest) buttons->setOrientation(Qt::Vertical);

  const int height = screen.height() * 2 / 3;
  if (label->heightForWidth(std::max(width, label->sizeHint().width())) <= height &&
      label->sizeHint().height() <= height)
    return;
  auto* const area = new QScrollArea;
  area->setFrameShape(QFrame::NoFrame);
  area->setWidgetResizable(true);
  delete box.layout()->replaceWidget(label, area);
  area->setWidget(label);
  area->setMinimumSize(width + area->verticalScrollBar()->sizeHint().width(), height);
}

// The button that closing the box presses, and that answers where nobody is there. A script may offer none of these.
unsigned DoingLeast(unsigned buttons) {
  for (const unsigned bit : {mbCancel, mbNo, mbAbort, mbOK})
    if (buttons & bit) return bit;
  return buttons;
}

MessageResult AnswerForNobody(QString text, unsigned buttons) {
  const Button* const answer = std::ranges::find(allButtons, DoingLeast(buttons), &Button::bit);
  const bool found = answer != std::end(allButtons);
  if (found && buttons != answer->bit) text += u"\n→ "_s + answer->text.toString().section(u'(', 0, 0);
  std::fprintf(stderr, "%s\n", text.toUtf8().constData());
  return found ? answer->result : mrCancel;
}

// Calls the function when no key has been pressed for so long that the user can have read the box. Until then he may
// be typing on, and his keys would answer it.
class TypingPause : public QObject {
 public:
  TypingPause(QMessageBox& box, std::function<void()> then) : QObject(&box) {
    box.installEventFilter(this);
    timer_.setSingleShot(true);
    connect(&timer_, &QTimer::timeout, this, std::move(then));
    timer_.start(700);
  }

 protected:
  bool eventFilter(QObject*, QEvent* event) override {
    if (event->type() == QEvent::KeyPress && timer_.isActive()) timer_.start();
    return false;
  }

 private:
  QTimer timer_;
};

int Show(std::string_view text, const QString& caption, QMessageBox::Icon icon, unsigned buttons, int defaultButton,
         bool onTop, MessageResult unexpectedFirst = mrNone, std::string_view note = {}) {
  if (IsUnattended()) return AnswerForNobody(ToUnicode(text), buttons);
  // The message of a minimised program would be as invisible as the program.
  if (QWidget* window = MainWindow(); window && window->isMinimized())
    window->setWindowState(window->windowState() & ~Qt::WindowMinimized);
  // It belongs to the window that the user is in.
  QWidget* parent = QApplication::activeModalWidget();
  if (!parent) parent = UsersWindow();
  QMessageBox box(icon, caption, ToUnicode(text), QMessageBox::NoButton, parent ? parent : MainWindow());
  SetDialogFont(box);
  box.setTextFormat(Qt::PlainText);
  box.setInformativeText(ToUnicode(note));
  // Below a short text the note would be broken into lines as short as that.
  if (auto* label = box.findChild<QLabel*>(u"qt_msgbox_informativelabel"_s)) label->setWordWrap(false);
  if (onTop) box.setWindowFlag(Qt::WindowStaysOnTopHint);
  std::map<QAbstractButton*, MessageResult> results;
  for (const Button& button : allButtons) {
    if (!(buttons & button.bit)) continue;
    QPushButton* widget = box.addButton(button.text.toString(), button.role);
    if (static_cast<int>(results.size()) == defaultButton) box.setDefaultButton(widget);
    if (button.bit == DoingLeast(buttons)) box.setEscapeButton(widget);
    results[widget] = button.result;
  }
  if (unexpectedFirst || unexpected > 0) {
    for (const auto& [widget, result] : results) widget->setEnabled(false);
    new TypingPause(box, [&] {
      for (const auto& [widget, result] : results) {
        widget->setEnabled(true);
        if (unexpectedFirst ? result == unexpectedFirst : widget == box.defaultButton()) widget->setFocus();
      }
    });
  }
  MakeRoom(box);
  box.exec();
  auto answer = results.find(box.clickedButton());
  return answer == results.end() ? mrCancel : answer->second;
}

// Plays a sound of the desktop's theme; most themes leave these two silent.
void PlayThemeSound(const QString& name) {
  const QString file =
      QStandardPaths::locate(QStandardPaths::GenericDataLocation, u"sounds/freedesktop/stereo/"_s + name + u".oga"_s);
  if (!file.isEmpty()) StartProgram({"canberra-gtk-play", "-f", FromUnicode(file)});
}

}  // namespace

void SetMainWindow(QWidget* window) {
  MainWindowPointer() = window;
}

QWidget* MainWindow() {
  return MainWindowPointer();
}

QWidget* UsersWindow() {
  if (QWidget* window = QApplication::activeWindow()) return window;
  return returnedTo && returnedTo->isVisible() ? returnedTo.data() : nullptr;
}

void ReturnTo(QWidget& window) {
  static const auto answered = QObject::connect(qApp, &QGuiApplication::focusWindowChanged, [](const QWindow* focus) {
    if (focus) returnedTo = nullptr;
  });
  returnedTo = &window;
  window.activateWindow();
}

int ShowMessageBox(std::string_view text, std::string_view caption, unsigned type, unsigned extra,
                   std::string_view note) {
  constexpr unsigned buttonSets[] = {
      mbOK, mbOK | mbCancel, mbAbort | mbRetry | mbIgnore, mbYes | mbNo | mbCancel, mbYes | mbNo, mbRetry | mbCancel};
  type |= extra;
  const unsigned set = std::min(type & 0xF, 5u), icon = type & 0xF0;
  return Show(text, ToUnicode(caption),
              icon == MB_ICONERROR         ? QMessageBox::Critical
              : icon == MB_ICONQUESTION    ? QMessageBox::Question
              : icon == MB_ICONWARNING     ? QMessageBox::Warning
              : icon == MB_ICONINFORMATION ? QMessageBox::Information
                                           : QMessageBox::NoIcon,
              buttonSets[set], (type >> 8) & 0xF, type & MB_TOPMOST, mrNone, note);
}

int ShowMessageDialog(std::string_view text, MessageDialogType type, unsigned buttons) {
  struct {
    QString caption;
    QMessageBox::Icon icon;
  } const looks[] = {{u"警告"_s, QMessageBox::Warning},
                     {u"エラー"_s, QMessageBox::Critical},
                     {u"情報"_s, QMessageBox::Information},
                     {u"確認"_s, QMessageBox::Question},
                     {QApplication::applicationDisplayName(), QMessageBox::NoIcon}};
  QApplication::beep();
  return Show(text, looks[type].caption, looks[type].icon, buttons, 0, true);
}

int ShowUnexpectedQuestion(std::string_view text, unsigned buttons, MessageResult first, std::string_view caption) {
  QApplication::beep();
  return Show(text, caption.empty() ? u"確認"_s : ToUnicode(caption), QMessageBox::Question, buttons, 0, true, first);
}

UnexpectedMessages::UnexpectedMessages() {
  ++unexpected;
}

UnexpectedMessages::~UnexpectedMessages() {
  --unexpected;
}

void ShowExceptionMessage(std::string_view text) {
  ShowMessageDialog(text, mtError, mbOK);
}

UnattendedMessages::UnattendedMessages() {
  ++unattended;
}

UnattendedMessages::~UnattendedMessages() {
  --unattended;
}

bool IsUnattended() {
  return unattended > 0;
}

bool IsDialogOpen() {
  return QApplication::activeModalWidget() || QApplication::activePopupWidget();
}

void RunBehindMenu(std::function<void()> work) {
  QTimer::singleShot(0, qApp, [work = std::move(work), before = QApplication::activeModalWidget()] {
    const QWidget* dialog = QApplication::activeModalWidget();
    if (!dialog || dialog == before) Guard(work);
  });
}

bool ShowFileInExplorer(std::string_view path) {
  if (ShowInFileManager(path)) return true;
  ShowMessageBox(FromUnicode(u"ファイルの場所『") + std::string(path) + FromUnicode(u"』を参照できません！"),
                 FromUnicode(QApplication::applicationDisplayName()), MB_ICONERROR, MB_SETFOREGROUND | MB_TOPMOST);
  return false;
}

void PlayMenuCommandSound() {
  PlayThemeSound(u"menu-click"_s);
}

void PlayMenuPopupSound() {
  PlayThemeSound(u"menu-popup"_s);
}

bool InheritsFromClassName(const QObject* object, std::string_view className) {
  for (const QMetaObject* meta = object ? object->metaObject() : nullptr; meta; meta = meta->superClass()) {
    std::string_view name = meta->className();
    if (name.starts_with("vexlor::")) name.remove_prefix(8);
    if (name == className) return true;
  }
  return false;
}

}  // namespace vexlor
