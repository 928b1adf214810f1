#pragma once

#include <QMdiSubWindow>
#include <QPointer>
#include <QTimer>
#include <memory>
#include <string>
#include <vector>

#include "documents/host.h"
#include "documents/window_group.h"

namespace vexlor {

class DocumentStatusRow;
class PaneSplitter;
class TEditor;
class TMDIChildWrapper;
struct TDrawLine;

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
  // Shows the other window's text from now on, as one more window of its group.
  void JoinGroup(TMDIChild& other);

  // The pane that had the focus last, or the one that a plug-in or script names for the duration of a call.
  TEditor* ActiveEditor() const { return designatedEditor_ ? designatedEditor_ : mainEditor_; }
  TEditor* DesignatedEditor() const { return designatedEditor_; }
  void SetDesignatedEditor(TEditor* editor) { designatedEditor_ = editor; }
  // The top or left pane, and the other one when the window is split.
  TEditor* FirstPane() const { return firstPane_; }
  TEditor* SecondPane() const { return secondPane_; }
  std::vector<TEditor*> Panes() const;

  // Never in scratch mode.
  bool GetModified() const;
  // Asks, and closes the window unless the user refuses; false then.
  bool Close(Asking asking);
  // While files are searched or replaced, no window may close; the user is told so.
  bool IsNeededBySearch() const;
  // The window has agreed to close.
  bool Closing() const { return closing_; }

  SplitMode Split() const { return splitMode_; }
  void SetSplit(SplitMode mode);

  void SetSingleDisplay(bool on);
  void DockToClientPanel();
  // With `restore` the contents come back into the window; without, they only give up their place.
  void UndockFromClientPanel(bool restore);
  // Take the window out of the MDI area for the time of a full-screen display, and put it there.
  void DetachFromMDI();
  void AttachToMDI();
  // Also brings the contents of a window that was made while many changed.
  void ShowInArea();
  // The contents are hidden until the document has put its text and view into them.
  void ShowContents();

  void ApplyFont(bool big);
  void ApplyEditorProp();
  void ApplyProjectOptions();
  void ApplyEnvironmentOptions();
  void UpdateStatusBar(bool propagate);

  // Saving.
  bool Save();
  // Under another name it writes a copy. What would have to be asked is called off with Asking::Nothing.
  bool SaveToFile(const std::string& fileName, Asking asking = Asking::All);
  void UpdateProjectCharCode(const std::string& fileName);

  // Commands at the caret.
  std::string SelectWord(bool pathMode);
  // The word to complete: the one that ends at the caret, or stands around it and begins one of the names, or nothing.
  void SelectTypedWord(const std::vector<std::string>& names);
  std::string SelectUuid(bool keep);
  std::string GetCaretWord(bool pathMode, bool restore);
  void OpenFileAtCursor();
  void AddKeywordAtCursor();
  void PickWordAtCursor(PickingList list);
  // The marker shows where the caret goes; 0 for none.
  void InsertCodeTemplate(const std::vector<std::string>& lines, char marker);
  void InsertCodeTemplateFromList();
  // Completes the word at the caret from a list; returns the chosen name, already taken out of the text.
  std::string PopupCaret(const std::vector<std::string>& names, const std::vector<std::string>& descriptions);
  void Indent();
  void UnIndent();
  void ReplaceHit(const std::string& text);
  void TagJump();

  // Runs a change of the text as one command to undo.
  void EditText(const std::function<void()>& edit);
  // The same with text from another program, which may not answer.
  void PasteText(const std::function<void()>& paste);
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

 private:
  void ApplyTrailingSpaces();
  friend class TMDIChildList;

  TEditor* NewPane();
  static void CopyPane(TEditor& from, TEditor& to);
  TEditor* OtherPane() const;
  bool Shows(const TEditor& pane) const;
  void IndentLines(const std::function<void(TEditor&)>& step);

  bool CloseQuery(Asking asking);
  bool AgreeToClose(Asking asking);
  void LeaveGroup();

  void BindEvents(TEditor& pane);
  void RaiseEditor(PluginEvent event, const char* label, TEditor& pane, bool onlyActive);
  void RaiseMouse(PluginEvent event, const char* label, TEditor& pane, const QMouseEvent& mouse);
  template <typename Key>
  void FireWithKey(const char* label, Key& shared, Key& key);
  void EditorCaretMoved(TEditor& pane);
  void EditorMouseDown(TEditor& pane, const QMouseEvent& mouse);
  void EditorMouseUp(TEditor& pane, const QMouseEvent& mouse);
  void EndDoubleClick(TEditor& pane);
  void EditorEnter(TEditor& pane);
  // Draws tab and blank marks and highlighted hits over a row.
  void EditorDrawLine(TEditor& pane, const TDrawLine& line);
  void BeginKeyHold();
  void EndKeyHold();
  void ScrollDrag();

  DocumentHost& host_;
  TMDIChildWrapper* document_;
  std::shared_ptr<TMDIChildList> group_;

  // The panes and the status row; inside the main window while docked.
  QPointer<QWidget> contents_;
  PaneSplitter* splitter_;
  DocumentStatusRow* statusRow_;
  TEditor* firstPane_ = nullptr;
  TEditor* secondPane_ = nullptr;
  TEditor* mainEditor_ = nullptr;
  TEditor* designatedEditor_ = nullptr;
  SplitMode splitMode_ = SplitMode::None;
  bool singleDisplay_;
  bool docked_ = false;
  bool askingToClose_ = false;
  bool closing_ = false;

  // While a key is held, only the pane that is typed into is drawn, and not this one.
  bool keyHeld_ = false;
  TEditor* quietPane_ = nullptr;
  bool doubleClicked_ = false;
  bool caretOutOfSight_ = false;  // in a line longer than is shown
  QPointer<TEditor> dragPane_;    // it may go while the button is held
  QTimer dragTimer_;
};

}  // namespace vexlor
