// Files as C programs use them.

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>

#include "host_functions/binding.h"
#include "host_functions/date_values.h"
#include "host_functions/families.h"
#include "host_functions/script_file.h"
#include "platform/text.h"

namespace vexlor {

namespace {

// Both fclose and the clean-up action of a temporary file end here. The handle is removed while
// the address still belongs to this file, and the result of closing is kept because the object is
// gone when it is returned.
int32_t Close(ScriptFile* file) {
  Handles().Remove(file);
  const bool closed = file->Close();
  delete file;
  return closed ? 0 : -1;
}

ScriptFile* OpenTemporary(Layer& layer) {
  ScriptFile* const file = ScriptFile::OpenTemporary().release();
  // The layer keeps an action that closes the file, in case the script doesn't. A file that could
  // not be opened is not entered, and the script gets null.
  if (file) layer.openedByScripts[file] = [file] { Close(file); };
  return file;
}

int32_t CloseFile(Layer& layer, ScriptFile* file) {
  if (!file) return -1;
  // The action must be dropped before the file is deleted, or it would later close an object that
  // no longer exists.
  layer.openedByScripts.erase(file);
  return Close(file);
}

// The number of whole items that `move` has moved.
template <class Move>
int32_t MoveItems(size_t room, int32_t size, int32_t count, const char16_t* message, Move move) {
  // A size of 0 must not reach the division below, and a negative product would turn into a huge
  // number of bytes. Such calls move nothing.
  if (size <= 0 || count <= 0) return 0;
  // Multiplied in 64 bits: 65536 items of 65536 bytes are 4294967296 bytes, which 32 bits can't
  // hold, so the test against the room would be wrong.
  const int64_t bytes = int64_t{size} * count;
  if (bytes > static_cast<int64_t>(room)) throw ERangeError(FromUnicode(message));
  // An item that was moved in part doesn't count: with a size of 4, 10 bytes moved give 2.
  return static_cast<int32_t>(move(static_cast<size_t>(bytes)) / size);
}

// Reads into the memory that the buffer already has and never makes it longer. After a short read,
// the rest of the buffer keeps its old bytes.
int32_t Read(std::string& buffer, int32_t size, int32_t count, ScriptFile& file) {
  return MoveItems(buffer.size(), size, count,
                   u"fread の読み込みバイトサイズが配列変数のサイズをオーバーフローしています。"
                   u"事前に配列変数のバッファを確保してください。",
                   [&](size_t bytes) { return file.Read(buffer.data(), bytes); });
}

int32_t Write(std::string_view buffer, int32_t size, int32_t count, ScriptFile& file) {
  return MoveItems(buffer.size(), size, count,
                   u"fwrite の書き込みバイトサイズが配列変数のサイズをオーバーフローしています。",
                   [&](size_t bytes) { return file.Write(buffer.substr(0, bytes)); });
}

// Asks the system about the open descriptor, so the reading position stays where it is.
int32_t Length(ScriptFile& file) {
  struct stat status;
  return fstat(fileno(file.Stream()), &status) == 0 ? static_cast<int32_t>(status.st_size) : -1;
}

int32_t LastWrite(ScriptFile& file) {
  struct stat status;
  if (fstat(fileno(file.Stream()), &status) != 0) return -1;
  return ToFileDate(QDateTime::fromSecsSinceEpoch(status.st_mtime));
}

int32_t SetLastWrite(ScriptFile& file, int32_t fileDate) {
  const QDateTime time = FromFileDate(fileDate);
  // What still waits in memory would change the time again.
  std::fflush(file.Stream());
  // UTIME_OMIT leaves the time of the last access alone. The date and time are put into a new
  // QDateTime, which takes them as local time.
  const timespec times[] = {{0, UTIME_OMIT}, {QDateTime(time.date(), time.time()).toSecsSinceEpoch(), 0}};
  // Failure gives the system's error number here, not -1 as in the functions around it.
  return futimens(fileno(file.Stream()), times) == 0 ? 0 : errno;
}

}  // namespace

void AddFiles() {
  Script("fopen", [](std::string_view name, std::string_view mode) { return ScriptFile::Open(name, mode).release(); });
  Script<OpenTemporary>("tmpfile");
  Script<CloseFile>("fclose");
  // The end is known only after a read has run into it, so the last byte can be read while this
  // still gives 0.
  Script("feof", [](ScriptFile& file) { return std::feof(file.Stream()) ? 32 : 0; });
  Script("fgetc", [](ScriptFile& file) { return int32_t{file.GetByte()}; });
  // Only the low byte is written and returned: 0x141 writes 0x41 and gives 65. A byte of 0xFF
  // gives 255, which stays distinct from the -1 of a failure.
  Script("fputc", [](int32_t character, ScriptFile& file) {
    return file.PutByte(static_cast<char>(character)) ? character & 0xFF : -1;
  });
  Script("fgets", [](ScriptFile& file) { return file.ReadLine(); });
  Script("fputs", [](std::string_view text, ScriptFile& file) { return file.WriteText(text) ? 0 : -1; });
  Script<Read>("fread");
  Script<Write>("fwrite");
  Script("fseek", [](ScriptFile& file, int32_t offset, int32_t origin) {
    return std::fseek(file.Stream(), offset, origin) == 0 ? 0 : -1;
  });
  Script("ftell", [](ScriptFile& file) { return static_cast<int32_t>(std::ftell(file.Stream())); });
  Script("rewind", [](ScriptFile& file) { std::rewind(file.Stream()); });
  Script<Length>("flength");
  // A size beyond the end makes the file longer, and the new part reads as zeros. The position in
  // the stream doesn't move.
  Script("fchsize",
         [](ScriptFile& file, int32_t size) { return ftruncate(fileno(file.Stream()), size) == 0 ? 0 : -1; });
  Script<LastWrite>("fgetdate");
  Script<SetLastWrite>("fsetdate");
}

}  // namespace vexlor
