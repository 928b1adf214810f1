/*
 * Keeps the list of marks and headings of one document in step with its text. A change to the text
 * makes the list outdated and stops a running scan; StartRecognize then scans a snapshot on a
 * worker thread and hands the result to the main thread, while EnsureCurrent scans at once in the
 * caller. Both end in Take, which reuses old entries where it can and tells the shared lists what
 * changed. The worker and the main thread share only a Pass, whose stop flag makes its result
 * void.
 */
#include "picking/anchors.h"

#include <sys/resource.h>
#include <unistd.h>

#include <map>

#include "documents/document.h"
#include "documents/vx_fountain.h"
#include "picking/anchor_lists.h"
#include "platform/errors.h"
#include "platform/paths.h"
#include "platform/threads.h"

namespace vexlor {

// A null fountain or one of another kind gives no brackets, since the cast then yields null.
std::vector<CommentBracket> CommentsOf(const TFountain* fountain) {
  std::vector<CommentBracket> comments;
  if (const auto* kind = dynamic_cast<const TVXFountain*>(fountain))
    for (int i = 0; i < kind->CommentBrackets.Count(); ++i) {
      const TFountainBracketItem& item = *kind->CommentBrackets.GetBracketItem(i);
      comments.push_back({item.LeftBracket, item.RightBracket});
    }
  return comments;
}

// Holds the input of a scan by value, so that Run needs neither the document nor the lists, which
// may change or go meanwhile.
struct TTodoAnchors::Pass {
  TTodoAnchors* owner;  // for the main thread
  RowStore rows;
  std::vector<CommentBracket> brackets;
  MarkRules rules;
  HeadingRules headings;
  std::atomic<bool> stop = false;
  std::vector<FoundMark> found = {};

  void Run() {
    // Plain text has nothing to look for, however long it is.
    if (!stop && !(brackets.empty() && headings.patterns.empty()))
      found = FindMarks(TextLines(std::move(rows)), brackets, rules, headings, stop);
    // When the scan was skipped the rows are still here; this lets the snapshot go before the pass
    // itself does.
    rows.Clear();
  }
};

TTodoAnchors::TTodoAnchors(AnchorLists& lists, TMDIChildWrapper& document)
    : lists_(lists), document_(document), id_(lists.NewId()) {}

// The stop flag has to be set first, as a posted result would otherwise reach this object after
// its end. Then the entries leave the shared lists while they still exist.
TTodoAnchors::~TTodoAnchors() {
  StopRecognize(true);
  lists_.Remove(anchors_);
  lists_.ShowChanges();
}

// Doesn't wait for the worker, which holds a share of the pass and ends by itself. Tells whether
// there was a pass to stop.
bool TTodoAnchors::StopRecognize(bool) {
  if (!pass_) return false;
  pass_->stop = true;
  pass_.reset();
  return true;
}

void TTodoAnchors::EditorChanging() {
  current_ = false;
  StopRecognize(false);
}

std::shared_ptr<TTodoAnchors::Pass> TTodoAnchors::NewPass() {
  const std::shared_ptr<Pass> pass(new Pass{.owner = this,
                                            .rows = document_.Lines().Snapshot(),
                                            .brackets = CommentsOf(document_.GetFountain()),
                                            .rules = lists_.Rules(),
                                            .headings = lists_.HeadingsOf(document_)});
  return pass;
}

void TTodoAnchors::StartRecognize() {
  StopRecognize(false);
  if (document_.Host().terminating) return;
  pass_ = NewPass();
  lists_.Workers().start([pass = pass_] {
    // On Linux this lowers the priority of the calling thread alone; 19 is the lowest.
    setpriority(PRIO_PROCESS, gettid(), 19);
    Guard([&] { pass->Run(); });
    PostToMainThread([pass] {
      // Has to come before the owner is touched, as it may be gone once the flag is set.
      if (pass->stop) return;
      TTodoAnchors& anchors = *pass->owner;
      // The lambda has its own share of the pass, so what was found outlives this reset.
      anchors.pass_.reset();
      anchors.current_ = true;
      anchors.Take(std::move(pass->found));
      if (anchors.lists_.OnRecognized) anchors.lists_.OnRecognized();
    });
  });
}

void TTodoAnchors::EnsureCurrent() {
  if (current_) return;
  // An older pass would otherwise deliver its result later and replace the newer one.
  StopRecognize(false);
  const auto pass = NewPass();
  pass->Run();
  current_ = true;
  Take(std::move(pass->found));
}

// The marks are copied, not moved: Take still compares the old entries by their text.
void TTodoAnchors::DropHeadings() {
  std::vector<FoundMark> others;
  for (const auto& anchor : anchors_)
    if (anchor->mark.kind != AnchorKind::Header) others.push_back(anchor->mark);
  if (others.size() < anchors_.size()) Take(std::move(others));
}

// An entry stays the same one, selected as it was, as long as its text does, or its place.
void TTodoAnchors::Take(std::vector<FoundMark> found) {
  const auto same = [](const std::unique_ptr<TTodoAnchor>& anchor, const FoundMark& mark) {
    return anchor->mark.kind == mark.kind && anchor->mark.code == mark.code && anchor->mark.text == mark.text;
  };
  const std::string name = ExtractFileName(GetDocumentFileName(document_));
  // Narrows the work to what differs between an equal beginning and an equal end. From A B C to A
  // X C, first is 1 and both ends are 2, so only B and X are left. Under a new file name nothing
  // is skipped, and each entry is taken out of the lists and added again.
  std::size_t first = 0, oldEnd = anchors_.size(), newEnd = found.size();
  if (name == moduleName_) {
    while (first < oldEnd && first < newEnd && same(anchors_[first], found[first])) ++first;
    while (first < oldEnd && first < newEnd && same(anchors_[oldEnd - 1], found[newEnd - 1])) --oldEnd, --newEnd;
  }

  // What is between has changed. Most of the time that is one entry, or none.
  std::vector<std::unique_ptr<TTodoAnchor>> old(std::make_move_iterator(anchors_.begin() + first),
                                                std::make_move_iterator(anchors_.begin() + oldEnd));
  lists_.Remove(old);
  moduleName_ = name;
  // The keys point into the texts of the old entries. Moving the unique_ptr leaves those in place,
  // and the marks are overwritten only after the last search.
  std::multimap<std::pair<AnchorKind, std::string_view>, std::size_t> byText;
  std::map<std::pair<AnchorKind, int>, std::size_t> byLine;
  for (std::size_t i = 0; i < old.size(); ++i) {
    byText.emplace(std::pair(old[i]->mark.kind, std::string_view(old[i]->mark.text)), i);
    byLine.emplace(std::pair(old[i]->mark.kind, old[i]->mark.place.line), i);
  }
  std::vector<std::unique_ptr<TTodoAnchor>> changed(newEnd - first), gone;
  const auto reuse = [&](std::size_t to, std::size_t from) {
    // An entry already reused for its text can still turn up by its line; it is null by then and
    // is passed over.
    if (old[from]) changed[to] = std::move(old[from]);
  };
  // Texts are matched for the whole range before lines are, or an entry could be given away by its
  // line although a later mark has its text.
  for (std::size_t i = 0; i < changed.size(); ++i)
    if (const auto known = byText.find({found[first + i].kind, found[first + i].text}); known != byText.end()) {
      reuse(i, known->second);
      byText.erase(known);
    }
  for (std::size_t i = 0; i < changed.size(); ++i) {
    const FoundMark& mark = found[first + i];
    if (!changed[i])
      if (const auto known = byLine.find({mark.kind, mark.place.line}); known != byLine.end()) reuse(i, known->second);
    if (!changed[i]) changed[i].reset(new TTodoAnchor{*this, lists_.NewId(), {}});
  }

  // Entries that compared equal need the new mark too, as their lines may have shifted.
  for (std::size_t i = 0; i < first; ++i) anchors_[i]->mark = std::move(found[i]);
  for (std::size_t i = 0; i < changed.size(); ++i) changed[i]->mark = std::move(found[first + i]);
  for (std::size_t i = oldEnd; i < anchors_.size(); ++i) anchors_[i]->mark = std::move(found[newEnd + i - oldEnd]);
  lists_.Add(changed);
  // The entries in this range have been null since they were moved to old, so nothing may read
  // them before they are replaced here.
  anchors_.erase(anchors_.begin() + first, anchors_.begin() + oldEnd);
  anchors_.insert(anchors_.begin() + first, std::make_move_iterator(changed.begin()),
                  std::make_move_iterator(changed.end()));
  lists_.ShowChanges();
}

}  // namespace vexlor
