#pragma once

#include <QString>

class QWidget;

namespace vexlor {

class TMenuItem;
class TORVConfigElement;

// The places in the main window where subsystems put their widgets, and the ways to them. The window owns what it is
// given.
class Panels {
 public:
  virtual ~Panels() = default;

  // The main window, as the parent of dialogs.
  virtual QWidget& Window() = 0;

  // A page of the side panel. Its command shows the panel with this page and goes there.
  virtual void AddSidePage(QWidget& page, const QString& caption, const char* command) = 0;
  // What fills the panel at the bottom: the lists with their buttons.
  virtual void SetListPanel(QWidget& lists) = 0;
  // A button for one of the lists, at the foot of the window.
  virtual void AddListButton(QWidget& button) = 0;
  // Unfolds that panel, or has it come out of the edge in the full-screen display.
  virtual void ShowListPanel() = 0;
  // True while the panel lies behind the edge of the full-screen display.
  virtual bool IsListPanelPulled() const = 0;
  // A bar below the documents, as wide as they are. It shows when it is made visible.
  virtual void AddBar(QWidget& bar) = 0;
  // A button behind the tabs.
  virtual void AddTabButton(QWidget& button) = 0;
  // The menu of the project's macros, at the project's name; its button is there while the menu has entries.
  virtual void ShowProjectMenu(TMenuItem& menu) = 0;

  // Where the window and its panels stand, as a project's desktop keeps it.
  virtual void SaveLayout(TORVConfigElement& layout) const = 0;
  virtual void RestoreLayout(const TORVConfigElement& layout) = 0;

  virtual void SetFocusToMainWindow(bool bringToFront) = 0;
  virtual void SetFocusToSideWindow() = 0;
  virtual void SetFocusToBottomWindow() = 0;
  // In the full-screen display, where they cover the text.
  virtual void HideAllPullPanels() = 0;
};

}  // namespace vexlor
