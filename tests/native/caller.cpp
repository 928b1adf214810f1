// A plug-in that calls every function of the editor.
#include <dlfcn.h>

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <string>
#include <vector>

namespace {

// What the functions are called with in place of objects.
enum Handles { Good, Missing, Gone, Invented };
// Call sets this and `number` before each function; Object and Argument read them while the
// arguments are being made.
Handles handles;
int number;

// Far longer than any number that is passed as its length.
char text[1 << 21] = "text";
char buffer[1 << 21];

// The handle from dlopen(nullptr) stands for the running program itself and is fetched once. The
// prefix is added here, so callers pass "TabGetActive" for _INTERFACE_TabGetActive. An unknown
// name gives null.
template <class Function>
Function* Find(const char* name) {
  static void* const editor = dlopen(nullptr, RTLD_NOW);
  return reinterpret_cast<Function*>(dlsym(editor, (std::string("_INTERFACE_") + name).c_str()));
}

// Declared ahead of its definition because Argument<T*> below needs it, while the definition needs
// Make, which comes after the plug-in header.
template <class T>
T* Object();

template <class T>
struct Argument {
  static T Make() { return static_cast<T>(number); }
};
// Takes the pointers that no closer match claims. T**, function pointers and the types listed
// under PLAIN have their own versions, so what is left is mostly objects.
template <class T>
struct Argument<T*> {
  static T* Make() { return Object<T>(); }
};
template <class T>
struct Argument<T**> {
  static T** Make() { return reinterpret_cast<T**>(buffer); }
};
// Hands over a callback that ignores its arguments and returns a zero value. `return R()` is valid
// for void as well.
template <class R, class... A>
struct Argument<R (*)(A...)> {
  static R Nothing(A...) { return R(); }
  static auto Make() { return &Nothing; }
};
// Unsigned 32-bit parameters get 64 whatever `number` is; only the other numeric types follow it.
template <>
struct Argument<uint32_t> {
  static uint32_t Make() { return 64; }
};
// Full specialisations win over the partial one for T*, which keeps text and raw memory from being
// treated as objects by Object.
#define PLAIN(type, value)               \
  template <>                            \
  struct Argument<type> {                \
    static type Make() { return value; } \
  };
PLAIN(const char*, text)
PLAIN(char*, buffer)
PLAIN(void*, buffer)
PLAIN(const void*, buffer)
PLAIN(int32_t*, reinterpret_cast<int32_t*>(buffer))
#undef PLAIN

template <class T>
constexpr bool isObject = std::is_pointer_v<T>&& std::is_class_v<std::remove_pointer_t<T>>;

struct Function {
  const char* name;
  bool takesObject;
  bool (*call)(const char* name);  // whether it has given anything
};
// A static inside the function exists from the first call on, so the Entry objects can add to it
// while statics are still being initialised.
std::vector<Function>& Functions() {
  static std::vector<Function> functions;
  return functions;
}

template <class F>
struct Caller;
template <class R, class... A>
struct Caller<R(A...)> {
  // Tells whether the function gave something back. A name that isn't found, or a function without
  // a result, counts as nothing given.
  static bool Call(const char* name) {
    const auto function = Find<R(A...)>(name);
    if (!function) return false;
    if constexpr (std::is_void_v<R>) {
      function(Argument<A>::Make()...);
      return false;
    } else if constexpr (std::is_same_v<R, const char*>) {
      const char* const result = function(Argument<A>::Make()...);
      // Text needs its own rule, since comparing pointers would count "" as an answer. Here "" is
      // nothing, while null and any other text count as something.
      return !result || *result;
    } else {
      return function(Argument<A>::Make()...) != R();
    }
  }
  // Looks at the first parameter alone: `done` stops the fold from changing `first` later.
  // (VXEditor*, int32_t) gives true, (int32_t, VXEditor*) gives false, and so does an empty list.
  static constexpr bool takesObject = [] {
    bool first = false, done = false;
    ((done ? 0 : (first = isObject<A>, done = true)), ...);
    return first;
  }();
};

template <class F>
struct Entry {
  explicit Entry(const char* name) { Functions().push_back({name, Caller<F>::takesObject, &Caller<F>::Call}); }
};

}  // namespace

// Defined before the include so that it is in force while the header is read. Each use becomes a
// static Entry that adds its function to the list, so places in the list follow the order of the
// uses.
#define VX_FUNCTION(result, name, arguments) static const Entry<result arguments> entry_##name(#name);
#include "plugins/vexlor_plugin.h"

namespace {

// F is the full function type and has to be spelled out, because the arguments are passed as
// deduced and converted only by the call.
template <class F, class... A>
auto Ask(const char* name, A... arguments) {
  return Find<F>(name)(arguments...);
}

VXDocument* Document() {
  if (VXDocument* const active = Ask<VXDocument*()>("TabGetActive")) return active;
  return Ask<VXDocument*(const char*, int32_t)>("TabNewFile", "new", 0);
}

// Other calls may have changed its text. Closing it would ask then, and it would stay.
VXDocument* Unchanged(VXDocument* document) {
  Ask<void(VXDocument*)>("EditorWindowActivate", document);
  if (auto* const editor = Ask<VXEditor*(VXDocument*)>("EditorWindowGetActiveEditor", document))
    Ask<void(VXEditor*, int32_t)>("EditorSetModified", editor, 0);
  return document;
}

// Makes one, and with `destroy` takes it away again.
template <class T>
T* Make(bool destroy) {
  // Returns the address even after the object has been destroyed; that stale address is what the
  // Gone mode passes on.
  const auto end = [destroy](T* object, const char* destructor) {
    if (destroy) Ask<void(T*)>(destructor, object);
    return object;
  };
  if constexpr (std::is_same_v<T, VXString>)
    return end(Ask<T*(const char*, int32_t)>("VXStringCreate", "abc", 0), "VXStringDestroy");
  if constexpr (std::is_same_v<T, VXStrings>) return end(Ask<T*()>("VXStringsCreate"), "VXStringsDestroy");
  if constexpr (std::is_same_v<T, VXStream>) return end(Ask<T*()>("VXStreamOpenMemory"), "VXStreamClose");
  if constexpr (std::is_same_v<T, VXRegExp>) return end(Ask<T*(int32_t)>("BRegCreate", 1), "BRegDestroy");
  if constexpr (std::is_same_v<T, VXProgress>) return end(Ask<T*()>("ProgressorCreate"), "ProgressorDestroy");
  if constexpr (std::is_same_v<T, VXConfigFile>) return end(Ask<T*()>("ConfigFileCreate"), "ConfigFileDestroy");
  // Only the child is removed again. Its file stays open, so a removed entry is tried with its
  // surroundings still alive.
  if constexpr (std::is_same_v<T, VXConfig>) {
    VXConfigFile* const file = Make<VXConfigFile>(false);
    T* const top = Ask<T*(VXConfigFile*)>("ConfigFileGetTop", file);
    return end(Ask<T*(T*, const char*)>("ConfigAddChild", top, "a"), "ConfigRemove");
  }
  if constexpr (std::is_same_v<T, VXDocument>) return end(Unchanged(Document()), "EditorWindowClose");
  // An editor goes with its document, so it has to be fetched before the document is closed.
  if constexpr (std::is_same_v<T, VXEditor>) {
    VXDocument* const document = Unchanged(Document());
    T* const editor = Ask<T*(VXDocument*)>("EditorWindowGetActiveEditor", document);
    if (destroy) Ask<int32_t(VXDocument*)>("EditorWindowClose", document);
    return editor;
  }
  if constexpr (std::is_same_v<T, VXAction>) return end(Ask<T*(const char*)>("ActionCreate", nullptr), "ActionDestroy");
  if constexpr (std::is_same_v<T, VXMenuItem>) {
    T* const menu = Ask<T*()>("EditorMenuGetHandle");
    return end(Ask<T*(T*, VXMenuItemProc)>("SubMenuCreate", menu, nullptr), "SubMenuDestroy");
  }
  if constexpr (std::is_same_v<T, VXLog>) return end(Ask<T*(const char*)>("AsyncLogOpen", "log"), "AsyncLogClose");
  if constexpr (std::is_same_v<T, VXMacro>)
    return end(Ask<T*(const char*, const char*)>("DynamicMacroCompile", "macro.qzm", ""), "DynamicMacroDestroy");
  // `text` serves as an address inside this library. From here on `destroy` has no effect, which
  // is why these types are also listed in canGo.
  if constexpr (std::is_same_v<T, VXPlugin>) return Ask<T*(void*)>("PluginsFindByInstanceHandle", text);
  if constexpr (std::is_same_v<T, VXFountain>) return Ask<T*(const char*)>("FountainsByExt", ".c");
  if constexpr (std::is_same_v<T, VXScripts>) return Ask<T*(int32_t)>("GetCIL", 0);
  if constexpr (std::is_same_v<T, VXScript>)
    return Ask<T*(VXScripts*, int32_t)>("GetScripts", Make<VXScripts>(false), 0);
  if constexpr (std::is_same_v<T, VXMessages>) return Ask<T*(int32_t)>("GetHistoryMessages", 0);
  return nullptr;
}

// The program keeps the others.
template <class T, class... Kinds>
constexpr bool isOneOf = (std::is_same_v<T, Kinds> || ...);
// Has to agree with Make: a type that Make can't take away again belongs in this list, or Gone
// would hand out a living object.
template <class T>
constexpr bool canGo =
    !isOneOf<T, VXPlugin, VXFountain, VXScripts, VXScript, VXMessages, VXColor, VXParser, VXVariable>;

template <class T>
T* Object() {
  // Good makes a living object and Gone a destroyed one. Invented points into the zeroed buffer,
  // as does Gone for types that can't be destroyed.
  if (handles == Missing) return nullptr;
  if (handles == Invented || (handles == Gone && !canGo<T>)) return reinterpret_cast<T*>(buffer + 64);
  return Make<T>(handles == Gone);
}

}  // namespace

// Calls the function of this place in the list; false behind its end. With objects that aren't good, `bad` gets the
// names of those that have answered all the same.
extern "C" __attribute__((visibility("default"))) bool Call(int place, int with, int value, std::string& name,
                                                            bool& bad) {
  if (place >= static_cast<int>(Functions().size())) return false;
  const Function& function = Functions()[place];
  handles = static_cast<Handles>(with);
  number = value;
  // Clears what the function before may have written, so that each call starts with empty text and
  // a zeroed invented object, which lies at offset 64.
  std::memset(buffer, 0, 4096);
  name = function.name;
  bad = false;
  // These would be the end.
  if (name == "VexlorTerminate" || (name == "PluginDisable" && handles == Good)) return true;
  // The call stands first in the condition so that it is made in every mode; behind `handles !=
  // Good` it would be skipped for good objects.
  bad = function.call(function.name) && function.takesObject && handles != Good;
  return true;
}

void _CALLBACK_PluginEntryPoint(uint32_t version, PluginInfo* info) {
  info->Caption = "caller";
}
