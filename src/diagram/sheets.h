#pragma once

#include <memory>
#include <optional>

#include "diagram/connections.h"
#include "foundation/settings_section.h"

namespace vexlor {

class TChartSheets;

// How all diagrams look, and what new boxes are like.
struct DiagramOptions : SettingsSection {
  explicit DiagramOptions(TORVConfigFile& environment) : SettingsSection(environment, "Diagram") {}

  Setting<bool> ShowInTaskBar{this, "ShowInTaskBar", false};
  Setting<int> TabStyle{this, "TabStyle", 0, Clamp<0, 2>};  // tabs, buttons, flat buttons
  Setting<int> ScrollSize{this, "ScrollSize", 8, Clamp<1, 100>};

  Setting<int> BackColor{this, "BackColor", clWindow};
  Setting<int> SelectionColor{this, "SelectionColor", clHighlight};
  Setting<int> GridSize{this, "GridSize", 8, Clamp<1, 100>};
  Setting<int> GridColor{this, "GridColor", clWindowText};
  Setting<int> DefaultObjectColor{this, "DefaultObjectColor", clBtnFace};
  Setting<int> DefaultObjectWidth{this, "DefaultObjectWidth", 81, Clamp<1, mostPlace>};
  Setting<int> DefaultObjectHeight{this, "DefaultObjectHeight", 25, Clamp<1, mostPlace>};
  Setting<int> DefaultObjectMargin{this, "DefaultObjectMargin", 1, Clamp<-1, 1000>};
  Setting<int> DefaultObjectSpacing{this, "DefaultObjectSpacing", -1, Clamp<-1, 1000>};
  Setting<int> DefaultConnectionColor{this, "DefaultConnectionColor", clWindowText};

  Setting<std::string> DefaultObjectFontName{this, "DefaultObjectFont.Name"};
  Setting<int> DefaultObjectFontColor{this, "DefaultObjectFont.Color", clBtnText};
  Setting<int> DefaultObjectFontCharset{this, "DefaultObjectFont.Charset", 128};
  Setting<int> DefaultObjectFontStyle{this, "DefaultObjectFont.Style", 0, Clamp<0, 15>};
  Setting<int> DefaultObjectFontSize{this, "DefaultObjectFont.Size", 9, Clamp<1, 200>};
  TFont DefaultObjectFont() const;
};

// A page of the diagram, with its boxes and arrows.
class TChartSheet : public KnownByNumber {
 public:
  TChartSheet(TChartSheets& owner, TORVConfigElement& element);
  TChartSheet(const TChartSheet&) = delete;
  TChartSheet& operator=(const TChartSheet&) = delete;

  TChartSheets& Owner() const { return owner_; }
  TORVConfigElement& Element() const { return element_; }
  TChartObjects& Objects() const { return *objects_; }
  TChartConnections& Connections() const { return *connections_; }

  const std::string& GetCaption() const { return element_.Caption(); }
  // Raises when another sheet has it.
  void SetCaption(const std::string& caption);

  // With this on, the sheet is as large as its contents need, and some room more.
  bool GetScreenAutoSize() const { return element_.ReadBool("ScreenAutoSize", true); }
  void SetScreenAutoSize(bool on);
  int GetScreenAutoSpace() const { return std::clamp(element_.ReadInteger("ScreenAutoSpace", 100), 0, mostPlace); }
  void SetScreenAutoSpace(int space) { Store(element_, "ScreenAutoSpace", std::clamp(space, 0, mostPlace), 100); }
  int GetScreenWidth() const { return std::clamp(element_.ReadInteger("ScreenWidth", 640), 1, mostPlace); }
  void SetScreenWidth(int width) { Store(element_, "ScreenWidth", std::clamp(width, 1, mostPlace), 640); }
  int GetScreenHeight() const { return std::clamp(element_.ReadInteger("ScreenHeight", 480), 1, mostPlace); }
  void SetScreenHeight(int height) { Store(element_, "ScreenHeight", std::clamp(height, 1, mostPlace), 480); }
  // True when the size has changed.
  bool ScreenAutoResize();

  // What is at the top left of the view.
  QPoint Top;
  void LoadViewState(const TORVConfigElement& desktop);
  void SaveViewState(TORVConfigElement& desktop) const;

  void ClearSelected() const;
  void TranslateSelected(QPoint offset) const;
  // Around what is selected, with the boxes that selected arrows join; nothing when there is none.
  QRect SelectionBounds() const;

  // After changes of arrows, of the selection and of what is to be shown.
  void UpdateVisibility();
  // Where something looks different since the last call.
  std::vector<QRect> TakeDamage();

  // Puts copies of boxes and arrows of any sheet of this diagram here, and selects them. Their lists begin with the
  // topmost. All of them come or, with an error, none. Copies with other IDs do what the originals do; with the same
  // IDs they may take their place.
  enum class Copy { Move, SameIds, Imitate };
  void CopyObjects(const std::vector<TChartObject*>& boxes, const std::vector<TChartConnection*>& arrows, Copy copy);
  bool HasChartId(std::string_view id) const { return objects_->Find(id) || connections_->Find(id); }

 private:
  TChartSheets& owner_;
  TORVConfigElement& element_;
  std::unique_ptr<TChartObjects> objects_;
  std::unique_ptr<TChartConnections> connections_;
};

// The diagram of a project: its sheets in the order of their tabs.
class TChartSheets {
 public:
  // The element is the project's "Sheets".
  TChartSheets(
      TORVConfigElement& element, TORVConfigFile& environment,
      std::function<void(const std::string& message)> onError = {},
      std::function<std::string()> projectFolder = [] { return std::string(); });
  ~TChartSheets();
  TChartSheets(const TChartSheets&) = delete;
  TChartSheets& operator=(const TChartSheets&) = delete;

  TORVConfigElement& Element() const { return element_; }
  TChartUnitedGlyphs Glyphs;
  const DiagramOptions& Options() const { return *options_; }
  DiagramOptions& Options() { return *options_; }
  // The environment has other settings now.
  void ReloadOptions();

  int Count() const { return element_.GetChildCount(); }
  TChartSheet* Get(int index) const;  // null for a wrong index
  int IndexOf(const TChartSheet* sheet) const;
  // Raises when a sheet has that caption. The first one becomes the active one.
  TChartSheet* Create(const std::string& caption);
  void Remove(TChartSheet* sheet);
  void Move(int from, int to) { element_.MoveChild(from, to); }

  // Null while there is none.
  TChartSheet* GetActive() const { return active_; }
  void SetActive(TChartSheet* sheet) { active_ = sheet; }
  int GetActiveIndex() const { return IndexOf(active_); }
  void SetActiveIndex(int index) { active_ = Get(std::min(index, Count() - 1)); }

  bool GridVisible = false;

  void LoadViewState(const TORVConfigElement& desktop);
  void SaveViewState(TORVConfigElement& desktop) const;

 private:
  TORVConfigElement& element_;
  TORVConfigFile& environment_;
  std::optional<DiagramOptions> options_;
  TChartSheet* active_ = nullptr;
};

}  // namespace vexlor
