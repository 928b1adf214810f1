#pragma once

#include <QElapsedTimer>
#include <map>

#include "documents/host.h"
#include "foundation/reg_exp.h"

namespace vexlor {

// The project's formats for places in a message text, as they stand in its option "TagJumpList", one a line, where the
// project has none of its own. Its expressions for them are in message_forms.h.
extern const char DefaultTagJumpList[];

// Leads from a text that names a file and a line, such as a compiler's message, to that place. Each jump gives the
// document that it reached, or null.
class MessageJumps : public TagJumps {
 public:
  explicit MessageJumps(DocumentHost& host) : host_(host) { host.jumps = this; }
  ~MessageJumps() override { host_.jumps = nullptr; }

  std::vector<TagJumpCandidate> ExtractTagJumpCandidates(const std::string& text) override;
  TMDIChildWrapper* TagJump(const std::string& text) override;
  // The line counts from 1; one outside the text is the nearest that there is. So does the column, if there is one.
  TMDIChildWrapper* ManualTagJump(const std::string& fileName, int line, int column = 0);
  // To the entry's place, wherever edits have moved it, and to its highlighted part in that line.
  TMDIChildWrapper* TagJumpMessage(TBoldMessageObject& entry) override;
  // The folders in which the command may have run that has written this message, each with its final "/", the likeliest
  // first; none when nothing says it.
  std::function<std::vector<std::string>(const TBoldMessageObject& entry)> OnFolders;

 private:
  // By its path, then in the project, beside the current document, and by its bare name among those that are open.
  TMDIChildWrapper* Open(const std::string& fileName);

  DocumentHost& host_;
  TBRegExp regExp_{1};
  // Expressions that were too complicated for a message, which may come in thousands. They rest for a while.
  std::map<std::string, QElapsedTimer> lost_;
};

}  // namespace vexlor
