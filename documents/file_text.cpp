#include "documents/file_text.h"

#include <deque>
#include <future>

#include "foundation/streams.h"
#include "foundation/text_converter.h"
#include "platform/errors.h"
#include "platform/safe_file.h"
#include "platform/text.h"

namespace vexlor {

namespace {

// Large texts are converted in pieces, on all processors, while the first ones are written already.
constexpr size_t kPiece = 4 << 20;

// The end of the line that holds this position.
size_t LineEnd(std::string_view text, size_t at) {
  const size_t end = at < text.size() ? text.find('\n', at) : text.npos;
  return end == text.npos ? text.size() : end + 1;
}

}  // namespace

void TrimLineEnds(std::string& text) {
  size_t to = 0;
  size_t from = 0;
  // Moves what stands before `end` to its new place and goes on behind the blanks.
  auto keep = [&](size_t end, size_t next) {
    if (to != from) std::memmove(&text[to], &text[from], end - from);
    to += end - from;
    from = next;
  };
  for (size_t line = 0; line < text.size();) {
    const size_t end = LineEnd(text, line);
    size_t lineBreak = end;
    if (text[end - 1] == '\n') lineBreak -= end - line > 1 && text[end - 2] == '\r' ? 2 : 1;
    size_t last = lineBreak;
    while (last > line && static_cast<unsigned char>(text[last - 1]) <= ' ') --last;
    if (last != lineBreak) keep(last, lineBreak);
    line = end;
  }
  keep(text.size(), text.size());
  text.resize(to);
}

std::string WriteText(SafeFile& file, TTextConverter& converter, std::string_view text, bool& lost) {
  struct Piece {
    std::string bytes;
    bool lost = false;
  };
  const std::string_view mark = converter.TakeBOM();
  file.Write(mark);
  MD5 md5;
  md5.update(mark);

  // JIS carries its state from line to line.
  const bool whole = converter.CharCode == JConvert::JCI_JIS || converter.CharCode == JConvert::JCI_OLDJIS;
  std::deque<std::future<std::shared_ptr<Piece>>> pieces;
  auto convertNext = [&] {
    if (text.empty()) return;
    const size_t end = whole ? text.size() : LineEnd(text, kPiece);
    pieces.push_back(std::async(std::launch::async, [&converter, part = text.substr(0, end)] {
      auto piece = std::make_shared<Piece>();
      piece->bytes = converter.FromInternal(part, &piece->lost);
      return piece;
    }));
    text.remove_prefix(end);
  };
  for (int i = 0; i < QThread::idealThreadCount(); ++i) convertNext();
  std::future<void> digesting;
  while (!pieces.empty()) {
    const std::shared_ptr<Piece> piece = pieces.front().get();
    pieces.pop_front();
    convertNext();
    if (digesting.valid()) digesting.get();
    digesting = std::async(std::launch::async, [&md5, piece] { md5.update(piece->bytes); });
    file.Write(piece->bytes);
    lost |= piece->lost;
  }
  if (digesting.valid()) digesting.get();
  md5.finalize();
  return md5.hex_digest();
}

LostCharacter FindLostCharacter(const TTextConverter& converter, std::string_view text) {
  auto loses = [&](std::string_view part) {
    bool lost = false;
    converter.FromInternal(part, &lost);
    return lost;
  };
  int line = 1;
  for (size_t from = 0; from < text.size(); ++line) {
    const size_t end = LineEnd(text, from);
    if (loses(text.substr(from, end - from)))
      for (size_t at = from; at < end; at += CharacterLength(text, at)) {
        const std::string_view character = text.substr(at, CharacterLength(text, at));
        if (loses(character)) return {std::string(character), line};
      }
    from = end;
  }
  return {};
}

bool FileMatchesMD5(const std::string& fileName, const std::string& digest) {
  if (digest.empty()) return false;
  try {
    const auto file = OpenFileStreamEx(fileName, fmOpenRead, true);
    file->KeepMD5 = true;
    std::string block(1 << 16, '\0');
    while (file->Read(block.data(), block.size()) > 0) {
    }
    file->Close();
    return file->Digest.hex_digest() == digest;
  } catch (const Exception&) {
    return false;
  }
}

}  // namespace vexlor
