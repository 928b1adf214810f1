#include "laws.h"

#include <QApplication>
#include <set>

#include "documents/document.h"
#include "documents/document_window.h"
#include "documents/file_text.h"
#include "editor/editor.h"
#include "editor/editor_lines.h"
#include "editor/screen_strings.h"
#include "editor/settings_objects.h"
#include "foundation/double_byte.h"
#include "foundation/text_converter.h"
#include "foundation/text_helpers.h"
#include "picking/anchors.h"
#include "platform/text.h"

namespace vexlor {

std::string Quoted(const std::string& text) {
  return "\"" +
         ToUnicode(text).replace(u'\r', u"\\r"_s).replace(u'\n', u"\\n"_s).replace(u'\t', u"\\t"_s).toStdString() +
         "\"";
}

namespace {

void Require(bool holds, const std::string& law, const std::string& details = {}) {
  if (!holds) throw BrokenLaw(law + ": " + details);
}

void RequireSame(const std::string& expected, const std::string& seen, const std::string& law) {
  if (expected != seen) throw BrokenLaw(law + ": " + Quoted(expected) + " is now " + Quoted(seen));
}

// Lines whose first half the text holds only once, and where. Of others a copy could be meant.
std::map<std::string, int> UniqueLines(const std::string& text) {
  std::map<std::string, int> places;
  int line = 0;
  ForEachLine(text, [&](std::string_view each) {
    const std::string_view half = each.substr(0, each.size() / 2);
    if (ToUnicode(half).trimmed().size() > 1 && text.find(half) == text.rfind(half)) places.emplace(each, line);
    ++line;
  });
  return places;
}

// The line in which something came in, so that its beginning stayed; -1 when the texts differ otherwise.
int DividedLine(const std::string& before, const std::string& now) {
  const std::string same(before.begin(), std::ranges::mismatch(before, now).in1);
  const std::string beginning = same.substr(same.rfind('\n') + 1);
  const bool added = now.size() > before.size() && now.ends_with(before.substr(same.size()));
  return added && !ToUnicode(beginning).trimmed().isEmpty() ? CountLineBreaks(same) : -1;
}

std::string TextOf(const TEditor& editor) {
  return editor.Lines().GetTextStr();
}

// Too little could be read in several codes.
bool ShowsItsCode(const std::string& text) {
  return ToUnicode(text).contains(u"日本語"_s);
}

// One code stands for both in EUC and JIS.
std::string WithOneTilde(const std::string& text) {
  return FromUnicode(ToUnicode(text).replace(u'〜', u'～'));
}

}  // namespace

std::vector<TMDIChildList*> Laws::Groups() const {
  std::vector<TMDIChildList*> groups;
  for (int i = 0; i < user_.program.tabs.Count(); ++i)
    if (TMDIChildList* group = user_.program.tabs.Document(i)->Group(); group && !std::ranges::count(groups, group))
      groups.push_back(group);
  return groups;
}

Laws::Text Laws::Now(TMDIChildList& group) {
  TMDIChild& window = *group.Windows().front();
  Text now{.shown = TextOf(*window.ActiveEditor()), .whole = TextOf(group.WholeTextEditor(window))};
  now.first = now.whole;
  now.firstEnds = window.Document().MixedLineEnds();
  now.time = EditClock();
  now.floating = group.Floating();
  for (int i = 0; i < 10; ++i) {
    const int row = now.floating ? -1 : window.Document().GetRowMarkIndex(i);
    now.bookmarks[i] = row < 0 ? -1 : window.ActiveEditor()->RowToLines(row);
  }
  return now;
}

void Laws::Check(const QString& step) {
  const std::vector<TMDIChildList*> groups = Groups();
  std::erase_if(texts_, [&](const auto& each) { return !std::ranges::count(groups, each.first); });
  for (TMDIChildList* group : groups) {
    Text now = Now(*group);
    CheckPanes(*group, now.shown);
    CheckFile(*group, now.whole);
    if (const auto found = texts_.find(group); found != texts_.end()) {
      const Text& before = found->second;
      const bool macro = step.contains(u"MacroKeyExecute1"_s), reopened = step.contains(u"FileReopen1"_s);
      // In the list of TODO comments a blank ticks one off, and Del ends it, in its own text.
      const bool ticked =
          elsewhere_ && ((step.startsWith(u"type"_s) && step.indexOf(u' ', 5) > 0) || step == u"key Del"_s);
      // A floating selection behind is taken over when everything is saved.
      const bool takenOver = before.floating && !now.floating;
      if (group != active_ && !macro && !ticked && !takenOver)
        RequireSame(before.whole, now.whole, "no other text changes");
      if (elsewhere_ && !ticked && (step.startsWith(u"key"_s) || step.startsWith(u"type"_s)))
        RequireSame(before.whole, now.whole, "keys in a panel change no text");
      // After several edits, or when a copy went into its own line, it couldn't tell which line is which.
      if (!macro && !step.startsWith(u"compose"_s) && !step.endsWith(u" Ctrl"_s)) CheckLines(*group, before, now, step);
      now.first = reopened ? std::nullopt : before.first;
      const bool converted = reopened || macro || step.contains(u"CodeConvert"_s);
      now.firstEnds = converted ? std::nullopt : before.firstEnds;
    }
    texts_[group] = now;
  }
  TMDIChildWrapper* document = user_.program.tabs.CurrentDocument();
  active_ = document ? document->Group() : nullptr;
  const QWidget* keyboard = QApplication::focusWidget();
  elsewhere_ = keyboard && !dynamic_cast<const TEditor*>(keyboard) && !dynamic_cast<const TMDIChild*>(keyboard) &&
               keyboard->objectName() != u"IncrementalSearchEd"_s;
}

void Laws::CheckPanes(TMDIChildList& group, const std::string& text) {
  for (const TMDIChild* window : group.Windows())
    for (const TEditor* pane : window->Panes()) {
      RequireSame(text, TextOf(*pane), "all panes show one text");
      Require(pane->Row() >= 0 && pane->Col() >= 0 && pane->Row() <= pane->GetListCount(), "the caret is in the text");
      const int columns = pane->ExpandListLength(pane->Row());
      Require(pane->Caret().FreeCaret || pane->SelectionMode() == smBox || pane->Col() <= columns,
              "the caret is in its line", std::to_string(pane->Col()) + " of " + std::to_string(columns));
      if (pane->Row() < pane->GetListCount()) {
        const TextPosition caret = pane->CaretPosition();
        const std::string row(pane->ListStr(caret.row));
        std::size_t byte = 0;
        while (byte < std::min(caret.byte, row.size())) byte += CharacterLength(row, byte);
        Require(byte == std::min(caret.byte, row.size()), "carets stand on whole characters",
                "byte " + std::to_string(caret.byte) + " of " + Quoted(row));
      }
      if (pane->GetSelected() && pane->SelectionMode() == smLine) {
        const std::size_t start = pane->GetSelStart();
        Require(start <= text.size(), "the selection is in the text");
        RequireSame(text.substr(start, pane->GetSelLength()), pane->GetSelText(), "the selection is what it says");
      }
    }
}

void Laws::CheckLines(TMDIChildList& group, const Text& before, const Text& now, const QString& step) {
  if (before.whole == now.whole) return;
  const bool undone = step.contains(u"do1"_s);
  // A sorted box puts parts of lines into others. Lines that aren't whole in it stay.
  const bool sorted = (undone || step.contains(u"Sort1"_s)) && group.GetActiveEditor()->SelectionMode() == smBox &&
                      !LineMap::HaveSameLines(before.whole, now.whole);
  const std::map<std::string, int> places = UniqueLines(now.whole);
  const int divided = DividedLine(before.whole, now.whole);
  for (const auto& [line, was] : UniqueLines(before.whole)) {
    const auto found = places.find(line);
    if (found == places.end()) continue;
    int is = found->second;
    const int led = group.TranslateLine(was + 1, before.time) - 1;
    // "c" and "a, line break, c" in "cx": the same line is there again, but so is the beginning of the old one.
    if ((was == divided || sorted) && led == was) is = was;
    const std::string details = Quoted(line) + ", " + std::to_string(was) + " -> " + std::to_string(is) + ", in " +
                                Quoted(before.whole) + " -> " + Quoted(now.whole);
    Require(led == is, "noted lines lead to their text", std::to_string(led) + " for " + details);
    // Undo brings a bookmark back to where it was set.
    for (int i = 0; i < 10 && !group.Floating() && !undone; ++i)
      Require(before.bookmarks[i] != was || now.bookmarks[i] == is, "bookmarks stay with their lines",
              std::to_string(now.bookmarks[i]) + " for " + details);
  }
}

void Laws::CheckFile(TMDIChildList& group, const std::string& text) {
  const TMDIChildWrapper& document = group.Windows().front()->Document();
  if (document.IsUntitled() || group.GetModified() || group.TagJumpMode()) return;
  if (!ShowsItsCode(text)) return;
  TTextConverter converter;
  TEditor again;
  again.Lines().SetText(ReadText(group.FileName(), {}, converter));
  RequireSame(WithOneTilde(text), WithOneTilde(TextOf(again)), "the file holds what is shown without a star");
}

void Laws::CheckEnd() {
  // In full screen the end of a search in files brings the list with its hits out, and that takes the keyboard.
  for (const QDeadlineTimer end(10'000); user_.program.workbench.running.fileSearch && !end.hasExpired();)
    QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
  for (TMDIChildList* group : Groups()) {
    TMDIChild& window = *group->Windows().front();
    user_.program.tabs.ActivateDocument(user_.program.tabs.IndexOf(&window.Document()));
    user_.RunEvents();
    if (group->Floating()) {
      const std::string whole = window.Document().WholeText();
      user_.Run(u"EditFloating1"_s);
      RequireSame(whole, TextOf(*window.ActiveEditor()), "a floating selection comes back into its text");
    }
    if (group->TagJumpMode() || window.ActiveEditor()->ReadOnly()) continue;
    user_.program.window.activateWindow();  // the diagram may be in front
    user_.Run(u"WindowEditor1"_s);
    CheckClipboard();
    CheckRows();
    CheckColours();
    CheckMarks(window.Document());
    CheckUndo(*group);
    if (window.Document().IsUntitled()) continue;
    user_.Run(u"FileSave1"_s);
    Require(!group->GetModified(), "saving takes the star away");
    CheckFile(*group, window.Document().WholeText());
  }
  CheckProject();
  CheckMacro();
}

void Laws::CheckClipboard() {
  TEditor& editor = *user_.Editor();
  if (editor.IsSelectionEmpty() || editor.OverWrite() || editor.SelectionMode() == smBox) return;
  const std::string text = TextOf(editor);
  user_.Run(u"EditCopy1"_s);
  user_.Run(u"EditPaste1"_s);
  RequireSame(text, TextOf(editor), "what is copied and pasted in its place changes nothing");
}

void Laws::CheckRows() {
  TEditor& editor = *user_.Editor();
  const auto rows = [&] {
    std::string all;
    for (int i = 0; i < editor.GetListCount(); ++i) all += editor.GetListString(i) + "|";
    return all;
  };
  const std::string before = rows();
  user_.Run(u"EditWordWrap1"_s);
  user_.Run(u"EditWordWrap1"_s);
  RequireSame(rows(), before, "rows are wrapped as if all were wrapped anew");
}

// Both are kept up to date by what changes, which must come to the same as looking through all.
void Laws::CheckColours() {
  const TEditor& editor = *user_.Editor();
  TEditorScreenStrings& text = editor.ScreenStrings();
  const auto states = [&] {
    std::vector<TRowAttributeData> all;
    for (int row = 0; row < editor.GetListCount(); ++row) {
      text.UpdateBrackets(row);
      all.push_back(editor.GetListData(row));
    }
    return all;
  };
  const auto before = states();
  text.InitBrackets();
  Require(states() == before, "rows are coloured as if all were coloured anew", Quoted(TextOf(editor)));
}

void Laws::CheckMarks(TMDIChildWrapper& document) {
  const auto found = [](TTodoAnchors& anchors) {
    anchors.StartRecognize();  // in place of the wait that follows the last key
    anchors.EnsureCurrent();
    std::multiset<std::string> marks;  // two of one line have no order
    for (const auto& each : anchors.All()) marks.insert(PlaceText(*each) + " " + each->mark.text);
    std::string all;
    for (const std::string& mark : marks) all += mark + "\n";
    return all;
  };
  TTodoAnchors anew(user_.program.todo.Lists, document);
  RequireSame(found(anew), found(dynamic_cast<TTodoAnchors&>(document.Anchors())), "all marks are in the lists");
}

void Laws::CheckUndo(TMDIChildList& group) {
  TEditor& editor = *user_.Editor();
  const Text last = Now(group);
  std::vector<std::string> texts{last.whole};
  for (; editor.CanUndo(); texts.push_back(TextOf(editor))) {
    Require(texts.size() < 5000, "undo comes to an end");
    user_.Run(u"EditUndo1"_s);
  }
  RequireSame(texts_[&group].first.value_or(texts.back()), texts.back(), "undoing all gives the first text");
  const std::string ends = editor.ScreenStrings().LineEnds();
  Require(texts_[&group].firstEnds.value_or(ends) == ends, "undoing all gives the first line ends",
          Quoted(texts.back()));
  for (texts.pop_back(); !texts.empty(); texts.pop_back()) {
    user_.Run(u"EditRedo1"_s);
    RequireSame(texts.back(), TextOf(editor), "redo gives what was there before undo");
  }
  const Text now = Now(group);
  for (int i = 0; i < 10; ++i)
    Require(now.bookmarks[i] == last.bookmarks[i], "undo and redo keep the bookmarks",
            std::to_string(last.bookmarks[i]) + " -> " + std::to_string(now.bookmarks[i]));
  for (int line = static_cast<int>(SplitLines(now.whole).size()); line > 0; --line)
    Require(group.TranslateLine(line, last.time) == line, "undo and redo keep noted lines");
}

void Laws::CheckProject() {
  if (user_.program.workbench.running.Any()) return;  // it stays until that has ended
  TAppTabControl& tabs = user_.program.tabs;
  for (int i = 0; i < tabs.Count(); ++i)
    if (tabs.Document(i)->IsUntitled() && !tabs.Document(i)->IsScratch()) return;
  const std::vector<TMDIChildList*> groups = Groups();
  if (groups.size() != static_cast<std::size_t>(tabs.Count())) return;
  for (TMDIChildList* group : groups) {
    const std::string text = Now(*group).whole;
    if (!ShowsItsCode(text) && std::ranges::any_of(text, [](unsigned char byte) { return byte >= 0x80; })) return;
  }
  const auto desk = [&] {
    std::string all = "active " + std::to_string(tabs.ActiveIndex());
    for (int i = 0; i < tabs.Count(); ++i) {
      tabs.ActivateDocument(i);
      const TEditor& editor = *user_.Editor();
      const LinePosition caret = editor.LineCol();
      all += "\n" + GetDocumentFileName(*tabs.Document(i)) + " " + std::to_string(caret.line) + ":" +
             std::to_string(caret.byte) + (editor.GetWordWrap() ? " wrapped" : "");
      for (const int line : Now(*tabs.Document(i)->Group()).bookmarks) all += " " + std::to_string(line);
    }
    return all;
  };
  const int active = tabs.ActiveIndex();
  const std::string before = desk();
  tabs.ActivateDocument(active);
  const std::string name = FromUnicode(QDir::current().filePath(u"day.qzp"_s));
  Require(user_.program.project.SaveProject(name) && user_.program.project.NewProject() &&
              user_.program.project.LoadProject(name),
          "a project is saved, closed and opened");
  user_.RunEvents();
  RequireSame(before, desk(), "a project brings back its tabs");
}

// Keys are typed into a text, and played as a macro in another one with the same beginning.
void Laws::CheckMacro() {
  TMDIChildWrapper* const current = user_.program.tabs.CurrentDocument();
  std::mt19937 random(current ? current->WholeText().size() : 0);
  QStringList steps;
  for (int i = 0; i < 10; ++i) steps.append(User::RandomKeys(random));
  const auto open = [&](const QString& name) {
    user_.Do(uR"(write one 日本語\r\n\r\n\ttwo(表)\r\n  three)"_s);
    user_.Do(u"open "_s + name);
    user_.Do(uR"(clipboard x\r\ny)"_s);
    return user_.Editor();
  };
  const auto state = [](const TEditor& editor) {
    return Quoted(TextOf(editor)) + " " + std::to_string(editor.Row()) + ":" + std::to_string(editor.Col()) + " " +
           Quoted(editor.GetSelText()) + (editor.OverWrite() ? " overwriting" : "");
  };
  KeyboardMacros& macros = user_.program.keyboardMacros;
  macros.SetKeyMacroRecording(false);
  user_.Do(u"open rest.c"_s);  // takes the lines of a file that shortened steps no longer open
  const TEditor* const typed = open(u"typed.c"_s);
  const std::string before = TextOf(*typed);
  macros.SetKeyMacroRecording(true);
  for (const QString& step : steps) user_.Do(step);
  macros.SetKeyMacroRecording(false);
  if (user_.Editor() != typed) return;  // they have led elsewhere
  const std::string expected = state(*typed);
  const TEditor* const played = open(u"played.c"_s);
  user_.Run(u"MacroKeyExecute1"_s);
  Require(state(*played) == expected, "a keyboard macro does what its keys did",
          steps.join(u", "_s).toStdString() + ": " + expected + " -> " + state(*played));
  user_.Run(u"EditUndo1"_s);
  RequireSame(before, TextOf(*played), "undo takes a keyboard macro back");
}

}  // namespace vexlor
