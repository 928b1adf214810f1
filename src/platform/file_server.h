#pragma once

#include <string_view>

namespace vexlor {

// Asking a file server that is gone can block for ever. FileAnswers gives up after some seconds and returns false; from
// then on it returns false at once until the server answers again. For files on this machine it is always true. Any
// thread may call it.
//
// FileReader and SafeFile call it themselves and fail. The functions in foundation/file_helpers.h treat a file that
// doesn't answer as missing. Code on the main thread that reaches files in any other way must call it first, and so
// must code that acts because a file is gone.
bool FileAnswers(std::string_view path);
void RequireAnswer(std::string_view path);            // else throws EFOpenError
int OpenAnswering(std::string_view path, int flags);  // open() after RequireAnswer, but faster for many files
bool AllServersAnswer();                              // waits a tenth of a second at most for each

}  // namespace vexlor
