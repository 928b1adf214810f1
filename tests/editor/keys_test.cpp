// Runs the cases in keys/*.txt. Each file has a line that says what it shows and then the parts "== settings"
// (optional), "== text", "== keys" and "== expected". "|" stands for the caret. Keys are named as in shortcuts,
// "3*" before one repeats it, text in quotes is typed, and a word that is an operation of the editor runs it.

#include <gtest/gtest.h>

#include <QApplication>
#include <QDir>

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

std::vector<std::string> CaseNames() {
  std::vector<std::string> names;
  for (const QString& name : QDir(SOURCE_FOLDER u"/tests/editor/keys"_s).entryList({u"*.txt"_s}, QDir::Files))
    names.push_back(name.chopped(4).toStdString());
  return names;
}

std::map<std::string, QString> ReadCase(const std::string& name) {
  std::map<std::string, QString> parts;
  QString* part = &parts["title"];
  QStringList lines =
      QString::fromUtf8(ReadWholeFile(SOURCE_FOLDER "/tests/editor/keys/" + name + ".txt")).split(u'\n');
  lines.removeLast();
  for (const QString& line : lines) {
    if (line.startsWith(u"== "_s)) {
      part = &parts[line.mid(3).toStdString()];
    } else {
      *part += line + u"\r\n"_s;
    }
  }
  for (auto& [title, text] : parts) text.chop(2);
  return parts;
}

void Set(TEditor& editor, const QString& setting) {
  const QStringList pair = setting.split(u'=');
  const std::string name = pair[0].toStdString();
  const int value = pair[1].toInt();
  if (name == "WordWrap") return editor.SetWordWrap(value);
  if (name == "OverWrite") return editor.SetOverWrite(value);
  if (name == "ReadOnly") return editor.SetReadOnly(value);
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
  FAIL() << "no setting " << name;
}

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
  ASSERT_EQ(keys.count(), 1) << word.toStdString();
  Type(editor, keys[0].key(), keys[0].keyboardModifiers(), QString());
}

class Keys : public testing::TestWithParam<std::string> {};

TEST_P(Keys, GiveText) {
  auto parts = ReadCase(GetParam());
  TEditor editor;
  editor.resize(600, 400);
  QString text = parts["text"];
  const int caret = text.indexOf(u'|');
  text.remove(u'|');
  for (const QString& setting : parts["settings"].split(QRegularExpression(u"\\s+"_s), Qt::SkipEmptyParts))
    Set(editor, setting);
  editor.Lines().SetTextStr(FromUnicode(text));
  editor.SetSelStart(static_cast<int>(FromUnicode(text.left(std::max(caret, 0))).size()));

  static const QRegularExpression words(u"(?:(\\d+)\\*)?(?:\"([^\"]*)\"|(\\S+))"_s);
  for (auto match = words.globalMatch(parts["keys"]); match.hasNext();) {
    const auto word = match.next();
    for (int i = std::max(1, word.captured(1).toInt()); i > 0; --i) {
      for (const QChar letter : word.captured(2)) Type(editor, 0, {}, letter);
      if (word.hasCaptured(3)) Press(editor, word.captured(3));
    }
  }

  std::string result = editor.Lines().GetTextStr();
  const int lineStart = editor.LinesToRow(editor.RowToLines(editor.Row()));
  int offset = static_cast<int>(editor.Perform(EM_LINEINDEX, lineStart)) + editor.LineCol().byte;
  if (editor.Row() >= editor.GetListCount()) offset = editor.GetTextLen();
  result.insert(offset, "|");
  EXPECT_EQ(ToUtf8(result), parts["expected"].toStdString()) << parts["title"].toStdString();
}

INSTANTIATE_TEST_SUITE_P(Editor, Keys, testing::ValuesIn(CaseNames()), [](const auto& info) { return info.param; });

}  // namespace
}  // namespace vexlor
