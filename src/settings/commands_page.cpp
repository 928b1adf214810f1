/*
 * Lays a page's contents and a notice over each other and lets a check box below choose which of
 * them shows.
 */
#include "settings/commands_page.h"

#include <QStackedLayout>

namespace vexlor {

void CommandsPage::SetContents(QWidget* contents, QAction* filter, const QString& notice) {
  auto* label = new QLabel(notice);
  label->setAlignment(Qt::AlignCenter);
  label->setWordWrap(true);
  auto* filterButton = new QToolButton;
  filterButton->setObjectName(u"FilterBtn"_s);
  filterButton->setDefaultAction(filter);
  filterButton->setAutoRaise(true);
  builtIn_ = new QCheckBox(u"既定値( 再起動後に既定値へ戻す )"_s);
  builtIn_->setObjectName(u"DefaultCBox"_s);

  auto* layout = new QVBoxLayout(this);
  auto* area = new QStackedLayout;
  layout->addLayout(area, 1);
  area->addWidget(contents);
  area->addWidget(label);
  auto* bottom = new QHBoxLayout;
  bottom->addWidget(builtIn_, 1);
  bottom->addWidget(filterButton);
  layout->addLayout(bottom);
  // The indices follow the addWidget calls above: 0 is the contents, 1 the notice. toggled also
  // comes when code changes the box, so the area and the button stay in step with it.
  connect(builtIn_, &QCheckBox::toggled, this, [=](bool on) {
    area->setCurrentIndex(on ? 1 : 0);
    filterButton->setVisible(!on);
  });
}

// SetContents must have run before, since builtIn_ is null until then.
bool CommandsPage::WantsBuiltIn() const {
  return builtIn_->isChecked();
}

}  // namespace vexlor
