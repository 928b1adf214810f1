/*
 * Gathers what a search or replacement over many files works on, and reads those files. RunFiles
 * turns a task into project files, folders to walk and snapshots of open documents; Feed then
 * hands them over, the folders' files last and in batches. FileReading gets a file's bytes, tells
 * text from binary data and settles the character code; where SearchInParts returns false, the
 * file has to go through Read instead. DocumentLock stands apart from both and keeps a document's
 * editors read-only through a state that all locks on it share.
 */
#include "search/run_files.h"

#include <QPointer>

#include "documents/document.h"
#include "documents/document_window.h"
#include "documents/project_file.h"
#include "documents/window_group.h"
#include "editor/editor.h"
#include "editor/row_store.h"
#include "foundation/char_code_settings.h"
#include "foundation/file_helpers.h"
#include "foundation/settings_store.h"
#include "foundation/tool_macros.h"
#include "platform/errors.h"
#include "platform/file_server.h"
#include "platform/paths.h"
#include "platform/read_file.h"
#include "platform/text.h"
#include "search/find_file_dialog.h"
#include "workbench/project_settings.h"

namespace vexlor {

// The one state behind all locks on a document: made with the first lock, undone by the destructor
// when the last one goes.
struct DocumentLock::State {
  // The document is held by reference, so `alive` watches its timer object and turns null when
  // that is destroyed; the reference may be used only while it is set.
  explicit State(TMDIChildWrapper& document) : alive(&document.Timer()), document(document) {
    // Has to be read before the next line, or the destructor would always restore "read-only".
    wasReadOnly = IsDocumentReadOnly(document);
    SetReadOnly(true);
  }
  ~State() {
    if (alive) SetReadOnly(wasReadOnly);
  }

  void SetReadOnly(bool readOnly) {
    TMDIChild* window = document.Window();
    if (!window) {
      // Without a window there is no editor yet, so the flag goes into the startup settings.
      document.Startup().readOnly = readOnly;
      return;
    }
    // A list of tags and a text with a part that floats may not be changed anyway, and say themselves when they may.
    if (window->Group().TagJumpMode() || window->Group().Floating()) return;
    if (window->ActiveEditor()->ReadOnly() == readOnly) return;
    window->ActiveEditor()->SetReadOnly(readOnly);
    window->UpdateStatusBar(false);
  }

  QPointer<QObject> alive;
  TMDIChildWrapper& document;
  bool wasReadOnly;
};

DocumentLock::DocumentLock(TMDIChildWrapper& document) {
  // Weak pointers, so that the map itself keeps no document locked.
  static std::map<TMDIChildWrapper*, std::weak_ptr<State>> states;
  std::weak_ptr<State>& state = states[&document];
  state_ = state.lock();
  // A new document may get the address of a closed one. The old state is then still held by old
  // locks but no longer alive, and must not be shared.
  if (!state_ || !state_->alive) state = state_ = std::make_shared<State>(document);
  // Only after the entry above is filled: before that its weak pointer is empty and would be
  // erased too, leaving `state` dangling.
  std::erase_if(states, [](const auto& item) { return item.second.expired(); });
}

DocumentLock::~DocumentLock() = default;

TMDIChildWrapper* DocumentLock::Document() const {
  return state_->alive ? &state_->document : nullptr;
}

// A folder that exists is meant as it stands, though its name holds "^" or "%".
static std::string ExpandedMask(const std::string& typed) {
  const std::string text = ExpandHome(typed), folder = FolderWithMasks(text);
  // The folder must be a leading part of the text, since its length says where the rest begins;
  // only that rest has its macros expanded.
  return folder + ExpandFileTagMacros(text.substr(folder.size()));
}

// The target first fills `files_` or `folders_`; the loop over the tabs then adds each open
// document that belongs to them. Feed relies on this to give the document in place of its file.
RunFiles::RunFiles(DocumentHost& host, const FileTask& task, const ProjectNodes& project) {
  switch (task.target) {
    case FileSearchTarget::Project:
    case FileSearchTarget::ExpandedNodes:
      for (int i = 0; project.projects && i < project.projects->GetChildCount(); ++i)
        AddProjectFiles(*project.projects->GetChild(i), true, task.target == FileSearchTarget::ExpandedNodes, project);
      break;
    case FileSearchTarget::Folder:
      folders_.push_back(FolderTarget::Parse(ExpandedMask(task.fileMask), task.subfolders));
      break;
    case FileSearchTarget::SearchPath:
      for (const std::string& folder : SourceFolders(host.project.Options(), project.variables, host.project.Folder()))
        folders_.push_back(FolderTarget::Parse(IncludeTrailingSlash(folder), false));
      break;
    case FileSearchTarget::ActiveFile:
      if (TMDIChildWrapper* document = host.CurrentDocument()) AddDocument(*document);
      // Returns instead of breaking, so that the loop below adds no other tabs.
      return;
    case FileSearchTarget::OpenFiles:
      break;
  }

  std::set<std::string> projectFiles;
  // The paths are UTF-8, which is why the name is converted for this set but not for IsInFolders.
  for (const RunFile& file : files_) projectFiles.insert(file.path);
  for (int i = 0; i < host.tabs.Count(); ++i) {
    TMDIChildWrapper& document = *host.tabs.Document(i);
    if (document.Group() && document.Group()->TagJumpMode()) continue;
    const std::string& name = GetDocumentFileName(document);
    if (task.target == FileSearchTarget::OpenFiles || projectFiles.contains(ToUtf8(name)) || IsInFolders(name))
      AddDocument(document);
  }
}

void RunFiles::AddProjectFiles(const TORVConfigElement& node, bool shown, bool onlyShown, const ProjectNodes& project) {
  // Handed down by value: once a node is collapsed, all below it count as not shown, even an
  // expanded node within. Without `isExpanded` every node counts as expanded.
  shown = shown && (!project.isExpanded || project.isExpanded(node));
  const auto children = [&](const char* name, const auto& take) {
    const TORVConfigElement* list = node.GetChildByCaption(name);
    for (int i = 0; list && i < list->GetChildCount(); ++i) take(*list->GetChild(i));
  };
  children("nodes", [&](const TORVConfigElement& child) { AddProjectFiles(child, shown, onlyShown, project); });
  children("files", [&](const TORVConfigElement& file) {
    // Collapsed nodes are still walked, but with `onlyShown` their files are dropped here.
    if (ProjectFile::ExcludeSearchAndReplace(file) || (onlyShown && !shown)) return;
    files_.push_back({ToUtf8(FromProjectPath(file.Caption())), ProjectFile::CharCode(file), {}});
  });
}

void RunFiles::AddDocument(TMDIChildWrapper& document) {
  const std::string& name = GetDocumentFileName(document);
  // Several windows may show one text.
  if (!documentPaths_.insert(ToUtf8(name)).second) return;
  // The rows are taken now, and the path noted above keeps Feed from giving the same file a second
  // time.
  documents_.push_back(std::make_shared<const DocumentText>(TakeDocumentText(document)));
}

bool RunFiles::IsInFolders(const std::string& fileName) const {
  return std::ranges::any_of(folders_, [&](const FolderTarget& folder) { return folder.Holds(fileName); });
}

// Counts where links lead, not where they stand.
static bool IsBelow(const std::string& folder, const std::string& fileName) {
  // The slash at the end keeps "/src/app" from holding "/src/app2/a.c".
  return CanonicalPath(fileName).starts_with(IncludeTrailingSlash(CanonicalPath(folder)));
}

std::vector<std::string> RunFiles::FilesOutside(const std::string& folder) const {
  std::vector<std::string> names;
  // Names are given in the same form that LeaveOut compares with, so a part of this list can be
  // passed straight to it.
  for (const RunFile& file : files_)
    if (const std::string name = FromUtf8(file.path); !IsBelow(folder, name)) names.push_back(name);
  return names;
}

std::vector<std::string> RunFiles::MissingFolders() const {
  std::vector<std::string> missing;
  for (const FolderTarget& target : folders_)
    if (!DirectoryExists(target.folder) && FileAnswers(target.folder)) missing.push_back(target.folder);
  return missing;
}

// `documentPaths_` keeps the names of documents left out, so Feed doesn't bring their files back
// from a folder.
void RunFiles::LeaveOut(const std::vector<std::string>& names) {
  const std::set<std::string> out(names.begin(), names.end());
  std::erase_if(files_, [&](const RunFile& file) { return out.contains(FromUtf8(file.path)); });
  std::erase_if(documents_, [&](const auto& document) { return out.contains(document->fileName); });
}

bool RunFiles::IsLinkedFromOutside(const std::string& path) const {
  const auto holds = [name = FromUtf8(path)](const FolderTarget& target) { return IsBelow(target.folder, name); };
  // Without folders none_of would be true, and every project file would count as linked from
  // outside.
  return !folders_.empty() && std::ranges::none_of(folders_, holds);
}

// The first call of `add` gets documents and project files together, even when there are none.
// When it returns false, no folder is walked.
void RunFiles::Feed(const std::function<bool(FileRun::Files files)>& add) const {
  FileRun::Files files;
  for (const auto& document : documents_) files.push_back({ToUtf8(document->fileName), {}, document});
  for (const RunFile& file : files_)
    if (!documentPaths_.contains(file.path)) files.push_back(file);
  if (!add(std::move(files))) return;
  // Files are handed over many at a time, since the workers wait for one another at each handing over.
  constexpr std::size_t batch = 128;
  FileRun::Files found;
  for (const FolderTarget& folder : folders_)
    WalkFiles(folder, [&](std::vector<std::string> paths) {
      for (std::string& path : paths)
        if (!documentPaths_.contains(path)) found.push_back({std::move(path), {}, {}});
      // The size is looked at after each list of paths, so a batch may be larger: lists of 100 and
      // 60 paths go out as one of 160. The exchange leaves `found` empty for the next one.
      return found.size() < batch || add(std::exchange(found, {}));
    });
  // What is left over from all folders, fewer than a batch.
  add(std::move(found));
}

// The options are read once here. `converter_` then serves as a pattern that the const methods
// copy, so nothing found out about one file reaches the next.
FileReading::FileReading(DocumentHost& host, QString skipped) : skipped_(std::move(skipped)) {
  TORVConfigElement& options = host.project.Options();
  recognize_ = CharCodeSettings(options).RecognizeCharCode;
  converter_.LoadSettings(options);
}

// A text in which ASCII characters are bytes of their own, and others can be told from binary data.
bool FileReading::IsPlainText(std::string_view bytes) const {
  const ByteKinds kinds = FindByteKinds(bytes);
  // Where codes aren't recognized, eight-bit bytes are enough to make a file not plain, and Read
  // then doesn't skip it.
  return !kinds.controls && (recognize_ || !kinds.eightBit);
}

// In bytes. A part is so small that it stays in the processor's cache while it is looked at several times.
constexpr std::size_t kSmallFile = 1 << 17, kPart = 1 << 18;
// So many bytes are enough to tell a text from binary data.
constexpr std::size_t kEnough = 64 << 20;

// The lines that begin there, as many as make a part; none when one is very long.
static std::optional<std::string_view> ReadLines(const FileReader& reader, std::int64_t start, std::string& room) {
  // Doubles from 256 KiB up to 64 MiB until a line end is found. The view points into `room` and
  // is lost with the next read into it.
  for (std::size_t size = kPart; size <= kEnough; size *= 2) {
    if (room.size() < size) room.resize(size);
    const std::string_view bytes(room.data(), reader.Read(room.data(), size, start));
    // Fewer bytes than asked for mean the end of the file, where the last line may lack its line
    // end. Empty when `start` is the end itself.
    if (bytes.size() < size) return bytes;
    if (const std::size_t end = bytes.rfind('\n'); end != bytes.npos) return bytes.substr(0, end + 1);
  }
  return {};
}

// Goes through the file twice, since the code is known only after all parts were seen: first it
// collects findings and notes the parts worth searching, then it searches those. Each `return
// false` comes before the first hit is passed on, so reading the file as a whole gives no hit
// twice.
bool FileReading::SearchInParts(const FileReader& reader, const RunFile& file, const FileMatcher& matcher,
                                const std::function<bool(const FileMatcher::Hit& hit)>& found) const {
  if (reader.Size() <= static_cast<std::int64_t>(kSmallFile)) return false;
  if (!recognize_ || !file.charCode.empty() || !matcher.SearchesLineByLine()) return false;
  struct Part {
    std::int64_t start;
    int firstLine;
  };
  std::vector<Part> parts;  // that may hold hits
  std::vector<JConvert::CodeFindings> codes;
  std::string room;
  TTextConverter converter = converter_;
  int line = 1;
  for (std::int64_t start = 0; start < reader.Size() && !matcher.Stopped();) {
    const std::optional<std::string_view> lines = ReadLines(reader, start, room);
    if (!lines) return false;
    if (lines->empty()) break;
    codes.push_back(JConvert::FindCodes(*lines));
    if (!codes.back().possible) {
      Recognize(file, *lines, converter);  // ends here for what is no text
      return false;
    }
    // Without a needle nothing can be ruled out, so every part is kept.
    if (matcher.LongestNeedle() == 0 || matcher.HoldsNeedle(*lines)) parts.push_back({start, line});
    line += CountLines(*lines);
    start += static_cast<std::int64_t>(lines->size());
  }
  const std::uint16_t code = JConvert::DetectTextCodes(codes);
  if (code) converter.Settle(code, {});
  if (!code || !FileMatcher::HasAscii(converter.CharCode)) return false;
  bool goesOn = true;
  const auto take = [&](const FileMatcher::Hit& hit) { return goesOn = found(hit); };
  // ReadLines tries the same sizes from the same start, so it finds the same lines as in the first
  // pass.
  for (const Part& part : parts)
    if (const auto lines = goesOn ? ReadLines(reader, part.start, room) : std::nullopt)
      matcher.SearchFile(*lines, converter.CharCode, take, part.firstLine);
  return true;
}

std::optional<std::string_view> FileReading::Read(const FileReader& reader, const RunFile& file,
                                                  const FileMatcher& matcher) const {
  // One buffer for each thread, which grows with the files and is used again.
  thread_local std::string room;
  const auto read = [&](std::size_t size) {
    if (room.size() < size) room.resize(size);
    return std::string_view(room.data(), reader.Read(room.data(), size, 0));
  };
  const std::size_t size = reader.Size();
  if (size <= kSmallFile) {
    const std::string_view bytes = read(size > 0 ? size : kSmallFile);  // the system's own files tell no size
    // A file is skipped only if all of this holds: with a code of its own the needle might be
    // written in other bytes, and a file that isn't plain must still reach Recognize to be
    // reported.
    const bool skip =
        matcher.LongestNeedle() > 0 && file.charCode.empty() && !matcher.HoldsNeedle(bytes) && IsPlainText(bytes);
    return skip ? std::nullopt : std::optional(bytes);
  }
  // A file may be larger than the memory: binary data end here, before all of it is read.
  if (size > kEnough) {
    TTextConverter converter;
    Recognize(file, read(kEnough), converter);
  }
  if (room.size() > kEnough && size < room.size() / 4) room = {};
  return read(size);
}

// Leaves `converter` ready for the file, or throws for binary data. Without recognition only the
// binary check is made and the converter stays as the options set it.
void FileReading::Recognize(const RunFile& file, std::string_view bytes, TTextConverter& converter) const {
  using namespace JConvert;
  converter = converter_;
  // 255 stands for "no control code to tell of" and leaves that line out of the message.
  std::uint8_t control = 255;
  if (!recognize_) {
    if (!IsBinary(bytes, &control)) return;
  } else {
    // A code given in the project goes before detection. When detection finds none, the converter
    // decides by itself.
    const std::uint16_t codes = file.charCode.empty() ? DetectTextCodes({FindCodes(bytes)}) : 0;
    if (codes)
      converter.Settle(codes, bytes);
    else
      converter.Recognize(file.charCode, bytes);
    if (!converter.WasBinary) return;
    control = converter.LastControlCode;
  }
  std::string message = FromUnicode(u"バイナリファイル `") + FromUtf8(file.path) + FromUnicode(skipped_);
  if (control != 255) {
    char code[64];
    // A code of 26 reads "26 [1Ah]".
    std::snprintf(code, sizeof code, "\n - Binary control code: %d [%02Xh]", control, control);
    message += code;
  }
  throw EFOpenError(message);
}

DocumentText TakeDocumentText(TMDIChildWrapper& document) {
  return {&document, GetDocumentFileName(document), IsDocumentReadOnly(document),
          std::make_shared<const RowStore>(document.Lines().Snapshot())};
}

std::string JoinRows(const RowStore& rows) {
  std::string text;
  text.reserve(rows.Bytes());
  for (int row = 0; row < rows.Count(); ++row) {
    text += rows.Text(row);
    // Other rows run on into the next: "ab" with raCrlf and "c" without give "ab\r\nc".
    if (rows.Attribute(row) == raCrlf) text += "\r\n";
  }
  return text;
}

}  // namespace vexlor
