/*
 * Builds and edits the tree of elements and keeps in step what hangs on each change: the list, its
 * name index, the count of shadow children, the journal and the modified flag. Adding and renaming
 * refuse duplicates before anything is touched, and lines that need an old name are recorded while
 * it is still there. Reads look a value up by name, try older text forms for some types and
 * otherwise convert; writes add the value or replace its content. An element owns its values and
 * children, so taking one out also deletes it and everything below it.
 */
#include "foundation/settings_store.h"

#include "foundation/checksums.h"
#include "foundation/text_helpers.h"

namespace vexlor {

namespace {

// Deeper trees are refused, since everything that walks a tree goes down by calling itself.
constexpr int mostLevels = 1000;
// A list of 16 is still searched item by item; the index is made by a search among 17.
constexpr int longList = 16;

constexpr QStringView exchangeRefused =
    u"Exchange(Element) Shadow属性の子Elementを保有する親は、子Elementのパッチ入替が実施できません。";
constexpr QStringView moveRefused =
    u"Move(Element) Shadow属性の子Elementを保有する親は、子Elementのパッチ移動が実施できません。";

const std::string& NameOf(const TORVConfigValue& value) {
  return value.Name();
}
const std::string& NameOf(const TORVConfigElement& element) {
  return element.Caption();
}

[[noreturn]] void RaiseDuplicate(std::string_view operation, std::string_view name) {
  throw Exception("TORVConfigElement: " + std::string(operation) + std::string(name) +
                  FromUnicode(u"' が重複しています。"));
}

}  // namespace

// An empty index means that none has been made. Once made it is used even if the list shrinks to a
// few items, so every change of names must go through Remember and Forget until it is empty again.
template <class T>
T* TORVConfigEVList<T>::Find(std::string_view name) const {
  if (index_.empty()) {
    if (this->Count() <= longList) {
      for (T* item : *this)
        if (NameOf(*item) == name) return item;
      return nullptr;
    }
    for (T* item : *this) index_.emplace(NameOf(*item), item);
  }
  auto found = index_.find(name);
  return found == index_.end() ? nullptr : found->second;
}

// Without an index there is nothing to add to: the next search of a long list takes in all items
// at once.
template <class T>
void TORVConfigEVList<T>::Remember(T* item) {
  if (!index_.empty()) index_.emplace(NameOf(*item), item);
}

// Must run while the item still has the name it was entered under. The keys are views of the
// items' own names, so changing or deleting the name first would leave a key that points to
// altered or freed text.
template <class T>
void TORVConfigEVList<T>::Forget(T* item) {
  index_.erase(NameOf(*item));
}

// The check comes before the swap and the journal line after it, so a refused exchange leaves
// neither a change nor a line. Values need no check, since only elements can be shadow. Move works
// in the same way.
template <class T>
void TORVConfigEVList<T>::Exchange(int index1, int index2) {
  constexpr bool isValueList = std::is_same_v<T, TORVConfigValue>;
  if (index1 == index2) return;
  if (!isValueList) owner_->CheckReorder(exchangeRefused);
  TFastList<T>::Exchange(index1, index2);
  owner_->RecordReorder(isValueList ? "EXCHGV" : "EXCHGE", index1, index2);
  owner_->Changed();
}

template <class T>
void TORVConfigEVList<T>::Move(int from, int to) {
  constexpr bool isValueList = std::is_same_v<T, TORVConfigValue>;
  if (from == to) return;
  if (!isValueList) owner_->CheckReorder(moveRefused);
  TFastList<T>::Move(from, to);
  owner_->RecordReorder(isValueList ? "MOVEVL" : "MOVEEL", from, to);
  owner_->Changed();
}

// The member templates are defined in this file alone, so other files can link to them only
// through these two instantiations.
template class TORVConfigEVList<TORVConfigValue>;
template class TORVConfigEVList<TORVConfigElement>;

// Shadow is passed down from the parent and cannot be lifted by a child. The root has depth 1.
TORVConfigElement::TORVConfigElement(TORVConfigFile* file, TORVConfigElement* parent, bool shadow,
                                     std::string_view caption)
    : file_(file),
      parent_(parent),
      caption_(caption),
      shadow_(shadow || (parent && parent->shadow_)),
      depth_(parent ? parent->depth_ + 1 : 1),
      values_(this),
      children_(this) {}

TORVConfigElement::~TORVConfigElement() {
  for (TORVConfigElement* child : children_) delete child;
  for (TORVConfigValue* value : values_) delete value;
}

void TORVConfigElement::Changed() {
  if (!shadow_) file_->modified_ = true;
}

// The journal counts children as they will be after loading, when there are no shadow elements.
void TORVConfigElement::CheckReorder(QStringView refusal, bool shadowComes) const {
  // With the children A, a shadow S and B, B has index 2 here but index 1 after loading, so a
  // journaled index would hit the wrong child.
  if (Journaled() && (shadowChildCount_ > 0 || shadowComes))
    throw Exception("TORVConfigEVList: " + FromUnicode(refusal));
}

void TORVConfigElement::SetCaption(std::string_view caption) {
  if (caption == caption_) return;
  // A match is always a sibling, since the element's own caption was sorted out above.
  if (parent_ && parent_->children_.Find(caption)) RaiseDuplicate("Caption '", caption);
  RecordCaption(caption);
  if (parent_) parent_->children_.Forget(this);
  caption_ = caption;
  if (parent_) parent_->children_.Remember(this);
  Changed();
}

int TORVConfigElement::GetIndex() const {
  return parent_ ? parent_->children_.IndexOf(this) : -1;
}

TORVConfigElement* TORVConfigElement::AddElement(std::string_view caption, bool atFront, bool shadow) {
  if (children_.Find(caption)) RaiseDuplicate("AddElement->Caption `", caption);
  // A parent at depth 1000 gets no more children, so 1000 is the deepest level there is.
  if (depth_ >= mostLevels) throw Exception(FromUnicode(u"TORVConfigElement: 階層が深すぎます。"));
  // The Move below makes the same check, but by then the child is in the tree and in the journal.
  // Asking here, with the new child's shadow state counted in, refuses before anything is changed.
  // In an empty list the child is first anyway and Move returns at once.
  if (atFront && GetChildCount() > 0) CheckReorder(moveRefused, shadow);
  auto* child = new TORVConfigElement(file_, this, shadow, caption);
  children_.Add(child);
  children_.Remember(child);
  shadowChildCount_ += child->shadow_;
  child->RecordCreation();
  child->Changed();
  // A replayed CREATE appends too, so the journal needs the move as a line of its own. With three
  // children before, the new one goes from 3 to 0.
  if (atFront) children_.Move(GetChildCount() - 1, 0);
  return child;
}

TORVConfigValue* TORVConfigElement::AddValue(std::string_view name, ConfigContent content) {
  if (values_.Find(name)) RaiseDuplicate("AddValue->Name `", name);
  auto* value = new TORVConfigValue(this, name, std::move(content));
  values_.Add(value);
  values_.Remember(value);
  value->RecordContent("CREATE");
  Changed();
  return value;
}

bool TORVConfigElement::RemoveValue(std::string_view name) {
  TORVConfigValue* value = GetValueByName(name);
  if (value) DeleteValueObject(value);
  return value;
}

// The journal line and the index both need the name, so the object is deleted only after them.
void TORVConfigElement::DeleteValue(int index) {
  TORVConfigValue* value = values_.Get(index);
  value->RecordRemoval();
  values_.Forget(value);
  values_.Delete(index);
  delete value;
  Changed();
}

void TORVConfigElement::DeleteValueObject(TORVConfigValue* value) {
  DeleteValue(values_.IndexOf(value));
}

void TORVConfigElement::ClearValues() {
  // Clearing an element without values must not mark the file as modified.
  if (GetValueCount() == 0) return;
  for (TORVConfigValue* value : values_) {
    value->RecordRemoval();
    delete value;
  }
  // The keys are views of names that have just been deleted, so the index must be emptied before
  // any further search.
  values_.index_.clear();
  values_.Clear();
  Changed();
}

bool TORVConfigElement::RemoveChild(std::string_view caption) {
  TORVConfigElement* child = GetChildByCaption(caption);
  if (child) DeleteChildObject(child);
  return child;
}

void TORVConfigElement::DeleteChild(int index) {
  TORVConfigElement* child = children_.Get(index);
  child->RecordRemoval();
  // Asked of the child, not of this element: taking a shadow child out of an ordinary parent does
  // not count as a modification.
  child->Changed();
  shadowChildCount_ -= child->shadow_;
  children_.Forget(child);
  children_.Delete(index);
  delete child;
}

void TORVConfigElement::DeleteChildObject(TORVConfigElement* child) {
  DeleteChild(children_.IndexOf(child));
}

void TORVConfigElement::ClearChildren() {
  for (TORVConfigElement* child : children_) {
    child->RecordRemoval();
    child->Changed();
    delete child;
  }
  children_.index_.clear();
  children_.Clear();
  shadowChildCount_ = 0;
}

void TORVConfigElement::Clear() {
  ClearChildren();
  ClearValues();
}

// Deletes this element with all its contents, so no pointer to it may be used after the call.
void TORVConfigElement::Remove() {
  if (!parent_) throw Exception(FromUnicode(u"TORVConfigElement: Remove 親なしは、削除不可能です。"));
  parent_->DeleteChildObject(this);
}

const TORVConfigValue& TORVConfigElement::Required(std::string_view name, const char* operation) const {
  const TORVConfigValue* value = GetValueByName(name);
  if (!value)
    throw Exception("TORVConfigElement::" + std::string(operation) + "\n  Value `" + std::string(name) +
                    FromUnicode(u"' がありません。"));
  return *value;
}

namespace {

// Older versions wrote booleans as words and floats as the numbers of their eight bytes.
std::optional<bool> OldBoolean(const std::string& text) {
  if (SameText(text, "TRUE") || SameText(text, "On")) return true;
  if (SameText(text, "FALSE") || SameText(text, "Off")) return false;
  return std::nullopt;
}

std::optional<double> OldFloat(const std::string& text) {
  // Leaves "1.5", and signs that %u would accept, to the normal conversion. A plain "10" gets past
  // this test but fails below, as it is one number and not eight.
  if (text.find_first_not_of("0123456789 ") != text.npos) return std::nullopt;
  unsigned parts[8];
  int end = 0;
  // %n stores how many characters were read and is not counted in the result, hence 8. The blank
  // before it takes in trailing spaces, so end equals the size only if nothing is left over.
  if (std::sscanf(text.c_str(), "%u %u %u %u %u %u %u %u %n", &parts[0], &parts[1], &parts[2], &parts[3], &parts[4],
                  &parts[5], &parts[6], &parts[7], &end) != 8 ||
      static_cast<size_t>(end) != text.size())
    return std::nullopt;
  uint64_t bits = 0;
  // The lowest byte comes first in the text, so the loop starts with the last one. "0 0 0 0 0 0
  // 240 63" gives 0x3FF0000000000000, which is 1.0.
  for (int i = 7; i >= 0; --i) bits = bits << 8 | (parts[i] & 0xFF);
  return std::bit_cast<double>(bits);
}

std::optional<uint32_t> OldDWORD(const std::string& text) {
  if (!text.starts_with("0x") && !text.starts_with("0X")) return std::nullopt;
  if (text.size() < 3 || text.find_first_not_of("0123456789abcdefABCDEF", 2) != text.npos) return std::nullopt;
  // Longer numbers keep their low 32 bits: "0x1F" gives 31 and "0x100000002" gives 2. A bare "0x"
  // was refused above.
  return static_cast<uint32_t>(std::strtoull(text.c_str() + 2, nullptr, 16));
}

// A text value in its old form, else as the value's own conversion gives it.
template <class Number>
Number Read(const TORVConfigValue& value, std::optional<Number> (*oldForm)(const std::string&),
            Number (TORVConfigValue::*convert)() const) {
  if (const auto* text = std::get_if<std::string>(&value.Content()))
    if (std::optional<Number> old = oldForm(*text)) return *old;
  return (value.*convert)();
}

}  // namespace

bool TORVConfigElement::ReadBool(std::string_view name) const {
  return Read(Required(name, "ReadBool"), OldBoolean, &TORVConfigValue::GetBool);
}

std::string TORVConfigElement::ReadString(std::string_view name) const {
  return Required(name, "ReadString").GetText();
}

int32_t TORVConfigElement::ReadInteger(std::string_view name) const {
  return Required(name, "ReadInteger").GetInteger();
}

// The default stands in for a missing value only; one that exists is converted, whatever its type.
bool TORVConfigElement::ReadBool(std::string_view name, bool defaultValue) const {
  const TORVConfigValue* value = GetValueByName(name);
  return value ? Read(*value, OldBoolean, &TORVConfigValue::GetBool) : defaultValue;
}

std::string TORVConfigElement::ReadString(std::string_view name, std::string_view defaultValue) const {
  const TORVConfigValue* value = GetValueByName(name);
  return value ? value->GetText() : std::string(defaultValue);
}

int32_t TORVConfigElement::ReadInteger(std::string_view name, int32_t defaultValue) const {
  const TORVConfigValue* value = GetValueByName(name);
  return value ? value->GetInteger() : defaultValue;
}

uint32_t TORVConfigElement::ReadDWORD(std::string_view name, uint32_t defaultValue) const {
  const TORVConfigValue* value = GetValueByName(name);
  return value ? Read(*value, OldDWORD, &TORVConfigValue::GetDWORD) : defaultValue;
}

double TORVConfigElement::ReadFloat(std::string_view name, double defaultValue) const {
  const TORVConfigValue* value = GetValueByName(name);
  return value ? Read(*value, OldFloat, &TORVConfigValue::GetFloat) : defaultValue;
}

// Binary content is returned as it is and text is decoded; any other type raises, as a missing
// value does.
std::string TORVConfigElement::ReadBase64(std::string_view name) const {
  const TORVConfigValue& value = Required(name, "ReadBase64");
  if (value.Type() == ConfigType::Binary) return value.GetBinary();
  if (value.Type() == ConfigType::String) return DecodeBase64(std::get<std::string>(value.Content()));
  throw Exception("TORVConfigElement::ReadBase64\n  Value `" + std::string(name) +
                  FromUnicode(u"' は、バイナリではありません。"));
}

// An existing value keeps its place in the list and only its content is replaced.
TORVConfigValue* TORVConfigElement::Write(std::string_view name, const ConfigContent& content) {
  TORVConfigValue* value = GetValueByName(name);
  if (!value) return AddValue(name, content);
  value->SetContent(content);
  return value;
}

bool TORVConfigElement::MoveValueTo(std::string_view name, TORVConfigElement& target) {
  TORVConfigValue* value = GetValueByName(name);
  // The result tells whether the value exists, also when it is in the target already and nothing
  // has to be moved.
  if (!value || &target == this) return value;
  // Copied before it is deleted, since the copy reads name and content from the old value. A value
  // of the same name in the target is overwritten.
  target.CopyValue(*value);
  DeleteValueObject(value);
  return true;
}

// Merges: values of the same name are overwritten, children of the same caption are merged in
// turn, and whatever else this element has stays. AddChild goes by the shadow state of this
// element, so a shadow child of the source becomes an ordinary one under an ordinary parent.
void TORVConfigElement::CopyFrom(const TORVConfigElement& source, bool valuesOnly) {
  if (&source == this) return;
  for (const TORVConfigValue* value : source.values_) CopyValue(*value);
  if (valuesOnly) return;
  // The list may grow meanwhile, when the copy goes into the source.
  const std::vector<TORVConfigElement*> sources(source.children_.begin(), source.children_.end());
  for (const TORVConfigElement* child : sources) {
    TORVConfigElement* own = GetChildByCaption(child->caption_);
    (own ? own : AddChild(child->caption_))->CopyFrom(*child, false);
  }
}

// Unlike CopyFrom it empties this element first, though with valuesOnly the children stay. The
// source must not lie below this element, as ClearChildren would delete it before it is copied.
void TORVConfigElement::Assign(const TORVConfigElement& source, bool valuesOnly) {
  if (&source == this) return;
  if (!valuesOnly) ClearChildren();
  ClearValues();
  CopyFrom(source, valuesOnly);
}

void TORVConfigElement::SortChildren(bool recursive, const TFastList<TORVConfigElement>::Compare& compare) {
  children_.Sort(compare ? compare : [](TORVConfigElement* item, TORVConfigElement* pivot) {
    return CompareMBCSNoCase(item->caption_, pivot->caption_);
  });
  if (!recursive) return;
  // The compare function is passed on as it came, so an empty one leads to the order by caption on
  // each level.
  for (TORVConfigElement* child : children_) child->SortChildren(true, compare);
}

}  // namespace vexlor
