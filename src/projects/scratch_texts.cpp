#include "projects/scratch_texts.h"

#include <unistd.h>

#include <QDir>
#include <set>

#include "documents/document.h"
#include "documents/document_window.h"
#include "foundation/checksums.h"
#include "foundation/text_helpers.h"
#include "platform/errors.h"
#include "platform/paths.h"
#include "platform/text.h"
#include "workbench/document_tabs.h"

namespace vexlor {

namespace {

constexpr std::string_view kUser = "User.";
constexpr size_t kMostSums = 100, kMostClosed = 1000;

// The same at all machines of a user.
std::string OwnMark() {
  return std::string(kUser) + FromUnicode(QDir::home().dirName());
}

std::vector<std::string> Words(const TORVConfigElement& element, const char* name) {
  return SplitText(element.ReadString(name, ""), ' ');
}

// Only the last ones are kept.
void WriteWords(TORVConfigElement& element, const char* name, const std::vector<std::string>& words, size_t most) {
  std::string text;
  for (size_t i = words.size() - std::min(words.size(), most); i < words.size(); ++i)
    text += (text.empty() ? "" : " ") + words[i];
  element.WriteString(name, text);
}

bool Contains(const std::vector<std::string>& words, const std::string& word) {
  return std::ranges::count(words, word) > 0;
}

std::string IdOf(const TORVConfigElement& entry) {
  return entry.ReadString("Id", "");
}

std::string Sum(const std::string& before, const std::string& text) {
  return std::to_string(Crc32Update(0, before + ' ' + ToStored(text)));
}

// Those that are stored, and one more when an older version has changed the text since, or made it.
std::vector<std::string> Sums(const TORVConfigElement& entry) {
  std::vector<std::string> sums = Words(entry, "Sums");
  if (sums.empty()) sums.push_back(IdOf(entry));
  const std::string text = ScratchTexts::Text(entry);
  if (sums.size() < 2 || sums.back() != Sum(sums[sums.size() - 2], text)) sums.push_back(Sum(sums.back(), text));
  return sums;
}

bool IsForeign(const TORVConfigElement& entry) {
  return Sums(entry).size() > Words(entry, "Sums").size();
}

// Texts that older versions have made get the same Ids in every window.
void SetIds(TORVConfigElement& list) {
  std::set<std::string> ids;
  for (const TORVConfigElement* entry : list.Children()) ids.insert(IdOf(*entry));
  for (TORVConfigElement* entry : list.Children()) {
    if (!ScratchTexts::IsScratch(*entry) || !IdOf(*entry).empty()) continue;
    std::string name = ToStored(entry->Caption()), id;
    do id = std::to_string(Crc32Update(0, name += '\n'));
    while (!ids.insert(id).second);
    entry->WriteString("Id", id);
  }
}

TORVConfigElement* Find(const TORVConfigElement& list, const std::string& id) {
  for (TORVConfigElement* entry : list.Children())
    if (ScratchTexts::IsScratch(*entry) && IdOf(*entry) == id) return entry;
  return nullptr;
}

std::string FreeName(const TORVConfigElement& list, std::string name) {
  while (list.GetChildByCaption(name)) name += "'";
  return name;
}

std::string CopyName(const std::string& project) {
  return UserStatePath() + "scratch." + MD5::DigestString(ToUtf8(project)) + ".qzd";
}

// Marks at its end may keep it apart from others.
bool IsNamed(const TORVConfigElement& entry, const std::string& name) {
  return entry.Caption().starts_with(name) && entry.Caption().find_first_not_of('\'', name.size()) == name.npos;
}

bool IsClosed(const TORVConfigElement& list, const TORVConfigElement& entry) {
  return Contains(Words(list, "Closed"), Sums(entry).back());
}

void AddClosed(TORVConfigElement& list, const std::vector<std::string>& sums) {
  std::vector<std::string> closed = Words(list, "Closed");
  const size_t before = closed.size();
  for (const std::string& sum : sums)
    if (!Contains(closed, sum)) closed.push_back(sum);
  if (closed.size() > before) WriteWords(list, "Closed", closed, kMostClosed);
}

// Whether at least half of it is still there, at the beginning and the end.
bool GoesOnWith(const std::string& before, const std::string& text) {
  const auto same = std::ranges::mismatch(before, text).in1 - before.begin();
  const auto sameAtEnd =
      std::mismatch(before.rbegin(), before.rend(), text.rbegin(), text.rend()).first - before.rbegin();
  return 2 * (same + sameAtEnd) >= std::ssize(before);
}

enum class Later { Ours, Theirs, Neither };

// Of two different texts with one Id: which of them has come from the other.
Later LaterOf(const TORVConfigElement& ours, const TORVConfigElement& theirs) {
  const std::vector<std::string> our = Sums(ours), their = Sums(theirs), stored = Words(ours, "Sums");
  if (Contains(our, their.back())) return Later::Ours;
  // An older version may have gone on with what it has changed before.
  if (!Contains(their, our.back()) && stored != Words(theirs, "Sums")) return Later::Neither;
  // It also puts any other text of the same name into the entry.
  const bool isOther =
      !stored.empty() && IsForeign(theirs) && !GoesOnWith(ScratchTexts::Text(ours), ScratchTexts::Text(theirs));
  return isOther ? Later::Neither : Later::Theirs;
}

}  // namespace

std::string ScratchTexts::Text(const TORVConfigElement& entry) {
  const TORVConfigValue* text = entry.GetValueByName("ScratchText");
  if (!text) return {};
  return text->Type() == ConfigType::Binary ? FromStored(text->GetBinary()) : text->GetText();
}

void ScratchTexts::Rename(TORVConfigElement& entry, const std::string& name) {
  entry.SetCaption(FreeName(*entry.Parent(), name));
}

void ScratchTexts::Begin(TORVConfigElement& list, const std::string& project) {
  open_.clear();
  copied_.clear();
  SetIds(list);
  if (!FileExists(CopyName(project))) return;
  TORVConfigFile copy;
  copy.PatchDisabled = true;
  try {
    copy.LoadFromFile(CopyName(project));
  } catch (const Exception&) {  // the project's own file may still hold all
    return;
  }
  // As if this window had been open all the time.
  Join(*copy.Top(), list);
  Join(list, *copy.Top());
}

void ScratchTexts::KeepCopy(const TORVConfigElement& list, const std::string& project) {
  std::vector<const TORVConfigElement*> own;
  std::string state = project;
  for (const TORVConfigElement* entry : list.Children()) {
    if (!IsScratch(*entry) || !entry->ReadBool(OwnMark(), false)) continue;
    own.push_back(entry);
    state += ' ' + IdOf(*entry) + ' ' + Sums(*entry).back();
  }
  if (state == copied_) return;
  TORVConfigFile copy;
  copy.PatchDisabled = true;
  for (const TORVConfigElement* entry : own) copy.Top()->AddChild(entry->Caption())->Assign(*entry, true);
  try {
    if (own.empty())
      unlink(ToUtf8(CopyName(project)).c_str());
    else
      copy.SaveToFile(CopyName(project), true);
    copied_ = state;
  } catch (const Exception&) {  // the project's own file will do
  }
}

bool ScratchTexts::IsOpen(const TORVConfigElement& entry) {
  return entry.ReadBool(OwnMark(), true);
}

void ScratchTexts::Opened(TMDIChildWrapper& document, const TORVConfigElement& entry) {
  document.ScratchId = IdOf(entry);
  open_[document.ScratchId] = Text(entry);
}

// For a text that goes on beside another one with its Id.
void ScratchTexts::ChangeId(const std::string& before, const std::string& id) {
  if (auto text = open_.extract(before)) {
    text.key() = id;
    open_.insert(std::move(text));
  }
  for (int i = 0; i < tabs_.Count(); ++i)
    if (tabs_.Document(i)->ScratchId == before) tabs_.Document(i)->ScratchId = id;
}

bool ScratchTexts::Join(TORVConfigElement& list, TORVConfigElement& file) {
  SetIds(file);
  bool lacks = false;
  for (int i = list.GetChildCount() - 1; i >= 0; --i) {
    TORVConfigElement& ours = *list.GetChild(i);
    if (!IsScratch(ours)) continue;
    const TORVConfigElement* theirs = Find(file, IdOf(ours));
    if (!theirs && IsClosed(file, ours)) {
      list.DeleteChild(i);
    } else if (!theirs) {
      lacks = true;
    } else if (Text(ours) == Text(*theirs)) {
      for (const TORVConfigValue* value : theirs->Values())
        if ((value->Name().starts_with(kUser) || value->Name() == "Sums") &&
            ours.ReadString(value->Name(), "") != value->GetText())
          ours.CopyValue(*value);
    } else {
      Later later = LaterOf(ours, *theirs);
      // What parts from the other gets the same Id in every window, and so is there only once.
      const std::string id = Sum(IdOf(ours), Text(ours));
      if (later == Later::Neither && (Find(list, id) || Find(file, id))) later = Later::Theirs;
      if (later == Later::Theirs)
        ours.Assign(*theirs, true);
      else
        lacks = true;
      if (later == Later::Neither) {
        ChangeId(IdOf(ours), id);
        ours.WriteString("Id", id);
      }
    }
  }
  for (const TORVConfigElement* theirs : file.Children())
    if (IsScratch(*theirs) && !Find(list, IdOf(*theirs)) && !IsClosed(list, *theirs))
      list.AddChild(FreeName(list, theirs->Caption()))->Assign(*theirs, true);
  AddClosed(list, Words(file, "Closed"));
  return lacks;
}

void ScratchTexts::StoreClosed(TORVConfigElement& list) {
  std::set<std::string> open;
  for (int i = 0; i < tabs_.Count(); ++i)
    if (tabs_.Document(i)->IsScratch()) open.insert(tabs_.Document(i)->ScratchId);
  std::erase_if(open_, [&](const auto& text) {
    if (open.contains(text.first)) return false;
    TORVConfigElement* entry = Find(list, text.first);
    // Others may have gone on with it.
    if (!entry || Text(*entry) != text.second) return true;
    entry->WriteBool(OwnMark(), false);
    if (std::ranges::any_of(entry->Values(), [](const TORVConfigValue* value) {
          return value->Name().starts_with(kUser) && value->GetBool();
        }))
      return true;
    AddClosed(list, Sums(*entry));
    entry->Remove();
    return true;
  });
}

TORVConfigElement* ScratchTexts::Store(TMDIChildWrapper& document, TORVConfigElement& list) {
  const std::string text = document.WholeText(), name = GetDocumentFileName(document);
  // Several windows may show one text.
  if (document.ScratchId.empty() && document.Window())
    for (const TMDIChild* window : document.Group()->Windows())
      if (!window->Document().ScratchId.empty()) document.ScratchId = window->Document().ScratchId;
  const auto known = open_.find(document.ScratchId);
  const bool isKnown = known != open_.end(), changed = !isKnown || known->second != text;
  TORVConfigElement* entry = isKnown ? Find(list, known->first) : nullptr;
  if (entry && Text(*entry) != known->second && Text(*entry) != text) entry = nullptr;  // others have gone on with it
  if (!entry && !changed) return nullptr;
  if (!entry) {
    const std::string id = NewGuidText().substr(0, 8);
    if (!document.ScratchId.empty()) ChangeId(document.ScratchId, id);
    document.ScratchId = id;
    entry = list.AddChild(FreeName(list, name));
  } else if (!IsNamed(*entry, name)) {
    Rename(*entry, name);
  }
  if (!changed) return entry;
  // One such text is enough to write the file anew, instead of each state of it behind the last one.
  entry->File()->PatchDisabled = true;
  entry->File()->ClearPatch();
  entry->WriteString("Id", document.ScratchId);
  std::vector<std::string> sums = Sums(*entry);
  sums.push_back(Sum(sums.back(), text));
  WriteWords(*entry, "Sums", sums, kMostSums);
  entry->WriteBool(OwnMark(), true);
  entry->WriteBool("Scratch", true);
  // Strings end at a zero byte in the file.
  if (text.find('\0') == text.npos)
    entry->WriteString("ScratchText", text);
  else
    entry->WriteBase64("ScratchText", ToStored(text));
  open_[document.ScratchId] = text;
  return entry;
}

}  // namespace vexlor
