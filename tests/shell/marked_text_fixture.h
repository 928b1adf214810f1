#pragma once

#include <gtest/gtest.h>

#include "documents/data_module.h"
#include "documents/document.h"
#include "editor/editor.h"
#include "editor/editor_lines.h"
#include "platform/text.h"
#include "shell/program.h"

namespace vexlor {

// Commands of the program change a short text, which is written with its caret and its selection.
class MarkedTextTest : public testing::Test {
 protected:
  // A new document with this text. "[" and "]" stand around what is selected, "|" where the caret is; lines end in "/".
  TEditor& Open(const std::string& marked, const char* name = "test.txt") {
    QString text = QString::fromStdString(marked).replace(u'/', u"\r\n"_s);
    const auto take = [&](QChar mark) {
      const qsizetype at = text.indexOf(mark);
      if (at < 0) return -1;
      text.remove(at, 1);
      return static_cast<int>(FromUnicode(text.left(at)).size());
    };
    const int start = take(u'['), end = take(u']'), caret = take(u'|');
    program.files.opener.TabNewFile(name, -1, FromUnicode(text), true);
    TEditor& editor = Editor();
    editor.SetSelStart(start >= 0 ? start : std::max(caret, 0));
    if (start >= 0) editor.SetSelLength(end - start);
    return editor;
  }
  TEditor& Editor() { return GetDocumentEditor(*program.tabs.CurrentDocument()); }

  // The text of the active document in the same form.
  std::string Marked() {
    TEditor& editor = Editor();
    std::string text = editor.Lines().GetTextStr();
    const bool hit = editor.GetHitSelected();
    const int start = editor.GetSelStart(), length = hit ? editor.HitSelLength() : editor.GetSelLength();
    if (length > 0) text.insert(start + length, "]");
    text.insert(std::min<std::size_t>(start, text.size()), length > 0 ? "[" : "|");
    return ToUnicode(text).replace(u"\r\n"_s, u"/"_s).toStdString();
  }
  std::string Text() { return ToUtf8(Editor().Lines().GetTextStr()); }
  bool Run(std::string_view command) { return program.commands.FindMenuTag(command)->Execute(); }

  TVexlorDataModule dataModule;
  Program program{dataModule, {}};
  TVexlorMainForm& window = program.window;
};

}  // namespace vexlor
