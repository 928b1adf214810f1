/*
 * Makes a program the desktop's choice for file extensions, and takes that back. Registering
 * writes a desktop entry, describes types that the desktop doesn't know, and puts the entry first
 * in the user's list of programs. ProgramsOfTypes holds that list in memory: it is read when
 * constructed, changed there, and reaches the disk only by Save. Extensions are given with their
 * dot, and the entry's name, made from progId, ties the entry file to its places in the list.
 */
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
  // Drops the dot: ".Abc" gives "application/x-abc".
  return u"application/x-"_s + extension.mid(1).toLower();
}

QString TypeOf(const QString& extension) {
  // Goes by the name alone, so no such file has to exist. The default type means that nothing
  // matched.
  const QMimeType type = QMimeDatabase().mimeTypeForFile(u"a"_s + extension, QMimeDatabase::MatchExtension);
  return type.isDefault() ? OwnTypeOf(extension) : type.name();
}

QString TypesFolder() {
  return DataFolder() + u"/mime"_s;
}
QString DescriptionOf(const QString& extension) {
  // The extension brings its dot, so ".abc" gives "vexlor.abc.xml". ForgetFileTypes finds these
  // files by that pattern.
  return TypesFolder() + u"/packages/vexlor"_s + extension + u".xml"_s;
}
bool UpdateTypes() {
  // The desktop learns of added or removed descriptions only by this. It waits for the tool to
  // end; a tool that can't be started counts as failure.
  return QProcess::execute(u"update-mime-database"_s, {TypesFolder()}) == 0;
}

// Tells the desktop of a type that it doesn't know yet: a kind of text, so that other editors stay on offer.
bool DescribeType(const QString& extension, const QString& description) {
  QDir().mkpath(TypesFolder() + u"/packages"_s);
  // One arg() call fills all three places, so a "%3" inside the description stays text. Escaping
  // keeps characters such as "&" from breaking the XML.
  const QString text =
      u"<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n"
      u"<mime-info xmlns=\"http://www.freedesktop.org/standards/shared-mime-info\">\n"
      u"  <mime-type type=\"%1\">\n    <comment>%2</comment>\n    <sub-class-of type=\"text/plain\"/>\n"
      u"    <glob pattern=\"*%3\"/>\n  </mime-type>\n"
      u"</mime-info>\n"_s.arg(OwnTypeOf(extension).toHtmlEscaped(), description.toHtmlEscaped(),
                              extension.toHtmlEscaped());
  // The old description stays in place until commit succeeds.
  QSaveFile file(DescriptionOf(extension));
  return file.open(QIODevice::WriteOnly) && file.write(text.toUtf8()) >= 0 && file.commit();
}

const QString firstChoices = u"[Default Applications]"_s;
const QString offered = u"[Added Associations]"_s;

// The user's list of programs for each type: "type=first.desktop;second.desktop;" in two sections, among lines that
// stay as they are. A desktop takes a first choice only when it is among those that are offered.
class ProgramsOfTypes {
 public:
  // A missing list counts as empty and may be created by Save. One that exists but can't be opened
  // makes Save refuse. Empty lines at the end go, as Save adds the last line break itself and they
  // would pile up otherwise.
  ProgramsOfTypes() {
    QFile file(FileName());
    if (file.open(QIODevice::ReadOnly))
      lines_ = QString::fromUtf8(file.readAll()).split(u'\n');
    else
      readable_ = !file.exists();
    while (!lines_.isEmpty() && lines_.last().isEmpty()) lines_.removeLast();
  }

  QStringList Get(const QString& section, const QString& type) const {
    const int line = LineOf(section, type);
    return line < 0 ? QStringList() : ProgramsIn(line);
  }

  // Replaces the type's whole line. An empty list of programs removes the line, and its section's
  // header stays. A new line goes directly below the header, which is appended first if need be.
  void Set(const QString& section, const QString& type, const QStringList& programs) {
    const int line = LineOf(section, type);
    const QString text = type + u'=' + programs.join(u';') + u';';
    if (line >= 0 && programs.isEmpty())
      lines_.removeAt(line);
    else if (line >= 0)
      lines_[line] = text;
    else if (!programs.isEmpty()) {
      if (!lines_.contains(section)) lines_ << section;
      lines_.insert(lines_.indexOf(section) + 1, text);
    }
  }

  void Remove(const QString& section, const QString& type, const QString& program) {
    QStringList programs = Get(section, type);
    // Lines without the program are not written anew, so they keep their spelling.
    if (programs.removeAll(program) > 0) Set(section, type, programs);
  }

  // The types in whose line the program stands at any place, not just the first.
  QStringList TypesOf(const QString& section, const QString& program) const {
    QStringList types;
    bool inside = false;
    for (int i = 0; i < lines_.size(); ++i) {
      if (lines_[i].startsWith(u'['))
        inside = lines_[i].trimmed() == section;
      else if (inside && ProgramsIn(i).contains(program))
        types << lines_[i].section(u'=', 0, 0).trimmed();
    }
    return types;
  }

  bool Save() const {
    if (!readable_) return false;  // what can't be read must not be replaced
    // The folder may not exist yet for a new user.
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
    return QStandardPaths::writableLocation(QStandardPaths::GenericConfigLocation) + u"/mimeapps.list"_s;
  }

  QStringList ProgramsIn(int line) const {
    // "text/plain=a.desktop;b.desktop;" gives two names; the empty part after the last semicolon
    // is skipped.
    return lines_[line].section(u'=', 1).trimmed().split(u';', Qt::SkipEmptyParts);
  }

  // The first line for the type within the section, or -1. The same type in other sections doesn't
  // count.
  int LineOf(const QString& section, const QString& type) const {
    bool inside = false;
    for (int i = 0; i < lines_.size(); ++i) {
      if (lines_[i].startsWith(u'['))
        inside = lines_[i].trimmed() == section;
      else if (inside && lines_[i].section(u'=', 0, 0).trimmed() == type)
        return i;
    }
    return -1;
  }

  QStringList lines_;
  bool readable_ = true;
};

QString EntryName(std::string_view progId) {
  return ToUnicode(progId) + u".desktop"_s;
}
QString EntriesFolder() {
  return DataFolder() + u"/applications/"_s;
}

}  // namespace

std::string FileTypeOf(std::string_view extension) {
  return FromUnicode(TypeOf(ToUnicode(extension)));
}

// The entry is written first, since the list refers to it by name. The list is saved last and
// once, so a failure before that leaves it as it was, though the entry and some descriptions may
// already be there.
bool RegisterFileTypes(const Extensions& extensions, std::string_view program, std::string_view arguments,
                       std::string_view iconFile, std::string_view description, std::string_view progId) {
  QDir().mkpath(EntriesFolder());
  const QString entry = EntryName(progId);
  if (!DesktopEntry{description, program, arguments, {}, iconFile, false}.Save(FromUnicode(EntriesFolder() + entry)))
    return false;
  ProgramsOfTypes programs;
  bool described = false;
  for (const std::string& each : extensions) {
    const QString extension = ToUnicode(each), type = TypeOf(extension);
    // Also true for a type described by an earlier call, as it has the same name in the database;
    // its description is then written again.
    if (type == OwnTypeOf(extension)) {
      if (!DescribeType(extension, ToUnicode(description))) return false;
      described = true;
    }
    for (const QString& section : {firstChoices, offered}) {
      QStringList ofType = programs.Get(section, type);
      // Taken out before it is put in front, so registering twice doesn't double it:
      // "b.desktop;own.desktop" becomes "own.desktop;b.desktop".
      ofType.removeAll(entry);
      programs.Set(section, type, QStringList(entry) + ofType);
    }
  }
  // The database is rebuilt once for all extensions, and only when a description was written. If
  // that fails, the list is not saved.
  return (!described || UpdateTypes()) && (extensions.empty() || programs.Save());
}

// Counts an extension only if the program stands first among the first choices; being offered is
// not enough. A type without a line gives an empty string, which equals no entry name.
Extensions RegisteredFileTypes(const Extensions& extensions, std::string_view progId) {
  const ProgramsOfTypes programs;
  Extensions registered;
  for (const std::string& extension : extensions)
    if (programs.Get(firstChoices, TypeOf(ToUnicode(extension))).value(0) == EntryName(progId))
      registered.push_back(extension);
  return registered;
}

// Takes the program out of both sections for these extensions and leaves other programs in place.
// The entry file stays; ForgetFileTypes removes it.
bool UnregisterFileTypes(const Extensions& extensions, std::string_view progId) {
  ProgramsOfTypes programs;
  bool forgotten = false;
  for (const std::string& each : extensions) {
    const QString extension = ToUnicode(each), type = TypeOf(extension);
    for (const QString& section : {firstChoices, offered}) programs.Remove(section, type, EntryName(progId));
    // Remove returns true only if there was a description, so the database is not rebuilt for
    // nothing.
    forgotten |= QFile::remove(DescriptionOf(extension));
  }
  if (forgotten) UpdateTypes();
  return extensions.empty() || programs.Save();
}

// Needs no extensions: it searches the list for each program's entry. The result tells only
// whether the list could be saved; entry files and descriptions that can't be removed don't change
// it.
bool ForgetFileTypes(const std::vector<std::string>& progIds) {
  ProgramsOfTypes programs;
  bool changed = false;
  for (const std::string& progId : progIds) {
    for (const QString& section : {firstChoices, offered})
      for (const QString& type : programs.TypesOf(section, EntryName(progId))) {
        // TypesOf has returned a list of its own, so lines may be removed while the loop runs.
        programs.Remove(section, type, EntryName(progId));
        changed = true;
      }
    QFile::remove(EntriesFolder() + EntryName(progId));
  }
  // Takes the descriptions of all extensions, whichever programs were named.
  const QDir descriptions(TypesFolder() + u"/packages"_s, u"vexlor.*.xml"_s);
  for (const QFileInfo& description : descriptions.entryInfoList(QDir::Files)) QFile::remove(description.filePath());
  if (descriptions.exists()) UpdateTypes();
  return !changed || programs.Save();
}

}  // namespace vexlor
