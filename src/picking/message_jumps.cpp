/*
 * Finds the file, line and column that a message text names and brings the user there. The text is
 * read by the project's scan formats and then by its expressions, and the candidates are sorted
 * and tried until a document opens. An entry with a stored file and line goes there first and
 * falls back to its text when that gives no document. These ways meet in ManualTagJump, which
 * opens the file, marks the line and reports in the status line. Expressions that gave up are
 * remembered from call to call, so one slow pattern doesn't hold up a long list of messages.
 */
#include "picking/message_jumps.h"

#include <QScopeGuard>
#include <QUrl>

#include "documents/document.h"
#include "documents/document_window.h"
#include "documents/message_entry.h"
#include "editor/editor.h"
#include "editor/editor_lines.h"
#include "foundation/double_byte.h"
#include "foundation/file_helpers.h"
#include "foundation/settings_store.h"
#include "foundation/text_helpers.h"
#include "picking/message_forms.h"
#include "picking/scan_format.h"
#include "platform/paths.h"
#include "platform/text.h"

namespace vexlor {

// Read in the manner of scanf: all before the first "(" is the file, the digits behind it are the
// line, and what follows the colon is skipped. "src/a.cpp(12): error" gives "src/a.cpp" and 12.
const char DefaultTagJumpList[] = "%[^(](%d):%*s";

// Each pattern is "/expression/replacement/letters" with any character for "/"; the last one may be missing.
static std::vector<std::string> RegExpCommands(const std::string& patterns) {
  std::vector<std::string> commands;
  for (const std::string& pattern : SplitLines(patterns)) {
    if (pattern.empty()) continue;
    // The first character is the divider, and one behind a "\" doesn't divide. "/a/b/g" has three
    // parts and becomes "s/a/b/g"; "/a/b" has two and gets its missing end, "s/a/b/"; "/a" has no
    // replacement and is dropped.
    const std::size_t parts = SplitText(pattern.substr(1), pattern[0], '\\').size();
    if (parts >= 2) commands.push_back("s" + pattern + (parts == 2 ? pattern.substr(0, 1) : ""));
  }
  return commands;
}

// Gathers places from every format and expression instead of stopping at the first match, since a
// name can be checked only when it is opened. The names needn't exist, and relative ones stay
// relative.
std::vector<TagJumpCandidate> MessageJumps::ExtractTagJumpCandidates(const std::string& text) {
  std::vector<TagJumpCandidate> candidates;
  const auto add = [&](const std::string& file, int line, int column, const std::string& base) {
    if (line == 0) return;
    // On other systems "\" divides folders, here it may be part of a name.
    std::string written = Trim(file);
    // A URL may hold escapes such as "%20", which toLocalFile turns back into characters.
    if (written.starts_with("file://")) written = FromUnicode(QUrl(ToUnicode(written)).toLocalFile());
    const std::string converted = FromStoredPath(written);
    for (std::string name : {converted, written}) {
      // A relative name is put behind the folder of the base, the file from which the message
      // counts its names, if there is one.
      if (IsAbsolutePath(name))
        name = ExpandFileName(name);
      else
        name = ExtractFilePath(FromStoredPath(Trim(base))) + name;
      candidates.push_back({std::move(name), std::max(line, 1), std::max(column, 0)});
      // Where the conversion has changed nothing, the second round would add the same name again.
      if (written == converted) break;
    }
  };
  const TORVConfigElement& options = host_.project.Options();
  for (const std::string& format : SplitLines(options.ReadString("TagJumpList", DefaultTagJumpList))) {
    if (Trim(format).empty()) continue;
    const ScannedPlace place = ScanPlace(text, format);
    add(place.file, place.line, 0, place.base);
  }
  const std::vector<std::string> commands =
      RegExpCommands(options.ReadString("RegExpTagJumpList", DefaultRegExpTagJumpList()));
  // Every message runs through all commands in turn, so the cache gets room for each of them. It
  // grows here but doesn't shrink.
  if (regExp_.CacheSize() < static_cast<int>(commands.size())) regExp_.SetCacheSize(static_cast<int>(commands.size()));
  for (const std::string& command : commands) {
    constexpr int rest = 5000;  // milliseconds
    // A command that gave up is passed over until more than 5000 ms have gone by, then gets
    // another try. If it gives up again, its clock starts anew below.
    if (const auto lost = lost_.find(command); lost != lost_.end() && !lost->second.hasExpired(rest)) continue;
    std::string result = text;
    const int found = regExp_.SubstCommand(command, result);
    if (regExp_.GaveUp()) {
      lost_[command].start();
      host_.status.ShowStatus(FromUnicode(u"タグジャンプの正規表現が複雑すぎるため、中止しました: ") + command);
    }
    if (found <= 0) continue;
    const std::vector<std::string> lines = SplitLines(result);
    if (lines.size() < 2) continue;
    const std::vector<std::string> numbers = SplitText(lines[1], ':');
    const auto number = [&](std::size_t i) { return i < numbers.size() ? ToUnicode(numbers[i]).toInt() : 0; };
    add(lines[0], number(0), number(1), lines.size() > 2 ? lines[2] : "");
  }

  // A longer name is tried first: it may tell the folder, too.
  std::ranges::sort(candidates, [](const TagJumpCandidate& a, const TagJumpCandidate& b) {
    // The order goes down to line and column, so that candidates with equal name and line become
    // neighbours, as std::unique needs. Among them the greatest column comes first.
    if (a.fileName.size() != b.fileName.size()) return a.fileName.size() > b.fileName.size();
    const auto backslashes = [](const std::string& name) { return std::ranges::count(name, '\\'); };
    if (backslashes(a.fileName) != backslashes(b.fileName)) return backslashes(a.fileName) < backslashes(b.fileName);
    if (a.fileName != b.fileName) return a.fileName > b.fileName;
    return a.line != b.line ? a.line > b.line : a.column > b.column;
  });
  const auto same = [](const TagJumpCandidate& a, const TagJumpCandidate& b) {
    return a.fileName == b.fileName && a.line == b.line;
  };
  candidates.erase(std::unique(candidates.begin(), candidates.end(), same), candidates.end());
  return candidates;
}

// Tries the candidates in their sorted order until one opens. Each failure writes its own status
// text, which the next attempt replaces, so what stays is the outcome of the last one tried.
TMDIChildWrapper* MessageJumps::TagJump(const std::string& text) {
  const std::string folder = host_.project.Folder();
  for (const TagJumpCandidate& candidate : ExtractTagJumpCandidates(text)) {
    // A file in the project goes before one of the same relative name elsewhere. If there is none,
    // the name goes on as it is, and Open looks in the other places.
    const std::string inProject = folder + candidate.fileName;
    if (TMDIChildWrapper* document =
            ManualTagJump(FileExists(inProject) ? inProject : candidate.fileName, candidate.line, candidate.column))
      return document;
  }
  return nullptr;
}

TMDIChildWrapper* MessageJumps::Open(const std::string& fileName) {
  // Open documents are asked before the disk, so a document is found even when no file of that
  // name exists.
  if (TMDIChildWrapper* document = host_.tabs.FindDocumentByName(fileName, false, true)) return document;
  if (FileExists(fileName)) return host_.files->TabOpenFile(ExpandFileName(fileName));
  if (TMDIChildWrapper* document = host_.files->OpenFileOnSourcePath(fileName)) return document;
  const TMDIChildWrapper* current = host_.CurrentDocument();
  const std::string beside = current ? ExtractFilePath(GetDocumentFileName(*current)) + fileName : "";
  if (FileExists(beside)) return host_.files->TabOpenFile(ExpandFileName(beside));
  // The folder is dropped here, so this can lead to an open document of the same name from another
  // folder. That is why it comes last.
  return host_.tabs.FindDocumentByName(ExtractFileName(fileName), true);
}

// The compiler of C goes on to the next eighth column at a tab, those of other languages count it as one.
static int ByteOfColumn(const std::string& fileName, std::string_view line, int column) {
  static constexpr std::string_view sources[] = {".c", ".cc", ".cpp", ".cxx", ".h", ".hh", ".hpp", ".hxx"};
  const int tab = std::ranges::count(sources, ExtractFileExt(fileName)) > 0 ? 8 : 1;
  std::size_t byte = 0;
  // Columns count from 1, so 0 and 1 both give byte 0, and a column behind the end gives the
  // line's length. In a ".c" file column 9 of a tab and "x" gives byte 1, the "x"; elsewhere
  // column 2 does.
  for (int before = 0; byte < line.size() && before + 1 < column;) {
    const std::size_t length = CharacterLength(line, byte);
    // A tab goes on to the next multiple: with 3 columns before it and a width of 8 it takes 5.
    // Other characters count by their bytes, and since whole characters are passed, the result
    // never falls inside one.
    before += line[byte] == '\t' ? tab - before % tab : static_cast<int>(length);
    byte += length;
  }
  return static_cast<int>(byte);
}

// Opens the document, marks the whole line as a hit, and narrows the hit when a column is given.
// If the document can't be opened, the one now active stays, and the result is null.
TMDIChildWrapper* MessageJumps::ManualTagJump(const std::string& fileName, int line, int column) {
  TMDIChildWrapper* document = Open(fileName);
  if (!document) {
    // What was taken for a name may be a message of any length.
    std::string shown = fileName;
    // The cut goes to the start of a character, so that none is left in halves.
    if (shown.size() > 1000) shown.resize(CharacterStart(shown, 1000));
    host_.status.ShowStatus(shown + "(" + std::to_string(line) + FromUnicode(u") へのジャンプに失敗しました."));
    return nullptr;
  }
  host_.tabs.ActivateDocument(host_.tabs.IndexOf(document));
  document->Activate();
  TEditor& editor = GetDocumentEditor(*document);
  editor.setFocus();

  // An empty text has no lines, but std::clamp needs an upper bound that isn't below the lower
  // one.
  line = std::clamp(line, 1, std::max(editor.Lines().GetCount(), 1));
  // The user's selection mode is kept and set again below; the line mode serves just to mark the
  // line.
  const TEditorSelectionMode mode = editor.SelectionMode();
  editor.SetSelectionMode(smLine);
  editor.SetHitSelLength(0);
  const int row = editor.LinesToRow(line - 1);
  // Puts the line in the middle of the window: with 40 rows, row 100 gets top row 80. Row 10 would
  // give -10 and gets 0.
  editor.SetTopRowCol({std::max(row - editor.RowCount() / 2, 0), 0});
  editor.SetRowCol({row, 0});
  // The line with its end, which the last one may lack.
  const int length = line <= editor.Lines().GetCount() ? static_cast<int>(editor.Lines().Get(line - 1).size()) : 0;
  // The end of a line counts as two characters. A last line of 10 without one would ask for 12,
  // but only 10 are left from the caret on.
  editor.SetHitSelLength(std::min(length + 2, editor.GetTextLen() - editor.GetSelStart()));
  editor.SetSelectionMode(mode);
  editor.SetRowCol({row, 0});
  const std::string text = length > 0 ? editor.Lines().Get(line - 1) : "";
  if (const int byte = ByteOfColumn(GetDocumentFileName(*document), text, column); byte > 0) {
    const RowPosition place = LineColToRowCol(editor, {line - 1, byte});
    // A column inside the line leaves the part from there on as the hit: byte 4 of 12 leaves 8.
    // With a column behind the end the whole line stays marked, and just the caret moves.
    if (byte < length) {
      editor.SetHitSelLength(0);
      editor.SetRowCol(place);
      editor.SetHitSelLength(length - byte);
    }
    editor.SetRowCol(place);
    // At the end of a last line without a line end the caret would seem to have found all of it.
    if (editor.IsCaretAtHit()) editor.CleanSelection();
  }
  host_.status.ShowStatus(GetDocumentFileName(*document) + "(" + std::to_string(line) +
                          FromUnicode(u") へジャンプしました."));
  return document;
}

static bool IsWrittenSince(const TBoldMessageObject& entry) {
  FileTime written = 0;
  // A file whose times can't be read counts as unchanged, so the line from the entry stays.
  if (!GetFileTimes(entry.FileName(), nullptr, nullptr, &written)) return false;
  constexpr int slack = 20;  // milliseconds, by which the system's times of files can be behind
  // The clocks count in days, and 86,400,000 is a day in milliseconds. Ages are compared, not
  // times: a message 1000 ms old has the age 1020, so a file written 1010 ms ago counts as written
  // since.
  const double age = (EditClock() - entry.TimeStamp()) * 86'400'000 + slack;
  return FileTimeToDateTime(written).msecsTo(QDateTime::currentDateTime()) < age;
}

// As messages show it.
static std::string Shown(std::string text) {
  // One byte gives one byte, so offsets stay valid and a line break becomes two spaces. Where char
  // is signed, the bytes of longer characters are negative; the first test keeps them from being
  // replaced.
  std::ranges::replace_if(
      text, [](char byte) { return byte >= 0 && byte < ' '; }, ' ');
  return text;
}

// Whether the message shows this line, or the lines from this one on.
static bool IsShown(const TEditorStrings& lines, int line, std::string_view message) {
  // Whole lines have to match. With the lines "a" and "b" the message "a  b" is found at "a", but
  // "ab" isn't, and neither is a message that goes on behind the last line.
  for (; line <= lines.GetCount(); ++line) {
    const std::string text = Shown(lines.Get(line - 1));
    if (!message.starts_with(text)) return false;
    message.remove_prefix(text.size());
    if (message.empty()) return true;
    if (!message.starts_with("  ")) return false;  // a line break
    message.remove_prefix(2);
  }
  return false;
}

// The nearest line that the message shows; the line itself when there is none.
static int NearestShown(const TEditorStrings& lines, int line, std::string_view message) {
  const int count = lines.GetCount();
  for (int away = 0; away < std::max(line, count); ++away)
    for (const int each : {line - away, line + away})
      if (each >= 1 && each <= count && IsShown(lines, each, message)) return each;
  return line;
}

TMDIChildWrapper* MessageJumps::TagJumpMessage(TBoldMessageObject& entry) {
  // The jump may run scripts that clear the list.
  entry.AddRef();
  // The guard gives the reference back at each of the returns below.
  const auto release = qScopeGuard([&] { entry.Release(); });
  // A compiler names files as seen from the folder in which make has started it.
  if (entry.HitLength() == 0 && entry.Line() > 0 && OnFolders) {
    // The text is read once, and its places are then tried in one folder after another.
    const std::vector<TagJumpCandidate> places = ExtractTagJumpCandidates(std::string(entry.Text()));
    for (std::string folder : OnFolders(entry)) {
      if (!IsAbsolutePath(folder)) folder = host_.project.Folder() + folder;
      // Only a relative name depends on the folder. The line has to be the entry's own, so that
      // another place named in the same text isn't taken.
      const auto there = std::ranges::find_if(places, [&](const TagJumpCandidate& place) {
        return !IsAbsolutePath(place.fileName) && place.line == entry.Line() && FileExists(folder + place.fileName);
      });
      if (there == places.end()) continue;
      // The entry keeps the full name, and the jump below uses it. The first folder that holds the
      // file ends the search.
      entry.SetFileName(ExpandFileName(folder + there->fileName));
      break;
    }
  }
  TMDIChildWrapper* document = nullptr;
  // GetCurrentLine is asked only for an entry that has a line; otherwise 0 leads on to the jump by
  // text.
  int line = entry.Line() > 0 ? entry.GetCurrentLine() : 0;
  if (line > 0) document = ManualTagJump(entry.FileName(), line, entry.Column());
  if (!document) document = TagJump(std::string(entry.Text()));
  // Without a highlighted part, or after a jump by text alone, the marked line is all there is to
  // show.
  if (!document || line <= 0 || entry.HitLength() <= 0) return document;

  // The message carries the document's line behind "file(line): ".
  TEditor& editor = GetDocumentEditor(*document);
  const std::string_view text = entry.Text();
  // In "a.cpp(12): int x;" the mark stands at 8, so the line starts at 11. A hit on "x" starts at
  // 16, counted from 1, which gives the offset 4 in the document's line.
  const std::size_t place = text.find("): "), lineStart = place == text.npos ? 0 : place + 3;
  const int offset = entry.HitStart() - 1 - static_cast<int>(lineStart);
  if (offset < 0) return document;
  // Where a file has changed outside since then, the line's text tells where it is.
  if (entry.TimeStamp() < document->Group()->History().Start() && IsWrittenSince(entry)) {
    const int now = NearestShown(editor.Lines(), line, text.substr(lineStart));
    // The second jump moves the mark, and "line" takes the new value for the steps below.
    if (now != line) ManualTagJump(entry.FileName(), line = now);
  }
  // A line edited since then has no hit any more.
  if (line > editor.Lines().GetCount()) return document;
  // A hit may go over several lines, so lines are joined until it fits in. Their "\r\n" is as long
  // as the two spaces that stand for it in the message.
  std::string hit = editor.Lines().Get(line - 1);
  for (int next = line; next < editor.Lines().GetCount() && hit.size() < std::size_t(offset) + entry.HitLength();
       ++next)
    hit += "\r\n" + editor.Lines().Get(next);
  // The size is checked first, since substr throws for a start behind the end. If the text
  // differs, the line stays marked as the jump has left it.
  if (std::size_t(offset) > hit.size() || Shown(hit.substr(offset, entry.HitLength())) != entry.GetHitText())
    return document;

  // The old hit goes first, and the new length is set last because it counts from the caret.
  editor.SetHitSelLength(0);
  editor.SetRowCol(LineColToRowCol(editor, {line - 1, offset}));
  editor.SetHitSelLength(entry.HitLength());
  return document;
}

}  // namespace vexlor
