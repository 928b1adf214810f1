/*
 * Keeps one list per kind of mark for the open documents, starts and stops the search for marks,
 * and changes the lines in which they stand. The entries belong to each document's TTodoAnchors
 * and the lists hold plain pointers, so Remove comes before an entry is changed or freed, Add
 * after it, and ShowChanges last. Edits run from EditLines through EditQuietly, and edits_ and
 * undone_ remember which documents each step touched. The flag editing_ tells these edits from the
 * user's own, which take a document out of the remembered steps.
 */
#include "picking/anchor_lists.h"

#include <set>

#include "documents/document.h"
#include "documents/document_options.h"
#include "documents/document_window.h"
#include "documents/file_message.h"
#include "documents/vx_fountain.h"
#include "documents/window_group.h"
#include "editor/editor.h"
#include "editor/editor_view.h"
#include "foundation/messages.h"
#include "foundation/settings_store.h"
#include "foundation/text_helpers.h"
#include "platform/paths.h"

namespace vexlor {

AnchorLists::AnchorLists(DocumentHost& host) : host_(host) {
  // List(kind) uses the number of the kind as index, so the names must stand in the order of
  // AnchorKind.
  constexpr const char* names[] = {"", "Todo", "Marker", "Header", "Term", "Uuid"};
  for (int i = 0; i < AnchorKindCount; ++i) lists_[i] = std::make_unique<TTodoAnchorList>(names[i], *this);
  rules_.SetMarkers("MARK;NOTE:clRed");
  // A thread can't become more important again, so they don't stay long.
  workers_.setExpiryTimeout(1000);
  host.createAnchors = [this](TMDIChildWrapper& document) { return std::make_unique<TTodoAnchors>(*this, document); };
}

AnchorLists::~AnchorLists() {
  host_.createAnchors = {};
  // Passes still at work take ids from here, so they must be gone before the members are. The
  // pool's own destructor would wait as well, but without serving calls to the main thread.
  EndWorkers();
}

void AnchorLists::EndWorkers() {
  // Drops what hasn't started. What runs is waited for in slices of 10 ms, with calls to the main
  // thread served in between.
  workers_.clear();
  // A plug-in that looks for headings may be waiting for the main thread.
  while (!workers_.waitForDone(10)) ServeSynchronizedCalls();
}

void AnchorLists::SetRules(MarkRules rules) {
  rules_ = std::move(rules);
  if (!host_.IsRecognitionStopped()) RecognizeAll();
}

void AnchorLists::StopRecognizing() {
  for (int i = 0; i < host_.tabs.Count(); ++i) host_.tabs.Document(i)->Anchors().StopRecognize(true);
  EndWorkers();
}

void AnchorLists::RecognizeAll() {
  for (int i = 0; i < host_.tabs.Count(); ++i) host_.tabs.Document(i)->Anchors().StartRecognize();
}

bool AnchorLists::WantsHeadings(const TMDIChildWrapper& document, bool hasSome) const {
  const DocumentEnvironment& environment = host_.environment;
  // Headings need a fountain. When they are limited to the current document, another one still
  // qualifies if stacking is on and it already has some.
  return RecognizeHeadings && document.GetFountain() &&
         (!environment.recognizeWordHeaderCurrentOnly || host_.CurrentDocument() == &document ||
          (environment.recognizeWordHeaderCurrentOnlyStacking && hasSome));
}

HeadingRules AnchorLists::HeadingsOf(const TMDIChildWrapper& document) const {
  const auto* kind = dynamic_cast<const TVXFountain*>(document.GetFountain());
  if (!kind) return {};
  TORVConfigElement* kinds = host_.environmentConfig.Top()->GetChildByCaption("Fountain");
  TORVConfigElement* own = kinds ? kinds->GetChildByCaption(kind->Caption) : nullptr;
  // Without settings for this fountain the options are read from an empty element, so both cases
  // go the same way.
  TORVConfigFile none;
  const HeadingOptions options(own ? *own : *none.Top());
  const auto expressions = [](const std::string& text) {
    std::vector<std::string> list = SplitText(text, ';', '\\');
    std::erase(list, "");
    return list;
  };
  return {.patterns = expressions(options.WordHeaders),
          .exclusions = expressions(options.ExcludeWordHeaders),
          .discardComments = options.WordHeaderDiscardComments,
          .freeFormat = options.WordHeaderFreeFormat};
}

void AnchorLists::KeepHeadingsOf(const TMDIChildWrapper& document) {
  for (int i = 0; i < host_.tabs.Count(); ++i)
    if (TMDIChildWrapper* other = host_.tabs.Document(i); other != &document)
      static_cast<TTodoAnchors&>(other->Anchors()).DropHeadings();
}

// The number counts from 1 in the group's order. The second window on a changed a.txt in /x gives
// "a.txt:2*", or "a.txt:2* </x>" with ShowModulePath. A scratch document has a star on both sides.
std::string AnchorLists::ModuleCaption(const TTodoAnchor& anchor) const {
  const TMDIChildWrapper& document = anchor.owner.Document();
  std::string caption = ExtractFileName(GetDocumentFileName(document));
  if (TMDIChildList* group = document.Group(); group && group->Windows().size() > 1)
    caption +=
        ":" + std::to_string(std::ranges::find(group->Windows(), document.Window()) - group->Windows().begin() + 1);
  if (document.IsScratch() || (document.Window() && document.Window()->GetModified())) caption += '*';
  if (document.IsScratch()) caption = "*" + caption;
  const std::string folder = ShowModulePath ? ExtractFileDir(GetDocumentFileName(document)) : "";
  return folder.empty() ? caption : caption + " <" + folder + ">";
}

// Entries in the lists

std::array<AnchorLists::Anchors, AnchorKindCount> AnchorLists::ByKind(
    const std::vector<std::unique_ptr<TTodoAnchor>>& anchors) {
  std::array<Anchors, AnchorKindCount> kinds;
  for (const auto& anchor : anchors) kinds[static_cast<int>(anchor->mark.kind)].push_back(anchor.get());
  return kinds;
}

void AnchorLists::Remove(const std::vector<std::unique_ptr<TTodoAnchor>>& anchors) {
  const auto kinds = ByKind(anchors);
  for (int i = 0; i < AnchorKindCount; ++i) lists_[i]->Remove(kinds[i]);
}

void AnchorLists::Add(const std::vector<std::unique_ptr<TTodoAnchor>>& anchors) {
  const auto kinds = ByKind(anchors);
  for (int i = 0; i < AnchorKindCount; ++i) lists_[i]->Add(kinds[i]);
}

void AnchorLists::ShowChanges() {
  for (const auto& list : lists_) list->ShowChanges();
}

// Commands

AnchorLists::Anchors AnchorLists::Selected(AnchorKind kind) {
  TTodoAnchorList& list = List(kind);
  // Ids are remembered and not pointers, since EnsureCurrent may free entries.
  std::set<std::uint64_t> wanted;
  std::set<TTodoAnchors*> documents;
  for (const TTodoAnchor* anchor : list.Selected()) {
    wanted.insert(anchor->id);
    documents.insert(&anchor->owner);
  }
  for (TTodoAnchors* anchors : documents) anchors->EnsureCurrent();
  Anchors selected = list.Selected();
  // The selection has been read again after the passes, and whatever wasn't in it before falls
  // out.
  std::erase_if(selected, [&](const TTodoAnchor* anchor) { return !wanted.contains(anchor->id); });
  return selected;
}

void AnchorLists::GoTo(const TTodoAnchor& anchor, bool markWord) {
  TTodoAnchors& anchors = anchor.owner;
  TMDIChildWrapper& document = anchors.Document();
  // Activating the document may replace or free the entry, so its id and mark are copied first and
  // the reference isn't used after that.
  const std::uint64_t id = anchor.id;
  FoundMark mark = anchor.mark;
  host_.tabs.ActivateDocument(host_.tabs.IndexOf(&document));
  document.Activate();
  if (!anchors.IsCurrent()) {  // its file has been read anew on the way
    anchors.EnsureCurrent();
    const auto now = std::ranges::find(anchors.All(), id, [](const auto& each) { return each->id; });
    // If the id is gone, the old place has to do.
    if (now != anchors.All().end()) mark = (*now)->mark;
  }
  const LinePosition place = markWord ? mark.place : mark.textPlace;
  TEditor& editor = *GetDocumentWindow(document).ActiveEditor();
  editor.setFocus();
  const RowPosition caret = LineColToRowCol(editor, place);
  editor.SetHitSelLength(0);
  editor.SetSelLength(0);
  // Puts the caret's row in the middle: row 100 in a view of 40 rows gives top row 80, and row 5
  // gives 0 instead of -15.
  editor.SetTopRowCol({std::max(caret.row - editor.RowCount() / 2, 0), 0});
  editor.SetRowCol(caret);
  if (markWord) editor.SetHitSelLength(4);
  // The editor tells of its caret only while it has the keyboard, which another window may keep.
  GetDocumentWindow(document).UpdateStatusBar(true);
}

bool AnchorLists::MayChange(const TMDIChildWrapper& document) const {
  if (!IsDocumentReadOnly(document)) return true;
  ShowMessageBox(FileMessage(u"ファイル \"", GetDocumentFileName(document), u"\" は、書き込み禁止です。"),
                 FromUnicode(u"マーキングエラー"), MB_ICONERROR, MB_TOPMOST | MB_SETFOREGROUND);
  return false;
}

void AnchorLists::EditLines(const Anchors& anchors,
                            const std::function<void(const FoundMark& mark, std::string& line)>& edit) {
  // The entries may go while their texts change. Several windows on one text have entries of their own.
  struct Text {
    const void* id;
    TMDIChildWrapper* document;
    std::vector<FoundMark> marks = {};
  };
  std::vector<Text> texts;
  for (const TTodoAnchor* anchor : anchors) {
    TMDIChildWrapper& document = anchor->owner.Document();
    // A group stands for all windows on one text; a document without one stands for itself. The
    // first document met does the edit for its group.
    const void* id = document.Group() ? static_cast<const void*>(document.Group()) : &document;
    auto text = std::ranges::find(texts, id, &Text::id);
    if (text == texts.end()) text = texts.insert(text, {id, &document});
    text->marks.push_back(anchor->mark);
  }
  Documents documents;
  for (Text& text : texts) {
    documents.push_back(text.document);
    // From the end, so that the places before stay right.
    std::ranges::sort(text.marks, std::greater(), &FoundMark::place);
    const auto same = [](const FoundMark& a, const FoundMark& b) { return a.place == b.place; };
    // The sort has put equal places side by side, as unique needs. Without this a UUID listed by
    // two windows would get its word inserted twice.
    text.marks.erase(std::unique(text.marks.begin(), text.marks.end(), same), text.marks.end());
  }
  Documents changed = EditQuietly(documents, [&](TMDIChild& window) {
    TMDIChildWrapperStrings& lines = window.Document().Lines();
    window.EditText([&] {
      for (const FoundMark& mark : std::ranges::find(texts, &window.Document(), &Text::document)->marks) {
        const std::string before = lines.Get(mark.place.line);
        std::string line = before;
        edit(mark, line);
        if (line != before) lines.Put(mark.place.line, line);
      }
    });
  });
  if (changed.empty()) return;
  edits_.push_back(std::move(changed));
  // A new edit ends what could be redone, as those steps belong to the texts before it.
  undone_.clear();
}

AnchorLists::Documents AnchorLists::EditQuietly(const Documents& documents,
                                                const std::function<void(TMDIChild& window)>& edit) {
  // Windows that come up for this must not take the user there, least of all his next keys.
  // There is no focus yet when a dialog has just closed.
  const QPointer<QWidget> focus =
      QApplication::focusWidget() ? QApplication::focusWidget() : host_.frame.MdiArea()->window()->focusWidget();
  const TMDIChildWrapper* current = host_.CurrentDocument();
  const TMDIChildWrapper* previous = host_.tabs.Document(host_.tabs.OldActiveIndex());
  std::vector<QPointer<QWidget>> opened;
  editing_ = true;
  // Runs on each way out, also when an edit throws, so that editing_ can't stay set.
  const auto stay = qScopeGuard([&] {
    const int index = host_.tabs.IndexOf(current);
    if (index >= 0 && index != host_.tabs.ActiveIndex()) host_.tabs.ActivateDocument(index);
    // The user may have others side by side.
    for (const QPointer<QWidget>& window : opened)
      if (window) window->lower();
    host_.tabs.SetOldActiveIndex(host_.tabs.IndexOf(previous));
    editing_ = false;
    if (!focus) return;
    focus->activateWindow();  // the other one may not be in front yet, but will be
    focus->setFocus();
  });
  Documents changed;
  for (TMDIChildWrapper* document : documents) {
    // Documents that are no longer open or are read-only are skipped, and so are missing from the
    // result and from the step to undo.
    if (host_.tabs.IndexOf(document) < 0 || !MayChange(*document)) continue;
    const bool wasOpen = document->Window();
    // A document may have no window until it is activated, and the edit needs one.
    document->Activate();
    TMDIChild& window = GetDocumentWindow(*document);
    if (!wasOpen) opened.push_back(&window);
    TEditor& editor = *window.ActiveEditor();
    const EditorView before(editor);
    const std::string selected = editor.GetSelText();
    edit(window);
    before.Restore(editor);
    // A line that has changed in front of it has other letters there now, which the next key would replace.
    if (editor.GetSelText() != selected) editor.CleanSelection();
    window.UpdateStatusBar(true);
    // The lists follow at once.
    static_cast<TTodoAnchors&>(document->Anchors()).EnsureCurrent();
    changed.push_back(document);
  }
  return changed;
}

void AnchorLists::UndoEdit() {
  Step(edits_, undone_, &TMDIChild::Undo);
}

void AnchorLists::RedoEdit() {
  Step(undone_, edits_, &TMDIChild::Redo);
}

// Undo and redo are the same move between two stacks: the last step leaves one, runs in its
// documents, and goes on the other with those that could be changed. If there were none, it is
// dropped from both.
void AnchorLists::Step(Edits& from, Edits& to, void (TMDIChild::*step)()) {
  if (from.empty()) return QApplication::beep();
  const Documents documents = std::move(from.back());
  from.pop_back();
  Documents changed = EditQuietly(documents, [step](TMDIChild& window) { (window.*step)(); });
  if (!changed.empty()) to.push_back(std::move(changed));
}

void AnchorLists::TextChanges(const TMDIChildWrapper& document) {
  // The edits made here arrive through EditorChanging too, and must not void their own steps.
  if (editing_) return;
  // A step would take back something else there.
  const auto isSame = [&](const TMDIChildWrapper* other) {
    return other == &document || (other->Group() && other->Group() == document.Group());
  };
  // Other documents stay in a step: typing in A turns a step over A and B into one over B alone.
  // Steps left empty go, so that undo doesn't stop at one that does nothing.
  for (Edits* edits : {&edits_, &undone_}) {
    for (Documents& edit : *edits) std::erase_if(edit, isSame);
    std::erase_if(*edits, [](const Documents& edit) { return edit.empty(); });
  }
}

void AnchorLists::ChangeMarkWords(const Anchors& anchors, const std::function<MarkCode(const FoundMark& mark)>& word) {
  EditLines(anchors, [&](const FoundMark& mark, std::string& line) {
    // Headings have no mark word to replace. Code 0 gives no letters, so the loop below leaves the
    // line alone.
    const MarkCode code = mark.kind == AnchorKind::Header ? 0 : word(mark);
    const std::string letters = code ? WordOfMark(code) : "";
    if (mark.kind == AnchorKind::Uuid && code) {
      // There is no word to write over, so the line grows. EditLines works from the end, so marks
      // further to the left keep their bytes.
      line.insert(mark.place.byte, letters + " : ");
      return;
    }
    for (std::size_t i = 0; i < letters.size(); ++i) {
      char& letter = line[mark.place.byte + i];
      const bool small = letter >= 'a' && letter <= 'z';
      letter = static_cast<char>(small ? std::tolower(letters[i]) : letters[i]);
    }
  });
}

void AnchorLists::ToggleDone(const Anchors& anchors) {
  ChangeMarkWords(anchors, [](const FoundMark& mark) -> MarkCode {
    if (mark.kind != AnchorKind::Todo) return 0;
    return mark.done ? TodoCode : DoneCode;
  });
}

}  // namespace vexlor
