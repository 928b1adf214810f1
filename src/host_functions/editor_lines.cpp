// The lines of documents. Before their first activation they can only be read.

#include "foundation/string_list.h"
#include "foundation/text_helpers.h"
#include "host_functions/current_editor.h"
#include "host_functions/families.h"
#include "platform/text.h"

namespace vexlor {

namespace {

using Text = std::string_view;
using Lines = TMDIChildWrapperStrings;

// Shows a change when it is complete.
template <class Work>
auto ChangeLines(TMDIChildWrapper& document, Work work) {
  document.Lines().BeginUpdate();
  // The guard ends the update on every way out, also when the work throws, so no BeginUpdate from
  // here stays without its EndUpdate.
  const auto done = qScopeGuard([&] { document.Lines().EndUpdate(); });
  return work(document.Lines());
}

// Puts a line end between the texts but none behind the last: "a", "b" gives "a\r\nb", and an
// empty list gives an empty string.
std::string Join(const Strings& texts) {
  size_t size = 0;
  // Two bytes per text for its line end; that is two more than needed in the end, so appending
  // never has to allocate again.
  for (const std::string& text : texts) size += text.size() + 2;
  std::string joined;
  joined.reserve(size);
  // Asking only whether joined is empty would swallow leading empty lines. With "", "a" joined is
  // still empty at the second text, but the address differs from the first, so the result is
  // "\r\na".
  for (const std::string& text : texts) joined.append(joined.empty() && &text == &texts[0] ? "" : "\r\n") += text;
  return joined;
}

int32_t GetLineCount(TMDIChildWrapper& document) {
  return document.Lines().GetCount();
}

std::string GetLine(TMDIChildWrapper& document, int32_t index) {
  return document.Lines().Get(index);
}

void SetLine(TMDIChildWrapper& document, int32_t index, Text text) {
  // Whoever tidies up again and again disturbs nobody where there is nothing to do.
  if (document.Lines().Get(index) == text) return;
  ChangeLines(document, [&](Lines& lines) { lines.Put(index, std::string(text)); });
}

void AddLine(TMDIChildWrapper& document, Text text) {
  ChangeLines(document, [&](Lines& lines) { lines.Add(std::string(text)); });
}

void AddLines(TMDIChildWrapper& document, const Strings& texts) {
  // An empty list must stop here: it joins to an empty string, which Add could not tell from one
  // empty line.
  if (!texts.empty()) ChangeLines(document, [&](Lines& lines) { lines.Add(Join(texts)); });
}

void InsertLine(TMDIChildWrapper& document, int32_t index, Text text) {
  ChangeLines(document, [&](Lines& lines) { lines.Insert(index, std::string(text)); });
}

void InsertLines(TMDIChildWrapper& document, int32_t index, const Strings& texts) {
  if (!texts.empty()) ChangeLines(document, [&](Lines& lines) { lines.Insert(index, Join(texts)); });
}

void DeleteLine(TMDIChildWrapper& document, int32_t index) {
  ChangeLines(document, [&](Lines& lines) { lines.Delete(index); });
}

void DeleteLines(TMDIChildWrapper& document, int32_t index, int32_t count) {
  // A count of zero or less is ignored without even beginning an update.
  if (count > 0) ChangeLines(document, [&](Lines& lines) { lines.Delete(index, count); });
}

// What plug-ins work on: the text itself as a list of lines. It lives as long as the document's timer.
class DocumentStrings : public QObject, public TStrings {
 public:
  // The timer becomes the parent and so the owner: Qt deletes this list with it, and nobody else
  // may.
  explicit DocumentStrings(TMDIChildWrapper& document) : QObject(&document.Timer()), document_(document) {}

  int Count() const override { return Checked().Lines().GetCount(); }
  std::string Get(int index) const override { return Checked().Lines().Get(index); }
  void Set(int index, Text line) override { SetLine(Checked(), index, line); }
  // Does not go through AddLine, because that drops the index which Add returns.
  int Add(Text line) override {
    return ChangeLines(Checked(), [&](auto& lines) { return lines.Add(std::string(line)); });
  }
  void Delete(int index) override { DeleteLine(Checked(), index); }
  // Replaces the whole text, each line with its line end: "a", "b" becomes "a\r\nb\r\n", and an
  // empty list leaves nothing. Without a window the text is set directly; with one it goes in as a
  // replacement of everything selected in the active pane.
  void Assign(const Strings& lines) override {
    std::string text = Join(lines);
    if (!lines.empty()) text += "\r\n";
    if (!Checked().Window()) return Checked().Lines().SetTextStr(std::move(text));
    EditPane(*Checked().Window()->ActiveEditor(), [&](TEditor& editor) {
      editor.SelectAll();
      editor.SetSelText(std::move(text));
    });
  }
  // Unlike in ChangeLines no guard closes this update, so whoever calls it owes an EndUpdate.
  void BeginUpdate() override { Checked().Lines().BeginUpdate(); }
  void EndUpdate() override { Checked().Lines().EndUpdate(); }

 private:
  // Lists of their own are free to all threads, but this one isn't.
  TMDIChildWrapper& Checked() const {
    binding::CheckMainThread();
    return document_;
  }

  TMDIChildWrapper& document_;
};

// A document has at most one such list: it is made at the first request and found again among the
// children of the timer. The caller gets a borrowed pointer.
TStrings* GetLines(TMDIChildWrapper& document) {
  for (QObject* child : document.Timer().children())
    if (auto* const lines = dynamic_cast<DocumentStrings*>(child)) return lines;
  return new DocumentStrings(document);
}

}  // namespace

DOCUMENT_FUNCTION(GetLines, GetLines)

void AddEditorLines() {
  DOCUMENT_INTERFACE(GetLines, GetLines)
  CURRENT_EDITOR_FUNCTION(GetLineCount, GetLineCount)
  CURRENT_EDITOR_FUNCTION(GetLine, GetLine)
  CURRENT_EDITOR_FUNCTION(SetLine, SetLine)
  CURRENT_EDITOR_FUNCTION(AddLine, AddLine)
  CURRENT_EDITOR_FUNCTION(AddLines, AddLines)
  CURRENT_EDITOR_FUNCTION(InsertLine, InsertLine)
  CURRENT_EDITOR_FUNCTION(InsertLines, InsertLines)
  CURRENT_EDITOR_FUNCTION(DeleteLine, DeleteLine)
  CURRENT_EDITOR_FUNCTION(DeleteLines, DeleteLines)
}

}  // namespace vexlor
