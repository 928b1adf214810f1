#pragma once

#include <string>
#include <string_view>

#include "platform/errors.h"

// How script code says that something went wrong. Whoever runs scripts catches Exception.
namespace vexlor::SessionInterpreter {

// A state that the machine, a value or a variable can't handle.
VEXLOR_EXCEPTION(EScriptCheck, Exception);
// A finished report: the error's line and one line for each caller, every line ended by CR LF. An outer run adds
// its own callers to it.
VEXLOR_EXCEPTION(EScriptReport, Exception);
VEXLOR_EXCEPTION(EStackOverflow, Exception);

// Throws EScriptCheck with the text that names the place in our sources.
[[noreturn]] void ThrowCheck(std::string_view function, const char* file, int line, std::u16string_view message);

// What the script's author needs of it: of a report on our own sources the reason, unless the fault is ours.
std::string ReasonOf(const Exception& error);

// Calls, runs or copies that nest too deeply.
[[noreturn]] void ThrowStackOverflow();

// The message is Unicode text: SCRIPT_FAIL("operator +", u"...").
#define SCRIPT_FAIL(function, message) ::vexlor::SessionInterpreter::ThrowCheck(function, __FILE__, __LINE__, message)
#define SCRIPT_ASSERT(function, condition)                              \
  do {                                                                  \
    if (!(condition)) SCRIPT_FAIL(function, u"Assertion: " #condition); \
  } while (false)

}  // namespace vexlor::SessionInterpreter
