/*
 * Compares what the program saves with bytes worked out beside it. RunTexts drives one User
 * through ComesBack, number by number, until a text fails. The expected file is modelled as a text
 * with plain \n breaks and a list of the real line ends, which FileOf turns into bytes with iconv.
 * An edit has to change the editor, the text and the list alike, or the comparison means nothing.
 */
#include "texts.h"

#include <iconv.h>

#include <QApplication>
#include <iostream>

#include "editor/editor.h"
#include "platform/read_file.h"
#include "platform/safe_file.h"
#include "platform/text.h"
#include "user.h"

namespace vexlor {
namespace {

struct Code {
  const char* name;  // for the system's converter, which tells what the file must hold
  QByteArray mark;
  QString characters;
};
// The sets nest, the widest being for the Unicode codes. Their characters are single QChar units,
// so a random index can't cut one in two.
const QString all = u"aZ0}\\~表能ソあ、"_s, most = all + u"ｱ①"_s, any = most + u"é한～〜\u3099\u200d\uE000"_s;
const Code codes[] = {
    {"ISO-2022-JP", "", all},       {"CP932", "", most},           {"EUC-JP-MS", "", most},      {"UTF-8", "", any},
    {"UTF-8", "\xEF\xBB\xBF", any}, {"UTF-16LE", "\xFF\xFE", any}, {"UTF-16BE", "\xFE\xFF", any}};

// Each line ends with "\n", for which the file has one of `ends`.
QByteArray FileOf(const Code& code, const QString& text, const QStringList& ends) {
  QByteArray file = code.mark;
  const QStringList lines = text.split(u'\n');
  for (int i = 0; i < lines.size(); ++i) {
    // A line has its own converter, so it starts in the initial state; the second iconv call
    // writes the way back to it, which ISO-2022-JP needs after kanji. An ASCII letter after a
    // three-byte escape makes four bytes of one, hence the factor.
    QByteArray line = (lines[i] + ends.value(i)).toUtf8(), bytes(4 * line.size() + 8, '\0');
    char *from = line.data(), *to = bytes.data();
    size_t left = line.size(), room = bytes.size();
    const iconv_t converter = iconv_open(code.name, "UTF-8");
    iconv(converter, &from, &left, &to, &room);
    iconv(converter, nullptr, nullptr, &to, &room);
    iconv_close(converter);
    file += bytes.first(to - bytes.data());
  }
  return file;
}

bool ComesBack(User& user, unsigned number) {
  std::mt19937 random(number);
  const auto pick = [&](qsizetype count) { return static_cast<int>(random() % static_cast<unsigned>(count)); };
  const auto savesAs = [&](const QByteArray& expected) {
    user.Run(u"FileSave1"_s);
    const QByteArray found = QByteArray::fromStdString(ReadWholeFile("text.txt"));
    if (found == expected) return true;
    std::cout << "Text " << number << ": " << expected.toPercentEncoding().data() << "\n is now "
              << found.toPercentEncoding().data() << std::endl;
    return false;
  };
  const Code& code = codes[pick(std::size(codes))];
  const QString kinds[] = {u"\r\n"_s, u"\n"_s, u"\r"_s}, usual = kinds[pick(3)];
  QString text = u"日本語の文章です。"_s;
  QStringList ends;
  for (int lines = pick(20); lines > 0; --lines) {
    for (int length = pick(20); length > 0; --length) text += code.characters[pick(code.characters.size())];
    text += lines > 1 || pick(2) ? u"\nx"_s : u"\n"_s;
    ends += pick(4) ? usual : kinds[pick(3)];
  }
  const QByteArray first = FileOf(code, text, ends);
  WriteFileSafely("text.txt", first.toStdString());
  user.program.files.opener.TabOpenFile("text.txt", true);
  for (int edits = pick(8); edits > 0; --edits) {
    const int from = pick(text.size()), line = static_cast<int>(text.first(from).count(u'\n'));
    const int length = pick(2) ? 0 : std::min(pick(30), static_cast<int>(text.size()) - from);
    // The editor counts a break as two and characters by their length in its own code, so an index
    // into `text` must be converted first.
    const auto place = [&](int at) { return FromUnicode(text.first(at).replace(u'\n', u"\r\n"_s)).size(); };
    user.Do(u"select %1 %2"_s.arg(place(from)).arg(place(from + length) - place(from)));
    // A new break copies the end of the line it splits, so that line must have one, and the place
    // must lie strictly within it.
    const bool inside = from > 0 && text[from - 1] != u'\n' && text[from] != u'\n' && line < ends.size();
    const bool breaks = length == 0 && inside && pick(2);
    user.Do(breaks ? u"key Return"_s : u"type 新"_s);
    ends.remove(line, text.mid(from, length).count(u'\n'));
    text.replace(from, length, breaks ? u'\n' : u'新');
    if (breaks) ends.insert(line, ends[line]);
  }
  if (!savesAs(FileOf(code, text, ends))) return false;
  while (user.Editor()->CanUndo()) user.Run(u"EditUndo1"_s);
  const bool undone = savesAs(first);
  user.Run(u"FileClose1"_s);
  return undone;
}

}  // namespace

int RunTexts(unsigned first, unsigned count) {
  const QTemporaryDir home;
  User::LiveIn(home.path());
  int arguments = 1;
  char name[] = "laws", *words[] = {name, nullptr};
  QApplication application(arguments, words);
  User user;
  while (count > 0 && ComesBack(user, first)) ++first, --count;
  return count > 0;
}

}  // namespace vexlor
