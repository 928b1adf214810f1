#include "documents/file_text.h"

#include <future>

#include "foundation/streams.h"
#include "foundation/text_converter.h"
#include "platform/errors.h"
#include "platform/text.h"

namespace vexlor {

namespace {

constexpr size_t kPiece = 8 << 20;

// The end of the line that holds this position.
size_t LineEnd(std::string_view text, size_t at) {
  const size_t end = at < text.size() ? text.find('\n', at) : text.npos;
  return end == text.npos ? text.size() : end + 1;
}

}  // namespace

void TrimLineEnds(std::string& text) {
  size_t to = 0;
  for (size_t from = 0; from < text.size();) {
    const size_t end = LineEnd(text, from);
    const size_t breakLength = text[end - 1] != '\n' ? 0 : end - from > 1 && text[end - 2] == '\r' ? 2 : 1;
    size_t keep = end - breakLength;
    while (keep > from && static_cast<unsigned char>(text[keep - 1]) <= ' ') --keep;
    if (to != from) std::memmove(&text[to], &text[from], keep - from);
    to += keep - from;
    std::memmove(&text[to], &text[end - breakLength], breakLength);
    to += breakLength;
    from = end;
  }
  text.resize(to);
}

std::string EncodeText(const TTextConverter& converter, std::string_view text, bool& lost) {
  // JIS carries its state from line to line.
  if (text.size() <= kPiece || converter.CharCode == JConvert::JCI_JIS || converter.CharCode == JConvert::JCI_OLDJIS)
    return converter.FromInternal(text, &lost);
  std::vector<std::future<std::pair<std::string, bool>>> pieces;
  for (size_t from = 0; from < text.size();) {
    const size_t end = LineEnd(text, from + kPiece);
    pieces.push_back(std::async(std::launch::async, [&, piece = text.substr(from, end - from)] {
      bool pieceLost = false;
      std::string bytes = converter.FromInternal(piece, &pieceLost);
      return std::pair(std::move(bytes), pieceLost);
    }));
    from = end;
  }
  std::string result;
  result.reserve(text.size() + text.size() / 2);
  for (auto& piece : pieces) {
    const auto [bytes, pieceLost] = piece.get();
    result += bytes;
    lost |= pieceLost;
  }
  return result;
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
