#pragma once

#include <functional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

using Words = std::set<std::string, std::less<>>;

// Finds the headings of a C, C++, C# or Java source, which it is given line by line. It knows as much of the languages
// as that takes: what stands in front of a brace or semicolon is a statement, and it is a heading outside of functions.
class Outline {
 public:
  struct Options {
    bool IncludePrototypes = false;
    bool IncludeImplements = true;
    bool AnalyzeClassAndStruct = true;    // their members are headings, too
    bool IncludeClassScopes = false;      // "public:"
    bool VerboseMemberStructure = false;  // members name the classes around them
    bool IncludeBraceBrackets = false;    // where classes and namespaces begin and end
    bool AnalyzeProperty = true;          // a "__property" keeps its braces
    Words ExcludePrefix;
    Words Namespace{"namespace"};
    Words ClassAndStruct{"class", "struct", "union"};
  };
  using OnHeading = std::function<void(int row, const std::string& text)>;
  using OnComment = std::function<void(int row, int byte)>;  // where one begins

  Outline(Options options, OnHeading heading, OnComment comment);
  void Line(int row, std::string_view text);

 private:
  struct Block {
    bool scope;     // of a class or namespace: what is in it is looked at
    bool indented;  // its statement doesn't begin in the first column
    std::string text;
  };
  // All that is open.
  struct Depths {
    std::vector<Block> blocks;
    int bodies = 0;  // blocks that are no scopes
    int parentheses = 0, squares = 0, angles = 0;
  };

  bool InScopes() const { return depths_.bodies == 0; }  // outside of functions
  bool Collects() const { return InScopes() && !directive_; }
  bool AtTop() const { return depths_.parentheses <= 0 && depths_.squares <= 0 && depths_.angles <= 0; }

  void Take(std::size_t count);
  void Code();
  void Word();
  void Number();
  void Quotation();
  void RawString();
  void VerbatimString();
  void Comment();
  void Directive();
  bool EndsInBackslash() const;
  void Colon();
  void Semicolon();
  void Open();
  std::size_t InitialiserLength() const;
  Block EndBlock();
  void Close();
  void EndStatement();
  void Enter(const std::string& note);
  std::string Enclosing() const;

  const Options options_;
  const OnHeading heading_;
  const OnComment comment_;

  std::string_view text_;  // the line
  std::size_t at_ = 0;
  int row_ = 0;
  std::string_view word_;  // the last one of the line, and where it ends
  std::size_t wordEnd_ = 0;

  std::string statement_;
  int statementRow_ = 0;
  bool begun_ = false;  // there is more than blanks in it
  bool indented_ = false;
  bool namespace_ = false, class_ = false, enum_ = false, property_ = false;  // what it declares
  int names_ = 0;                                                             // behind the word "class"

  // What goes on in the next line.
  bool inComment_ = false, inVerbatim_ = false, directive_ = false;
  std::string rawEnd_;  // the end of the raw string that is open

  Depths depths_;
  std::vector<Depths> branches_;  // what was open at each #if
};
