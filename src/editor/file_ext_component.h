#pragma once

#include <QObject>
#include <string>
#include <string_view>

#include "editor/sorted_strings.h"
#include "foundation/properties.h"

namespace vexlor {

// A named object with published properties that other objects own and can watch: destroyed() tells them when it
// goes. Its properties can be kept in an INI file or in the registry.
class TStoreComponent : public QObject, public TPersistent {
 public:
  explicit TStoreComponent(QObject* owner = nullptr) : QObject(owner) {}

  void WriteIni(const QString& fileName, const std::string& section, const std::string& ident) const;
  void ReadIni(const QString& fileName, const std::string& section, const std::string& ident);
  void WriteReg(const std::string& key, const std::string& subKey, const std::string& valueName) const;
  void ReadReg(const std::string& key, const std::string& subKey, const std::string& valueName);
};

// Publishes a list of words.
class WordsProperty : public TextProperty {
 public:
  WordsProperty(TPersistent* owner, const char* name, SortedStrings& words)
      : TextProperty(
            owner, name, [&words] { return words.Text(); },
            [&words](const std::string& text) { words.SetText(text); }) {}
};

// A component for files with certain extensions (each with its dot). Whoever constructs one calls Initialise
// next, when overridden operations can be reached.
class TFileExtComponent : public TStoreComponent {
 public:
  explicit TFileExtComponent(QObject* owner = nullptr);

  SortedStrings FileExtList;
  // Whether words that differ only in case are different ones in the component's lists.
  Field<bool> MatchCase{this, "MatchCase", false};

  virtual void Initialise() { InitFileExtList(); }
  bool HasExt(std::string_view ext) const { return FileExtList.Has(ext); }

 protected:
  virtual void InitFileExtList() {}
  // Takes blank and repeated words out of the list after each of its changes.
  void KeepClean(SortedStrings& list);

 private:
  WordsProperty publishedFileExtList_{this, "FileExtList", FileExtList};
};

}  // namespace vexlor
