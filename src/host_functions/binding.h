#pragma once

#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <tuple>
#include <type_traits>
#include <vector>

#include "host_functions/published.h"
#include "platform/handles.h"
#include "script/layer.h"

// What scripts and plug-ins can call is written once, as a C++ function of its own types. They say how values come and
// go:
//
//   in C++                      in a script               in a plug-in
//   int32_t, bool, char         int, chr                  int32_t, char
//   float, double               flt                       the same
//   std::string_view            str                       const char*, null for ""
//   std::string, as a result    str                       buffer and its size at the end; the result is a length
//   int32_t&, char&, float&     int&, chr&, flt&          int32_t*, char*, float*, null when not wanted
//   Object&, Object*            a number                  its address
//   std::string&                str&, or the number of a text, which is what plug-ins know as VXString
//   const char*                 str                       the same; as a result it must outlive the call
//   const Strings&, Strings&    str[], str&[]             a list of lines (TStrings)
//   const Numbers&, Numbers&    int[], int&[]             -
//   const Floats&               flt[]                     -
//   Variable&                   any variable              -
//   Layer&                      whose code calls          -
//
// A function that fails throws: a script ends with the message, a plug-in gets 0 and the message in its list of errors.
namespace vexlor {

class TStrings;

using Layer = SessionInterpreter::TCentralInterpretativeLayer;
using Variable = SessionInterpreter::TPoolVariable;
using Strings = std::vector<std::string>;
using Numbers = std::vector<int32_t>;
using Floats = std::vector<float>;

// For the few that tell the user what is wrong and let the script go on.
void TellFailure(std::string_view message);

namespace binding {

using SessionInterpreter::INTTYPEDATA;
using SessionInterpreter::Ref;

// Argument k of the running call. Scripts declare these functions themselves: what they pass may be anything.
const INTTYPEDATA& Cell(Layer& layer, int index);
Variable& VariableIn(const INTTYPEDATA& cell);
// Of a string or of a variable that holds one.
Ref<SessionInterpreter::ScriptString> TextIn(const INTTYPEDATA& cell);
void ReadStrings(Variable& variable, Strings& items);
void WriteStrings(Variable& variable, const Strings& items);
void ReadNumbers(Variable& variable, Numbers& items);
void WriteNumbers(Variable& variable, const Numbers& items);
void ReadFloats(Variable& variable, Floats& items);

void SetResult(Layer& layer, int32_t value);
void SetResult(Layer& layer, char value);
void SetResult(Layer& layer, float value);
void SetResult(Layer& layer, std::string value);

template <class T>
constexpr bool isNumber = std::is_same_v<T, int32_t> || std::is_same_v<T, uint32_t> || std::is_same_v<T, bool> ||
                          std::is_same_v<T, char> || std::is_same_v<T, float> || std::is_same_v<T, double>;

template <class T>
T NumberIn(const INTTYPEDATA& cell) {
  if constexpr (std::is_floating_point_v<T>) return cell.ToFloat().Float;
  if constexpr (std::is_same_v<T, char>) return cell.ToChar().Char;
  return static_cast<T>(cell.ToInteger().Integer);
}

// An argument of a script's call, kept for as long as the function runs. Finish writes back what it may change.
template <class T>
struct FromScript {
  static_assert(isNumber<T>);
  explicit FromScript(const INTTYPEDATA& cell) : value(NumberIn<T>(cell)) {}
  T Get() { return value; }
  void Finish() {}
  T value;
};

template <>
struct FromScript<std::string_view> {
  explicit FromScript(const INTTYPEDATA& cell) : text(TextIn(cell)) {}
  std::string_view Get() { return text ? std::string_view(text->text) : ""; }
  void Finish() {}
  Ref<SessionInterpreter::ScriptString> text;
};

// Numbers, texts and lists in variables; anything else is an object.
template <class T>
struct FromScript<T&> {
  using Value = std::remove_const_t<T>;
  static constexpr bool isObject = !isNumber<Value> && !std::is_same_v<Value, std::string> &&
                                   !std::is_same_v<Value, Strings> && !std::is_same_v<Value, Numbers> &&
                                   !std::is_same_v<Value, Floats>;

  explicit FromScript(const INTTYPEDATA& cell) {
    if constexpr (isObject) {
      object = &Handles().Get<Value>(cell.ToInteger().Integer);
    } else if (std::is_same_v<Value, std::string> && cell.Type == SessionInterpreter::TYPE_INTEGER) {
      object = &Handles().Get<Value>(cell.Integer);
    } else {
      variable = &VariableIn(cell);
      if constexpr (isNumber<Value>) value = NumberIn<Value>(variable->value);
      if constexpr (std::is_same_v<Value, std::string>) value = variable->GetAsStrVar();
      if constexpr (std::is_same_v<Value, Strings>) ReadStrings(*variable, value);
      if constexpr (std::is_same_v<Value, Numbers>) ReadNumbers(*variable, value);
      if constexpr (std::is_same_v<Value, Floats>) ReadFloats(*variable, value);
    }
  }
  T& Get() {
    if constexpr (isObject) {
      return *object;
    } else {
      return object ? *object : value;
    }
  }
  void Finish() {
    if (std::is_const_v<T> || object) return;
    if constexpr (std::is_same_v<Value, int32_t>) variable->Assign(INTTYPEDATA::OfInteger(value));
    if constexpr (std::is_same_v<Value, char>) variable->Assign(INTTYPEDATA::OfChar(value));
    if constexpr (std::is_same_v<Value, float>) variable->Assign(INTTYPEDATA::OfFloat(value));
    if constexpr (std::is_same_v<Value, std::string>) variable->SetAsStrVar(std::move(value));
    if constexpr (std::is_same_v<Value, Strings>) WriteStrings(*variable, value);
    if constexpr (std::is_same_v<Value, Numbers>) WriteNumbers(*variable, value);
  }

  struct None {};
  std::conditional_t<isObject, None, Value> value{};
  Value* object = nullptr;
  Ref<Variable> variable;
};

template <>
struct FromScript<Variable&> {
  explicit FromScript(const INTTYPEDATA& cell) : variable(&VariableIn(cell)) {}
  Variable& Get() { return *variable; }
  void Finish() {}
  Ref<Variable> variable;
};

template <>
struct FromScript<const char*> : FromScript<std::string_view> {
  using FromScript<std::string_view>::FromScript;
  const char* Get() { return text ? text->text.c_str() : ""; }
};

template <class T>
struct FromScript<T*> {
  explicit FromScript(const INTTYPEDATA& cell) {
    if (const int32_t handle = cell.ToInteger().Integer) object = &Handles().Get<T>(handle);
  }
  T* Get() { return object; }
  void Finish() {}
  T* object = nullptr;
};

template <>
struct FromScript<Layer&> {
  explicit FromScript(Layer& callingLayer) : layer(callingLayer) {}
  Layer& Get() { return layer; }
  void Finish() {}
  Layer& layer;
};

template <class T>
FromScript<T> Take(Layer& layer, int& index) {
  if constexpr (std::is_same_v<T, Layer&>) {
    return FromScript<T>(layer);
  } else {
    return FromScript<T>(Cell(layer, index++));
  }
}

template <class Call, class R, class... A>
void CallFromScript(Layer& layer, std::function<R(A...)>*) {
  int index = 0;
  std::tuple<FromScript<A>...> arguments{Take<A>(layer, index)...};
  const auto call = [](FromScript<A>&... argument) { return Call{}(argument.Get()...); };
  const auto finish = [](FromScript<A>&... argument) { (argument.Finish(), ...); };
  if constexpr (std::is_void_v<R>) {
    std::apply(call, arguments);
    std::apply(finish, arguments);
  } else {
    auto result = std::apply(call, arguments);
    std::apply(finish, arguments);
    if constexpr (std::is_same_v<R, const char*>) {
      SetResult(layer, std::string(result ? result : ""));
    } else if constexpr (std::is_pointer_v<R>) {
      SetResult(layer, static_cast<int32_t>(Handles().Add(result)));
    } else if constexpr (std::is_same_v<R, bool> || std::is_same_v<R, uint32_t>) {
      SetResult(layer, static_cast<int32_t>(result));
    } else if constexpr (std::is_same_v<R, double>) {
      SetResult(layer, static_cast<float>(result));
    } else {
      SetResult(layer, std::move(result));
    }
  }
}

// The way of a plug-in for a script that imports its functions: a text goes into a buffer, whose length is all the room
// there is.
int32_t GiveText(const std::string& text, const INTTYPEDATA& buffer, const INTTYPEDATA& size);

template <class Call, class R, class... A>
void CallAsPlugin(Layer& layer, std::function<R(A...)>* signature) {
  if constexpr (std::is_same_v<R, std::string>) {
    int index = 0;
    std::tuple<FromScript<A>...> arguments{Take<A>(layer, index)...};
    const std::string text =
        std::apply([](FromScript<A>&... argument) { return Call{}(argument.Get()...); }, arguments);
    const INTTYPEDATA buffer = Cell(layer, index), size = Cell(layer, index + 1);
    SetResult(layer, GiveText(text, buffer, size));
  } else {
    CallFromScript<Call>(layer, signature);
  }
}

// How the same values cross the C interface.
template <class T>
struct FromPlugin {
  static_assert(isNumber<T>);
  using Type = std::conditional_t<std::is_same_v<T, bool>, int32_t, T>;
  static T Get(Type value) { return static_cast<T>(value); }
};

template <>
struct FromPlugin<std::string_view> {
  using Type = const char*;
  static std::string_view Get(Type value) { return value ? value : ""; }
};

// Of a plug-in's object. It must be one that the plug-in was given, and still be there.
void CheckLent(bool lent);
template <class T>
T& Lent(T* address) {
  CheckLent(Handles().IsLent(address));
  return *address;
}

// Numbers that nobody asks for may be left out; an object must be there.
template <class T>
struct FromPlugin<T&> {
  using Type = T*;
  static T& Get(Type value) {
    if constexpr (isNumber<T>) {
      static thread_local T unwanted;
      return value ? *value : unwanted;
    } else {
      return Lent(value);
    }
  }
};

// Variables come and go in great numbers while scripts run: one is known as an argument of the call that passes it.
template <>
struct FromPlugin<Variable&> {
  using Type = Variable*;
  static Variable& Get(Type value);
};

// The lines of a plug-in's list, back in it at the end of the call when they have changed.
class PluginLines {
 public:
  explicit PluginLines(TStrings* list);
  ~PluginLines();
  PluginLines(const PluginLines&) = delete;
  operator Strings&() { return lines_; }

 private:
  TStrings& list_;
  const Strings before_;
  Strings lines_;
};

template <>
struct FromPlugin<Strings&> {
  using Type = TStrings*;
  static PluginLines Get(Type list) { return PluginLines(list); }
};

template <>
struct FromPlugin<const Strings&> : FromPlugin<Strings&> {};

// Objects that may be left out, and plain addresses.
template <class T>
struct FromPlugin<T*> {
  using Type = T*;
  static T* Get(Type value) {
    if constexpr (std::is_class_v<T>) return value ? &Lent(value) : nullptr;
    return value;
  }
};

// Texts go into the caller's buffer with their final NUL as far as it has room; without a buffer the result is the room
// that they need.
uint32_t CopyText(const std::string& text, char* buffer, uint32_t size);

// Notes the exception that is being handled for the plug-in whose code lies at `caller`.
void NoteFailure(const void* caller);

// Threads of a plug-in's own may not touch what the user works with.
void CheckMainThread();

template <auto function, bool anyThread = false>
struct Named;

template <class R, class... A, R (*function)(A...), bool anyThread>
struct Named<function, anyThread> {
  R operator()(A... arguments) const { return function(std::forward<A>(arguments)...); }

  template <class Result, class Work>
  static Result Guarded(const void* caller, Work work) {
    try {
      if (!anyThread) CheckMainThread();
      return work();
    } catch (...) {
      NoteFailure(caller);
      if constexpr (std::is_same_v<Result, const char*>) return "";
      return Result();
    }
  }

  using Result = std::conditional_t<std::is_same_v<R, bool>, int32_t, R>;
  static Result Plain(typename FromPlugin<A>::Type... arguments) {
    return Guarded<Result>(__builtin_return_address(0), [&]() -> Result {
      if constexpr (std::is_pointer_v<R> && std::is_class_v<std::remove_pointer_t<R>>) {
        return Handles().Lend(function(FromPlugin<A>::Get(arguments)...));
      } else {
        return function(FromPlugin<A>::Get(arguments)...);
      }
    });
  }
  static uint32_t Text(typename FromPlugin<A>::Type... arguments, char* buffer, uint32_t size) {
    return Guarded<uint32_t>(__builtin_return_address(0), [&]() -> uint32_t {
      if constexpr (std::is_same_v<R, std::string>)
        return CopyText(function(FromPlugin<A>::Get(arguments)...), buffer, size);
      return 0;
    });
  }
  static constexpr auto Exported() {
    if constexpr (std::is_same_v<R, std::string>) {
      return &Text;
    } else {
      return &Plain;
    }
  }
  using Type = std::remove_pointer_t<decltype(Exported())>;
};

void AddToScripts(const std::string& name, void (*function)(Layer&));

// How a script names the type of an argument or a result; empty for what it doesn't pass.
template <class T>
std::string TypeForScripts() {
  using Value = std::remove_cvref_t<T>;
  const bool changes = std::is_lvalue_reference_v<T> && !std::is_const_v<std::remove_reference_t<T>>;
  const auto named = [=](const char* type, bool array) {
    return std::string(type) + (changes ? "&" : "") + (array ? "[]" : "");
  };
  if constexpr (std::is_void_v<T> || std::is_same_v<Value, Layer>) return "";
  if constexpr (std::is_same_v<Value, float> || std::is_same_v<Value, double>) return named("flt", false);
  if constexpr (std::is_same_v<Value, char>) return named("chr", false);
  if constexpr (std::is_same_v<Value, std::string> || std::is_same_v<Value, std::string_view>)
    return named("str", false);
  if constexpr (std::is_same_v<Value, const char*>) return "str";
  if constexpr (std::is_same_v<Value, Strings>) return named("str", true);
  if constexpr (std::is_same_v<Value, Numbers>) return named("int", true);
  if constexpr (std::is_same_v<Value, Floats>) return named("flt", true);
  return isNumber<Value> ? named("int", false) : "int";
}

// "(int, str&) int": what a script has to declare.
template <class R, class... A>
std::string SignatureForScripts(std::function<R(A...)>*) {
  std::string list;
  for (const std::string& type : {std::string(), TypeForScripts<A>()...})
    if (!type.empty()) list += (list.empty() ? "" : ", ") + type;
  const std::string result = TypeForScripts<R>();
  return "(" + list + ")" + (result.empty() ? "" : " " + result);
}

// Functions that wait for AddHostFunctions; made before main() where the functions stand.
class Offer {
 public:
  explicit Offer(void (*add)()) : add_(add), next_(last_) { last_ = this; }
  static void AddAll() {
    for (const Offer* offer = last_; offer; offer = offer->next_) offer->add_();
  }

 private:
  void (*const add_)();
  const Offer* const next_;
  static inline const Offer* last_ = nullptr;
};

// Of the functions under their own names.
std::map<std::string, std::string (*)()>& Signatures();

template <class Call, class Signature>
void AddReserved(const std::string& name) {
  AddToScripts("_RESERVED_" + name,
               [](Layer& layer) { CallFromScript<Call>(layer, static_cast<Signature*>(nullptr)); });
  Signatures()[name] = [] { return SignatureForScripts(static_cast<Signature*>(nullptr)); };
}

}  // namespace binding

// Lets scripts import the function under this name: Script<StreamGetSize>("StreamGetSize"), or for one of a few words
// Script("Sin", [](float x) { return std::sin(x); }).
template <auto function>
void Script(const char* name) {
  binding::AddReserved<binding::Named<function>, decltype(std::function(function))>(name);
}

template <class Function>
void Script(const char* name, Function) {
  binding::AddReserved<Function, decltype(std::function(Function{}))>(name);
}

// The same under the name that plug-ins know.
template <auto function>
void Interface(const char* name) {
  using Call = binding::Named<function>;
  binding::AddToScripts(name, [](Layer& layer) {
    binding::CallAsPlugin<Call>(layer, static_cast<decltype(std::function(function))*>(nullptr));
  });
}

// One function for both, under one name; what a script passes and gets is said at the top. Write it outside any unnamed
// namespace, with its line in plugins/vexlor_plugin.h and share/scripts/reserved.qzm:
//
//   HOST_FUNCTION(int32_t, TabGetCount, ()) {
//     return Tabs().Count();
//   }
//
// Other code calls it as HostTabGetCount(). Keep the family's Add... in families.h, even when it has become empty: its
// call is what brings the file into the program.
#define HOST_FUNCTION(result, name, arguments)           \
  static result Host##name arguments;                    \
  PLUGIN_FUNCTION(name, Host##name)                      \
  static const ::vexlor::binding::Offer offer##name([] { \
    SCRIPT_FUNCTION(name, Host##name)                    \
    INTERFACE_FUNCTION(name, Host##name)                 \
  });                                                    \
  static result Host##name arguments

// The same for plug-ins alone, which name the object where a script means the current one. A script can still import it
// as _INTERFACE_ and the name.
#define HANDLE_FUNCTION(result, name, arguments)                                                  \
  static result Host##name arguments;                                                             \
  PLUGIN_FUNCTION(name, Host##name)                                                               \
  static const ::vexlor::binding::Offer offer##name([] { INTERFACE_FUNCTION(name, Host##name) }); \
  static result Host##name arguments

// Parts of these, for functions that several names share. A list NAMES(ONE) ONE(name, function) ... is applied twice:
// NAMES(PLUGIN_FUNCTION) exports them as _INTERFACE_ and the name, NAMES(INTERFACE_FUNCTION) lets scripts import them.
// A list whose names scripts know as their own, too, is applied once more, with SCRIPT_FUNCTION.
#define SCRIPT_FUNCTION(name, function) ::vexlor::Script<function>(#name);
#define INTERFACE_FUNCTION(name, function) ::vexlor::Interface<function>("_INTERFACE_" #name);

// Plug-ins know the function from plugins/vexlor_plugin.h, so it has to stand there first. The symbol needs a C type
// that only the templates above know, so the loader is given a function that tells it the address.
#define EXPORT_FUNCTION(name, ...)                                                                                  \
  extern "C" {                                                                                                      \
  __attribute__((visibility("hidden"))) void* AddressOf_##name() {                                                  \
    using Exported = ::vexlor::binding::Named<__VA_ARGS__>::Type;                                                   \
    static_assert(::vexlor::published::fits<::vexlor::published::name, Exported>, #name " is published otherwise"); \
    return reinterpret_cast<void*>(::vexlor::binding::Named<__VA_ARGS__>::Exported());                              \
  }                                                                                                                 \
  __attribute__((visibility("default"),                                                                             \
                 ifunc("AddressOf_" #name))) ::vexlor::binding::Named<__VA_ARGS__>::Type _INTERFACE_##name;         \
  }
#define PLUGIN_FUNCTION(name, function) EXPORT_FUNCTION(name, function)
// For what has locks of its own, or belongs to whoever calls: threads of plug-ins may call it, too.
#define ANY_THREAD_FUNCTION(name, function) EXPORT_FUNCTION(name, function, true)

}  // namespace vexlor
