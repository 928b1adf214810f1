#pragma once

#include <QWidget>
#include <memory>
#include <optional>

#include "diagram/box_actions.h"
#include "diagram/sheet_view.h"

class QLabel;
class QMenu;
class QTabBar;
class QToolButton;

namespace vexlor {

struct Instance;
class MarkPane;
class TCuteSplitter;
class TodoWindow;

// The window of the project's diagram: tools at the left, the sheets with their tabs, and the marks of the sources
// below. It is hidden when the user closes it, and goes with the project.
class TDiagramForm : public QWidget {
 public:
  TDiagramForm(Workbench& workbench, TodoWindow& todo);
  ~TDiagramForm() override;

  // Shows it in front, as it was the last time.
  void Open(bool inFront = true);
  // The project goes: nothing of it is used any more.
  void CloseDiagram();
  // Into the project's desktop.
  void SaveWindowState();
  // The environment has other settings now.
  void ApplyDiagramOptions();

  TChartSheets& Sheets() const { return *sheets_; }
  TChartPanel& Panel() const { return *panel_; }
  BoxActions& Actions() { return actions_; }
  TChartSheet* GetActiveSheet() const { return sheets_ ? sheets_->GetActive() : nullptr; }
  void SetActiveSheet(TChartSheet* sheet);
  void UpdateScreen(bool fit, bool scroll) const { panel_->UpdateScreen(fit, scroll); }
  // After sheets have come, gone or been renamed.
  void UpdateTabs();
  void RemoveSheet(TChartSheet* sheet);

  // A box in the middle of the view whose double click leads to the ID in the document; a new ID for an empty one.
  TChartObject* CreateUnitJumpObject(const TMDIChildWrapper& document, const std::string& id);
  // The same for each selected mark that has no box yet. Without a place the boxes come into the middle.
  void ChartMarking(std::optional<QPoint> place);
  void ShowPickingFilter(const std::string* text = nullptr);
  void ShowStatus(const std::string& text);

  // From another instance, whose user waits: what goes wrong there is told there.
  void TakeObjects(std::string_view stream);
  static constexpr char Accepted[] = "1";

 protected:
  void keyPressEvent(QKeyEvent* event) override;
  void closeEvent(QCloseEvent* event) override;
  void changeEvent(QEvent* event) override;
  bool event(QEvent* event) override;

 private:
  void BuildLayout();
  void BuildTools();
  void BuildTabs();
  void BuildPanel();
  void BuildMarks();
  QToolButton* AddTool(const char* name, const char* icon, const QString& hint, std::function<void()> click);
  void RestoreWindowState();
  void RestorePane();
  QRect Place() const;
  void PutAt(const QRect& place, bool maximized);
  void ShowMode(EditMode mode);
  bool Letter(char letter);
  TORVConfigElement& Desktop() const;
  void SetGridVisible(bool visible);
  // In place of the status, as long as the pointer is on what it is about; empty afterwards.
  void ShowHint(const QString& hint);
  void ShowCurrentStatus();
  void TellLater(const std::string& pictureError);
  void FollowProject();

  // Sheets
  void CreateSheet();
  void DeleteSheet(TChartSheet* sheet);
  void ShowTabMenu(QPoint position);
  void SaveImage();
  void EditSheet();

  // In diagram_menus.cpp: the menus of the sheet, and what they do with what is selected.
  void ShowPanelMenu(QPoint position);
  void ShowSelectionMenu(QPoint position);
  void AddObjectMenu(QMenu& menu, const TChartObject* first);
  void AddConnectionMenu(QMenu& menu, const TChartConnection* first);
  void AddOtherSheets(QMenu& menu, bool move);
  void ForBoxes(const std::function<void(TChartObject& box)>& change, bool fit = false);
  void ForArrows(const std::function<void(TChartConnection& arrow)>& change);
  void RunKey(const QKeyEvent& event);
  bool SelectionKey(const QKeyEvent& event);
  void Delete();
  void AdjustToGrid();
  void Restack(bool toFront);
  void Duplicate();
  void CopyChartIds();
  void Select(bool boxes, bool arrows, bool inverse);
  void CopyToSheet(TChartSheet& target, bool move);
  void SendObjectsToInstance(const Instance& target, const QString& caption, bool move);
  static void RefuseKnownIds(const std::string& target, const std::string& ids, bool move);
  void EditProperties();
  void FindObject(const std::string& proposed);

  Workbench& workbench_;
  TodoWindow& todo_;
  std::unique_ptr<TChartSheets> sheets_;
  BoxActions actions_;
  std::string pictureErrors_;  // to be shown in one message

  QToolButton* modeButtons_[4] = {};
  QToolButton* gridButton_ = nullptr;
  QTabBar* tabs_;
  TChartPanel* panel_;
  TCuteSplitter* splitter_;
  MarkPane* marks_;
  QLabel* status_;
  QString statusText_;
  QWidget* toolPanel_;
  bool findsInAllSheets_ = false;
  bool shownOnce_ = false;
  bool activeBeforeDialog_ = false;
};

}  // namespace vexlor
