// Where a tree comes from and goes to, and the paths within it.

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include "foundation/file_helpers.h"
#include "foundation/settings_store.h"
#include "foundation/settings_text.h"
#include "foundation/streams.h"
#include "platform/safe_file.h"

namespace vexlor {

namespace {

// Shares that a file manager has opened take files only as a whole.
bool TakesChanges(const std::string& fileName) {
  const int file = open(ToUtf8(fileName).c_str(), O_RDWR | O_CLOEXEC);
  if (file >= 0) close(file);
  return file >= 0 || errno != EOPNOTSUPP;
}

// Takes the next part of a path off its front. "!" makes the character after it literal.
std::string TakePart(std::string_view& path) {
  std::string part;
  size_t at = 0;
  for (; at < path.size() && path[at] != '/'; ++at) {
    if (path[at] == '!' && ++at == path.size()) break;
    part += path[at];
  }
  path.remove_prefix(std::min(at, path.size()));
  return part;
}

// How many rare kanji, half-width kana and characters that code page 932 lacks are in the text.
int RareCharacters(std::string_view text) {
  constexpr int lastCommon = 0x9872;  // the kanji of the second level follow
  int rare = 0;
  for (std::size_t at = 0, length; (length = CharacterLength(text, at)); at += length) {
    const unsigned char lead = text[at], trail = length == 2 ? text[at + 1] : 0;
    rare += lead >= 0x80 && (!IsAssignedPair(lead, trail) || (lead << 8 | trail) > lastCommon);
  }
  return rare;
}

// Another editor, or a version control, may have turned the file into UTF-8: this is what was stored. A few kanji alone
// can be valid in either way. Read in the wrong one they are rare ones.
std::optional<std::string> StoredBeforeUtf8(std::string_view bytes) {
  constexpr std::string_view mark = "\xEF\xBB\xBF";
  const bool marked = bytes.starts_with(mark);
  if (!marked && (std::ranges::none_of(bytes, [](unsigned char byte) { return byte >= 0xE0; }) ||
                  !QByteArrayView(bytes.data(), bytes.size()).isValidUtf8()))
    return {};
  const std::string text = FromUtf8(bytes.substr(marked ? mark.size() : 0));
  if (!marked && RareCharacters(text) >= RareCharacters(bytes)) return {};
  // Stored forms of characters, such as "〓{E9}", were there already, and mean the character.
  return QByteArray::fromStdString(ToStored(text)).replace("\x81\xAC{3013}", "\x81\xAC").toStdString();
}

}  // namespace

std::string EscapeConfigPathComponent(std::string_view name) {
  std::string result;
  for (char byte : name) {
    if (byte == '/' || byte == '!') result += '!';
    result += byte;
  }
  return result;
}

TORVConfigElement* TORVConfigElement::GetElement(std::string_view path, bool create) {
  if (path.empty()) return nullptr;
  TORVConfigElement* element = this;
  while (element && !path.empty()) {
    const std::string part = TakePart(path);
    if (part.empty()) return nullptr;
    if (!path.empty()) path.remove_prefix(1);
    if (part == ".") continue;
    if (part == "..") {
      element = element->parent_;
      continue;
    }
    TORVConfigElement* child = element->GetChildByCaption(part);
    element = child || !create ? child : element->AddChild(part);
  }
  return element;
}

std::string TORVConfigFile::PrefixOfRoot() const {
  return "/" + EscapeConfigPathComponent(top_->caption_);
}

TORVConfigElement* TORVConfigFile::GetElement(std::string_view path, bool create) {
  const std::string root = PrefixOfRoot();
  if (path == root) return Top();
  if (path.starts_with(root + "/")) path.remove_prefix(root.size() + 1);
  if (path.empty()) return nullptr;
  TORVConfigElement* element = Top();
  while (element && !path.empty()) {
    const std::string part = TakePart(path);
    if (part.empty()) return nullptr;
    if (!path.empty()) path.remove_prefix(1);
    TORVConfigElement* child = element->GetChildByCaption(part);
    element = child || !create ? child : element->AddChild(part);
  }
  return element;
}

TORVConfigValue* TORVConfigFile::GetValue(std::string_view path, bool create) {
  const std::string root = PrefixOfRoot() + "/";
  if (path.starts_with(root)) path.remove_prefix(root.size());
  TORVConfigElement* element = Top();
  while (element) {
    const std::string part = TakePart(path);
    if (part.empty()) return nullptr;
    if (path.empty()) {
      TORVConfigValue* value = element->GetValueByName(part);
      return value || !create ? value : element->AddValue(part, std::string());
    }
    path.remove_prefix(1);
    TORVConfigElement* child = element->GetChildByCaption(part);
    element = child || !create ? child : element->AddChild(part);
  }
  return nullptr;
}

TORVConfigFile::TORVConfigFile() : top_(new TORVConfigElement(this, nullptr, false, "TOP")) {}

TORVConfigFile::~TORVConfigFile() = default;

void TORVConfigFile::SetModified(bool modified) {
  modified_ = modified;
  if (!modified) patch_.clear();
}

void TORVConfigFile::Load(const std::function<void()>& load) {
  std::unique_ptr<TORVConfigElement> oldTop(new TORVConfigElement(this, nullptr, false, "TOP"));
  top_.swap(oldTop);
  const bool wasDisabled = std::exchange(PatchDisabled, true), wasModified = modified_;
  try {
    load();
  } catch (...) {
    top_.swap(oldTop);
    PatchDisabled = wasDisabled;
    modified_ = wasModified;
    throw;
  }
  PatchDisabled = wasDisabled;
  patch_.clear();
}

void TORVConfigFile::Read(std::string_view bytes) {
  const std::string text = FromStored(bytes);
  SettingsReader reader(*this, text);
  whole_ = reader.ReadTree();
  const int count = reader.ReplayJournal();
  patchCount_ = count;
  patchIncomplete_ = !reader.AtEnd();
  pretty_ = reader.WasPretty();
}

void TORVConfigFile::CheckWhole() const {
  if (!whole_) throw Exception(FromUnicode(u"ファイルが途中で切れています。"));
}

void TORVConfigFile::LoadFromFile(std::string_view name) {
  const std::string fileName(name);
  Load([&] {
    const std::string bytes = OpenFileStreamEx(fileName, fmOpenRead | fmShareDenyWrite, true)->ReadRest();
    const std::optional<std::string> stored = StoredBeforeUtf8(bytes);
    Read(stored ? *stored : bytes);
    patchIncomplete_ |= stored.has_value();
  });
  sourceKind_ = Source::File;
  fileName_ = fileName;
}

void TORVConfigFile::LoadFromStream(TStream& stream) {
  Load([&] { Read(stream.ReadRest()); });
  sourceKind_ = Source::Stream;
  PatchDisabled = true;
}

void TORVConfigFile::SaveToFile(std::string_view name, bool pretty) {
  const std::string fileName(name);
  WriteFileSafely(fileName, ToStored(WriteConfigTree(*top_, pretty)));
  sourceKind_ = Source::File;
  fileName_ = fileName;
  pretty_ = pretty;
  patchIncomplete_ = false;
  SetModified(false);
}

void TORVConfigFile::PatchOverwrite() {
  if (sourceKind_ != Source::File || !FileExists(fileName_))
    throw Exception(
        FromUnicode(u"TORVConfigFile: PatchOverwrite ﾒｿｯﾄﾞは、ファイルが事前に読み込まれていないと使用できません。"));
  // What is appended behind an unreadable command would never be read.
  if (patchIncomplete_ || !TakesChanges(fileName_)) return SaveToFile(fileName_, pretty_);
  if (!patch_.empty()) {
    const auto file = OpenFileStreamEx(fileName_, fmOpenReadWrite | fmShareDenyWrite, true);
    const int64_t size = file->Seek(0, soEnd);
    std::string text;
    // The last line may be a comment that goes on to the end of the file.
    char last = '\n';
    if (size > 0 && file->Seek(-1, soEnd) >= 0) file->ReadBuffer(&last, 1);
    if (last != '\n') text = "\r\n";
    for (char byte : ToStored(patch_)) {
      if (byte == '\n') text += '\r';
      text += byte;
    }
    try {
      file->Seek(0, soEnd);
      file->WriteBuffer(text);
      if (!file->Close())
        throw EWriteError(FromUnicode(u"ファイル 『") + fileName_ + FromUnicode(u"』 に書き込めません。"));
    } catch (...) {
      truncate(ToUtf8(fileName_).c_str(), size);  // half a journal would hide the next one
      throw;
    }
  }
  SetModified(false);
}

}  // namespace vexlor
