/*
 * A modal dialog that edits one colour through six numbers, a slider, a two-dimensional field and
 * a palette of 28 cells. picked_ holds the colour; each input changes it and then calls Refresh,
 * which brings the numbers, the edited palette cell and the painted areas into line. slider_ says
 * which part the slider moves, and AxesBeside gives the two parts that the field spans.
 * TColorPickerDialog::Execute hands in the start values and takes the results back on OK.
 */
#include "controls/colour_dialog.h"

#include <QDialog>
#include <QRadioButton>

#include "controls/dialog_buttons.h"
#include "foundation/dialog_look.h"

namespace vexlor {

namespace {

constexpr int FieldSize = 256;
constexpr int PaletteColumns = 7, CellSize = 16;

// A place that is painted and clicked. Moving on with the button held counts as clicking again.
class PaintArea : public QWidget {
 public:
  explicit PaintArea(QSize size) { setFixedSize(size); }

  // Both have to be set before the area is shown or clicked, since calling an empty std::function
  // throws. That is why even the area of the chosen colour gets an OnClick that does nothing.
  std::function<void(QPainter&)> OnPaint;
  std::function<void(QPoint, Qt::MouseButton)> OnClick;

 protected:
  void paintEvent(QPaintEvent*) override {
    QPainter painter(this);
    OnPaint(painter);
  }
  void mousePressEvent(QMouseEvent* event) override { Click(*event, event->button()); }
  void mouseMoveEvent(QMouseEvent* event) override {
    if (event->buttons() & Qt::LeftButton) Click(*event, Qt::LeftButton);
  }

 private:
  void Click(const QMouseEvent& event, Qt::MouseButton button) {
    // While a button is held the mouse may leave the area. Clamping then gives the nearest edge,
    // so the ends of the slider are easy to reach.
    OnClick({std::clamp(event.pos().x(), 0, width() - 1), std::clamp(event.pos().y(), 0, height() - 1)}, button);
  }
};

// What the user types and reads: degrees and percents in place of the parts' own numbers.
int Shown(TColorSwitch part, int value) {
  // Relies on the order of TColorSwitch: hue, saturation and brightness stand before csBlue.
  // Saturation 255 shows as 100, while the levels of red, green and blue show as they are.
  return part == csHue ? value * 360 / 767 : part < csBlue ? value * 100 / 255 : value;
}
// Whole numbers don't survive the way there and back: 180 degrees become 180 * 767 / 360 = 383,
// which Shown would turn into 179.
int Typed(TColorSwitch part, int number) {
  return part == csHue ? number * 767 / 360 : part < csBlue ? number * 255 / 100 : number;
}

// What a part is at so many pixels from the beginning of the field or slider.
int Value(TColorSwitch part, int pixels) {
  // Pixels run from 0 to FieldSize - 1, so the result stays below PartSize.
  return pixels * PartSize(part) / FieldSize;
}

QColor OnTopOf(TColor colour) {
  // 384 is half of 3 * 256. Pure red sums to 255 and gets white on it, yellow with 510 gets black.
  return (colour & 255) + (colour >> 8 & 255) + (colour >> 16 & 255) < 384 ? Qt::white : Qt::black;
}

class ColourDialog : public QDialog {
 public:
  ColourDialog(const TColorPickerDialog& start, QWidget* owner)
      : QDialog(owner), palette_(start.TemporaryPalette), slider_(start.ColorSwitch) {
    setObjectName(u"ColorPickerForm"_s);
    setWindowTitle(u"色の選択"_s);
    // The way through QColor turns system colours into plain ones, so that the search below
    // compares like with like.
    for (TColor& colour : palette_) colour = FromQColor(ToQColor(colour));
    const TColor colour = FromQColor(ToQColor(start.Color));
    const auto known = std::find(palette_.rbegin(), palette_.rend(), colour);
    // The search runs from the back, so the last of several equal cells is taken. If the colour is
    // in none, the last cell is given up for it.
    cell_ = known == palette_.rend() ? palette_.size() - 1 : palette_.rend() - known - 1;
    palette_[cell_] = colour;
    picked_.SetColour(colour);
    // Build has to come first, as Refresh writes to all the numbers and areas.
    Build();
    Refresh(nullptr);
  }

  TColor Colour() const { return picked_.Colour(); }
  const auto& Palette() const { return palette_; }
  TColorSwitch Slider() const { return slider_; }

 private:
  void Build() {
    auto* left = new QVBoxLayout;
    left->addWidget(MakeParts(u"カラーリング"_s, {csHue, csSaturation, csBrightness},
                              {u"色相 [°]"_s, u"彩度 [％]"_s, u"明度 [％]"_s}));
    left->addWidget(
        MakeParts(u"プライマリ"_s, {csRed, csGreen, csBlue}, {u"赤レベル"_s, u"緑レベル"_s, u"青レベル"_s}));
    auto* cells = new QGroupBox(u"ﾃﾝﾎﾟﾗﾘ ﾊﾟﾚｯﾄ"_s);
    // One pixel more, because a drawn frame reaches one pixel beyond its rectangle: 7 columns of
    // 16 need 113, 4 rows need 65.
    cellArea_ = new PaintArea({PaletteColumns * CellSize + 1, int(palette_.size()) / PaletteColumns * CellSize + 1});
    cellArea_->OnPaint = [this](QPainter& painter) { PaintCells(painter); };
    cellArea_->OnClick = [this](QPoint at, Qt::MouseButton button) { ClickCell(at, button); };
    (new QVBoxLayout(cells))->addWidget(cellArea_, 0, Qt::AlignCenter);
    left->addWidget(cells);
    auto* chosen = new QGroupBox(u"選択色"_s);
    chosenArea_ = new PaintArea({PaletteColumns * CellSize + 1, 22});
    chosenArea_->OnPaint = [this](QPainter& painter) { painter.fillRect(chosenArea_->rect(), ToQColor(Colour())); };
    chosenArea_->OnClick = [](QPoint, Qt::MouseButton) {};
    (new QVBoxLayout(chosen))->addWidget(chosenArea_, 0, Qt::AlignCenter);
    left->addWidget(chosen);

    sliderArea_ = new PaintArea({30, FieldSize});
    sliderArea_->OnPaint = [this](QPainter& painter) { PaintSlider(painter); };
    sliderArea_->OnClick = [this](QPoint at, Qt::MouseButton button) {
      if (button != Qt::LeftButton) return;
      // Screen rows count downwards while the value grows upwards: the bottom row, 255, gives 0.
      picked_.Set(slider_, Value(slider_, FieldSize - 1 - at.y()));
      Refresh(nullptr);
    };
    fieldArea_ = new PaintArea({FieldSize, FieldSize});
    fieldArea_->OnPaint = [this](QPainter& painter) { PaintField(painter); };
    fieldArea_->OnClick = [this](QPoint at, Qt::MouseButton) {
      const auto [x, y] = AxesBeside(slider_);
      // Both parts are set in one call; the part of the slider is not among them.
      picked_.Set(x, Value(x, at.x()), y, Value(y, FieldSize - 1 - at.y()));
      Refresh(nullptr);
    };
    auto* areas = new QHBoxLayout;
    areas->addWidget(sliderArea_);
    areas->addWidget(fieldArea_);
    auto* right = new QVBoxLayout;
    right->addLayout(areas);
    right->addStretch();
    right->addWidget(MakeDialogButtons(*this));

    auto* layout = new QHBoxLayout(this);
    layout->addLayout(left);
    layout->addLayout(right);
    layout->setSizeConstraint(QLayout::SetFixedSize);
    SetDialogFont(*this);
    ApplyForceWhiteSpace(*this);
    // Relies on MakeDialogButtons giving a button this name, as findChild returns null when
    // nothing bears it.
    findChild<QPushButton*>(u"OkBtn"_s)->setFocus();
  }

  QWidget* MakeParts(const QString& title, const std::array<TColorSwitch, 3>& parts,
                     const std::array<QString, 3>& captions) {
    auto* group = new QGroupBox(title);
    auto* rows = new QGridLayout(group);
    for (int i = 0; i < 3; ++i) {
      const TColorSwitch part = parts[i];
      auto* choice = new QRadioButton(captions[i]);
      // Checked before the signal is connected; otherwise Refresh would run while numbers and
      // areas are still to be made.
      choice->setChecked(part == slider_);
      // One group across both boxes makes all six exclusive. On their own, radio buttons exclude
      // just those with the same parent.
      choices_.addButton(choice);
      connect(choice, &QRadioButton::toggled, this, [this, part](bool on) {
        // The button that goes off sends the signal too.
        if (!on) return;
        slider_ = part;
        Refresh(nullptr);
      });
      auto* number = numbers_[part] = new QSpinBox;
      // Hue may reach PartSize itself, the other parts end one below it.
      number->setRange(0, Shown(part, PartSize(part) - (part != csHue)));
      number->setAlignment(Qt::AlignRight);
      connect(number, &QSpinBox::valueChanged, this, [this, part, number](int value) {
        if (refreshing_) return;
        picked_.Set(part, Typed(part, value));
        // Passes the box itself, so Refresh leaves it alone. Else a typed 180 would jump to 179.
        Refresh(number);
      });
      rows->addWidget(choice, i, 0);
      rows->addWidget(number, i, 1);
    }
    return group;
  }

  // The number that the user types stays as it is typed.
  void Refresh(const QSpinBox* typed) {
    // setValue sends valueChanged as typing does. Without the flag each number would write its
    // rounded value back into picked_.
    refreshing_ = true;
    // Runs through all six parts, so csHue must be the first and csRed the last of them.
    for (int part = csHue; part <= csRed; ++part)
      if (numbers_[part] != typed) numbers_[part]->setValue(Shown(TColorSwitch(part), picked_[TColorSwitch(part)]));
    refreshing_ = false;
    palette_[cell_] = Colour();
    for (QWidget* area : {cellArea_, chosenArea_, sliderArea_, fieldArea_}) area->update();
  }

  static QRect Cell(size_t index) {
    // Index 9 is column 2 in row 1, at 32, 16.
    return {int(index) % PaletteColumns * CellSize, int(index) / PaletteColumns * CellSize, CellSize, CellSize};
  }

  void PaintCells(QPainter& painter) const {
    const auto draw = [&](size_t index, const QColor& edge) {
      painter.setPen(edge);
      painter.setBrush(ToQColor(palette_[index]));
      painter.drawRect(Cell(index));
    };
    for (size_t i = 0; i < palette_.size(); ++i) draw(i, Qt::black);
    // Neighbouring frames share a line of pixels, so the edited cell is drawn last to keep its
    // white edge whole.
    draw(cell_, Qt::white);
  }

  // The right button copies the chosen colour to where it clicks.
  void ClickCell(QPoint at, Qt::MouseButton button) {
    for (size_t i = 0; i < palette_.size(); ++i) {
      // The edited cell holds the chosen colour already, so a click on it changes nothing.
      if (i == cell_ || !Cell(i).contains(at)) continue;
      if (button == Qt::RightButton) {
        palette_[i] = Colour();
      } else if (button == Qt::LeftButton) {
        // cell_ has to move before Refresh, which writes the chosen colour to the cell it names.
        // The cell left behind keeps its colour.
        cell_ = i;
        picked_.SetColour(palette_[i]);
      }
      return Refresh(nullptr);
    }
  }

  void PaintField(QPainter& painter) const {
    const auto [x, y] = AxesBeside(slider_);
    QImage image(FieldSize, FieldSize, QImage::Format_RGB32);
    // A copy, so painting leaves the chosen colour alone while the part of the slider stays at its
    // value.
    PickedColour colour = picked_;
    for (int row = 0; row < FieldSize; ++row) {
      auto* pixel = reinterpret_cast<QRgb*>(image.scanLine(row));
      for (int column = 0; column < FieldSize; ++column) {
        // The same formula as for a click, so a pixel shows the colour that clicking it picks.
        colour.Set(x, Value(x, column), y, Value(y, FieldSize - 1 - row));
        *pixel++ = qRgb(colour[csRed], colour[csGreen], colour[csBlue]);
      }
    }
    painter.drawImage(0, 0, image);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(OnTopOf(Colour()));
    // Value turned round: from the parts back to pixels, again with the vertical axis upwards.
    const QPointF at(FieldSize * picked_[x] / PartSize(x), FieldSize - 1 - FieldSize * picked_[y] / PartSize(y));
    painter.drawEllipse(at, 4.5, 4.5);
  }

  void PaintSlider(QPainter& painter) const {
    // The 6 pixels at the right are for the arrow; of 30 the strip keeps 24.
    const int width = sliderArea_->width() - 6;
    PickedColour colour = picked_;
    // The strip shows hues at full strength. With the chosen saturation and brightness, a grey or
    // black would make it a single colour.
    if (slider_ == csHue) {
      colour.Set(csSaturation, 255);
      colour.Set(csBrightness, 255);
    }
    for (int row = 0; row < FieldSize; ++row) {
      colour.Set(slider_, Value(slider_, FieldSize - 1 - row));
      painter.fillRect(0, row, width, 1, ToQColor(colour.Colour()));
    }
    const int mark = FieldSize - 1 - picked_[slider_] * FieldSize / PartSize(slider_);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(palette().color(QPalette::ButtonText));
    painter.drawPolygon(QPolygonF{{width + 0.5, mark + 0.5}, {width + 6.0, mark - 4.0}, {width + 6.0, mark + 5.0}});
    // The loop has left the value of the bottom row in the copy. The line across the strip needs
    // the colour at the mark to stand out from it.
    colour.Set(slider_, picked_[slider_]);
    painter.fillRect(0, mark, width, 1, OnTopOf(colour.Colour()));
  }

  std::array<TColor, 28> palette_;
  size_t cell_;  // the one that is edited
  PickedColour picked_;
  TColorSwitch slider_;
  QButtonGroup choices_;
  // Indexed by TColorSwitch; the two calls of MakeParts fill all six.
  std::array<QSpinBox*, 6> numbers_{};
  PaintArea *cellArea_, *chosenArea_, *sliderArea_, *fieldArea_;
  bool refreshing_ = false;
};

}  // namespace

// On cancelling, Color, ColorSwitch and TemporaryPalette stay as they were, even if cells were
// changed in the dialog, because it works on copies.
bool TColorPickerDialog::Execute(QWidget* owner) {
  ColourDialog dialog(*this, owner);
  if (dialog.exec() != QDialog::Accepted) return false;
  Color = dialog.Colour();
  ColorSwitch = dialog.Slider();
  TemporaryPalette = dialog.Palette();
  return true;
}

}  // namespace vexlor
