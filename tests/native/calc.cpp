// A library as its users write them for scripts.
#include <dlfcn.h>

#include <cstdlib>
#include <cstring>

extern "C" {

int entered = 0;
int freed = 0;
// Filled by the entry point and used by _RESERVED_Repeat as the handle for each dlsym lookup, so
// the entry point has to run first.
void* program = nullptr;

void _CALLBACK_EntryPoint(void* host, void* window) {
  ++entered;
  program = host;
}

// Gets the script's layer alone, and asks the program for everything else.
void _RESERVED_Repeat(void* layer) {
  const auto find = [](const char* name) { return dlsym(program, name); };
  // The layer holds the arguments by position: 0 is the text, 1 the count, 2 the array variable to
  // fill.
  const auto text = reinterpret_cast<const char* (*)(void*, int)>(find("_INTERFACE_GetStackAsStr"))(layer, 0);
  const auto count = reinterpret_cast<int (*)(void*, int)>(find("_INTERFACE_GetStackAsInt"))(layer, 1);
  void* const variable = reinterpret_cast<void* (*)(void*, int)>(find("_INTERFACE_GetStackVar"))(layer, 2);
  for (int i = 0; i < count; ++i)
    reinterpret_cast<void (*)(void*, int, const char*)>(find("_INTERFACE_SetAsStrArray"))(variable, i, text);
  // The result is read back from the array instead of taken from `text`. With a count of 3,
  // elements 0 to 2 are written and element 2 is returned.
  reinterpret_cast<void (*)(void*, const char*)>(find("_INTERFACE_SetResultAsStr"))(
      layer, reinterpret_cast<const char* (*)(void*, int)>(find("_INTERFACE_GetAsStrArray"))(variable, count - 1));
}

// Shout's result comes from strdup, so it has to go back to free here. A null is counted too, and
// free ignores it.
void _CALLBACK_FreeResult(void* text) {
  ++freed;
  free(text);
}

int Entered() {
  return entered;
}

int Freed() {
  return freed;
}

int Add(int a, int b) {
  return a + b;
}

// Differs from Add by 1000, so the result tells which of the two was found: 2 and 3 give 5 there
// and 1005 here.
int _Add(int a, int b) {
  return a + b + 1000;
}

int NEGATE(int a) {
  return -a;
}

float Half(float value) {
  return value / 2;
}

char Next(char c) {
  return c + 1;
}

// Writes into what it was given, as libraries do.
char* Shout(char* text) {
  for (char* at = text; *at; ++at)
    if (*at >= 'a' && *at <= 'z') *at -= 32;
  return strdup(text);
}

char* Nothing() {
  return nullptr;
}

// Everything that can be passed by reference; arrays end with 0.
int Fill(char* c, int* i, float* f, char* text, int* integers, float* floats, char** texts) {
  *c = 'z';
  *i *= 2;
  *f /= 2;
  memset(text, '#', strlen(text));
  int count = 0;
  // The 0 at the end is left alone and not counted: {1, 2, 0} becomes {-1, -2, 0} and gives 2.
  for (; integers[count]; ++count) integers[count] = -integers[count];
  for (; *floats; ++floats) *floats += 1;
  for (; *texts; ++texts) **texts = '!';
  return count;
}

int Sum(const int* integers, const float* floats, const char* const* texts) {
  int sum = 0;
  for (; *integers; ++integers) sum += *integers;
  // Each float is cut to a whole number before it is added, so 1.5 and 2.5 add 3, not 4.
  for (; *floats; ++floats) sum += (int)*floats;
  for (; *texts; ++texts) sum += (int)strlen(*texts);
  return sum;
}

}  // extern "C"
