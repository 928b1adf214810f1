/*
 * Carries out moves, copies, deletions and renames on whole lists of paths. The text version
 * divides its items and hands them to the list version, which works out each target and passes
 * source and target to one Operation. That one walks folders recursively and leaves by exception
 * at the first failure or refusal, which the list version turns into an error number. What was
 * done before the failure stays done.
 */
#include "foundation/file_operations.h"

#include <cerrno>
#include <filesystem>

#include "foundation/file_helpers.h"
#include "foundation/messages.h"
#include "foundation/text_helpers.h"
#include "platform/errors.h"
#include "platform/file_server.h"
#include "platform/paths.h"
#include "platform/safe_file.h"
#include "platform/shell.h"
#include "platform/text.h"

namespace vexlor {

namespace {

namespace fs = std::filesystem;

// The number thrown here becomes the return value of ShellFileOperationLists. Errors thrown by
// std::filesystem itself take the same way, as filesystem_error is a system_error.
[[noreturn]] void Fail(int error) {
  throw std::system_error(error, std::generic_category());
}

// `first` is the flag for the button that Enter presses; 0 leaves it on Yes. Any answer but Yes
// counts as a refusal.
bool Ask(const std::string& path, QStringView question, unsigned first) {
  const std::string text = FromUnicode(u"『") + ExtractFileName(ExcludeTrailingSlash(path)) + FromUnicode(question);
  return ShowMessageBox(text, FromUnicode(u"確認"), MB_YESNO | MB_ICONQUESTION | first, MB_TOPMOST) == IDYES;
}

// Also when they are the same.
bool IsInside(const fs::path& path, const fs::path& folder) {
  // Links and dots are resolved first, also for a path whose last parts don't exist yet. The
  // comparison goes by whole components, so "/a/bc" isn't inside "/a/b".
  const fs::path inner = fs::weakly_canonical(path), outer = fs::weakly_canonical(folder);
  return std::mismatch(outer.begin(), outer.end(), inner.begin(), inner.end()).first == outer.end();
}

// When the plain copy or setting its time fails, the contents are written again through SafeFile.
// If that fails too, the first error is reported.
void CopyFile(const fs::path& from, const fs::path& to) {
  std::error_code error;
  if (fs::copy_file(from, to, error)) fs::last_write_time(to, fs::last_write_time(from), error);
  if (!error) return;
  // Shares that a file manager has opened refuse to set a file's mode or its time.
  try {
    SafeFile copy(FromUtf8(to.native()));
    copy.CopyFrom(FromUtf8(from.native()));
    copy.Commit();
  } catch (const EStreamError&) {
    Fail(error.value());
  }
}

// A name beside the taken one: "name - コピー.txt", "name - コピー (2).txt" and so on.
std::string FreeName(const std::string& path) {
  for (int number = 1;; ++number) {
    const QString addition = number == 1 ? u" - コピー"_s : u" - コピー (%1)"_s.arg(number);
    std::string name = ChangeFileExt(path, "") + FromUnicode(addition) + ExtractFileExt(path);
    // A negative result means that nothing has this name.
    if (GetFileAttributes(name) < 0) return name;
  }
}

// Holds the kind and the flags through the recursion. Within Transfer, each kind other than
// FO_COPY is a move.
class Operation {
 public:
  Operation(int kind, int flags) : kind_(kind), flags_(flags) {}

  void Delete(const std::string& path) {
    // A deletion that can be undone has Yes preselected, a final one No.
    const unsigned first = flags_ & FOF_ALLOWUNDO ? 0 : MB_DEFBUTTON2;
    if (!(flags_ & FOF_NOCONFIRMATION) && !Ask(path, u"』を削除しますか？", first)) Fail(ECANCELED);
    if (!FileAnswers(path)) Fail(ETIMEDOUT);
    const fs::path native = ToUtf8(path);
    // symlink_status looks at the link itself, so a link that leads nowhere can still be deleted.
    if (!fs::exists(fs::symlink_status(native))) Fail(ENOENT);
    // Never test it: a fault would delete the system.
    if (native == "/") Fail(EBUSY);
    if (flags_ & FOF_ALLOWUNDO) {
      if (!MoveToTrash(path)) Fail(EIO);
    } else {
      fs::remove_all(native);  // takes a link away, never what it leads to
    }
  }

  // Handles one file, link or folder and calls itself for a folder's entries. An existing target
  // folder is merged with the source, and only files in the way are asked about.
  void Transfer(const std::string& source, std::string target) {
    if (!FileAnswers(source) || !FileAnswers(target)) Fail(ETIMEDOUT);
    const fs::path from = ToUtf8(source);
    if (!fs::exists(fs::symlink_status(from))) Fail(ENOENT);
    // The source is only the one named at the top or an entry below it, so the new name found for
    // a folder carries on to all that is in it.
    if (GetFileAttributes(target) >= 0 && flags_ & FOF_RENAMEONCOLLISION) {
      if (kind_ != FO_COPY && target == source) return;  // it is there already
      target = FreeName(target);
    }
    // What is copied onto or into itself would be lost.
    const fs::path to = ToUtf8(target);
    std::error_code none;
    // For a link, equivalent follows both sides: putting it onto the file it leads to is refused,
    // while a link to a folder may go into that folder. For the rest, "/a/b" to "/a/b/c" is
    // refused, as the copy would keep finding itself.
    if (fs::is_symlink(from) ? fs::equivalent(from, to, none) : IsInside(to, from)) Fail(EINVAL);
    // With the target's place free, one rename moves even a whole folder. Only when the target is
    // on another file system does the work go on below, by copying and removing.
    if (kind_ != FO_COPY && !fs::exists(fs::symlink_status(to))) {
      std::error_code error;
      fs::rename(from, to, error);
      if (!error) return;
      if (error != std::errc::cross_device_link) Fail(error.value());
    }
    if (fs::is_directory(from) && !fs::is_symlink(from)) {
      if (fs::exists(to) && !fs::is_directory(to)) Fail(ENOTDIR);
      // The second argument gives the new folder the attributes of the source. A folder that
      // exists already is no error here.
      fs::create_directory(to, from);
      for (const fs::directory_entry& entry : fs::directory_iterator(from)) {
        // is_directory follows links, so links to folders are left out as well.
        if (flags_ & FOF_FILESONLY && entry.is_directory()) continue;
        const std::string name = "/" + FromUtf8(entry.path().filename().native());
        Transfer(source + name, target + name);
      }
      // This remove takes only an empty folder, so an entry still in it ends the move with an
      // error instead of being lost.
      if (kind_ != FO_COPY) fs::remove(from);
    } else {
      TransferFile(from, to, target);
    }
  }

 private:
  // The copy is complete before it takes the place of another file.
  void TransferFile(const fs::path& from, const fs::path& to, const std::string& target) {
    // A link that leads nowhere also counts as taken. Saying no to one file ends the whole
    // operation, not just this file.
    if (fs::exists(fs::symlink_status(to))) {
      if (fs::is_directory(to)) Fail(EISDIR);
      if (!(flags_ & FOF_NOCONFIRMATION) && !Ask(target, u"』は、既に存在します。\n上書きしますか？", MB_DEFBUTTON2))
        Fail(ECANCELED);
    }
    // Within one file system the rename replaces the old file in a single step, so no copy is
    // needed.
    if (kind_ != FO_COPY) {
      std::error_code error;
      fs::rename(from, to, error);
      if (!error) return;
      if (error != std::errc::cross_device_link) Fail(error.value());
    }
    // The temporary file lies beside the target, hence on the same file system, where the closing
    // rename can replace the target at once. The GUID keeps its name from meeting another file's.
    const fs::path temporary = to.native() + "." + NewGuidText();
    try {
      if (fs::is_symlink(from)) {
        fs::copy_symlink(from, temporary);
      } else {
        if (!fs::is_regular_file(from)) Fail(EINVAL);  // reading a pipe or a device may never end
        CopyFile(from, temporary);
      }
      fs::rename(temporary, to);
    } catch (...) {
      std::error_code ignored;
      fs::remove(temporary, ignored);
      throw;
    }
    // The source goes last: if anything before this fails, it is still complete.
    if (kind_ != FO_COPY) fs::remove(from);
  }

  const int kind_, flags_;
};

}  // namespace

int ShellFileOperationLists(const std::vector<std::string>& destinations, const std::vector<std::string>& sources,
                            int operation, int flags) {
  if (sources.empty() || std::ranges::count(sources, "") > 0) return -1;  // that would name the current folder
  // With several destinations, source i goes to destination i, so the counts must agree.
  const bool pairwise = destinations.size() > 1;
  if (operation != FO_DELETE && (destinations.empty() || (pairwise && destinations.size() != sources.size())))
    return EINVAL;
  Operation work(operation, flags);
  try {
    // Several sources go into one folder, which is made when it is missing.
    if (operation != FO_DELETE && !pairwise && sources.size() > 1 && !ForceDirectoriesEx(destinations[0]))
      return ENOTDIR;
    for (size_t i = 0; i < sources.size(); ++i) {
      const std::string source = ExcludeTrailingSlash(ExpandFileName(sources[i]));
      if (operation == FO_DELETE) {
        work.Delete(source);
        continue;
      }
      std::string target = ExcludeTrailingSlash(ExpandFileName(destinations[pairwise ? i : 0]));
      // Copying "/a/x.txt" to an existing folder "/b" gives "/b/x.txt"; if "/b" doesn't exist, the
      // file itself becomes "/b". A rename, like a pairwise target, is taken literally.
      if (!pairwise && operation != FO_RENAME && DirectoryExists(target))
        target = IncludeTrailingSlash(target) + ExtractFileName(source);
      work.Transfer(source, target);
    }
    return 0;
  } catch (const std::system_error& error) {
    // A refusal gets its own number, so that callers can tell it from a real error.
    return error.code().value() == ECANCELED ? 0x4C7 : error.code().value();
  }
}

int ShellFileOperation(std::string_view destinations, const std::vector<std::string>& sources, int operation,
                       int flags) {
  const auto split = [](std::string_view text) {
    if (GetFileAttributes(text) >= 0) return std::vector<std::string>{std::string(text)};
    std::vector<std::string> items = SplitText(text, ',');
    std::erase(items, "");  // which would name the current folder
    return items;
  };
  // All sources are divided before they are counted: "a,b" and "c" make three files, which can go
  // pairwise to "x,y,z".
  std::vector<std::string> files;
  for (const std::string& source : sources)
    for (std::string& file : split(source)) files.push_back(std::move(file));
  return ShellFileOperationLists(split(destinations), files, operation, flags);
}

}  // namespace vexlor
