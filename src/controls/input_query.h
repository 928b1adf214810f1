#pragma once

#include <QDialog>
#include <optional>
#include <string>
#include <vector>

class QLabel;
class QLineEdit;

namespace vexlor {

class TAutoCompleteComboBox;

// Asks the user for one text or one choice. Texts that the user confirms come back; none when he cancels.
class TComboInputQueryDlg : public QDialog {
 public:
  TComboInputQueryDlg();

  std::optional<std::string> InputQuery(const std::string& caption, const std::string& prompt,
                                        const std::string& value);
  // The same with earlier texts to choose from.
  std::optional<std::string> ComboInputQuery(const std::string& caption, const std::string& prompt,
                                             const std::string& value, const std::vector<std::string>& history);
  // The index of the chosen item, or -1.
  int ComboSelectQuery(const std::string& caption, const std::string& prompt, int index,
                       const std::vector<std::string>& items);

 private:
  bool Ask(const std::string& caption, const std::string& prompt, QWidget& field);

  QLabel* prompt_;
  QLineEdit* edit_;
  TAutoCompleteComboBox* combo_;
};

// The ways in which the program asks. The text changes only when the user confirms.
bool ComboInputQuery(const std::string& caption, const std::string& prompt, std::string& text);
bool ComboInputQueryHistory(const std::string& caption, const std::string& prompt,
                            const std::vector<std::string>& history, std::string& text);
int ComboInputSelect(const std::string& caption, const std::string& prompt, const std::vector<std::string>& items,
                     int index);
// These give the default when the user cancels.
std::string ComboInputBox(const std::string& caption, const std::string& prompt, const std::string& defaultText);
bool ComboInputBoxHistory(const std::string& caption, const std::string& prompt,
                          const std::vector<std::string>& history, std::string& text, const std::string& defaultText);

}  // namespace vexlor
