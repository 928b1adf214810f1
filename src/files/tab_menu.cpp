#include "files/tab_menu.h"

#include "controls/input_query.h"
#include "controls/menu_view.h"
#include "controls/speed_menu.h"
#include "documents/document.h"
#include "documents/document_window.h"
#include "editor/editor.h"
#include "files/files.h"
#include "foundation/file_helpers.h"
#include "foundation/messages.h"
#include "platform/paths.h"
#include "platform/text.h"
#include "workbench/document_tabs.h"
#include "workbench/panels.h"
#include "workbench/project.h"
#include "workbench/tab_strip.h"

namespace vexlor {

namespace {

// Marks the active document in the list, or the one that was active before.
QIcon RadioImage(bool active) {
  QPixmap image(16, 16);
  image.fill(Qt::transparent);
  QPainter painter(&image);
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setPen(ToQColor(clMenuText));
  if (active) painter.setBrush(ToQColor(clMenuText));
  painter.drawEllipse(QPointF(8, 8), 3, 3);
  return image;
}

// Lists the open files: in a plain menu, and in the program's own on the right and the middle button.
class FileListButton : public QToolButton {
 public:
  explicit FileListButton(TabMenu& menu) : menu_(menu) {
    setArrowType(Qt::DownArrow);
    setAutoRaise(true);
    setFocusPolicy(Qt::NoFocus);
    setToolTip(u"アクティブ選択"_s);
    setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Expanding);
  }

 protected:
  void mousePressEvent(QMouseEvent* event) override {
    const bool left = event->button() == Qt::LeftButton, middle = event->button() == Qt::MiddleButton;
    const bool other = event->modifiers() & (Qt::ShiftModifier | Qt::AltModifier | Qt::ControlModifier);
    setDown(true);
    Guard([&] { menu_.PopupFileSelectActive(left, middle != other); });
    setDown(false);
  }

 private:
  TabMenu& menu_;
};

}  // namespace

TabMenu::TabMenu(Workbench& workbench, Files& files) : workbench_(workbench), tabs_(workbench.tabs), files_(files) {
  button_ = new FileListButton(*this);
  workbench.panels.AddTabButton(*button_);
  auto* close = new QToolButton;
  close->setObjectName(u"FileCloseBtn"_s);
  close->setIcon(close->style()->standardIcon(QStyle::SP_TitleBarCloseButton));
  close->setAutoRaise(true);
  close->setFocusPolicy(Qt::NoFocus);
  close->setToolTip(u"閉じる"_s);
  close->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Expanding);
  QObject::connect(close, &QToolButton::clicked, [this] { Guard([this] { files_.closer.MenuFileClose(); }); });
  workbench.panels.AddTabButton(*close);
  tabs_.Strip().OnMenu = [this](int index, QPoint position) { Guard([&] { ShowTabMenu(index, position); }); };
}

void TabMenu::FillTabMenu(TMenuItem& menu, int index) {
  menu.Clear();
  TMDIChildWrapper* document = tabs_.Document(index);
  if (!document) return;
  const int last = tabs_.Count() - 1, active = tabs_.ActiveIndex(), old = tabs_.OldActiveIndex();
  const bool idle = !workbench_.running.Any();
  const bool onDisk = !document->IsUntitled() && FileExists(GetDocumentFileName(*document));
  const bool readOnly =
      document->Window() ? document->Window()->ActiveEditor()->ReadOnly() : document->Startup().readOnly;

  // The tabs may have changed until the command runs.
  const auto add = [&](QStringView caption, bool visible, auto command, bool enabled = true) {
    if (!visible) return;
    TMenuItem& item = menu.Add(caption.toString());
    item.SetEnabled(enabled);
    item.OnClick = [=, this](TMenuItem&) {
      if (const int now = tabs_.IndexOf(document); now >= 0) command(*document, now);
    };
  };
  const auto line = [&] {
    if (!menu.Items().empty() && !menu.Items().back()->IsSeparator()) menu.Add(u"-"_s);
  };
  const QString caption = tabs_.Strip().At(index).caption;
  add(u"アクティブに設定(&A) [%1]"_s.arg(QString(caption).replace(u'&', u"&&"_s)), true,
      [this](TMDIChildWrapper&, int now) { tabs_.ActivateDocument(now); });
  add(
      u"新しい別の編集タブを開く(&N)", true,
      [this](TMDIChildWrapper& document, int now) {
        tabs_.ActivateDocument(now);
        files_.opener.OpenInNewWindow(document, now + 1);
      },
      idle);
  add(u"雑記編集モードとして取り扱う(&S)", idle && !document->IsScratch() && !readOnly,
      [](TMDIChildWrapper& document, int) { document.SetScratch(true); });
  add(u"開き直す(&O)", idle && onDisk,
      [this](TMDIChildWrapper& document, int) { files_.closer.ReopenDocument(document); });
  add(u"名前変更(&M)", document->IsUntitled(),
      [this](TMDIChildWrapper& document, int) { files_.saver.RenameDocument(document); });
  line();
  ProjectTree* const project = workbench_.project.tree;
  add(
      u"このファイルをプロジェクトに追加(&P)", project,
      [=](TMDIChildWrapper& document, int) { project->AddFile(GetDocumentFileName(document)); }, idle && onDisk);
  add(
      u"プロジェクトノードを検出(&Z)", project,
      [=](TMDIChildWrapper& document, int) { project->ShowFile(GetDocumentFileName(document)); }, idle && onDisk);
  add(u"一つ上のフォルダを開く(&I)", true,
      [](TMDIChildWrapper& document, int) { ShowFileInExplorer(GetDocumentFileName(document)); });
  line();
  add(
      u"名前順でソートする(&D)", true, [this](TMDIChildWrapper&, int) { tabs_.SortByName(); }, idle);
  add(
      u"フルパス順でソートする(&F)", true, [this](TMDIChildWrapper&, int) { tabs_.SortByFullPath(); }, idle);
  line();
  add(
      u"このタブを閉じる(&X)", true,
      [this](TMDIChildWrapper& document, int) { files_.closer.TabClose(&document, Asking::All); }, idle);
  add(
      u"このタブ以外のタブをすべて閉じる(&E)", last > 0,
      [this](TMDIChildWrapper&, int now) { files_.closer.CloseOtherTabs(now); }, idle);
  add(
      u"このタブより左側のタブをすべて閉じる(&L)", index > 0,
      [this](TMDIChildWrapper&, int now) {
        if (now > 0) files_.closer.CloseTabs(0, now - 1);
      },
      idle);
  add(
      u"このタブより右側のタブをすべて閉じる(&R)", index < last,
      [this](TMDIChildWrapper&, int now) {
        if (now < tabs_.Count() - 1) files_.closer.CloseTabs(now + 1, tabs_.Count() - 1);
      },
      idle);
  line();
  add(u"このタブを先頭に移動(&T)", index > 0, [this](TMDIChildWrapper&, int now) { tabs_.MoveTab(now, 0, false); });
  add(u"このタブを末尾に移動(&B)", index < last,
      [this](TMDIChildWrapper&, int now) { tabs_.MoveTab(now, tabs_.Count() - 1, false); });
  const auto beside = [&](QStringView caption, int target, bool left) {
    add(caption, target >= 0 && target != index && target != (left ? index + 1 : index - 1),
        [=, this, to = tabs_.Document(target)](TMDIChildWrapper&, int now) {
          if (const int place = tabs_.IndexOf(to); place >= 0) tabs_.MoveTabTo(place, now, left);
        });
  };
  beside(u"このタブをアクティブの左隣に移動(&G)", active, true);
  beside(u"このタブをアクティブの右隣に移動(&H)", active, false);
  beside(u"このタブを直前のアクティブの左隣に移動(&J)", old, true);
  beside(u"このタブを直前のアクティブの右隣に移動(&K)", old, false);
  line();
  if (const std::vector<DocumentMover::Target> targets = files_.mover.Targets(); !targets.empty()) {
    TMenuItem& others = menu.Add(u"他の Vexlor へ移送する(&V)"_s);
    others.SetEnabled(idle);
    for (const DocumentMover::Target& target : targets)
      others.Add(target.caption).OnClick = [=, this](TMenuItem&) {
        if (tabs_.IndexOf(document) >= 0) files_.mover.MoveToOtherInstance(*document, target.instance);
      };
  } else if (menu.Items().back()->IsSeparator()) {
    menu.Delete(static_cast<int>(menu.Items().size()) - 1);
  }
}

void TabMenu::ShowTabMenu(int index, QPoint position) {
  FillTabMenu(tabsPopupMenu_, index);
  MenuView(tabsPopupMenu_).exec(position);
}

bool TabMenu::PopupFileSelectActive(bool plain, bool columns) {
  if (tabs_.Count() == 0) return false;
  const QPoint position = button_->mapToGlobal(button_->rect().bottomRight());
  const TabStrip& strip = tabs_.Strip();
  const auto activate = [this](TMDIChildWrapper* document) {
    if (const int index = tabs_.IndexOf(document); index >= 0) tabs_.ActivateDocument(index);
  };
  if (plain) {
    fileListMenu_.Clear();
    for (int i = 0; i < tabs_.Count(); ++i) {
      TMenuItem& item = fileListMenu_.Add(QString(strip.At(i).caption).replace(u'&', u"&&"_s));
      item.SetHint(strip.At(i).hint);
      item.RadioItem = true;
      item.SetChecked(i == tabs_.ActiveIndex());
      item.Default = item.Checked();
      item.OnClick = [=, document = tabs_.Document(i)](TMenuItem&) { activate(document); };
    }
    MenuView menu(fileListMenu_);
    Q_EMIT menu.aboutToShow();  // fills it, so that its width is known
    menu.exec(position - QPoint(menu.sizeHint().width(), 0));
    return true;
  }
  auto menu = std::make_shared<TSpeedPopupMenu>(columns);
  menu->Alignment = Qt::AlignRight;
  menu->TopIndex = strip.FirstVisible();
  for (int i = 0; i < tabs_.Count(); ++i) {
    TMDIChildWrapper* document = tabs_.Document(i);
    TSpeedMenuItem& item = menu->Root.Add(strip.At(i).caption);
    item.Hint = strip.At(i).hint;
    item.Color = FromQColor(strip.At(i).front);
    if (i == tabs_.ActiveIndex() || i == tabs_.OldActiveIndex()) item.Glyph = RadioImage(i == tabs_.ActiveIndex());
    item.OnClick = [=] { activate(document); };
    item.OnPopupMenu = [=, this](QPoint at) { ShowTabMenu(tabs_.IndexOf(document), at); };
  }
  TSpeedPopupMenu::Popup(menu, position);
  return true;
}

}  // namespace vexlor
