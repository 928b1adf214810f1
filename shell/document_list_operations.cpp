// What is done with many documents at once, and closing one.
#include "documents/document.h"
#include "documents/document_window.h"
#include "foundation/messages.h"
#include "platform/errors.h"
#include "shell/document_tabs.h"

namespace vexlor {

bool TAppTabControl::CloseDocument(TMDIChildWrapper* document) {
  if (!document) return false;
  host_->closeRefused = false;
  // The area activates another window at once; which one comes next is decided here.
  choosingNext_ = true;
  if (document->Window())
    document->Window()->close();
  else
    delete document;
  choosingNext_ = false;
  return !host_->closeRefused;
}

bool TAppTabControl::QueryApplyChanges(bool continueOnError) {
  int answer = 0;
  for (int i = 0; i < Count(); ++i) {
    TMDIChild* window = Document(i)->Window();
    if (window && window->Group().Windows().front() != window) continue;
    try {
      answer = Document(i)->QuerySave(false, answer);
    } catch (const Exception& error) {
      ShowExceptionMessage(error.Message());
      if (!continueOnError) return false;
    }
    if (answer == mrCancel) return false;
  }
  return true;
}

int TAppTabControl::CheckTimeStamps(TMDIChildWrapper* document, int answer) {
  bool modifiedOnly = answer == 5;
  if (modifiedOnly) answer = 0;
  // While a question is open, timers may ask again.
  if (checkingTimeStamps_) return answer;
  checkingTimeStamps_ = true;
  auto done = qScopeGuard([this] { checkingTimeStamps_ = false; });
  if (document && answer <= 1) {
    answer = document->CheckTimeStamp(true, answer);
    if (answer != mrNoToAll && answer != mrYesToAll) return answer;
  }
  for (int i = 0; i < Count() && answer != mrCancel; ++i) {
    TMDIChildWrapper* other = Document(i);
    if (other == document || (modifiedOnly && !(other->Window() && other->Window()->GetModified()))) continue;
    answer = other->CheckTimeStamp(true, answer);
  }
  return answer;
}

}  // namespace vexlor
