#pragma once

#include <QMdiSubWindow>
#include <memory>
#include <string>
#include <vector>

#include "documents/host.h"
#include "documents/window_group.h"

class QLabel;
class QSizeGrip;
class QSplitter;

namespace vexlor {

class TEditor;
class TMDIChildWrapper;

enum class SplitMode { None, Stacked, SideBySide };

// The editor window of one document: one pane, or two on the same text, over a status row. It stands in the main
// window's MDI area, or, in single-display mode, lends its contents to the main window.
class TMDIChild : public QMdiSubWindow {
  Q_OBJECT

 public:
  TMDIChild(DocumentHost& host, bool singleDisplay, TMDIChildWrapper& document);
  ~TMDIChild() override;

  TMDIChildWrapper& Document() const { return *document_; }
  TMDIChildList& Group() const { return *group_; }
  void JoinGroup(TMDIChild& other);

  // The pane that had the focus last, or the one that a plug-in or script names for the duration of a call.
  TEditor* ActiveEditor() const { return designatedEditor_ ? designatedEditor_ : mainEditor_; }
  TEditor* DesignatedEditor() const { return designatedEditor_; }
  void SetDesignatedEditor(TEditor* editor) { designatedEditor_ = editor; }
  // The top or left pane, and the other one when the window is split.
  TEditor* FirstPane() const { return firstPane_; }
  TEditor* SecondPane() const { return secondPane_; }

  bool GetModified() const;

  SplitMode Split() const { return splitMode_; }
  void SetSplit(SplitMode mode);
  bool SingleDisplay() const { return singleDisplay_; }
  void SetSingleDisplay(bool on);
  bool Docked() const { return docked_; }
  void DockToClientPanel();
  void UndockFromClientPanel(bool restore);
  // For the time of a full-screen display.
  void DetachFromMDI();
  void AttachToMDI();

  void ApplyFont(bool big);
  void ApplyEditorProp();
  void ApplyProjectOptions();
  void ApplyEnvironmentOptions();
  void UpdateStatusBar(bool propagate);

  // Saving.
  bool Save();
  bool SaveToFile(const std::string& fileName);
  void SaveWithoutTerminalSpaces(const std::string& fileName);
  void UpdateProjectCharCode(const std::string& fileName);

  // Commands at the caret.
  std::string SelectWord(bool pathMode);
  std::string SelectUuid(bool keep);
  std::string GetCaretWord(bool pathMode, bool restore);
  void OpenFileAtCursor();
  void AddKeywordAtCursor();
  void PickWordAtCursor(PickingList list);
  void InsertCodeTemplate(const std::vector<std::string>& lines, char marker);
  void InsertCodeTemplateFromList();
  // Completes the word at the caret from a list; returns the chosen name, already taken out of the text.
  std::string PopupCaret(const std::vector<std::string>& names, const std::vector<std::string>& descriptions);
  void Indent();
  void UnIndent();
  void ReplaceHit(const std::string& text);
  void TagJump();

  void CutToClipboard();
  void CopyToClipboard();
  void PasteFromClipboard();
  void PasteBox();
  void Undo();
  void Redo();
  std::string GetSelText() const;
  void SetSelText(const std::string& text);

 protected:
  void closeEvent(QCloseEvent* event) override;
  void showEvent(QShowEvent* event) override;
  bool eventFilter(QObject* object, QEvent* event) override;

 private:
  friend class TMDIChildList;

  DocumentHost& host_;
  TMDIChildWrapper* document_;
  std::shared_ptr<TMDIChildList> group_;
  TEditor* mainEditor_ = nullptr;
  TEditor* designatedEditor_ = nullptr;
  TEditor* firstPane_ = nullptr;
  TEditor* secondPane_ = nullptr;
  SplitMode splitMode_ = SplitMode::None;
  bool singleDisplay_ = false;
  bool docked_ = false;
  // Where the panes stood when the present edit of the group began.
  PaneView firstView_;
  PaneView secondView_;
};

}  // namespace vexlor
