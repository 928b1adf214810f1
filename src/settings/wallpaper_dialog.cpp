/*
 * Edits a private copy of the wallpaper settings and shows the result while the user works. The
 * constructor copies the given section into changes_ and binds values_ to it, and the controls
 * write through values_, so the caller's section stays as it is and Changes() yields the edits. A
 * new file name goes through loading_ to LoadPreview, which reads the picture; a new tone goes
 * through Change and drawing_ to UpdatePreview, which only recolours the picture already read.
 * Curves draws from the same values_.
 */
#include "settings/wallpaper_dialog.h"

#include "controls/dialog_buttons.h"
#include "controls/file_dialog.h"
#include "controls/ratio_controls.h"
#include "foundation/dialog_look.h"
#include "platform/errors.h"
#include "platform/text.h"

namespace vexlor {

namespace {

constexpr QSize previewSize(320, 240);

}  // namespace

// What becomes of each channel, from dark to bright.
class TBackgroundImageDlg::Curves : public QWidget {
 public:
  // Keeps a reference, not a copy, so a repaint is enough to show changed values.
  explicit Curves(const WallpaperOptions& options) : options_(options) {
    setObjectName(u"ColorPaintBox"_s);
    setFixedSize(side, side);
  }

 protected:
  void paintEvent(QPaintEvent*) override {
    QPainter painter(this);
    painter.fillRect(rect(), Qt::black);
    painter.setPen(QColor(72, 72, 72));
    // Nine lines each way, 32 apart, from 11 to 267.
    for (int at = margin; at <= margin + 256; at += 32) {
      painter.drawLine(at, margin, at, margin + 256);
      painter.drawLine(margin, at, margin + 256, at);
    }
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setClipRect(QRect(margin, margin, 257, 257));
    // Equal curves shine through one another.
    painter.setCompositionMode(QPainter::CompositionMode_Lighten);
    const QColor colours[] = {QColor(255, 64, 64), QColor(64, 255, 64), QColor(64, 96, 255)};
    for (int channel = 0; channel < 3; ++channel) {
      QPolygon line;
      // 256 is one step beyond the largest channel value; Tone cuts its result off at 255, so the
      // curve can reach the right edge of the grid. Where Tone leaves 128 as it is, the point is x
      // = 11 + 128 = 139, y = 11 + 255 - 128 = 138.
      for (int value = 0; value <= 256; value += 2)
        line << QPoint(margin + value, margin + 255 - Tone(options_, channel, value));
      painter.setPen(QPen(colours[channel], 2));
      painter.drawPolyline(line);
    }
  }

 private:
  static constexpr int side = 278, margin = 11;
  const WallpaperOptions& options_;
};

TBackgroundImageDlg::TBackgroundImageDlg(QWidget* owner, const TORVConfigElement& colours)
    : QDialog(owner), values_([&]() -> TORVConfigElement& {
        // changes_ is declared before values_ and therefore exists already when this runs.
        changes_.Top()->Assign(colours, true);
        return *changes_.Top();
      }()) {
  // values_ has read the present choice by now. Emptying the section afterwards leaves in it only
  // what is set from here on.
  changes_.Top()->ClearValues();
  setObjectName(u"BackgroundImageDlg"_s);
  setWindowTitle(u"壁紙の設定"_s);

  file_ = new QLineEdit(ToUnicode(values_.BackgroundImage.Get()));
  file_->setObjectName(u"FileEd"_s);
  // Connected after the field has got its text, so filling it doesn't count as a change. Each
  // keystroke starts loading_ anew, and the file is read only once typing pauses.
  connect(file_, &QLineEdit::textChanged, this, [this](const QString& text) {
    values_.BackgroundImage = FromUnicode(text);
    loading_.start();
  });
  auto* fileLabel = new QLabel(u"ファイル(&F):"_s);
  fileLabel->setBuddy(file_);
  auto* fileRow = new QHBoxLayout;
  fileRow->addWidget(fileLabel);
  fileRow->addWidget(file_, 1);
  fileRow->addWidget(MakeButton(u"参照(&B)"_s, "BrowseBtn", [this] { Browse(); }));
  fileRow->addWidget(MakeButton(u"クリア"_s, "ImageClearBtn", [this] { file_->clear(); }));

  preview_ = new QLabel;
  preview_->setObjectName(u"PreviewPanel"_s);
  preview_->setFrameShape(QFrame::StyledPanel);
  preview_->setAlignment(Qt::AlignCenter);
  // Two pixels on each side are for the frame.
  preview_->setFixedSize(previewSize + QSize(4, 4));
  size_ = new QLabel;
  size_->setObjectName(u"SizeLb"_s);
  curves_ = new Curves(values_);

  QCheckBox* mono = Switch(values_.BackgroundGrayscaleEnabled, u"白黒"_s, "MonoCBox");
  auto* modes = new QWidget;
  auto* modeRow = new QHBoxLayout(modes);
  modeRow->setContentsMargins({});
  // The position of the caption is the stored number: 0 for MIN, 1 for AVG, 2 for MAX.
  for (int mode = 0; const char* caption : {"MIN", "AVG", "MAX"}) {
    auto* choice = new QRadioButton(QString::fromLatin1(caption));
    choice->setChecked(mode == values_.BackgroundGrayscaleMode);
    connect(choice, &QRadioButton::clicked, this, [this, mode] { Change(values_.BackgroundGrayscaleMode, mode); });
    modeRow->addWidget(choice);
    ++mode;
  }
  modes->setVisible(mono->isChecked());
  connect(mono, &QCheckBox::toggled, modes, &QWidget::setVisible);
  auto* monoRow = new QHBoxLayout;
  monoRow->addWidget(mono);
  monoRow->addWidget(modes);
  monoRow->addStretch();
  monoRow->addWidget(size_);

  places_ = {Switch(values_.BackgroundHold, u"スクロールしない"_s, "HoldCBox"),
             Switch(values_.BackgroundCentering, u"中央固定"_s, "CenteringCBox"),
             Switch(values_.BackgroundScaling, u"拡大"_s, "ScalingCBox"),
             Switch(values_.BackgroundFixed, u"等倍"_s, "FixedCBox"),
             Switch(values_.BackgroundNoBorder, u"縁無し"_s, "NoBorderCBox")};
  auto* placeRow = new QHBoxLayout;
  // Not in places_, so it stays visible whatever the other boxes say.
  placeRow->addWidget(Switch(values_.BackgroundHalfTone, u"バイリニア"_s, "HalfToneCBox"));
  for (QCheckBox* box : places_) {
    placeRow->addWidget(box);
    connect(box, &QCheckBox::toggled, this, [this] { ShowPlaces(); });
  }
  placeRow->addStretch();

  auto* layout = new QGridLayout(this);
  layout->addLayout(fileRow, 0, 0, 1, 2);
  layout->addWidget(preview_, 1, 0);
  layout->addWidget(curves_, 1, 1, 2, 1, Qt::AlignTop);
  layout->addLayout(monoRow, 2, 0);
  QCheckBox* brightness = Switch(values_.BackgroundBrightnessEnabled, u"明るさ調整"_s, "BrightnessCBox");
  layout->addWidget(brightness, 3, 0);
  // The limits here and for gamma below are those to which WallpaperOptions clamps, so a bar can't
  // stand where its setting can't follow.
  layout->addWidget(
      Bars<int>(brightness,
                {&values_.BackgroundBrightnessR, &values_.BackgroundBrightnessG, &values_.BackgroundBrightnessB}, -255,
                255, 0),
      4, 0);
  QCheckBox* gamma = Switch(values_.BackgroundGammaEnabled, u"ガンマ補正"_s, "GammaCBox");
  layout->addWidget(gamma, 3, 1);
  layout->addWidget(
      Bars<double>(gamma, {&values_.BackgroundGammaR, &values_.BackgroundGammaG, &values_.BackgroundGammaB}, 0.25, 4,
                   1),
      4, 1);
  layout->addLayout(placeRow, 5, 0, 1, 2);
  layout->addWidget(MakeDialogButtons(*this), 6, 0, 1, 2);
  // The dialog takes its size from the layout, and so grows and shrinks as ShowPlaces shows and
  // hides boxes.
  layout->setSizeConstraint(QLayout::SetFixedSize);

  for (auto [timer, run] : {std::pair(&loading_, &TBackgroundImageDlg::LoadPreview),
                            std::pair(&drawing_, &TBackgroundImageDlg::UpdatePreview)}) {
    // drawing_ keeps the default interval of 0 and fires as soon as the event loop is free again.
    timer->setSingleShot(true);
    connect(timer, &QTimer::timeout, this, [this, run = run] { Guard([&] { (this->*run)(); }); });
  }
  loading_.setInterval(100);  // until the user has typed the whole name
  ShowPlaces();
  SetDialogFont(*this);
  ApplyForceWhiteSpace(*this);
  LoadPreview();
  // Needs the buttons made above: findChild gives null when there is none of that name.
  findChild<QPushButton*>(u"OkBtn"_s)->setFocus();
}

template <class T>
void TBackgroundImageDlg::Change(Setting<T>& setting, T value) {
  setting = value;
  curves_->update();
  drawing_.start();  // draws once for all changes of the pending events
}

// The box is set before it is connected, so showing the stored value doesn't record a change. The
// handler keeps a reference to the setting, which must live as long as the box; those passed here
// are members of values_.
QCheckBox* TBackgroundImageDlg::Switch(Setting<bool>& setting, const QString& caption, const char* name) {
  auto* box = new QCheckBox(caption);
  box->setObjectName(QString::fromLatin1(name));
  box->setChecked(setting);
  connect(box, &QCheckBox::toggled, this, [this, &setting](bool on) { Change(setting, on); });
  return box;
}

// Builds three sliders for red, green and blue, usable only while `on` is checked. Switching it
// off greys them out but leaves the channel values as they are.
template <class T>
QWidget* TBackgroundImageDlg::Bars(QCheckBox* on, std::array<Setting<T>*, 3> channels, float least, float most,
                                   T usual) {
  auto* panel = new QWidget;
  panel->setEnabled(on->isChecked());
  connect(on, &QCheckBox::toggled, panel, &QWidget::setEnabled);
  auto* together = new QPushButton(u"連動"_s);
  together->setCheckable(true);
  together->setAutoDefault(false);
  auto* reset = new QPushButton(u"リセット"_s);
  reset->setAutoDefault(false);
  auto* layout = new QGridLayout(panel);
  std::array<TRatioTrackBar*, 3> bars;
  for (int i = 0; i < 3; ++i) {
    bars[i] = new TRatioTrackBar;
    bars[i]->SetRange(least, most);
    bars[i]->SetPosition(static_cast<float>(*channels[i]));
    layout->addWidget(new QLabel(QString(u"RGB"[i])), i, 0);
    layout->addWidget(bars[i], i, 1);
  }
  // A second loop, since each handler copies the array of bars, which must be complete by then. It
  // also keeps the first positions set above from being written back as changes.
  for (int i = 0; i < 3; ++i)
    bars[i]->OnChange = [=, this] {
      Change(*channels[i], static_cast<T>(bars[i]->Position()));
      if (!together->isChecked()) return;
      // Each bar that moves runs its own handler and so stores its own channel. With red dragged
      // to 40 and the others at 0, green moves and stores 40, then its handler moves blue; after
      // that no bar moves any more and the calls end.
      for (TRatioTrackBar* other : bars) other->SetPosition(bars[i]->Position());  // calls OnChange only if it moves
    };
  // Goes through the bars, so that their handlers store the values; a bar already at the usual
  // value reports nothing.
  connect(reset, &QPushButton::clicked, this, [=] {
    for (TRatioTrackBar* bar : bars) bar->SetPosition(static_cast<float>(usual));
  });
  layout->addWidget(together, 0, 2);
  layout->addWidget(reset, 1, 2);
  layout->setColumnStretch(1, 1);
  return panel;
}

// Each makes sense only with the one before it.
void TBackgroundImageDlg::ShowPlaces() {
  // A hidden box keeps its check mark and its setting. With the first box on and the second off,
  // both show and the other three are hidden, even if they are checked.
  bool shown = true;
  for (QCheckBox* box : places_) {
    box->setVisible(shown);
    shown = shown && box->isChecked();
  }
}

void TBackgroundImageDlg::Browse() {
  const std::string chosen = OpenFileDialogBox(
      FromUnicode(u"壁紙の選択"),
      FromUnicode(u"すべての形式 (*.bmp;*.gif;*.jpg;*.jpeg;*.png)|*.jpg;*.jpeg;*.gif;*.bmp;*.png|"
                  u"ビットマップ (*.bmp)|*.bmp|CompuServeGIF (*.gif)|*.gif|JPEG (*.jpg;*.jpeg)|*.jpg;*.jpeg|"
                  u"PNG (*.png)|*.png"),
      FromUnicode(file_->text()), this);
  if (chosen.empty()) return;
  // Changing the text stores the name and starts loading_. LoadPreview is called all the same, as
  // choosing the same name again changes no text but the file may have.
  file_->setText(ToUnicode(chosen));
  file_->selectAll();
  LoadPreview();
}

// Stops the timer first, so that a direct call isn't followed by a second reading of the same
// file. The label gives the size of the file's picture, not of the preview: one of 1920x1080 is
// kept as 320x180 but labelled 1920x1080.
void TBackgroundImageDlg::LoadPreview() {
  loading_.stop();
  QSize size;
  picture_ = LoadWallpaper(FindWallpaper(values_.BackgroundImage), previewSize, &size);
  size_->setText(picture_.isNull() ? QString() : u"%1x%2"_s.arg(size.width()).arg(size.height()));
  UpdatePreview();
}

void TBackgroundImageDlg::UpdatePreview() {
  if (picture_.isNull()) return preview_->setText(u"(未指定)"_s);
  // Tones are applied to a copy, so picture_ keeps those of the file and repeated changes don't
  // add up.
  QImage shown = picture_;
  AdjustTones(shown, values_);
  preview_->setPixmap(QPixmap::fromImage(std::move(shown)));
}

}  // namespace vexlor
