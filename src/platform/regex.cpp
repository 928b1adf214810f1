#include "platform/regex.h"

#include <oniguruma.h>
#include <time.h>

#include "platform/text.h"

namespace vexlor {

namespace {

// Together these end an expression that gets lost within about a second.
constexpr unsigned long mostRetries = 5'000'000;
constexpr unsigned mostStackEntries = 4'000'000;

// The engine counts its retries, but not how far each try reads, which matters in long texts. It can't be interrupted
// either. So it is told that the text has no further characters once it has had the processor for too long. The first
// 50 ms don't count, since to ask for that time takes longer than many a search.
class Watch {
 public:
  void Start(std::string_view text) {
    end_ = reinterpret_cast<const OnigUChar*>(text.data()) + text.size();
    most_ = 500 + static_cast<int64_t>(text.size()) / 20'000;
    limit_ = 0;
    next_ = Now(CLOCK_MONOTONIC_COARSE) + 50;
    // A single try can read the whole text.
    left_ = interval_ = std::max(1, static_cast<int>(64'000'000 / text.size()));
  }
  bool Stop() {
    end_ = nullptr;
    return std::exchange(over_, false);
  }
  bool IsOn() const { return end_; }
  // The length of a character that doesn't fit into the text.
  int Excess(const OnigUChar* at) const { return static_cast<int>(end_ - at) + 1; }
  // Looks at the clock now and then.
  bool IsOver() {
    if (over_ || --left_ > 0) return over_;
    left_ = interval_;
    const int64_t now = Now(CLOCK_MONOTONIC_COARSE);
    if (now < next_) return false;
    const int64_t taken = Now(CLOCK_THREAD_CPUTIME_ID);
    if (!limit_) limit_ = taken + most_;
    next_ = now + limit_ - taken;
    return over_ = taken >= limit_;
  }

 private:
  static int64_t Now(clockid_t clock) {
    timespec time;
    clock_gettime(clock, &time);
    return time.tv_sec * 1000 + time.tv_nsec / 1'000'000;
  }

  const OnigUChar* end_ = nullptr;
  // Milliseconds: how many it may take, until when on the processor's clock, and when to ask for that again.
  int64_t most_ = 0, limit_ = 0, next_ = 0;
  int interval_ = 1;
  int left_ = 1;
  bool over_ = false;
};

constinit thread_local Watch watch;

// Of the text that is being searched; null while an expression is compiled, whose parts the engine copies.
constinit thread_local const OnigUChar* textEnd = nullptr;

int LengthOfCharacter(const OnigUChar* at) {
  if (watch.IsOn() && watch.IsOver()) [[unlikely]]
    return watch.Excess(at);
  if (!IsLeadByte(*at)) return 1;
  if (!IsFirstHalf(*at)) return 2;
  const auto* text = reinterpret_cast<const char*>(at);
  if (textEnd) {
    const size_t left = std::min<size_t>(textEnd - at, kLongestCharacter);
    return left < 2 ? 2 : static_cast<int>(LongCharacterLength({text, left}));
  }
  // The engine passes a copy of a part of the expression here, which must not be read beyond its end. An expression has
  // no broken characters, so the first pair tells the length.
  constexpr char next = static_cast<char>(firstSecondHalf);
  const char whole[] = {text[0], text[1], next, '@', next, '@'};
  return static_cast<int>(LongCharacterLength({whole, sizeof whole}));
}

// Long characters are numbered by their place in Unicode, above all pairs.
constexpr OnigCodePoint firstLong = 0x1000000;

std::string LongCharacter(OnigCodePoint code) {
  const char32_t character = code - firstLong;
  return FromUnicode(QString::fromUcs4(&character, 1));
}

OnigCodePoint CodeOfCharacter(const OnigUChar* at, const OnigUChar* end) {
  const std::string_view text(reinterpret_cast<const char*>(at), end - at);
  const size_t length = CharacterLength(text, 0);
  if (length <= 2) return OnigEncodingSJIS.mbc_to_code(at, end);
  return firstLong + ToUnicode(text.substr(0, length)).toUcs4().value(0);
}

int LengthOfCode(OnigCodePoint code) {
  return code < firstLong ? OnigEncodingSJIS.code_to_mbclen(code) : static_cast<int>(LongCharacter(code).size());
}

int PutCode(OnigCodePoint code, OnigUChar* to) {
  if (code < firstLong) return OnigEncodingSJIS.code_to_mbc(code, to);
  const std::string character = LongCharacter(code);
  character.copy(reinterpret_cast<char*>(to), character.size());
  return static_cast<int>(character.size());
}

int IsOfType(OnigCodePoint code, OnigCtype type) {
  if (code < firstLong) return OnigEncodingSJIS.is_code_ctype(code, type);
  return type == ONIGENC_CTYPE_WORD || type == ONIGENC_CTYPE_GRAPH || type == ONIGENC_CTYPE_PRINT;
}

OnigUChar* StartOfCharacter(const OnigUChar* start, const OnigUChar* at) {
  OnigUChar* first = OnigEncodingSJIS.left_adjust_char_head(start, at);
  for (OnigUChar* pair = first; pair > start && IsSecondHalf(*pair);) {
    pair = OnigEncodingSJIS.left_adjust_char_head(start, pair - 1);
    if (IsFirstHalf(*pair)) return pair + LengthOfCharacter(pair) > first ? pair : first;
  }
  return first;
}

int IsLineBreak(const OnigUChar* text, const OnigUChar* end) {
  return text < end && (*text == '\n' || (*text == '\r' && text + 1 < end && text[1] == '\n'));
}

// The engine's Shift-JIS with our line breaks and long characters.
OnigEncodingType& Encoding() {
  static OnigEncodingType encoding = [] {
    OnigEncodingType changed = OnigEncodingSJIS;
    changed.is_mbc_newline = IsLineBreak;
    changed.max_enc_len = kLongestCharacter;
    changed.mbc_enc_len = LengthOfCharacter;
    changed.mbc_to_code = CodeOfCharacter;
    changed.code_to_mbclen = LengthOfCode;
    changed.code_to_mbc = PutCode;
    changed.is_code_ctype = IsOfType;
    changed.left_adjust_char_head = StartOfCharacter;
    return changed;
  }();
  return encoding;
}

OnigSyntaxType& Syntax() {
  static OnigSyntaxType syntax = [] {
    OnigSyntaxType changed = OnigSyntaxPerl_NG;             // with named groups
    changed.op2 |= ONIG_SYN_OP2_ESC_V_VTAB;                 // texts in the search boxes are escaped so
    changed.behavior |= ONIG_SYN_VARIABLE_LEN_LOOK_BEHIND;  // a line break may be one character or two
    return changed;
  }();
  return syntax;
}

void Initialize() {
  static const int done = [] {
    OnigEncoding encodings[] = {&Encoding()};
    onig_initialize(encodings, 1);
    onig_set_retry_limit_in_search(mostRetries);
    onig_set_retry_limit_in_match(mostRetries);
    onig_set_match_stack_limit_size(mostStackEntries);
    return 0;
  }();
  (void)done;
}

[[noreturn]] void Raise(int code, OnigErrorInfo* info = nullptr) {
  OnigUChar message[ONIG_MAX_ERROR_MESSAGE_LEN];
  const int length = info ? onig_error_code_to_str(message, code, info) : onig_error_code_to_str(message, code);
  throw ERegexError(std::string(message, message + length));
}

// The end of a character class that begins at `at`.
size_t ClassEnd(std::string_view pattern, size_t at) {
  ++at;
  if (at < pattern.size() && pattern[at] == '^') ++at;
  if (at < pattern.size() && pattern[at] == ']') ++at;
  while (at < pattern.size() && pattern[at] != ']') {
    if (pattern[at] == '\\') {
      ++at;
    } else if (pattern.substr(at).starts_with("[:")) {
      const size_t end = pattern.find(":]", at);
      if (end != pattern.npos) at = end + 1;
    }
    at += std::max<size_t>(CharacterLength(pattern, at), 1);
  }
  return at + 1;
}

bool HasBrokenCharacter(std::string_view pattern) {
  for (size_t at = 0, length; (length = CharacterLength(pattern, at)) != 0; at += length)
    if (length <= 2 && IsFirstHalf(pattern[at])) return true;
  return false;
}

// The length of what stands there as one: a character, an escape, a quotation, a comment or a character class. What has
// an end of its own goes up to that.
size_t PartLength(std::string_view pattern, size_t at) {
  const std::string_view rest = pattern.substr(at);
  size_t length = CharacterLength(pattern, at);
  if (rest.starts_with("\\Q"))
    length = rest.find("\\E");
  else if (rest.starts_with("\\p{") || rest.starts_with("\\P{"))
    length = rest.find('}');
  else if (rest[0] == '\\')
    length = 1 + CharacterLength(pattern, at + 1);
  else if (rest.starts_with("(?#"))
    length = rest.find(')');
  else if (rest[0] == '[')
    length = ClassEnd(pattern, at) - at;
  return std::min(length, rest.size());
}

// Writes otherwise what the engine gets wrong. It would take the place between CR and LF for a line's end and start,
// too, and know "(?i-i)", but not "(?-i)". Behind a place such as "\\b", "(?=a)" or "$", it tries ".*" only where a
// line begins, unless something is excluded there.
std::string ForEngine(std::string_view pattern) {
  std::string result = pattern.starts_with("(?=") || pattern.starts_with('$') ? "(?!\\B\\b)" : "";
  int behind = 0;  // open groups of a look-behind, in which the engine takes nothing but plain anchors
  for (size_t at = 0, length; at < pattern.size(); at += length) {
    length = PartLength(pattern, at);
    const std::string_view rest = pattern.substr(at), part = rest.substr(0, length);
    if (behind > 0 || rest.starts_with("(?<=") || rest.starts_with("(?<!")) behind += (part[0] == '(') - (part == ")");
    if (rest.starts_with("(?-") && rest.size() > 3) {
      result += {'(', '?', rest[3]};
      length = 2;
      continue;
    }
    if (behind > 0)
      result += part;
    else if (part == "^")
      result += "(?:^(?<!\\r))";
    else if (part == "$")
      result += "(?:$(?<!\\r)|(?=(?:\\r\\n)?\\z))";
    else if (part == "\\z" || part == "\\Z")
      // A bare one makes the engine begin near the end, where it doesn't look behind, or even before the given start.
      ((result += "(?=") += part) += ')';
    else if (part == "\\b")
      result += "(?!\\B)";
    else if (part == "\\B")
      result += "(?!\\b)";
    else
      result += part;
  }
  return result;
}

// How long a line feed is written at the beginning; 0 when there is none.
size_t LineFeedLength(std::string_view pattern) {
  for (const std::string_view written : {"\\n", "\\R", "\\x0a", "\\x0A", "\\x{a}", "\\x{A}", "\\012", "\\cJ", "\n"})
    if (pattern.starts_with(written)) return written.size();
  return 0;
}

// The same with a CR before it, as one writes it outside a character class for line breaks of any kind.
size_t LineBreakLength(std::string_view pattern) {
  for (const std::string_view written :
       {"\\r\\n?", "\\r\\n*", "\\r\\n", "\\r?\\n", "\\r*\\n", "\\r+\\n", "\\x0d\\x0a", "\\x0D\\x0A", "\\015\\012"})
    if (pattern.starts_with(written)) return written.size();
  return LineFeedLength(pattern);
}

// Whether a character class names the line feed itself.
bool NamesLineFeed(std::string_view characters) {
  for (size_t at = 0; at < characters.size(); at += characters[at] == '\\' ? 2 : CharacterLength(characters, at))
    if (LineFeedLength(characters.substr(at))) return true;
  return false;
}

// An excluding character class for texts without CR, in which many write "[^\\r]" for all up to the end of a line.
std::string ExcludingLineFeed(std::string_view characters) {
  std::string result;
  for (size_t at = 0, length; at < characters.size(); at += length) {
    length = characters[at] == '\\' ? 2 : CharacterLength(characters, at);
    const std::string_view part = characters.substr(at, length);
    result += part == "\\r" ? "\\n" : part;
  }
  return result;
}

// Whether a character class or an escape may stand for a line feed, or looks at the ends of the text. What has no
// meaning by itself, such as a reference, may, too.
bool IsFoundInLineFeed(std::string_view part) {
  try {
    RegexMatch match;
    return Regex(part, {}).Search("\n", 0, match);
  } catch (const ERegexError&) {
    return true;
  }
}

}  // namespace

Regex::Regex(std::string_view pattern, RegexOptions options) {
  Initialize();
  if (HasBrokenCharacter(pattern)) Raise(ONIGERR_INVALID_CODE_POINT_VALUE);
  OnigOptionType flags = ONIG_OPTION_CAPTURE_GROUP;  // numbered groups count beside named ones, too
  if (options.ignoreCase) flags |= ONIG_OPTION_IGNORECASE;
  if (options.lineAnchors) flags |= ONIG_OPTION_NEGATE_SINGLELINE;
  if (options.dotMatchesAll) flags |= ONIG_OPTION_MULTILINE;
  if (options.extended) flags |= ONIG_OPTION_EXTEND;

  const std::string whole = ForEngine(pattern);
  const auto* begin = reinterpret_cast<const OnigUChar*>(whole.data());
  OnigRegex compiled = nullptr;
  OnigErrorInfo info;
  textEnd = nullptr;
  if (const int code = onig_new(&compiled, begin, begin + whole.size(), flags, &Encoding(), &Syntax(), &info))
    Raise(code, &info);
  compiled_.reset(compiled, onig_free);
}

bool Regex::Search(std::string_view text, size_t start, RegexMatch& match, size_t limit) const {
  OnigOptionType ending = ONIG_OPTION_NONE;
  if (limit < text.size()) {
    const auto* at = reinterpret_cast<const OnigUChar*>(text.data());
    ending = IsLineBreak(at + limit, at + text.size()) ? ONIG_OPTION_NOT_END_STRING : ONIG_OPTION_NOTEOL;
    text = text.substr(0, limit);
  }
  if (start > text.size()) return false;
  const auto* begin = reinterpret_cast<const OnigUChar*>(text.data());
  const auto* end = begin + text.size();
  struct Region : OnigRegion {
    Region() { onig_region_init(this); }
    ~Region() { onig_region_free(this, 0); }
  };
  struct Limits {
    Limits() { onig_initialize_match_param(param); }
    ~Limits() { onig_free_match_param(param); }
    OnigMatchParam* const param = onig_new_match_param();
  };
  thread_local Region region;
  thread_local Limits limits;
  // The lines of a long text may take many retries together, though each takes few.
  onig_set_retry_limit_in_search_of_match_param(limits.param, mostRetries + 50 * text.size());
  textEnd = end;
  constexpr size_t shortText = 8192;
  if (text.size() - start > shortText) watch.Start(text);
  const int found =
      onig_search_with_param(compiled_.get(), begin, end, begin + start, end, &region, ending, limits.param);
  const bool late = watch.Stop();
  if (late || found == ONIGERR_RETRY_LIMIT_IN_SEARCH_OVER || found == ONIGERR_RETRY_LIMIT_IN_MATCH_OVER ||
      found == ONIGERR_MATCH_STACK_LIMIT_OVER)
    throw ERegexLimit(FromUnicode(u"正規表現が複雑すぎます。"));
  if (found == ONIG_MISMATCH) return false;
  if (found < 0) Raise(found);
  match.resize(region.num_regs);
  for (int group = 0; group < region.num_regs; ++group) match[group] = {region.beg[group], region.end[group]};
  return true;
}

std::string Regex::Version() {
  return std::string("Oniguruma ") + onig_version();
}

LineExpression::LineExpression(std::string_view written) {
  int depth = 0;  // in groups
  bool afterBreak = false;
  for (size_t at = 0, length; at < written.size(); at += length) {
    const std::string_view rest = written.substr(at);
    const size_t lineBreak = LineBreakLength(rest);
    length = lineBreak ? lineBreak : PartLength(written, at);
    std::string part(rest.substr(0, length));
    if (part.starts_with("[^")) part = ExcludingLineFeed(part);
    // With the option `extended`, a line feed that is not escaped is a mere blank.
    pattern += lineBreak && part != "\n" ? "\\n" : part;
    const bool wasAfterBreak = std::exchange(afterBreak, lineBreak > 0);
    if (lineBreak) {
      ++lineBreaks;
      varies |= depth > 0;
    } else if (part[0] == '[' && !part.starts_with("[^") && NamesLineFeed(part)) {
      ++lineBreaks;
      varies = true;
    } else if (part[0] == '[' || part[0] == '\\') {
      varies |= IsFoundInLineFeed(part);
    } else if (part[0] == '(') {
      ++depth;
      varies |= rest.starts_with("(?") && !rest.starts_with("(?:");
    } else if (part == ")") {
      --depth;
    } else if (part == "|") {
      varies |= depth == 0;
    } else if (part == "^") {
      varies |= lineBreaks > 0;  // it needs something behind the break
    } else if (part == "*" || part == "+" || part == "?" || part == "{") {
      varies |= wasAfterBreak;
    }
  }
}

}  // namespace vexlor
