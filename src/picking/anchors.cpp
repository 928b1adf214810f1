#include "picking/anchors.h"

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

std::pair<std::string, std::string> SplitUuidText(const FoundMark& mark) {
  return {mark.text.substr(0, 36), mark.text.size() > 37 ? Trim(mark.text.substr(37)) : ""};
}

std::string PlaceText(const TTodoAnchor& anchor) {
  return GetDocumentFileName(anchor.owner.Document()) + "(" + std::to_string(anchor.mark.place.line + 1) + ")";
}

struct TTodoAnchors::Pass {
  TTodoAnchors* owner;  // for the main thread
  ThreadPriority priority;
  ScannedText scanned;
  RowStore rows;
  ScanRules rules;
  std::unique_ptr<HeadingRun> plugin;
  std::atomic<bool> stop = false;
  FoundMarks found = {};

  void Run() {
    if (!stop) found = FindMarks(scanned, std::move(rows), std::move(rules), plugin.get(), stop);
    plugin.reset();
  }
};

TTodoAnchors::TTodoAnchors(AnchorLists& lists, TMDIChildWrapper& document)
    : lists_(lists), document_(document), id_(lists.NewId()) {}

TTodoAnchors::~TTodoAnchors() {
  lists_.TextChanges(document_);
  DropPass();
  lists_.Remove(anchors_);
  lists_.ShowChanges();
}

bool TTodoAnchors::DropPass() {
  if (!pass_) return false;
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
  const bool headings = lists_.WantsHeadings(document_);
  std::shared_ptr<Pass> pass(
      new Pass{.owner = this,
               .priority = lists_.Priority,
               .scanned = scanned_,
               .rows = document_.Lines().Snapshot(),
               .rules = {.comments = CommentsOf(document_.GetFountain()), .marks = lists_.Rules()},
               .plugin = headings && lists_.Plugins ? lists_.Plugins->Begin(document_) : nullptr});
  if (headings && !pass->plugin) pass->rules.headings = lists_.HeadingsOf(document_);
  DropPass();  // that of a plug-in which has asked for one meanwhile
  return pass_ = std::move(pass);
}

void TTodoAnchors::EndPass() {
  const std::shared_ptr<Pass> pass = std::move(pass_);
  current_ = true;
  scanned_ = std::move(pass->scanned);
  Take(std::move(pass->found));
  if (lists_.OnRecognized) lists_.OnRecognized();
  document_.Host().events.RaisePlugins(PluginEvent::Recognized, document_);
}

void TTodoAnchors::StartRecognize() {
  if (document_.Host().terminating) return;
  lists_.Workers().start([pass = BeginPass()] {
    SetThreadPriority(pass->priority);
    Guard([&] { pass->Run(); });
    PostToMainThread([pass] {
      if (!pass->stop) pass->owner->EndPass();
    });
  });
}

void TTodoAnchors::EnsureCurrent() {
  if (current_ && !pass_) return;
  BeginPass()->Run();
  EndPass();
}

void TTodoAnchors::DropHeadings() {
  std::vector<FoundMark> others;
  for (const auto& anchor : anchors_)
    if (anchor->mark.kind != AnchorKind::Header) others.push_back(anchor->mark);
  if (others.size() == anchors_.size()) return;
  PutIn(0, anchors_.size(), std::move(others));
  scanned_ = {};
}

void TTodoAnchors::Take(FoundMarks found) {
  // The lists are sorted by the name.
  if (const std::string name = ExtractFileName(GetDocumentFileName(document_)); name != moduleName_) {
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
  std::size_t newFirst = 0, newEnd = found.size();
  for (; first < end && newFirst < newEnd && same(anchors_[first], found[newFirst]); ++first, ++newFirst)
    anchors_[first]->mark = std::move(found[newFirst]);
  while (first < end && newFirst < newEnd && same(anchors_[end - 1], found[newEnd - 1]))
    anchors_[--end]->mark = std::move(found[--newEnd]);

  // What is between has changed. Most of the time that is one entry, or none.
  std::vector<std::unique_ptr<TTodoAnchor>> old(std::make_move_iterator(anchors_.begin() + first),
                                                std::make_move_iterator(anchors_.begin() + end));
  lists_.Remove(old);
  std::multimap<std::pair<AnchorKind, std::string_view>, std::size_t> byText;
  std::map<std::pair<AnchorKind, int>, std::size_t> byLine;
  // Where nothing new stands, as when another document comes to the front, there is nothing to know again.
  for (std::size_t i = 0; newFirst < newEnd && i < old.size(); ++i) {
    byText.emplace(std::pair(old[i]->mark.kind, std::string_view(old[i]->mark.text)), i);
    byLine.emplace(std::pair(old[i]->mark.kind, old[i]->mark.place.line), i);
  }
  std::vector<std::unique_ptr<TTodoAnchor>> changed(newEnd - newFirst);
  for (std::size_t i = 0; i < changed.size(); ++i)
    if (const auto known = byText.find({found[newFirst + i].kind, found[newFirst + i].text}); known != byText.end()) {
      changed[i] = std::move(old[known->second]);
      byText.erase(known);
    }
  for (std::size_t i = 0; i < changed.size(); ++i) {
    const FoundMark& mark = found[newFirst + i];
    if (!changed[i])
      if (const auto known = byLine.find({mark.kind, mark.place.line}); known != byLine.end())
        changed[i] = std::move(old[known->second]);
    if (!changed[i]) changed[i].reset(new TTodoAnchor{*this, lists_.NewId(), {}});
  }
  for (std::size_t i = 0; i < changed.size(); ++i) changed[i]->mark = std::move(found[newFirst + i]);
  lists_.Add(changed);
  anchors_.erase(anchors_.begin() + first, anchors_.begin() + end);
  anchors_.insert(anchors_.begin() + first, std::make_move_iterator(changed.begin()),
                  std::make_move_iterator(changed.end()));
  lists_.ShowChanges();
}

}  // namespace vexlor
