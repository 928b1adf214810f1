#pragma once

#include <string>

#include "editor/fountain.h"
#include "foundation/text_helpers.h"

namespace vexlor {

class TORVConfigElement;

// The fountain of one file kind, as parser plug-ins and parser macros supply them. The plug-in host creates each as
// a component of the editor properties.
class TVXFountain : public TFountain {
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
  // Begins the names of a project's settings for this file kind; empty when it has none.
  std::string SettingsKey;
  // Its children are the code templates.
  TORVConfigElement* CodeTemplates = nullptr;

  void Initialise() override {
    TFountain::Initialise();
    defaultWords_.Assign(ReserveWordList);
  }
  // Extensions without their dots, divided by ";". They take the place of all that the kind had.
  void SetFileExts(const std::string& sources, const std::string& headers) {
    for (SortedStrings* list : {&SourceExts, &HeaderExts, &FileExtList}) list->Clear();
    for (const auto& [text, list] : {std::pair(&sources, &SourceExts), std::pair(&headers, &HeaderExts)})
      for (const std::string& extension : SplitText(*text, ';'))
        if (!extension.empty()) {
          list->Add("." + extension);
          FileExtList.Add("." + extension);
        }
  }
  // Take the place of the kind's built-in words, one a line.
  void SetDefaultKeywords(const std::string& text) {
    defaultWords_.SetText(text);
    const std::string additional = std::exchange(additionalKeywords_, "\n");  // which no list of words is
    SetAdditionalKeywords(additional);
  }
  // The user's own words, one a line; they are reserved like those of the kind.
  void SetAdditionalKeywords(const std::string& text) {
    SortedStrings words;
    words.SetText(text);
    if (words.Text() == additionalKeywords_) return;
    additionalKeywords_ = words.Text();
    ReserveWordList.BeginUpdate();
    ReserveWordList.Assign(defaultWords_);
    for (const std::string& word : words) ReserveWordList.Add(word);
    ReserveWordList.EndUpdate();
  }

 private:
  SortedStrings defaultWords_;
  std::string additionalKeywords_;
};

}  // namespace vexlor
