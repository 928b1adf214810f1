#include "documents/file_text.h"

#include <atomic>
#include <deque>
#include <future>
#include <unordered_set>

#include "editor/row_store.h"
#include "foundation/streams.h"
#include "foundation/text_converter.h"
#include "platform/errors.h"
#include "platform/read_file.h"
#include "platform/safe_file.h"
#include "platform/text.h"

namespace vexlor {

namespace {

// Large texts are converted in pieces, on all processors, while the first ones are written already.
constexpr int kPiece = 2 << 20;

// Blanks and tabs at the end of a line that begins there; a form feed there means something.
void TrimEnd(std::string& text, size_t lineStart) {
  size_t end = text.size();
  while (end > lineStart && (text[end - 1] == ' ' || text[end - 1] == '\t')) --end;
  text.resize(end);
}

// Whole lines from one row up to another, with these ends or CR LF.
std::string Join(const RowStore& rows, int from, int to, bool trim, std::string_view lineEnds = {}) {
  std::string text;
  text.reserve(rows.BytesBefore(to) - rows.BytesBefore(from));
  size_t lineStart = 0;
  int line = rows.LinesBefore(from);
  for (int row = from; row < to; ++row) {
    text += rows.Text(row);
    if (rows.Attribute(row) != raCrlf) continue;
    if (trim) TrimEnd(text, lineStart);
    text += lineEnds.empty() ? "\r\n" : JConvert::BreakText(lineEnds[line++]);
    lineStart = text.size();
  }
  if (trim) TrimEnd(text, lineStart);
  return text;
}

// Calls `work` with each number below `count` and a buffer for its thread.
template <class Work>
void OnAllProcessors(int count, Work work) {
  std::atomic<int> next = 0;
  auto some = [&] {
    std::string buffer;
    for (int i; (i = next++) < count;) work(i, buffer);
  };
  std::vector<std::future<void>> others;
  for (int i = 1; i < std::min(count, QThread::idealThreadCount()); ++i)
    others.push_back(std::async(std::launch::async, some));
  some();
  for (auto& each : others) each.get();
}

// The lines that begin in one part of a file.
struct FilePiece {
  std::int64_t start = 0;
  std::string_view bytes;  // in the thread's buffer
};

constexpr bool IsUtf16(std::uint8_t code) {
  return code == JConvert::JCI_UTF16LE || code == JConvert::JCI_UTF16BE;
}

// The text starts with a whole unit in this kind of UTF-16, if the code is one.
std::size_t FindLineFeed(std::string_view text, std::size_t at, std::uint8_t code) {
  at = text.find('\n', at);
  if (!IsUtf16(code)) return at;
  const std::size_t low = code == JConvert::JCI_UTF16LE ? 0 : 1;
  for (; at != text.npos; at = text.find('\n', at + 1))
    if (at % 2 == low && (at ^ 1) < text.size() && !text[at ^ 1]) return at & ~std::size_t{1};
  return at;
}

// Where the next line begins, not counting empty ones: there no line end is cut in two.
std::size_t NextLine(std::string_view text, std::size_t at, std::uint8_t code) {
  at = FindLineFeed(text, at, code);
  if (at == text.npos || !IsUtf16(code)) return at == text.npos ? at : text.find_first_not_of("\r\n", at);
  const std::size_t low = code == JConvert::JCI_UTF16LE ? 0 : 1;
  for (; at + 1 < text.size(); at += 2)
    if ((text[at + low] != '\r' && text[at + low] != '\n') || text[at + 1 - low]) return at;
  return text.npos;
}

FilePiece ReadPiece(const FileReader& file, int index, std::size_t size, std::uint8_t code, std::string& buffer) {
  const std::int64_t from = index * static_cast<std::int64_t>(size);
  std::string_view text;
  auto readOn = [&](std::size_t more) {
    const std::size_t known = text.size();
    if (buffer.size() < known + more) buffer.resize(known + more);
    const std::size_t count = file.Read(buffer.data() + known, more, from + known);
    text = {buffer.data(), known + count};
    return count == more;
  };
  bool goesOn = readOn(size + 4096);
  auto nextLine = [&](std::size_t at) {
    std::size_t found;
    while ((found = NextLine(text, at, code)) == text.npos && goesOn) goesOn = readOn(text.size());
    return std::min(found, text.size());
  };
  std::size_t start = 0;
  if (index > 0) {
    if (FindLineFeed(text.substr(0, size), 0, code) == text.npos) return {};  // all in one long line
    start = nextLine(0);
  }
  const std::size_t end = std::max(start, nextLine(size));
  return {from + static_cast<std::int64_t>(start), text.substr(start, end - start)};
}

// The ends that lines get in a file, from those that they had there; `usual` for others.
std::string EndsToWrite(const RowStore& rows, std::string ends, std::uint8_t usual, bool trim) {
  std::ranges::replace(ends, '\0', static_cast<char>(usual));
  for (std::size_t line = 1; line < ends.size(); ++line) {
    if (ends[line - 1] != JConvert::JRI_CR || ends[line] != JConvert::JRI_LF) continue;
    // With nothing between them the two would be read as one.
    const std::string_view text = rows.Text(rows.RowOfLine(static_cast<int>(line)));
    if (trim ? text.find_first_not_of(" \t") == text.npos : text.empty()) ends[line] = JConvert::JRI_CR;
  }
  return ends;
}

int RowAfterLine(const RowStore& rows, int row) {
  return rows.RowOfLine(rows.LinesBefore(row) + 1);
}

}  // namespace

RowStore ReadText(const std::string& fileName, std::string_view codeName, TTextConverter& converter,
                  std::size_t pieceSize) {
  using namespace JConvert;
  const FileReader file(fileName);
  struct Part {
    CodeFindings codes;
    std::uint8_t code = JCI_BINARY;  // in which it was read
    RowStore rows;
    std::string lineEnds;
  };
  std::vector<Part> parts(file.Size() / pieceSize + 1);
  auto read = [&](Part& part, const FilePiece& piece, std::uint8_t code) {
    part.code = code;
    part.lineEnds.clear();
    const auto convert = piece.start == 0 ? FileToInner : PieceToInner;
    part.rows = RowStore::FromLines(convert(piece.bytes, code, &part.lineEnds));
  };
  char mark[4], last;
  const std::string_view start(mark, file.Read(mark, sizeof mark, 0));
  const std::int16_t oddByte =
      file.Size() % 2 && file.Read(&last, 1, file.Size() - 1) ? static_cast<unsigned char>(last) : -1;
  const std::uint16_t named = NamedCodes(codeName, start);
  auto findCodes = [&] {
    std::vector<CodeFindings> findings;
    for (const Part& part : parts) findings.push_back(part.codes);
    return findings;
  };

  // Each piece is converted at once by what it tells itself, which nearly always is right. UTF-16 is known first.
  auto readAll = [&](std::uint8_t utf16) {
    OnAllProcessors(parts.size(), [&](int i, std::string& buffer) {
      const FilePiece piece = ReadPiece(file, i, pieceSize, utf16, buffer);
      parts[i].codes = FindCodes(piece.bytes, utf16);
      TTextConverter guess = converter;
      if (std::uint16_t codes = named ? named : DetectTextCodes({parts[i].codes})) {
        guess.Settle(codes, start);
        // Plain ASCII is the same in all of them, and quickest as Shift-JIS.
        if (IsUtf16(guess.CharCode) == IsUtf16(utf16))
          read(parts[i], piece, parts[i].codes.eightBit ? guess.CharCode : JCI_SJIS);
      }
    });
    return named ? named : DetectTextCodes(findCodes());
  };
  const ByteOrderMark order = CheckBOM(start);
  std::uint8_t utf16 = JCI_BINARY;
  if (named ? IsUtf16(CodeOf(named)) : IncludeUTF16 && order >= bomUtf16LE)
    utf16 = order == bomUtf16BE ? JCI_UTF16BE : order == bomUtf16LE ? JCI_UTF16LE : CodeOf(named);
  std::uint16_t codes = readAll(utf16);
  if (!codes && !utf16) {
    const std::vector<CodeFindings> before = findCodes();
    if ((utf16 = DetectUtf16(before))) codes = readAll(utf16);
    if (utf16 && !ReadsAsUtf16(before, findCodes())) codes = 0;
  }

  if (codes) {
    converter.Settle(codes, start, oddByte);
    if (converter.IsJis()) converter.JisForm = FindJisForm(ReadWholeFile(fileName));
  } else {
    converter.Recognize(codeName, ReadWholeFile(fileName));
    if (converter.WasBinary) return {};
    utf16 = IsUtf16(converter.CharCode) ? converter.CharCode : JCI_BINARY;
  }
  OnAllProcessors(parts.size(), [&](int i, std::string& buffer) {
    Part& part = parts[i];
    const bool right = part.code == converter.CharCode || (part.code && !part.codes.eightBit);
    if (!right) read(part, ReadPiece(file, i, pieceSize, utf16, buffer), converter.CharCode);
  });
  RowStore text;
  std::string lineEnds;
  for (Part& part : parts) {
    text.Append(std::move(part.rows));
    lineEnds += part.lineEnds;
  }
  if (named && !lineEnds.empty()) converter.LineBreak = lineEnds.back();  // another program may have changed them
  text.SetFileLineEnds(std::move(lineEnds));
  return text;
}

std::string WriteText(SafeFile& file, TTextConverter& converter, const RowStore& text, bool trim, bool& lost,
                      const std::string& lineEnds) {
  struct Piece {
    std::string bytes;
    bool lost = false;
  };
  const std::string_view mark = converter.TakeBOM();
  file.Write(mark);
  MD5 md5;
  md5.update(mark);

  // The lines get their ends before they are converted, unless all have the same.
  TTextConverter lines = converter;
  const std::string ends = EndsToWrite(text, lineEnds, converter.LineBreak, trim);
  if (!ends.empty()) lines.LineBreak = JConvert::JRI_CRLF;
  std::deque<std::future<std::shared_ptr<Piece>>> pieces;
  int next = 0;
  auto convertNext = [&] {
    if (next == text.Count()) return;
    const int from = next;
    next = RowAfterLine(text, text.RowOfByte(text.BytesBefore(from) + kPiece));
    pieces.push_back(std::async(std::launch::async, [&lines, &ends, rows = text, from, to = next, trim] {
      auto piece = std::make_shared<Piece>();
      piece->bytes = lines.FromInternal(Join(rows, from, to, trim, ends), &piece->lost);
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
  if (IsUtf16(converter.CharCode) && converter.HalfUnit >= 0) {
    const char byte = static_cast<char>(converter.HalfUnit);
    file.Write({&byte, 1});
    md5.update(std::string(1, byte));
  }
  md5.finalize();
  return md5.hex_digest();
}

std::vector<LostCharacter> FindLostCharacters(const TTextConverter& converter, const RowStore& text, std::size_t most) {
  std::vector<LostCharacter> found;
  std::unordered_set<std::string> seen;
  for (int row = 0, line = 1; row < text.Count() && found.size() < most; ++line) {
    const int next = RowAfterLine(text, row);
    const std::string bytes = Join(text, row, next, false);
    for (std::size_t at = 0, length; (length = CharacterLength(bytes, at)) && found.size() < most; at += length) {
      if (static_cast<unsigned char>(bytes[at]) < 0x80) continue;
      const std::string character = bytes.substr(at, length);
      if (!seen.insert(character).second) continue;
      bool lost = false;
      converter.FromInternal(character, &lost);
      if (lost) found.push_back({character, line});
    }
    row = next;
  }
  return found;
}

int FindBinaryLine(const RowStore& text) {
  for (int row = 0; row < text.Count(); ++row)
    if (JConvert::HasBinaryControl(text.Text(row))) return text.LinesBefore(row) + 1;
  return 0;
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
