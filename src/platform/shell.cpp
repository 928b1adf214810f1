#include "platform/shell.h"

#include <unistd.h>

#include <QtDBus/QtDBus>

#include "platform/desktop_entry.h"
#include "platform/file_server.h"
#include "platform/paths.h"
#include "platform/process.h"
#include "platform/text.h"

namespace vexlor {

namespace {

// Target and program are separate list elements, so a space in the name doesn't split it. gio is
// tried only when xdg-open can't be started.
bool Open(const std::string& target, std::string_view folder) {
  return StartProgram({"xdg-open", target}, folder) || StartProgram({"gio", "open", target}, folder);
}

// Also for a name that is no text in any code.
bool Exists(const std::string& path) {
  // FileAnswers comes first, so that access isn't tried on a file that gives no answer.
  return FileAnswers(path) && access(ToUtf8(path).c_str(), F_OK) == 0;
}

bool IsUrl(std::string_view text) {
  // At least two characters must stand before the colon: "mailto:x" is a URL, "C:x" is not. A file
  // that exists under such a name wins over the scheme.
  static const QRegularExpression scheme(u"^[A-Za-z][A-Za-z0-9+.-]+:"_s);
  return !Exists(std::string(text)) && scheme.match(ToUnicode(text)).hasMatch();
}

// False when no file manager offers its service.
bool AskFileManager(const QString& method, const std::string& path) {
  const QString service = u"org.freedesktop.FileManager1"_s;
  QDBusConnection bus = QDBusConnection::sessionBus();
  if (!bus.isConnected()) return false;
  const QDBusReply<QStringList> running = bus.interface()->registeredServiceNames();
  const QDBusReply<QStringList> startable = bus.interface()->activatableServiceNames();
  // A service that isn't running yet counts too if the bus can start it. Replies that failed give
  // empty lists, and so false.
  if (!running.value().contains(service) && !startable.value().contains(service)) return false;
  QDBusMessage call = QDBusMessage::createMethodCall(service, u"/org/freedesktop/FileManager1"_s, service, method);
  const std::string native = ToUtf8(path);
  const QString url = u"file://"_s + QString::fromLatin1(QByteArray::fromStdString(native).toPercentEncoding("/"));
  call << QStringList(url) << QString();
  // Only queues the message. True doesn't mean that the file manager has found the file or shown
  // anything.
  return bus.send(call);
}

}  // namespace

bool OpenWithShell(std::string_view file) {
  if (file.empty()) return false;
  if (IsUrl(file)) return Open(std::string(file), {});
  const std::string path = ExpandFileName(file), folder = ExtractFileDir(path);
  return Exists(path) && Open(path, folder);
}

std::int64_t StartAssociatedProgram(std::string_view file) {
  const std::string path = ExpandFileName(file);
  const QMimeType type = QMimeDatabase().mimeTypeForFile(ToUnicode(path));
  QProcess query;
  query.start(u"xdg-mime"_s, {u"query"_s, u"default"_s, type.name()});
  // Blocks the caller for a second at most; a missing xdg-mime ends here as well.
  if (!query.waitForFinished(1000)) return 0;
  const QString name = QString::fromUtf8(query.readAllStandardOutput()).trimmed();
  QFile entry(QStandardPaths::locate(QStandardPaths::ApplicationsLocation, name));
  if (name.isEmpty() || !entry.open(QIODevice::ReadOnly)) return 0;

  std::string command;
  bool inside = false;
  for (const QString& line : QString::fromUtf8(entry.readAll()).split(u'\n')) {
    // Other groups, such as those for extra actions, may have Exec lines of their own, which would
    // otherwise replace the main one.
    if (line.startsWith(u'[')) inside = line.trimmed() == u"[Desktop Entry]"_s;
    if (inside && line.startsWith(u"Exec="_s)) command = FromUnicode(line.mid(5).trimmed());
    // A program that needs a terminal can't be started directly, so the caller gets 0.
    if (inside && line.startsWith(u"Terminal=true"_s)) return 0;
  }
  std::vector<std::string> arguments;
  for (std::string& argument : SplitCommandLine(command)) {
    // The file takes the place of the placeholder, as a plain path even for the URL forms: "viewer
    // %U" with /a/b.png gives "viewer" and "/a/b.png".
    if (argument == "%f" || argument == "%F" || argument == "%u" || argument == "%U") {
      arguments.push_back(path);
    } else if (argument.size() != 2 || argument[0] != '%') {  // an icon, the program's name
      arguments.push_back(std::move(argument));
    }
  }
  return arguments.empty() ? 0 : StartProgram(arguments, ExtractFileDir(path));
}

bool ShowInFileManager(std::string_view path) {
  const std::string full = ExpandFileName(path);
  if (AskFileManager(u"ShowItems"_s, full)) return true;
  // Without a file manager's service the folder is opened, and the file is not selected. The folder must be one: of
  // "run.desktop/readme.txt", a path that may come from a project, "run.desktop" could be a program.
  const std::string folder = ExtractFileDir(full);
  // The trailing slash makes the check fail for anything but a folder, since the system refuses to
  // look below a plain file.
  return Exists(IncludeTrailingSlash(folder)) && Open(folder, {});
}

bool ShowFileProperties(std::string_view path) {
  return AskFileManager(u"ShowItemProperties"_s, ExpandFileName(path));
}

std::string GetSpecialFolderPath(int folder) {
  // The second parameter is a subfolder that is appended to the standard location.
  auto standard = [](QStandardPaths::StandardLocation location, const QString& below = {}) {
    return FromUnicode(QStandardPaths::writableLocation(location) + below);
  };
  switch (folder) {
    case 0x00:
    case 0x10:
      return standard(QStandardPaths::DesktopLocation);
    case 0x05:
      return standard(QStandardPaths::DocumentsLocation);
    case 0x0D:
      return standard(QStandardPaths::MusicLocation);
    case 0x0E:
      return standard(QStandardPaths::MoviesLocation);
    case 0x27:
      return standard(QStandardPaths::PicturesLocation);
    case 0x28:
      return standard(QStandardPaths::HomeLocation);
    case 0x14:
      return standard(QStandardPaths::GenericDataLocation, u"/fonts"_s);
    case 0x1A:
      return standard(QStandardPaths::GenericConfigLocation);
    case 0x1C:
      return standard(QStandardPaths::GenericDataLocation);
    case 0x02:  // programs, the start menu and "send to": a desktop offers what lies here in all three places
    case 0x0B:
    case 0x09:
      return standard(QStandardPaths::ApplicationsLocation);
    case 0x07:
      return standard(QStandardPaths::GenericConfigLocation, u"/autostart"_s);
    default:
      return {};
  }
}

// These four places have no path, so their URLs go straight to Open. A number that
// GetSpecialFolderPath doesn't know gives an empty path, and false.
bool OpenSpecialFolder(int folder) {
  switch (folder) {
    case 0x08:
      return Open("recent:///", {});
    case 0x0A:
      return Open("trash:///", {});
    case 0x11:
      return Open("computer:///", {});
    case 0x12:
      return Open("network:///", {});
    default:
      const std::string path = GetSpecialFolderPath(folder);
      return !path.empty() && OpenWithShell(path);
  }
}

bool CreateShortcut(std::string_view link, std::string_view target, std::string_view folder,
                    std::string_view arguments) {
  const std::string name = ChangeFileExt(ExtractFileName(link), "");
  // The entry takes arguments before folder, the reverse of this function's parameters. Its name
  // is that of the link without extension: "Edit.desktop" gives "Edit".
  return DesktopEntry{name, target, arguments, folder, {}}.Save(link);
}

bool MoveToTrash(std::string_view path) {
  const std::string native = ToUtf8(path);
  // QFile takes the name as Unicode text. Only if that text encodes back to the same bytes does it
  // surely name this file.
  if (QFile::encodeName(ToUnicode(path)).toStdString() == native) return QFile::moveToTrash(ToUnicode(path));
  return StartProgram({"gio", "trash", std::string(path)});  // the toolkit can't name this file
}

}  // namespace vexlor
