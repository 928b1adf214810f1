#pragma once

#include <QDialog>
#include <string>
#include <string_view>
#include <vector>

class QCheckBox;
class QLineEdit;

namespace vexlor {

class TEditorProps;

// Asks which kinds of files are taken of many: one box for each kind that the program knows, masks of the user's own,
// and one for all.
class TDragFilterDlg : public QDialog {
 public:
  explicit TDragFilterDlg(TEditorProps& props);

  // Checks what the masks or names mean; what no kind claims becomes a mask of the user's own. "**.**" keeps the
  // choice.
  void Init(const std::string& filter);
  void InitFromFiles(const std::vector<std::string>& names);
  bool Modal();  // false when the user cancels
  std::string GetValidFilters() const;
  bool ValidFileCheck(const std::string& fileName) const;
  bool IsSingleKind() const;

 private:
  void SetAll(bool on);
  void EditMasks();

  struct Kind {
    QCheckBox* box;
    std::vector<std::string> masks;
  };
  std::vector<Kind> kinds_;
  QCheckBox* original_;
  QLineEdit* masks_;
  std::vector<std::string> ownMasks_;  // what stands there
  QCheckBox* all_;
};

// Leaves of many files those of the kinds that the user chooses; false when he cancels. Files of one kind may need no
// question.
bool ChooseKinds(std::vector<std::string>& names, TEditorProps& props, bool oneKindPasses = false);

}  // namespace vexlor
