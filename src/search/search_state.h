#pragma once

#include <string>
#include <vector>

#include "search/document_finder.h"

namespace vexlor {

class RegistryIniFile;

// What the search dialogs and commands keep in the registry, for all running instances. Each user loads it, changes
// it and saves it again; each class reads and writes only what it holds.
class CTransitSearchBase {
 public:
  virtual ~CTransitSearchBase() = default;
  void Load();
  void Save() const;

  bool Has(SearchOption option) const { return options & option; }
  void Set(SearchOption option, bool on) { options = on ? options | option : options & ~option; }

  SearchOptions options = 0;
  // Milliseconds for which a dialog stays after its answer, and takes the keys that were meant for the text.
  int modalTimeLag = 0;

 protected:
  virtual void LoadFrom(const RegistryIniFile& file);
  virtual void SaveTo(RegistryIniFile& file) const;
};

class CTransitSearchText : public CTransitSearchBase {
 public:
  std::vector<std::string> searchItems;  // newest first, as all histories

 protected:
  void LoadFrom(const RegistryIniFile& file) override;
  void SaveTo(RegistryIniFile& file) const override;
};

class CTransitReplaceTextBase : public CTransitSearchText {
 public:
  std::vector<std::string> replaceItems;

 protected:
  void LoadFrom(const RegistryIniFile& file) override;
  void SaveTo(RegistryIniFile& file) const override;
};

class CTransitReplaceText : public CTransitReplaceTextBase {
 public:
  bool selFloating = false;  // replace in a floating copy of the selection

 protected:
  void LoadFrom(const RegistryIniFile& file) override;
  void SaveTo(RegistryIniFile& file) const override;
};

// Which files are searched; part of the two states below.
struct CTransitSearchFileMask {
  void LoadFrom(const RegistryIniFile& file);
  void SaveTo(RegistryIniFile& file) const;

  std::vector<std::string> fileMaskItems;
  bool subDirectories = false;
};

class CTransitSearchFile : public CTransitSearchText {
 public:
  CTransitSearchFileMask files;
  int target = 0;

 protected:
  void LoadFrom(const RegistryIniFile& file) override;
  void SaveTo(RegistryIniFile& file) const override;
};

class CTransitReplaceFile : public CTransitReplaceTextBase {
 public:
  CTransitSearchFileMask files;
  int target = 0;
  bool openReplacedFiles = true;
  bool simulation = false;

 protected:
  void LoadFrom(const RegistryIniFile& file) override;
  void SaveTo(RegistryIniFile& file) const override;
};

}  // namespace vexlor
