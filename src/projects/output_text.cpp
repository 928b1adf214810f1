#include "projects/output_text.h"

#include "foundation/character_codes.h"
#include "platform/text.h"

namespace vexlor {

namespace {

bool IsUtf8(std::string_view bytes) {
  return QByteArrayView(bytes.data(), bytes.size()).isValidUtf8();
}

// JIS has no byte of its own, only this shift to its characters.
bool MayBeJis(std::string_view bytes) {
  return bytes.find("\x1B$") != bytes.npos;
}

std::string DecodeLine(std::string_view line) {
  const bool isUtf8 = IsUtf8(line);
  if (isUtf8 && !MayBeJis(line)) return FromUtf8(line);
  const uint8_t code = JConvert::CodeOf(JConvert::DetectTextCodes(line));
  if (JConvert::IsJis(code)) return JConvert::PieceToInner(line, code);
  if (isUtf8) return FromUtf8(line);
  // What could be either is EUC where lines end with LF alone, as in files.
  const bool isEuc = code == JConvert::JCI_EUC || (code == JConvert::JCI_SJIS_EUC && !line.ends_with("\r\n"));
  if (isEuc) return JConvert::PieceToInner(line, JConvert::JCI_EUC);
  return code == JConvert::JCI_BINARY ? FromUtf8(line) : FromShiftJis(line);
}

// Each with its end.
std::string ChangeLines(std::string_view lines, std::string (*change)(std::string_view line)) {
  std::string result;
  while (!lines.empty()) {
    const size_t length = std::min(lines.find('\n'), lines.size() - 1) + 1;
    result += change(lines.substr(0, length));
    lines.remove_prefix(length);
  }
  return result;
}

}  // namespace

size_t LastCharacter(std::string_view text) {
  size_t at = text.size() - 1;
  while (at > 0 && (text[at] & 0xC0) == 0x80) --at;
  return at;
}

void RemoveHalfCharacter(std::string& text) {
  const std::string_view line = std::string_view(text).substr(text.rfind('\n') + 1);
  const std::string_view before = line.substr(0, LastCharacter(line));
  // Only other such characters tell that it is UTF-8.
  const bool telling = std::ranges::any_of(before, [](char byte) { return byte < 0; });
  if (telling && IsUtf8(before) && !IsUtf8(line)) text.resize(text.size() - line.size() + before.size());
}

std::string DecodeOutput(std::string_view bytes) {
  // Most of it is the same in all codes, and there may be much.
  char all = 0;
  for (const char byte : bytes) all |= byte;
  if (MayBeJis(bytes)) return ChangeLines(bytes, DecodeLine);
  if (all >= 0) return std::string(bytes);
  return IsUtf8(bytes) ? FromUtf8(bytes) : ChangeLines(bytes, DecodeLine);
}

std::string WithoutColours(std::string text) {
  static constexpr std::string_view begin = "\x1B[";
  size_t kept = text.find(begin);
  for (size_t at = kept; at < text.size();) {
    if (std::string_view(text).substr(at).starts_with(begin)) {
      at = text.find_first_not_of("0123456789;:?", at + begin.size());
      if (at < text.size() && text[at] >= '@') ++at;
    } else {
      text[kept++] = text[at++];
    }
  }
  if (kept < text.size()) text.resize(kept);
  return text;
}

std::string LastStates(std::string_view lines) {
  return ChangeLines(lines, [](std::string_view line) {
    const size_t end = line.find_last_not_of("\r\n");
    const size_t cr = end == line.npos ? end : line.rfind('\r', end);
    return std::string(cr == line.npos ? line : line.substr(cr + 1));
  });
}

}  // namespace vexlor
