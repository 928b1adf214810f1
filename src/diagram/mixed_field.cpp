/*
 * Provides fields for dialogs that edit several items at once. A MixedField puts a button over its
 * field while the values differ, and OwnColourField offers either a colour of its own or the usual
 * one. Callers read IsKept or Colour when they store.
 */
#include "diagram/mixed_field.h"

#include "controls/color_picker_button.h"
#include "documents/data_module.h"
#include "platform/errors.h"
#include "platform/text.h"

namespace vexlor {

// The field is page 0 and the cover page 1, which IsKept relies on. Without a difference there is
// no page 1, so the value is always stored.
MixedField::MixedField(QWidget* field, bool differs, const QString& cover) {
  setSizePolicy(field->sizePolicy());
  setMaximumHeight(field->maximumHeight());
  addWidget(field);
  if (!differs) return;
  auto* button = new QPushButton(cover);
  // Enter in the dialog must not press the cover and thereby give up the separate values.
  button->setAutoDefault(false);
  button->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
  addWidget(button);
  setCurrentIndex(1);
  connect(button, &QPushButton::clicked, this, [this, field] {
    // Uncovered first: the focus then goes to a visible field, and IsKept is already false when
    // OnOpen runs.
    setCurrentIndex(0);
    field->setFocus();
    if (OnOpen) Guard(OnOpen);
  });
}

TColorPickerButton* MakeColourPicker(TVexlorDataModule& dataModule, TColor colour) {
  auto* picker = new TColorPickerButton([&dataModule](TColor& chosen, bool other, QWidget* owner) {
    return dataModule.ExecuteColorDialog(chosen, other, owner);
  });
  picker->SetSelectionColor(colour);
  return picker;
}

void ColourSample(QWidget& sample, TColor back, TColor fore) {
  QPalette colours;
  colours.setColor(QPalette::Button, ToQColor(back));
  colours.setColor(QPalette::ButtonText, ToQColor(fore));
  sample.setPalette(colours);
}

OwnColourField::OwnColourField(TVexlorDataModule& dataModule, TColor colour, TColor usual) {
  auto* row = new QHBoxLayout(this);
  row->setContentsMargins({});
  picker_ = MakeColourPicker(dataModule, colour == clNone ? usual : colour);
  usual_ = new QToolButton;
  usual_->setText(u"既定値"_s);
  usual_->setCheckable(true);
  usual_->setChecked(colour == clNone);
  picker_->setEnabled(colour != clNone);
  row->addWidget(picker_);
  row->addWidget(usual_);
  row->addStretch();
  setFocusProxy(usual_);
  const auto changed = [this] {
    if (OnChange) OnChange();
  };
  // Connected only after the first values are set, so building the field doesn't report a change.
  picker_->OnChange = changed;
  connect(usual_, &QToolButton::toggled, this, [=, this](bool on) {
    picker_->setEnabled(!on);
    // The picker shows the usual colour while it is disabled; when the button is released, that
    // colour is the starting point for an own one.
    if (on) picker_->SetSelectionColor(usual);
    Guard(changed);
  });
}

TColor OwnColourField::Colour() const {
  return usual_->isChecked() ? clNone : picker_->SelectionColor();
}

TColor OwnColourField::Shown() const {
  return picker_->SelectionColor();
}

}  // namespace vexlor
