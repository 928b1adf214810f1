#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "search/file_matcher.h"
#include "search/run_files.h"

namespace vexlor {

class Messages;

// What a search or replacement in files works with.
struct FileSearchHost {
  DocumentHost& documents;
  Messages& messages;
  ProjectNodes project = {};
  bool inOrder = true;  // results come in the order of the files
  int maxThreads = 0;   // 0 for one on each processor
};

// What a search and a replacement in files have in common. Its object belongs to the main thread; it works on others
// until it calls OnEnd, or is deleted.
class FileSearch {
 public:
  FileSearch(FileSearchHost host, const FileTask& task, QString skipped);
  virtual ~FileSearch();
  FileSearch(const FileSearch&) = delete;
  FileSearch& operator=(const FileSearch&) = delete;

  // What it goes through, which may be changed until it starts.
  RunFiles& Files() { return files_; }
  void Start();
  void Stop();
  std::function<void()> OnEnd;  // may delete the search, unless it is stuck
  bool IsStuck() const { return run_ && run_->IsStuck(); }
  int Hits() const { return hits_; }

 protected:
  // For any thread.
  virtual RunResult Work(const RunFile& file) = 0;
  // The texts that the run begins and ends with.
  virtual std::string StartText() const = 0;
  virtual std::string EndText(bool stopped, int hits) const = 0;

  void ShowStatusAndMessage(const std::string& text);
  // Shows what went wrong with one file: at once, or at the end of the run.
  virtual void ShowError(const std::string& text) { errors_.push_back(text); }
  bool Stopped() const { return stopped_; }

  FileSearchHost host_;
  const FileMatcher matcher_;
  const FileReading reading_;
  RunFiles files_;
  const double timeStamp_;
  std::map<TMDIChildWrapper*, DocumentLock> locks_;
  std::unique_ptr<FileRun> run_;

 private:
  void Deliver(std::vector<RunResult> results);
  void End(bool stopped);

  int hits_ = 0;
  std::vector<std::string> errors_;
  std::atomic<bool> stopped_ = false;
  Timer statusTimer_;
};

class FindInFiles : public FileSearch {
 public:
  FindInFiles(FileSearchHost host, const FileTask& task);
  ~FindInFiles() override;

 private:
  RunResult Work(const RunFile& file) override;
  std::string StartText() const override;
  std::string EndText(bool stopped, int hits) const override;
};

}  // namespace vexlor
