#pragma once

#include <QObject>
#include <cstdint>
#include <functional>

class QKeyEvent;

namespace vexlor {

// Shows every key to plug-ins and scripts before the focused control gets it. They may change it; 0 swallows it.
class KeyPreview : public QObject {
 public:
  // Keys typed into this window or into anything in it.
  explicit KeyPreview(QWidget& window);

  // Comes before all others: runs the command that has the key, or only says whether there is one.
  std::function<bool(const QKeyEvent& event, bool run)> OnShortCut;
  std::function<void(std::uint16_t& key, std::uint8_t shift)> OnKeyDown;
  std::function<void(std::uint16_t& key, std::uint8_t shift)> OnKeyUp;
  // A single-byte character; text from an input method doesn't come by here.
  std::function<void(char& character)> OnKeyPress;

 protected:
  bool eventFilter(QObject* object, QEvent* event) override;

 private:
  bool Preview(QWidget* target, QKeyEvent& event);

  QWidget& window_;
  bool passing_ = false;
};

}  // namespace vexlor
