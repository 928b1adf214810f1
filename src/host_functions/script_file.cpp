/*
 * Gives scripts files in the manner of fopen and translates text on the way. Open turns a mode
 * string into flags for open and, for text, looks up the character code and line break in what the
 * file already holds. Text comes in through GetByte and goes out through PutByte one byte at a
 * time, while Read and Write pass binary data straight to the stream. ReadLine and WriteText add
 * the change of character code on top. Close ends the stream and removes a temporary file; the
 * destructor calls it too.
 */
#include "host_functions/script_file.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>

#include "foundation/character_codes.h"
#include "foundation/file_helpers.h"
#include "host_functions/file_texts.h"
#include "platform/errors.h"
#include "platform/paths.h"
#include "platform/read_file.h"
#include "platform/text.h"

namespace vexlor {

namespace {

// UTF-16 can't be read line by line here.
uint16_t CodesOf(const std::string& path) {
  // Stays empty when the file can't be read, so a file that is yet to be created gets its codes
  // from an empty text.
  std::string bytes;
  try {
    std::int64_t at = 0;
    bytes = JConvert::ReadTellingPart(FileReader(path), at);
  } catch (const Exception&) {  // opening it tells why
  }
  const uint16_t codes = FindFileCodes(bytes);
  return JConvert::CodeOf(codes) < JConvert::JCI_UTF16LE ? codes : JConvert::innerCodes;
}

}  // namespace

int CreateTemporaryFile(std::string& name) {
  const char* folder = std::getenv("TMP");
  if (!folder) folder = std::getenv("TEMP");
  const std::string start = (folder ? IncludeTrailingSlash(FromUtf8(folder)) : TempPath()) + "~tmp";
  // O_EXCL makes open fail with EEXIST when the name is taken, so after ~tmp1.$$$ comes ~tmp2.$$$.
  // Any other error ends the search with -1.
  for (int number = 1;; ++number) {
    name = start + std::to_string(number) + ".$$$";
    const int file = open(ToUtf8(name).c_str(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, 0600);
    if (file >= 0 || errno != EEXIST) return file;
  }
}

std::unique_ptr<ScriptFile> ScriptFile::Open(std::string_view name, std::string_view mode) {
  const bool update = mode.find('+') != mode.npos;
  int flags = update ? O_RDWR : mode.starts_with('r') ? O_RDONLY : O_WRONLY;
  std::string streamMode(mode.substr(0, 1));
  if (streamMode == "w") {
    flags |= O_CREAT | O_TRUNC;
  } else if (streamMode == "a") {
    flags |= O_CREAT | O_APPEND;
  } else if (streamMode != "r") {
    return nullptr;
  }
  if (update) streamMode += '+';
  const bool isText = mode.find('b') == mode.npos;
  // This has to come before the open below, as O_TRUNC would empty the file and its old codes
  // would be lost.
  const uint16_t codes = isText ? CodesOf(FullFileName(name)) : uint16_t{0};
  // A pipe without a partner must not hold us up.
  const int file = name.empty() ? -1 : open(ToUtf8(FullFileName(name)).c_str(), flags | O_CLOEXEC | O_NONBLOCK, 0666);
  struct stat status;
  if (file < 0) return nullptr;
  // Directories and pipes are refused here. The descriptor belongs to the stream only once fdopen
  // succeeds, so until then it must be closed by hand.
  FILE* const stream = fstat(file, &status) == 0 && !S_ISDIR(status.st_mode) && !S_ISFIFO(status.st_mode)
                           ? fdopen(file, streamMode.c_str())
                           : nullptr;
  if (!stream) {
    close(file);
    return nullptr;
  }
  return std::unique_ptr<ScriptFile>(new ScriptFile(stream, isText, codes));
}

std::unique_ptr<ScriptFile> ScriptFile::OpenTemporary() {
  std::string name;
  const int file = CreateTemporaryFile(name);
  if (file < 0) return nullptr;
  std::unique_ptr<ScriptFile> opened(new ScriptFile(fdopen(file, "w+"), false, 0));
  opened->temporaryName_ = name;
  return opened;
}

ScriptFile::~ScriptFile() {
  Close();
}

bool ScriptFile::Close() {
  if (!stream_) return false;
  // The stream is forgotten as it is closed, so a second call, such as the destructor's, returns
  // false and does nothing. fclose writes out what is still buffered, so its result tells of late
  // failures too.
  const bool closed = fclose(std::exchange(stream_, nullptr)) == 0;
  if (!temporaryName_.empty()) unlink(ToUtf8(temporaryName_).c_str());
  return closed;
}

int ScriptFile::GetByte() {
  const int byte = getc(stream_);
  if (!isText_ || byte != '\r') return byte;
  // A CR counts as part of a line end only when LF follows. Otherwise the byte after it goes back
  // for the next call; at the end of the file ungetc ignores EOF.
  const int next = getc(stream_);
  if (next == '\n') return '\n';
  ungetc(next, stream_);
  return '\r';
}

bool ScriptFile::PutByte(char byte) {
  // In a file whose breaks aren't LF, "a\n" goes out as "a\r\n". "a\r\n" stays as it is, because
  // last_ remembers the CR, even from an earlier call.
  const bool addsReturn = isText_ && byte == '\n' && last_ != '\r' && JConvert::BreakOf(codes_) != JConvert::JRI_LF;
  last_ = byte;
  if (addsReturn && putc('\r', stream_) == EOF) return false;
  return putc(static_cast<unsigned char>(byte), stream_) != EOF;
}

size_t ScriptFile::Read(char* bytes, size_t count) {
  if (!isText_) return fread(bytes, 1, count, stream_);
  size_t read = 0;
  // The count is tested before GetByte, or a byte would be taken from the stream and lost when the
  // buffer is full.
  for (int byte; read < count && (byte = GetByte()) != EOF; ++read) bytes[read] = static_cast<char>(byte);
  return read;
}

size_t ScriptFile::Write(std::string_view bytes) {
  if (!isText_) return fwrite(bytes.data(), 1, bytes.size(), stream_);
  // Counts the bytes given, not the CRs that PutByte adds, so WriteText can compare the result
  // with the size.
  size_t written = 0;
  while (written < bytes.size() && PutByte(bytes[written])) ++written;
  return written;
}

std::string ScriptFile::ReadLine() {
  std::string line;
  for (int byte; (byte = GetByte()) != EOF;) {
    line += static_cast<char>(byte);
    if (byte == '\n') break;
  }
  if (!isText_) return line;
  // The line end stays out of the conversion and is put back after it. An empty line thus gives
  // "\n", and only the end of the file gives an empty string.
  const bool ends = line.ends_with('\n');
  if (ends) line.pop_back();
  return FromFileText(line, codes_) + (ends ? "\n" : "");
}

bool ScriptFile::WriteText(std::string_view text) {
  const std::string bytes = isText_ ? ToFileText(text, codes_) : std::string(text);
  return Write(bytes) == bytes.size();
}

}  // namespace vexlor
