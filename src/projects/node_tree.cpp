#include "projects/node_tree.h"

#include "documents/project_file.h"
#include "foundation/text_helpers.h"
#include "platform/errors.h"
#include "platform/paths.h"
#include "platform/text.h"

namespace vexlor {

namespace {

std::vector<TORVConfigElement*> ChildrenOf(TORVConfigElement* element) {
  std::vector<TORVConfigElement*> children;
  for (int i = 0; element && i < element->GetChildCount(); ++i) children.push_back(element->GetChild(i));
  return children;
}

void CheckName(const std::string& name) {
  if (name.empty()) throw Exception(FromUnicode(u"空のノード名は、利用できません。"));
  if (name.find('/') != name.npos) throw Exception(FromUnicode(u"ノード名に、'/' は、利用できません。"));
}

}  // namespace

bool NodeTree::IsFile(const Element& element) {
  return element.Parent() && element.Parent()->Caption() == "files";
}

NodeTree::Element* NodeTree::Owner(const Element& element) {
  Element* list = element.Parent();
  return list && (list->Caption() == "files" || list->Caption() == "nodes") ? list->Parent() : nullptr;
}

std::vector<NodeTree::Element*> NodeTree::NodesOf(Element* node) const {
  std::vector<Element*> nodes =
      ChildrenOf((node ? node : project_.Config().Top())->GetChildByCaption(node ? "nodes" : "Projects"));
  std::ranges::stable_sort(nodes, [](const Element* a, const Element* b) {
    const int first = a->ReadInteger("Priority", 0), second = b->ReadInteger("Priority", 0);
    return first != second ? first < second : CompareMBCSNoCase(a->Caption(), b->Caption()) < 0;
  });
  return nodes;
}

std::vector<NodeTree::Element*> NodeTree::FilesOf(Element& node) const {
  std::vector<Element*> files = ChildrenOf(node.GetChildByCaption("files"));
  const auto bareName = [](const Element* file) {
    const std::string_view name = file->Caption();
    return name.substr(name.rfind('/') + 1);
  };
  std::ranges::sort(files, [&](const Element* a, const Element* b) {
    const int names = CompareMBCSNoCase(bareName(a), bareName(b));
    return names != 0 ? names < 0 : a->Caption() < b->Caption();
  });
  return files;
}

std::vector<NodeTree::Element*> NodeTree::AllFilesOf(Element* node) const {
  std::vector<Element*> files;
  for (Element* inner : NodesOf(node)) std::ranges::copy(AllFilesOf(inner), std::back_inserter(files));
  if (node) std::ranges::copy(FilesOf(*node), std::back_inserter(files));
  return files;
}

NodeTree::Element& NodeTree::NodeList(Element* parent) {
  return *(parent ? parent : project_.Config().Top())->GetElement(parent ? "nodes" : "Projects", true);
}

void NodeTree::Number(const std::vector<Element*>& nodes) {
  for (std::size_t i = 0; i < nodes.size(); ++i)
    if (nodes[i]->ReadInteger("Priority", -1) != static_cast<int>(i))
      nodes[i]->WriteInteger("Priority", static_cast<int>(i));
}

NodeTree::Element& NodeTree::AddNode(Element* parent, const std::string& name) {
  CheckName(name);
  Element& list = NodeList(parent);
  if (list.GetChildByCaption(name))
    throw Exception(FromUnicode(u"名前『") + name + FromUnicode(u"』は、すでに存在します。"));
  Element& node = *list.AddChild(name);
  for (const char* flag : {ProjectFile::ReadOnly.name, ProjectFile::AbsolutePath.name})
    if (parent && parent->ReadBool(flag, false)) node.WriteBool(flag, true);
  node.WriteInteger("Priority", list.GetChildCount() - 1);
  return node;
}

void NodeTree::Rename(Element& node, const std::string& name) {
  if (name == node.Caption()) return;
  CheckName(name);
  if (node.Parent()->GetChildByCaption(name))
    throw Exception(FromUnicode(u"名前『") + name + FromUnicode(u"』は、記述が許されていないか、重複しています。"));
  node.SetCaption(name);
}

NodeTree::Element* NodeTree::FindNode(std::string_view path, bool create, Element* node) {
  for (const std::string& name : SplitText(path, '/')) {
    Element* list = (node ? node : project_.Config().Top())->GetChildByCaption(node ? "nodes" : "Projects");
    Element* next = list ? list->GetChildByCaption(name) : nullptr;
    if (!next && !create) return nullptr;
    node = next ? next : &AddNode(node, name);
  }
  return node;
}

std::string NodeTree::PathOf(const Element& node) {
  const Element* owner = Owner(node);
  return owner ? PathOf(*owner) + "/" + node.Caption() : node.Caption();
}

NodeTree::Element* NodeTree::AddFile(Element& node, const std::string& fileName, std::vector<std::string>* added) {
  const std::string name = ExpandFileName(fileName);
  Element& files = *node.GetElement("files", true);
  if (files.GetChildByCaption(name)) return nullptr;
  if (Element* elsewhere = project_.FindProjectFile(name)) return &MoveFile(node, *elsewhere);
  Element* file = files.AddChild(name);
  project_.files.Added(*file);
  if (added) added->push_back(name);
  return file;
}

NodeTree::Element& NodeTree::MoveFile(Element& node, Element& file) {
  if (Owner(file) == &node) return file;
  Element& files = *node.GetElement("files", true);
  if (files.GetChildByCaption(file.Caption()))
    throw Exception(FromUnicode(u"ファイル『") + file.Caption() + FromUnicode(u"』は、\n 既に ノード『") +
                    node.Caption() +
                    FromUnicode(u"』の中に既に存在しているため、\n このファイルの移動操作は中止されました。"));
  Element& moved = *files.AddChild(file.Caption());
  moved.CopyFrom(file, false);
  project_.files.Goes(file);
  file.Remove();
  project_.files.Added(moved);
  return moved;
}

NodeTree::Element& NodeTree::MoveNode(Element* parent, Element& node, int place) {
  Element* const before = Owner(node);
  Element* moved = &node;
  if (before != parent) {
    Element& list = NodeList(parent);
    if (list.GetChildByCaption(node.Caption()))
      throw Exception(FromUnicode(u"ノード『") + node.Caption() + FromUnicode(u"』は、\n 既に ノード『") +
                      (parent ? parent->Caption() : project_.Name()) +
                      FromUnicode(u"』の中に既に存在しているため、\n このノードの移動操作は中止されました。"));
    moved = list.AddChild(node.Caption());
    moved->CopyFrom(node, false);
    node.Remove();
    Number(NodesOf(before));
    project_.files.Changed();
  }
  std::vector<Element*> nodes = NodesOf(parent);
  std::erase(nodes, moved);
  nodes.insert(place < 0 || place > static_cast<int>(nodes.size()) ? nodes.end() : nodes.begin() + place, moved);
  Number(nodes);
  return *moved;
}

bool NodeTree::Step(Element& node, int by) {
  const std::vector<Element*> nodes = NodesOf(Owner(node));
  const int place = static_cast<int>(std::ranges::find(nodes, &node) - nodes.begin()) + by;
  if (place < 0 || place >= static_cast<int>(nodes.size())) return false;
  MoveNode(Owner(node), node, place);
  return true;
}

void NodeTree::Remove(Element& element) {
  if (IsFile(element)) {
    project_.files.Goes(element);
    return element.Remove();
  }
  Element* const owner = Owner(element);
  element.Remove();
  Number(NodesOf(owner));
  project_.files.Changed();
}

}  // namespace vexlor
