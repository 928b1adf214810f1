// What the system offers around the program: names, folders, other programs' documents, and colours.

#include <pwd.h>
#include <unistd.h>

#include "foundation/backup.h"
#include "foundation/file_helpers.h"
#include "foundation/file_operations.h"
#include "foundation/messages.h"
#include "host_functions/binding.h"
#include "host_functions/families.h"
#include "platform/colours.h"
#include "platform/process.h"
#include "platform/shell.h"
#include "platform/text.h"

namespace vexlor {

namespace {

using Text = std::string_view;

std::string ComputerName() {
  // The system is offered one byte less than there is. The array starts zeroed, so even a name
  // that is cut short ends in a zero.
  char name[260] = "";
  return gethostname(name, sizeof(name) - 1) == 0 ? FromUtf8(name) : std::string();
}

std::string UserName() {
  // The entry belongs to the C library and may be overwritten by the next call, so the name is
  // copied at once. A user without an entry gives an empty text.
  const passwd* const user = getpwuid(getuid());
  return user ? FromUtf8(user->pw_name) : std::string();
}

// The old ways of the shell: above 32 is success.
int32_t Execute(Text operation, Text file, Text parameters, Text folder, int32_t show) {
  constexpr int32_t done = 33, notFound = 2;
  const std::string name = FullFileName(file);
  // Parameters, or a file that may be executed, mean that a program is to be started. Anything
  // else is opened by the shell as a document.
  const bool runs = parameters.size() > 0 || (FileExists(name) && access(ToUtf8(name).c_str(), X_OK) == 0);
  if (!runs) return OpenWithShell(file) ? done : notFound;
  std::vector<std::string> arguments = SplitCommandLine(parameters);
  // The program's name goes in front of its arguments: the full path if such a file exists, else
  // the name as it was given.
  arguments.insert(arguments.begin(), FileExists(name) ? name : std::string(file));
  return StartProgram(arguments, folder) ? done : notFound;
}

// "$" and digits, or nothing: the colour has a name.
bool ColorToIdent(int32_t colour, std::string& name) {
  const std::string text = ColorToString(colour);
  // On failure the script's variable keeps what it had.
  if (text.starts_with('$')) return false;
  name = text;
  return true;
}

bool IdentToColor(Text name, int32_t& colour) {
  // The prefix may be in capitals too. Texts without it are refused here, even those that
  // StringToColor could read as a number.
  if (!LowerAscii(std::string(name)).starts_with("cl")) return false;
  try {
    colour = StringToColor(name);
    return true;
  } catch (const EConvertError&) {
    return false;
  }
}

int32_t ColorToRGB(int32_t colour) {
  // Numbers with the top bit set are negative and get resolved to a real colour. The others are
  // returned unchanged.
  return colour < 0 ? FromQColor(ToQColor(colour)) : colour;
}

}  // namespace

void AddDesktop() {
  Script<ComputerName>("GetComputerName");
  Script<UserName>("GetUserName");
  Script("ShellExecuteDefault", [](Text path) { return OpenWithShell(path); });
  Script<Execute>("ShellExecute");
  Script("OpenAboveFolder", [](Text path) { return ShowFileInExplorer(FullFileName(path)); });
  Script<OpenSpecialFolder>("OpenSpecialFolder");
  Script<GetSpecialFolderPath>("GetSpecialFolderPath");
  // The low 16 bits of both numbers count: an operation of 0x10002 is taken as 2.
  Script("BriskFileOperation", [](Text to, const Strings& from, int32_t operation, int32_t flags) {
    return int32_t{ShellFileOperation(to, from, operation & 0xFFFF, flags & 0xFFFF)};
  });
  Script("BackupGetOriginalFileName", [] { return CurrentBackup().original; });
  Script("BackupGetEstimatedFileName", [] { return CurrentBackup().estimated; });
  // This changes the shared CurrentBackup(), so BackupGetEstimatedFileName returns the new name
  // from then on.
  Script("BackupSetEstimatedFileName", [](Text name) { CurrentBackup().estimated = name; });
  Script<ColorToRGB>("ColorToRGB");
  Script<ColorToIdent>("ColorToIdent");
  Script<IdentToColor>("IdentToColor");
  Script<ColorToString>("ColorToString");
  Script<StringToColor>("StringToColor");
}

}  // namespace vexlor
