/*
 * Turns macro files into units in up to two passes. Compile takes one file, from its editor or
 * from the disk, and attaches a command entry to each unit it yields. Finish belongs after the
 * last file and settles whether all is good, and Messages then joins what is left to tell.
 */
#include "macros/macro_loader.h"

#include "documents/document.h"
#include "documents/host.h"
#include "foundation/file_helpers.h"
#include "foundation/text_helpers.h"
#include "host_functions/macro_entry.h"
#include "platform/paths.h"
#include "platform/text.h"
#include "script/unit.h"

namespace vexlor {

void MacroLoader::Compile(const std::string& file, Units& units) {
  const size_t before = units.size();
  // Scratch texts come with a project, under any name, and nobody has allowed them.
  if (const TMDIChildWrapper* open = tabs_.FindDocumentByName(file, true, true)) {
    // A deque leaves its elements in place as it grows, so the texts of earlier files stay valid
    // for the compiler.
    texts_.push_back(SplitLines(const_cast<TMDIChildWrapper*>(open)->Lines().GetTextStr()));
    good_ &= compiler_.CompileStrings(file, texts_.back(), &units);
  } else {
    const bool compiled = compiler_.CompileFile(file, &units);
    if (units.size() == before) {
      // The next pass forgets the messages of this one.
      unreadable_.push_back(compiler_.messages.back());
      compiler_.messages.pop_back();
    } else {
      good_ &= compiled;
    }
  }
  const QString caption = ToUnicode(EscapeAmpersands(ChangeFileExt(ExtractFileName(file), {})));
  // Starting at the old size spares the entries of units that the caller had in the list already.
  for (size_t i = before; i < units.size(); ++i) {
    auto entry = std::make_unique<MacroEntry>(&actions_);
    entry->Action->SetCaption(caption);
    entry->Action->SetCategory(u"マクロ"_s);
    units[i]->attachment = std::move(entry);
  }
}

// The second pass runs only after a failure in the first, and its result then replaces that
// failure. A file that gave no unit still makes the whole fail.
bool MacroLoader::Finish(Units* instances) {
  good_ = good_ || compiler_.Compile(instances, true);
  return good_ && unreadable_.empty();
}

std::vector<std::string> MacroLoader::Messages() const {
  std::vector<std::string> messages = unreadable_;
  messages.insert(messages.end(), compiler_.messages.begin(), compiler_.messages.end());
  return messages;
}

}  // namespace vexlor
