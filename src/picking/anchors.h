#pragma once

#include <memory>
#include <string>
#include <vector>

#include "documents/host.h"
#include "picking/mark_scan.h"

namespace vexlor {

class AnchorLists;
class TFountain;
class TTodoAnchors;

// How comments look in files of this kind.
std::vector<CommentBracket> CommentsOf(const TFountain* fountain);

// A mark, as its list shows it.
struct TTodoAnchor {
  TTodoAnchors& owner;
  const std::uint64_t id;  // grows with each new one
  FoundMark mark;
};

// The two parts of what stands in the comment of a UUID.
std::pair<std::string, std::string> SplitUuidText(const FoundMark& mark);

// The file and the line: "/home/user/a.c(12)".
std::string PlaceText(const TTodoAnchor& anchor);

// The marks of one document. A recognition works on a copy of the rows on another thread; its findings come in on the
// main thread, unless the text has changed meanwhile.
class TTodoAnchors : public DocumentAnchors {
 public:
  TTodoAnchors(AnchorLists& lists, TMDIChildWrapper& document);
  ~TTodoAnchors() override;

  TMDIChildWrapper& Document() const { return document_; }
  std::uint64_t Id() const { return id_; }
  const std::vector<std::unique_ptr<TTodoAnchor>>& All() const { return anchors_; }
  // The name of the file, as the lists are sorted by it.
  const std::string& ModuleName() const { return moduleName_; }

  bool IsRecognizing() const override { return pass_ != nullptr; }
  // Plug-ins hear of it even when there is nothing to stop.
  bool StopRecognize(bool erase) override;
  void StartRecognize() override;
  void RequestRecognize() override { StartRecognize(); }
  void EditorChanging() override;

  // The text is still the one in which they were found.
  bool IsCurrent() const { return current_; }
  // Brings places and texts up to date at once, for a command that is about to use them.
  void EnsureCurrent();
  // Another document has become the one whose headings are listed.
  void DropHeadings();

 private:
  struct Pass;
  // Forgets the pass; what it finds is of no use any more.
  bool DropPass();
  std::shared_ptr<Pass> BeginPass();
  void EndPass();
  void Take(FoundMarks found);
  void PutIn(std::size_t first, std::size_t end, std::vector<FoundMark> found);
  using Own = std::vector<std::unique_ptr<TTodoAnchor>>;
  void AddHeadings(Pass& pass);
  void Discard(Own anchors);

  AnchorLists& lists_;
  TMDIChildWrapper& document_;
  const std::uint64_t id_;
  std::string moduleName_;
  std::vector<std::unique_ptr<TTodoAnchor>> anchors_;  // by their places
  ScannedText scanned_;                                // where they were found
  std::shared_ptr<Pass> pass_;
  bool current_ = false;
};

}  // namespace vexlor
