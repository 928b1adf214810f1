#pragma once

#include <QPointer>
#include <functional>
#include <vector>

namespace vexlor {

// An event that any number of subsystems listen to. They are called in the order in which they came, each for as long
// as its owner lives.
template <class... Args>
class Listeners {
 public:
  using Listener = std::function<void(Args...)>;

  void Add(QObject* owner, Listener listener) {
    std::erase_if(entries_, [](const Entry& entry) { return !entry.owner; });
    entries_.push_back({owner, std::move(listener)});
  }
  void operator()(Args... args) const {
    // A listener may add others, or end their owners.
    for (const Entry& entry : std::vector(entries_))
      if (entry.owner) entry.listener(args...);
  }

 private:
  struct Entry {
    QPointer<QObject> owner;
    Listener listener;
  };
  std::vector<Entry> entries_;
};

}  // namespace vexlor
