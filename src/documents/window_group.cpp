#include "documents/window_group.h"
#include "documents/data_module.h"

#include "documents/document.h"
#include "documents/document_window.h"
#include "documents/message_entry.h"
#include "editor/editor.h"
#include "editor/editor_lines.h"
#include "editor/editor_view.h"
#include "editor/screen_strings.h"
#include "platform/paths.h"
#include "platform/text.h"

namespace vexlor {

TMDIChildList::TMDIChildList(DocumentHost& host) : host_(host) {}

TMDIChildList::~TMDIChildList() {
  ReleaseBoldHits();
}

void TMDIChildList::RemoveWindow(TMDIChild& window) {
  std::erase(windows_, &window);
}

int TMDIChildList::OpenWindowCount() const {
  return static_cast<int>(std::ranges::count_if(windows_, [](const TMDIChild* window) { return !window->Closing(); }));
}

TMDIChild* TMDIChildList::FirstOpenWindow() const {
  const auto open = std::ranges::find_if(windows_, [](const TMDIChild* window) { return !window->Closing(); });
  return open == windows_.end() ? nullptr : *open;
}

TMDIChildWrapper* TMDIChildList::GetWrapper(int index) const {
  return &windows_.at(index)->Document();
}
TEditor* TMDIChildList::GetEditor(int index) const {
  return windows_.at(index)->ActiveEditor();
}
TEditor* TMDIChildList::GetFirstPane(int index) const {
  return windows_.at(index)->FirstPane();
}
TEditor* TMDIChildList::GetSecondPane(int index) const {
  return windows_.at(index)->SecondPane();
}

std::vector<TEditor*> TMDIChildList::Panes() const {
  std::vector<TEditor*> panes;
  for (const TMDIChild* window : windows_) std::ranges::copy(window->Panes(), std::back_inserter(panes));
  return panes;
}

bool TMDIChildList::OwnsEditor(const TEditor* editor) const {
  return editor && std::ranges::count(Panes(), editor) > 0;
}

TEditor* TMDIChildList::GetActiveEditor() const {
  const TMDIChildWrapper* current = host_.CurrentDocument();
  return current && current->Group() == this ? current->Window()->ActiveEditor() : nullptr;
}

void TMDIChildList::SetFileName(const std::string& name) {
  if (name == fileName_) return;
  for (const BoldHit& hit : boldHits_)
    if (hit.second->FileName() == fileName_) hit.second->SetFileName(name);
  fileName_ = name;
  if (host_.dataModule)
    for (TMDIChild* window : windows_) {
      host_.dataModule->StopWatching(window->Document());
      host_.dataModule->StartWatching(window->Document());
    }
  UpdateCaptions();
}

void TMDIChildList::UpdateCaptions() {
  const QString name = ToUnicode(fileName_);
  for (std::size_t i = 0; i < windows_.size(); ++i)
    // A minimized window has room for little more than the file's own name.
    windows_[i]->setWindowTitle((windows_[i]->isMinimized() ? ToUnicode(ExtractFileName(fileName_)) : name) +
                                (windows_.size() == 1 ? QString() : u':' + QString::number(i + 1)));
}

void TMDIChildList::SetTagJumpMode(bool on) {
  tagJumpMode_ = on;
  if (on)
    for (TEditor* pane : Panes()) pane->SetReadOnly(true);
}

void TMDIChildList::Unlock() {
  if (tagJumpMode_ || floating_) return;
  for (TEditor* pane : Panes()) pane->SetReadOnly(false);
  windows_.front()->UpdateStatusBar(true);
}

void TMDIChildList::SetWordWrap(bool on) {
  TEditor& pane = *Panes().front();
  if (pane.GetWordWrap() != on) KeepPlaces([&] { pane.SetWordWrap(on); });
}

void TMDIChildList::KeepPlaces(const std::function<void()>& change) {
  struct Place {
    TEditor* pane;
    EditorView view;
    bool caretShown;
  };
  std::vector<Place> places;
  for (TEditor* pane : Panes())
    places.push_back({pane, EditorView(*pane), pane->viewport()->rect().contains(pane->CaretPos())});
  change();
  for (const Place& place : places) {
    place.view.Restore(*place.pane);
    if (place.caretShown) place.pane->ScrollCaret();
  }
}

void TMDIChildList::SetTabVisible(bool visible) {
  if (std::exchange(tabVisible_, visible) != visible) InvalidatePanes();
}

void TMDIChildList::SetKanjiSpaceVisible(bool visible) {
  if (std::exchange(kanjiSpaceVisible_, visible) != visible) InvalidatePanes();
}

bool TMDIChildList::GetModified() const {
  return (floating_ && floating_->modified) ||
         std::ranges::any_of(Panes(), [](const TEditor* pane) { return pane->Modified(); });
}

void TMDIChildList::SetModified(bool modified) {
  if (floating_) {
    floating_->modified = modified;
    return;
  }
  for (TEditor* pane : Panes()) pane->SetModified(modified);
}

void TMDIChildList::SetFountain(TFountain* fountain, bool restartRecognition) {
  for (TMDIChild* window : windows_) {
    bool changed = false;
    for (TEditor* pane : window->Panes()) {
      if (pane->Fountain() == fountain) continue;
      pane->SetFountain(fountain);
      changed = true;
    }
    if (changed && restartRecognition) window->Document().Anchors().StartRecognize();
  }
}

const LineHistory& TMDIChildList::History() const {
  return WholeTextEditor(*windows_.front()).ScreenStrings().History();
}

int TMDIChildList::TranslateLine(int line, double time) const {
  const LineHistory& history = History();
  return line < 1 ? line : history.Find(line - 1, history.VersionAt(time), history.Version()) + 1;
}

void TMDIChildList::InvalidatePanes() {
  for (TEditor* pane : Panes()) pane->Invalidate();
}

void TMDIChildList::ReleaseBoldHits() {
  for (const BoldHit& hit : boldHits_) hit.second->Release();
  boldHits_.clear();
}

void TMDIChildList::ClearBoldHits(bool repaint) {
  if (boldHits_.empty()) return;
  ReleaseBoldHits();
  if (repaint) InvalidatePanes();
}

void TMDIChildList::AddBoldHits(TEditor& editor, bool inSelectionColors) {
  if (!OwnsEditor(&editor) || !editor.GetHitSelected()) return;
  const int start = editor.GetSelStart(), length = editor.HitSelLength();
  const auto placeAt = [&](int offset) {
    editor.SetSelStart(offset);
    return editor.LineCol();
  };
  const LinePosition end = placeAt(start + length);
  const LinePosition begin = placeAt(start);  // where the caret stays
  AddBoldHits(editor, {{begin, end}}, inSelectionColors);
}

void TMDIChildList::AddBoldHits(const TEditor& editor, const std::vector<TextPart>& parts, bool inSelectionColors) {
  PlaceBoldHits();
  std::shared_ptr<const std::string> text;
  int textLine = -1;
  for (const TextPart& part : parts)
    for (int line = part.start.line; line <= part.end.line && line < editor.Lines().GetCount(); ++line) {
      if (line != std::exchange(textLine, line))
        text = std::make_shared<const std::string>(editor.Lines().Get(line) + '\n');
      const int first = line == part.start.line ? part.start.byte : 0;
      const int last = line == part.end.line ? part.end.byte : static_cast<int>(text->size());
      if (first < last)
        boldHits_.emplace_back(line, new TBoldMessageObject(host_, text, *text, first + 1, last - first, fileName_,
                                                            line + 1, boldHitsTime_, inSelectionColors));
    }
  std::ranges::stable_sort(boldHits_, {}, &BoldHit::first);
}

void TMDIChildList::SetBoldHits(const std::vector<TBoldMessageObject*>& entries) {
  // The new entries may be among those released.
  for (TBoldMessageObject* entry : entries)
    if (entry) entry->AddRef();
  ClearBoldHits(true);
  for (std::size_t i = 0; i < entries.size(); ++i)
    if (entries[i]) boldHits_.emplace_back(static_cast<int>(i), entries[i]);
  boldHitsTime_ = EditClock();
}

void TMDIChildList::PlaceBoldHits() {
  const LineHistory& history = History();
  const LineMap since = history.Between(history.VersionAt(boldHitsTime_), history.Version());
  for (auto& [line, entry] : boldHits_) line = since.At(line);
  std::ranges::stable_sort(boldHits_, {}, &BoldHit::first);
  boldHitsTime_ = EditClock();
}

// Edits leave the hits where they were found. Whoever draws a line asks for those that it had then.
std::span<const TMDIChildList::BoldHit> TMDIChildList::FindBoldHitRange(int line) {
  const LineHistory& history = History();
  const int then = history.VersionAt(boldHitsTime_), now = history.Version();
  constexpr int kMany = 1000;
  if (std::abs(now - then) > kMany) {
    PlaceBoldHits();
    return FindBoldHitRange(line);
  }
  const int found = history.Find(line - 1, now, then);
  if (history.Find(found, then, now) != line - 1) return {};  // the line has come in since
  return {std::ranges::lower_bound(boldHits_, found, {}, &BoldHit::first),
          std::ranges::upper_bound(boldHits_, found, {}, &BoldHit::first)};
}

TBoldMessageObject* TMDIChildList::FindBoldHit(int line) {
  const auto range = FindBoldHitRange(line);
  return range.empty() ? nullptr : range.front().second;
}

}  // namespace vexlor
