#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "foundation/settings_store.h"

namespace vexlor {

// The text form of settings, shared by the tree and its journal: "\" stands before the delimiters, and a character's
// second byte is never taken for one of them.
std::string EscapeConfigText(std::string_view text, std::string_view delimiters);

uint64_t ParseConfigHex(std::string_view text, int mostDigits);  // as far as there are digits
int32_t ParseConfigInteger(std::string_view text);               // 0 when it is no 32-bit number

std::string WriteConfigTree(const TORVConfigElement& root, bool pretty);

// Reads a tree and then its journal from one text.
class SettingsReader {
 public:
  SettingsReader(TORVConfigFile& file, std::string_view text) : file_(file), text_(text) {}

  // Raises for what the tree refuses, as two values of one name, and for a merge conflict; anything else that is wrong
  // is passed over. False when the text ends before the tree does.
  bool ReadTree();
  // The number of commands. It ends at the first that cannot be read; AtEnd tells whether there was one.
  int ReplayJournal();
  bool AtEnd() { return Peek() < 0; }
  bool WasPretty() const { return pretty_; }

 private:
  int Peek();                // the next character after blanks and comments, -1 at the end
  bool Skip(char expected);  // takes it when it comes next
  std::string ReadText(char end, char never = '\0');
  uint64_t ReadHex(int mostDigits);
  int32_t ReadInteger();
  std::string ReadPieces(char quote);
  ConfigContent ReadContent();
  bool ReplayCommand();

  TORVConfigFile& file_;
  std::string_view text_;
  size_t at_ = 0;
  bool pretty_ = false;
};

}  // namespace vexlor
