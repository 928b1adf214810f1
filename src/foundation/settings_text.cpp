#include "foundation/settings_text.h"

#include <charconv>

#include "foundation/checksums.h"
#include "foundation/settings_store.h"
#include "platform/errors.h"
#include "platform/text.h"

namespace vexlor {

std::string EscapeConfigText(std::string_view text, std::string_view delimiters) {
  constexpr std::string_view controls = "abtnvfr";  // 7 to 13
  std::string result;
  result.reserve(text.size());
  for (size_t at = 0; at < text.size() && text[at] != '\0'; ++at) {
    const char byte = text[at];
    if (IsLeadByte(byte)) {
      // A first byte without its second gets a blank, which reading takes away again.
      const bool whole = CharacterLength(text, at) > 1;
      result += byte;
      result += whole ? text[++at] : ' ';
    } else if (byte >= 7 && byte <= 13) {
      result += {'\\', controls[byte - 7]};
    } else {
      if (byte == '\\' || delimiters.find(byte) != delimiters.npos) result += '\\';
      result += byte;
    }
  }
  return result;
}

uint64_t ParseConfigHex(std::string_view text, int mostDigits) {
  uint64_t number = 0;
  std::from_chars(text.data(), text.data() + std::min<size_t>(text.size(), mostDigits), number, 16);
  return number;
}

int32_t ParseConfigInteger(std::string_view text) {
  if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
  int32_t number = 0;
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  return error == std::errc() && end == text.data() + text.size() ? number : 0;
}

namespace {

constexpr size_t mostBytesOnLine = 77;

// The bytes of the piece that starts here: up to a line feed or to the line's length, never half a character.
size_t PieceLength(std::string_view text) {
  size_t length = 0;
  while (length < text.size()) {
    const size_t next = CharacterLength(text, length);
    if (length + next > mostBytesOnLine) break;
    length += next;
    if (text[length - 1] == '\n') break;
  }
  return length;
}

class Writer {
 public:
  Writer(std::string& out, bool pretty) : out_(out), pretty_(pretty) {}

  void Write(const TORVConfigElement& element, const std::string& indent) {
    if (element.Shadow()) return;
    out_ += indent + '[' + EscapeConfigText(element.Caption(), "[]") + ']';
    if (element.GetValueCount() == 0 && element.GetChildCount() == 0) {
      out_ += " {}";
      return EndLine();
    }
    out_ += pretty_ ? " {" : "{";
    EndLine();
    const std::string inner = pretty_ ? indent + "  " : indent;
    for (const TORVConfigValue* value : element.Values()) Write(*value, inner);
    for (const TORVConfigElement* child : element.Children()) Write(*child, inner);
    out_ += indent + '}';
    EndLine();
  }

 private:
  void EndLine() {
    if (pretty_) out_ += "\r\n";
  }

  void Write(const TORVConfigValue& value, const std::string& indent) {
    out_ += indent + '<' + EscapeConfigText(value.Name(), "<>") + '>';
    if (value.Type() == ConfigType::String) {
      WritePieces(std::get<std::string>(value.Content()), '"', indent);
    } else if (value.Type() == ConfigType::Binary) {
      WritePieces(value.GetText(), '|', indent);
    } else {
      if (pretty_) out_ += ' ';
      out_ += value.GetText();
      EndLine();
    }
  }

  void WritePieces(std::string_view text, char quote, const std::string& indent) {
    const auto Quoted = [quote](std::string_view piece) {
      return quote + EscapeConfigText(piece, {&quote, 1}) + quote;
    };
    if (!pretty_) {
      out_ += Quoted(text);
      return;
    }
    // What ends in a line feed or fills a line stands below the name.
    const size_t first = PieceLength(text);
    if (first == text.size() && first < mostBytesOnLine && !text.ends_with('\n')) {
      out_ += ' ' + Quoted(text) + "\r\n";
      return;
    }
    out_ += "\r\n";
    while (!text.empty()) {
      const size_t length = PieceLength(text);
      out_ += indent + "  " + Quoted(text.substr(0, length)) + "\r\n";
      text.remove_prefix(length);
    }
  }

  std::string& out_;
  const bool pretty_;
};

bool IsHexDigit(char byte) {
  return (byte >= '0' && byte <= '9') || (byte >= 'a' && byte <= 'f') || (byte >= 'A' && byte <= 'F');
}

}  // namespace

std::string WriteConfigTree(const TORVConfigElement& root, bool pretty) {
  std::string text;
  Writer(text, pretty).Write(root, "");
  if (!pretty) text += "\r\n";
  return text;
}

int SettingsReader::Peek() {
  for (; at_ < text_.size(); ++at_) {
    const char byte = text_[at_];
    if (byte == '#')
      at_ = std::min(text_.find_first_of("\r\n", at_), text_.size()) - 1;
    else if (byte != ' ' && byte != '\t' && byte != '\r' && byte != '\n')
      return static_cast<unsigned char>(byte);
  }
  return -1;
}

bool SettingsReader::Skip(char expected) {
  if (Peek() != static_cast<unsigned char>(expected)) return false;
  ++at_;
  return true;
}

std::string SettingsReader::ReadText(char end, char never) {
  std::string result;
  // Every line end counts as one line feed.
  const auto Take = [this] {
    const char byte = text_[at_++];
    if (byte != '\r') return byte;
    if (at_ < text_.size() && text_[at_] == '\n') ++at_;
    return '\n';
  };
  while (at_ < text_.size()) {
    char byte = Take();
    if (byte == end) break;
    if (never && byte == never) throw Exception(FromUnicode(u"マージの衝突が残っています。"));
    if (IsLeadByte(byte)) {
      result += byte;
      if (at_ == text_.size()) break;
      byte = Take();
      if (!IsTrailByte(byte)) continue;  // the blank after a first byte that stands alone
    } else if (byte == '\\') {
      if (at_ == text_.size()) break;
      byte = Take();
      const size_t control = std::string_view("abtnvfr").find(byte);
      if (control != std::string_view::npos) byte = static_cast<char>(7 + control);
    }
    result += byte;
  }
  return result;
}

uint64_t SettingsReader::ReadHex(int mostDigits) {
  const size_t start = at_;
  while (at_ < text_.size() && at_ - start < static_cast<size_t>(mostDigits) && IsHexDigit(text_[at_])) ++at_;
  return ParseConfigHex(text_.substr(start, at_ - start), mostDigits);
}

int32_t SettingsReader::ReadInteger() {
  const size_t start = at_;
  at_ = std::min(text_.find_first_not_of("+-0123456789", at_), text_.size());
  return ParseConfigInteger(text_.substr(start, at_ - start));
}

std::string SettingsReader::ReadPieces(char quote) {
  std::string result;
  while (Skip(quote)) result += ReadText(quote);
  return result;
}

bool SettingsReader::ReadTree() {
  if (!Skip('[')) return false;
  file_.Top()->SetCaption(ReadText(']'));
  if (Peek() < 0 || text_[at_++] != '{') return false;
  pretty_ = at_ == text_.size() || text_[at_] == '\r' || text_[at_] == '\n';

  std::vector<TORVConfigElement*> open = {file_.Top()};
  while (!open.empty()) {
    const int item = Peek();
    if (item < 0) return false;
    const size_t start = at_++;
    try {
      if (item == '<') {
        // A bare "<" in a name is never written; it begins a version control's "<<<<<<< HEAD".
        const std::string name = ReadText('>', '<');
        open.back()->AddValue(name, ReadContent());
      } else if (item == '[') {
        TORVConfigElement* child = open.back()->AddChild(ReadText(']'));
        if (Peek() >= 0 && text_[at_++] == '{') open.push_back(child);
      } else {
        if (item != '}') continue;
        open.pop_back();
      }
    } catch (const Exception& error) {  // it has to be mended by hand
      const auto line = 1 + std::ranges::count(text_.substr(0, start), '\n');
      throw Exception(error.Message() + FromUnicode(u" (%1 行目)"_s.arg(line)));
    }
    if (file_.OnProgress) file_.OnProgress(file_, at_, text_.size());
  }
  return true;
}

ConfigContent SettingsReader::ReadContent() {
  const int form = Peek();
  switch (form) {
    case '"':
      return ReadPieces('"');
    case '|':
      return ConfigBinary{DecodeBase64(ReadPieces('|'))};
    case 'y':
    case 'n':
      ++at_;
      return form == 'y';
    case 'p':
      ++at_;
      return std::bit_cast<double>(ReadHex(16));
    case 'q':
      ++at_;
      return static_cast<int64_t>(ReadHex(16));
    case 'x':
      ++at_;
      return static_cast<uint32_t>(ReadHex(8));
    default:
      return ReadInteger();
  }
}

}  // namespace vexlor
