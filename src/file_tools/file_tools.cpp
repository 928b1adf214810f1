/*
 * Connects the menu, the project tree and the text commands with the dialogs and the formatter.
 * The constructor hands out this object and lambdas that hold it, and control comes in through
 * those. Formatting goes from the stored choices through FormatWith, which the preview of the
 * options dialog shares with real formatting, so that both report errors alike. A new file comes
 * from a template's own function or from NewEmptyUnit, and changed properties are carried on to
 * the open documents of the same file.
 */
#include "file_tools/file_tools.h"

#include "documents/document.h"
#include "documents/document_window.h"
#include "documents/host.h"
#include "editor/editor.h"
#include "editor/editor_options.h"
#include "file_tools/file_properties.h"
#include "file_tools/format_dialog.h"
#include "file_tools/format_source.h"
#include "file_tools/new_file_dialog.h"
#include "file_tools/tab_conversion.h"
#include "files/files.h"
#include "foundation/messages.h"
#include "foundation/remembered.h"
#include "foundation/text_helpers.h"
#include "picking/message_window.h"
#include "platform/errors.h"
#include "platform/paths.h"
#include "platform/text.h"
#include "projects/projects.h"
#include "workbench/commands.h"
#include "workbench/document_tabs.h"
#include "workbench/panels.h"
#include "workbench/project.h"
#include "workbench/settings.h"

namespace vexlor {

namespace {

constexpr const char* choicesPart = "ArtisticStyle";

void LoadChoices(TORVConfigFile& choices) {
  try {
    choices.LoadFromRegistry(RememberedKey(choicesPart));
  } catch (const ERegistryException&) {  // nothing has been chosen yet
  }
}

}  // namespace

FileTools::FileTools(Workbench& workbench, Files& files, TextCommands& textCommands, Projects& projects,
                     MessageWindow& messages)
    : workbench_(workbench), files_(files), projects_(projects), messages_(messages) {
  // The pointer here and the lambdas below keep this object's address, so it must stay alive and
  // in place as long as they can be called.
  textCommands.formatter = this;
  projects.tree.EditProperties = [this](TORVConfigElement& file) { return EditProperties(file); };
  workbench.commands.BindWhen(
      "FileNew1", [this] { return MenuFileNew(); }, [this] { return !workbench_.running.Any(); });
}

int FileTools::TabWidth() const {
  // A setting outside the range is pulled in: 1 gives 2 and 100 gives 80. For the formatter,
  // PresentOption narrows it further, to 20.
  return std::clamp(EditorOptions(workbench_.settings.Environment()).TabSize.Get(), 2, 80);
}

SourceFormatter::LineConversion FileTools::AskTabConversion() {
  return vexlor::AskTabConversion(&workbench_.panels.Window(), TabWidth());
}

bool FileTools::IsInstalled() {
  return IsFormatterInstalled();
}

bool FileTools::AskOptions() {
  // The dialog writes each change straight into this loaded copy. Keep and Go store it, while
  // Cancel just lets it go; only Go returns true.
  TORVConfigFile choices;
  LoadChoices(choices);
  const FormatAnswer answer =
      AskFormatterOptions(&workbench_.panels.Window(), workbench_.documents, *choices.Top(),
                          [this](const std::vector<std::string>& lines, const TORVConfigElement& now) {
                            return FormatWith(lines, "c", now);
                          });
  if (answer != FormatAnswer::Cancel) StoreRemembered([&] { choices.SaveToRegistry(RememberedKey(choicesPart)); });
  return answer == FormatAnswer::Go;
}

std::vector<std::string> FileTools::Format(const std::vector<std::string>& lines, const std::string& mode) {
  TORVConfigFile choices;
  LoadChoices(choices);
  return FormatWith(lines, mode, *choices.Top());
}

std::vector<std::string> FileTools::FormatWith(const std::vector<std::string>& lines, const std::string& mode,
                                               const TORVConfigElement& choices) {
  FormattedSource formatted = FormatSource(lines, FormatterOptions(choices, mode, TabWidth()));
  // With messages, the lines are those that came in, so a caller can put the result to use without
  // asking whether formatting worked.
  if (!formatted.messages.empty()) {
    QApplication::beep();
    messages_.Live.AppendMessageStrings(SplitLines(formatted.messages));
    workbench_.panels.ShowListPanel();
  }
  // A member isn't moved by a plain return; without the move, all lines would be copied.
  return std::move(formatted.lines);
}

bool FileTools::MenuFileNew() {
  const auto chosen = AskNewFile(&workbench_.panels.Window(), workbench_.documents.editorProps, templates);
  if (!chosen) return false;
  // An entry without a source is an empty unit, and its name is then the extension, such as ".c",
  // or ".*" for one that is still to be asked for.
  if (!chosen->source) return NewEmptyUnit(chosen->name);
  const auto run = chosen->source->run;  // copied: the script may change the list
  if (run) run();
  return true;
}

bool FileTools::NewEmptyUnit(std::string extension) {
  NewUnit unit{.prefix = templates.NextPrefix(), .asksExtension = extension == ".*"};
  const std::string title = FromUnicode(u"空ユニット \"") + extension + FromUnicode(u"\" ファイルの作成");
  if (!AskNewUnit(&workbench_.panels.Window(), title, unit)) return false;
  // The field holds the extension without its dot. When it is left empty, no lone dot is added to
  // the name.
  if (unit.asksExtension) extension = unit.extension.empty() ? "" : "." + unit.extension;
  // Many write the whole name, as "a.c" or "Makefile", into the first field, and leave the second one as it is.
  const std::string written = ExtractFileExt(unit.prefix);
  const char letter = written.size() > 1 ? written[1] : '\0';  // not so in "memo 1.2"
  const bool untouched = unit.asksExtension && unit.extension == NewUnit().extension;
  const bool whole = SameText(written, extension) ||
                     (untouched && (LowerAscii(letter) != UpperAscii(letter) || SameText(unit.prefix, "Makefile")));
  // With ".c", "a.c" stays as it is, "a" becomes "a.c" and "memo 1.2" becomes "memo 1.2.c".
  const std::string name = whole ? unit.prefix : unit.prefix + extension;
  // Goes up as soon as the dialog is accepted, even if the question below is then answered with
  // no.
  ++templates.nextUnit;

  TAppTabControl& tabs = workbench_.tabs;
  // Only a scratch text is looked up by its name; for other units a new tab is opened without a
  // question.
  TMDIChildWrapper* document = unit.scratch ? tabs.FindDocumentByName(name, false, true) : nullptr;
  if (document) {
    tabs.ActivateDocument(tabs.IndexOf(document));
    const int answer =
        ShowMessageBox(FromUnicode(u"『") + name + FromUnicode(u"』は、既に編集状態にあります。\n上書きしますか？"),
                       FromUnicode(u"新規作成"), MB_YESNO | MB_ICONQUESTION, MB_SETFOREGROUND | MB_TOPMOST);
    tabs.FocusActiveDocument();
    if (answer != IDYES) return false;  // the document stays as it is
    // As an edit: a scratch text has no file, and undo is all that can bring it back.
    TEditor& editor = GetDocumentEditor(*document);
    editor.CleanSelection();
    // Reaches from the start to the line behind the last one, so the whole text goes in a single
    // replacement.
    editor.Replace({}, {editor.GetListCount(), 0}, {});
  } else {
    document = files_.opener.TabNewFile(name, tabs.ActiveIndex() + 1, {}, true);
  }
  document->SetScratch(unit.scratch);
  return true;
}

bool FileTools::EditProperties(TORVConfigElement& file) {
  const PropertiesAnswer answer = EditFileProperties(workbench_, file, projects_.options.ClockText);
  if (!answer.accepted) return false;
  if (answer.macroControlChanged) workbench_.project.files.Changed();
  TAppTabControl& tabs = workbench_.tabs;
  const std::string name = workbench_.project.files.FullName(file);
  // Doesn't stop at the first match, so each tab that shows this file is brought up to date.
  // Untitled documents are passed over before names are compared, and one without a window still
  // has its anchors recognized again.
  for (int i = 0; i < tabs.Count(); ++i) {
    TMDIChildWrapper& document = *tabs.Document(i);
    if (document.IsUntitled() || !SameFile(GetDocumentFileName(document), name)) continue;
    if (document.Window()) document.Window()->ApplyProjectOptions();
    document.Anchors().StartRecognize();
  }
  return true;
}

}  // namespace vexlor
