#pragma once

#include <string>
#include <vector>

namespace vexlor {

class RowStore;
class SafeFile;
class TTextConverter;

// Reads a file in pieces, on all processors. The converter finds out the code, unless it is named; a binary file
// gives no text. The size of a piece is even.
RowStore ReadText(const std::string& fileName, std::string_view codeName, TTextConverter& converter,
                  std::size_t pieceSize = 1 << 19);

// Writes the text in the file's code, with the mark that the converter's policy asks for, and returns the MD5 of all
// that. With `trim` no line ends in blanks. `lost` as in TTextConverter::FromInternal. Where the lines don't all end
// as the converter says, `lineEnds` tells how (TEditorScreenStrings::LineEnds).
std::string WriteText(SafeFile& file, TTextConverter& converter, const RowStore& text, bool trim, bool& lost,
                      const std::string& lineEnds = {});

// The characters that the file's code cannot hold, each once, with its first line, counted from 1.
struct LostCharacter {
  std::string character;
  int line = 0;
};
std::vector<LostCharacter> FindLostCharacters(const TTextConverter& converter, const RowStore& text, std::size_t most);

// The first line, counted from 1, with a character by which the file would count as binary; 0 for none.
int FindBinaryLine(const RowStore& text);

// Whether the file's content has that digest; false when it cannot be read.
bool FileMatchesMD5(const std::string& fileName, const std::string& digest);

}  // namespace vexlor
