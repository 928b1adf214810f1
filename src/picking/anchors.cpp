/*
 * Keeps the marks of one document in step with its text. BeginPass gathers what a search needs,
 * Run searches on a worker or at once on the calling thread, and EndPass puts the result into
 * anchors_ on the main thread. There is one pass at a time: a change of the text or a new pass
 * stops the one before. The entries in anchors_ are owned here and stay in order of place, which
 * the binary searches and merges rely on.
 */
#include "picking/anchors.h"

#include <malloc.h>

#include <map>

#include "documents/document.h"
#include "documents/vx_fountain.h"
#include "foundation/text_helpers.h"
#include "picking/anchor_lists.h"
#include "picking/heading_plugins.h"
#include "platform/errors.h"
#include "platform/paths.h"
#include "platform/threads.h"

namespace vexlor {

std::vector<CommentBracket> CommentsOf(const TFountain* fountain) {
  std::vector<CommentBracket> comments;
  if (const auto* kind = dynamic_cast<const TVXFountain*>(fountain))
    for (int i = 0; i < kind->CommentBrackets.Count(); ++i) {
      const TFountainBracketItem& item = *kind->CommentBrackets.GetBracketItem(i);
      comments.push_back({item.LeftBracket, item.RightBracket});
    }
  return comments;
}

// A UUID has 36 characters; the one after it is skipped and the rest trimmed. A text of 36 or 37
// characters gives an empty second part.
std::pair<std::string, std::string> SplitUuidText(const FoundMark& mark) {
  return {mark.text.substr(0, 36), mark.text.size() > 37 ? Trim(mark.text.substr(37)) : ""};
}

std::string PlaceText(const TTodoAnchor& anchor) {
  return GetDocumentFileName(anchor.owner.Document()) + "(" + std::to_string(anchor.mark.place.line + 1) + ")";
}

// Holds all that a search needs, so that a worker needn't touch the document. Worker and main
// thread share it. The owner may be gone once stop is set, and the worker does no more than store
// a reference to it.
struct TTodoAnchors::Pass {
  TTodoAnchors* owner;  // for the main thread
  AnchorLists& lists;
  ThreadPriority priority;
  ScannedText scanned;
  RowStore rows;
  ScanRules rules;
  std::unique_ptr<HeadingRun> plugin;
  bool firstHeadings, byText;
  std::atomic<bool> stop = false;
  FoundMarks found = {};
  // The first headings of a document come ready for the list, since each line of a long log may be one.
  Own headings = {};
  std::vector<TTodoAnchor*> sortedHeadings = {};

  void Run() {
    if (!stop) found = FindMarks(scanned, std::move(rows), std::move(rules), plugin.get(), stop);
    // Ends the plug-in's run on the thread that used it, also after a stop, and not wherever the
    // last pointer to the pass goes.
    plugin.reset();
    if (!stop && firstHeadings) MakeHeadings();
  }

 private:
  void MakeHeadings() {
    std::vector<FoundMark> others;
    for (FoundMark& mark : found.marks) {
      if (mark.kind != AnchorKind::Header) {
        others.push_back(std::move(mark));
        continue;
      }
      headings.emplace_back(new TTodoAnchor{*owner, lists.NewId(), std::move(mark)});
      sortedHeadings.push_back(headings.back().get());
    }
    found.marks = std::move(others);
    if (byText) SortByText(sortedHeadings, stop);
  }
};

TTodoAnchors::TTodoAnchors(AnchorLists& lists, TMDIChildWrapper& document)
    : lists_(lists), document_(document), id_(lists.NewId()) {}

TTodoAnchors::~TTodoAnchors() {
  lists_.TextChanges(document_);
  // An EndPass already posted to the main thread finds stop set and keeps away from this object.
  DropPass();
  Discard(std::move(anchors_));
}

// To free a million of them takes a while, too, and the next ones would get new memory from the system.
void TTodoAnchors::Discard(Own anchors) {
  if (anchors.empty()) return;
  lists_.Remove(anchors);
  lists_.ShowChanges();
  lists_.Workers().start([gone = std::make_shared<Own>(std::move(anchors))]() mutable {
    const bool many = gone->size() > 100'000;
    gone.reset();
    if (many) malloc_trim(0);
  });
}

bool TTodoAnchors::DropPass() {
  if (!pass_) return false;
  // The worker has its own share of the pass, so letting go here doesn't pull it away.
  pass_->stop = true;
  pass_.reset();
  return true;
}

bool TTodoAnchors::StopRecognize(bool) {
  document_.Host().events.RaisePlugins(PluginEvent::RecognizeStopping, document_);
  return DropPass();
}

void TTodoAnchors::EditorChanging() {
  lists_.TextChanges(document_);
  current_ = false;
  if (pass_) StopRecognize(false);
}

std::shared_ptr<TTodoAnchors::Pass> TTodoAnchors::BeginPass() {
  StopRecognize(false);
  document_.Host().events.RaisePlugins(PluginEvent::RecognizeStarting, document_);
  const auto isHeading = [](const auto& anchor) { return anchor->mark.kind == AnchorKind::Header; };
  const bool hasHeadings = std::ranges::any_of(anchors_, isHeading);
  const bool headings = lists_.WantsHeadings(document_, hasHeadings);
  // scanned_ is copied and stays until EndPass, so a pass that is dropped leaves it in step with
  // anchors_.
  std::shared_ptr<Pass> pass(
      new Pass{.owner = this,
               .lists = lists_,
               .priority = lists_.Priority,
               .scanned = scanned_,
               .rows = document_.Lines().Snapshot(),
               .rules = {.comments = CommentsOf(document_.GetFountain()), .marks = lists_.Rules()},
               .plugin = headings && lists_.Plugins ? lists_.Plugins->Begin(document_) : nullptr,
               .firstHeadings = !hasHeadings,
               .byText = lists_.List(AnchorKind::Header).IsByText()});
  if (headings && !pass->plugin) pass->rules.headings = lists_.HeadingsOf(document_);
  DropPass();  // that of a plug-in which has asked for one meanwhile
  return pass_ = std::move(pass);
}

void TTodoAnchors::EndPass() {
  // Taken out before others are told: with pass_ empty and current_ set, an EnsureCurrent from one
  // of their handlers returns at once.
  const std::shared_ptr<Pass> pass = std::move(pass_);
  current_ = true;
  scanned_ = std::move(pass->scanned);
  Take(std::move(pass->found));
  AddHeadings(*pass);
  lists_.ShowChanges();
  if (lists_.OnRecognized) lists_.OnRecognized();
  document_.Host().events.RaisePlugins(PluginEvent::Recognized, document_);
}

void TTodoAnchors::StartRecognize() {
  if (document_.Host().phase == ProgramPhase::TakingDown) return;
  lists_.Workers().start([pass = BeginPass()] {
    SetThreadPriority(pass->priority);
    Guard([&] { pass->Run(); });
    // This saves a needless post. The check on the main thread is the one that counts, since the
    // text may change or the document go while the call waits.
    if (pass->stop) return;
    PostToMainThread([pass] {
      if (!pass->stop) pass->owner->EndPass();
    });
  });
}

void TTodoAnchors::EnsureCurrent() {
  if (current_ && !pass_) return;
  // Replaces a pass that is on its way, so the marks fit the text on return without waiting for a
  // worker.
  BeginPass()->Run();
  EndPass();
}

void TTodoAnchors::DropHeadings() {
  const auto first = std::stable_partition(anchors_.begin(), anchors_.end(),
                                           [](const auto& anchor) { return anchor->mark.kind != AnchorKind::Header; });
  if (first == anchors_.end()) return;
  Own dropped(std::make_move_iterator(first), std::make_move_iterator(anchors_.end()));
  anchors_.erase(first, anchors_.end());
  anchors_.shrink_to_fit();
  Discard(std::move(dropped));
  // With nothing remembered as scanned, the next pass starts afresh and can find the headings
  // again.
  scanned_ = {};
}

void TTodoAnchors::Take(FoundMarks found) {
  // The lists are sorted by the name.
  if (const std::string name = ExtractFileName(GetDocumentFileName(document_)); name != moduleName_) {
    // The entries are taken out while the old name still counts and added again under the new one.
    lists_.Remove(anchors_);
    moduleName_ = name;
    lists_.Add(anchors_);
  }
  const auto lineOf = [](const std::unique_ptr<TTodoAnchor>& anchor) { return anchor->mark.place.line; };
  const auto first = std::ranges::lower_bound(anchors_, found.firstLine, {}, lineOf);
  const auto end = std::ranges::lower_bound(first, anchors_.end(), found.endLine, {}, lineOf);
  for (auto moved = end; found.moved != 0 && moved != anchors_.end(); ++moved) {
    (*moved)->mark.place.line += found.moved;
    (*moved)->mark.textPlace.line += found.moved;
  }
  PutIn(first - anchors_.begin(), end - anchors_.begin(), std::move(found.marks));
}

// In place of these entries. One stays the same, selected as it was, as long as its text does, or its place.
void TTodoAnchors::PutIn(std::size_t first, std::size_t end, std::vector<FoundMark> found) {
  const auto same = [](const std::unique_ptr<TTodoAnchor>& anchor, const FoundMark& mark) {
    return anchor->mark.kind == mark.kind && anchor->mark.word == mark.word && anchor->mark.text == mark.text;
  };
  // Equal entries at both ends take their new places without leaving the lists. For A B C and
  // found A X C, just B and X remain for the costlier part below.
  std::size_t newFirst = 0, newEnd = found.size();
  for (; first < end && newFirst < newEnd && same(anchors_[first], found[newFirst]); ++first, ++newFirst)
    anchors_[first]->mark = std::move(found[newFirst]);
  while (first < end && newFirst < newEnd && same(anchors_[end - 1], found[newEnd - 1]))
    anchors_[--end]->mark = std::move(found[--newEnd]);

  // What is between has changed. Most of the time that is one entry, or none.
  Own old(std::make_move_iterator(anchors_.begin() + first), std::make_move_iterator(anchors_.begin() + end));
  lists_.Remove(old);
  Own changed(newEnd - newFirst);
  // An entry that is known again keeps its id. Three rounds fill what is still open: same line and
  // text, then same text on another line, then same line with another text. The kind must agree in
  // each.
  const auto fill = [&](const auto& find) {
    for (std::size_t i = 0; i < changed.size(); ++i)
      if (!changed[i])
        if (std::unique_ptr<TTodoAnchor>* known = find(found[newFirst + i])) changed[i] = std::move(*known);
  };
  // After a deletion there is nothing to know again.
  if (!changed.empty()) {
    std::map<std::pair<AnchorKind, int>, std::size_t> byLine;
    for (std::size_t i = 0; i < old.size(); ++i)
      byLine.emplace(std::pair(old[i]->mark.kind, old[i]->mark.place.line), i);
    const auto inItsLine = [&](const FoundMark& mark) {
      const auto known = byLine.find({mark.kind, mark.place.line});
      return known != byLine.end() && old[known->second] ? &old[known->second] : nullptr;
    };
    // Many may have the same text.
    fill([&](const FoundMark& mark) {
      std::unique_ptr<TTodoAnchor>* known = inItsLine(mark);
      return known && (*known)->mark.text == mark.text ? known : nullptr;
    });
    // The keys point into the texts of the old entries. Moving a unique_ptr leaves the entry where
    // it is, so they stay good until the marks are overwritten, which must wait for the last
    // round. extract makes sure that an entry is given out once.
    std::multimap<std::pair<AnchorKind, std::string_view>, std::size_t> byText;
    for (std::size_t i = 0; i < old.size(); ++i)
      if (old[i]) byText.emplace(std::pair(old[i]->mark.kind, std::string_view(old[i]->mark.text)), i);
    fill([&](const FoundMark& mark) -> std::unique_ptr<TTodoAnchor>* {
      const auto known = byText.find({mark.kind, mark.text});
      return known != byText.end() ? &old[byText.extract(known).mapped()] : nullptr;
    });
    fill(inItsLine);
  }
  for (std::unique_ptr<TTodoAnchor>& anchor : changed)
    if (!anchor) anchor.reset(new TTodoAnchor{*this, lists_.NewId(), {}});
  for (std::size_t i = 0; i < changed.size(); ++i) changed[i]->mark = std::move(found[newFirst + i]);
  // The lists sort by the marks, so these are set before. Their plain pointers stay good when the
  // unique_ptrs move on into anchors_.
  lists_.Add(changed);
  anchors_.erase(anchors_.begin() + first, anchors_.begin() + end);
  anchors_.insert(anchors_.begin() + first, std::make_move_iterator(changed.begin()),
                  std::make_move_iterator(changed.end()));
}

// Where there was none before.
void TTodoAnchors::AddHeadings(Pass& pass) {
  if (pass.headings.empty()) return;
  // byText tells how the pass has sorted them, since the user may have chosen another order
  // meanwhile.
  lists_.List(AnchorKind::Header).AddHeadings(std::move(pass.sortedHeadings), pass.byText);
  const auto middle = anchors_.insert(anchors_.end(), std::make_move_iterator(pass.headings.begin()),
                                      std::make_move_iterator(pass.headings.end()));
  // Both halves are in order of place already, so a merge does where a full sort would take
  // longer.
  std::inplace_merge(anchors_.begin(), middle, anchors_.end(),
                     [](const auto& a, const auto& b) { return a->mark.place < b->mark.place; });
}

}  // namespace vexlor
