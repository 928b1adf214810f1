#include "documents/file_text.h"

#include <deque>
#include <future>

#include "editor/row_store.h"
#include "foundation/streams.h"
#include "foundation/text_converter.h"
#include "platform/errors.h"
#include "platform/safe_file.h"
#include "platform/text.h"

namespace vexlor {

namespace {

// Large texts are converted in pieces, on all processors, while the first ones are written already.
constexpr int kPiece = 2 << 20;

// Blanks and control characters at the end of a line that begins there.
void TrimEnd(std::string& text, size_t lineStart) {
  size_t end = text.size();
  while (end > lineStart && static_cast<unsigned char>(text[end - 1]) <= ' ') --end;
  text.resize(end);
}

// Whole lines from one row up to another.
std::string Join(const RowStore& rows, int from, int to, bool trim) {
  std::string text;
  text.reserve(rows.BytesBefore(to) - rows.BytesBefore(from));
  size_t lineStart = 0;
  for (int row = from; row < to; ++row) {
    text += rows.Text(row);
    if (rows.Attribute(row) != raCrlf) continue;
    if (trim) TrimEnd(text, lineStart);
    text += "\r\n";
    lineStart = text.size();
  }
  if (trim) TrimEnd(text, lineStart);
  return text;
}

int RowAfterLine(const RowStore& rows, int row) {
  return rows.RowOfLine(rows.LinesBefore(row) + 1);
}

}  // namespace

std::string WriteText(SafeFile& file, TTextConverter& converter, const RowStore& text, bool trim, bool& lost) {
  struct Piece {
    std::string bytes;
    bool lost = false;
  };
  const std::string_view mark = converter.TakeBOM();
  file.Write(mark);
  MD5 md5;
  md5.update(mark);

  std::deque<std::future<std::shared_ptr<Piece>>> pieces;
  int next = 0;
  auto convertNext = [&] {
    if (next == text.Count()) return;
    const int from = next;
    next = RowAfterLine(text, text.RowOfByte(text.BytesBefore(from) + kPiece));
    pieces.push_back(std::async(std::launch::async, [&converter, rows = text, from, to = next, trim] {
      auto piece = std::make_shared<Piece>();
      piece->bytes = converter.FromInternal(Join(rows, from, to, trim), &piece->lost);
      return piece;
    }));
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

LostCharacter FindLostCharacter(const TTextConverter& converter, const RowStore& text) {
  auto loses = [&](std::string_view part) {
    bool lost = false;
    converter.FromInternal(part, &lost);
    return lost;
  };
  for (int row = 0, line = 1; row < text.Count(); ++line) {
    const int next = RowAfterLine(text, row);
    const std::string bytes = Join(text, row, next, false);
    if (loses(bytes))
      for (size_t at = 0; at < bytes.size(); at += CharacterLength(bytes, at)) {
        const std::string character = bytes.substr(at, CharacterLength(bytes, at));
        if (loses(character)) return {character, line};
      }
    row = next;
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
