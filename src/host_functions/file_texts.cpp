/*
 * Turns the bytes of a file into the program's text and back. FindFileCodes settles the character
 * code and line break as one value, which the two conversions then take. Writing starts by reading
 * the file that is there, because its code, its line ends and its byte order mark decide how the
 * new text is stored.
 */
#include "host_functions/file_texts.h"

#include "foundation/character_codes.h"
#include "foundation/file_helpers.h"
#include "platform/read_file.h"
#include "platform/safe_file.h"
#include "platform/text.h"
#include "script/host.h"

namespace vexlor {

using namespace JConvert;

uint16_t FindFileCodes(std::string_view bytes) {
  // A local converter, so that the line break chosen for new files stays out of the host's
  // settings.
  TTextConverter converter = SessionInterpreter::Host().Converter();
  converter.NewFileLineBreak = JRI_CRLF;
  const uint16_t codes = DetectTextCodes(bytes);
  converter.Settle(codes, bytes);
  // Bytes that show no code beyond ASCII are taken as Shift-JIS, so that Japanese text can be
  // added to them later; the line break is still the one that the converter has settled on.
  return CodeOf(codes) <= JCI_ASCII ? JRPair(JCI_SJIS, converter.LineBreak) : converter.Codes();
}

std::string FromFileText(std::string_view bytes, uint16_t codes) {
  const uint8_t code = CodeOf(codes);
  // The mark is no part of the text. WriteFileText puts it back from the old bytes.
  bytes.remove_prefix(BOMText(CheckBOM(bytes)).size());
  if (code == JCI_UTF8) return FromUtf8(bytes);
  return FromStored(code == JCI_SJIS ? FromShiftJis(bytes) : FileToInner(bytes, code));
}

std::string ToFileText(std::string_view text, uint16_t codes) {
  bool lost = false;
  // The first attempt only tells whether a character was lost. If one was, the whole text is
  // converted again from its stored form, which FromStored undoes when the file is read.
  std::string bytes = InnerToFile(text, codes, &lost);
  return lost ? InnerToFile(ToStored(text), codes) : bytes;
}

std::string ReadFileText(std::string_view path) {
  const std::string bytes = ReadWholeFile(path);
  return FromFileText(bytes, FindFileCodes(bytes));
}

void WriteFileText(std::string_view path, std::string_view text) {
  // This must come before the write, which replaces the bytes that are examined here. A missing
  // file counts as an empty one.
  const std::string before = FileExists(path) ? ReadWholeFile(path) : std::string();
  WriteFileSafely(path, std::string(BOMText(CheckBOM(before))) + ToFileText(text, FindFileCodes(before)));
}

}  // namespace vexlor
