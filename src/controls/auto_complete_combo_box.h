#pragma once

#include <QComboBox>
#include <functional>
#include <string>

class QCompleter;

namespace vexlor {

enum TAutoCompleteOption : unsigned {
  acAutoSuggest = 0x01,  // a list of the items that begin with what is typed
  acAutoAppend = 0x02,   // the rest of such an item behind the caret, selected
};

// A combo box that offers its own items while the user types, those at its end first. Positions in its text count
// bytes of the program's text.
class TAutoCompleteComboBox : public QComboBox {
  Q_OBJECT

 public:
  explicit TAutoCompleteComboBox(QWidget* parent = nullptr);

  // Brings the items when the empty box first needs them, for its list or for suggestions.
  std::function<void()> OnNeedItems;
  void showPopup() override;

  // Before a paste into the text. Setting `handled` stops it.
  std::function<void(bool& handled)> OnPaste;

  // In place of setEditable, which would bring a plain field.
  void SetEditable(bool on);
  bool AutoCompleteEnabled() const { return enabled_; }
  void SetAutoCompleteEnabled(bool on);
  unsigned AutoCompleteOptions() const { return options_; }
  void SetAutoCompleteOptions(unsigned options);
  // For names in their order: suggests those that hold anywhere what is typed, from the first one on.
  void SuggestByParts();

  // Forms leave Enter, Escape and the cursor keys alone while either list is open: the box's own, or that of the
  // suggestions.
  bool GetDroppedDown() const;
  bool GetACDroppedDown() const;

  std::string Text() const;
  void SetText(const std::string& text);
  void SelectAll();
  int GetSelStart() const;
  int GetSelLength() const;
  void SetSelection(int start, int length);
  std::string GetSelText() const;
  void SetSelText(const std::string& text);

 protected:
  void wheelEvent(QWheelEvent* event) override;
  bool eventFilter(QObject* object, QEvent* event) override;

 private:
  class TextField;
  void NeedItems();
  void UpdateAC();

  QCompleter* completer_;
  bool enabled_ = true;
  unsigned options_ = acAutoSuggest;
};

}  // namespace vexlor
