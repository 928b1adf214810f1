#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "workbench/project.h"

namespace vexlor {

// The project's nodes and files as its file keeps them: "Projects" holds the first nodes, and each node has others in
// "nodes" and its files in "files". Nodes stand in the order of their numbers, files by name. What isn't possible
// raises with the reason.
class NodeTree {
 public:
  using Element = TORVConfigElement;
  explicit NodeTree(Project& project) : project_(project) {}

  static bool IsFile(const Element& element);
  // Null stands for the project itself, here and below.
  std::vector<Element*> NodesOf(Element* node) const;
  std::vector<Element*> FilesOf(Element& node) const;
  // Of a node or a file; null for the first nodes.
  static Element* Owner(const Element& element);
  bool IsEmpty() const { return NodesOf(nullptr).empty(); }

  Element& AddNode(Element* parent, const std::string& name);
  void Rename(Element& node, const std::string& name);
  // "Sources/Parser", below that node when one is given. With `create` what is missing is added; null when it isn't
  // there.
  Element* FindNode(std::string_view path, bool create, Element* node = nullptr);
  static std::string PathOf(const Element& node);

  // Null when the node has the file already. One that stands elsewhere comes over with all that is set for it; the
  // names of those that are new in the project go to `added`.
  Element* AddFile(Element& node, const std::string& fileName, std::vector<std::string>* added = nullptr);
  Element& MoveFile(Element& node, Element& file);
  // To that place among the other nodes there; -1 for the last.
  Element& MoveNode(Element* parent, Element& node, int place);
  // False when it is at the end.
  bool Step(Element& node, int by);
  void Remove(Element& element);
  // All files below the node, those of inner nodes first.
  std::vector<Element*> AllFilesOf(Element* node) const;

 private:
  Element& NodeList(Element* parent);
  void Number(const std::vector<Element*>& nodes);

  Project& project_;
};

}  // namespace vexlor
