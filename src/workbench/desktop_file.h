#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "foundation/settings_store.h"

namespace vexlor {

class StatusLine;

// The file beside a project's that keeps what belongs to the user's screen: tabs, carets, histories. Scratch texts are
// kept nowhere else. Windows without a project share one such file, and colleagues that of a common project.
class DesktopFile {
 public:
  explicit DesktopFile(StatusLine& status);

  TORVConfigFile& Tree() { return tree_; }

  // Reads the tree from that file; without one it is empty. True when the file came from an older version. One that
  // can't be read costs no more than what it holds: a copy is kept, and `damage` gets the text that tells the user.
  bool Load(const std::string& name, std::string* damage = nullptr);
  // Writes the tree there. False when nothing has changed, or when it fails: the tree is modified then. With `tell` the
  // status line says which.
  bool Write(const std::string& name, bool tell);

  // Before it is written, each subject takes up what others have stored in the file since. True when that lacks
  // something which must be there.
  void OnJoining(std::function<bool(TORVConfigFile& others)> join) { joining_.push_back(std::move(join)); }
  // Then each subject puts its own state into the tree.
  void OnSaving(std::function<void()> save) { saving_.push_back(std::move(save)); }

  int PatchRecordMaxCount = 1000;  // so many changes may stand behind the file before it is written anew

 private:
  void Clear();
  void Join(const std::string& name);

  StatusLine& status_;
  TORVConfigFile tree_;
  std::int64_t time_ = 0;  // of the file as it was read or written
  std::vector<std::function<bool(TORVConfigFile& others)>> joining_;
  std::vector<std::function<void()>> saving_;
};

}  // namespace vexlor
