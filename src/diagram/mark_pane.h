#pragma once

#include <QWidget>
#include <functional>
#include <string>
#include <vector>

namespace vexlor {

class AnchorView;
class FilterBar;
class TodoWindow;
struct TTodoAnchor;

// The chart IDs that the open documents carry, below the sheets of the diagram.
class MarkPane : public QWidget {
 public:
  static constexpr char MimeType[] = "application/x-vexlor-chart-marks";

  explicit MarkPane(TodoWindow& todo);
  ~MarkPane() override;

  void ShowPickingFilter();
  void SetFilterText(const std::string& text);
  // The settings have changed.
  void ApplySettings(int completion, const QPalette& palette, const QFont& font);
  AnchorView& View() { return *view_; }
  std::vector<TTodoAnchor*> Selected() const;

  std::function<void()> OnMark;                       // boxes are to be made for the selected ones
  std::function<void(const std::string& id)> OnFind;  // the box of this one is looked for
  std::function<void(const std::string& place)> OnOpened;
  std::function<void(const std::string& place)> OnHover;  // empty when the pointer has gone

 protected:
  bool eventFilter(QObject* object, QEvent* event) override;

 private:
  void Open();
  void ShowMenu(QPoint position);
  bool KeyDown(QKeyEvent& event);

  TodoWindow& todo_;
  AnchorView* view_;
  FilterBar* filterBar_;
  QPoint press_;
};

}  // namespace vexlor
