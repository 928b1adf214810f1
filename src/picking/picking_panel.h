#pragma once

#include <QObject>
#include <QPointer>
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "documents/host.h"
#include "picking/filter_bar.h"
#include "workbench/workbench.h"

class QStackedWidget;

namespace vexlor {

class TFindPickingFilterBase;
class TShineSpeedButton;

// One of the lists that take turns at the bottom of the main window.
struct PickingPage {
  const char* command;  // shows it: "WindowMessage1"
  const char* button;   // its name at the foot of the window: "MSGBtn"
  PickingList kind;
  const char* pick;           // filters it by the word at the caret: "CursorWordMessagePicking1"
  QString caption;            // of the button
  QWidget* widget = nullptr;  // the panel takes it
  // The list that the filter bar works on; null while there is none.
  std::function<TFindPickingFilterBase*()> list = {};
  // Before the page comes up, and after it has, unless it was up already.
  std::function<void()> onShow = {};
  // The button was clicked twice.
  std::function<void()> onDoubleClick = {};
};

// The panel with the picking lists: their pages, and the bar that filters the list shown.
class PickingPanel : public QObject, public PickingLists {
 public:
  explicit PickingPanel(Workbench& workbench);
  ~PickingPanel() override;

  // In the order of the pages.
  void AddPage(PickingPage page);
  // Before the list's owner goes.
  void RemovePage(const char* command);
  // A page that the user has no use for has no button, and the first one takes its place.
  void SetPageUsed(const char* command, bool used);
  // Shows the page, and the panel with it, and goes there.
  void ShowPage(const char* command);
  // The same, and the keyboard stays where it is.
  void BringUp(const char* command) { BringUp(*FindPage(command)); }
  bool IsShown(const char* command) const;
  // False when there is none in that direction.
  bool CyclePage(bool backward);
  // The page that the settings want to see first.
  void ShowInitialPage();

  // The list of the page shown; null when it has none.
  TFindPickingFilterBase* ActiveList() const;
  // After the page has got another list.
  void SyncFilterBar() { filterBar_->Sync(); }
  // After an entry of the list has been opened: its filter text was of use.
  void KeepFilterText(TFindPickingFilterBase& list);
  void ShowFilterBar();

  // Whoever is in front, such as the diagram, may have a filter of its own: true when it has taken the command.
  std::vector<std::function<bool()>> OnFindPicking;
  // The diagram has the list of its marks in a window of its own.
  std::function<bool(const std::string& word)> OnPickInDiagram;

  // What documents ask of the lists. The recognizer of TODO comments and headings sets the two functions.
  std::function<bool()> OnIsRecognitionStopped;
  std::function<void(TMDIChildWrapper& document)> OnKeepHeadingsOf;
  bool IsRecognitionStopped() const override { return OnIsRecognitionStopped && OnIsRecognitionStopped(); }
  void KeepHeadingsOf(TMDIChildWrapper& document) override {
    if (OnKeepHeadingsOf) OnKeepHeadingsOf(document);
  }
  bool Pick(PickingList list, const std::string& word) override;

 private:
  struct Page : PickingPage {
    TShineSpeedButton* tab = nullptr;
    bool used = true;
  };
  void ApplySettings();
  void ArrangeButtons();
  void BringUp(const Page& page);
  Page* ShownPage() const;
  Page* FindPage(const char* command) const;

  Workbench& workbench_;
  QPointer<QWidget> panel_;  // the main window owns it
  QStackedWidget* pages_;
  std::vector<std::unique_ptr<Page>> all_;
  std::map<const QWidget*, QFont> fonts_;  // of the lists, as they were
  TShineSpeedButton* filterButton_;
  FilterBar* filterBar_;
};

}  // namespace vexlor
