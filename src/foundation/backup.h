#pragma once

#include <functional>
#include <string>

namespace vexlor {

class SafeFile;

// The names of the backup that is being made. While `OnFileBackup` runs, plug-ins and scripts may choose another
// name for it.
struct BackupNames {
  std::string original;
  std::string estimated;
  std::function<void()> OnFileBackup;
};
BackupNames& CurrentBackup();

// Keeps the present content of a file that is about to be saved, as "name.~ext" unless a name is given. Then the
// replacement, when there is one, takes the file's place. False when saving must stop; the user then knows why. Raises
// EAbort when it is the user who stops it.
bool MakeBackupFile(const std::string& original, const std::string& backup = {}, SafeFile* replacement = nullptr);

}  // namespace vexlor
