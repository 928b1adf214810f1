#include "platform/file_types.h"

#include "platform/desktop_entry.h"
#include "platform/errors.h"
#include "platform/paths.h"
#include "platform/safe_file.h"
#include "platform/text.h"

namespace vexlor {

namespace {

QString DataFolder() {
  return QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation);
}

// Types that the desktop doesn't know get a name of their own, always the same.
QString OwnTypeOf(const QString& extension) {
  return u"application/x-"_qs + extension.mid(1).toLower();
}

QString TypeOf(const QString& extension) {
  const QMimeType type = QMimeDatabase().mimeTypeForFile(u"a"_qs + extension, QMimeDatabase::MatchExtension);
  return type.isDefault() ? OwnTypeOf(extension) : type.name();
}

// Tells the desktop of a type that it doesn't know yet.
bool DescribeType(const QString& extension, const QString& description) {
  const QString folder = DataFolder() + u"/mime"_qs;
  QDir().mkpath(folder + u"/packages"_qs);
  const QString text =
      u"<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n"
      u"<mime-info xmlns=\"http://www.freedesktop.org/standards/shared-mime-info\">\n"
      u"  <mime-type type=\"%1\">\n    <comment>%2</comment>\n    <glob pattern=\"*%3\"/>\n  </mime-type>\n"
      u"</mime-info>\n"_qs.arg(OwnTypeOf(extension).toHtmlEscaped(), description.toHtmlEscaped(),
                               extension.toHtmlEscaped());
  QSaveFile file(folder + u"/packages/vexlor"_qs + extension + u".xml"_qs);
  return file.open(QIODevice::WriteOnly) && file.write(text.toUtf8()) >= 0 && file.commit() &&
         QProcess::execute(u"update-mime-database"_qs, {folder}) == 0;
}

// The user's list of programs for each type: "type=first.desktop;second.desktop;" in one section, among lines that
// stay as they are.
class DefaultPrograms {
 public:
  DefaultPrograms() {
    QFile file(FileName());
    if (file.open(QIODevice::ReadOnly))
      lines_ = QString::fromUtf8(file.readAll()).split(u'\n');
    else
      readable_ = !file.exists();
    while (!lines_.isEmpty() && lines_.last().isEmpty()) lines_.removeLast();
  }

  QStringList Get(const QString& type) const {
    const int line = LineOf(type);
    return line < 0 ? QStringList() : lines_[line].section(u'=', 1).trimmed().split(u';', Qt::SkipEmptyParts);
  }

  bool Set(const QString& type, const QStringList& programs) {
    if (!readable_) return false;  // what can't be read must not be replaced
    const int line = LineOf(type);
    const QString text = type + u'=' + programs.join(u';') + u';';
    if (line >= 0 && programs.isEmpty())
      lines_.removeAt(line);
    else if (line >= 0)
      lines_[line] = text;
    else if (!programs.isEmpty()) {
      if (!lines_.contains(section)) lines_ << section;
      lines_.insert(lines_.indexOf(section) + 1, text);
    }
    QDir().mkpath(QFileInfo(FileName()).path());
    try {
      WriteFileSafely(FromUnicode(FileName()), (lines_.join(u'\n') + u'\n').toStdString());
      return true;
    } catch (const EStreamError&) {
      return false;
    }
  }

 private:
  static QString FileName() {
    return QStandardPaths::writableLocation(QStandardPaths::GenericConfigLocation) + u"/mimeapps.list"_qs;
  }

  int LineOf(const QString& type) const {
    bool inside = false;
    for (int i = 0; i < lines_.size(); ++i) {
      if (lines_[i].startsWith(u'['))
        inside = lines_[i].trimmed() == section;
      else if (inside && lines_[i].section(u'=', 0, 0).trimmed() == type)
        return i;
    }
    return -1;
  }

  const QString section = u"[Default Applications]"_qs;
  QStringList lines_;
  bool readable_ = true;
};

QString EntryName(std::string_view progId) {
  return ToUnicode(progId) + u".desktop"_qs;
}

}  // namespace

bool RegisterFileType(std::string_view extension, std::string_view program, std::string_view arguments,
                      std::string_view iconFile, std::string_view description, std::string_view progId) {
  const QString folder = DataFolder() + u"/applications/"_qs;
  QDir().mkpath(folder);
  if (!DesktopEntry{description, program, arguments, {}, iconFile}.Save(FromUnicode(folder + EntryName(progId))))
    return false;
  if (extension.empty()) return true;

  const QString suffix = ToUnicode(extension), type = TypeOf(suffix);
  if (type == OwnTypeOf(suffix) && !DescribeType(suffix, ToUnicode(description))) return false;
  DefaultPrograms defaults;
  QStringList programs = defaults.Get(type);
  programs.removeAll(EntryName(progId));
  programs.prepend(EntryName(progId));
  return defaults.Set(type, programs);
}

bool IsFileTypeRegistered(std::string_view extension, std::string_view progId) {
  return DefaultPrograms().Get(TypeOf(ToUnicode(extension))).value(0) == EntryName(progId);
}

bool UnregisterFileType(std::string_view extension, std::string_view progId) {
  const QString type = TypeOf(ToUnicode(extension));
  DefaultPrograms defaults;
  QStringList programs = defaults.Get(type);
  if (programs.isEmpty() || (!progId.empty() && programs[0] != EntryName(progId))) return false;
  if (progId.empty())
    programs.clear();
  else
    programs.removeAll(EntryName(progId));
  return defaults.Set(type, programs);
}

}  // namespace vexlor
