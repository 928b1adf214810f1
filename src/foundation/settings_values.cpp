#include <charconv>
#include <cmath>

#include "foundation/checksums.h"
#include "foundation/settings_store.h"
#include "foundation/settings_text.h"

namespace vexlor {

namespace {

std::string Hex(char letter, uint64_t number, int digits) {
  char text[24];
  std::snprintf(text, sizeof text, "%c%0*llX", letter, digits, static_cast<unsigned long long>(number));
  return text;
}

int32_t ParseHex32(std::string_view digits) {
  return static_cast<int32_t>(ParseConfigHex(digits, 8));
}

int64_t ParseInt64(std::string_view text) {
  int base = 10;
  if (text.starts_with('+')) text.remove_prefix(1);
  if (text.starts_with('$')) {
    text.remove_prefix(1);
    base = 16;
  }
  int64_t number = 0;
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number, base);
  return error == std::errc() && end == text.data() + text.size() ? number : 0;
}

int64_t Truncated(double number) {
  // Beyond 64 bits there is no right answer, but there must be one.
  return std::abs(number) < 9.2e18 ? static_cast<int64_t>(number) : INT64_MIN;
}

std::string_view SkipBlanks(std::string_view text) {
  while (!text.empty() && static_cast<unsigned char>(text[0]) <= ' ') text.remove_prefix(1);
  return text;
}

// A text as a number. The first character tells its form; "1.5" is no number in any of them.
int64_t ConfigTextToInt64(std::string_view text) {
  text = SkipBlanks(text);
  if (text.empty()) return 0;
  const std::string_view rest = text.substr(1);
  switch (text[0]) {
    case 'x':
    case 'X':
      return ParseHex32(rest);
    case 'q':
    case 'Q':
      return static_cast<int64_t>(ParseConfigHex(rest, 16));
    case 'p':
    case 'P':
      return static_cast<int32_t>(Truncated(std::bit_cast<double>(ParseConfigHex(rest, 16))));
    case 'y':
    case 'Y':
      return 1;
    case 'n':
    case 'N':
      return 0;
    default:
      return text[0] == '-' || (text[0] >= '0' && text[0] <= '9') ? ParseConfigInteger(text) : ParseInt64(text);
  }
}

double ConfigTextToFloat(std::string_view text) {
  text = SkipBlanks(text);
  if (!text.empty() && (text[0] == 'p' || text[0] == 'P'))
    return std::bit_cast<double>(ParseConfigHex(text.substr(1), 16));
  return static_cast<double>(ConfigTextToInt64(text));
}

// What one type's content is as a number; texts are read, binary values count their bytes.
template <class Number>
Number Convert(const ConfigContent& content) {
  return std::visit(
      [](const auto& value) -> Number {
        using Value = std::decay_t<decltype(value)>;
        if constexpr (std::is_same_v<Value, std::string>)
          return std::is_same_v<Number, double> ? ConfigTextToFloat(value) : ConfigTextToInt64(value);
        else if constexpr (std::is_same_v<Value, ConfigBinary>)
          return static_cast<Number>(value.bytes.size());
        else if constexpr (std::is_same_v<Value, double> && !std::is_same_v<Number, double>)
          return Truncated(value);
        else
          return static_cast<Number>(value);
      },
      content);
}

}  // namespace

std::string TORVConfigValue::GetText() const {
  switch (Type()) {
    case ConfigType::String:
      return std::get<std::string>(content_);
    case ConfigType::Bool:
      return std::get<bool>(content_) ? "y" : "n";
    case ConfigType::Integer:
      return std::to_string(std::get<int32_t>(content_));
    case ConfigType::Int64:
      return Hex('q', std::get<int64_t>(content_), 16);
    case ConfigType::DWORD:
      return Hex('x', std::get<uint32_t>(content_), 8);
    case ConfigType::Float:
      return Hex('p', std::bit_cast<uint64_t>(std::get<double>(content_)), 16);
    case ConfigType::Binary:
      return EncodeBase64(std::get<ConfigBinary>(content_).bytes);
  }
  return {};
}

bool TORVConfigValue::GetBool() const {
  if (const double* number = std::get_if<double>(&content_)) return *number != 0;
  return Convert<int64_t>(content_) != 0;
}

int32_t TORVConfigValue::GetInteger() const {
  return static_cast<int32_t>(Convert<int64_t>(content_));
}

int64_t TORVConfigValue::GetInt64() const {
  return Convert<int64_t>(content_);
}

uint32_t TORVConfigValue::GetDWORD() const {
  return static_cast<uint32_t>(Convert<int64_t>(content_));
}

double TORVConfigValue::GetFloat() const {
  return Convert<double>(content_);
}

const std::string& TORVConfigValue::GetBinary() const {
  if (Type() != ConfigType::Binary) throw Exception(FromUnicode(u"TORVConfigValue: 許されないバイナリポインタ操作"));
  return std::get<ConfigBinary>(content_).bytes;
}

void TORVConfigValue::SetContent(const ConfigContent& content) {
  SetType(static_cast<ConfigType>(content.index()));
  if (content_ == content) return;
  content_ = content;
  RecordContent("ASSIGN");
  element_->Changed();
}

void TORVConfigValue::SetType(ConfigType type) {
  if (type == Type()) return;
  std::string text = GetText();
  switch (type) {
    case ConfigType::String:
      content_ = std::move(text);
      break;
    case ConfigType::Bool:
      content_ = ConfigTextToInt64(text) != 0;
      break;
    case ConfigType::Integer:
      content_ = static_cast<int32_t>(ConfigTextToInt64(text));
      break;
    case ConfigType::Int64:
      content_ = ConfigTextToInt64(text);
      break;
    case ConfigType::DWORD:
      content_ = static_cast<uint32_t>(ConfigTextToInt64(text));
      break;
    case ConfigType::Float:
      content_ = ConfigTextToFloat(text);
      break;
    case ConfigType::Binary:
      content_ = ConfigBinary{std::move(text)};
      RecordContent("ASSIGN");
      break;
  }
  RecordType();
  element_->Changed();
}

void TORVConfigValue::AppendText(std::string_view text) {
  if (text.empty()) return;
  SetType(ConfigType::String);
  std::get<std::string>(content_).append(text);
  RecordAppended(text);
  element_->Changed();
}

void TORVConfigValue::SetName(std::string_view name) {
  if (name == name_) return;
  if (element_->values_.Find(name))
    throw Exception("TORVConfigValue: Name `" + std::string(name) + FromUnicode(u"' が重複しています。"));
  RecordName(name);
  element_->values_.Forget(this);
  name_ = name;
  element_->values_.Remember(this);
  element_->Changed();
}

void TORVConfigValue::Remove() {
  element_->DeleteValueObject(this);
}

}  // namespace vexlor
