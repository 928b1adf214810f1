#pragma once

#include "documents/document.h"
#include "documents/document_window.h"
#include "documents/host.h"
#include "host_functions/binding.h"
#include "host_functions/program.h"

// What scripts mean when they speak of the editor: the document that an event is about, else the active one.
namespace vexlor {

inline TMDIChildWrapper* CurrentDocument() {
  return RunningProgram().documents ? RunningProgram().documents->CurrentDocument() : nullptr;
}

// Null until the document is first activated.
inline TMDIChild* CurrentWindow() {
  TMDIChildWrapper* const document = CurrentDocument();
  return document ? document->Window() : nullptr;
}

inline TEditor* CurrentEditor() {
  TMDIChild* const window = CurrentWindow();
  return window ? window->ActiveEditor() : nullptr;
}

}  // namespace vexlor
