#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "foundation/text_converter.h"
#include "foundation/tool_macros.h"
#include "search/file_matcher.h"
#include "search/file_run.h"
#include "search/file_walk.h"

namespace vexlor {

class FileReader;
class TORVConfigElement;
enum class FileSearchTarget;
struct DocumentHost;

// What the dialogs of both ask for.
struct FileTask {
  std::string searchText = {};  // in its escaped form
  std::uint8_t options = 0;     // of SearchOption
  FileSearchTarget target{};
  std::string fileMask = {};
  bool subfolders = false;
};

// The project as far as its files go.
struct ProjectNodes {
  const TORVConfigElement* projects = nullptr;  // null without a project
  std::function<bool(const TORVConfigElement& node)> isExpanded;
  ToolVariables variables = {};  // for the source path
};

// A document's editors are read-only as long as one of these exists, and then what they were.
class DocumentLock {
 public:
  explicit DocumentLock(TMDIChildWrapper& document);
  ~DocumentLock();
  DocumentLock(const DocumentLock&) = delete;
  DocumentLock& operator=(const DocumentLock&) = delete;
  // Null once it was closed.
  TMDIChildWrapper* Document() const;

 private:
  struct State;
  std::shared_ptr<State> state_;
};

// The files and documents of a task, as they are when it begins. Documents come first, in place of their files.
class RunFiles {
 public:
  RunFiles(DocumentHost& host, const FileTask& task, const ProjectNodes& project);

  const std::vector<std::shared_ptr<const DocumentText>>& Documents() const { return documents_; }
  // The project's files that lie outside of its folder, by themselves or by a link.
  std::vector<std::string> FilesOutside(const std::string& folder) const;
  std::vector<std::string> MissingFolders() const;
  // As in a new project.
  bool IsEmpty() const { return documents_.empty() && files_.empty() && folders_.empty(); }
  void LeaveOut(const std::vector<std::string>& names);

  // These are for any thread.
  // Whether a link in the folders has led to a file outside of them.
  bool IsLinkedFromOutside(const std::string& path) const;
  void Feed(const std::function<bool(FileRun::Files files)>& add) const;

 private:
  void AddProjectFiles(const TORVConfigElement& node, bool shown, bool onlyShown, const ProjectNodes& project);
  void AddDocument(TMDIChildWrapper& document);
  bool IsInFolders(const std::string& fileName) const;

  std::vector<std::shared_ptr<const DocumentText>> documents_;
  std::set<std::string> documentPaths_;  // as the system knows them
  FileRun::Files files_;
  std::vector<FolderTarget> folders_;
};

// How a run reads files: by the project's options for character codes.
class FileReading {
 public:
  // `skipped` is said of a binary file.
  FileReading(DocumentHost& host, QString skipped);

  // These raise an exception for what can't be read and for what is no text.
  // Searches a large file in parts, so that it fills no memory. False when it has to be read as a whole.
  bool SearchInParts(const FileReader& reader, const RunFile& file, const FileMatcher& matcher,
                     const std::function<bool(const FileMatcher::Hit& hit)>& found) const;
  // Gives nothing when the file is sure to hold no hit. The bytes stay until this thread reads the next file.
  std::optional<std::string_view> Read(const FileReader& reader, const RunFile& file, const FileMatcher& matcher) const;
  void Recognize(const RunFile& file, std::string_view bytes, TTextConverter& converter) const;
  const TTextConverter& Converter() const { return converter_; }
  bool Recognizes() const { return recognize_; }

 private:
  bool IsPlainText(std::string_view bytes) const;

  bool recognize_;
  TTextConverter converter_;
  QString skipped_;
};

DocumentText TakeDocumentText(TMDIChildWrapper& document);
// The whole text of a document.
std::string JoinRows(const RowStore& rows);

}  // namespace vexlor
