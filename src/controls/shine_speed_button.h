#pragma once

#include <QIcon>
#include <QPointer>
#include <QWidget>
#include <functional>

#include "platform/actions.h"
#include "platform/colours.h"

namespace vexlor {

// The faces and edges of a button in one of its looks.
struct TShineBtnColors {
  TColor Color = clBtnFace;
  TColor Highlight = clBtnHighlight;
  TColor Shadow = clBtnShadow;
  TColor DarkShadow = clWindowFrame;
  TColor GradColor = clBlue;  // what Color runs into when Gradation is set
  bool GradVertical = false;
  bool Gradation = false;

  void Fill(QPainter& painter, const QRect& rect) const;
};

enum T_ShineButtonState { sbsActiveDown, sbsDown, sbsActiveUp, sbsUp, sbsDisableUp };
enum TFrameType { ftFlatFrame, ftNormalFrame, ftEnclosedFrame };
// What happens to the glyph under the mouse, in ShineColor: nothing, mixed in more or less, or an outline.
enum TActiveImageType {
  aiNoLight,
  aiXorLight,
  aiHalfLight,
  aiQuaterLight,
  aiAddLight,
  aiFrameLight,
  aiFrameLight2,
  aiMaskLight
};
enum TDecorationImageType { diDefault, diGrayscale, diAlphaHalfTrans, diAlphaQuaterTrans, diMaskTrans };
// How a button follows its command: not at all, until it has a picture of its own, or always.
enum TActionSync { asAsync, asReflect, asSync };
enum TButtonLayout { blGlyphLeft, blGlyphRight, blGlyphTop, blGlyphBottom };
enum TSSBCustomDrawStage { sbcdBackDraw, sbcdImageDraw, sbcdFrameDraw, sbcdDrawnAll };

// The flat buttons of the program's windows: they light up under the mouse, can stay down, alone or one of a group,
// and can follow a command.
class TShineSpeedButton : public QWidget {
 public:
  explicit TShineSpeedButton(QWidget* parent = nullptr);

  // The look. Call update() after changing it while the button shows.
  bool ShowCaption = true;
  bool ShowAccelChar = true;
  bool AccelCharDown = false;  // the access key also turns the button over
  Qt::Alignment Alignment = Qt::AlignHCenter;
  int AlMargin = -1;  // from 0 on, the caption takes all the width but this
  TButtonLayout Layout = blGlyphLeft;
  int Margin = -1;  // from the edge to the contents; -1 centres them
  int Spacing = 4;
  bool ClickDownHook = false;  // looks pressed while its click is carried out
  TFrameType FrameType = ftNormalFrame;
  bool ActiveFrame = true, UpFrame = true, DownFrame = true;
  bool Transparent = false;
  TActiveImageType ActiveImage = aiFrameLight;
  TDecorationImageType UpImage = diDefault, DownImage = diDefault, DisabledImage = diDefault;
  TColor ShineColor = clYellow;
  TColor DisabledHighlight = clBtnHighlight, DisabledShadow = clBtnShadow;
  TShineBtnColors Colors, PressedColors{.Color = clBtnHighlight}, ActiveColors{.Color = clHighlightText};
  bool ActiveColorsEnabled = false;
  TColor FontColor = clBtnText, ActiveFontColor = clHighlight;
  TColor FontHighlight = clNone, FontShadow = clNone;

  const QString& Caption() const { return caption_; }
  void SetCaption(const QString& caption);
  const QIcon& Glyph() const { return glyph_; }
  // In a picture without transparency, the colour of the lower left corner stands for it.
  void SetGlyph(const QIcon& glyph);
  void SetGlyph(const QPixmap& glyph);

  // Buttons of one parent with the same index, but 0, are a group: one of them is down, or none when AllowAllUp.
  int GroupIndex() const { return group_; }
  void SetGroupIndex(int index) { group_ = index; }
  bool AllowAllUp = false;
  bool Down() const { return down_; }
  void SetDown(bool down);

  TAction* Action() const { return action_; }
  void SetAction(TAction* action);
  TActionSync ActionCheckedSync = asReflect;
  TActionSync ActionImageSync = asReflect;

  T_ShineButtonState State() const;
  void Click();

  std::function<void()> OnClick;  // in place of the command
  std::function<void()> OnDblClick;
  std::function<void()> OnMouseEnter, OnMouseLeave;
  std::function<void()> OnButtonStateChange;
  // Called before each stage and after the last; a stage is left out once defaultDraw is false.
  std::function<void(QPainter& painter, TSSBCustomDrawStage stage, bool& defaultDraw)> OnCustomDraw;

  QSize sizeHint() const override { return {25, caption_.isEmpty() ? 25 : std::max(25, fontMetrics().height() + 4)}; }

 protected:
  bool event(QEvent* event) override;
  void paintEvent(QPaintEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;
  void mouseDoubleClickEvent(QMouseEvent* event) override;
  void enterEvent(QEnterEvent* event) override;
  void leaveEvent(QEvent* event) override;
  void changeEvent(QEvent* event) override;

 private:
  bool IsActive() const { return State() == sbsActiveDown || State() == sbsActiveUp; }
  bool IsDown() const { return State() == sbsActiveDown || State() == sbsDown; }
  const TShineBtnColors& StateColors() const;
  void Follow();
  void Change(bool& flag, bool value);
  QImage StateGlyph() const;
  void DrawImage(QPainter& painter);
  void DrawFrame(QPainter& painter);
  void Place(QRect& glyph, QRect& text) const;

  QString caption_;
  QIcon glyph_;
  QPointer<TAction> action_;
  int group_ = 0;
  int accessKey_ = 0;
  bool down_ = false;
  bool hovered_ = false;
  bool dragging_ = false;  // pressed, with the mouse anywhere
  bool pressed_ = false;   // pressed, with the mouse on it, or while its click runs
};

// For rows of buttons in the window's bars: without edges, the one that is down in the highlight's tint.
void MakeFlat(TShineSpeedButton& button);

}  // namespace vexlor
