/*
 * Answers what tool macros ask about the documents and the project, and saves for them. The object
 * registers itself as the host of the macros for as long as it lives. Most answers start from
 * Document, and a missing document gives an empty answer or, for Save, success.
 */
#include "files/program_macros.h"

#include "controls/input_query.h"
#include "documents/document.h"
#include "documents/document_window.h"
#include "editor/editor.h"
#include "files/save_files.h"
#include "foundation/double_byte.h"
#include "platform/paths.h"
#include "platform/text.h"
#include "workbench/document_tabs.h"
#include "workbench/project.h"

namespace vexlor {

namespace {

constexpr size_t kLongestSearchText = 32766;

}  // namespace

ProgramMacros::ProgramMacros(Workbench& workbench, FileSaver& saver, std::string& searchText)
    : workbench_(workbench), saver_(saver), searchText_(searchText) {
  SetToolMacroHost(this);
}
ProgramMacros::~ProgramMacros() {
  // Macros must not reach this object once it is gone. The host is cleared whoever it is, so two
  // of these can't live side by side.
  SetToolMacroHost(nullptr);
}

TMDIChildWrapper* ProgramMacros::Document(File file) const {
  // File::Project has no document; FileName deals with it before it comes here.
  return file == File::OldActive ? workbench_.tabs.OldActiveDocument() : workbench_.tabs.CurrentDocument();
}

std::string ProgramMacros::FileName(File file) {
  if (file == File::Project) return workbench_.project.FileName();
  const TMDIChildWrapper* document = Document(file);
  return document ? GetDocumentFileName(*document) : "";
}

std::optional<ToolMacroHost::Caret> ProgramMacros::ActiveCaret() {
  const TMDIChildWrapper* document = Document(File::Active);
  if (!document) return std::nullopt;
  // Without a window yet, the caret is the one that the document is to start with.
  if (!document->Window()) return Caret{document->Startup().caret.row, document->Startup().caret.column};
  // As the status row shows it, also while lines are wrapped.
  const LinePosition caret = document->Window()->ActiveEditor()->LineCol();
  return Caret{caret.line, caret.byte};
}

std::string ProgramMacros::CaretToken(Token token, bool search) {
  const TMDIChildWrapper* document = Document(File::Active);
  if (!document) return {};
  std::string text;
  if (document->Window()) text = document->Window()->GetCaretWord(token == Token::FileName, true);
  // With no word at the caret, the last search text serves, which is escaped already.
  if (text.empty()) return searchText_;
  text = EscapeControlChars(text);
  // Escaping can lengthen the text, so the limit comes after it. The cut goes to the start of a
  // character, so that none is split.
  if (text.size() > kLongestSearchText) text.resize(CharacterStart(text, kLongestSearchText));
  if (search) searchText_ = text;
  return text;
}

bool ProgramMacros::SaveAll() {
  if (!saver_.SaveAllTexts()) {
    // No command reads a new text that the user doesn't want to save yet, unless it is the one in front.
    const TAppTabControl& tabs = workbench_.tabs;
    for (int i = 0; i < tabs.Count(); ++i) {
      const TMDIChildWrapper& document = *tabs.Document(i);
      // A modified "Untitled2" in the background doesn't stop the command; in front it does.
      const bool isMeant = !document.IsUntitled() || &document == tabs.CurrentDocument();
      if (isMeant && document.Window() && document.Window()->GetModified()) return false;
    }
  }
  // A project that can't be saved doesn't keep its texts from being compiled, nor does it ask at each build.
  if (!workbench_.project.HasOutsideChange()) workbench_.project.QuerySaveProject(true);
  return true;
}

bool ProgramMacros::Save(File file) {
  const TMDIChildWrapper* document = Document(file);
  // Having nothing to save counts as success; only a failed Save gives false.
  return !document || !document->Window() || !document->Window()->GetModified() || document->Window()->Save();
}

std::optional<std::string> ProgramMacros::AskArguments() {
  return TComboInputQueryDlg().InputQuery(FromUnicode(u"引数の入力"), ">", "");
}

std::optional<std::string> ProgramMacros::TaggedFile(std::string_view tag) {
  const TORVConfigElement* file = workbench_.project.files.ForEach(
      [&](const ProjectFiles::File& each) { return each.element.ReadString("FileTag", "") == tag; }, true);
  return file ? std::optional(FromProjectPath(file->Caption())) : std::nullopt;
}

}  // namespace vexlor
