/*
 * Searches, substitutes, translates and splits double-byte text with regular expressions, and
 * reads commands such as "s/a/b/g" into an expression, a replacement and modifier bits. The calls
 * of an object pass through one frame, which takes the shared lock when asked to and turns an
 * error of the engine into -1 and a message. Inside it an expression is looked up in a small ring
 * of compiled ones, and the match goes into a member that the next search overwrites. A compiled
 * expression is handed out as a reference into that ring, so it must be used up before the next
 * lookup or change of size.
 */
#include "foundation/reg_exp.h"

#include <mutex>

#include "foundation/remembered.h"
#include "foundation/text_helpers.h"
#include "foundation/tool_macros.h"
#include "platform/registry.h"
#include "platform/text.h"

namespace vexlor {

namespace {

// The place of a letter is the number of its bit in BRegExpModifier, so the order here and the
// values there must change together: "i" is at 2, and 1 << 2 is bmIgnoreCase.
constexpr std::string_view modifierLetters = "kgimcdsxe";

struct Settings {
  bool lock;
  std::string operators;
  BRegExpModifiers modifiers;
};

// Read once; nothing in the program changes them.
const Settings& GetSettings() {
  static const Settings settings = [] {
    const RegistryIniFile file(RememberedKey());
    return Settings{!file.ReadBool("BRegExp", "NoLock", true), file.ReadString("BRegExp", "OpChars", ".*+?^$|(){}[]\\"),
                    StrToBRegExpModifiers(file.ReadString("BRegExp", "DefaultModifier", "k"))};
  }();
  return settings;
}

// One mutex for all objects, not one for each. Being recursive, it can be taken again by the
// thread that holds it.
std::recursive_mutex& BRegExpLock() {
  static std::recursive_mutex lock;
  return lock;
}

// "m#expression#letters", "s/expression/replacement/letters" and the like, taken apart.
struct Command {
  // These are views into the text that was parsed, which must outlive the command.
  std::string_view pattern, replacement;
  BRegExpModifiers modifiers = 0;
};

// The letter in front may be missing, and the first character after it, even a double-byte one, is
// the delimiter. "s#a\#b#c#g" gives the pattern "a\#b" with its backslash kept, the replacement
// "c" and bmGlobal.
Command ParseCommand(std::string_view text, bool substitutes) {
  if (!text.empty() && text[0] == (substitutes ? 's' : 'm')) text.remove_prefix(1);
  const std::string_view delimiter = text.substr(0, CharacterLength(text, 0));
  text.remove_prefix(delimiter.size());
  // The text up to the next delimiter; one behind a backslash belongs to the text.
  auto part = [&] {
    for (size_t at = 0; at < text.size(); at += CharacterLength(text, at)) {
      if (text.substr(at).starts_with(delimiter)) {
        const std::string_view found = text.substr(0, at);
        text.remove_prefix(at + delimiter.size());
        return found;
      }
      // Skips the backslash, and the loop then steps over the whole character behind it. Since the
      // loop stops only at the beginnings of characters, a trail byte that equals a backslash is
      // not taken for one.
      if (text[at] == '\\' && at + 1 < text.size()) ++at;
    }
    throw ERegexError("unterminated expression");
  };
  if (delimiter.empty()) throw ERegexError("empty command");
  Command command;
  command.pattern = part();
  if (substitutes) command.replacement = part();
  command.modifiers = StrToBRegExpModifiers(text);
  return command;
}

// Of "/expression/letters" or a bare expression, for which these modifiers hold.
Command ParsePattern(std::string_view text, BRegExpModifiers modifiers) {
  // Goes back over the letters, so that `last` ends up just behind a possible closing slash: 4 for
  // "/a+/i". A lone "/" stays a bare expression.
  size_t last = text.size();
  while (last > 1 && text[last - 1] >= 'a' && text[last - 1] <= 'z') --last;
  // After an odd number of backslashes the last slash is escaped and closes nothing, as in "/a\/".
  const bool complete = last > 1 && text[0] == '/' && text[last - 1] == '/' &&
                        EndingBackslashes(text.substr(0, last - 1)).size() % 2 == 0;
  if (complete) return ParseCommand(text, false);
  // In the modifiers of an object "s" is meant for translations. Left in, it would make "." match
  // line breaks.
  return {text, {}, static_cast<BRegExpModifiers>(modifiers & ~bmSqueeze)};
}

bool IsDigit(std::string_view text, size_t at) {
  return at < text.size() && text[at] >= '0' && text[at] <= '9';
}

// Packs the bytes with the first one highest, so 0x82 0xA0 becomes 0x82A0 and codes compare in the
// order of the code page. The byte must be unsigned, or the sign of a lead byte would fill the
// upper bits.
uint64_t CodeOf(std::string_view character) {
  uint64_t code = 0;
  for (unsigned char byte : character) code = code << 8 | byte;
  return code;
}

// The reverse of CodeOf, for up to six bytes: leading zero bytes are left out, but the lowest byte
// is written even when it is 0.
void AppendCode(std::string& text, uint64_t code) {
  for (int shift = 40; shift > 0; shift -= 8)
    if (code >> shift) text += static_cast<char>(code >> shift);
  text += static_cast<char>(code);
}

// Keeps the numbers in a range that are no characters, such as 0x8300 between two rows of kana,
// out of the list.
bool IsCode(uint64_t code) {
  return code < 0x100 ? !IsLeadByte(code) : IsLeadByte(code >> 8) && IsTrailByte(code);
}

// The characters of a translation list, in which "a-z" is a range.
std::vector<uint64_t> ReadList(std::string_view text) {
  std::vector<uint64_t> list;
  bool range = false;
  for (size_t at = 0; at < text.size();) {
    // A "-" stands for itself at the beginning, at the end and as the end of a range.
    if (text[at] == '-' && !list.empty() && !range && at + 1 < text.size()) {
      range = true;
      ++at;
      continue;
    }
    uint64_t code;
    if (text[at] == '\\') {
      code = CodeOf(ReadEscape(text, at));
    } else {
      const size_t length = CharacterLength(text, at);
      code = CodeOf(text.substr(at, length));
      at += length;
    }
    if (range) {
      // Beyond two bytes a range may only end where it began, which also bounds the loop below.
      if (code < list.back() || (code > 0xFFFF && code != list.back()))
        throw ERegexError("invalid range in a translation list");
      for (uint64_t next = list.back() + 1; next < code; ++next)
        if (IsCode(next)) list.push_back(next);
    }
    if (!range || code != list.back()) list.push_back(code);
    range = false;
  }
  return list;
}

}  // namespace

// Advances by at least 1 even at the end of the text, so a loop that runs while the place is <=
// size() comes to its end.
size_t NextCharacter(std::string_view text, size_t at) {
  return at + (text.substr(at).starts_with("\r\n") ? 2 : std::max<size_t>(CharacterLength(text, at), 1));
}

BRegExpModifiers StrToBRegExpModifiers(std::string_view letters) {
  BRegExpModifiers modifiers = 0;
  for (char letter : letters)
    if (const size_t bit = modifierLetters.find(letter); bit != modifierLetters.npos) modifiers |= 1 << bit;
  return modifiers;
}

// Letters come out in the order of the table, each once: "ig" becomes "gi".
std::string BRegExpModifiersToStr(BRegExpModifiers modifiers) {
  std::string letters;
  for (size_t bit = 0; bit < modifierLetters.size(); ++bit)
    if (modifiers >> bit & 1) letters += modifierLetters[bit];
  return letters;
}

bool HasRegExpOperators(std::string_view text) {
  for (size_t at = 0; at < text.size();) {
    const size_t length = CharacterLength(text, at);
    if (length == 1 && GetSettings().operators.find(text[at]) != std::string::npos) return true;
    at += length;
  }
  return false;
}

// Takes only what is certain and gives up with an empty list where the rest can't be judged.
// "ab+c(d)ef?" gives "ab", "c" and "e": "b" is there at least once, the group is passed over and
// "f" may be missing.
std::vector<std::string> LiteralsOfRegExp(std::string_view pattern) {
  std::vector<std::string> literals;
  std::string run;
  auto endRun = [&] {
    if (!run.empty()) literals.push_back(std::exchange(run, {}));
  };
  int depth = 0;
  bool japanese = false;  // what the run is made of
  bool inClass = false;
  for (size_t at = 0; at < pattern.size();) {
    const size_t length = CharacterLength(pattern, at);
    std::string_view character = pattern.substr(at, length);
    at += length;
    bool literal = length > 1 || !std::strchr(".*+?^$|(){}[]\\", character[0]);
    if (character == "\\" && at < pattern.size()) {
      character = pattern.substr(at, CharacterLength(pattern, at));
      at += character.size();
      literal = character.size() == 1 && std::ispunct(static_cast<unsigned char>(character[0]));
      // A reference, a quotation or a number may go on behind its letter.
      if (!literal && !std::strchr("bBdDsSwWtnrf", character[0])) return {};
    } else if (inClass) {
      if (character == "[" && pattern.substr(at).starts_with(':')) return {};
      inClass = character != "]";
      continue;
    } else if (character == "[") {
      endRun();
      inClass = true;
      // These stand for themselves at the beginning.
      if (pattern.substr(at).starts_with('^')) ++at;
      if (pattern.substr(at).starts_with(']')) ++at;
      if (pattern.substr(at).starts_with("[:")) return {};
      continue;
    } else if (character == "{") {  // how often, not a text
      // Without a closing brace the rest of the pattern is skipped.
      at = std::min(pattern.find('}', at), pattern.size() - 1) + 1;
    } else if (character == "|" && depth == 0) {
      // No alternative has to match, so no text is certain. Within a group this doesn't matter, as
      // nothing is taken from there.
      return {};
    } else if (character == "(") {
      if (pattern.substr(at).starts_with('?') && !pattern.substr(at).starts_with("?:")) return {};
      ++depth;
    } else if (character == ")") {
      --depth;
    }
    // Escapes within a class get this far, so that "\]" doesn't end it.
    if (inClass) continue;
    if (!literal || depth > 0) {
      endRun();
      continue;
    }
    if (japanese != (character[0] < 0)) endRun();
    japanese = character[0] < 0;
    const char next = at < pattern.size() ? pattern[at] : '\0';
    if (next == '*' || next == '?' || next == '{') {
      endRun();  // this character need not be there
    } else {
      run += character;
      // More of the same character may follow: "ab+c" matches "abbc", which holds "ab" but not
      // "abc".
      if (next == '+') endRun();
    }
  }
  endRun();
  return literals;
}

// Four of the modifiers concern the engine, and the mask in Compiled must name the same ones. The
// others are up to the callers.
Regex CompileRegExp(std::string_view pattern, BRegExpModifiers modifiers) {
  return {pattern,
          {.ignoreCase = (modifiers & bmIgnoreCase) != 0,
           .lineAnchors = (modifiers & bmMultiLine) != 0,
           .dotMatchesAll = (modifiers & bmSqueeze) != 0,
           .extended = (modifiers & bmExtended) != 0}};
}

Regex RegexOfPattern(std::string_view text) {
  const Command command = ParsePattern(text, 0);
  return CompileRegExp(command.pattern, command.modifiers);
}

std::string ReplacementOf(const RegexMatch& match, std::string_view text, std::string_view replacement) {
  std::string result;
  auto group = [&](size_t number) {
    // A group that doesn't exist or took no part in the match adds nothing.
    if (number < match.size() && match[number].begin >= 0)
      result += text.substr(match[number].begin, match[number].end - match[number].begin);
  };
  for (size_t at = 0; at < replacement.size();) {
    const char character = replacement[at];
    const bool digit = IsDigit(replacement, at + 1) && replacement[at + 1] != '0';
    // At most three digits are taken, so the number can't overflow. "${10}" is the group 10, while
    // "${1234}" is copied as text.
    size_t end = at + 2;  // of "${1"
    while (IsDigit(replacement, end) && end < at + 5) ++end;
    const bool braced =
        end > at + 2 && replacement.substr(at).starts_with("${") && replacement.substr(end).starts_with('}');
    if (character == '$' && replacement.substr(at).starts_with("$&")) {
      group(0);
      at += 2;
    } else if (character == '$' && digit) {
      size_t number = replacement[at + 1] - '0';
      at += 2;
      // "$12" is the group 1 and a "2" where there are fewer than twelve.
      if (IsDigit(replacement, at) && number * 10 + (replacement[at] - '0') < match.size())
        number = number * 10 + (replacement[at++] - '0');
      group(number);
    } else if (braced) {
      group(std::stoul(std::string(replacement.substr(at + 2, end - at - 2))));
      at = end + 1;
    } else if (character == '\\' && digit && !IsDigit(replacement, at + 2)) {
      // With a second digit, as in "\12", it is no group but is left to ReadEscape.
      group(replacement[at + 1] - '0');
      at += 2;
    } else if (character == '\\') {
      result += ReadEscape(replacement, at);
    } else {
      const size_t length = CharacterLength(replacement, at);
      result += replacement.substr(at, length);
      at += length;
    }
  }
  return result;
}

std::string BRegExpStatusText() {
  return Regex::Version() + (GetSettings().lock ? "" : " (NoLock)");
}

TBRegExp& GlobalBRegExp() {
  // Locks whatever the settings say, as callers on several threads may share it.
  static TBRegExp shared = [] {
    TBRegExp object(2);
    object.Lock = true;
    return object;
  }();
  return shared;
}

// At least one slot is needed, since the cursor is taken modulo the size.
TBRegExp::TBRegExp(int cacheSize)
    : Lock(GetSettings().lock), cache_(std::max(cacheSize, 1)), modifier_(GetSettings().modifiers) {}

TBRegExp::TBRegExp(const TBRegExp& other) : Lock(other.Lock), cache_(other.cache_.size()), modifier_(other.modifier_) {}

void TBRegExp::SetCacheSize(int count) {
  const std::lock_guard lock(BRegExpLock());
  if (const size_t size = std::max(count, 1); size != cache_.size()) {
    cache_.clear();
    cache_.resize(size);
    // The old cursor could lie behind the end of a smaller cache.
    cursor_ = 0;
  }
}

// A hit leaves the cursor on its slot and a miss fills the one after it, so with two slots the
// expression used last survives. Compiling comes before the slot is touched: when it throws, the
// cache is as it was.
const Regex& TBRegExp::Compiled(std::string_view pattern, BRegExpModifiers modifiers) {
  modifiers &= bmIgnoreCase | bmMultiLine | bmSqueeze | bmExtended;
  for (size_t tried = 0; tried < cache_.size(); ++tried) {
    const CacheSlot& slot = cache_[cursor_];
    // An unused slot would otherwise equal an empty pattern without modifiers.
    if (slot.regex && slot.modifiers == modifiers && slot.pattern == pattern) return *slot.regex;
    cursor_ = (cursor_ + 1) % cache_.size();
  }
  Regex regex = CompileRegExp(pattern, modifiers);
  cursor_ = (cursor_ + 1) % cache_.size();
  cache_[cursor_] = {std::string(pattern), modifiers, std::move(regex)};
  return *cache_[cursor_].regex;
}

// Other exceptions than ERegexError pass through. The last error isn't cleared by a success, so it
// tells something about this call only after -1.
template <class Work>
int TBRegExp::Run(Work work) {
  std::unique_lock lock(BRegExpLock(), std::defer_lock);
  if (Lock || GetSettings().lock) lock.lock();
  gaveUp_ = false;
  try {
    return work();
  } catch (const ERegexError& error) {
    lastError_ = error.Message();
    gaveUp_ = dynamic_cast<const ERegexLimit*>(&error) != nullptr;
    return -1;
  }
}

int TBRegExp::Find(std::string_view pattern, BRegExpModifiers modifiers, std::string_view target, int start,
                   int& position, int& length) {
  // Set first, so that both are 0 after an error, too. "b" in "abc" gives position 2 and length 1;
  // an empty match counts as found, with length 0.
  position = length = 0;
  if (start < 1 || !Compiled(pattern, modifiers).Search(target, start - 1, match_)) return 0;
  position = match_[0].begin + 1;
  length = match_[0].end - match_[0].begin;
  return 1;
}

int TBRegExp::MatchEx(std::string_view pattern, std::string_view target, int start, int& position, int& length) {
  return Run([&] { return Find(pattern, modifier_ & ~bmSqueeze, target, start, position, length); });
}

int TBRegExp::MatchPattern(std::string_view text, std::string_view target, int& position, int& length) {
  return Run([&] {
    const Command command = ParsePattern(text, modifier_);
    return Find(command.pattern, command.modifiers, target, 1, position, length);
  });
}

// Builds the result apart and leaves the text as it is until the end, because the matches refer to
// it and a search may throw.
int TBRegExp::Substitute(std::string_view pattern, std::string_view replacement, BRegExpModifiers modifiers,
                         std::string& text, int start) {
  if (start < 1) return 0;
  const Regex& regex = Compiled(pattern, modifiers);
  std::string result;
  int count = 0;
  size_t copied = 0;
  for (size_t from = start - 1; from <= text.size() && regex.Search(text, from, match_);) {
    const RegexRange found = match_[0];
    result.append(text, copied, found.begin - copied);
    result += ReplacementOf(match_, text, replacement);
    copied = found.end;
    ++count;
    if (!(modifiers & bmGlobal)) break;
    // After an empty match the search must move on by a character, or it would find the same place
    // forever. "x*" replaced by "-" turns "abc" into "-a-b-c-".
    from = found.end > found.begin ? found.end : NextCharacter(text, found.end);
  }
  if (count) text = std::move(result.append(text, copied));
  return count;
}

int TBRegExp::SubstEx(std::string_view pattern, std::string_view replacement, std::string& text, int start) {
  return Run([&] { return Substitute(pattern, replacement, modifier_ & ~bmSqueeze, text, start); });
}

// The letters of the command alone count here, not the modifiers of the object; without "g" one
// match is replaced.
int TBRegExp::SubstCommand(std::string_view command, std::string& text) {
  return Run([&] {
    const Command parts = ParseCommand(command, true);
    return Substitute(parts.pattern, parts.replacement, parts.modifiers, text, 1);
  });
}

int TBRegExp::Trans(std::string_view from, std::string_view to, std::string& text) {
  return Run([&] {
    const std::vector<uint64_t> sources = ReadList(from);
    std::vector<uint64_t> targets = ReadList(to);
    // With no list to translate into, characters become themselves, which serves to count them or
    // to squeeze repeats.
    if (targets.empty() && !(modifier_ & bmDelete)) targets = sources;
    std::unordered_map<uint64_t, size_t> places;
    // Of a character listed twice the first place holds, as emplace keeps what is there.
    for (size_t at = 0; at < sources.size(); ++at) places.emplace(sources[at], at);

    std::string result;
    int count = 0;
    std::optional<uint64_t> last;  // the translation just written
    for (size_t at = 0; at < text.size();) {
      const size_t length = CharacterLength(text, at);
      const uint64_t code = CodeOf(std::string_view(text).substr(at, length));
      at += length;
      const auto place = places.find(code);
      // Passes over listed characters with bmComplement and unlisted ones without it.
      if ((place != places.end()) == ((modifier_ & bmComplement) != 0)) {
        AppendCode(result, code);
        last.reset();
        continue;
      }
      ++count;
      // Behind the end of the targets a character is deleted with bmDelete and otherwise gets the
      // last target: from "a-c" to "xy", "c" becomes "y". A complement has no places, so it counts
      // as behind the end.
      const size_t index = place == places.end() ? targets.size() : place->second;
      if (index >= targets.size() && (modifier_ & bmDelete)) continue;
      // Only a complement without a list of its own leaves characters as they are.
      const uint64_t target = place == places.end() && to.empty() ? code : targets[std::min(index, targets.size() - 1)];
      if (!(modifier_ & bmSqueeze) || last != target) AppendCode(result, target);
      last = target;
    }
    text = std::move(result);
    return count;
  });
}

int TBRegExp::Split(std::string_view pattern, std::string_view text, std::vector<std::string>& list) {
  return Run([&] {
    const Regex& regex = Compiled(pattern, modifier_ & ~bmSqueeze);
    std::vector<std::string> pieces;
    size_t start = 0;
    for (size_t from = 0; from < text.size() && regex.Search(text, from, match_);) {
      const auto begin = static_cast<size_t>(match_[0].begin), end = static_cast<size_t>(match_[0].end);
      if (end == begin) {
        // Nothing is cut off before the first character and behind the last one.
        if (begin >= text.size()) break;
        from = NextCharacter(text, begin);
        // A cut right at the start of the piece would only yield an empty one. "x*" splits "ab"
        // into "a" and "b".
        if (begin == start) continue;
      } else {
        from = end;
      }
      pieces.emplace_back(text.substr(start, begin - start));
      for (size_t group = 1; group < match_.size(); ++group) {
        const RegexRange range = match_[group];
        // A group without a match still gets an empty piece, so the groups keep their places.
        pieces.emplace_back(range.begin < 0 ? std::string_view() : text.substr(range.begin, range.end - range.begin));
      }
      start = end;
    }
    pieces.emplace_back(text.substr(start));
    while (!pieces.empty() && pieces.back().empty()) pieces.pop_back();
    // Appended once all has gone well, so an error leaves the list alone. Empty pieces at the end
    // are gone by now: "a,b,," gives 2 pieces, an empty text 0.
    list.insert(list.end(), pieces.begin(), pieces.end());
    return static_cast<int>(pieces.size());
  });
}

// Classes aren't tracked, so "[*+]" gives false as well.
bool SeesOnlyItsLine(std::string_view pattern) {
  for (size_t at = 0; at + 1 < pattern.size(); at += std::max<size_t>(CharacterLength(pattern, at), 1)) {
    const char next = pattern[at + 1];
    switch (pattern[at]) {
      case '(':
        if (next == '?' && !pattern.substr(at).starts_with("(?:")) return false;
        break;
      case '\\':
        if (std::string_view("AzZGKB").find(next) != std::string_view::npos) return false;
        // Steps over the escaped character, so that in "\\A" the "A" is not read as an anchor.
        ++at;
        break;
      case '*':
      case '+':
      case '?':
      case '}':
        // A possessive repeat gives nothing back: with more lines behind, it could run past the
        // line break and miss the match it finds in the line alone.
        if (next == '+') return false;
        break;
    }
  }
  return true;
}

}  // namespace vexlor
