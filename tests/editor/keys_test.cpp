// Runs the cases in keys/*.txt. Each file has a line that says what it shows and then the parts "== settings"
// (optional), "== text", "== keys" and "== expected". "|" stands for the caret. Keys are named as in shortcuts,
// "3*" before one repeats it, text in quotes is typed, and a word that is an operation of the editor runs it.
// Random keys look for new cases.

#include <gtest/gtest.h>

#include <QApplication>
#include <QClipboard>
#include <QDir>
#include <random>

#include "editor/edit_messages.h"
#include "editor/editor.h"
#include "editor/editor_lines.h"
#include "editor/settings_objects.h"
#include "editor/wrap_option.h"
#include "places.h"
#include "platform/read_file.h"
#include "platform/text.h"

namespace vexlor {
namespace {

// The folder is read when the tests are registered, so a new file is run without building again.
// Without ".txt" its name becomes the name of a test, for which gtest wants ASCII letters and
// digits.
std::vector<std::string> CaseNames() {
  std::vector<std::string> names;
  for (const QString& name : QDir(SOURCE_FOLDER u"/tests/editor/keys"_s).entryList({u"*.txt"_s}, QDir::Files))
    names.push_back(name.chopped(4).toStdString());
  return names;
}

// Lines above the first "== " go to "title". The pointer to the current part stays good while
// parts are added, since a std::map doesn't move its entries.
std::map<std::string, QString> ReadCase(const std::string& name) {
  std::map<std::string, QString> parts;
  QString* part = &parts["title"];
  QStringList lines =
      QString::fromUtf8(ReadWholeFile(FromUtf8(SOURCE_FOLDER "/tests/editor/keys/" + name + ".txt"))).split(u'\n');
  // The break at the end of the file leaves an empty string behind it, which would count as one
  // more line. A file that doesn't end with a break would lose its last line here.
  lines.removeLast();
  for (const QString& line : lines) {
    if (line.startsWith(u"== "_s)) {
      part = &parts[line.mid(3).toStdString()];
    } else {
      *part += line + u"\r\n"_s;
    }
  }
  // Each line was given a break, but the last one has none in the text: "ab" and "c" give
  // "ab\r\nc". A part that has to end with a break needs an empty line at its end.
  for (auto& [title, text] : parts) text.chop(2);
  return parts;
}

// Takes "Name=number". Names with a setter of their own come first, then the properties of the
// caret and last those of the wrap option; the first that fits wins.
void Set(TEditor& editor, const QString& setting) {
  const QStringList pair = setting.split(u'=');
  const std::string name = pair[0].toStdString();
  const int value = pair[1].toInt();
  if (name == "WordWrap") return editor.SetWordWrap(value);
  if (name == "OverWrite") return editor.SetOverWrite(value);
  if (name == "ReadOnly") return editor.SetReadOnly(value);
  // The value isn't looked at, so LongCharacters=0 takes the pairs as well.
  if (name == "LongCharacters") {
    // Whatever comes now and Shift-JIS lacks finds all pairs taken.
    for (char16_t hangul = 0xAC00; hangul < 0xB800; ++hangul) FromUnicode(QStringView(&hangul, 1));
    return;
  }
  if (name == "Box") return editor.SetSelectionMode(value ? smBox : smLine);
  for (TPersistent* settings : std::initializer_list<TPersistent*>{&editor.Caret(), &editor.GetWrapOption()}) {
    for (PropertyBase* property : settings->Properties())
      if (name == property->Name()) return property->SetValue(std::int64_t(value));
  }
  // This leaves only Set; Begin goes on with the other settings, and the test counts as failed.
  FAIL() << "no setting " << name;
}

// sendEvent returns when the editor has handled the event and doesn't take it over, so both may
// live on the stack and the next key meets the finished result.
void Type(TEditor& editor, int key, Qt::KeyboardModifiers modifiers, const QString& text) {
  QKeyEvent press(QEvent::KeyPress, key, modifiers, text);
  QKeyEvent release(QEvent::KeyRelease, key, modifiers, text);
  QApplication::sendEvent(&editor, &press);
  QApplication::sendEvent(&editor, &release);
}

void Press(TEditor& editor, const QString& word) {
  static const std::map<std::string, void (TEditor::*)()> operations = {
      {"SelIndent", &TEditor::SelIndent},
      {"SelUnIndent", &TEditor::SelUnIndent},
      {"SelTabIndent", &TEditor::SelTabIndent},
      {"SelTabUnIndent", &TEditor::SelTabUnIndent},
      {"Cut", &TEditor::CutToClipboard},
      {"Copy", &TEditor::CopyToClipboard},
      {"Paste", &TEditor::PasteFromClipboard},
      {"SelectAll", &TEditor::SelectAll},
      {"Undo", &TEditor::Undo},
      {"Redo", &TEditor::Redo},
  };
  if (auto operation = operations.find(word.toStdString()); operation != operations.end())
    return (editor.*operation->second)();
  const QKeySequence keys = QKeySequence::fromString(word);
  // "Ctrl+K,Ctrl+B" would be a sequence of two keys, of which only the first would be sent.
  ASSERT_EQ(keys.count(), 1) << word.toStdString();
  Type(editor, keys[0].key(), keys[0].keyboardModifiers(), QString());
}

void Begin(TEditor& editor, const QString& settings, QString text) {
  editor.resize(600, 400);
  // Without "|" this is -1, and the caret goes to the start of the text.
  const int caret = text.indexOf(u'|');
  text.remove(u'|');
  for (const QString& setting : settings.split(QRegularExpression(u"\\s+"_s), Qt::SkipEmptyParts)) Set(editor, setting);
  editor.Lines().SetTextStr(FromUnicode(text));
  // The editor counts in bytes of its own encoding, so what stands before the caret is converted
  // before it is measured: behind "あ" the caret is at 2, not at 1.
  editor.SetSelStart(static_cast<int>(FromUnicode(text.left(std::max(caret, 0))).size()));
}

// The groups are the count, the text in quotes and the word. 2*"ab" types "abab", and 3*Left "x"
// goes left three times and then types one letter.
void PressAll(TEditor& editor, const QString& keys) {
  static const QRegularExpression words(u"(?:(\\d+)\\*)?(?:\"([^\"]*)\"|(\\S+))"_s);
  for (auto match = words.globalMatch(keys); match.hasNext();) {
    const auto word = match.next();
    // Without a count the first group is empty and gives 0, which becomes one round.
    for (int i = std::max(1, word.captured(1).toInt()); i > 0; --i) {
      for (const QChar letter : word.captured(2)) Type(editor, 0, {}, letter);
      if (word.hasCaptured(3)) Press(editor, word.captured(3));
    }
  }
}

class Keys : public testing::TestWithParam<std::string> {};

TEST_P(Keys, GiveText) {
  auto parts = ReadCase(GetParam());
  TEditor editor;
  Begin(editor, parts["settings"], parts["text"]);
  PressAll(editor, parts["keys"]);

  std::string result = editor.Lines().GetTextStr();
  // LineCol counts from the start of the line, not of the wrapped row. So the way leads from the
  // row to its line and back to the first row of that line, whose offset is the one to add to.
  const int lineStart = editor.LinesToRow(editor.RowToLines(editor.Row()));
  int offset = static_cast<int>(editor.Perform(EM_LINEINDEX, lineStart)) + editor.LineCol().byte;
  // Behind the last row there is no line whose offset could be asked for, so the caret is put at
  // the end of the text.
  if (editor.Row() >= editor.GetListCount()) offset = editor.GetTextLen();
  result.insert(offset, "|");
  EXPECT_EQ(ToUtf8(result), parts["expected"].toStdString()) << parts["title"].toStdString();
}

INSTANTIATE_TEST_SUITE_P(Editor, Keys, testing::ValuesIn(CaseNames()), [](const auto& info) { return info.param; });

struct RandomCase {
  bool anyWidth;  // rows of any width do the same
  // Lists and not joined strings, so that KeepTheLaws can take out one piece at a time.
  QStringList settings, text, keys;
};

// Stands before the settings that are made up, so a later "FreeCaret=1" still takes effect. The
// blank at the end parts it from them.
const QString kFirstSettings = u"FreeCaret=0 BackSpaceUnIndent=0 "_s;

// A number gives the same case each time, so a failure can be repeated by it. The remainder is
// used because the distributions of the standard library may differ from one library to another.
RandomCase MakeCase(unsigned number) {
  static const QStringList pieces = {u"a"_s, u"bc"_s, u"あ"_s,   u"한"_s,     u"。"_s,   u"word "_s,
                                     u"ｱ"_s, u" "_s,  u"    "_s, u"\u3000"_s, u"\r\n"_s, u"\r\n"_s};
  static const QStringList settings =
      u"OverWrite KeepCaret WordBreak Leading FollowRetMark FollowPunctuation SoftTab TabIndent InTab"_s.split(u' ');
  static const QStringList keys =
      u"Left Right Shift+Left Shift+Right Ctrl+Home Ctrl+End Shift+Ctrl+End "
      "Delete Backspace Cut Copy Paste SelectAll Undo Redo"_s.split(u' ');
  // What these and the column keys do can depend on rows and columns, so they are left out when
  // anyWidth promises the same result at any width.
  static const QStringList columnSettings =
      u"Box FreeCaret FreeRow NextLine BackSpaceUnIndent PrevSpaceIndent TabAsAbove"_s.split(u' ');
  static const QStringList columnKeys =
      u"Up Down Home End Ctrl+Left Ctrl+Right PgUp Shift+Up Shift+Down Shift+Home Shift+End Shift+Ctrl+Left "
      "Shift+Ctrl+Right Shift+PgDown Return Shift+Return Tab Shift+Tab SelIndent SelUnIndent SelTabIndent "
      "SelTabUnIndent"_s.split(u' ');

  std::mt19937 random(number);
  const auto below = [&](qsizetype limit) { return static_cast<qsizetype>(random() % limit); };
  const auto any = [&](const QStringList& list) { return list[below(list.size())]; };
  RandomCase made{.anyWidth = below(3) == 0};
  for (const QString& each : made.anyWidth ? settings : settings + columnSettings)
    if (below(2)) made.settings.append(each + u"=1"_s);
  for (qsizetype i = below(40); i > 0; --i)
    made.text.append(any(made.anyWidth ? pieces : pieces + QStringList{u"\t"_s}));
  // The +1 lets the caret stand behind the last piece too, and gives an empty text its one place.
  made.text.insert(below(made.text.size() + 1), u"|"_s);
  QStringList used;  // few, so that more comes together
  while (used.size() < 5) used.append(any(made.anyWidth ? keys : keys + columnKeys));
  // The pieces have only small letters, and each capital is typed once at most, so what was typed
  // can be told from what was there.
  for (char16_t letter = u'A'; letter <= u'T'; ++letter) {
    made.keys.append(below(2) ? any(used) : u'"' + QString(letter) + u'"');
    if (made.keys.last() == u"Cut"_s && below(2)) made.keys.append(u"Paste"_s);
  }
  return made;
}

// Sorted, without blanks.
QString Letters(QString text) {
  // Blanks and line breaks may come and go with indenting, so the laws look at the other
  // characters only: "b a\r\nb" gives "abb". Sorting is what set_difference in Without needs.
  text.removeIf([](QChar each) { return each.isSpace(); });
  std::ranges::sort(text);
  return text;
}

// Counts repeated letters: "aab" without "ab" leaves "a". Both have to be sorted.
QString Without(const QString& letters, const QString& others) {
  QString rest;
  std::ranges::set_difference(letters, others, std::back_inserter(rest));
  return rest;
}

struct State {
  QString text, selected;
  int offset;
  bool operator==(const State&) const = default;
};

// Gives the law that a key breaks, if any, and how the editor was before the first key and after each.
QString PressLawfully(const RandomCase& made, const QString& wrapping, std::vector<State>& states) {
  TEditor editor;
  Begin(editor, kFirstSettings + made.settings.join(u' ') + wrapping, made.text.join(QString()));
  // The clipboard outlives the editor. Without this, a run with another width would paste what the
  // run before it had cut, and the states would differ for no good reason.
  QGuiApplication::clipboard()->setText(u"xyz"_s);
  const auto text = [&] { return ToUnicode(editor.Lines().GetTextStr()); };
  const auto state = [&] { return State{text(), ToUnicode(editor.GetSelText()), editor.GetSelStart()}; };
  states = {state()};
  QStringList texts = {text()};  // as undo has to bring them back
  // The entry of texts that the editor shows now; undo moves it back and redo moves it on.
  qsizetype at = 0;
  QString typedBefore;
  for (const QString& key : made.keys) {
    PressAll(editor, key);
    states.push_back(state());
    // Taken after push_back, which may move the states and would leave older references dangling.
    const State& before = states[states.size() - 2];
    const QString& now = states.back().text;
    const QString typed = key.startsWith(u'"') ? key.mid(1, 1) : QString();
    if (key == u"Undo"_s || key == u"Redo"_s) {
      // A key that changes nothing is allowed and leaves the place in texts alone. Otherwise the
      // place moves by one, and the text has to be the one noted there.
      if (now != before.text && now != texts.value(at += key == u"Undo"_s ? -1 : 1))
        return u"undo and redo lead to what was there"_s;
    } else {
      const QString added = key == u"Paste"_s ? QGuiApplication::clipboard()->text() : typed;
      // With "ab", of which "b" is selected, typing C gives "Cab" for had and "Ca" for has, so "b"
      // is gone, just what was selected.
      const QString had = Letters(before.text + added), has = Letters(now), gone = Without(had, has);
      if (!Without(has, had).isEmpty()) return u"nothing comes that wasn't typed"_s;
      // One letter may go when nothing is selected, as with Delete or when typing overwrites.
      if (!gone.isEmpty() && gone != Letters(before.selected) && (gone.size() > 1 || !before.selected.isEmpty()))
        return u"nothing goes but what is selected, or one letter"_s;
      if (!typed.isEmpty() && !now.contains(typedBefore + typed))
        return u"letters that are typed one after the other stand beside each other"_s;
      // A new edit cuts off what could be redone: at place 1 of three texts, two are kept and the
      // new one becomes entry 2.
      if (now != before.text) texts.resize(++at), texts.append(now);
    }
    typedBefore = typed;
  }
  int undone = 0;
  for (; editor.CanUndo(); ++undone) editor.Undo();
  if (text() != texts[0]) return u"undo leads to the first text"_s;
  // Only as many steps as were undone just now. Steps that the keys themselves had undone before
  // stay undone, so the end is texts[at].
  for (; undone > 0; --undone) editor.Redo();
  if (text() != texts[at]) return u"redo leads to the last text"_s;
  return {};
}

QString BrokenLaw(const RandomCase& made) {
  const QString wide = u" WordWrap=1 WrapByte=250"_s, narrow = u" WordWrap=1 WrapByte=20"_s;
  std::vector<State> states, wrapped;
  // states[i] is how things were before key i. If key i - 1 cuts and key i pastes, states[i - 1]
  // and states[i + 1] have to show the same text.
  if (const QString law = PressLawfully(made, {}, states); !law.isEmpty()) return law;
  // A box whose edge cuts a tab comes back behind that.
  for (qsizetype i = 1; i < made.keys.size() && !made.settings.contains(u"Box=1"_s); ++i)
    if (made.keys[i - 1] == u"Cut"_s && made.keys[i] == u"Paste"_s && !states[i - 1].selected.isEmpty() &&
        states[i - 1].text != states[i + 1].text)
      return u"what is cut comes back to its place"_s;
  for (const QString& wrapping : {wide, narrow}) {
    if (const QString law = PressLawfully(made, wrapping, wrapped); !law.isEmpty()) return law + u", with"_s + wrapping;
    // The wide setting must change nothing in any case, the narrow one only where anyWidth is set.
    // Text, selection and offset are compared, none of which names a row.
    if ((wrapping == wide || made.anyWidth) && wrapped != states) return u"the same comes of it with"_s + wrapping;
  }
  return {};
}

// What breaks a law is made as short as it can be and printed as a case for keys/. --gtest_repeat=1000 tries more.
TEST(RandomKeys, KeepTheLaws) {
  // Static, so that a repeated run goes on with new numbers.
  static unsigned number = 0;
  for (const unsigned end = number + 1000; number < end; ++number) {
    RandomCase made = MakeCase(number);
    const QString law = BrokenLaw(made);
    if (law.isEmpty()) continue;
    // Keys go first, since fewer of them often make more of the text needless. Going from the back
    // keeps the next index valid after a piece is taken out.
    for (QStringList RandomCase::*part : {&RandomCase::keys, &RandomCase::text, &RandomCase::settings})
      for (qsizetype i = (made.*part).size(); i-- > 0;) {
        RandomCase shorter = made;
        (shorter.*part).remove(i);
        // The same law has to break; otherwise the short case could show another fault than the
        // one found.
        if (BrokenLaw(shorter) == law) made = shorter;
      }
    // Files in keys/ have plain "\n", and ReadCase puts the "\r" back. The part "== expected" has
    // to be added by hand.
    const QString shortest = u"== settings\n"_s + kFirstSettings + made.settings.join(u' ') + u"\n== text\n"_s +
                             made.text.join(QString()).remove(u'\r') + u"\n== keys\n"_s + made.keys.join(u' ');
    ADD_FAILURE() << number << ": " << law.toStdString() << "\n" << shortest.toStdString();
  }
}

}  // namespace
}  // namespace vexlor
