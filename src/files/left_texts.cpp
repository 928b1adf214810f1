/*
 * Keeps unsaved texts in locked files in the user's state folder and finds those that other
 * processes have left. WriteLeftText and ReadLeftText must agree on the order: name, time, scratch
 * flag, text, converter fields, line ends. The lock hangs on the open file, so a LeftFile has to
 * stay alive as long as its text is claimed.
 */
#include "files/left_texts.h"

#include <sys/file.h>
#include <unistd.h>

#include <QDataStream>
#include <QDir>

#include "platform/paths.h"
#include "platform/text.h"

namespace vexlor {

namespace {

QString Folder() {
  return QFile::decodeName(ToUtf8(UserStatePath()).c_str());
}

QByteArray Stored(const std::string& text) {
  return QByteArray::fromStdString(ToStored(text));
}

bool Lock(const QFile& file) {
  return flock(file.handle(), LOCK_EX | LOCK_NB) == 0;
}

}  // namespace

LeftFile WriteLeftText(const LeftText& left) {
  auto file = std::make_unique<QFile>();
  // NewOnly fails on a name that exists, and just then the next number is tried: 0000, 0001 and so
  // on. Failure without such a file gives up.
  for (int number = 0; !file->isOpen(); ++number) {
    file->setFileName(Folder() + u"unsaved.%1.%2"_s.arg(getpid()).arg(number, 4, 10, QChar(u'0')));
    if (!file->open(QIODevice::ReadWrite | QIODevice::NewOnly, QFile::ReadOwner | QFile::WriteOwner) && !file->exists())
      return nullptr;
  }
  const bool locked = Lock(*file);
  QDataStream out(file.get());
  out << Stored(left.name) << qint64{left.written} << left.scratch << Stored(left.text);
  TTextConverter converter = left.converter.value_or(TTextConverter());
  std::apply([&](const auto&... fields) { (out << ... << fields); }, converter.OfFile());
  out << QByteArray::fromStdString(left.lineEnds);
  // flush hands Qt's buffer to the system and fsync brings it to the disk; an incomplete or
  // unlocked file is removed.
  if (locked && out.status() == QDataStream::Ok && file->flush() && fsync(file->handle()) == 0) return file;
  file->remove();
  return nullptr;
}

std::optional<LeftText> ReadLeftText(QFile& file) {
  QDataStream in(&file);
  QByteArray name, text;
  qint64 written;
  bool scratch;
  in >> name >> written >> scratch >> text;
  if (in.status() != QDataStream::Ok) return {};
  LeftText left{FromStored(name.toStdString()), written, scratch, FromStored(text.toStdString())};
  QByteArray lineEnds;
  std::apply([&](auto&... fields) { (in >> ... >> fields); }, left.converter.emplace().OfFile());
  in >> lineEnds;
  left.lineEnds = lineEnds.toStdString();
  if (in.status() != QDataStream::Ok) left.converter.reset();
  return left;
}

std::vector<LeftFile> TakeLeftFiles() {
  std::vector<LeftFile> files;
  for (const QString& name : QDir(Folder()).entryList({u"unsaved.*"_s}, QDir::Files, QDir::Name)) {
    auto file = std::make_unique<QFile>(Folder() + name);
    // A file that another process has locked is skipped.
    if (file->open(QIODevice::ReadWrite) && Lock(*file)) files.push_back(std::move(file));
  }
  return files;
}

}  // namespace vexlor
