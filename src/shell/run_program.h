#pragma once

#include <QByteArray>
#include <string>
#include <vector>

namespace vexlor {

// The whole run of the program: it becomes an instance with a main window, or hands its arguments to one that
// runs already. Returns the exit code.
int RunProgram(int argc, char** argv);

// A restart once the program has ended; the project is to be opened then.
void RequestRestart(const std::string& project);
bool IsRestartRequested();

// Program file and version, as the status line and the about box show them.
std::string VersionText();

// Arguments that are commands. Everything else names a file or folder.
bool IsCommandArgument(const std::string& argument);
QByteArray PackArguments(const std::vector<std::string>& arguments);
std::vector<std::string> UnpackArguments(const QByteArray& data);

}  // namespace vexlor
