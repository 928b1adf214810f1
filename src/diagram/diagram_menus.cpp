/*
 * Builds the context menus of the diagram's window and carries out what they offer. ShowPanelMenu
 * picks a menu by the panel's mode: the modes that make new items change the looks kept in the
 * panel, and the select mode works on the selection of the active sheet. Menu items and
 * SelectionKey lead to the same methods, which look the selection up when they run, change it and
 * end in UpdateScreen. Moving and copying to another sheet or another running instance check for
 * IDs already in use before anything changes. On a move to another instance, the originals go only
 * after it has accepted the objects.
 */
#include "controls/menu_items.h"
#include "diagram/box_dialog.h"
#include "diagram/caption_editor.h"
#include "diagram/connection_dialog.h"
#include "diagram/diagram_window.h"
#include "diagram/sheet_dialog.h"
#include "diagram/transfer.h"
#include "documents/document.h"
#include "documents/document_window.h"
#include "editor/clipboard.h"
#include "foundation/messages.h"
#include "foundation/text_helpers.h"
#include "platform/instance_channel.h"
#include "platform/text.h"
#include "workbench/document_tabs.h"
#include "workbench/project.h"

namespace vexlor {

namespace {

// One line of a menu of alternatives: its caption and the number that is compared with the present
// state and handed to the setter when chosen.
struct Choice {
  const char16_t* caption;
  int value;
};
constexpr Choice Transparent[] = {{u"有効(&E)", 1}, {u"無効(&D)", 0}};
// The numbers hold vertical * 4 + horizontal, each from 0 to 2, so 9 (bottom) is 2 * 4 + 1.
// AddObjectMenu puts them together and takes them apart in the same way.
constexpr Choice TextAlign[] = {{u"左上", 0}, {u"左", 4},   {u"左下", 8}, {u"上", 1},   {u"中央", 5},
                                {u"下", 9},   {u"右上", 2}, {u"右", 6},   {u"右下", 10}};
constexpr Choice Layout[] = {{u"左(&L)", 0}, {u"右(&R)", 1}, {u"上(&U)", 2}, {u"下(&D)", 3}};
constexpr Choice Edge[] = {{u"ラウンド(&R)", 0}, {u"スクウェア(&S)", 1}};
constexpr Choice DoOrNot[] = {{u"する(&D)", 1}, {u"しない(&N)", 0}};
constexpr Choice Shapes[] = {{u"⇒ 矢印(&A)", 0}, {u"◇ 菱形(&R)", 1}, {u"○ 円形(&C)", 2}};
// The numbers must stay those of Shapes, as both lists stand for an arrow's shape.
constexpr Choice NewShapes[] = {{u"⇒ 矢印(&A)", 0}, {u"◇ 菱形(&R)", 1}, {u"○ 丸型(&C)", 2}};
constexpr Choice Links[] = {{u"⇒ 片方向(&U)", 0}, {u"⇔ 双方向(&B)", 1}};

template <std::size_t Count>
void AddChoices(QMenu& menu, const Choice (&choices)[Count], int chosen, const std::function<void(int value)>& choose) {
  // The group makes the switches exclude one another, and belongs to the menu so that it goes with
  // it. If chosen matches none of the values, no item is checked.
  auto* group = new QActionGroup(&menu);
  for (const auto& [caption, value] : choices)
    group->addAction(
        AddSwitch(menu, QString::fromUtf16(caption), value == chosen, [=, value = value] { choose(value); }));
}

// Each choice of the looks of new items, as its mode's menu offers it.
template <std::size_t Count, class Value>
void AddLook(QMenu& menu, const QString& caption, const Choice (&choices)[Count], Value& look) {
  // The item writes straight into the field it was given, so the looks must outlive the menu. The
  // casts let one function serve flags, numbers and enums alike.
  AddChoices(*menu.addMenu(caption), choices, static_cast<int>(look),
             [&look](int value) { look = static_cast<Value>(value); });
}

}  // namespace

// Returns once the menu has closed, since exec waits. That is why the items may hold references to
// what is local here. What is chosen applies to items made later, not to those already on the
// sheet.
void TDiagramForm::ShowPanelMenu(QPoint position) {
  QMenu menu;
  NewItemLooks& looks = panel_->Looks;
  switch (panel_->Mode()) {
    case EditMode::Select:
      return ShowSelectionMenu(position);
    case EditMode::Scroll:
      return;
    case EditMode::PlaceObject:
      AddLook(menu, u"透過モード(&T)"_s, Transparent, looks.transparent);
      AddLook(menu, u"テキスト配置(&M)"_s, TextAlign, looks.textAlign);
      AddLook(menu, u"画像配置(&L)"_s, Layout, looks.layout);
      AddLook(menu, u"エッジ(&E)"_s, Edge, looks.edge);
      menu.addSeparator();
      // It has no handler: choosing it just closes the menu and leaves the looks as they are.
      menu.addAction(u"キャンセル(&X)"_s);
      break;
    case EditMode::Connect:
      AddChoices(menu, NewShapes, looks.shape, [&](int shape) { looks.shape = shape; });
      menu.addSeparator();
      AddChoices(menu, Links, looks.bothWays, [&](int bothWays) { looks.bothWays = bothWays; });
  }
  menu.exec(position);
}

// The first selected box and arrow decide what is offered and which values are checked, but the
// commands work on the whole selection. The two pointers serve only while the menu is built.
void TDiagramForm::ShowSelectionMenu(QPoint position) {
  const TChartObject* box = GetActiveSheet()->Objects().GetFirstSelected();
  const TChartConnection* arrow = GetActiveSheet()->Connections().GetFirstSelected();
  const bool any = box || arrow;
  QMenu menu;
  menu.setDefaultAction(AddItem(menu, u"アクション実行(&E)\tEnter"_s, box, [this] { panel_->OnExecute(); }));
  AddItem(menu, u"チャートIDをコピー(&C)"_s, box, [this] { CopyChartIds(); });
  menu.addSeparator();
  AddItem(menu, u"削除(&D)\tDel"_s, any, [this] { Delete(); });
  // Asks for the first selected box again when the item runs, instead of holding on to the one
  // found for the menu.
  AddItem(menu, u"名前変更(&R)"_s, box,
          [this] { panel_->Caption().BeginCaptionEdit(GetActiveSheet()->Objects().GetFirstSelected()); });
  AddItem(menu, u"グリッドに合わせる(&G)"_s, any, [this] { AdjustToGrid(); });
  AddItem(menu, u"前面に移動(&F)"_s, any, [this] { Restack(true); });
  AddItem(menu, u"背面に移動(&B)"_s, any, [this] { Restack(false); });
  menu.addSeparator();
  AddItem(menu, u"IDを変えて複製(&L)"_s, box, [this] { Duplicate(); });
  QMenu& move = *menu.addMenu(u"他のシートへ移動(&M)"_s);
  QMenu& copy = *menu.addMenu(u"他のシートへ複写(&N)"_s);
  move.setEnabled(box);
  copy.setEnabled(box);
  // Without a box both submenus stay empty and disabled, and other instances aren't looked for.
  if (box) {
    AddOtherSheets(move, true);
    AddOtherSheets(copy, false);
  }
  menu.addSeparator();
  AddObjectMenu(*menu.addMenu(u"オブジェクト(&O)"_s), box);
  AddConnectionMenu(*menu.addMenu(u"コネクション(&C)"_s), arrow);
  menu.addSeparator();
  AddItem(menu, u"選択の切替(&I)\tCtrl+I"_s, true, [this] { Select(true, true, true); });
  AddItem(menu, u"すべて選択(&A)\tCtrl+A"_s, true, [this] { Select(true, true, false); });
  AddItem(menu, u"検索(&F)..."_s, true, [this] { FindObject({}); });
  menu.addSeparator();
  AddItem(menu, u"プロパティ(&P)"_s, any, [this] { EditProperties(); });
  menu.exec(position);
}

// The check marks show the values of the first selected box, while a choice is written to every
// selected one. Boxes with differing values therefore become alike. Without a box only the two
// selection commands are left.
void TDiagramForm::AddObjectMenu(QMenu& menu, const TChartObject* first) {
  if (first) {
    QMenu& sizes = *menu.addMenu(u"サイズ調整(&S)"_s);
    constexpr struct {
      const char16_t* caption;
      bool width, height, grid;
    } fits[] = {{u"横方向グリッド単位サイズ調整(&W)", true, false, true},
                {u"縦方向グリッド単位サイズ調整(&H)", false, true, true},
                {u"全方向グリッド単位サイズ調整(&G)", true, true, true},
                {u"横方向ドット単位サイズ調整(&X)", true, false, false},
                {u"縦方向ドット単位サイズ調整(&Y)", false, true, false},
                {u"全方向ドット単位サイズ調整(&D)", true, true, false}};
    for (const auto& fit : fits)
      AddItem(sizes, QString::fromUtf16(fit.caption), true, [=, this] {
        // The item runs after this function has returned and its table is gone, so the outer
        // lambda holds a copy of the row.
        ForBoxes([&](TChartObject& box) { box.AutoSizing(fit.width, fit.height, fit.grid); }, true);
      });
    sizes.addSeparator();
    AddItem(sizes, u"選択項目中の最大横幅に合わせる(&U)"_s, true, [this] {
      // Two passes, as the largest width must be known before the first box changes: widths of 40,
      // 90 and 60 all become 90.
      int most = 1;
      ForBoxes([&](const TChartObject& box) { most = std::max(most, box.GetWidth()); });
      ForBoxes([&](TChartObject& box) { box.SetWidth(most); }, true);
    });
    AddItem(sizes, u"選択項目中の最大縦幅に合わせる(&V)"_s, true, [this] {
      int most = 1;
      ForBoxes([&](const TChartObject& box) { most = std::max(most, box.GetHeight()); });
      ForBoxes([&](TChartObject& box) { box.SetHeight(most); }, true);
    });
    AddChoices(*menu.addMenu(u"透過モード(&T)"_s), Transparent, first->GetTransparent(),
               [this](int on) { ForBoxes([=](TChartObject& box) { box.SetTransparent(on); }); });
    AddChoices(*menu.addMenu(u"テキスト配置(&M)"_s), TextAlign,
               first->GetVerticalAlignment() * 4 + first->GetHorizonAlignment(), [this](int align) {
                 ForBoxes([=](TChartObject& box) {
                   // The low two bits are the horizontal part and the rest the vertical: 6 (right)
                   // gives 6 & 3 = 2 and 6 >> 2 = 1.
                   box.SetHorizonAlignment(align & 3);
                   box.SetVerticalAlignment(align >> 2);
                 });
               });
    AddChoices(*menu.addMenu(u"画像配置(&L)"_s), Layout, first->GetLayout(),
               [this](int layout) { ForBoxes([=](TChartObject& box) { box.SetLayout(layout); }); });
    AddChoices(*menu.addMenu(u"エッジ(&E)"_s), Edge, first->GetEdge(),
               [this](int edge) { ForBoxes([=](TChartObject& box) { box.SetEdge(edge); }); });
    AddChoices(*menu.addMenu(u"隠蔽の強制表示(&H)"_s), DoOrNot, first->GetHiddenVisible(),
               [this](int on) { ForBoxes([=](TChartObject& box) { box.SetHiddenVisible(on); }); });
    menu.addSeparator();
  }
  AddItem(menu, u"選択の切替(&I)"_s, true, [this] { Select(true, false, true); });
  AddItem(menu, u"すべて選択(&A)"_s, true, [this] { Select(true, false, false); });
}

// Works as AddObjectMenu does, for arrows: the first one gives the check marks, and all the
// selected ones are changed.
void TDiagramForm::AddConnectionMenu(QMenu& menu, const TChartConnection* first) {
  if (first) {
    AddChoices(*menu.addMenu(u"形状(&S)"_s), Shapes, first->GetShape(),
               [this](int shape) { ForArrows([=](TChartConnection& arrow) { arrow.SetShape(shape); }); });
    QMenu& links = *menu.addMenu(u"方向(&L)"_s);
    AddChoices(links, Links, first->GetLink(),
               [this](int bothWays) { ForArrows([=](TChartConnection& arrow) { arrow.SetLink(bothWays); }); });
    links.addSeparator();
    AddItem(links, u"逆転(&R)"_s, true, [this] { ForArrows([](TChartConnection& arrow) { arrow.Reverse(); }); });
    AddChoices(*menu.addMenu(u"隠蔽(&H)"_s), DoOrNot, first->GetHidden(),
               [this](int hidden) { ForArrows([=](TChartConnection& arrow) { arrow.SetHidden(hidden); }); });
    menu.addSeparator();
  }
  AddItem(menu, u"選択の切替(&I)\tCtrl+Alt+I"_s, true, [this] { Select(false, true, true); });
  AddItem(menu, u"すべて選択(&A)\tCtrl+Alt+A"_s, true, [this] { Select(false, true, false); });
}

// Returns whether the key was used. keyPressEvent hands the others to RunKey. The keypad's flag is
// taken out first, so that the Del key there counts too.
bool TDiagramForm::SelectionKey(const QKeyEvent& event) {
  const Qt::KeyboardModifiers modifiers = event.modifiers() & ~Qt::KeypadModifier;
  if (event.key() == Qt::Key_Delete && modifiers == Qt::NoModifier) return Delete(), true;
  const bool arrowsOnly = modifiers == (Qt::ControlModifier | Qt::AltModifier);
  // The modifiers must match exactly, so Ctrl+Shift+A isn't taken here. Ctrl means boxes and
  // arrows, Ctrl+Alt arrows alone.
  if ((event.key() != Qt::Key_A && event.key() != Qt::Key_I) || (!arrowsOnly && modifiers != Qt::ControlModifier))
    return false;
  Select(!arrowsOnly, true, event.key() == Qt::Key_I);
  return true;
}

// What they do with the selection

void TDiagramForm::ForBoxes(const std::function<void(TChartObject& box)>& change, bool fit) {
  // The screen is updated once after all the boxes, not after each. Callers set fit when the
  // change can alter the room that the boxes take up.
  for (TChartObject* box : GetActiveSheet()->Objects().EnumSelected()) change(*box);
  UpdateScreen(fit, fit);
}

void TDiagramForm::ForArrows(const std::function<void(TChartConnection& arrow)>& change) {
  for (TChartConnection* arrow : GetActiveSheet()->Connections().EnumSelected()) change(*arrow);
  UpdateScreen(false, false);
}

void TDiagramForm::Delete() {
  TChartSheet& sheet = *GetActiveSheet();
  // The arrows go first. Whatever the removal of a box does to arrows tied to it, the list of
  // arrows has been used up by then. Both loops remove while they walk, so EnumSelected must give
  // a list apart from the sheet's own.
  for (TChartConnection* arrow : sheet.Connections().EnumSelected()) sheet.Connections().Remove(arrow);
  for (TChartObject* box : sheet.Objects().EnumSelected()) sheet.Objects().Remove(box);
  UpdateScreen(true, true);
}

void TDiagramForm::AdjustToGrid() {
  const int grid = sheets_->Options().GridSize;
  // Only the top left corner is snapped and the size is kept, so the right and bottom edges may
  // lie off the grid. Of an arrow, every point is snapped.
  ForBoxes([=](TChartObject& box) {
    const QRect bounds = box.Bounds();
    box.SetBounds({SnapToGrid(bounds.topLeft(), grid), bounds.size()});
  });
  ForArrows([=](TChartConnection& arrow) {
    std::vector<QPoint> points = arrow.Points();
    for (QPoint& point : points) point = SnapToGrid(point, grid);
    arrow.SetPoints(std::move(points));
  });
}

// They keep their order among themselves.
void TDiagramForm::Restack(bool toFront) {
  // The list comes by value, as it may be reversed here. With A, B, C, bringing C, B, A to the
  // front in turn leaves A foremost, and sending A, B, C to the back leaves C hindmost. Either way
  // A stays before C.
  const auto restack = [=](auto items) {
    if (toFront) std::ranges::reverse(items);
    for (ChartItem* item : items) toFront ? item->BringToFront() : item->SendToBack();
  };
  restack(GetActiveSheet()->Objects().EnumSelected());
  restack(GetActiveSheet()->Connections().EnumSelected());
  UpdateScreen(false, false);
}

void TDiagramForm::Duplicate() {
  TChartSheet& sheet = *GetActiveSheet();
  // Both lists must be taken before the selection is cleared, or there would be nothing left to
  // copy.
  const auto boxes = sheet.Objects().EnumSelected();
  const auto arrows = sheet.Connections().EnumSelected();
  sheet.ClearSelected();
  sheet.CopyObjects(boxes, arrows, TChartSheet::Copy::Imitate);
  const int grid = sheets_->Options().GridSize;
  // One grid step to the right and down, so the copies don't hide the originals. This moves
  // whatever is selected, and so counts on CopyObjects to leave its copies selected.
  sheet.TranslateSelected({grid, grid});
  UpdateScreen(true, true);
}

void TDiagramForm::CopyChartIds() {
  const auto boxes = GetActiveSheet()->Objects().EnumSelected();
  std::string ids;
  // A single ID is copied bare, to be pasted within a line. With several, each one ends its own
  // line, the last included.
  for (const TChartObject* box : boxes) ids += box->GetUuid() + (boxes.size() > 1 ? "\r\n" : "");
  CopyText(std::move(ids), false);
}

void TDiagramForm::Select(bool boxes, bool arrows, bool inverse) {
  // Without inverse every item becomes selected, and with it each one changes over. A kind that
  // isn't asked for keeps its selection, so selecting all boxes doesn't deselect arrows.
  const auto select = [=](ChartItem& item) { item.SetSelected(!inverse || !item.GetSelected()); };
  if (boxes)
    for (TChartObject* box : GetActiveSheet()->Objects().All()) select(*box);
  if (arrows)
    for (TChartConnection* arrow : GetActiveSheet()->Connections().All()) select(*arrow);
  UpdateScreen(false, false);
}

// Other sheets, and other instances

void TDiagramForm::AddOtherSheets(QMenu& menu, bool move) {
  const QString where = move ? u" へ移動"_s : u" へ複写"_s;
  for (int i = 0; i < sheets_->Count(); ++i) {
    TChartSheet* const sheet = sheets_->Get(i);
    // The active sheet is where the objects come from, so it is no target.
    if (sheet == GetActiveSheet()) continue;
    AddItem(menu, ToUnicode(EscapeAmpersands(sheet->GetCaption())) + where, true,
            [=, this] { CopyToSheet(*sheet, move); });
  }
  menu.addSeparator();
  for (const Instance& instance : OtherInstances(InstanceKind::Editor)) {
    const QString caption =
        u"プロジェクト "_s + ToUnicode(EscapeAmpersands(instance.title)) + u" の現行シート"_s + where;
    // The item holds copies of the instance and the caption, since the list is gone when it runs.
    // The caption also names the target if the IDs are refused.
    AddItem(menu, caption, true, [=, this] { SendObjectsToInstance(instance, caption, move); });
  }
  // The separator counts as an action, so a size of 1 means that neither a sheet nor an instance
  // was added.
  if (menu.actions().size() == 1) menu.addAction(u"(なし)"_s)->setEnabled(false);
}

// Tells why nothing was moved or copied. The IDs come one to a line and are shown as they are.
void TDiagramForm::RefuseKnownIds(const std::string& target, const std::string& ids, bool move) {
  ShowMessageBox(
      FromUnicode(
          u"移動または複写しようとしているチャートオブジェクトまたはコネクションの一部が\n移動または複写先シート \"") +
          target +
          FromUnicode(u"\" で重複が確認される為、移動または複写することができません。\n\n"
                      u"重複が確認されるチャートIDのリスト：\n") +
          ids,
      FromUnicode(move ? u"チャートオブジェクトの移動" : u"チャートオブジェクトの複写"), MB_ICONERROR, MB_TOPMOST);
}

// With boxes go the arrows between them, which have no place without them.
static std::vector<TChartConnection*> ArrowsToGo(const TChartSheet& sheet, bool move) {
  std::vector<TChartConnection*> arrows = sheet.Connections().All();
  std::erase_if(arrows, [=](const TChartConnection* arrow) {
    // An arrow that lacks an end stays behind, even if it is selected. The others go if selected,
    // and on a move also if both their boxes go: an unselected arrow from A to B goes with a move
    // of both, but not with a copy.
    if (!arrow->Source() || !arrow->Dest()) return true;
    return !arrow->GetSelected() && !(move && arrow->Source()->GetSelected() && arrow->Dest()->GetSelected());
  });
  std::ranges::reverse(arrows);
  return arrows;
}

void TDiagramForm::CopyToSheet(TChartSheet& target, bool move) {
  // The sheet may have gone while the menu was open. Until this test has passed, only its address
  // may be used.
  if (sheets_->IndexOf(&target) < 0) return;
  const auto boxes = GetActiveSheet()->Objects().EnumSelected();
  const auto arrows = ArrowsToGo(*GetActiveSheet(), move);
  // All clashes are gathered before anything changes, so a refusal leaves both sheets as they were
  // and names every ID at once.
  std::string known;
  for (const TChartObject* box : boxes)
    if (target.HasChartId(box->GetUuid())) known += box->GetUuid() + "\n";
  for (const TChartConnection* arrow : arrows)
    if (target.HasChartId(arrow->GetUuid())) known += arrow->GetUuid() + "\n";
  if (!known.empty()) return RefuseKnownIds(target.GetCaption(), known, move);
  target.ClearSelected();
  target.CopyObjects(boxes, arrows, move ? TChartSheet::Copy::Move : TChartSheet::Copy::SameIds);
  SetActiveSheet(&target);
  UpdateScreen(true, true);
}

// Asks the target first which of the IDs it knows, and sends the objects only if it names none.
// Until it has accepted them nothing is removed here, so a failed move loses nothing.
void TDiagramForm::SendObjectsToInstance(const Instance& target, const QString& caption, bool move) {
  const auto boxes = GetActiveSheet()->Objects().EnumSelected();
  // The other instance takes the boxes' macros for the user's own and runs them without asking, so he is asked here.
  if (std::ranges::any_of(boxes, [](const TChartObject* box) { return !box->GetMacroCode().empty(); }) &&
      !workbench_.project.trust.Ask(true))
    return ShowStatus(FromUnicode(u"× プロジェクトのマクロは、許可されていないため、送りません."));
  const auto arrows = ArrowsToGo(*GetActiveSheet(), move);
  std::string ids;
  for (const TChartObject* box : boxes) ids += box->GetUuid() + "\n";
  for (const TChartConnection* arrow : arrows) ids += arrow->GetUuid() + "\n";
  const std::string title = FromUnicode(move ? u"チャートオブジェクトの移動" : u"チャートオブジェクトの複写");
  const std::optional<QByteArray> known = CallInstance(target, cdCheckChartIds, QByteArray::fromStdString(ids));
  // There are three outcomes: no value means that the instance didn't answer, an empty answer that
  // no ID is taken, and any other lists the IDs that are.
  if (known && !known->isEmpty()) return RefuseKnownIds(FromUnicode(caption), known->toStdString(), move);
  std::optional<QByteArray> answer;
  if (known) {
    ActivateInstance(target);
    const std::string stream = WriteObjectStream(boxes, arrows, workbench_.project.Folder());
    answer = CallInstance(target, cdMoveChartObjects, QByteArray::fromStdString(stream), 15000);
  }
  // A missing answer differs from Accepted too, and so covers a failure of either call. Any other
  // answer is the target's own message and is shown as it came.
  if (answer != QByteArray(Accepted)) {
    ShowMessageBox(answer ? FromUtf8(answer->toStdString()) : FromUnicode(u"移動先の Vexlor が応答しません。"), title,
                   MB_ICONERROR, MB_TOPMOST);
    return;
  }
  if (move) {
    // A selected arrow goes along even when neither of its boxes does, but then it also stays
    // here, between the boxes that stay.
    for (TChartConnection* arrow : arrows)
      if (arrow->Source()->GetSelected() || arrow->Dest()->GetSelected()) arrow->Owner().Remove(arrow);
    for (TChartObject* box : boxes) box->Owner().Remove(box);
  }
  UpdateScreen(true, true);
}

void TDiagramForm::TakeObjects(std::string_view stream) {
  std::string errors;
  // Picture errors are gathered for the status line while the stream is read. The handler refers
  // to a local string, so the guard must put the former one back on every way out, exceptions
  // included.
  const auto tell = std::exchange(sheets_->Glyphs.OnError, [&](const std::string& error) { errors += error + " "; });
  const auto restore = qScopeGuard([&] { sheets_->Glyphs.OnError = tell; });
  ReadObjectStream(stream, *GetActiveSheet(), workbench_.project.Folder());
  UpdateScreen(true, true);
  if (!errors.empty()) ShowStatus(errors);
}

// Dialogs

void TDiagramForm::EditProperties() {
  const auto boxes = GetActiveSheet()->Objects().EnumSelected();
  const auto arrows = GetActiveSheet()->Connections().EnumSelected();
  // Boxes come first: if both kinds are selected, only the boxes are edited. With nothing selected
  // no dialog opens.
  if (!boxes.empty() ? EditBoxes(boxes, workbench_, actions_, this)
                     : !arrows.empty() && EditConnections(arrows, workbench_.dataModule, this))
    UpdateScreen(false, false);
}

void TDiagramForm::EditSheet() {
  panel_->Caption().EndCaptionEdit();
  if (!EditSheetProperties(*GetActiveSheet(), workbench_, this)) return;
  // The dialog may have changed the sheet's caption, which its tab shows.
  UpdateTabs();
  UpdateScreen(false, false);
}

void TDiagramForm::FindObject(const std::string& proposed) {
  std::string id = proposed;
  // Without a proposal, the current document is asked for the ID to start with.
  if (const TMDIChildWrapper* document = workbench_.tabs.CurrentDocument();
      id.empty() && document && document->Window())
    id = document->Window()->SelectUuid(true);
  // Text that can't be read as an ID isn't offered, and the dialog starts empty.
  if (!ReadGuidText(id, 1)) id.clear();
  if (!AskForChartId(id, findsInAllSheets_, this)) return;
  const int count = findsInAllSheets_ ? sheets_->Count() : 1, active = sheets_->GetActiveIndex();
  for (int i = 0; i < count; ++i) {
    // Starts at the active sheet and wraps round: with four sheets and the third active, the
    // indexes are 2, 3, 0, 1. If only the active sheet is searched, count is 1 and the loop ends
    // after it.
    TChartSheet* const sheet = sheets_->Get((active + i) % sheets_->Count());
    TChartObject* const box = sheet->Objects().Find(id);
    if (!box) continue;
    // Left out when the sheet is active already, since SetActiveSheet also ends caption editing
    // and goes back to the select mode.
    if (sheet != GetActiveSheet()) SetActiveSheet(sheet);
    return panel_->SelectOnly(box);
  }
  ShowMessageBox(FromUnicode(u"チャートID『") + id + FromUnicode(u"』を保持するオブジェクトは見つかりませんでした。"),
                 FromUnicode(u"チャートオブジェクトの検索"), MB_ICONERROR, MB_TOPMOST);
}

}  // namespace vexlor
