#pragma once

#include <string_view>

namespace vexlor {

// Whoever asks a file server that is gone waits, perhaps for ever. This is false after some seconds, and then at once
// until the server answers; true for all files on this machine. For any thread.
//
// What reads or replaces a file (FileReader, SafeFile) asks this by itself and fails, and for the functions in
// foundation/file_helpers.h such a file isn't there. Who goes past them on the main thread has to ask, and who does
// something about a file because it is gone.
bool FileAnswers(std::string_view path);
void RequireAnswer(std::string_view path);  // else throws EFOpenError
bool AllServersAnswer();                    // without much patience

}  // namespace vexlor
