#pragma once

#include <map>
#include <string>

#include "foundation/settings_store.h"

namespace vexlor {

class TAppTabControl;
class TMDIChildWrapper;

// Nothing but the project's desktop file keeps scratch texts, and others write that file, too: colleagues, the same
// user at another machine, a version control, and versions of the program that put back what they have read hours ago.
// So the entry of each text says which one it is and how it has come about:
//
// <Id> stays the same under every name and in every window.
//
// <Sums> has one for each text that was stored, the last for the present one, each made from the sum before, too. So of
// two texts the later one has the sum of the other. Where neither has it, both stay. Older versions leave the sums
// alone, which shows what they have changed, and what they have put back.
//
// <User.NAME> is true for each user who has written in it, and false once he has closed it. The text goes with the last
// one. Its sums stand among the <Closed> ones of the list then, for windows that still have it.
//
// That list, the desktop's tabs, is what all functions get.
class ScratchTexts {
 public:
  explicit ScratchTexts(TAppTabControl& tabs) : tabs_(tabs) {}

  static bool IsScratch(const TORVConfigElement& entry) { return entry.ReadBool("Scratch", false); }
  static std::string Text(const TORVConfigElement& entry);
  // Gives it that name, or one like it that is free.
  static void Rename(TORVConfigElement& entry, const std::string& name);

  // The project has just been loaded from the file: what it lacks of this user's texts comes back.
  void Begin(TORVConfigElement& list, const std::string& project);
  // Whether the user wants to see it; others may.
  static bool IsOpen(const TORVConfigElement& entry);
  void Opened(TMDIChildWrapper& document, const TORVConfigElement& entry);

  // Takes up what others have stored in the file since. True when it lacks something that is known here.
  bool Join(TORVConfigElement& list, TORVConfigElement& file);
  // Those that the user has closed since they were stored.
  void StoreClosed(TORVConfigElement& list);
  // The entry with the document's text. Null when others have gone on with that, or closed it, and the user hasn't
  // touched it.
  TORVConfigElement* Store(TMDIChildWrapper& document, TORVConfigElement& list);
  // Keeps this user's texts for Begin, too.
  void KeepCopy(const TORVConfigElement& list, const std::string& project);

 private:
  void ChangeId(const std::string& before, const std::string& id);

  TAppTabControl& tabs_;
  std::map<std::string, std::string> open_;  // by Id: the texts as the documents have read or stored them last
  std::string copied_;                       // what the copy holds: the project and the revisions
};

}  // namespace vexlor
