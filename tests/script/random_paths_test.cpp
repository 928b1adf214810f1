// Random statements on what paths lead to, in objects of objects. Each index on the way may call a function that counts
// its calls: whatever a statement does, it follows each of its paths once. A model of the objects does the same.
#include <gtest/gtest.h>

#include <array>
#include <memory>
#include <random>

#include "result_of_units.h"

namespace vexlor::SessionInterpreter {
namespace {

// Writes random script programs that work on a tree of Node objects, and beside each a C++ model
// of that tree which yields the output to expect. This text holds the units that the programs
// share and ends inside an open ENTRY block, to which Paths adds its statements and the closing
// brace. A statement is written to the source and carried out on the model together, so the two
// must stay in step, down to the number of calls of c. The test then compares both outputs.
constexpr char kUnits[] = R"(unit Sum();
@global
dim value as int;
operator +=(to as use<Sum>&, more as int) as int { return value += more; }
operator ++(to as use<Sum>&) as int { return ++value; }
operator =(to as use<Sum>&, new as int) as int { return value = new; }
@end
unit Node();
@global
dim n as int;
dim text as str;
dim list as int[];
dim words as str[];
dim sum as use<Sum>;
dim sums as use<Sum>[];
dim nodes as use<Node>[];
dim next as use<Node>;
function nodeAt(column as int, row as int) as use<Node> { return nodes[row * 2 + column]; }
function getCell(column as int, row as int) as int { return list[row * 2 + column]; }
function putCell(value as int, column as int, row as int) { list[row * 2 + column] = value; }
property first as use<Node> read nodes[0];
property at[row as int][column as int] as use<Node> read nodeAt;
property number as int read n write n;
property cell[row as int][column as int] as int read getCell write putCell;
@end
unit Main;
dllimport("") reserved print(text as str);
dim root as use<Node>;
dim calls = 0, made = 0;
dim n = 1000, list[] = {5};  // not those of the objects
function c(index as int) as int { ++calls; return index; }

function fill(node as use<Node>, depth as int) {
  node.n = ++made;
  node.text = "t" + str(made);
  for (dim i = 0; i < 4; ++i) { node.list[i] = made + i; node.words[i] = "w"; node.sums[i].value = i; }
  node.sum.value = 9;
  if (depth == 0) return;
  for (dim i = 0; i < 4; ++i) { node.nodes[i] = use<Node>(); fill(node.nodes[i], depth - 1); }
  node.next = use<Node>();
  fill(node.next, depth - 1);
}

function shown(node as use<Node>, depth as int) as str {
  dim text = str(node.n) + node.text + str(node.sum.value) + ":";
  foreach (dim value : node.list) text += str(value) + ",";
  foreach (dim word : node.words) text += word + ",";
  foreach (dim sum : node.sums) text += str(sum.value) + ",";
  if (depth == 0) return text;
  foreach (dim other : node.nodes) text += shown(other, depth - 1);
  return text + shown(node.next, depth - 1);
}

@global
ENTRY: {
fill(root, 2);
)";

// Mirrors the script's Node as fill leaves it. The numbering must follow the same order, parent
// first and next last: at depth 2 the root is 1, nodes[0] is 2 with 3 to 7 below it, nodes[1] is
// 8, and next is 26.
struct Node {
  int n = 0, sum = 9;
  std::string text;
  std::vector<int> list, sums;
  std::vector<std::string> words;
  // None at the lowest depth, otherwise five: 0 to 3 are the script's nodes, 4 is its next.
  std::vector<std::unique_ptr<Node>> nodes;  // and the next one
  // Members are set in the order of their declaration, so n raises made before text reads it.
  Node(int depth, int& made) : n(++made), text("t" + std::to_string(made)), sums{0, 1, 2, 3}, words(4, "w") {
    // Must come before the children, which raise made further. The root gets 1, 2, 3, 4.
    for (int i = 0; i < 4; ++i) list.push_back(made + i);
    for (int i = 0; i < 5 && depth > 0; ++i) nodes.push_back(std::make_unique<Node>(depth - 1, made));
  }
  // Keeps to the order and the commas of the script's shown. A fresh root begins with
  // 1t19:1,2,3,4, and the loop over nodes ends with next, as the script does.
  std::string Shown() const {
    std::string shown = std::to_string(n) + text + std::to_string(sum) + ":";
    for (int value : list) shown += std::to_string(value) + ",";
    for (const std::string& word : words) shown += word + ",";
    for (int value : sums) shown += std::to_string(value) + ",";
    for (const auto& node : nodes) shown += node->Shown();
    return shown;
  }
};

class Paths {
 public:
  // The depth must be the one that kUnits passes to fill.
  explicit Paths(unsigned seed) : random_(seed), root_(2, made_) {
    for (int i = 0; i < 12; ++i) AddStatement();
    // Showing the whole tree also catches a wrong change that no statement has printed.
    source_ += "print(shown(root, 2));\n}\n";
    expected_ += root_.Shown() + "\n";
  }
  std::string Source() const { return kUnits + source_; }
  const std::string& Expected() const { return expected_; }

 private:
  // Gives 0 to count - 1. As a divisor, count must not be 0.
  int Random(int count) { return static_cast<int>(random_() % count); }

  // Worked out where the statement stands, not in the objects.
  std::string Index(int value) {
    const std::string text = std::to_string(value);
    switch (Random(4)) {
      case 0:
        return text;
      case 1:
        // This n is the 1000 of Main, so 3 becomes 1000 - 1000 + 3. The n of an object would lead
        // to another index.
        return "n - 1000 + " + text;
      default:
        // Counted when the text is made, so the text must go into the program and run there once.
        // Whoever drops it has to put calls_ back.
        ++calls_;
        return "c(" + text + ")";
    }
  }

  // The path ends with a dot, ready for a member's name. The node belongs to the tree under root_.
  struct Place {
    std::string path;
    Node* node;
  };
  // Takes 0 to longest steps from the root. The tree is two steps deep, so a caller that goes on
  // to next has to pass 1.
  Place Object(int longest = 2) {
    Place place{"root.", &root_};
    for (int length = Random(longest + 1); length > 0; --length) {
      // 4 is next, the rest are nodes. Written with at, 3 becomes row 1 and column 1, from which
      // nodeAt gets 1 * 2 + 1 = 3.
      const int which = Random(5);
      const std::string row = std::to_string(which / 2), column = std::to_string(which % 2);
      if (which == 4)
        place.path += "next.";
      else if (which == 0 && Random(3) == 0)
        place.path += "first.";
      else if (Random(3) == 0)
        place.path += "at[" + Index(which / 2) + "][" + Index(which % 2) + "].";
      else
        place.path += "nodes[" + Index(which) + "].";
      place.node = place.node->nodes[which].get();
    }
    return place;
  }

  struct Number {
    std::string path;
    int* value;
    bool property = false;  // only read and assigned
  };
  Number MakeNumber() {
    const Place at = Object();
    // Staying below 4 keeps the pointers of earlier Numbers valid: each list began with four
    // elements and keeps that capacity when it shrinks, so growing it back for index 3 does not
    // move its elements.
    const int index = Random(4);
    const int way = Random(5);
    if (way == 0) return {at.path + "n", &at.node->n};
    if (way == 1) return {at.path + "number", &at.node->n, true};
    // An element comes into being when it is first read or written.
    at.node->list.resize(std::max<size_t>(at.node->list.size(), index + 1));
    switch (way) {
      case 2:
        return {at.path + "cell[" + Index(index / 2) + "][" + Index(index % 2) + "]", &at.node->list[index], true};
      default:
        return {at.path + "list[" + Index(index) + "]", &at.node->list[index]};
    }
  }
  // In the script these are Sum objects, so the statements run the operators of that unit. The
  // model keeps only their int.
  Number MakeSum() {
    const Place at = Object();
    const int index = Random(4);
    if (Random(2)) return {at.path + "sum", &at.node->sum};
    return {at.path + "sums[" + Index(index) + "]", &at.node->sums[index]};
  }

  void Print(const std::string& source, const std::string& result) {
    source_ += "print(" + source + ");\n";
    expected_ += result + "\n";
  }

  void AddStatement() {
    // The old count is kept for a statement that is given up after its path was drawn.
    const int value = Random(100), calls = calls_;
    const std::string more = std::to_string(value);
    switch (Random(14)) {
      case 0: {
        const Number to = MakeNumber(), from = MakeNumber();
        *to.value = *from.value;
        if (to.property) {
          source_ += to.path + " = " + from.path + ";\n";
          break;
        }
        Print("str(" + to.path + " = " + from.path + ")", std::to_string(*to.value));
        break;
      }
      case 1:
      case 2: {
        const Number to = MakeNumber();
        // The return also skips the printed count below. These calls stay in calls_ and show when
        // the count is next printed.
        if (to.property) return Print("str(" + to.path + ")", std::to_string(*to.value));
        const Number from = MakeNumber();
        *to.value += *from.value;
        Print("str(" + to.path + " += " + from.path + ")", std::to_string(*to.value));
        break;
      }
      case 3: {
        const Number to = MakeNumber();
        if (to.property) return Print("str(" + to.path + ")", std::to_string(*to.value));
        const bool first = Random(2);
        const int old = (*to.value)++;
        // From 7 both forms leave 8, but the one in front prints 7 + 1 and the one behind prints
        // 7.
        Print("str(" + (first ? "++" + to.path : to.path + "++") + ")", std::to_string(old + first));
        break;
      }
      case 4: {
        const Number to = MakeSum();
        const int way = Random(3);
        *to.value = way == 0 ? value : way == 1 ? *to.value + value : *to.value + 1;
        Print("str(" + (way == 2 ? "++" + to.path : to.path + (way ? " += " : " = ") + more) + ")",
              std::to_string(*to.value));
        break;
      }
      case 5: {
        const Place at = Object(), other = Object();
        const int index = Random(4);
        const bool element = Random(2);
        std::string& to = element ? at.node->words[index] : at.node->text;
        to += other.node->text;
        Print(at.path + (element ? "words[" + Index(index) + "]" : "text") + " += " + other.path + "text", to);
        break;
      }
      case 6:
      case 7:
        CopyList();
        break;
      case 8: {
        const Place at = Object();
        source_ += "pushto(" + at.path + "list, " + more + ");\n";
        at.node->list.push_back(value);
        const Place other = Object();
        const int index = Random(3);
        source_ += "insto(" + other.path + "list, " + Index(index) + ", " + more + ");\n";
        // Inserting beyond the end fills the gap with zeros: index 2 in a list without elements
        // gives 0, 0, value.
        other.node->list.resize(std::max<size_t>(other.node->list.size(), index));
        other.node->list.insert(other.node->list.begin() + index, value);
        break;
      }
      case 9: {
        const Place at = Object();
        std::vector<int>& list = at.node->list;
        // The path is not written to the source, so its calls are taken back.
        if (list.size() < 2) return void(calls_ = calls);
        const int last = list.back();
        list.pop_back();
        Print("str(popfrom(" + at.path + "list))", std::to_string(last));
        const Place other = Object();
        source_ += "delfrom(" + other.path + "list, " + Index(0) + ");\n";
        // The statement is written for a list without elements too, and is expected to change
        // nothing there.
        if (!other.node->list.empty()) other.node->list.erase(other.node->list.begin());
        break;
      }
      case 10: {
        const Place at = Object();
        // Either the size of the list just drawn or 0 to 5, so the assignment may cut a list, keep
        // it or add zeros.
        const int count = Random(2) ? static_cast<int>(at.node->list.size()) : Random(6);
        Print("str(countof(" + at.path + "list))", std::to_string(at.node->list.size()));
        const Place again = Object();
        again.node->list.resize(count);
        Print("str(countof(" + again.path + "list) = " + Index(count) + ")", std::to_string(count));
        break;
      }
      case 11: {
        const Place at = Object();
        int sum = 0;
        // The factor makes the order matter: 1, 2 gives 5 forwards and 7 backwards. The path
        // stands in the head of the loop, so its calls count once however many elements there are.
        for (int one : at.node->list) sum = sum * 3 + one;
        const bool reverse = Random(2);
        if (reverse) {
          sum = 0;
          for (size_t i = at.node->list.size(); i-- > 0;) sum = sum * 3 + at.node->list[i];
        }
        source_ += std::string("{ dim sum = 0;\nforeach") + (reverse ? "_reverse" : "") + " (dim one : " + at.path +
                   "list) sum = sum * 3 + one;\nprint(str(sum)); }\n";
        expected_ += std::to_string(sum) + "\n";
        break;
      }
      case 12: {
        const Place at = Object(1);
        const int needed = calls_;
        const Place other = Object();
        calls_ = needed;
        source_ += "{ dim found = " + at.path + "next ?? " + other.path.substr(0, other.path.size() - 1) +
                   ";\nprint(str(found.n)); }\n";
        expected_ += std::to_string(at.node->nodes[4]->n) + "\n";
        break;
      }
      case 13: {
        Print("str(" + Object(1).path + "next is nil)", "0");
        Print("str(" + Object(1).path + "next is use<Node>)", "1");
        break;
      }
    }
    // The arguments above are complete by now, so calls_ includes every index of the statement.
    Print("str(calls)", std::to_string(calls_));
  }

  void CopyList() {
    const int calls = calls_;
    const Place to = Object(), from = Object();
    // Source and target must be two lists, as the steps below change them separately.
    if (to.node == from.node) return void(calls_ = calls);
    std::vector<int>&target = to.node->list, &source = from.node->list;
    const char* names[] = {"catto", "cpto", "mvto", "mvcatto"};
    const int way = Random(4);
    // catto appends a copy, cpto replaces by a copy, mvto replaces and mvcatto appends while
    // taking the elements out of the source.
    const bool moves = way >= 2, replaces = way == 1 || way == 2;
    size_t first = 0, count = source.size();
    std::string slice;
    if (!source.empty() && Random(2)) {
      first = Random(static_cast<int>(source.size()));
      // Without a count the slice runs to the end: from 1 in a list of four it has 3 elements. A
      // count drawn below is then 0 to 2.
      count = source.size() - first;
      slice = ", " + Index(static_cast<int>(first));
      if (Random(2)) {
        count = Random(static_cast<int>(count));
        slice += ", " + Index(static_cast<int>(count));
      }
    }
    source_ += std::string(names[way]) + "(" + to.path + "list, " + from.path + "list" + slice + ");\n";
    // Copied first, because a move erases these elements from the source before they reach the
    // target.
    const std::vector<int> part(source.begin() + first, source.begin() + first + count);
    if (moves) source.erase(source.begin() + first, source.begin() + first + count);
    if (replaces) target.clear();
    target.insert(target.end(), part.begin(), part.end());
  }

  std::mt19937 random_;
  // These stand before root_ because members are set up in this order, and root_ raises made_
  // while it is built.
  int made_ = 0, calls_ = 0;
  Node root_;
  std::string source_, expected_;
};

TEST(RandomPaths, AreFollowedOnce) {
  // Goes on when the test is repeated in one process, which then gets new seeds.
  static unsigned next = 0;
  for (int i = 0; i < 500; ++i) {
    const unsigned seed = next++;
    const Paths paths(seed);
    ASSERT_EQ(ResultOf({paths.Source()}), paths.Expected()) << "seed " << seed << ":\n" << paths.Source();
  }
}

}  // namespace
}  // namespace vexlor::SessionInterpreter
