/*
 * Searches files and open documents for a text on worker threads and writes the hits, the errors
 * and a closing line to the message list. Start locks the open documents and creates the run; its
 * threads call Work file by file, and the results come back to the main thread through Deliver
 * until End closes the search. Here hits_, errors_ and locks_ are touched on the main thread
 * alone, while stopped_ is atomic because the workers read it too.
 */
#include "search/file_search.h"

#include "documents/host.h"
#include "documents/window_group.h"
#include "foundation/text_helpers.h"
#include "picking/messages.h"
#include "platform/read_file.h"
#include "platform/text.h"
#include "search/hit_list.h"

namespace vexlor {

// Only prepares: run_ stays null until Start, so the files can still be changed, and no thread
// calls the virtual Work before the derived object is complete.
FileSearch::FileSearch(FileSearchHost host, const FileTask& task, QString skipped)
    : host_(std::move(host)),
      matcher_(task.searchText, task.options, stopped_),
      reading_(host_.documents, std::move(skipped)),
      files_(host_.documents, task, host_.project),
      timeStamp_(EditClock()),
      statusTimer_(100, false) {
  statusTimer_.OnTimer = [this] {
    const std::string file = FromUtf8(run_->CurrentFile());
    if (!file.empty())
      host_.documents.status.ShowStatus(FromUnicode(u"ファイル \"") + file + FromUnicode(u"\" の中身を検索中..."));
  };
}

FileSearch::~FileSearch() = default;

void FileSearch::Start() {
  host_.documents.status.ShowStatus(StartText());
  for (const auto& document : files_.Documents()) locks_.try_emplace(document->document, *document->document);
  for (const std::string& folder : files_.MissingFolders())
    ShowError(FromUnicode(u"エラー: フォルダ \"") + folder + FromUnicode(u"\" は、存在しません."));
  if (files_.IsEmpty()) ShowError(FromUnicode(u"エラー: 対象のファイルがありません."));
  statusTimer_.SetEnabled(true);
  run_ = std::make_unique<FileRun>(
      FileRun::Steps{.feed = [this](const auto& add) { files_.Feed(add); },
                     .work = [this](const RunFile& file) { return Work(file); },
                     .deliver = [this](std::vector<RunResult> results) { Deliver(std::move(results)); },
                     .end = [this](bool stopped) { End(stopped); }},
      host_.inOrder, host_.maxThreads);
}

void FileSearch::Stop() {
  // Set first, so that searches under way end early; FileRun::Stop then drops the files that wait.
  // End follows later, from the run's timer.
  stopped_ = true;
  run_->Stop();
}

// Messages are gathered and appended together, but go out before an error or a finish step, so
// that the list keeps the order of the results.
void FileSearch::Deliver(std::vector<RunResult> results) {
  MessageBlocks messages;
  const auto append = [&] {
    if (!messages.empty()) host_.messages.AppendBlocks(std::exchange(messages, {}));
  };
  for (RunResult& result : results) {
    if (stopped_ && result.document && result.finish) {
      // This document isn't changed any more.
      locks_.erase(result.document);
      // Its hits stay out of the total, and its messages out of the list.
      continue;
    }
    hits_ += result.hits;
    std::ranges::move(result.messages, std::back_inserter(messages));
    if (!result.error.empty() || result.finish) append();
    if (!result.error.empty()) ShowError(FromUnicode(u"エラー: ") + result.error);
    if (result.finish) {
      try {
        result.finish();
      } catch (const Exception& error) {
        ShowError(FromUnicode(u"エラー: ") + error.Message());
      }
    }
    if (result.document) locks_.erase(result.document);
  }
  append();
}

void FileSearch::ShowStatusAndMessage(const std::string& text) {
  host_.documents.status.ShowStatus(text);
  host_.messages.AppendMessage(text);
}

void FileSearch::End(bool stopped) {
  statusTimer_.SetEnabled(false);
  // Documents that a stop dropped from the queue never came through Deliver, so their locks are
  // still held here.
  locks_.clear();
  std::vector<std::string> lines;
  for (const std::string& error : errors_)
    for (std::string& line : SplitLines(error)) lines.push_back(std::move(line));
  host_.messages.AppendMessageStrings(lines);
  ShowStatusAndMessage(EndText(stopped, hits_));
  // Called through a copy and as the last step, since OnEnd may delete this object and the member
  // with it.
  if (const auto end = OnEnd) end();
}

FindInFiles::FindInFiles(FileSearchHost host, const FileTask& task)
    : FileSearch(std::move(host), task, u"' の検索処理をスキップしました."_s) {}

FindInFiles::~FindInFiles() {
  // Joins the workers while this class is still whole; during the base destructor its Work could
  // no longer be called.
  run_.reset();
}

std::string FindInFiles::StartText() const {
  return FromUnicode(u"ファイル検索 ") + matcher_.ShownText() + FromUnicode(u" 文字列の検索を開始しました.");
}

std::string FindInFiles::EndText(bool stopped, int hits) const {
  return FromUnicode(stopped ? u"- ファイル検索処理が中断されました." : u"- ファイル検索処理を完了しました.") +
         (hits > 0 ? FromUnicode(u"（合計 ") + std::to_string(hits) + FromUnicode(u" 箇所を検出しました.）")
                   : FromUnicode(u"（検索条件が全くヒットしませんでした.）"));
}

RunResult FindInFiles::Work(const RunFile& file) {
  RunResult result;
  const auto search = [&](const std::string& name, const auto& searchText) {
    HitList hits(name, timeStamp_);
    const auto found = [&](const FileMatcher::Hit& hit) {
      hits.Add(hit.lines, hit.line, hit.start, hit.length);
      ++result.hits;
      return !Stopped();
    };
    // What was found before an error counts.
    try {
      searchText(found);
    } catch (const ERegexLimit& error) {
      result.error = name + ": " + error.Message();
    } catch (const Exception& error) {
      result.error = error.Message();
    }
    result.messages = hits.Take();
  };
  if (file.document) {
    // Set even without a hit: it keeps the result from being empty, which would bypass Deliver,
    // where the lock is released.
    result.document = file.document->document;
    search(file.document->fileName,
           [&](const FileMatcher::Found& found) { matcher_.Search(JoinRows(*file.document->rows), found); });
  } else {
    const std::string name = FromUtf8(file.path);
    const FileReader reader(name);
    bool done = true;  // also after an error
    search(name,
           [&](const FileMatcher::Found& found) { done = reading_.SearchInParts(reader, file, matcher_, found); });
    // Otherwise a second pass follows over the bytes that Read gives. It replaces result.messages
    // but adds to result.hits, so the first pass must have reported no hit when it gives false.
    if (done) return result;
    TTextConverter converter;
    const std::optional<std::string_view> bytes = reading_.Read(reader, file, matcher_);
    if (!bytes) return result;
    reading_.Recognize(file, *bytes, converter);
    const std::uint8_t code = reading_.Recognizes() ? converter.CharCode : std::uint8_t{JConvert::JCI_SJIS};
    search(name, [&](const FileMatcher::Found& found) { matcher_.SearchFile(*bytes, code, found); });
  }
  return result;
}

}  // namespace vexlor
