#pragma once

#include <string>
#include <string_view>

namespace vexlor {

// What a message names, as a scan format takes it out of its text.
struct ScannedPlace {
  std::string file;
  int line = 0;
  std::string base;  // a file whose folder the first one is meant from
};

// Reads a text by a format such as "%[^(](%d):%*s". It comes from project files, so it can name up to three things in
// this order: a text, a number, a text. A format that asks for anything else finds nothing.
ScannedPlace ScanPlace(std::string_view text, std::string_view format);

}  // namespace vexlor
