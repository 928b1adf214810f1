// The journal: every change of a tree as one line of text, and the reading of such lines.

#include "foundation/checksums.h"
#include "foundation/settings_store.h"
#include "foundation/settings_text.h"
#include "foundation/text_helpers.h"

namespace vexlor {

namespace {

// The index of the variant picks the letter when a type is written, and the place of the letter is
// cast back to ConfigType when it is read, so a new type needs its letter at the same place. Int64
// is number 3, so its line begins with SETVTQ.
constexpr std::string_view typeLetters = "SBIQXPZ";  // in the order of ConfigType

std::string Brackets(std::string_view path) {
  return '[' + EscapeConfigText(path, "[]") + ']';
}

std::string Angles(std::string_view path) {
  return '<' + EscapeConfigText(path, "<>") + '>';
}

std::string Quotes(std::string_view text) {
  return '"' + EscapeConfigText(text, "\"") + '"';
}

std::string ContentForm(const TORVConfigValue& value) {
  if (value.Type() == ConfigType::String) return Quotes(std::get<std::string>(value.Content()));
  if (value.Type() == ConfigType::Binary) return '|' + value.GetText() + '|';
  return value.GetText();
}

}  // namespace

bool TORVConfigElement::Journaled() const {
  return !shadow_ && !file_->PatchDisabled;
}

// The root is named in full, all others from the root on. No path leads to an empty name, and a journal ends for its
// reader where it cannot follow: then the whole file must be written.
std::string TORVConfigElement::PathInJournal() const {
  if (caption_.empty()) file_->patchIncomplete_ = true;
  if (!parent_) return "/" + EscapeConfigPathComponent(caption_);
  const std::string name = EscapeConfigPathComponent(caption_);
  // With a root TOP the paths are "/TOP" for the root itself, "Colors" for its child and
  // "Colors/Font" one level further down.
  return parent_->parent_ ? parent_->PathInJournal() + "/" + name : name;
}

std::string TORVConfigValue::PathInJournal() const {
  if (name_.empty()) element_->file_->patchIncomplete_ = true;
  return element_->PathInJournal() + "/" + EscapeConfigPathComponent(name_);
}

void TORVConfigElement::RecordCreation() const {
  if (Journaled()) file_->patch_ += "CREATE " + Brackets(PathInJournal()) + " ;\n";
}

// Must run before the caption changes, since the path has to lead to the element under its old
// name. The new caption is escaped for the brackets but not as a path, as the reader takes it for
// a plain name.
void TORVConfigElement::RecordCaption(std::string_view newCaption) const {
  if (Journaled()) file_->patch_ += "RENAME " + Brackets(PathInJournal()) + ' ' + Brackets(newCaption) + " ;\n";
}

void TORVConfigElement::RecordRemoval() const {
  // Descendants of a shadow element are shadow too, so leaving here skips no line that is due.
  if (!Journaled()) return;
  // The contents go first, so that on replay each path still leads to something when its line is
  // read.
  for (const TORVConfigElement* child : children_) child->RecordRemoval();
  for (const TORVConfigValue* value : values_) value->RecordRemoval();
  file_->patch_ += "REMOVE " + Brackets(PathInJournal()) + " ;\n";
}

void TORVConfigElement::RecordReorder(std::string_view command, int from, int to) const {
  if (Journaled())
    file_->patch_.append(command) +=
        ' ' + Brackets(PathInJournal()) + ' ' + std::to_string(from) + ' ' + std::to_string(to) + " ; \n";
}

// The line shows the content at the moment of the call, so the value must hold it already.
void TORVConfigValue::RecordContent(std::string_view command) const {
  if (element_->Journaled())
    element_->file_->patch_.append(command) += ' ' + Angles(PathInJournal()) + ' ' + ContentForm(*this) + " ;\n";
}

void TORVConfigValue::RecordType() const {
  if (element_->Journaled())
    element_->file_->patch_ +=
        std::string("SETVT") + typeLetters[content_.index()] + ' ' + Angles(PathInJournal()) + " ;\n";
}

// Only the added piece is written, so a text that grows step by step is not repeated in the
// journal.
void TORVConfigValue::RecordAppended(std::string_view text) const {
  if (element_->Journaled())
    element_->file_->patch_ += "CATVAL " + Angles(PathInJournal()) + ' ' + Quotes(text) + " ;\n";
}

void TORVConfigValue::RecordName(std::string_view newName) const {
  if (element_->Journaled())
    element_->file_->patch_ += "RENAME " + Angles(PathInJournal()) + ' ' + Angles(newName) + " ;\n";
}

void TORVConfigValue::RecordRemoval() const {
  if (element_->Journaled()) element_->file_->patch_ += "REMOVE " + Angles(PathInJournal()) + " ;\n";
}

int SettingsReader::ReplayJournal() {
  int count = 0;
  while (!AtEnd()) {
    const size_t start = at_;
    if (!ReplayCommand()) {
      // A command that fails puts the position back to its beginning, so at_ ends where the usable
      // journal ends and the count covers complete commands only.
      at_ = start;
      break;
    }
    ++count;
  }
  return count;
}

// Nothing is changed before the closing ";" is there: the end of a file may be cut off anywhere.
bool SettingsReader::ReplayCommand() {
  // Every command word has six characters, the type letter of SETVT included. Near the end of the
  // text the piece may be shorter, and at_ moves on only by what was there.
  std::string word(text_.substr(at_, 6));
  at_ += word.size();
  // Taken before the word is put in capitals: commands are read in any letter case, a type letter
  // only as typeLetters has it. The limit keeps substr in range for a word of under five
  // characters.
  const std::string typeLetter = word.substr(std::min<size_t>(word.size(), 5));
  word = UpperAscii(word);
  const auto ReadNumber = [this] {
    Peek();
    return ReadInteger();
  };

  if (word == "CREATE" || word == "ASSIGN") {
    if (Skip('[')) {
      const std::string path = ReadText(']');
      return Skip(';') && file_.GetElement(path, true);
    }
    if (!Skip('<')) return false;
    const std::string path = ReadText('>');
    const ConfigContent content = ReadContent();
    TORVConfigValue* value = Skip(';') ? file_.GetValue(path, true) : nullptr;
    if (value) value->SetContent(content);
    // Null, from a missing ";" or a path that gives no value, turns into false and ends the
    // replay.
    return value;
  }
  if (word.starts_with("SETVT")) {
    // A search for an empty string would give 0, the number of String, so a word cut off after
    // SETVT is refused first.
    const size_t type = typeLetter.empty() ? typeLetters.npos : typeLetters.find(typeLetter);
    if (type == typeLetters.npos || !Skip('<')) return false;
    const std::string path = ReadText('>');
    TORVConfigValue* value = Skip(';') ? file_.GetValue(path, true) : nullptr;
    if (value) value->SetType(static_cast<ConfigType>(type));
    return value;
  }
  if (word == "CATVAL") {
    if (!Skip('<')) return false;
    const std::string path = ReadText('>');
    if (!Skip('"')) return false;
    const std::string text = ReadText('"');
    TORVConfigValue* value = Skip(';') ? file_.GetValue(path, true) : nullptr;
    if (value) value->AppendText(text);
    return value;
  }
  if (word == "RENAME") {
    const bool isElement = Skip('[');
    if (!isElement && !Skip('<')) return false;
    const char open = isElement ? '[' : '<', close = isElement ? ']' : '>';
    const std::string path = ReadText(close);
    if (!Skip(open)) return false;
    const std::string name = ReadText(close);
    if (!Skip(';')) return false;
    if (isElement) {
      TORVConfigElement* element = file_.GetElement(path, true);
      if (element) element->SetCaption(name);
      return element;
    }
    TORVConfigValue* value = file_.GetValue(path, true);
    if (value) value->SetName(name);
    return value;
  }
  if (word == "REMOVE") {
    // What is to go may be gone already.
    if (Skip('[')) {
      const std::string path = ReadText(']');
      if (!Skip(';')) return false;
      if (TORVConfigElement* element = file_.GetElement(path)) element->Remove();
      return true;
    }
    if (!Skip('<')) return false;
    const std::string path = ReadText('>');
    if (!Skip(';')) return false;
    if (TORVConfigValue* value = file_.GetValue(path)) value->Remove();
    return true;
  }
  if (word == "EXCHGE" || word == "EXCHGV" || word == "MOVEEL" || word == "MOVEVL") {
    if (!Skip('[')) return false;
    const std::string path = ReadText(']');
    // Declarators are worked off from left to right, so the number read first goes to first. As
    // arguments of one call the two reads could come in either order.
    const int first = ReadNumber(), second = ReadNumber();
    if (!Skip(';')) return false;
    TORVConfigElement* owner = file_.GetElement(path);
    // An owner that is gone makes the command pointless but not unreadable, so the replay goes on
    // and counts it.
    if (!owner) return true;
    if (word == "EXCHGE") owner->ExchangeChildren(first, second);
    if (word == "EXCHGV") owner->ExchangeValues(first, second);
    if (word == "MOVEEL") owner->MoveChild(first, second);
    if (word == "MOVEVL") owner->MoveValue(first, second);
    return true;
  }
  // An unknown word passes if the ";" follows it directly; with operands behind it, it ends the
  // replay.
  return Skip(';');
}

}  // namespace vexlor
