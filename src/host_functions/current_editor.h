#pragma once

#include <QPointer>
#include <QScopeGuard>

#include "documents/document.h"
#include "documents/document_window.h"
#include "documents/host.h"
#include "documents/vx_fountain.h"
#include "editor/editor.h"
#include "host_functions/binding.h"
#include "host_functions/program.h"

// Plug-ins name the editor that they mean. Scripts mean the current one: of the document that an event is about, else
// of the active one.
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

// Only kinds of files that come from scripts and plug-ins have names and extensions of their own: null for any other.
inline TVXFountain* Known(TFountain* fountain) {
  return dynamic_cast<TVXFountain*>(fountain);
}

// The window that shows the editor, which must have one.
TMDIChild& WindowOf(const TEditor& editor);

// Runs a command of the editor's window on this pane, whichever has the focus.
template <class Work>
auto InPane(TEditor& editor, Work work) {
  const QPointer<TMDIChild> window = &WindowOf(editor);
  TEditor* const before = window->DesignatedEditor();
  window->SetDesignatedEditor(&editor);
  const auto done = qScopeGuard([&] {
    if (window) window->SetDesignatedEditor(before);
  });
  return work(*window);
}

// Changes the text so that the other windows on it follow.
template <class Work>
void EditPane(TEditor& editor, Work work) {
  InPane(editor, [&](TMDIChild& window) { window.EditText([&] { work(editor); }); });
}

inline void GetCurrent(TEditor*& editor) {
  editor = CurrentEditor();
}
inline void GetCurrent(TMDIChildWrapper*& document) {
  document = CurrentDocument();
}

// A function on an editor or a document, for scripts: on the current one. Without one it does nothing.
template <auto function>
struct OnCurrentEditor;
template <class R, class Object, class... A, R (*function)(Object&, A...)>
struct OnCurrentEditor<function> {
  static R Call(A... arguments) {
    Object* object;
    GetCurrent(object);
    if (object) return function(*object, std::forward<A>(arguments)...);
    if constexpr (std::is_same_v<R, char>) return '\xFF';  // no token
    return R();
  }
  // For functions whose result scripts don't have.
  static void Run(A... arguments) { Call(std::forward<A>(arguments)...); }
};

#define CURRENT_EDITOR_FUNCTION(name, function) ::vexlor::Script<::vexlor::OnCurrentEditor<function>::Call>(#name);
#define CURRENT_EDITOR_COMMAND(name, function) ::vexlor::Script<::vexlor::OnCurrentEditor<function>::Run>(#name);

// Plug-ins know the same as _INTERFACE_Editor... and, of documents, as _INTERFACE_EditorWindow...
#define EDITOR_FUNCTION(name, function) PLUGIN_FUNCTION(Editor##name, function)
#define EDITOR_INTERFACE(name, function) INTERFACE_FUNCTION(Editor##name, function)
#define DOCUMENT_FUNCTION(name, function) PLUGIN_FUNCTION(EditorWindow##name, function)
#define DOCUMENT_INTERFACE(name, function) INTERFACE_FUNCTION(EditorWindow##name, function)

}  // namespace vexlor
