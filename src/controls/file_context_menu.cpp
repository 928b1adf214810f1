/*
 * Carries out file commands, picked from a popup menu or called for directly. DoMenu goes through
 * DoMenuEx, which checks the list of files, builds the menu and maps its actions to closures; the
 * chosen one runs after the menu has closed. The commands that have a TCmCmdType, from the menu or
 * from quickCommand, end in Carry, which asks Allows about every file before it acts. Cut and
 * paste meet in the clipboard: PutOnClipboard writes a marker there, by which PasteInto decides
 * between moving and copying.
 */
#include "controls/file_context_menu.h"

#include <QMimeData>

#include "controls/file_drag.h"
#include "foundation/file_operations.h"
#include "foundation/messages.h"
#include "platform/file_server.h"
#include "platform/paths.h"
#include "platform/process.h"
#include "platform/shell.h"
#include "platform/text.h"

namespace vexlor {

namespace {

constexpr std::size_t mostFiles = 1024;
constexpr int mostTargets = 100;

// By this, file managers tell files that were cut from copied ones.
const QString copiedFiles = u"x-special/gnome-copied-files"_s;

QList<QUrl> ClipboardFiles() {
  const QMimeData* data = QApplication::clipboard()->mimeData();  // null when there is nothing
  return data ? data->urls() : QList<QUrl>();
}

// FileAnswers goes first, so QFileInfo looks only at files that it accepts. A link whose target is
// gone still counts as present: exists() follows the link, isSymLink() doesn't.
bool Allows(const std::string& file, TCmCmdType type) {
  if (!FileAnswers(file)) return false;
  const QFileInfo info(ToUnicode(file));
  if (!info.exists() && !info.isSymLink()) return false;
  switch (type) {
    case ctLink:
    case ctDelete:
    case ctCut:
      // These commands change the entries of the folder, so the folder must be writable; a
      // read-only file in it passes.
      return QFileInfo(info.absolutePath()).isWritable();
    case ctProperties:
      return true;
    case ctCopy:
      return info.isReadable();
    case ctPaste:
      return info.isDir() && info.isWritable() && !ClipboardFiles().isEmpty();
  }
  return false;
}

// An operation that the user has cancelled (0x4C7) hasn't failed.
bool Succeeded(int result) {
  return result == 0 || result == 0x4C7;
}

bool Link(const std::string& file) {
  const QString target = ToUnicode(file);
  QString link = target + u" へのリンク"_s;
  // QFile::link doesn't replace what is there, and exists() alone would miss a dangling link. For
  // "a.txt" it tries "a.txt へのリンク", then the same with " (2)", " (3)" and so on.
  for (int number = 2; QFileInfo(link).isSymLink() || QFileInfo::exists(link); ++number)
    link = target + u" へのリンク (%1)"_s.arg(number);
  return QFile::link(target, link);
}

bool PutOnClipboard(const std::vector<std::string>& files, bool cut) {
  std::unique_ptr<QMimeData> data = FileData(files);
  QByteArray list = cut ? "cut" : "copy";
  // The word stands on the first line and each URL on one of its own, with no line end after the
  // last.
  for (const QUrl& url : data->urls()) list += '\n' + url.toEncoded();
  data->setData(copiedFiles, list);
  if (cut) data->setData(u"application/x-kde-cutselection"_s, "1");
  // The clipboard takes ownership, hence release().
  QApplication::clipboard()->setMimeData(data.release());
  return true;
}

bool PasteInto(const std::string& folder) {
  const std::vector<std::string> files = FilesOf(ClipboardFiles());
  // When the clipboard has no such marker, data() is empty and the files are copied, so the
  // originals stay.
  const bool cut = QApplication::clipboard()->mimeData()->data(copiedFiles).startsWith("cut");
  const bool done = Succeeded(ShellFileOperationLists({folder}, files, cut ? FO_MOVE : FO_COPY, FOF_RENAMEONCOLLISION));
  // A failed move keeps the clipboard, so the user can paste again.
  if (done && cut) QApplication::clipboard()->clear();
  return done;
}

// The list must not be empty, since all_of would let it through to front(); DoMenuEx and
// quickCommand see to that. Allows is asked here even for commands that the menu showed as
// enabled, because files can change while the menu is open.
bool Carry(const std::vector<std::string>& files, TCmCmdType type) {
  if (!std::ranges::all_of(files, [type](const std::string& file) { return Allows(file, type); })) return false;
  switch (type) {
    case ctLink:
      // Stops at the first failure; the links made before it stay.
      return std::ranges::all_of(files, Link);
    case ctDelete:
      return Succeeded(ShellFileOperationLists({}, files, FO_DELETE, FOF_ALLOWUNDO));
    case ctProperties:
      return ShowFileProperties(files.front());
    case ctCut:
    case ctCopy:
      return PutOnClipboard(files, type == ctCut);
    case ctPaste:
      return PasteInto(files.front());
  }
  return false;
}

}  // namespace

bool TContextMenuEx::DoMenu(QWidget& window, const std::string& fileName, QPoint position) {
  CMFileName = {fileName};
  return DoMenuEx(window, position);
}

bool TContextMenuEx::DoMenuEx(QWidget& window, QPoint position) {
  if (CMFileName.empty() || CMFileName.size() > mostFiles) return false;
  // The menu runs an event loop, in which CMFileName could change; the commands work on this copy.
  const std::vector<std::string> files = CMFileName;
  const std::string folder = ExtractFileDir(files.front());
  for (const std::string& file : files)
    if (ExtractFileDir(file) != folder || !QFileInfo::exists(ToUnicode(file))) return false;

  QMenu menu(&window);
  std::map<QAction*, std::function<bool()>> commands;
  const auto add = [&](QMenu& to, QStringView caption, bool enabled, std::function<bool()> command) {
    QAction* action = to.addAction(caption.toString());
    action->setEnabled(enabled);
    commands[action] = std::move(command);
  };
  const auto addType = [&](QStringView caption, TCmCmdType type) {
    // The command runs after addType has returned, so it holds its own type. It can refer to
    // files, which last until DoMenuEx ends.
    add(menu, caption, std::ranges::all_of(files, [type](const std::string& file) { return Allows(file, type); }),
        [&files, type] { return Carry(files, type); });
  };
  add(menu, u"開く(&O)", true, [&] { return std::ranges::all_of(files, OpenWithShell); });
  QMenu& targets = *menu.addMenu(u"送る(&N)"_s);
  const QDir sendTo(ToUnicode(GetSpecialFolderPath(9)));
  // A single "&" would mark a shortcut key, so "R&D.desktop" becomes "R&&D" and is shown as "R&D".
  for (const QFileInfo& target : sendTo.entryInfoList({u"*.desktop"_s}, QDir::Files).mid(0, mostTargets))
    add(targets, target.completeBaseName().replace(u'&', u"&&"_s), true, [&files, target] {
      // Gives "gio launch", the path of the desktop entry and then all the files as separate
      // arguments, so spaces in names need no quoting.
      std::vector<std::string> command{"gio", "launch", FromUnicode(target.filePath())};
      command.insert(command.end(), files.begin(), files.end());
      return StartProgram(command) != 0;
    });
  targets.setEnabled(!targets.isEmpty());
  menu.addSeparator();
  addType(u"切り取り(&T)", ctCut);
  addType(u"コピー(&C)", ctCopy);
  if (files.size() == 1 && QFileInfo(ToUnicode(files.front())).isDir()) addType(u"貼り付け(&P)", ctPaste);
  menu.addSeparator();
  addType(u"リンクの作成(&S)", ctLink);
  addType(u"削除(&D)", ctDelete);
  menu.addSeparator();
  addType(u"プロパティ(&R)", ctProperties);

  // A dismissed menu gives null, which is no key of the map, so it ends without the message below.
  const auto chosen = commands.find(menu.exec(window.mapToGlobal(position)));
  if (chosen == commands.end()) return false;
  if (chosen->second()) return true;
  ShowMessageBox(" InvokeCommand failed! ", " TContextMenuEx component version 2.05", MB_OK);
  return false;
}

bool TContextMenuEx::quickCommand(const std::string& fileName, TCmCmdType type) {
  return Carry({fileName}, type);
}

}  // namespace vexlor
