#include "editor/columns.h"

#include <algorithm>

#include "platform/text.h"

namespace vexlor {

namespace {

// How many columns a tab takes that begins at this one.
int TabColumns(std::size_t column, const ColumnRules& rules) {
  int columns = rules.tabWidth - static_cast<int>(column % rules.tabWidth);
  if (rules.wrapByte == 0) return columns;
  return std::min(columns, rules.wrapByte - static_cast<int>(column % rules.wrapByte));
}

}  // namespace

std::string ExpandTab(std::string_view text, const ColumnRules& rules) {
  std::string expanded;
  expanded.reserve(text.size());
  for (;;) {
    std::size_t tab = text.find('\t');
    expanded += text.substr(0, tab);
    if (tab == std::string_view::npos) return expanded;
    expanded.append(TabColumns(expanded.size(), rules), ' ');
    text.remove_prefix(tab + 1);
  }
}

int ExpandTabLength(std::string_view text, const ColumnRules& rules) {
  std::size_t length = 0;
  for (;;) {
    std::size_t tab = text.find('\t');
    if (tab == std::string_view::npos) return static_cast<int>(length + text.size());
    length += tab;
    length += TabColumns(length, rules);
    text.remove_prefix(tab + 1);
  }
}

std::string StrToAttributes(std::string_view text, const ColumnRules& rules) {
  std::size_t limit = rules.wrapByte ? rules.wrapByte + 3 : kMaxColumns;
  std::string attributes;
  attributes.reserve(std::min(text.size(), limit) + 8);
  for (std::size_t i = 0; i < text.size() && attributes.size() < limit;) {
    if (const std::size_t length = CharacterLength(text, i); length > 1) {
      attributes += ckLead;
      attributes.append(length - 1, ckTrail);
      i += length;
      continue;
    }
    unsigned char byte = text[i++];
    int columns = byte == '\t' ? TabColumns(attributes.size(), rules) : 1;
    attributes += rules.delimiters && rules.delimiters->test(byte) ? ckDelimiter : ckOrdinary;
    attributes.append(columns - 1, ckTabFill);
  }
  return attributes;
}

int ColumnToByte(std::string_view attributes, int column, std::size_t textLength) {
  std::string_view before = attributes.substr(0, std::size_t{1} + column);
  auto fill = std::count(before.begin(), before.end(), ckTabFill);
  return static_cast<int>(std::min<std::size_t>(column - fill, textLength));
}

void TEditorAttributeArray::NewData(std::string_view text, std::string attributes) {
  text_ = text;
  attributes_ = std::move(attributes) + static_cast<char>(ckNone);
  position_ = index_ = 1;
}

void TEditorAttributeArray::Next() {
  if (Attribute() == ckNone) return;
  ++position_;
  index_ += Attribute() != ckTabFill;
}

void TEditorAttributeArray::Prior() {
  if (position_ == 1) return;
  index_ -= Attribute() != ckTabFill;
  --position_;
}

void TEditorAttributeArray::SetPosition(int column) {
  while (Attribute() != ckNone && position_ < column) Next();
  while (position_ > 1 && position_ > column) Prior();
}

std::string_view TEditorAttributeArray::PositionString() const {
  switch (Attribute()) {
    case ckNone:
      return {};
    case ckLead:
    case ckTrail: {
      const std::size_t start = CharacterStart(text_, index_ - 1);
      return text_.substr(start, CharacterLength(text_, start));
    }
    default:
      return text_.substr(index_ - 1, 1);
  }
}

std::string_view TEditorAttributeArray::NextPositionString() {
  if (Attribute() == ckNone) return {};
  Next();
  std::string_view next = PositionString();
  Prior();
  return next;
}

}  // namespace vexlor
