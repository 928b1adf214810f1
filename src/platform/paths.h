#pragma once

#include <string>
#include <string_view>

namespace vexlor {

// Paths are the program's own text with "/" between their parts; the system knows them as ToUtf8 gives them. Names
// that come from elsewhere (masks, output of tools) may use "\"; FromStoredPath takes them in. "/" is never the second
// byte of a character, "\" can be.
std::string FromStoredPath(std::string_view path);

// Projects name their files with "\", too, so that they stay exchangeable. Where it belongs to a file's own name, as in
// many that are Shift-JIS to the system, the path begins with "./" and is divided by "/".
std::string ToStoredPath(std::string_view relativePath);
std::string FromProjectPath(std::string_view stored);

// The parts of a path. Extensions include their dot.
std::string ExtractFileName(std::string_view path);
std::string ExtractFilePath(std::string_view path);  // the folder with its final "/"
std::string ExtractFileDir(std::string_view path);   // the folder without it
std::string ExtractFileExt(std::string_view path);
std::string ChangeFileExt(std::string_view path, std::string_view extension);
std::string IncludeTrailingSlash(std::string_view path);
std::string ExcludeTrailingSlash(std::string_view path);
bool IsAbsolutePath(std::string_view path);

// The full path without "." and "..", taken from the current folder; the file need not exist.
std::string ExpandFileName(std::string_view path);

// The one form under which a file is known to locks and tables: symbolic links followed as far as the path exists.
std::string CanonicalPath(std::string_view path);

// File names are compared exactly, letter case included. A full name is never the same as "a.txt": texts that have no
// file are called so, also while the current folder has such a file.
bool SameFile(std::string_view a, std::string_view b);

// The running program, its folder, and its folder with a final "/": the base of files that lie beside the program.
std::string GetProgramFileName();
std::string GetProgramDir();
std::string GetProgramPath();

// Folders of the user that the program may write to, with a final "/"; created when first asked for.
std::string UserConfigPath();  // settings
std::string UserDataPath();    // scripts, plug-ins, templates of the user's own
std::string UserStatePath();   // logs, the desktop without a project
std::string TempPath();

}  // namespace vexlor
