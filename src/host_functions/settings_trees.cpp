// Trees of settings that scripts and plug-ins keep for themselves, in files or in the registry.

#include "foundation/file_helpers.h"
#include "foundation/settings_store.h"
#include "host_functions/binding.h"
#include "host_functions/families.h"
#include "platform/text.h"

namespace vexlor {

namespace {

using File = TORVConfigFile;
using Element = TORVConfigElement;
using Text = std::string_view;

// These tell failures by their result alone.
template <class Work>
auto OrNothing(Work work) -> decltype(work()) {
  // The empty value follows from what the work returns: false for a bool, null for a pointer. Only
  // Exception and what derives from it is caught; anything else goes on to the caller.
  try {
    return work();
  } catch (const Exception&) {
    return {};
  }
}

// One that a script or a plug-in has made. Events give plug-ins those of the project, which aren't theirs.
struct OwnFile : File {};

// Lending the new file is what later lets Destroy tell it from a file of the project. The caller
// owns it until then.
File* Create() {
  return Handles().Lend(new OwnFile);
}

void Destroy(File* file) {
  auto* const own = static_cast<OwnFile*>(file);
  // The pointer is only looked up here, and nothing is read through it before the check has
  // passed. Null skips the check, and deleting it does nothing.
  if (file && !Handles().IsLent(own)) throw Exception(FromUnicode(u"この設定ファイルは、削除できません。"));
  // The handle goes before the object does, so that it never stands for a file that has been
  // deleted.
  Handles().Remove(file);
  delete own;
}

bool LoadFromFile(File& file, Text path) {
  // The commas run in order: load, clear the mark, give true. When loading throws, the mark isn't
  // touched and the result is false.
  return OrNothing([&] { return file.LoadFromFile(FullFileName(path)), file.SetModified(false), true; });
}

bool SaveToFile(File& file, Text path) {
  // Saving leaves the modified mark to the file's own method; unlike loading, nothing is cleared
  // here.
  return OrNothing([&] { return file.SaveToFile(FullFileName(path), true), true; });
}

bool LoadFromRegistry(File& file, Text key, int32_t root) {
  return OrNothing([&] {
    // The root is taken over as a RegistryRoot without a check, so the caller must pass a number
    // that stands for one. The mark is cleared only after the load has succeeded, as in
    // LoadFromFile.
    file.LoadFromRegistry(key, static_cast<RegistryRoot>(root));
    file.SetModified(false);
    return true;
  });
}

bool SaveToRegistry(File& file, Text key, int32_t root) {
  // True says only that SaveToRegistry didn't throw, and the reason for a failure is lost.
  return OrNothing([&] { return file.SaveToRegistry(key, static_cast<RegistryRoot>(root)), true; });
}

Element* GetTop(File& file) {
  return file.Top();
}

bool GetModified(File& file) {
  return file.Modified();
}

void SetModified(File& file, bool modified) {
  file.SetModified(modified);
}

std::string GetCaption(Element& element) {
  return element.Caption();
}

// Gives false when the element refuses the caption with an Exception; the refusal doesn't reach
// the caller as an error.
bool SetCaption(Element& element, Text caption) {
  return OrNothing([&] { return element.SetCaption(caption), true; });
}

void Remove(Element& element) {
  element.Remove();
}

Element* GetParent(Element& element) {
  return element.Parent();
}

int32_t GetChildCount(Element& element) {
  return element.GetChildCount();
}

Element* GetChild(Element& element, int32_t index) {
  // The index isn't checked here, so what happens outside 0 to GetChildCount() - 1 is up to the
  // element.
  return element.GetChild(index);
}

Element* GetChildByCaption(Element& element, Text caption) {
  return element.GetChildByCaption(caption);
}

// Null when the element throws, so a caller has to test the result before using the child.
Element* AddChild(Element& element, Text caption) {
  return OrNothing([&] { return element.AddChild(caption); });
}

// This and the other reads and writes of values aren't wrapped in OrNothing, so an Exception from
// the element goes on to the caller. The value in otherwise is handed to the element, which
// decides when to use it.
bool ReadBool(Element& element, Text name, bool otherwise) {
  return element.ReadBool(name, otherwise);
}

void WriteBool(Element& element, Text name, bool value) {
  element.WriteBool(name, value);
}

int32_t ReadInteger(Element& element, Text name, int32_t otherwise) {
  return element.ReadInteger(name, otherwise);
}

void WriteInteger(Element& element, Text name, int32_t value) {
  element.WriteInteger(name, value);
}

// Keeps the whole unsigned range apart from ReadInteger: 4294967295 stays that here, where an
// int32_t would hold -1.
uint32_t ReadUnsigned(Element& element, Text name, uint32_t otherwise) {
  return element.ReadDWORD(name, otherwise);
}

void WriteUnsigned(Element& element, Text name, uint32_t value) {
  element.WriteDWORD(name, value);
}

double ReadFloat(Element& element, Text name, double otherwise) {
  return element.ReadFloat(name, otherwise);
}

void WriteFloat(Element& element, Text name, double value) {
  element.WriteFloat(name, value);
}

std::string ReadString(Element& element, Text name, Text otherwise) {
  return element.ReadString(name, otherwise);
}

void WriteString(Element& element, Text name, Text value) {
  element.WriteString(name, value);
}

// The result is the element's own answer, not a sign that nothing was thrown.
bool RemoveValue(Element& element, Text name) {
  return element.RemoveValue(name);
}

}  // namespace

// Each entry pairs the name seen from outside with a function above. The argument ONE decides what
// becomes of a pair, so one list serves for definitions and for registration. ConfigGetChildren
// gives a single child by its index, in spite of its name.
#define SETTINGS_NAMES(ONE)                         \
  ONE(ConfigFileCreate, Create)                     \
  ONE(ConfigFileDestroy, Destroy)                   \
  ONE(ConfigFileLoadFromFile, LoadFromFile)         \
  ONE(ConfigFileSaveToFile, SaveToFile)             \
  ONE(ConfigFileLoadFromRegistry, LoadFromRegistry) \
  ONE(ConfigFileSaveToRegistry, SaveToRegistry)     \
  ONE(ConfigFileGetTop, GetTop)                     \
  ONE(ConfigFileGetModified, GetModified)           \
  ONE(ConfigFileSetModified, SetModified)           \
  ONE(ConfigGetCaption, GetCaption)                 \
  ONE(ConfigSetCaption, SetCaption)                 \
  ONE(ConfigRemove, Remove)                         \
  ONE(ConfigGetParent, GetParent)                   \
  ONE(ConfigGetChildCount, GetChildCount)           \
  ONE(ConfigGetChildren, GetChild)                  \
  ONE(ConfigGetChildByCaption, GetChildByCaption)   \
  ONE(ConfigAddChild, AddChild)                     \
  ONE(ConfigReadInteger, ReadInteger)               \
  ONE(ConfigWriteInteger, WriteInteger)             \
  ONE(ConfigReadFloat, ReadFloat)                   \
  ONE(ConfigWriteFloat, WriteFloat)                 \
  ONE(ConfigReadString, ReadString)                 \
  ONE(ConfigWriteString, WriteString)               \
  ONE(ConfigRemoveValue, RemoveValue)

// Scripts don't have these as their own.
#define MORE_SETTINGS_NAMES(ONE)     \
  ONE(ConfigReadBool, ReadBool)      \
  ONE(ConfigWriteBool, WriteBool)    \
  ONE(ConfigReadDWORD, ReadUnsigned) \
  ONE(ConfigWriteDWORD, WriteUnsigned)

// Expanded at namespace scope with nothing between the entries, so the macro given as ONE must
// yield a complete definition by itself.
SETTINGS_NAMES(ANY_THREAD_FUNCTION)
MORE_SETTINGS_NAMES(ANY_THREAD_FUNCTION)

void AddSettingsTrees() {
  // The first list is registered for both scripts and the interface, the second for the interface
  // alone. An entry in the wrong list changes who can call it.
  SETTINGS_NAMES(SCRIPT_FUNCTION)
  SETTINGS_NAMES(INTERFACE_FUNCTION)
  MORE_SETTINGS_NAMES(INTERFACE_FUNCTION)
}

}  // namespace vexlor
