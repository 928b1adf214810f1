#pragma once

#include "search/file_search.h"

namespace vexlor {

class LineMap;
class TTextConverter;

struct ReplaceTask : FileTask {
  std::string replaceText;  // in its escaped form
  bool openEdited = false;  // files are opened and changed there, not written
  bool simulation = false;  // nothing is changed
};

// Open documents are changed in their windows and left unsaved; all other files are written in their own code.
class ReplaceInFiles : public FileSearch {
 public:
  ReplaceInFiles(FileSearchHost host, const ReplaceTask& task);
  ~ReplaceInFiles() override;

 private:
  struct Replaced;

  RunResult Work(const RunFile& file) override;
  std::string StartText() const override;
  std::string EndText(bool stopped, int hits) const override;
  void ShowError(const std::string& text) override { ShowStatusAndMessage(text); }

  RunResult ReplaceDocument(const DocumentText& document);
  RunResult ReplaceFile(const RunFile& file);
  Replaced ReplaceAll(std::string_view text) const;
  static bool MergeLines(std::string_view bytes, std::string_view before, const Replaced& replaced,
                         const TTextConverter& converter, std::string& merged);
  void AddPlaces(RunResult& result, const std::string& fileName, const Replaced& replaced) const;
  void ShowReplaceCount(const std::string& fileName, int count);
  // False when the document has changed meanwhile.
  bool Apply(const DocumentText& document, const std::string& before, const std::string& after, const LineMap& lines);
  void OpenAndReplace(const std::string& fileName);

  const ReplaceTask task_;
  const std::string plainReplacement_;
  std::atomic<int> failed_ = 0;  // files that hold hits and couldn't be written
};

}  // namespace vexlor
