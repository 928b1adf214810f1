#include "editing/text_commands.h"

#include <QCollator>

#include "documents/document.h"
#include "documents/document_window.h"
#include "documents/editor_props.h"
#include "documents/vx_fountain.h"
#include "editor/editor.h"
#include "editor/editor_lines.h"
#include "editor/editor_options.h"
#include "editor/editor_view.h"
#include "editor/fountain.h"
#include "editor/screen_strings.h"
#include "files/open_files.h"
#include "foundation/text_helpers.h"
#include "platform/paths.h"
#include "platform/text.h"
#include "workbench/commands.h"
#include "workbench/document_tabs.h"
#include "workbench/project.h"
#include "workbench/settings.h"

namespace vexlor {

namespace {

// Where the lines begin that two texts don't share, and how many bytes are the same again below them.
struct ChangedLines {
  std::size_t first, below;
};
ChangedLines FindChangedLines(std::string_view before, std::string_view after) {
  const std::size_t same = std::ranges::mismatch(before, after).in1 - before.begin();
  const std::size_t first = before.substr(0, same).rfind('\n') + 1;
  before.remove_prefix(first);
  after.remove_prefix(first);
  const auto below = std::mismatch(before.rbegin(), before.rend(), after.rbegin(), after.rend()).first.base();
  const auto lineEnd = std::find(below, before.end(), '\n');
  return {first, lineEnd == before.end() ? 0 : static_cast<std::size_t>(before.end() - lineEnd - 1)};
}

// Leaves the new text selected. Lines that stay the same are not touched.
void ReplaceSelection(TMDIChild& window, const std::string& text) {
  TEditor& editor = *window.ActiveEditor();
  if (editor.SelectionMode() == smBox) {
    const EditorView before(editor);
    window.EditText([&] { editor.ChangeSelectedBox(text); });
    before.Restore(editor);
    return;
  }
  const UndoStep step(editor.ScreenStrings());
  const int start = editor.GetSelStart();
  const std::string before = editor.GetSelText();
  if (const ChangedLines changed = FindChangedLines(before, text); before != text) {
    editor.SetSelStart(start + static_cast<int>(changed.first));
    editor.SetSelLength(static_cast<int>(before.size() - changed.first - changed.below));
    window.SetSelText(text.substr(changed.first, text.size() - changed.first - changed.below));
  }
  editor.SetSelStart(start);
  editor.SetSelLength(static_cast<int>(text.size()));
}

// Every line of the text that the function gets and gives has its end, whether it is selected or not.
void ChangeSelectedText(TMDIChild& window, const std::function<std::string(const std::string& text)>& change) {
  std::string text = window.GetSelText();
  const bool ended = text.ends_with("\r\n");
  if (!ended) text += "\r\n";
  text = change(text);
  if (!ended && text.ends_with("\r\n")) text.resize(text.size() - 2);
  ReplaceSelection(window, text);
}

// Without a selection all lines change, and with a box those that it touches, since their parts make no sense alone.
// Caret and view stay where they are then.
void ChangeLines(TMDIChild& window, const std::function<void(std::vector<std::string>& lines)>& change) {
  TEditor& editor = *window.ActiveEditor();
  const auto changeSelected = [&] {
    ChangeSelectedText(window, [&](const std::string& before) {
      std::vector<std::string> lines = SplitLines(before);
      change(lines);
      std::string text;
      for (const std::string& line : lines) text += line + "\r\n";
      return text;
    });
  };
  const bool box = editor.GetSelLength() > 0 && editor.SelectionMode() == smBox;
  if (editor.GetSelLength() > 0 && !box) return changeSelected();
  if (!box) editor.CleanSelection();
  const UndoStep step(editor.ScreenStrings());
  const EditorView before(editor);
  if (box) {
    const auto [first, last] = std::minmax({editor.SelAnchor().row, editor.Row()});
    const auto offset = [&](int line) {
      return static_cast<int>(editor.ScreenStrings().RowToOffset(editor.LinesToRow(line)));
    };
    const int start = offset(editor.RowToLines(first)), end = offset(editor.RowToLines(last) + 1);
    editor.SetSelStart(start);
    editor.SetSelLength(end - start);
  } else {
    editor.SelectAll();
  }
  if (editor.GetSelLength() > 0) changeSelected();
  before.Restore(editor);
}

enum class LineOrder { Ascending, Descending, Reversed };

// Sorts by the rules of the user's language. Letter case matters only between lines that are the same otherwise.
std::string ReorderLines(const std::string& text, LineOrder order) {
  struct Line {
    std::string_view bytes;  // with the line's end
    QStringView text;        // without
  };
  std::vector<Line> lines;
  lines.reserve(std::ranges::count(text, '\n'));
  const QString unicode = ToUnicode(text);
  qsizetype start = 0;
  for (std::size_t from = 0, to; from < text.size(); from = to) {
    to = text.find('\n', from) + 1;
    const qsizetype end = unicode.indexOf(u"\r\n", start);
    lines.push_back({std::string_view(text).substr(from, to - from), QStringView(unicode).mid(start, end - start)});
    start = end + 2;
  }
  if (order != LineOrder::Reversed) {
    const QLocale user;
    const QCollator collator(user.language() == QLocale::C ? QLocale(QLocale::Japanese) : user);
    std::ranges::stable_sort(
        lines, [&](QStringView a, QStringView b) { return collator.compare(a, b) < 0; }, &Line::text);
  }
  if (order != LineOrder::Ascending) std::ranges::reverse(lines);
  std::string result;
  result.reserve(text.size());
  for (const Line& line : lines) result += line.bytes;
  return result;
}

// Puts a line of its own above the caret's.
void InsertSeparator(TMDIChild& window, const std::string& unit, int count) {
  constexpr std::size_t longest = 10000;
  std::string line;
  for (int i = 0; i < count && !unit.empty() && line.size() + unit.size() <= longest; ++i) line += unit;
  TEditor& editor = *window.ActiveEditor();
  const TFountain* fountain = editor.Fountain();
  const auto* kind = dynamic_cast<const TVXFountain*>(fountain);
  const bool knowsComments = kind && kind->CommentBrackets.Count() > 0;
  if (fountain && (knowsComments || fountain->Brackets->Count() > 0)) {
    const TFountainBracketItem& comment =
        *(knowsComments ? kind->CommentBrackets : *fountain->Brackets).GetBracketItem(0);
    line = comment.LeftBracket.Get() + line + comment.RightBracket.Get();
  }
  editor.CleanSelection();
  const int column = editor.Col();
  const int first = editor.LinesToRow(editor.RowToLines(editor.Row()));  // a wrapped line stays in one piece
  const int rowsBelow = editor.Row() - first;
  editor.SetRowCol({first, 0});
  window.SetSelText(line + "\r\n");
  editor.SetRowCol({editor.Row() + rowsBelow, column});
}

}  // namespace

TextCommands::TextCommands(Workbench& workbench, FileOpener& opener)
    : workbench_(workbench), tabs_(workbench.tabs), opener_(opener) {
  BindTextCommands();
  BindFormatter();
}

std::string TextCommands::GetActiveCaretWord(bool pathMode, bool restore) {
  const TMDIChildWrapper* document = tabs_.CurrentDocument();
  return document ? GetDocumentWindow(*document).GetCaretWord(pathMode, restore) : std::string();
}

void TextCommands::ReplaceSelectedText(const std::string& text) {
  if (const TMDIChildWrapper* document = tabs_.CurrentDocument()) GetDocumentWindow(*document).ReplaceHit(text);
}

void TextCommands::BindTextCommands() {
  const auto hasDocument = [this] { return tabs_.CurrentDocument() != nullptr; };
  const auto writable = [this] { return tabs_.CurrentDocument() && !IsDocumentReadOnly(*tabs_.CurrentDocument()); };
  const auto selected = [=, this] { return writable() && GetDocumentSelLength(*tabs_.CurrentDocument()) > 0; };
  const auto bind = [this](const char* name, std::function<void(TMDIChild & window)> execute,
                           std::function<bool()> enabled) {
    workbench_.commands.Bind(
        name, [=, this] { execute(GetDocumentWindow(*tabs_.CurrentDocument())); },
        [=](TAction& action) { action.SetEnabled(enabled()); });
  };

  const auto bindOrder = [&](const char* name, LineOrder order) {
    bind(
        name,
        [=](TMDIChild& window) {
          ChangeSelectedText(window, [=](const std::string& text) { return ReorderLines(text, order); });
        },
        selected);
  };
  bindOrder("EditUpperSort1", LineOrder::Ascending);
  bindOrder("EditLowerSort1", LineOrder::Descending);
  bindOrder("EditReverseSort1", LineOrder::Reversed);

  const auto bindCase = [=, this](const char* name, std::string (*change)(std::string text)) {
    bind(
        name,
        [=, this](TMDIChild& window) {
          const std::string word = GetActiveCaretWord(false, true), text = change(word);
          if (text == word) return;  // still not selected: the next key would replace it
          GetActiveCaretWord(false, false);
          const TEditor& editor = *window.ActiveEditor();
          if (editor.GetSelected() && editor.SelectionMode() == smBox)
            ReplaceSelection(window, text);
          else
            ReplaceSelectedText(text);
        },
        writable);
  };
  bindCase("EditUpperCase1", AnsiUpperCase);
  bindCase("EditLowerCase1", AnsiLowerCase);

  const auto bindSeparator = [=, this](const char* name, auto unit, auto digits) {
    bind(
        name,
        [=, this](TMDIChild& window) {
          const EditorOptions all(workbench_.settings.Environment()), own(workbench_.project.Options());
          InsertSeparator(window, (own.*unit).Or(all.*unit), (own.*digits).Or(all.*digits));
        },
        writable);
  };
  bindSeparator("InsertSeparator1", &EditorOptions::MainSeparator, &EditorOptions::MainSeparatorDigits);
  bindSeparator("InsertSubSeparator1", &EditorOptions::SubSeparator, &EditorOptions::SubSeparatorDigits);
  bind(
      "InsertDate1", [](TMDIChild& window) { window.SetSelText(GetNowText() + " "); }, writable);
  bind("EditIndent1", &TMDIChild::Indent, writable);
  bind("EditUnIndent1", &TMDIChild::UnIndent, writable);

  // Keywords and templates belong to the kind of file.
  const auto kind = [this] {
    const TMDIChildWrapper* document = tabs_.CurrentDocument();
    return document ? dynamic_cast<const TVXFountain*>(document->GetFountain()) : nullptr;
  };
  bind("CursorKeywordEntry1", &TMDIChild::AddKeywordAtCursor, [=] { return kind() && !kind()->Caption.empty(); });
  bind("CursorCodeTemplate1", &TMDIChild::InsertCodeTemplateFromList, [=] { return writable() && kind(); });
  bind("CursorFileOpen1", &TMDIChild::OpenFileAtCursor, hasDocument);

  bind(
      "EditSelectScratch1", [this](TMDIChild& window) { OpenSelectionAsScratch(window.Document()); },
      [=, this] {
        const TMDIChildList* group = hasDocument() ? tabs_.CurrentDocument()->Group() : nullptr;
        return group && !group->TagJumpMode();
      });
}

void TextCommands::OpenSelectionAsScratch(TMDIChildWrapper& source) {
  const std::string file = ExtractFileName(GetDocumentFileName(source)), extension = ExtractFileExt(file);
  const std::string base = file.substr(0, file.size() - extension.size()) + ".scratch";
  std::string name = base + extension;
  for (int n = 1; tabs_.FindDocumentByName(name); ++n) name = base + "." + std::to_string(n) + extension;

  const TEditor& editor = GetDocumentEditor(source);
  TMDIChildWrapper& scratch =
      *opener_.TabNewFile(name, tabs_.ActiveIndex() + 1,
                          editor.GetSelLength() > 0 ? editor.GetSelText() : editor.Lines().GetTextStr(), false);
  scratch.SetScratch(true);
  scratch.SetRecognizeCharCode(source.RecognizeCharCode());
  if (source.RecognizeCharCode()) {
    scratch.SetCharCode(source.GetCharCode());
    scratch.SetReturnCode(source.GetReturnCode());
  }
  scratch.Timer().start();
  tabs_.ActivateDocument(tabs_.IndexOf(&scratch));
}

// Formatting and the width of tabs: what others know how to do with lines.
void TextCommands::BindFormatter() {
  const auto update = [this](TAction& action) {
    const TMDIChildWrapper* document = tabs_.CurrentDocument();
    const TMDIChild* window = document ? document->Window() : nullptr;
    action.SetVisible(formatter && formatter->IsInstalled());
    action.SetEnabled(action.Visible() && window && !window->ActiveEditor()->ReadOnly() &&
                      GetArtisticStyleEnabled(window->ActiveEditor()->Fountain()));
  };
  workbench_.commands.Bind(
      "EditArtisticStyle1", [this] { return MenuEditCodeStyling(); }, update);
  workbench_.commands.Bind(
      "EditArtisticStyleGo1",
      [this] {
        TMDIChild& window = GetDocumentWindow(*tabs_.CurrentDocument());
        const std::string options = GetArtisticStyleOptions(window.ActiveEditor()->Fountain());
        ChangeLines(window, [&](std::vector<std::string>& lines) {
          const std::string indent = lines[0].substr(0, lines[0].find_first_not_of(" \t"));
          lines = formatter->Format(lines, options);
          for (std::string& line : lines) line.insert(0, indent);
        });
        window.UpdateStatusBar(false);
      },
      update);
  workbench_.commands.Bind(
      "EditTabConvert1", [this] { return MenuEditTabConvert(); },
      [this](TAction& action) {
        const TMDIChildWrapper* document = tabs_.CurrentDocument();
        action.SetEnabled(formatter && document && !IsDocumentReadOnly(*document));
      });
}

bool TextCommands::MenuEditCodeStyling() {
  if (!workbench_.commands.CanRun("EditArtisticStyle1")) return false;
  const TMDIChildWrapper* const document = tabs_.CurrentDocument();
  const bool format = formatter->AskOptions() && document == tabs_.CurrentDocument();
  if (format) workbench_.commands.FindMenuTag("EditArtisticStyleGo1")->Execute();
  tabs_.FocusActiveDocument();
  return format;
}

bool TextCommands::MenuEditTabConvert() {
  if (!workbench_.commands.CanRun("EditTabConvert1")) return false;
  TMDIChildWrapper* const document = tabs_.CurrentDocument();
  const SourceFormatter::LineConversion convert = formatter->AskTabConversion();
  const bool there = document == tabs_.CurrentDocument();
  if (convert && there) {
    TMDIChild& window = GetDocumentWindow(*document);
    ChangeLines(window, [&](std::vector<std::string>& lines) {
      for (std::string& line : lines) line = convert(line);
    });
    window.UpdateStatusBar(false);
  }
  tabs_.FocusActiveDocument();
  return convert && there;
}

}  // namespace vexlor
