#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/regex.h"

namespace vexlor {

// The letters behind an expression, one bit each.
enum BRegExpModifier : uint16_t {
  bmKanji = 0x001,       // k: texts hold double-byte characters; they always do here
  bmGlobal = 0x002,      // g: substitute every match
  bmIgnoreCase = 0x004,  // i
  bmMultiLine = 0x008,   // m: "^" and "$" match at line breaks
  bmComplement = 0x010,  // c: translate the characters that are not listed
  bmDelete = 0x020,      // d: delete characters without a translation
  bmSqueeze = 0x040,     // s: write repeated translations once; in an expression "." matches line breaks
  bmExtended = 0x080,    // x: blanks and comments in the expression are skipped
  bmEvaluate = 0x100     // e: has no effect
};
using BRegExpModifiers = uint16_t;

BRegExpModifiers StrToBRegExpModifiers(std::string_view letters);
std::string BRegExpModifiersToStr(BRegExpModifiers modifiers);

// Whether a text is more than plain text when it is taken for an expression.
bool HasRegExpOperators(std::string_view text);
// Whether an expression that matches within a line also matches there when the lines around it are searched, too.
bool SeesOnlyItsLine(std::string_view pattern);
// Texts that every match of the expression holds, for quick searches; none when there are none to be seen. Each is
// either all ASCII or has none in it.
std::vector<std::string> LiteralsOfRegExp(std::string_view pattern);
// The place behind the character at `at`, a line break being one; that is where a search goes on after an empty match.
size_t NextCharacter(std::string_view text, size_t at);
// For many texts, taken apart once: an expression, and one that may be written "/expression/letters". Both throw
// ERegexError.
Regex CompileRegExp(std::string_view pattern, BRegExpModifiers modifiers);
Regex RegexOfPattern(std::string_view text);
// What takes the place of a match: "$&" is the match, "$1", "${1}" and "\\1" a group, "\\n" and the like are
// characters.
std::string ReplacementOf(const RegexMatch& match, std::string_view text, std::string_view replacement);
// The engine's version, for the status line.
std::string BRegExpStatusText();

// Regular expressions as search, tag jumps, plug-ins and scripts use them. Results: above 0 found, 0 nothing found,
// below 0 an error, which LastError tells. Positions count bytes from 1. An object belongs to one thread unless
// its Lock is on.
class TBRegExp {
 public:
  // Keeps that many compiled expressions.
  explicit TBRegExp(int cacheSize);
  // The same settings, with a cache of its own.
  TBRegExp(const TBRegExp& other);
  TBRegExp& operator=(const TBRegExp&) = delete;

  int CacheSize() const { return static_cast<int>(cache_.size()); }
  void SetCacheSize(int count);
  BRegExpModifiers GetModifier() const { return modifier_; }
  void SetModifier(BRegExpModifiers modifier) { modifier_ = modifier; }
  const std::string& LastError() const { return lastError_; }
  // The last call has ended because the expression was too complicated for the text.
  bool GaveUp() const { return gaveUp_; }
  std::string Version() const { return Regex::Version(); }

  int Match(std::string_view pattern, std::string_view target, int& position, int& length) {
    return MatchEx(pattern, target, 1, position, length);
  }
  // Searches from a position on.
  int MatchEx(std::string_view pattern, std::string_view target, int start, int& position, int& length);
  // The text is "/expression/letters" or a bare expression.
  int MatchPattern(std::string_view text, std::string_view target, int& position, int& length);

  int Subst(std::string_view pattern, std::string_view replacement, std::string& text) {
    return SubstEx(pattern, replacement, text, 1);
  }
  int SubstEx(std::string_view pattern, std::string_view replacement, std::string& text, int start);
  // A complete command: "s/expression/replacement/letters".
  int SubstCommand(std::string_view command, std::string& text);

  int Trans(std::string_view from, std::string_view to, std::string& text);
  // Appends the pieces between the matches, and the groups of each match. The result is their number.
  int Split(std::string_view pattern, std::string_view text, std::vector<std::string>& list);

  // Set for an object that several threads use.
  bool Lock = false;

 private:
  struct CacheSlot {
    std::string pattern;
    BRegExpModifiers modifiers = 0;
    std::optional<Regex> regex;
  };

  const Regex& Compiled(std::string_view pattern, BRegExpModifiers modifiers);
  int Find(std::string_view pattern, BRegExpModifiers modifiers, std::string_view target, int start, int& position,
           int& length);
  int Substitute(std::string_view pattern, std::string_view replacement, BRegExpModifiers modifiers, std::string& text,
                 int start);
  // Runs the work under the lock; an error of the engine gives -1.
  template <class Work>
  int Run(Work work);

  std::vector<CacheSlot> cache_;
  size_t cursor_ = 0;
  BRegExpModifiers modifier_;
  std::string lastError_;
  bool gaveUp_ = false;
  RegexMatch match_;
};

// The object for everyone who has none of his own.
TBRegExp& GlobalBRegExp();

}  // namespace vexlor
