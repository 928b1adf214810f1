#pragma once

#include <cstdint>
#include <string>

namespace vexlor {

class TORVConfigFile;

// Changes of a project that weren't saved when the program had to end without asking: on a signal, or in a crash. They
// wait in a file of the user's own until he opens the project again. A project without a file has an empty name.
namespace UnsavedChanges {

// Writes the whole project down as it is. The time is that of the project's file when it was read or written last.
void Leave(const TORVConfigFile& project, const std::string& fileName, std::int64_t fileTime);
// Puts what an ended program has left into the project's tree; false when there is nothing. It stays written down as
// this program's, which may be killed, too. The time is the one that was given to Leave, by which the user is asked
// before he writes over what others have changed since.
bool TakeUp(TORVConfigFile& project, const std::string& fileName, std::int64_t& fileTime);
// The user has saved this program's, or doesn't want them. Older ones below that name go, too: it may have been another
// project's.
void Forget(const std::string& fileName);

}  // namespace UnsavedChanges

}  // namespace vexlor
