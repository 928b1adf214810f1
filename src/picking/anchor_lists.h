#pragma once

#include <QThreadPool>
#include <array>
#include <atomic>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "picking/anchor_list.h"
#include "picking/mark_rules.h"
#include "platform/threads.h"

namespace vexlor {

class HeadingPlugins;

// The marks of all open documents, one list for each kind, and what can be done with them in the texts. All of it is
// for the main thread.
class AnchorLists {
 public:
  explicit AnchorLists(DocumentHost& host);
  ~AnchorLists();
  AnchorLists(const AnchorLists&) = delete;
  AnchorLists& operator=(const AnchorLists&) = delete;

  TTodoAnchorList& List(AnchorKind kind) { return *lists_[static_cast<int>(kind)]; }
  const MarkRules& Rules() const { return rules_; }
  void SetPrimaryWord(MarkCode code) { rules_.primary = code; }
  // Looks for all marks anew, unless that is stopped.
  void SetRules(MarkRules rules);
  // Even then.
  void RecognizeAll();
  // Returns when no thread is at it any more.
  void StopRecognizing();
  // A document has been looked through.
  std::function<void()> OnRecognized;
  ThreadPriority Priority = ThreadPriority::Idle;
  bool RecognizeHeadings = true;
  // One that was in front before may keep those that it has.
  bool WantsHeadings(const TMDIChildWrapper& document, bool hasSome) const;
  // Whoever knows better than expressions what the headings are; may be null.
  HeadingPlugins* Plugins = nullptr;
  HeadingRules HeadingsOf(const TMDIChildWrapper& document) const;
  void KeepHeadingsOf(const TMDIChildWrapper& document);

  // How the lists look.
  bool ShowModulePath = false;
  bool ActiveBold = true;
  const TMDIChildWrapper* ActiveDocument() const { return host_.CurrentDocument(); }
  // The file's name, with the number of the window when there are several and a star when it has changed, and its
  // folder.
  std::string ModuleCaption(const TTodoAnchor& anchor) const;

  using Anchors = TTodoAnchorList::Anchors;
  // The selected entries of a list, with their places as they are now. One whose text is gone is left out.
  Anchors Selected(AnchorKind kind);
  // Shows the place in its document, with the caret at the start of the text, or with its mark word highlighted.
  void GoTo(const TTodoAnchor& anchor, bool markWord = false);
  // Tells the user when the document is write-protected.
  bool MayChange(const TMDIChildWrapper& document) const;
  // Changes the lines in which entries stand, with one step to undo in each document.
  void EditLines(const Anchors& anchors, const std::function<void(const FoundMark& mark, std::string& line)>& edit);
  // Other documents may come to the front for a moment then.
  bool IsEditing() const { return editing_; }
  // Takes the last of these changes back, unless the texts have changed since, and makes it again.
  void UndoEdit();
  void RedoEdit();
  // Another change of the text, or its end.
  void TextChanges(const TMDIChildWrapper& document);
  // Gives marks other words, each letter as large as the one before; a UUID gets one in front. Code 0 leaves one as it
  // is.
  void ChangeMarkWords(const Anchors& anchors, const std::function<MarkCode(const FoundMark& mark)>& word);
  // TODO becomes DONE, and DONE becomes TODO.
  void ToggleDone(const Anchors& anchors);

  // For the documents' marks.
  std::uint64_t NewId() { return ++lastId_; }  // from any thread
  QThreadPool& Workers() { return workers_; }
  void Remove(const std::vector<std::unique_ptr<TTodoAnchor>>& anchors);
  void Add(const std::vector<std::unique_ptr<TTodoAnchor>>& anchors);
  void ShowChanges();

 private:
  void EndWorkers();
  // Changes texts and leaves the user where he is. The result are the documents that have been changed.
  using Documents = std::vector<TMDIChildWrapper*>;
  Documents EditQuietly(const Documents& documents, const std::function<void(TMDIChild& window)>& edit);
  using Edits = std::vector<Documents>;  // what each has changed
  void Step(Edits& from, Edits& to, void (TMDIChild::*step)());
  static std::array<Anchors, AnchorKindCount> ByKind(const std::vector<std::unique_ptr<TTodoAnchor>>& anchors);

  DocumentHost& host_;
  MarkRules rules_;
  std::atomic<std::uint64_t> lastId_ = 0;
  std::array<std::unique_ptr<TTodoAnchorList>, AnchorKindCount> lists_;
  QThreadPool workers_;
  Edits edits_, undone_;
  bool editing_ = false;
};

}  // namespace vexlor
