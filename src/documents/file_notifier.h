#pragma once

#include <functional>
#include <map>
#include <string>

#include "foundation/file_watcher.h"

namespace vexlor {

class TMDIChildWrapper;

// Watches the files of the open documents and has the main window ask about those that another program changed.
class TFileNotifier {
 public:
  TFileNotifier();

  // False for a document that is watched already, or whose folder cannot be watched.
  bool Add(TMDIChildWrapper* document);
  // Knows the name under which the document was added, whatever it is called now.
  bool Remove(TMDIChildWrapper* document);

  // Between these two nothing is examined; they can be nested.
  void Suspend() { ++suspended_; }
  void Resume();
  // Examines the documents now, whatever was reported.
  void Wake();

  // While the main window is busy, the question waits.
  std::function<bool()> IsBusy;
  // Goes through the open documents and asks about their changed files.
  std::function<void()> OnChange;

 private:
  void Examine();

  FileWatcher watcher_;
  QTimer retry_;
  std::map<TMDIChildWrapper*, std::string> documents_;
  int suspended_ = 0;
  bool changed_ = false;
};

}  // namespace vexlor
