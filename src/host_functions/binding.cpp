#include "host_functions/binding.h"

#include <cstring>

#include "foundation/messages.h"
#include "foundation/string_list.h"
#include "host_functions/host_functions.h"
#include "platform/text.h"
#include "platform/threads.h"
#include "script/check.h"
#include "script/native.h"
#include "script/run_watch.h"

namespace vexlor {

static PluginErrorSink errorSink = nullptr;

void SetPluginErrorSink(PluginErrorSink sink) {
  errorSink = sink;
}

void TellFailure(std::string_view message) {
  const SessionInterpreter::WatchedQuestion question;
  ShowExceptionMessage(message);
}

namespace binding {

using namespace SessionInterpreter;

const INTTYPEDATA& Cell(Layer& layer, int index) {
  if (index >= layer.StackCount()) throw Exception(FromUnicode(u"関数の引数が足りない。"));
  return layer.GetStackVar(index);
}

Variable& VariableIn(const INTTYPEDATA& cell) {
  if (cell.Type != TYPE_VARIABLE) throw Exception(FromUnicode(u"関数の引数の型が違う。"));
  return *cell.Variable;
}

Ref<ScriptString> TextIn(const INTTYPEDATA& cell) {
  const INTTYPEDATA& text = cell.Type == TYPE_VARIABLE ? cell.Variable->value : cell;
  if (!text.IsString()) throw Exception(FromUnicode(u"関数の引数の型が違う。"));
  return text.String;
}

void ReadStrings(Variable& variable, Strings& items) {
  const int count = variable.GetCount();
  items.reserve(count);
  for (int i = 0; i < count; ++i) items.push_back(variable.GetAsStrArray(i));
}

void WriteStrings(Variable& variable, const Strings& items) {
  variable.SetCount(static_cast<int>(items.size()));
  for (size_t i = 0; i < items.size(); ++i) variable.SetAsStrArray(static_cast<int>(i), items[i]);
}

void ReadNumbers(Variable& variable, Numbers& items) {
  const int count = variable.GetCount();
  items.reserve(count);
  for (int i = 0; i < count; ++i) items.push_back(variable.GetAsIntArray(i));
}

void ReadFloats(Variable& variable, Floats& items) {
  const int count = variable.GetCount();
  items.reserve(count);
  for (int i = 0; i < count; ++i) items.push_back(variable.GetAsFltArray(i));
}

void WriteNumbers(Variable& variable, const Numbers& items) {
  variable.SetCount(static_cast<int>(items.size()));
  for (size_t i = 0; i < items.size(); ++i) variable.SetAsIntArray(static_cast<int>(i), items[i]);
}

void SetResult(Layer& layer, int32_t value) {
  layer.SetRegAx(INTTYPEDATA::OfInteger(value));
}

void SetResult(Layer& layer, char value) {
  layer.SetRegAx(INTTYPEDATA::OfChar(value));
}

void SetResult(Layer& layer, float value) {
  layer.SetRegAx(INTTYPEDATA::OfFloat(value));
}

void SetResult(Layer& layer, std::string value) {
  const INTTYPEDATA cell(std::move(value));
  layer.SetRegAx(cell);
  ReleaseCell(cell);
}

void CheckLent(bool lent) {
  if (!lent) throw EInvalidHandle(FromUnicode(u"ハンドルが無効です。"));
}

void CheckMainThread() {
  if (!OnMainThread()) throw Exception(FromUnicode(u"この関数は、メインスレッドからのみ呼び出せます。"));
}

PluginLines::PluginLines(TStrings* list) : list_(Lent(list)), before_(list_.Lines()), lines_(before_) {}

PluginLines::~PluginLines() {
  try {
    if (lines_ != before_) list_.Assign(lines_);
  } catch (const Exception&) {
    // A list that takes no changes.
  }
}

uint32_t CopyText(const std::string& text, char* buffer, uint32_t size) {
  const uint32_t needed = static_cast<uint32_t>(text.size()) + 1;
  if (!buffer) return needed;
  const uint32_t count = std::min(needed, size);
  std::memcpy(buffer, text.c_str(), count);
  return count;
}

void NoteFailure(const void* caller) {
  std::string message;
  try {
    throw;
  } catch (const Exception& error) {
    message = error.Message();
  } catch (const std::exception& error) {
    message = error.what();
  } catch (...) {
  }
  if (errorSink) errorSink(caller, message);
}

int32_t GiveText(const std::string& text, const INTTYPEDATA& buffer, const INTTYPEDATA& size) {
  if (buffer.Type != TYPE_VARIABLE) return static_cast<int32_t>(CopyText(text, nullptr, 0));
  std::string room = buffer.Variable->GetAsStrVar();
  const uint32_t count = std::min<uint32_t>(size.ToInteger().Integer, static_cast<uint32_t>(room.size()));
  const uint32_t copied = CopyText(text, room.data(), count);
  buffer.Variable->SetAsStrVar(std::move(room));
  return static_cast<int32_t>(copied);
}

std::map<std::string, std::string (*)()>& Signatures() {
  static std::map<std::string, std::string (*)()> signatures;
  return signatures;
}

void AddToScripts(const std::string& name, void (*function)(Layer&)) {
  AddProgramFunction(name, function);
}

}  // namespace binding

}  // namespace vexlor
