#include <climits>

#include "documents/data_module.h"
#include "documents/document.h"
#include "documents/document_window.h"
#include "documents/file_message.h"
#include "documents/file_text.h"
#include "documents/project_file.h"
#include "documents/read_ahead.h"
#include "editor/editor.h"
#include "editor/editor_lines.h"
#include "editor/screen_strings.h"
#include "foundation/messages.h"
#include "foundation/settings_store.h"
#include "foundation/text_converter.h"
#include "platform/abort.h"
#include "platform/file_server.h"
#include "platform/paths.h"
#include "platform/read_file.h"
#include "platform/safe_file.h"

namespace vexlor {

namespace {

[[noreturn]] void ThrowBinary(const std::string& name, int controlCode, std::u16string_view advice = {}) {
  std::string message = FileMessage(u"バイナリファイル 『", name, u"』 は、開けません。");
  if (controlCode != 255)
    message += QString::asprintf("\n - Binary control code: %d [%02Xh]", controlCode, controlCode).toStdString();
  throw EFOpenError(message + FromUnicode(advice));
}

// When the loading is over: whoever opens several files doesn't wait here.
void TellInterruptedSaving(const std::string& name) {
  std::string texts;
  for (const std::string& text : TextsOfKilledWriter(name)) texts += "\n" + text;
  if (texts.empty()) return;
  QTimer::singleShot(0, qApp, [name, texts] {
    ShowMessageDialog(FileMessage(u"ファイル『", name,
                                  u"』は、前回の保存が途中で中断されたため、壊れている可能性があります。\n"
                                  u"保存前（.old）と保存後（.new）の内容は、次のファイルに残っています。\n"
                                  u"確認後、不要になったら削除してください。\n") +
                          texts,
                      mtWarning, mbOK);
  });
}

}  // namespace

RowStore TMDIChildWrapper::ReadRows(const std::string& name, TTextConverter& converter) {
  // The editor counts a text's bytes in an int.
  const auto checkSize = [&name](std::int64_t size) {
    if (size >= INT_MAX) throw EFOpenError(FileMessage(u"ファイル 『", name, u"』 は、大きすぎるため開けません。"));
  };
  checkSize(GetFileSize64(name));
  TFileReadAheadCache* cache = host_.dataModule ? host_.dataModule->ReadAheadCache() : nullptr;
  std::unique_ptr<ReadAheadFile> ahead = cache ? cache->FindStream(name) : nullptr;
  const std::string& forcedCode = host_.forcedLoadCharCode;
  RowStore text;
  if (ahead && ahead->converted && recognizeCharCode_ &&
      (forcedCode.empty() || JConvert::CodeOf(TextToCharCode(forcedCode)) == ahead->converter.CharCode)) {
    converter = ahead->converter;
    if (!converter.WasBinary) {
      text = RowStore::FromText(std::move(ahead->text));
      text.SetFileLineEnds(std::move(ahead->lineEnds));
    }
  } else if (recognizeCharCode_) {
    text = ReadText(name, forcedCode, converter);
  } else {
    const std::string bytes = ReadWholeFile(name);
    std::uint8_t controlCode = 255;
    if (JConvert::IsBinary(bytes, &controlCode))
      ThrowBinary(name, controlCode,
                  JConvert::DetectTextCodes(bytes)
                      ? u"\n - プロジェクトオプションの「文字コードを自動認識する」をオンにすると、開けます。"
                      : u"");
    converter.SetCodes(JConvert::innerCodes);
    converter.StrayCode = converter.CharCode;
    converter.HasBOM = converter.BOMChecked = false;
    std::string lineEnds;
    text = RowStore::FromText(converter.ToInternal(bytes, &lineEnds));
    if (!lineEnds.empty()) converter.LineBreak = lineEnds.back();
    text.SetFileLineEnds(std::move(lineEnds));
  }
  if (recognizeCharCode_ && converter.WasBinary) ThrowBinary(name, converter.LastControlCode);
  checkSize(text.Bytes());
  return text;
}

void TMDIChildWrapper::Load(const std::string& fileName) {
  if (host_.dataModule) host_.dataModule->StopWatching(*this);
  const auto watch = qScopeGuard([this] {
    Guard([this] {
      if (host_.dataModule) host_.dataModule->StartWatching(*this);
    });
  });
  const std::string name = FullFileName(fileName);
  const std::string nameBefore = GetDocumentFileName(*this);
  const bool untitledBefore = untitled_;
  untitled_ = false;
  LoadProjectCharCodeOptions();
  host_.status.ShowStatus(FileMessage(u"ファイル ", name, u" を開いています..."));
  host_.status.ShowActivity("LOAD");
  SetDocumentFileName(*this, name);
  // Whoever handles the event may open another file, and this one's code is still to come.
  const std::string outerCode = std::exchange(host_.forcedLoadCharCode, {});
  const auto restoreCode = qScopeGuard([&] { host_.forcedLoadCharCode = outerCode; });
  try {
    host_.events.Raise(PluginEvent::Loading, "EDITOR_LOADING", *this);
    if (const TORVConfigElement* file = host_.project.FindProjectFile(name))
      if (const std::string code = ProjectFile::CharCode(*file); !code.empty()) host_.forcedLoadCharCode = code;
    LoadInto(name);
    host_.status.ShowStatus(FileMessage(u"ファイル ", name, u" を開きました."));
    host_.events.Raise(PluginEvent::Loaded, "EDITOR_LOADED", *this);
    TellInterruptedSaving(name);
  } catch (const Exception& error) {
    SetDocumentFileName(*this, nameBefore);
    untitled_ = untitledBefore;
    host_.status.ShowStatus(FromUnicode(u"エラー: ") + error.Message());
    throw;
  }
}

void TMDIChildWrapper::KeepBookmarks(const std::array<int, 10>& rows, const RowStore& before) {
  if (std::ranges::max(rows) < 0) return;
  const RowStore now = lines_.Snapshot();
  const auto [start, end] = before.CommonLines(now);
  const auto changed = [start = start, end = end](const RowStore& text) {
    const int first = text.RowOfLine(start);
    return TRowAttributeStringList(text).GetText(first, text.RowOfLine(text.LineCount() - end) - first);
  };
  const LineMap lines = LineMap::Match(start, changed(before), changed(now));
  for (int i = 0; i < 10; ++i)
    if (rows[i] >= 0 && rows[i] < before.Count())
      PutRowMark(now.RowOfLine(std::min(lines.At(before.LinesBefore(rows[i])), now.LineCount() - 1)), i);
}

// Text and code of the document change together, and only when the whole file has been read.
void TMDIChildWrapper::LoadInto(const std::string& name) {
  // A script may ask for it while a floating selection changes; the change would go on in the other text.
  if (window_ && window_->Group().Floating() && window_->ActiveEditor()->ScreenStrings().IsChanging())
    throw EAbort(FileMessage(u"ファイル ", name, u" の読み込みを中止しました."));
  RequireAnswer(name);  // the text would look empty
  const bool exists = FileExists(name);
  RowStore text;
  // What is written while the file is being read counts as a change.
  FileTime time = 0;
  if (exists) {
    GetFileTimes(name, nullptr, nullptr, &time);
    TTextConverter converter = *converter_;
    text = ReadRows(name, converter);
    anchors_->StopRecognize(false);
    *converter_ = converter;
  }
  const bool readOnly = exists && IsWriteProtected(name);
  if (!window_) {
    if (!exists) return;
    const RowStore before = lines_.Snapshot();
    lines_.SetText(std::move(text));
    KeepBookmarks(startup_.bookmarks, before);
    startup_.readOnly = readOnly;
  } else {
    TEditor& editor = *window_->ActiveEditor();
    TMDIChildList& group = window_->Group();
    window_->ApplyEnvironmentOptions();
    window_->ApplyProjectOptions();
    if (exists) {
      group.DropFloating();
      const RowStore before = lines_.Snapshot();
      group.ClearBoldHits(true);
      std::array<int, 10> bookmarks;
      for (int i = 0; i < 10; ++i) bookmarks[i] = GetRowMarkIndex(i);
      editor.Lines().SetText(std::move(text));
      KeepBookmarks(bookmarks, before);
      if (readOnly && !group.TagJumpMode() && !group.Floating()) editor.SetReadOnly(true);
      group.SetModified(false);
    }
    ShareConverterSettings();
    window_->UpdateStatusBar(true);
    window_->ShowContents();
    if (!exists) return;
  }
  SetStamps({.stored = time, .size = GetFileSize64(name)});
  timer_.start();
}

void TMDIChildWrapper::NewFile(const std::string& name, bool activate, const std::string& text) {
  untitled_ = true;
  if (activate) Activate();
  host_.status.ShowActivity("NEW");
  SetDocumentFileName(*this, name);
  if (window_) {
    window_->ApplyEnvironmentOptions();
    window_->ApplyProjectOptions();
    anchors_->StopRecognize(false);
    window_->ActiveEditor()->Lines().SetTextStr(text);
    window_->UpdateStatusBar(true);
    window_->ShowContents();
    timer_.start();
  } else {
    startup_.lines.SetTextStr(text);
  }
  host_.status.ShowStatus(FileMessage(u"新規ファイル ", name, u" を開きました."));
  host_.events.Raise(PluginEvent::NewDocument, "EDITOR_NEW", *this);
}

}  // namespace vexlor
