/*
 * Plays a person at the keyboard and mouse, with steps that are plain lines of text, so that a
 * random run can be printed, cut down and played again. RandomFiles and RandomStep only make such
 * lines; Do takes them apart and turns them into Qt events, commands or direct calls. A command
 * may block in a dialog, so Run leaves the answer in answer_ and the timer's Answer picks it up
 * from inside the dialog's own event loop. What an input method is converting stays in composing_
 * and composed_ until EndComposing commits it.
 */
#include "user.h"

#include <sys/resource.h>

#include <QApplication>
#include <QClipboard>
#include <QComboBox>
#include <QInputMethodEvent>
#include <QMessageBox>
#include <QPushButton>

#include "documents/document.h"
#include "documents/document_window.h"
#include "editor/editor.h"
#include "editor/editor_options.h"
#include "places.h"
#include "platform/paths.h"
#include "platform/text.h"
#include "workbench/desktop_options.h"

namespace vexlor {

namespace {

// Commands that can't be driven from here.
const QStringList leftOut = {
    u"FileExit1"_s,     u"FileRestart1"_s,                   // end the program
    u"ToggleVexlor1"_s, u"ShowVXSwitcher1"_s, u"Orvana1"_s,  // lead to other programs
    u"ReplaceFile1"_s                                        // goes on changing texts behind the next steps
};
// Those that the others need.
const QStringList often = u"EditUndo1 EditUndo1 EditRedo1 MacroKeyRecord1 MacroKeyExecute1"_s.split(u' ');

// An entry that stands here twice is picked twice as often. The names are those that QKeySequence
// reads.
const QStringList keys =
    u"Left Right Up Down Home End PgUp PgDown Return Return Tab Tab Backspace Backspace Del Del Enter Ins Esc "
    u"Shift+Left Shift+Right Shift+Up "
    u"Shift+Down Shift+Home Shift+End Shift+PgDown Shift+Return Shift+Backtab Shift+Del Shift+Ins Ctrl+Left Ctrl+Right "
    u"Ctrl+Up Ctrl+Down Ctrl+Home Ctrl+End Ctrl+Return Ctrl+Tab Ctrl+Backspace Ctrl+Del Ctrl+Ins Ctrl+Shift+Left "
    u"Ctrl+Shift+Right Ctrl+Shift+Home Ctrl+Shift+End Ctrl+Z Alt+Up Alt+Down"_s.split(u' ');
const QStringList words =
    uR"(a|Z| |{|}|"|/|*|;|0|(|)|<|'|表|能|ソ|日本語|ｱ|　|、。|é|😀|한|〜|¥|\\|int|x = y;|// TODO: t|MARK|#if 0|a-b_c|    )"
    u"|か\u3099|e\u0301|👨\u200d👩"_s.split(u'|');
// Breaks and tabs stay escaped here because a step must fit on one line; Do unescapes them.
const QStringList copied =
    uR"(x|x\r\ny\r\n|表\n能|\n|a\tb|一行目\r\n😀二行目\r\n三\r\n|\r\n\r\n|é\r\n  é|a\rb\rc|   |\f\v|\t\t\r\n\t)"_s.split(
        u'|');
// These and the replacements must hold no blank, since Do splits the step at blanks to fill the
// dialog's fields. They arrive there with their backslashes. An empty replacement survives as an
// empty last part.
const QStringList searched = uR"(a|\r\n|^|$|\s+|[a-z]+|L|\n|#|^\s*|.|\t|表)"_s.split(u'|');
const QStringList replacements = uR"(|XX|\r\n|<\t>|\n|z|\t|能)"_s.split(u'|');
const QStringList edits = u"Put Add Insert Delete"_s.split(u' ');
const QStringList options =
    u"FreeCaret KeepCaret BRIEFCursor AutoIndent TabIndent SoftTab IndentUseTab TabSize IndentWidth "
    u"RightMarginLocation SingleDisplayMode"_s.split(u' ');

// Gives 0 to count - 1, so count must be above 0. The remainder is used because the standard fixes
// the numbers of mt19937 but not those of its distributions.
int Pick(std::mt19937& random, int count) {
  return static_cast<int>(random() % static_cast<unsigned>(count));
}

QString Any(std::mt19937& random, const QStringList& list) {
  return list[Pick(random, static_cast<int>(list.size()))];
}

// The search goes on behind the sign just put in, so an escaped backslash before an n gives a
// backslash and an n, not a line break. A backslash before any other letter, or at the end, stays
// as it is.
QString Unescaped(QString text) {
  constexpr std::pair<char16_t, char16_t> signs[] = {{u't', u'\t'}, {u'r', u'\r'}, {u'n', u'\n'},
                                                     {u'f', u'\f'}, {u'v', u'\v'}, {u'\\', u'\\'}};
  for (qsizetype at = 0; (at = text.indexOf(u'\\', at)) >= 0; ++at)
    for (const auto& [letter, sign] : signs)
      if (text.mid(at + 1, 1) == QChar(letter)) {
        text.replace(at, 2, QChar(sign));
        break;
      }
  return text;
}

}  // namespace

// Call this before the QApplication and the User are made, so that they find the new folders.
// After 60 seconds the system sends SIGXCPU, by which main.cpp knows a run that doesn't end; at 90
// it kills the process.
void User::LiveIn(const QString& folder) {
  const rlimit minute{60, 90};  // of the processor's time, for one that never ends
  setrlimit(RLIMIT_CPU, &minute);
  for (const char* name :
       {"HOME", "XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_STATE_HOME", "XDG_CACHE_HOME", "XDG_RUNTIME_DIR"})
    qputenv(name, folder.toUtf8());
  QDir::setCurrent(folder);
}

User::User(const std::optional<std::vector<std::string>>& arguments)
    : program(dataModule, arguments.value_or(std::vector<std::string>())) {
  EditorOptions options(program.settings.Environment());
  options.SaveTerminalSpaces = true;
  options.FreeCaret = false;  // as new users have it
  options.UndoBufferDepth = 10'000;
  // With an interval of 0 this fires whenever events are handled, also in the loop of a modal
  // dialog. That is how a question gets its answer while the command that asked it hasn't returned
  // yet.
  answers_.callOnTimeout([this] { Answer(); });
  answers_.start(0);
  // As an input method does.
  QObject::connect(qApp, &QApplication::focusChanged, &answers_, [this](QWidget* before) {
    // Losing the focus commits what was being converted. EndComposing forgets the widget first, so
    // a later call for the same text does nothing.
    if (before && before == composing_) EndComposing();
  });
  // Texts are coloured, and their marks found, by the kinds of files.
  QFile::link(QStringLiteral(SOURCE_FOLDER "/share/parser"), ToUnicode(UserDataPath()) + u"parser"_s);
  program.macros.OnReload();
  // This has to be emptied before show() below.
  if (!arguments) program.window.OnFirstShow = {};
  program.window.resize(700, 500);
  program.window.show();
  program.window.activateWindow();
  RunEvents();
}

// There are several rounds because what one handles may post more. Deferred deletions are sent
// explicitly, since processEvents alone may leave them waiting when no event loop runs around it.
void User::RunEvents() {
  for (int i = 0; i < 3; ++i) {
    QCoreApplication::processEvents();
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
  }
}

// Ask for it anew after each event or command instead of keeping the pointer, since a step may
// close the document or change to another.
TEditor* User::Editor() {
  TMDIChildWrapper* document = program.tabs.CurrentDocument();
  return document && document->Window() ? document->Window()->ActiveEditor() : nullptr;
}

// The answer must be in place before the command starts, as that may not return until its dialogs
// are closed. It is cleared only after the events have run, so that a question asked late gets it
// too, and fields that no dialog took don't reach a later one.
void User::Run(const QString& command, const QString& answer) {
  answer_ = answer;
  program.commands.Run(command.toStdString());
  RunEvents();
  if (!QApplication::activeWindow()) program.window.activateWindow();  // as a window manager does after a dialog
  answer_.clear();
  fields_.clear();
}

// One "write" step makes one line, and "open" puts them into the file. So a line can be left out
// of a failing run and the rest still works. Three times in four there are 0 to 14 lines,
// otherwise 0 or 1, so empty files occur as well.
QStringList User::RandomFiles(std::mt19937& random) {
  QStringList steps;
  for (const char* name : {"a.c", "b.txt", "c.html"}) {
    const int lines = Pick(random, 4) ? Pick(random, 15) : Pick(random, 2);
    const QStringList ends = {uR"(\r\n)"_s, uR"(\n)"_s, uR"(\r)"_s}, blanks = {uR"(\t)"_s, uR"(\f)"_s};
    const QString usual = Any(random, ends);
    for (int line = 0; line < lines; ++line) {
      QString text = line == 0 ? u"日本語"_s : Pick(random, 6) ? u"L%1#"_s.arg(line) : QString();
      // Mostly up to 5 words, but one time in five up to 39, for lines wider than the window.
      for (int count = Pick(random, Pick(random, 5) ? 6 : 40); count > 0; --count)
        text += Any(random, Pick(random, 15) ? words : blanks);
      // The last line lacks its end half of the time, and one end in twenty is drawn anew, which
      // may mix the kinds within a file.
      if (line + 1 < lines || Pick(random, 2)) text += Pick(random, 20) ? usual : Any(random, ends);
      steps.append(u"write "_s + text);
    }
    steps.append(u"open "_s + QString::fromLatin1(name));
  }
  return steps;
}

QString User::RandomKeys(std::mt19937& random) {
  return Pick(random, 3) ? u"key "_s + Any(random, keys) : u"type "_s + Any(random, words);
}

QString User::RandomStep(std::mt19937& random) const {
  const auto number = [&](int count) { return QString::number(Pick(random, count)); };
  // Rows 0 to 11 and columns -1 to 38 of the view.
  const auto place = [&] { return number(12) + u' ' + QString::number(Pick(random, 40) - 1); };
  const QStringList held = {u""_s, u" Ctrl"_s, u" Shift"_s};
  switch (Pick(random, 20)) {
    case 0:
    case 1:
    case 2:
    case 3:
    case 4:
    case 5:
      return RandomKeys(random);
    case 6:
      // RandomCommand gives exactly two parts, the name and the answer. Do counts on that to find
      // where the word ends.
      return u"compose "_s + Any(random, words) + u' ' + RandomCommand(random);
    case 7:
      return u"clipboard "_s + Any(random, copied);
    case 8:
      return u"click "_s + place() + Any(random, held);
    case 9:
      return u"double "_s + place();
    case 10:
      return u"drag "_s + place() + u' ' + place() + Any(random, held);
    case 11:
      return u"select "_s + number(400) + u' ' + number(60);
    case 12:
      return u"carry "_s + place() + Any(random, held);
    case 13:
      return u"option "_s + Any(random, options) + u' ' + number(60);
    case 14:
      // The number is a bit mask of up to eight options for FillIn to click.
      return u"replace "_s + number(256) + u' ' + Any(random, searched) + u' ' + Any(random, replacements);
    case 15:
      return u"command "_s + Any(random, often);
    case 16:
      return u"script "_s + Any(random, edits) + u' ' + number(20) + u' ' + number(20) + u' ' + Any(random, words);
  }
  return u"command "_s + RandomCommand(random);
}

QString User::RandomCommand(std::mt19937& random) const {
  const auto& commands = program.commands.ActionList1.Actions();
  // Half of the calls take nothing but the editing category. It is drawn once, before the loop,
  // which tries until a command fits; so that category must hold at least one that isn't left out.
  const bool editing = Pick(random, 2);
  for (;;) {
    const TAction& command = *commands[Pick(random, static_cast<int>(commands.size()))];
    const QString name = QString::fromStdString(command.Name());
    if (leftOut.contains(name) || (editing && command.Category() != u"編集"_s)) continue;
    return name + Any(random, {u" はい"_s, u" いいえ"_s, u" キャンセル"_s});
  }
}

// From the test for an editor on, the steps need an open text and do nothing without one. So a run
// stays playable when the step that opened a file was left out.
void User::Do(const QString& step) {
  const QStringList parts = step.split(u' ');
  const QString& what = parts[0];
  const auto part = [&](int index) { return parts.value(index); };
  const QString text = Unescaped(step.mid(what.size() + 1));
  const auto modifiers = parts.last() == u"Ctrl"_s    ? Qt::ControlModifier
                         : parts.last() == u"Shift"_s ? Qt::ShiftModifier
                                                      : Qt::NoModifier;

  if (what == u"write"_s) {
    text_ += text.toUtf8();
  } else if (what == u"open"_s) {
    QFile file(QDir::current().filePath(text));
    // Emptying text_ here lets the next file start from nothing; without any "write" before it the
    // file is empty.
    if (!file.open(QIODevice::WriteOnly) || file.write(std::exchange(text_, {})) < 0) qFatal("no file");
    file.close();
    program.files.opener.TabOpenFile(FromUnicode(file.fileName()), true);
  } else if (what == u"command"_s) {
    Run(part(1), part(2));
  } else if (what == u"clipboard"_s) {
    QGuiApplication::clipboard()->setText(text);
  } else if (!Editor()) {
  } else if (what == u"key"_s) {
    const QKeyCombination keys = QKeySequence::fromString(part(1))[0];
    Press(keys.key(), keys.keyboardModifiers());
  } else if (what == u"type"_s) {
    // ASCII is typed key by key, anything else comes through the input method. Qt's codes for
    // letters are those of the capitals: "a" is key 0x41 with the text "a", and "Z" is key 0x5A
    // with Shift.
    const bool plain = std::ranges::all_of(text, [](QChar each) { return each.unicode() < 128; });
    if (!plain) Compose(text), EndComposing();
    for (const QChar each : plain ? text : QString())
      Press(each.toUpper().unicode(), each.isUpper() ? Qt::ShiftModifier : Qt::NoModifier, each);
  } else if (what == u"compose"_s) {
    // The word may contain blanks, so it is what remains between the first part and the last two:
    // "compose x = y; EditCut1 はい" has 6 parts, and the 3 from the second on give "x = y;". The
    // command then runs while the word is still being converted.
    Compose(parts.mid(1, parts.size() - 3).join(u' '));
    Run(parts[parts.size() - 2], parts.last());
    EndComposing();
  } else if (what == u"click"_s || what == u"double"_s) {
    Mouse(QEvent::MouseButtonPress, part(1), part(2), modifiers);
    Mouse(QEvent::MouseButtonRelease, part(1), part(2), modifiers);
    if (what == u"double"_s) {
      // Qt reports a double click as press, release, double click, release, so the single click
      // above belongs to it.
      Mouse(QEvent::MouseButtonDblClick, part(1), part(2));
      Mouse(QEvent::MouseButtonRelease, part(1), part(2));
    }
  } else if (what == u"drag"_s) {
    // The press comes without the modifier, which counts from the move on, as when a key is held
    // down during the drag.
    Mouse(QEvent::MouseButtonPress, part(1), part(2));
    Mouse(QEvent::MouseMove, part(3), part(4), modifiers);
    Mouse(QEvent::MouseButtonRelease, part(3), part(4), modifiers);
  } else if (what == u"carry"_s) {  // what is selected
    // A drag counts from the top left of the view, the anchor from the start of the text: row 30
    // with row 25 on top becomes 5.
    const RowPosition start = Editor()->SelAnchor(), top = Editor()->TopRowCol();
    Do(u"drag %1 %2 %3"_s.arg(start.row - top.row).arg(start.column - top.column).arg(step.mid(6)));
  } else if (what == u"select"_s) {
    Editor()->SetSelStart(std::min(part(1).toInt(), Editor()->GetTextLen()));
    Editor()->SetSelLength(part(2).toInt());
  } else if (what == u"option"_s) {
    EditorOptions options(program.settings.Environment());
    DesktopOptions desktop(program.settings.Environment());
    // The names in `options` belong to two sections, so both are searched. A name that neither has
    // changes nothing.
    for (const SettingsSection* section :
         {static_cast<SettingsSection*>(&options), static_cast<SettingsSection*>(&desktop)})
      for (PropertyBase* each : section->Properties())
        if (part(1).toStdString() == each->Name()) each->SetValue(part(2).toInt());
    program.settings.ApplyEnvironment();
  } else if (what == u"script"_s) {
    Edit(part(1), part(2).toInt(), part(3).toInt(), FromUnicode(parts.mid(4).join(u' ')));
  } else if (what == u"replace"_s) {
    fields_ = parts.mid(1);
    Run(u"ReplaceText1"_s, u"全て"_s);
  } else {
    qFatal("no such step: %s", qPrintable(step));
  }
  RunEvents();
}

// As scripts and plug-ins do.
void User::Edit(const QString& how, int line, int other, const std::string& text) {
  TMDIChildWrapperStrings& lines = program.tabs.CurrentDocument()->Lines();
  if (how == u"Add"_s) lines.Add(text);
  // Add needs no existing line and so comes before this check. The others do nothing when either
  // number is past the end.
  if (Editor()->ReadOnly() || std::max(line, other) >= lines.GetCount()) return;
  if (how == u"Put"_s) lines.Put(line, text);
  if (how == u"Insert"_s) lines.Insert(line, text);
  if (how == u"Delete"_s) lines.Delete(line);
}

void User::Answer() {
  // An open menu or list is closed first; a dialog below it has its turn when the timer fires
  // again.
  if (QWidget* popup = QApplication::activePopupWidget()) {
    popup->close();
    return;
  }
  auto* dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget());
  if (!dialog) return;
  // The answer comes from the event loop, since it may lead to the next question.
  answers_.stop();
  const auto* box = qobject_cast<QMessageBox*>(dialog);
  // Only this loses no characters of the text.
  const QString answer = box && box->text().contains(u"保存出来ない文字"_s) ? u"はい"_s : answer_;
  qInfo("    %s", qPrintable(box ? box->text() : dialog->windowTitle()));
  if (!box) FillIn(*dialog);
  QPushButton* chosen = nullptr;
  // A button that starts with the answer wins over the default one, even if it is found later. The
  // default is a fallback in message boxes, and in other dialogs only for はい; with nothing chosen
  // the dialog is rejected.
  for (QPushButton* each : dialog->findChildren<QPushButton*>())
    if (each->text().startsWith(answer) || (!chosen && (box || answer == u"はい"_s) && each->isDefault()))
      chosen = each;
  // One that is still there wants something else.
  if (std::exchange(answered_, dialog) == dialog && !box) chosen = nullptr;
  // By the time this runs the dialog may be gone, hence the QPointers.
  QTimer::singleShot(0, &answers_, [this, dialog = QPointer(dialog), chosen = QPointer(chosen)] {
    // The timer must run again before the click, because click() may open another dialog and not
    // return until that is answered.
    answers_.start(0);
    if (chosen) {
      chosen->click();
    } else if (dialog) {
      dialog->reject();
    }
  });
}

void User::FillIn(const QWidget& dialog) {
  if (fields_.isEmpty()) return;
  int choices = fields_.takeFirst().toInt();
  // The lowest bit belongs to the first enabled button that can be checked: 5 clicks the first and
  // the third. A disabled one uses up no bit. A click toggles, so the result depends on the state
  // before.
  for (QAbstractButton* each : dialog.findChildren<QAbstractButton*>())
    if (each->isCheckable() && each->isEnabled() && std::exchange(choices, choices / 2) % 2) each->click();
  for (QComboBox* each : dialog.findChildren<QComboBox*>())
    if (each->isEditable() && !fields_.isEmpty()) each->setEditText(fields_.takeFirst());
  fields_.clear();
}

void User::Press(int key, Qt::KeyboardModifiers modifiers, const QString& text) {
  // The focus is looked up for both events, since the press may move it or close the window.
  for (const QEvent::Type type : {QEvent::KeyPress, QEvent::KeyRelease}) {
    QKeyEvent event(type, key, modifiers, text);
    if (QWidget* target = QApplication::focusWidget()) QApplication::sendEvent(target, &event);
  }
}

// The text is shown as being converted but not yet part of the document. The widget is remembered,
// because the end must go to the same one even if the focus has moved.
void User::Compose(const QString& text) {
  QWidget* target = QApplication::focusWidget();
  if (!target) return;
  composing_ = target;
  composed_ = text;
  QInputMethodEvent event(text, {});
  QApplication::sendEvent(target, &event);
}

void User::EndComposing() {
  // Cleared before the event is sent, so that a change of focus during the commit can't insert the
  // text twice. If the widget was deleted, the QPointer is null and the text is dropped.
  const QPointer<QWidget> target = std::exchange(composing_, nullptr);
  if (!target) return;
  QInputMethodEvent event;
  event.setCommitString(composed_);
  QApplication::sendEvent(target, &event);
}

void User::Mouse(QEvent::Type type, const QString& row, const QString& column, Qt::KeyboardModifiers modifiers) {
  TEditor* editor = Editor();
  if (!editor) return;
  program.window.activateWindow();  // the diagram may have been in front
  // The 2 and 3 pixels put the point inside the cell rather than on its edge. Column -1 gives a
  // point left of the text.
  const QPoint point(editor->LeftMargin() + column.toInt() * editor->ColWidth() + 2,
                     editor->TopMargin() + row.toInt() * editor->GetRowHeight() + 3);
  QWidget* target = editor->viewport();
  // Qt wants the button that caused the event, then those held after it: a move has no cause, and
  // a release leaves none held.
  QMouseEvent event(type, point, target->mapToGlobal(point), type == QEvent::MouseMove ? Qt::NoButton : Qt::LeftButton,
                    type == QEvent::MouseButtonRelease ? Qt::NoButton : Qt::LeftButton, modifiers);
  QApplication::sendEvent(target, &event);
}

}  // namespace vexlor
