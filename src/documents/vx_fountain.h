#pragma once

#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "editor/fountain.h"
#include "foundation/text_helpers.h"
#include "platform/handles.h"
#include "platform/known_by_number.h"

namespace vexlor {

class TORVConfigElement;

// What makes a kind of files: extensions without their dots, divided by ";", and reserved words, one a line.
struct FileKindLists {
  std::string sourceExts, headerExts, keywords;
  bool operator==(const FileKindLists&) const = default;
};

// The fountain of one file kind, as parser plug-ins and parser macros supply them. The plug-in host creates each as
// a component of the editor properties.
class TVXFountain : public TFountain, public KnownByNumber {
 public:
  using TFountain::TFountain;

  std::string Caption;
  // The kind's extensions, those of header files apart.
  SortedStrings SourceExts;
  SortedStrings HeaderExts;
  bool HasHeader = false;
  // Whether the code formatter may be used for such files, and how.
  bool ArtisticStyleEnabled = false;
  std::string ArtisticStyleOptions;
  // Its children are the code templates.
  TORVConfigElement* CodeTemplates = nullptr;
  // What stands around comments, for those who look for them; the parser knows only Brackets.
  TFountainBracketCollection CommentBrackets;
  // Colours that the user can change in the settings by their names. Other kinds may have colours of the same name.
  std::vector<std::pair<std::string, TFountainColor*>> NamedColors;

  ~TVXFountain() override {
    for (const auto& [name, colour] : NamedColors) Handles().Remove(colour);
  }

  void Initialise() override {
    TFountain::Initialise();
    defaultWords_.Assign(ReserveWordList);
  }
  // Extensions divided by ";", as users write them: php, .php or *.php. They take the place of all that the kind had.
  void SetFileExts(const std::string& sources, const std::string& headers) {
    for (SortedStrings* list : {&SourceExts, &HeaderExts, &FileExtList}) list->Clear();
    for (const auto& [text, list] : {std::pair(&sources, &SourceExts), std::pair(&headers, &HeaderExts)})
      for (const std::string& written : SplitText(*text, ';')) {
        std::string extension = Trim(written);
        extension.erase(0, extension.find_first_not_of("*."));
        if (extension.empty()) continue;
        list->Add("." + extension);
        FileExtList.Add("." + extension);
      }
  }
  // Those that the kind was made with, whatever has taken their place since.
  FileKindLists BuiltInLists() const {
    return builtIn_ ? *builtIn_ : FileKindLists{ExtsText(SourceExts), ExtsText(HeaderExts), defaultWords_.Text()};
  }
  // Texts that are the same as the last ones change nothing: what is open isn't coloured again.
  void SetLists(const FileKindLists& lists) {
    if (!builtIn_) builtIn_ = lists_ = BuiltInLists();
    if (lists.sourceExts != lists_.sourceExts || lists.headerExts != lists_.headerExts)
      SetFileExts(lists.sourceExts, lists.headerExts);
    if (lists.keywords != lists_.keywords) SetDefaultKeywords(lists.keywords);
    lists_ = lists;
  }
  // Take the place of the kind's built-in words, one a line.
  void SetDefaultKeywords(const std::string& text) {
    defaultWords_.SetText(text);
    const std::string additional = std::exchange(additionalKeywords_, "\n");  // which no list of words is
    SetAdditionalKeywords(additional);
  }
  // One more built-in word.
  void AddReservedWord(const std::string& word) {
    defaultWords_.Add(word);
    ReserveWordList.Add(word);
  }
  bool IsAdditionalKeyword(std::string_view word) const {
    return MatchCase ? additionalWords_.HasExact(word) : additionalWords_.Has(word);
  }
  // The user's own words, one a line; they are reserved like those of the kind.
  void SetAdditionalKeywords(const std::string& text) {
    additionalWords_.SetText(text);
    if (additionalWords_.Text() == additionalKeywords_) return;
    additionalKeywords_ = additionalWords_.Text();
    ReserveWordList.BeginUpdate();
    ReserveWordList.Assign(defaultWords_);
    for (const std::string& word : additionalWords_) ReserveWordList.Add(word);
    ReserveWordList.EndUpdate();
  }

 private:
  static std::string ExtsText(const SortedStrings& extensions) {
    std::string text;
    for (const std::string& each : extensions) text += (text.empty() ? "" : ";") + each.substr(each.starts_with('.'));
    return text;
  }

  std::optional<FileKindLists> builtIn_;
  FileKindLists lists_;
  SortedStrings defaultWords_;
  SortedStrings additionalWords_;
  std::string additionalKeywords_;
};

}  // namespace vexlor
