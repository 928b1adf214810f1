/*
 * Runs work for callers that must not let errors through, and reports what it throws. A report
 * goes to the installed reporter on the main thread; from another thread it is posted there and
 * goes through Report again. Without a reporter, or when that throws, it is written to standard
 * error.
 */
#include "platform/errors.h"

#include <cstdio>

#include "platform/abort.h"
#include "platform/text.h"
#include "platform/threads.h"

namespace vexlor {

namespace {

// Created at the first call, so it exists however early it is needed.
ErrorReporter& Reporter() {
  static ErrorReporter reporter;
  return reporter;
}

void Report(const std::string& className, const std::string& message) {
  // Only the main thread may show something.
  if (Reporter() && !OnMainThread()) return PostToMainThread([=] { Report(className, message); });
  // A reporter that fails itself must not take the program down.
  try {
    if (Reporter()) return Reporter()(className, message);
  } catch (...) {
  }
  std::fprintf(stderr, "%s: %s\n", className.c_str(), ToUnicode(message).toUtf8().constData());
}

}  // namespace

void SetErrorReporter(ErrorReporter reporter) {
  Reporter() = std::move(reporter);
}

bool Guard(const std::function<void()>& work) {
  // EAbort gives false without a report. bad_alloc must stand before its base std::exception to
  // get its own message.
  try {
    work();
    return true;
  } catch (const EAbort&) {
  } catch (const Exception& error) {
    Report(error.ClassName(), error.Message());
  } catch (const std::bad_alloc&) {
    Report("EOutOfMemory", FromUnicode(u"メモリが不足しています。"));
  } catch (const std::exception& error) {
    Report("Exception", error.what());
  }
  return false;
}

}  // namespace vexlor
