/*
 * Shows the pages of the environment settings one at a time beside a list of buttons. AddPage only
 * notes how a page is made; ShowPage makes and loads it when it is first shown. Store passes the
 * settings to the pages that exist, in one change. The OK button closes the dialog only if that
 * worked, while the apply button loads these pages again and goes on.
 */
#include "settings/options_dialog.h"

#include <QScrollArea>
#include <QStackedWidget>

#include "controls/dialog_buttons.h"
#include "controls/shine_speed_button.h"
#include "foundation/dialog_look.h"
#include "platform/errors.h"
#include "workbench/document_tabs.h"
#include "workbench/panels.h"
#include "workbench/settings.h"
#include "workbench/workbench.h"

namespace vexlor {

namespace {

// A box frame draws its line in the WindowText colour, so changing that colour shows whether the
// list has the focus.
void ShowFocus(QWidget& frame, bool focused) {
  QPalette palette = frame.palette();
  palette.setColor(QPalette::WindowText, palette.color(focused ? QPalette::Highlight : QPalette::Mid));
  frame.setPalette(palette);
}

}  // namespace

QFormLayout* OptionsPage::MakeRows(QWidget* in) {
  auto* rows = new QFormLayout(in);
  rows->setFieldGrowthPolicy(QFormLayout::ExpandingFieldsGrow);
  return rows;
}

TOptionDlg::TOptionDlg(Workbench& workbench) : QDialog(&workbench.panels.Window()), workbench_(workbench) {
  setObjectName(u"OptionDlg"_s);
  auto* menuBox = new QFrame;
  menuBox->setFrameShape(QFrame::Box);
  // Without this the background colour that ColorPageButtons puts into the palette wouldn't be
  // painted.
  menuBox->setAutoFillBackground(true);
  menuBox_ = menuBox;
  ShowFocus(*menuBox_, false);
  menuBox_->setObjectName(u"MenuBox"_s);
  menuBox_->setFocusPolicy(Qt::StrongFocus);
  // The list is a plain frame without key handling of its own, so eventFilter takes its keys and
  // focus changes.
  menuBox_->installEventFilter(this);
  auto* list = new QVBoxLayout(menuBox_);
  list->setContentsMargins(2, 2, 2, 2);
  list->setSpacing(0);
  clientPanel_ = new QStackedWidget;
  clientPanel_->setObjectName(u"ClientPanel"_s);

  // The order of these calls gives the pages their indexes, by which ShowPage and Walk find them.
  AddPage(u"デスクトップ"_s, MakeDesktopPage);
  AddPage(u"自動保存"_s, MakeAutoSavePage);
  AddPage(u"ファイル判別"_s, MakeFileKindsPage);
  AddPage(u"エディタ 外観"_s, MakeColoursPage);
  AddPage(u"エディタ 設定"_s, MakeEditorSettingsPage);
  AddPage(u"エディタ ポップアップ"_s, MakeEditorPopupPage);
  AddPage(u"メインメニュー"_s, MakeMainMenuPage);
  AddPage(u"ツールバー"_s, MakeToolBarPage);
  AddPage(u"ホットキー"_s, MakeHotKeyPage);
  AddPage(u"関連付"_s, MakeAssociationPage);
  list->addStretch();

  QDialogButtonBox* buttons = MakeDialogButtons(*this);
  QPushButton* adopt = buttons->addButton(u"適用"_s, QDialogButtonBox::ApplyRole);
  adopt->setObjectName(u"AdoptBtn"_s);
  adopt->setToolTip(u"適用(Alt+Enter)"_s);
  adopt->setShortcut(Qt::ALT | Qt::Key_Return);
  // Otherwise plain Enter would press this button while it has the focus, instead of the dialog's
  // default one.
  adopt->setAutoDefault(false);
  connect(adopt, &QPushButton::clicked, this, [this] { Adopt(); });

  auto* layout = new QGridLayout(this);
  layout->addWidget(menuBox_, 0, 0);
  layout->addWidget(clientPanel_, 0, 1);
  layout->setColumnStretch(1, 1);
  layout->addWidget(buttons, 1, 0, 1, 2);
  SetDialogFont(*this);
  ColorPageButtons();
  ApplyForceColorTabControls(*this);
  // The sizes depend on the font, so it has to be set before. With 12 pixels and a screen 1920
  // wide, a quarter of the screen is 480, which is limited to the range from 132 to 180 and gives
  // 180. The dialog asks for 768 by 600, or less on a small screen.
  const int em = QFontInfo(font()).pixelSize();
  menuBox_->setMinimumWidth(std::clamp(screen()->availableSize().width() / 4, 11 * em, 15 * em));
  resize(QSize(64 * em, 50 * em).boundedTo(screen()->availableSize() - QSize(32, 48)));
  ShowPage(0);
  findChild<QPushButton*>(u"OkBtn"_s)->setFocus();
  KeepWheelFromFields(*clientPanel_);
}

void TOptionDlg::AddPage(const QString& caption, MakeOptionsPage& make) {
  auto* button = new TShineSpeedButton;
  button->SetCaption(caption);
  button->SetGroupIndex(1);
  button->UpFrame = button->DownFrame = button->ActiveFrame = false;
  const int index = static_cast<int>(pages_.size());
  // Keeps the index and not the page, because the vector may move its elements as it grows.
  button->OnClick = [this, index] { ShowPage(index); };
  menuBox_->layout()->addWidget(button);
  pages_.push_back({button, &make});
}

// The buttons of the pages have the colours of the documents' tabs.
void TOptionDlg::ColorPageButtons() {
  const auto colour = [this](TabColour which) { return workbench_.tabs.Colour(which); };
  QPalette palette = menuBox_->palette();
  palette.setColor(QPalette::Window, ToQColor(colour(TabBack)));
  menuBox_->setPalette(palette);
  for (const Page& page : pages_) {
    TShineSpeedButton& button = *page.button;
    button.FontColor = colour(TabFront);
    button.ActiveFontColor = colour(ActiveTabFront);
    button.Colors.Color = colour(TabGradation);
    button.Colors.GradColor = colour(TabBack);
    button.PressedColors.Color = colour(ActiveTabGradation);
    button.PressedColors.GradColor = colour(ActiveTabBack);
    button.Colors.Gradation = button.PressedColors.Gradation = true;
    button.update();
  }
}

void TOptionDlg::ShowPage(int index) {
  // The current index is set first, since UpdateCaption reads it and the page can call that while
  // it loads.
  Page& shown = pages_[current_ = index];
  shown.button->SetDown(true);
  if (!shown.page) {
    // Taller than the screen it scrolls.
    auto* area = new QScrollArea;
    area->setFrameShape(QFrame::NoFrame);
    area->setWidgetResizable(true);
    area->setFocusPolicy(Qt::NoFocus);
    // The scroll area takes ownership of the page below, and the stack that of the area, so the
    // pointers kept here own nothing.
    shown.page = shown.make(workbench_).release();
    shown.page->OnSubItemChanged = [this] { UpdateCaption(); };
    area->setWidget(shown.page);
    shown.frame = area;
    clientPanel_->addWidget(area);
    // A click on a tab takes the keys away from the list of pages, which would go on to the next page.
    for (QTabBar* tabs : shown.page->findChildren<QTabBar*>()) tabs->setFocusPolicy(Qt::StrongFocus);
    SetDialogFont(*shown.page);
    ApplyForceWhiteSpace(*shown.page);
    ApplyForceColorTabControls(*shown.page);
    // Happens only when the page is made. Going to another page and back keeps edits that aren't
    // stored yet.
    Guard([&] { shown.page->Load(workbench_.settings.Environment()); });
  }
  clientPanel_->setCurrentWidget(shown.frame);
  UpdateCaption();
}

// The page's part is added only once there is a page and it names a sub-item.
void TOptionDlg::UpdateCaption() {
  const Page& shown = pages_[current_];
  QString caption = u"統合環境 - "_s + shown.button->Caption();
  if (shown.page && !shown.page->SubItem().isEmpty()) caption += u" - "_s + shown.page->SubItem();
  setWindowTitle(caption);
}

bool TOptionDlg::Walk(int key) {
  const int last = static_cast<int>(pages_.size()) - 1;
  int next = current_;
  if (key == Qt::Key_Up || key == Qt::Key_Backspace) {
    // The list doesn't wrap around. With ten pages, Down on index 9 gives the smaller of 10 and 9,
    // so the page stays, but the key still counts as used.
    next = std::max(current_ - 1, 0);
  } else if (key == Qt::Key_Down || key == Qt::Key_Space) {
    next = std::min(current_ + 1, last);
  } else if (key == Qt::Key_Home) {
    next = 0;
  } else if (key == Qt::Key_End) {
    next = last;
  } else {
    return false;
  }
  if (next != current_) ShowPage(next);
  return true;
}

bool TOptionDlg::eventFilter(QObject* object, QEvent* event) {
  if (object == menuBox_) {
    // True ends the handling of the key here. Other keys go on to the frame and the dialog, so Tab
    // and Escape keep their usual work.
    if (event->type() == QEvent::KeyPress) return Walk(static_cast<QKeyEvent*>(event)->key());
    if (event->type() == QEvent::FocusIn || event->type() == QEvent::FocusOut)
      ShowFocus(*menuBox_, event->type() == QEvent::FocusIn);
  }
  return QDialog::eventFilter(object, event);
}

bool TOptionDlg::Store() {
  bool written = false;
  const bool stored = Guard([&] {
    written = workbench_.settings.Change([this](TORVConfigFile& settings) {
      // A page that was never shown has loaded nothing, and its settings stay as they are.
      for (const Page& each : pages_)
        if (each.page) each.page->Store(settings);
    });
  });
  // Both have to hold: Guard's result for the whole step, and what Change returned for the
  // writing.
  return stored && written;
}

void TOptionDlg::accept() {
  // When storing fails, the dialog stays open with the edits in it.
  if (Store()) QDialog::accept();
}

void TOptionDlg::Adopt() {
  // Loading the pages after a failure would replace the edits with the old settings.
  if (!Store()) return;
  for (const Page& each : pages_) {
    if (!each.page) continue;
    ApplyForceWhiteSpace(*each.page);
    ApplyForceColorTabControls(*each.page);
    // The pages start again from what is stored now. For the menu pages this also clears the
    // touched marks.
    Guard([&] { each.page->Load(workbench_.settings.Environment()); });
  }
  // The change just stored may concern the colours of the tabs, which the buttons copy.
  ColorPageButtons();
}

}  // namespace vexlor
