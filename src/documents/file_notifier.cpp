#include "documents/file_notifier.h"

#include "documents/document.h"
#include "platform/errors.h"

namespace vexlor {

namespace {
constexpr int kRetry = 500;
}

TFileNotifier::TFileNotifier() {
  watcher_.OnChange = [this] { Wake(); };
  retry_.setSingleShot(true);
  QObject::connect(&retry_, &QTimer::timeout, [this] { Guard([this] { Examine(); }); });
}

bool TFileNotifier::Add(TMDIChildWrapper* document) {
  if (documents_.count(document)) return false;
  const std::string fileName = GetDocumentFileName(*document);
  if (!watcher_.Add(fileName)) return false;
  documents_.emplace(document, fileName);
  return true;
}

bool TFileNotifier::Remove(TMDIChildWrapper* document) {
  auto entry = documents_.find(document);
  if (entry == documents_.end()) return false;
  watcher_.Remove(entry->second);
  documents_.erase(entry);
  return true;
}

void TFileNotifier::Resume() {
  if (suspended_ > 0 && --suspended_ == 0 && changed_) Examine();
}

void TFileNotifier::Wake() {
  changed_ = true;
  Examine();
}

void TFileNotifier::Examine() {
  if (!changed_ || suspended_) return;
  if (IsBusy && IsBusy()) {
    retry_.start(kRetry);
    return;
  }
  changed_ = false;
  // Every document is looked at, since the status line tells of deleted files on the way.
  const bool found = std::count_if(documents_.begin(), documents_.end(),
                                   [](const auto& entry) { return entry.first->NewOutsideChange() != 0; });
  if (!found || !OnChange) return;
  // A question may stand on the screen for long; what changes meanwhile is looked at behind it. The program may end
  // during it, and this notifier before.
  const QPointer<QTimer> alive = &retry_;
  const auto ask = OnChange;
  Suspend();
  Guard(ask);
  if (alive) Resume();
}

}  // namespace vexlor
