#include "documents/floating_area.h"

#include "editor/editor.h"

namespace vexlor {

TSelectFloatingArea::TSelectFloatingArea(QWidget* parent) : QWidget(parent, Qt::Tool), editor_(new TEditor(this)) {
  setWindowTitle(u"選択フローティング領域"_s);
  resize(387, 264);
  editor_->SetUndoListMax(64);
  auto* layout = new QVBoxLayout(this);
  layout->setContentsMargins(0, 0, 0, 0);
  layout->addWidget(editor_);
}

}  // namespace vexlor
