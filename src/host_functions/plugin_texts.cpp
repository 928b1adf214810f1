// Texts and lists of lines that plug-ins keep in the program.

#include "foundation/file_helpers.h"
#include "foundation/string_list.h"
#include "foundation/text_helpers.h"
#include "host_functions/binding.h"
#include "host_functions/families.h"
#include "host_functions/file_texts.h"
#include "platform/text.h"

namespace vexlor {

namespace {

using String = std::string;
using Text = std::string_view;

// A length of 0 means up to the NUL.
String* Create(const char* text, int32_t length) {
  // Null gives an empty string. With a length, exactly that many bytes are read, NULs included, so
  // the caller must really have them.
  if (!text) return new String;
  return length > 0 ? new String(text, length) : new String(text);
}

// A script can't be trusted with the length.
String* CreateForScript(Text text, int32_t length) {
  // substr stops at the end of the text: a length of 10 with "abc" gives "abc". For 0 or less the
  // view is built anew from the pointer and ends at the first NUL, so the text must be followed by
  // one.
  return new String(length > 0 ? text.substr(0, length) : Text(text.data()));
}

// The copy belongs to the caller, who has to pass it to Destroy.
String* Duplicate(String& text) {
  return new String(text);
}

// The handle is removed before the string is freed, so that it can't lead to freed memory.
void Destroy(String* text) {
  Handles().Remove(text);
  delete text;
}

void CopyFrom(String& target, String& source) {
  target = source;
}

String* SubString(String& text, int32_t index, int32_t count) {
  // A negative index counts as 0 and doesn't shorten the count: -2 and 3 on "abcdef" give "abc". A
  // start at or past the end gives an empty string below, where the constructor could throw, and a
  // count that is too large stops at the end.
  const size_t start = std::max(index, 0);
  return start >= text.size() || count <= 0 ? new String : new String(text, start, count);
}

// The pointer belongs to the string and holds only until the string is changed or destroyed.
const char* GetCStr(String& text) {
  return text.c_str();
}

void SetCStr(String& target, Text text) {
  target = text;
}

// Both GetChar and SetChar go through this check. An index equal to the length is refused, too, so
// the closing NUL can't be overwritten.
char& CharacterAt(String& text, int32_t index) {
  if (index < 0 || static_cast<size_t>(index) >= text.size())
    throw ERangeError(FromUnicode(u"文字列のインデックスが範囲を超えています。"));
  return text[index];
}

char GetChar(String& text, int32_t index) {
  return CharacterAt(text, index);
}

void SetChar(String& text, int32_t index, char character) {
  CharacterAt(text, index) = character;
}

void Cat(String& target, String& source) {
  target += source;
}

void CatCStr(String& target, Text text) {
  target += text;
}

// Adds one byte, so a double-byte character takes two calls, its first byte first.
void CatChar(String& target, char character) {
  target += character;
}

// Differs from GetCStr for an empty string, where this gives null and GetCStr a pointer to a NUL.
const char* GetData(String& text) {
  return text.empty() ? nullptr : text.data();
}

// Counts bytes, so a double-byte character counts as two.
int32_t GetLength(String& text) {
  return static_cast<int32_t>(text.size());
}

int32_t Compare(String& a, String& b) {
  return CompareMBCS(a, b);
}

int32_t CompareNoCase(String& a, String& b) {
  return CompareMBCSNoCase(a, b);
}

TStrings* CreateList() {
  return new TStringList;
}

void DestroyList(TStrings* list) {
  Handles().Remove(list);
  delete list;
}

void CopyList(TStrings& target, TStrings& source) {
  target.Assign(source.Lines());
}

int32_t GetCount(TStrings& list) {
  return list.Count();
}

// The line is a copy that the caller must destroy. Changing it doesn't change the list; SetLine
// does that.
String* GetLine(TStrings& list, int32_t index) {
  return new String(list.Get(index));
}

void SetLine(TStrings& list, int32_t index, String& text) {
  list.Set(index, text);
}

const char* GetLineCStr(TStrings& list, int32_t index) {
  return list.Characters(index);
}

void SetLineCStr(TStrings& list, int32_t index, Text text) {
  list.Set(index, text);
}

int32_t Add(TStrings& list, String& text) {
  return list.Add(text);
}

int32_t AddCStr(TStrings& list, Text text) {
  return list.Add(text);
}

void Delete(TStrings& list, int32_t index) {
  list.Delete(index);
}

void BeginUpdate(TStrings& list) {
  list.BeginUpdate();
}

void EndUpdate(TStrings& list) {
  list.EndUpdate();
}

void SaveToFile(TStrings& list, Text path) {
  String text;
  // Every line gets its line end, the last one too, and an empty list gives an empty file.
  for (const String& line : list.Lines()) text.append(line) += "\r\n";
  WriteFileText(FullFileName(path), text);
}

void LoadFromFile(TStrings& list, Text path) {
  // The file is read and split before Assign is called, so the list keeps its lines if reading
  // throws.
  list.Assign(SplitLines(ReadFileText(FullFileName(path))));
}

}  // namespace

// The table is expanded twice, once for plug-ins and once for scripts, so a new entry reaches both
// with the same function behind it.
#define TEXT_NAMES(ONE)                     \
  ONE(VXStringDuplicate, Duplicate)         \
  ONE(VXStringDestroy, Destroy)             \
  ONE(VXStringCopyFrom, CopyFrom)           \
  ONE(VXStringSubString, SubString)         \
  ONE(VXStringGetCStr, GetCStr)             \
  ONE(VXStringSetCStr, SetCStr)             \
  ONE(VXStringGetChar, GetChar)             \
  ONE(VXStringSetChar, SetChar)             \
  ONE(VXStringCat, Cat)                     \
  ONE(VXStringCatCStr, CatCStr)             \
  ONE(VXStringCatChar, CatChar)             \
  ONE(VXStringGetData, GetData)             \
  ONE(VXStringGetLength, GetLength)         \
  ONE(VXStringCompare, Compare)             \
  ONE(VXStringCompareIC, CompareNoCase)     \
  ONE(VXStringsCreate, CreateList)          \
  ONE(VXStringsDestroy, DestroyList)        \
  ONE(VXStringsCopyFrom, CopyList)          \
  ONE(VXStringsGetCount, GetCount)          \
  ONE(VXStringsGetStrings, GetLine)         \
  ONE(VXStringsSetStrings, SetLine)         \
  ONE(VXStringsGetStringsCStr, GetLineCStr) \
  ONE(VXStringsSetStringsCStr, SetLineCStr) \
  ONE(VXStringsAdd, Add)                    \
  ONE(VXStringsAddCStr, AddCStr)            \
  ONE(VXStringsDelete, Delete)              \
  ONE(VXStringsBeginUpdate, BeginUpdate)    \
  ONE(VXStringsEndUpdate, EndUpdate)        \
  ONE(VXStringsSaveToFile, SaveToFile)      \
  ONE(VXStringsLoadFromFile, LoadFromFile)

// Stands outside the table because scripts get CreateForScript under this name instead.
ANY_THREAD_FUNCTION(VXStringCreate, Create)
TEXT_NAMES(ANY_THREAD_FUNCTION)

void AddPluginTexts() {
  INTERFACE_FUNCTION(VXStringCreate, CreateForScript)
  TEXT_NAMES(INTERFACE_FUNCTION)
}

}  // namespace vexlor
