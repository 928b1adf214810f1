#pragma once

#include <QSplitter>

namespace vexlor {

enum TCuteBandType { cbtNormal, cbtNetscape, cbtJust, cbtOrangeLED, cbtGreenLED, cbtBlueLED };

// A splitter between a panel and the rest whose bar carries a band: a click on it folds the panel away, another one
// brings it back in its former size.
class TCuteSplitter : public QSplitter {
 public:
  // `panel` is the place, 0 or 1, of the widget that folds.
  TCuteSplitter(Qt::Orientation orientation, int panel, QWidget* parent = nullptr);

  void SetBandType(TCuteBandType type);
  void SetBandVisible(bool visible);
  void SetBandWidth(int width);  // along the bar

  bool Collapsed() const;
  void SetCollapsed(bool collapsed);
  // Width or height of the panel; of a collapsed one, that which it gets back.
  int PanelSize() const;
  void SetPanelSize(int size);

  int PanelPlace() const { return panel_; }
  void SetPanelPlace(int place);
  // Takes the panel out for a while. It comes back as it was; what is asked or set meanwhile is how it will be then.
  QWidget* TakePanel();
  void PutPanel(QWidget* panel);

 protected:
  QSplitterHandle* createHandle() override;

 private:
  class Bar;
  void Resize(int size);
  bool IsPanelTaken() const { return count() < 2; }

  int panel_;
  int restoreSize_ = 160;
  bool takenCollapsed_ = false;
  TCuteBandType bandType_ = cbtNormal;
  bool bandVisible_ = true;
  int bandWidth_ = 118;
};

}  // namespace vexlor
