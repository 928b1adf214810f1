#include "foundation/backup.h"

#include <filesystem>

#include "foundation/file_helpers.h"
#include "foundation/messages.h"
#include "platform/abort.h"
#include "platform/errors.h"
#include "platform/paths.h"
#include "platform/safe_file.h"
#include "platform/text.h"

namespace vexlor {

namespace {

std::string DefaultName(const std::string& original) {
  const std::string extension = ExtractFileExt(original);
  return extension.empty() ? original + ".~"
                           : original.substr(0, original.size() - extension.size()) + ".~" + extension.substr(1);
}

// Plug-ins and scripts may have chosen a name; one that leads to the original itself is no backup.
std::string ChosenName(const std::string& original, const std::string& backup) {
  BackupNames& names = CurrentBackup();
  names.original = original;
  names.estimated = backup;
  if (names.OnFileBackup) names.OnFileBackup();
  if (names.estimated == backup) return backup;
  names.estimated = FromStoredPath(names.estimated);
  if (names.estimated.empty()) return backup;
  // Beside the file, wherever the program was started.
  if (!IsAbsolutePath(names.estimated)) names.estimated = ExtractFilePath(original) + names.estimated;
  std::error_code none;
  bool same = std::filesystem::equivalent(ToUtf8(original), ToUtf8(names.estimated), none);
  return same ? backup : names.estimated;
}

std::string Message(std::initializer_list<QStringView> parts) {
  QString text;
  for (QStringView part : parts) text += part;
  return FromUnicode(text);
}

}  // namespace

BackupNames& CurrentBackup() {
  static BackupNames names;
  return names;
}

bool MakeBackupFile(const std::string& original, const std::string& backup, SafeFile* replacement) {
  // The old backup is given up only when the new text is safe.
  if (replacement) replacement->Finish();
  if (FileExists(original)) {
    const std::string name = ChosenName(original, backup.empty() ? DefaultName(original) : backup);
    const QString shown = ToUnicode(name);
    bool keep = false;
    const auto inTheWay = [&] {
      ShowExceptionMessage(Message({u"バックアップファイル『", shown, u"』を消去できません！"}));
      return false;
    };
    try {
      RemoveLink(name);
    } catch (const EStreamError&) {
      return inTheWay();
    }
    if (FileExists(name) && (GetFileAttributes(name) & faReadOnly)) {
      int answer = ShowMessageDialog(
          Message({u"バックアップファイル『", shown,
                   u"』は、読取専用です。\n"
                   u"バックアップファイルの読取専用属性を解除して新しいバックアップを採る場合は、『はい』を\n"
                   u"バックアップファイルの読取専用属性を解除せず、上書きしない場合は、『いいえ』を\n"
                   u"ファイルの保存自体をとりやめるには、『キャンセル』を選択してください。"}),
          mtConfirmation, mbYes | mbNo | mbCancel);
      keep = answer == mrNo;
      if (!keep && answer != mrYes)
        throw EAbort(Message({u"ファイル ", ToUnicode(original), u" の保存を中止しました."}));
      if (!keep && !SetReadOnly(name, false)) {
        ShowMessageDialog(Message({u"バックアップファイル『", shown,
                                   u"』の読取専用属性の解除に失敗しました。\n"
                                   u"この為、ファイルの保存自体の操作が中断されました。"}),
                          mtError, mbOK);
        return false;
      }
    }
    if (!keep) {
      if (DirectoryExists(name)) return inTheWay();
      if (const std::string folder = ExtractFilePath(name); !folder.empty()) ForceDirectoriesEx(folder);
      // The user may not be allowed to write a backup that belongs to a colleague. Whether he may delete it depends on
      // the folder.
      std::error_code stays;
      if (FileExists(name) && IsWriteProtected(name)) std::filesystem::remove(ToUtf8(name), stays);
      try {
        SafeFile copy(name);
        copy.CopyFrom(original);
        copy.Commit();
      } catch (const EStreamError& error) {
        ShowExceptionMessage(Message({u"オリジナルファイル『", ToUnicode(original), u"』から\nバックアップファイル『",
                                      shown, u"』へのコピーができません！\n\n", ToUnicode(error.Message())}));
        return false;
      }
    }
  }
  if (replacement) replacement->Commit();
  return true;
}

}  // namespace vexlor
