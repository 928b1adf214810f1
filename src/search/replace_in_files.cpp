#include "search/replace_in_files.h"

#include "documents/document.h"
#include "documents/document_window.h"
#include "documents/window_group.h"
#include "editor/editor.h"
#include "editor/row_store.h"
#include "editor/screen_strings.h"
#include "foundation/text_helpers.h"
#include "foundation/tool_macros.h"
#include "picking/messages.h"
#include "platform/errors.h"
#include "platform/read_file.h"
#include "platform/safe_file.h"
#include "platform/text.h"
#include "search/document_finder.h"
#include "search/hit_list.h"

namespace vexlor {

struct ReplaceInFiles::Replaced {
  // What came in, by its start and length, the line in which it was put, and how many line ends went and came.
  struct Place {
    std::size_t start;
    std::size_t length;
    int oldLine;
    int removed;
    int added;
  };
  std::string text;
  std::vector<Place> places;
  LineMap lines;  // tells where each line of the old text stands in the new one
};

ReplaceInFiles::ReplaceInFiles(FileSearchHost host, const ReplaceTask& task)
    : FileSearch(std::move(host), task, u"' の置換処理をスキップしました."_s),
      task_(task),
      plainReplacement_(WithCrlf(UnescapeControlChars(task.replaceText))) {}

ReplaceInFiles::~ReplaceInFiles() {
  run_.reset();
}

std::string ReplaceInFiles::StartText() const {
  return FromUnicode(u"ファイル置換 ") + matcher_.ShownText() + FromUnicode(u" から ") +
         EscapeControlChars(plainReplacement_) +
         FromUnicode(task_.simulation ? u" への文字列の置換シミュレーションを開始しました."
                                      : u" への文字列の置換を開始しました.");
}

std::string ReplaceInFiles::EndText(bool stopped, int hits) const {
  std::string text =
      FromUnicode(stopped ? u"- ファイル置換処理が中断されました." : u"- ファイル置換処理を完了しました.");
  if (failed_ > 0)
    text += FromUnicode(u"（") + std::to_string(failed_) +
            FromUnicode(u" 個のファイルは、書き込み禁止かエラーのため置換できませんでした.）");
  else if (hits == 0)
    return text + FromUnicode(u"（検索条件が全くヒットしなかったため、置換は行われていません.）");
  if (hits == 0) return text;
  return text + FromUnicode(u"（合計 ") + std::to_string(hits) +
         FromUnicode(task_.simulation ? u" 箇所に対して置換をシミュレートしました.）" : u" 箇所を置換しました.）");
}

ReplaceInFiles::Replaced ReplaceInFiles::ReplaceAll(std::string_view text) const {
  Replaced result;
  std::size_t copied = 0;
  matcher_.Search(text, [&](const FileMatcher::Hit& hit) {
    // There is nothing to be replaced in an empty line, unless what is sought looks at others.
    if (hit.lines.empty() && matcher_.SearchesLineByLine()) return !Stopped();
    const std::string replacement =
        task_.options & soRegExp ? WithCrlf(ReplacementOf(hit.match, hit.seen, task_.replaceText)) : plainReplacement_;
    const std::size_t start = hit.offset + hit.start;
    result.text += text.substr(copied, start - copied);
    const int removed = CountLineBreaks(text.substr(start, hit.length)), added = CountLineBreaks(replacement);
    result.places.push_back({result.text.size(), replacement.size(), hit.line, removed, added});
    const bool before = (removed > 0 || hit.length == 0) && hit.start <= Indentation(hit.lines);
    result.lines.Replace(hit.line - 1, removed, added, before);
    result.text += replacement;
    copied = start + hit.length;
    return !Stopped();
  });
  result.text += text.substr(copied);
  return result;
}

// Each place with the lines in which it stands now. A simulation leads to the text as it is.
void ReplaceInFiles::AddPlaces(RunResult& result, const std::string& fileName, const Replaced& replaced) const {
  HitList hits(fileName, timeStamp_);
  LinesAround around(replaced.text);
  for (const Replaced::Place& place : replaced.places) {
    around.MoveTo(place.start, place.length);
    hits.Add(around.Text(), task_.simulation ? place.oldLine : around.Line(), place.start - around.Start(),
             place.length);
  }
  result.hits = static_cast<int>(replaced.places.size());
  result.messages = hits.Take();
}

RunResult ReplaceInFiles::Work(const RunFile& file) {
  try {
    return file.document ? ReplaceDocument(*file.document) : ReplaceFile(file);
  } catch (const ERegexLimit& error) {
    ++failed_;
    throw Exception(FromUtf8(file.path) + ": " + error.Message());
  }
}

void ReplaceInFiles::ShowReplaceCount(const std::string& fileName, int count) {
  host_.messages.AppendMessage(
      fileName + FromUnicode(u" の計 ") + std::to_string(count) +
      FromUnicode(task_.simulation ? u" 箇所に対して置換をシミュレートしました." : u" 箇所を置換しました."));
}

RunResult ReplaceInFiles::ReplaceDocument(const DocumentText& document) {
  RunResult result;
  result.document = document.document;
  if (document.readOnly) {
    // The message at the end counts it, too: the one about this file is easily lost among thousands.
    matcher_.Search(JoinRows(*document.rows), [this](const FileMatcher::Hit&) {
      ++failed_;
      return false;
    });
    result.finish = [this, name = document.fileName] {
      host_.messages.AppendMessage(name + FromUnicode(u"(1): ！書き込み禁止！ 置換せずにスキップしました."));
    };
    return result;
  }
  std::string before = JoinRows(*document.rows);
  Replaced replaced = ReplaceAll(before);
  if (replaced.places.empty() || Stopped()) return result;
  AddPlaces(result, document.fileName, replaced);
  if (task_.simulation) {
    result.finish = [this, name = document.fileName, count = result.hits] { ShowReplaceCount(name, count); };
    return result;
  }
  result.finish = [this, document, before = std::move(before), after = std::move(replaced.text),
                   lines = std::move(replaced.lines), count = result.hits,
                   places = std::exchange(result.messages, {})] {
    if (!Apply(document, before, after, lines)) return;
    // They name lines of the new text, so that only edits from now on move them.
    MessageBlocks messages;
    for (const auto& block : places) {
      auto dated = std::make_shared<MessageBlock>(*block);
      dated->timeStamp = EditClock();
      messages.push_back(std::move(dated));
    }
    host_.messages.AppendBlocks(messages);
    ShowReplaceCount(document.fileName, count);
  };
  return result;
}

bool ReplaceInFiles::Apply(const DocumentText& text, const std::string& before, const std::string& after,
                           const LineMap& lines) {
  const auto lock = locks_.find(text.document);
  TMDIChildWrapper* document = lock == locks_.end() ? nullptr : lock->second.Document();
  // Closed meanwhile, or changed by a script.
  if (!document || JoinRows(document->Lines().Snapshot()) != before) {
    ShowError(FromUnicode(u"エラー: ファイル \"") + text.fileName +
              FromUnicode(u"\" は、置換中に変更されたため、置換しませんでした."));
    return false;
  }
  document->Activate(false);
  TMDIChild* window = document->Window();
  TEditor& editor = *window->ActiveEditor();

  // Only from the first changed line to the last one, so that the marks of the others stay.
  std::size_t start = std::mismatch(before.begin(), before.end(), after.begin(), after.end()).first - before.begin();
  start = start == 0 ? 0 : before.rfind('\n', start - 1) + 1;
  std::size_t same = std::mismatch(before.rbegin(), before.rend() - start, after.rbegin(), after.rend() - start).first -
                     before.rbegin();
  const std::size_t lineEnd = before.find("\r\n", before.size() - same);
  same = lineEnd == before.npos ? 0 : before.size() - lineEnd;
  TEditorScreenStrings& rows = editor.ScreenStrings();
  const TextPosition from = rows.PositionAt(0, static_cast<std::int64_t>(start));
  const TextPosition to = rows.PositionAt(0, static_cast<std::int64_t>(before.size() - same));
  window->EditText(
      [&] { rows.ReplaceText(from, to, std::string_view(after).substr(start, after.size() - same - start), &lines); });
  editor.SetHitSelLength(0);  // an earlier hit would cover other text now
  window->UpdateStatusBar(true);
  return true;
}

namespace {

struct LineEnds {
  std::string_view cr = "\r", lf = "\n";
};

LineEnds LineEndsIn(int charCode) {
  using namespace std::string_view_literals;
  if (charCode == JConvert::JCI_UTF16LE) return {"\r\0"sv, "\n\0"sv};
  if (charCode == JConvert::JCI_UTF16BE) return {"\0\r"sv, "\0\n"sv};
  return {};
}

struct Line {
  std::string_view content, end;
};

Line TakeLine(std::string_view& text, const LineEnds& ends = {}) {
  const std::size_t unit = ends.cr.size();
  std::size_t length = 0;
  const auto at = [&](std::size_t position, std::string_view end) {
    return position < text.size() && text.substr(position).starts_with(end);
  };
  while (length < text.size() && !at(length, ends.cr) && !at(length, ends.lf)) length += unit;
  const std::size_t end = at(length, ends.cr) && at(length + unit, ends.lf) ? 2 * unit : unit;
  const Line line{text.substr(0, length), text.substr(length, end)};
  text.remove_prefix(line.content.size() + line.end.size());
  return line;
}

}  // namespace

// Puts the lines with replaced places into the bytes of a file and leaves all others as they are, down to their line
// ends. False when the lines don't correspond, or one would lose something.
bool ReplaceInFiles::MergeLines(std::string_view bytes, std::string_view before, const Replaced& replaced,
                                const TTextConverter& converter, std::string& merged) {
  const LineEnds fileEnds = LineEndsIn(converter.CharCode);
  const std::string usualEnd = converter.FromInternal("\r\n");
  std::string_view after = replaced.text;
  int line = 1;
  for (auto place = replaced.places.begin(); place != replaced.places.end();) {
    for (; line < place->oldLine; ++line) {
      const Line raw = TakeLine(bytes, fileEnds);
      (merged += raw.content) += raw.end;
      TakeLine(before);
      TakeLine(after);
    }
    // Up to the last line that shares one with a place before it.
    const int first = line;
    int last = first;
    auto next = place;
    for (; next != replaced.places.end() && next->oldLine <= last; ++next)
      last = std::max(last, next->oldLine + next->removed);
    std::vector<std::string_view> oldEnds, ends;
    for (; line <= last; ++line) {
      const Line raw = TakeLine(bytes, fileEnds);
      if (converter.FromInternal(TakeLine(before).content) != raw.content) return false;
      oldEnds.push_back(raw.end);
    }
    // A line end that was put in becomes like the one that it replaces, or else like that of its line.
    auto kept = oldEnds.begin();
    for (; place != next; ++place) {
      const auto here = oldEnds.begin() + (place->oldLine - first);
      ends.insert(ends.end(), kept, here);
      for (int i = 0; i < place->added; ++i) ends.push_back(here[std::min(i, place->removed)]);
      kept = here + place->removed;
    }
    ends.insert(ends.end(), kept, oldEnds.end());
    for (std::size_t i = 0; i < ends.size(); ++i) {
      bool lost = false;
      merged += converter.FromInternal(TakeLine(after).content, &lost);
      if (lost) return false;
      const std::string_view end = ends[i].empty() && i + 1 < ends.size() ? usualEnd : ends[i];
      // An LF right behind a single CR would make one line end of two: another CR keeps them apart.
      if (end == fileEnds.lf && merged.ends_with(fileEnds.cr)) merged += fileEnds.cr;
      merged += end;
    }
  }
  merged += bytes;
  return before == after;
}

RunResult ReplaceInFiles::ReplaceFile(const RunFile& file) {
  RunResult result;
  const std::string name = FromUtf8(file.path);
  TTextConverter converter;
  const FileReader reader(name);
  bool found = false;
  const auto find = [&](const FileMatcher::Hit&) {
    found = true;
    return false;
  };
  if (reading_.SearchInParts(reader, file, matcher_, find) && !found) return result;
  const std::optional<std::string_view> read = reading_.Read(reader, file, matcher_);
  if (!read) return result;
  std::string_view bytes = *read;
  reading_.Recognize(file, bytes, converter);
  if (!reading_.Recognizes()) converter.SetCodes(JConvert::innerCodes);

  if (!found) matcher_.SearchFile(bytes, converter.CharCode, find);
  if (!found || Stopped()) return result;
  if (files_.IsLinkedFromOutside(file.path))
    throw Exception(FromUnicode(u"ファイル \"") + name +
                    FromUnicode(u"\" は、フォルダの外へのリンクのため、置換せずにスキップしました."));
  if (task_.openEdited && !task_.simulation) {
    result.finish = [this, name] { OpenAndReplace(name); };
    return result;
  }

  const std::string before = converter.ToInternal(bytes);
  const Replaced replaced = ReplaceAll(before);
  if (replaced.places.empty() || Stopped()) return result;
  if (!task_.simulation) {
    auto failed = qScopeGuard([this] { ++failed_; });
    if (converter.CharCode >= JConvert::JCI_UTF8)
      bytes.remove_prefix(JConvert::BOMText(JConvert::CheckBOM(bytes)).size());
    // A damaged file in UTF-16 may end with half a unit, which stays as it is.
    const std::string_view rest =
        converter.CharCode >= JConvert::JCI_UTF16LE ? bytes.substr(bytes.size() / 2 * 2) : std::string_view();
    bytes.remove_suffix(rest.size());
    bool lost = false;
    std::string after;
    // With recognition off every line gets the program's own line end.
    if (!reading_.Recognizes() || converter.FromInternal(before) == bytes)
      after = converter.FromInternal(replaced.text, &lost);
    else
      lost = !MergeLines(bytes, before, replaced, converter, after);
    if (lost)
      throw Exception(FromUnicode(u"ファイル \"") + name +
                      FromUnicode(u"\" は、文字コードの変換で失われる文字があるため、置換しませんでした."));
    if (JConvert::HasBinaryControl(replaced.text) && !JConvert::HasBinaryControl(before))
      throw Exception(FromUnicode(u"ファイル \"") + name +
                      FromUnicode(u"\" は、制御文字によりバイナリファイルになるため、置換しませんでした."));
    SafeFile target(name);
    target.Write(converter.TakeBOM());
    target.Write(after);
    target.Write(rest);
    target.Commit();
    failed.dismiss();
  }
  AddPlaces(result, name, replaced);
  result.finish = [this, name, count = result.hits] { ShowReplaceCount(name, count); };
  return result;
}

void ReplaceInFiles::OpenAndReplace(const std::string& fileName) {
  if (Stopped()) return;
  TMDIChildWrapper* document = host_.documents.files->TabOpenFile(fileName, false);
  if (!document) {
    ++failed_;
    return;
  }
  auto text = std::make_shared<const DocumentText>(TakeDocumentText(*document));
  locks_.try_emplace(document, *document);
  run_->Add({FileRun::Files::value_type{{}, {}, text}});
}

}  // namespace vexlor
