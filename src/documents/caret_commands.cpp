#include <set>

#include "documents/document.h"
#include "documents/document_window.h"
#include "documents/file_message.h"
#include "documents/message_entry.h"
#include "documents/vx_fountain.h"
#include "editor/clipboard.h"
#include "editor/editor.h"
#include "editor/editor_lines.h"
#include "editor/editor_view.h"
#include "editor/screen_strings.h"
#include "foundation/settings_store.h"
#include "foundation/text_helpers.h"
#include "platform/paths.h"

namespace vexlor {

namespace {

bool IsWordByte(char byte) {
  return std::isalnum(static_cast<unsigned char>(byte)) || byte == '_';
}
bool IsPathByte(char byte) {
  return IsWordByte(byte) || std::string_view(".\\/:").find(byte) != std::string_view::npos;
}
bool IsUuidByte(char byte) {
  return std::isxdigit(static_cast<unsigned char>(byte)) || byte == '-';
}

// The second byte of a character can look like a letter or a sign.
std::string WithoutCharacters(std::string text) {
  for (std::size_t i = 0; i + 1 < text.size(); ++i)
    if (IsLeadByte(text[i])) text[i] = text[i + 1] = '\x80', ++i;
  return text;
}

// The run of matching bytes around the caret, as a distance from the caret and a length; the byte at its start is
// taken whatever it is. Nothing when the caret stands behind the end of its line.
struct Run {
  int offset = 0;
  int length = 0;
  std::string text;
};

Run RunAtCaret(const TEditor& editor, bool (*matches)(char)) {
  const auto [line, caret] = editor.LineCol();
  if (line >= editor.Lines().GetCount() || editor.Col() > editor.ExpandListLength(editor.Row())) return {};
  const std::string text = editor.Lines().Get(line);
  const std::string singles = WithoutCharacters(text);
  const int size = static_cast<int>(text.size());

  int start = std::min(caret, size);
  while (start > 0 && matches(singles[start - 1])) --start;
  if (start == size) return {};
  int end = start + static_cast<int>(CharacterLength(text, start));
  while (end < size && matches(singles[end])) ++end;
  return {start - caret, end - start, text.substr(start, end - start)};
}

// What the caret may stand on as the name of a file, and the line named behind it: between the quotes around it, then
// up to what separates names in texts. They hold more signs than words do.
std::vector<TagJumpCandidate> FilesAtCaret(const TEditor& editor) {
  const auto [line, caret] = editor.LineCol();
  if (line >= editor.Lines().GetCount()) return {};
  const std::string text = editor.Lines().Get(line), singles = WithoutCharacters(text);
  std::vector<TagJumpCandidate> files;
  for (const std::string_view ends : {"\"", " \t\"'`<>()[]{}|;,*?="}) {
    const std::size_t start = caret > 0 ? singles.find_last_of(ends, caret - 1) + 1 : 0;
    const std::size_t end = singles.find_first_of(ends, start);
    if (start >= text.size() || (ends == "\"" && (start == 0 || end == std::string::npos))) continue;
    std::string name = text.substr(start, end - start);
    files.push_back({name});
    int number = 0;
    if (const std::size_t colon = name.find(':'); colon != std::string::npos) {
      number = std::atoi(name.c_str() + colon + 1);
      name.resize(colon);
    }
    files.push_back({name, number});
    files.push_back({name.substr(0, name.find_last_not_of('.') + 1), number});
  }
  return files;
}

void Select(TEditor& editor, const Run& run) {
  editor.SetSelStart(editor.GetSelStart() + run.offset);
  if (run.text != " " && run.text != "\t") editor.SetSelLength(run.length);
}

}  // namespace

std::string TMDIChild::SelectWord(bool pathMode) {
  TEditor& editor = *ActiveEditor();
  if (!pathMode) {
    editor.SelectWordFromCaret();
    if (editor.GetSelLength() > 0) return editor.GetSelText();
  }
  editor.CleanSelection();
  Select(editor, RunAtCaret(editor, pathMode ? IsPathByte : IsWordByte));
  return pathMode ? FromStoredPath(editor.GetSelText()) : editor.GetSelText();
}

void TMDIChild::SelectTypedWord(const std::vector<std::string>& names) {
  TEditor& editor = *ActiveEditor();
  const Run typed = RunAtCaret(editor, IsWordByte);
  if (typed.offset < 0) return Select(editor, typed);  // also in front of a sign or of Japanese text
  const int caret = editor.GetSelStart();
  const std::string word = SelectWord(false);
  const auto completes = [&](const std::string& name) { return name.starts_with(word); };
  if (std::ranges::none_of(names, completes)) editor.SetSelStart(caret);
}

std::string TMDIChild::SelectUuid(bool keep) {
  TEditor& editor = *ActiveEditor();
  const EditorView before(editor);
  const Run run = RunAtCaret(editor, IsUuidByte);
  if (!ReadGuidText(run.text, 1)) {
    before.Restore(*ActiveEditor());
    return run.text;
  }
  editor.CleanSelection();
  Select(editor, run);
  if (keep) before.Restore(*ActiveEditor());
  return run.text;
}

std::string TMDIChild::GetCaretWord(bool pathMode, bool restore) {
  TEditor& editor = *ActiveEditor();
  const EditorView before(editor);
  editor.SelectHitAtCaret();
  std::string word = editor.GetSelText();
  const bool selected = !word.empty();
  if (!selected) word = SelectWord(pathMode);
  if (selected || restore) before.Restore(*ActiveEditor());
  return word;
}

void TMDIChild::OpenFileAtCursor() {
  std::vector<TagJumpCandidate> files;
  if (ActiveEditor()->GetSelLength() == 0) files = FilesAtCaret(*ActiveEditor());
  // Last: "2.txt" is also the word at the end of a longer Japanese name.
  files.push_back({FromStoredPath(GetCaretWord(true, true))});
  std::erase_if(files, [](const TagJumpCandidate& file) { return file.fileName.empty(); });
  if (files.empty()) return;
  TMDIChildWrapper* document = nullptr;
  int lineNumber = 0;
  for (const TagJumpCandidate& file : files) {
    lineNumber = file.line;
    for (const std::string& path : {ExtractFilePath(group_->FileName()) + file.fileName, file.fileName}) {
      document = host_.tabs.FindDocumentByName(path);
      if (document) break;
      if (!FileExists(path)) continue;
      document = host_.files->TabOpenFile(path);
      if (!document) return;  // the user has been told why
      break;
    }
    if (document) break;
  }
  for (auto file = files.begin(); !document && file != files.end(); ++file) {
    lineNumber = file->line;
    document = host_.files->OpenFileOnSourcePath(file->fileName);
    if (!document) document = host_.files->OpenProjectFile(file->fileName);
  }
  if (!document) {
    host_.status.ShowStatus(FileMessage(u"ファイル ", files[0].fileName, u" が見つかりません."));
    return QApplication::beep();
  }
  host_.frame.SetFocusToMainWindow(false);
  host_.tabs.ActivateDocument(host_.tabs.IndexOf(document));
  if (host_.CurrentDocument() != document) return;
  TEditor& editor = GetDocumentEditor(*document);
  editor.setFocus();
  if (lineNumber <= 0) return;
  const int row = editor.LinesToRow(std::min(lineNumber, editor.Lines().GetCount()) - 1);
  editor.CleanSelection();
  editor.SetTopRow(std::max(0, row - editor.RowCount() / 2));
  editor.SetRowCol({row, 0});
}

void TMDIChild::AddKeywordAtCursor() {
  const std::string word = Trim(GetCaretWord(false, false));
  const auto* fountain = dynamic_cast<TVXFountain*>(ActiveEditor()->Fountain());
  if (word.empty() || !fountain || fountain->Caption.empty()) return;

  TORVConfigElement& options = host_.project.Options();
  const std::string key = fountain->Caption + ".AdditionalKeywords";
  std::set<std::string> words{word};
  for (std::string& each : SplitLines(options.ReadString(key, ""))) words.insert(std::move(each));
  std::string text;
  for (const std::string& each : words) text += each + "\r\n";
  options.WriteString(key, text);
  host_.project.ApplyProjectOptions();
}

void TMDIChild::PickWordAtCursor(PickingList list) {
  std::string word;
  if (list == PickingList::Diagram) {
    TEditor& editor = *ActiveEditor();
    const EditorView before(editor);
    editor.SelectHitAtCaret();
    word = editor.GetSelText();
    if (word.empty()) {
      word = SelectUuid(false);
      if (!ReadGuidText(word, 1)) word = SelectWord(false);  // of "one" the "e" could belong to an ID
    }
    before.Restore(editor);
  } else {
    word = GetCaretWord(false, true);
  }
  word = Trim(word);
  if (word.empty() || !host_.lists || !host_.lists->Pick(list, word)) QApplication::beep();
}

namespace {

// Where a line has the marker: it stands alone, since "||" is code. Else npos.
std::size_t FindMarker(std::string_view line, char marker) {
  for (std::size_t at = 0; at < line.size(); at += CharacterLength(line, at)) {
    if (line[at] != marker) continue;
    const std::size_t end = std::min(line.find_first_not_of(marker, at), line.size());
    if (end - at == 1) return at;
    at = end - 1;
  }
  return std::string_view::npos;
}

}  // namespace

void TMDIChild::InsertCodeTemplate(const std::vector<std::string>& lines, char marker) {
  TEditor& editor = *ActiveEditor();
  if (lines.empty() || editor.ReadOnly()) return;
  const auto [line, byte] = editor.LineCol();
  const std::string present = line < editor.Lines().GetCount() ? editor.Lines().Get(line) : "";
  const std::string indent = present.substr(0, std::min<std::size_t>(present.find_first_not_of("\t "), byte));
  std::string text;
  std::size_t caret = 0;
  for (std::size_t i = 0; i < lines.size(); ++i) {
    if (i > 0) text += "\r\n" + indent;
    const std::size_t position = marker ? FindMarker(lines[i], marker) : std::string::npos;
    const bool found = position != std::string::npos;
    if (found) caret = text.size() + position;
    text += lines[i];
    if (found) text.erase(caret, 1);
  }
  SetSelText(text);
  // Counted back from behind the text: before a caret that stood behind its line end, blanks were put in, too.
  editor.SetSelStart(editor.GetSelStart() - static_cast<int>(text.size() - caret));
}

void TMDIChild::InsertCodeTemplateFromList() {
  const auto* fountain = dynamic_cast<TVXFountain*>(ActiveEditor()->Fountain());
  const TORVConfigElement* templates = fountain ? fountain->CodeTemplates : nullptr;
  if (!templates || templates->GetChildCount() == 0) {
    QApplication::beep();
    return;
  }
  std::vector<std::string> names;
  std::vector<std::string> descriptions;
  for (const TORVConfigElement* each : templates->Children()) {
    names.push_back(each->Caption());
    descriptions.push_back(each->ReadString("Description", ""));
  }
  const UndoStep step(ActiveEditor()->ScreenStrings());  // the word goes before the template comes
  const std::string name = PopupCaret(names, descriptions);
  const TORVConfigElement* chosen = name.empty() ? nullptr : templates->GetChildByCaption(name);
  if (!chosen) return;
  const std::string code = chosen->ReadString("Code", "");
  if (chosen->ReadBool("IsMacro", false)) {
    if (host_.macros) host_.macros->ExecuteMacros(FromUnicode(u"コードテンプレートマクロ"), code);
    return;
  }
  const std::string marker = chosen->ReadString("CaretChar", "|");
  InsertCodeTemplate(SplitLines(code), marker.empty() ? 0 : marker[0]);
}

void TMDIChild::Indent() {
  IndentLines([this](TEditor& editor) {
    if (editor.GetSelLength() == 0)
      editor.PutStringToLine(group_->indentUseTab ? "\t" : " ");
    else if (group_->indentUseTab)
      editor.SelTabIndent();
    else
      editor.SelIndent();
  });
}

void TMDIChild::UnIndent() {
  IndentLines([this](TEditor& editor) {
    if (group_->indentUseTab)
      editor.SelTabUnIndent();
    else
      editor.SelUnIndent();
  });
}

void TMDIChild::IndentLines(const std::function<void(TEditor&)>& step) {
  TEditor& editor = *ActiveEditor();
  bool selected = editor.GetSelLength() > 0;
  if (!selected) editor.CleanSelection();  // of a hit, at whose start the caret would end
  EditText([&] {
    for (int i = 0; i < group_->indentWidth; ++i) {
      selected = selected && editor.GetSelected();  // blanks that were selected may be part of the indentation now
      if (!selected) {
        // The line's own text is what the editor can indent.
        const int column = editor.Col();
        editor.SetSelLength(1);
        editor.SetCol(column);
      }
      step(editor);
      if (!selected) editor.SetSelLength(0);
    }
  });
}

void TMDIChild::ReplaceHit(const std::string& text) {
  TEditor& editor = *ActiveEditor();
  editor.HitToSelected();
  const int start = editor.GetSelStart();
  SetSelText(text);
  const int end = editor.GetSelStart();  // line ends may have grown by a byte, and a read-only text has stayed
  editor.SetSelStart(start);
  editor.SetHitSelLength(end - start);
}

void TMDIChild::TagJump() {
  const TEditor& editor = *ActiveEditor();
  const int count = editor.Lines().GetCount();
  if (count == 0) return;
  const int line = std::min(editor.RowToLines(editor.Row()), count - 1);
  TBoldMessageObject* entry = group_->TagJumpMode() ? group_->FindBoldHit(line + 1) : nullptr;
  if (!host_.jumps) return;
  const std::string text = editor.Lines().Get(line);
  if (entry)
    host_.jumps->TagJumpMessage(*entry);
  else if (!host_.jumps->TagJump(text) && host_.jumps->ExtractTagJumpCandidates(text).empty())
    host_.status.ShowStatus(FromUnicode(u"この行には、ファイル名と行番号がありません."));
}

void TMDIChild::EditText(const std::function<void()>& edit) {
  const UndoStep step(ActiveEditor()->ScreenStrings());
  edit();
}

void TMDIChild::PasteText(const std::function<void()>& paste) {
  EditText(paste);
  if (ClipboardWasSilent())
    host_.status.ShowStatus(FromUnicode(u"コピー元のプログラムが応答しないため、貼り付けられませんでした."));
}

void TMDIChild::CutToClipboard() {
  EditText([this] { ActiveEditor()->CutToClipboard(); });
}
void TMDIChild::CopyToClipboard() {
  ActiveEditor()->CopyToClipboard();
}
void TMDIChild::PasteFromClipboard() {
  PasteText([this] { ActiveEditor()->PasteFromClipboard(); });
}
void TMDIChild::PasteBox() {
  PasteText([this] { ActiveEditor()->PasteBox(); });
}
void TMDIChild::Undo() {
  ActiveEditor()->Undo();
}
void TMDIChild::Redo() {
  ActiveEditor()->Redo();
}
std::string TMDIChild::GetSelText() const {
  return ActiveEditor()->GetSelText();
}
void TMDIChild::SetSelText(const std::string& text) {
  EditText([&] { ActiveEditor()->SetSelText(text); });
}

}  // namespace vexlor
