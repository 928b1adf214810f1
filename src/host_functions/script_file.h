#pragma once

#include <cstdint>
#include <cstdio>
#include <memory>
#include <string>
#include <string_view>

namespace vexlor {

// A new file of the user's own under a name that nobody had: its descriptor, or -1.
int CreateTemporaryFile(std::string& name);

// A file as fopen gives it to scripts. Unless it was opened as binary, its lines end in one "\n" inside, and outside as
// they did before, as its texts keep their code.
class ScriptFile {
 public:
  // Null when the file can't be opened.
  static std::unique_ptr<ScriptFile> Open(std::string_view name, std::string_view mode);
  static std::unique_ptr<ScriptFile> OpenTemporary();  // ends with its file
  ~ScriptFile();
  ScriptFile(const ScriptFile&) = delete;
  ScriptFile& operator=(const ScriptFile&) = delete;

  int GetByte();  // -1 at the end
  bool PutByte(char byte);
  size_t Read(char* bytes, size_t count);
  size_t Write(std::string_view bytes);
  std::string ReadLine();  // with its "\n"
  bool WriteText(std::string_view text);
  // False when something written before never reached the disk.
  bool Close();

  FILE* Stream() const { return stream_; }

 private:
  ScriptFile(FILE* stream, bool isText, uint16_t codes) : stream_(stream), isText_(isText), codes_(codes) {}
  FILE* stream_;
  const bool isText_;
  const uint16_t codes_;
  char last_ = '\0';  // written; the editor's lines bring their CR along
  std::string temporaryName_;
};

}  // namespace vexlor
