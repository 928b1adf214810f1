#pragma once

#include <string>
#include <vector>

class QWidget;

namespace vexlor {

// Asks the user for files, in the desktop's own dialog where there is one. Filters are pairs of a description and
// its masks: "Text (*.txt;*.log)|*.txt;*.log|All files|*.*".
class TBriskFileDialog {
 public:
  enum Kinds { Open, Save, MultiOpen, MultiSave };

  explicit TBriskFileDialog(QWidget* owner = nullptr, int kind = Open);
  virtual ~TBriskFileDialog() = default;

  QWidget* OwnerWindow;  // null for the window in use
  int Kind;              // scripts may give any number; an unknown one shows no dialog
  std::string Title;
  std::string Filter;        // all files, unless set
  unsigned FilterIndex = 0;  // 1-based, 0 for the first; afterwards the one that the user chose
  std::string InitialDir;
  std::string DefaultExt;  // without its dot; a new name without extension gets it
  // The proposed name, then the chosen ones. Cancelling leaves them as they are.
  std::vector<std::string> Files;

  std::string GetFileName() const { return Files.empty() ? std::string() : Files.front(); }
  void SetFileName(const std::string& name) { Files = {name}; }

  // True when the user chose. An existing file is given as a name to save under only when he agrees to replace it.
  virtual bool Execute();
};

struct TBriskOpenDialog : TBriskFileDialog {
  explicit TBriskOpenDialog(QWidget* owner = nullptr) : TBriskFileDialog(owner, Open) {}
};
struct TBriskSaveDialog : TBriskFileDialog {
  explicit TBriskSaveDialog(QWidget* owner = nullptr) : TBriskFileDialog(owner, Save) {}
};
struct TBriskMultiOpenDialog : TBriskFileDialog {
  explicit TBriskMultiOpenDialog(QWidget* owner = nullptr) : TBriskFileDialog(owner, MultiOpen) {}
};
struct TBriskMultiSaveDialog : TBriskFileDialog {
  explicit TBriskMultiSaveDialog(QWidget* owner = nullptr) : TBriskFileDialog(owner, MultiSave) {}
};

// The same in one call; an empty answer when the user cancels. The default extension has its dot.
std::string OpenFileDialogBox(const std::string& title, const std::string& filter, const std::string& fileName,
                              QWidget* owner = nullptr);
std::string SaveFileDialogBox(const std::string& title, const std::string& filter, const std::string& fileName,
                              const std::string& defaultExt, QWidget* owner = nullptr);
bool OpenFilesDialogBox(std::vector<std::string>& files, const std::string& title, const std::string& filter,
                        QWidget* owner = nullptr);

}  // namespace vexlor
