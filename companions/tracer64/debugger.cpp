#include "companions/tracer64/debugger.h"

#include <signal.h>
#include <sys/ptrace.h>
#include <sys/wait.h>

#include <cstdio>
#include <fstream>

namespace tracer {

namespace {

// A signal that a fault of the program raises, as the reports name it. Tools that read the reports know the codes.
struct Fault {
  std::uint32_t code;
  const char* name;  // empty when it has none
};

Fault FaultOf(const siginfo_t& signal) {
  const int detail = signal.si_code;
  switch (signal.si_signo) {
    case SIGSEGV:
      return {0xC0000005, "Access Violation"};
    case SIGBUS:
      if (detail == BUS_ADRALN) return {0x80000002, "Mis Alignment"};
      return {0xC0000005, "Access Violation"};
    case SIGILL:
      if (detail == ILL_PRVOPC || detail == ILL_PRVREG) return {0xC0000096, "Privilege Istruction"};
      break;
    case SIGFPE:
      switch (detail) {
        case FPE_INTDIV:
          return {0xC0000094, "Integer Divide By Zero"};
        case FPE_INTOVF:
          return {0xC0000095, "Integer Overflow"};
        case FPE_FLTDIV:
          return {0xC000008E, "Floating Divide By Zero"};
        case FPE_FLTOVF:
          return {0xC0000091, "Floating Overflow"};
        case FPE_FLTUND:
          return {0xC0000093, "Floating Underflow"};
        case FPE_FLTRES:
          return {0xC000008F, "Floating Inexact Result"};
        case FPE_FLTINV:
          return {0xC0000090, "Floating Invalid Operation"};
        case FPE_FLTSUB:
          return {0xC000008C, "Array Bounds Exceeded"};
        default:
          break;
      }
      break;
    default:
      break;
  }
  return {static_cast<std::uint32_t>(signal.si_signo), ""};
}

bool IsFault(int signal) {
  return signal == SIGSEGV || signal == SIGBUS || signal == SIGFPE || signal == SIGILL || signal == SIGABRT ||
         signal == SIGSYS;
}

// The last word of this file is the address of the next instruction, on every kind of processor.
std::uint64_t AddressOf(pid_t thread) {
  std::ifstream file("/proc/" + std::to_string(thread) + "/syscall");
  std::string word, last;
  while (file >> word) last = word;
  return last.starts_with("0x") ? ParseHexAddress(last.substr(2)) : 0;
}

std::string Format(const char* format, auto... values) {
  char text[512];
  std::snprintf(text, sizeof text, format, values...);
  return text;
}

}  // namespace

void Debugger::Stopped(pid_t thread, int status) {
  int signal = WSTOPSIG(status);
  if (!started_ && thread == child_ && signal == SIGTRAP) {
    // The program has just begun. Threads are followed always, other processes only when they are asked for.
    started_ = true;
    long follow = PTRACE_O_EXITKILL | PTRACE_O_TRACEEXEC | PTRACE_O_TRACECLONE;
    if (options_.debugChildren) follow |= PTRACE_O_TRACEFORK | PTRACE_O_TRACEVFORK;
    ptrace(PTRACE_SETOPTIONS, thread, nullptr, follow);
    signal = 0;
  } else if (status >> 16 != 0 || signal == SIGTRAP || signal == SIGSTOP) {
    signal = 0;  // events of ptrace itself, the first stop of what it follows, and breakpoints
  } else if (IsFault(signal)) {
    signal = DecideSignal(thread, signal);
  }
  ptrace(PTRACE_CONT, thread, nullptr, static_cast<long>(signal));
}

int Debugger::DecideSignal(pid_t thread, int signal) {
  siginfo_t details{};
  if (ptrace(PTRACE_GETSIGINFO, thread, nullptr, &details) != 0) return signal;
  const Fault fault = FaultOf(details);
  const std::uint64_t address = AddressOf(thread);
  const std::string place = Format("%016llXh", static_cast<unsigned long long>(address));
  const std::string name = fault.name;
  if (options_.exceptions) {
    report_(" - ｱﾄﾞﾚｽ:" + place + " で " +
            (name.empty() ? Format("ｺｰﾄﾞ:%08Xh の", fault.code) : "\"" + name + "\" レベルの") +
            "例外が発生しました。\r\n");
  }
  const std::string summary =
      "(" + (name.empty() ? name : name + " ") + Format("%08Xh@%s)\r\n", fault.code, place.c_str());
  if (options_.skipAddresses.contains(address)) {
    // The same instruction runs again. When it fails again, skipping it would never end.
    if (auto last = skipped_.find(thread); last != skipped_.end() && last->second == address) return signal;
    skipped_[thread] = address;
    report_(" - 例外が発生した為、スキップします。" + summary);
    return 0;
  }
  if (options_.restartAddresses.contains(address)) {
    report_(" - 例外が発生した為、再起動します。" + summary);
    restart_ = true;
    kill(child_, SIGKILL);
  }
  return signal;
}

}  // namespace tracer
