/*
 * Gives tool macros what they ask of the running program: file names, the caret, the word at it,
 * arguments typed by the user and files tagged in the project. The object makes itself the macro
 * host for as long as it lives. Answers are read from the program at each call; only the last
 * search text is carried from one call to the next.
 */
#include "shell/program_macros.h"

#include "controls/input_query.h"
#include "documents/document.h"
#include "documents/document_window.h"
#include "editor/editor.h"
#include "foundation/double_byte.h"
#include "platform/paths.h"
#include "platform/text.h"
#include "shell/main_window.h"

namespace vexlor {

namespace {

// Counted in bytes, as std::string does, not in characters.
constexpr size_t kLongestSearchText = 32766;

// The file with the tag below the nodes of an element, the last ones first and inner nodes before a node's own files.
const TORVConfigElement* FindTag(const TORVConfigElement* nodes, std::string_view tag) {
  // A null element starts the loop at -1 and ends it at once, so callers may pass the result of a
  // lookup that found nothing.
  for (int i = nodes ? nodes->GetChildCount() - 1 : -1; i >= 0; --i) {
    const TORVConfigElement& node = *nodes->GetChild(i);
    if (auto found = FindTag(node.GetChildByCaption("nodes"), tag)) return found;
    const TORVConfigElement* files = node.GetChildByCaption("files");
    for (int j = files ? files->GetChildCount() - 1 : -1; j >= 0; --j) {
      if (files->GetChild(j)->ReadString("FileTag", "") == tag) return files->GetChild(j);
    }
  }
  return nullptr;
}

}  // namespace

ProgramMacros::ProgramMacros(TVexlorMainForm& program) : program_(program) {
  SetToolMacroHost(this);
}
ProgramMacros::~ProgramMacros() {
  SetToolMacroHost(nullptr);
}

TMDIChildWrapper* ProgramMacros::Document(File file) const {
  return file == File::OldActive ? program_.Tabs().OldActiveDocument() : program_.Tabs().CurrentDocument();
}

std::string ProgramMacros::FileName(File file) {
  if (file == File::Project) return program_.ProjectFileName();
  const TMDIChildWrapper* document = Document(file);
  return document ? GetDocumentFileName(*document) : "";
}

std::optional<ToolMacroHost::Caret> ProgramMacros::ActiveCaret() {
  const TMDIChildWrapper* document = Document(File::Active);
  if (!document) return std::nullopt;
  // A document without a window has no editor to ask; its start position stands in for the caret.
  if (!document->Window()) return Caret{document->Startup().row, document->Startup().column};
  const TEditor& editor = *document->Window()->ActiveEditor();
  return Caret{editor.Row(), editor.Col()};
}

std::string ProgramMacros::CaretToken(Token token, bool search) {
  const TMDIChildWrapper* document = Document(File::Active);
  if (!document) return {};
  std::string text;
  if (document->Window()) text = document->Window()->GetCaretWord(token == Token::FileName, true);
  // With no word at the caret the last search text is used, even when `search` is false. Without a
  // document the result is empty instead.
  if (text.empty()) return searchText_;
  text = EscapeControlChars(text);
  // The cut falls on the start of a character, so a double-byte one is never split: if it begins
  // at byte 32765, the text ends before it, with 32765 bytes.
  if (text.size() > kLongestSearchText) text.resize(CharacterStart(text, kLongestSearchText));
  // Stored after escaping and cutting, so the fallback above can return it as it is.
  if (search) searchText_ = text;
  return text;
}

void ProgramMacros::SaveAll() {
  program_.MenuFileSaveAll();
}

void ProgramMacros::Save(File file) {
  const TMDIChildWrapper* document = Document(file);
  // A document without a window or without changes is passed over silently, and the result of the
  // save is not reported to the macro.
  if (document && document->Window() && document->Window()->GetModified()) document->Window()->Save();
}

std::string ProgramMacros::AskArguments() {
  return ComboInputBox(FromUnicode(u"引数の入力"), ">", "");
}

std::optional<std::string> ProgramMacros::TaggedFile(std::string_view tag) {
  // The file's path is kept in the element's caption in its stored form, so it has to be converted
  // before use.
  const TORVConfigElement* file = FindTag(program_.ProjectConfig().GetElement("Projects"), tag);
  return file ? std::optional(FromStoredPath(file->Caption())) : std::nullopt;
}

}  // namespace vexlor
