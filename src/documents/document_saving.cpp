#include "documents/data_module.h"
#include "documents/document.h"
#include "documents/document_options.h"
#include "documents/document_window.h"
#include "documents/file_message.h"
#include "documents/file_text.h"
#include "documents/project_file.h"
#include "editor/editor.h"
#include "editor/screen_strings.h"
#include "editor/undo.h"
#include "foundation/backup.h"
#include "foundation/file_helpers.h"
#include "foundation/messages.h"
#include "foundation/text_converter.h"
#include "platform/abort.h"
#include "platform/paths.h"
#include "platform/safe_file.h"
#include "platform/text.h"

namespace vexlor {

namespace {

[[noreturn]] void GiveUpSaving(const std::string& name) {
  throw EAbort(FileMessage(u"ファイル ", name, u" の保存を中止しました."));
}

// Only bytes that no code could read are lost in UTF-8. True when the user wants them as they are.
bool KeepStrayBytes(const std::string& name, int line, TTextConverter& converter) {
  const QString question =
      u"ファイル『%1』には、元の文字コードで読めなかったバイトが含まれています。\n"
      u"最初のバイトは、%2 行目にあります。\n\n"
      u"そのまま保存しますか？\n"
      u"『いいえ』を選択すると、『?』に置き換えて保存されます。"_s;
  const int answer = ShowUnexpectedQuestion(FromUnicode(question.arg(ToUnicode(name), QString::number(line))),
                                            mbYes | mbNo | mbCancel, mrYes);
  if (answer != mrYes && answer != mrNo) GiveUpSaving(name);
  if (answer == mrYes) converter.StrayCode = converter.CharCode;
  return answer == mrYes;
}

// Characters that the file's code cannot hold are never given up unasked. True when the user takes UTF-8 instead.
bool ChangeToUtf8(const std::string& name, const RowStore& text, TTextConverter& converter) {
  constexpr std::size_t kShown = 10;
  const bool isUtf8 = converter.CharCode == JConvert::JCI_UTF8;
  const std::vector<LostCharacter> found = FindLostCharacters(converter, text, isUtf8 ? 1 : kShown + 1);
  const LostCharacter first = found.empty() ? LostCharacter() : found[0];
  if (isUtf8) return KeepStrayBytes(name, first.line, converter);
  const QString question =
      u"ファイル『%1』には、文字コード %2 で保存出来ない文字が含まれています。\n"
      u"最初の文字は、%3 行目の『%4』(U+%5) です。%7\n\n"
      u"UTF-8 で保存しますか？\n"
      u"『いいえ』を選択すると、%6置き換えて保存されます。"_s;
  const QString others =
      converter.IsJis() ? u"半角カタカナは全角カタカナに、その他の文字は『?』に"_s : u"保存出来ない文字は『?』に"_s;
  // So that they can all be replaced before the next try.
  QString more;
  for (std::size_t i = 1; i < std::min(found.size(), kShown); ++i)
    more += u"%1『%2』(%3 行目)"_s.arg(i == 1 ? u"\nほかに"_s : u"、"_s, ToUnicode(found[i].character),
                                       QString::number(found[i].line));
  if (!more.isEmpty()) more += found.size() > kShown ? u" などがあります。"_s : u" があります。"_s;
  // Many of them, such as the blanks of web pages, can't be seen.
  const QString character = ToUnicode(first.character);
  const QString number = QString::number(character.toUcs4().value(0), 16).toUpper().rightJustified(4, u'0');
  const int answer = ShowUnexpectedQuestion(
      FromUnicode(question.arg(ToUnicode(name), ToUnicode(CharCodeToText(false, converter.Codes())),
                               QString::number(first.line), character, number, others, more)),
      mbYes | mbNo | mbCancel, mrYes);
  if (answer == mrNo) return false;
  if (answer != mrYes) GiveUpSaving(name);
  converter.SetCodes(JConvert::JRPair(JConvert::JCI_UTF8, converter.LineBreak));
  converter.HasBOM = converter.BOMChecked = false;
  return true;
}

bool IsBinaryFile(const std::string& name) {
  TTextConverter converter;
  if (FileExists(name)) ReadText(name, {}, converter);
  return converter.WasBinary;
}

// The editor opens no binary file. One that is binary already has been opened all the same, or the user has agreed.
void AskBeforeBinary(const std::string& name, const RowStore& text, Asking asking) {
  const int line = FindBinaryLine(text);
  if (!line || IsBinaryFile(name)) return;
  const QString question =
      u"ファイル『%1』の %2 行目に、テキストファイルでは使えない制御文字が含まれています。\n"
      u"このまま保存するとバイナリファイルとみなされ、次回から開けなくなります。\n\n"
      u"保存しますか？"_s;
  if (asking == Asking::Nothing ||
      ShowUnexpectedQuestion(FromUnicode(question.arg(ToUnicode(name), QString::number(line))), mbYes | mbCancel,
                             mrCancel) != mrYes)
    GiveUpSaving(name);
}

}  // namespace

bool TMDIChild::Save() {
  const std::string name = group_->FileName();
  bool asNew = document_->IsUntitled();
  if (!asNew && FileExists(name) && (GetFileAttributes(name) & faReadOnly)) {
    const int answer = ShowMessageDialog(
        FileMessage(u"ファイル『", name, u"』は、読取専用です。\n読取専用属性を解除して保存しますか？\n"),
        mtConfirmation, mbYes | mbNo | mbCancel);
    if (answer != mrYes && answer != mrNo) return false;
    asNew = answer == mrNo || !SetReadOnly(name, false);
    if (!asNew) group_->Unlock();
    if (asNew && answer == mrYes)
      ShowMessageDialog(FileMessage(u"ファイル『", name,
                                    u"』の読取専用属性の解除に失敗しました。\n"
                                    u"次に表示されるダイアログの指示に従って別名で保存し直して下さい。"),
                        mtWarning, mbOK);
  }
  for (;; asNew = true) {
    try {
      if (asNew) return host_.files->SaveWindowAs(*this);
      if (SaveToFile(name)) return true;
      break;
    } catch (const EAbort&) {
      return false;
    } catch (const Exception& error) {
      if (ShowMessageDialog(error.Message() + FromUnicode(u"\n\n別の名前で保存しますか？"), mtError, mbYes | mbNo) !=
          mrYes)
        return false;
    }
  }
  ShowMessageBox(FileMessage(u"ファイル『", name,
                             u"』は、現在他のアプリケーションが使用中か作成出来ない状態のようです。\n"
                             u"ファイルの保存に失敗しました。"),
                 FromUnicode(u"ファイルの保存"), MB_ICONERROR, MB_TOPMOST | MB_SETFOREGROUND);
  return false;
}

bool TMDIChild::SaveToFile(const std::string& fileName, Asking asking) {
  if (!group_->SettleFloating(*this)) GiveUpSaving(fileName);
  host_.status.ShowStatus(FileMessage(u"ファイル ", fileName, u" を保存しています..."));
  host_.status.ShowActivity("SAVE");
  host_.events.Raise(PluginEvent::Saving, "EDITOR_SAVING", *document_);
  try {
    const auto rows = [this]() -> TEditorScreenStrings& { return group_->WholeTextEditor(*this).ScreenStrings(); };
    const RowStore text = rows().Snapshot();
    const std::string lineEnds = rows().LineEnds();
    const std::int64_t state = rows().UndoObj().State();
    AskBeforeBinary(fileName, text, asking);
    TTextConverter converter = document_->Converter();
    std::optional<SafeFile> file;
    std::string digest;
    bool lost;
    do {
      lost = false;
      file.emplace(fileName);
      digest = WriteText(*file, converter, text, group_->trimTrailingSpaces, lost, lineEnds);
      if (lost && asking == Asking::Nothing)
        throw EAbort(FileMessage(u"ファイル ", fileName, u" の自動保存を中止しました."));
    } while (lost && ChangeToUtf8(fileName, text, converter));
    // Plug-ins write copies, too, which leave the text itself unsaved.
    const bool own = SameFile(fileName, GetDocumentFileName(*document_));
    // Here, since another program may have written the file while a question stood.
    if (own && !document_->MayOverwrite(asking)) GiveUpSaving(fileName);
    // A backup that fails is told by the status line then.
    std::optional<UnattendedMessages> nobodyThere;
    if (asking == Asking::Nothing) nobodyThere.emplace();
    if (!AutoSaveOptions(host_.environmentConfig).OriginalBackup) {
      file->Commit();
    } else if (!MakeBackupFile(fileName, "", &*file)) {
      host_.status.ShowStatus(FileMessage(u"ファイル ", fileName, u" のバックアップに失敗しました."));
      return false;
    }
    if (own) {
      document_->Converter() = converter;
      document_->ShareConverterSettings();
      document_->SetStamps({.stored = file->WriteTime(), .size = GetFileSize64(fileName), .digest = digest});
      // A macro or the input method may have gone on behind a question. No undo leads back to what was written then.
      const bool changed = rows().UndoObj().State() != state;
      if (changed || group_->GetModified()) group_->SetModified(changed);
      host_.lastSaved = EditClock();
    }
  } catch (const EAbort& end) {
    host_.status.ShowStatus(end.Message());
    throw;
  } catch (const Exception& error) {
    host_.status.ShowStatus(FromUnicode(u"エラー: ") + error.Message());
    throw;
  }
  UpdateProjectCharCode(GetDocumentFileName(*document_));
  host_.status.ShowStatus(FileMessage(u"ファイル ", fileName, u" を保存しました."));
  UpdateStatusBar(true);
  host_.events.Raise(PluginEvent::Saved, "EDITOR_SAVED", *document_);
  return true;
}

void TMDIChild::UpdateProjectCharCode(const std::string& fileName) {
  if (!document_->RecognizeCharCode()) return;
  TORVConfigElement* file = host_.project.FindProjectFile(fileName);
  if (!file) return;
  const std::string recorded = ProjectFile::CharCode(*file);
  const std::string now = CharCodeToText(false, document_->Converter().Codes());
  if (!recorded.empty() && recorded != now) ProjectFile::CharCode.Write(*file, now);
}

}  // namespace vexlor
