/*
 * Keeps a diagram as sheets of boxes and arrows on top of configuration elements. A sheet reads
 * and writes its caption and size straight in its element, whose Data points back to the sheet, so
 * the order of the tabs is the order of the child elements. UpdateVisibility turns boxes and
 * arrows into numbers and links for FindShown and puts the answer back on them. TakeDamage then
 * turns changed items into rectangles to repaint; it goes by the visibility set before, so it
 * belongs after UpdateVisibility.
 */
#include "diagram/sheets.h"

#include "diagram/visibility.h"
#include "foundation/text_helpers.h"
#include "platform/errors.h"
#include "platform/text.h"

namespace vexlor {

namespace {

constexpr int leastWidth = 640, leastHeight = 480;
// How far frames, heads and handles reach beyond boxes and lines.
constexpr int boxRim = 4, arrowRim = 14;

}  // namespace

// Without a name of its own the setting follows the application's font, asked for again at each
// call.
TFont DiagramOptions::DefaultObjectFont() const {
  const std::string& name = DefaultObjectFontName;
  return {.Name = name.empty() ? FromUnicode(QApplication::font().family()) : name,
          .Size = DefaultObjectFontSize,
          .Style = static_cast<TFontStyles>(DefaultObjectFontStyle.Get()),
          .Color = DefaultObjectFontColor,
          .Charset = DefaultObjectFontCharset};
}

// The sheet owns its two lists but only refers to its element, which has to outlive it. Setting
// Data is what makes the sheet findable for TChartSheets::Get.
TChartSheet::TChartSheet(TChartSheets& owner, TORVConfigElement& element) : owner_(owner), element_(element) {
  objects_ = std::make_unique<TChartObjects>(*this, *element.GetElement("Objects", true));
  connections_ = std::make_unique<TChartConnections>(*this, *element.GetElement("Connections", true));
  element.Data = this;
}

void TChartSheet::SetCaption(const std::string& caption) {
  // Without this the search below would find the sheet's own element and raise.
  if (caption == GetCaption()) return;
  if (owner_.Element().GetChildByCaption(caption))
    throw Exception(FromUnicode(u"シートの名前 \"") + caption + FromUnicode(u"\" は、既に利用されています。"));
  element_.SetCaption(caption);
}

// Turning it on fits the sheet at once; turning it off keeps the size it has, because
// ScreenAutoResize then returns early.
void TChartSheet::SetScreenAutoSize(bool on) {
  Store(element_, "ScreenAutoSize", on, true);
  ScreenAutoResize();
}

bool TChartSheet::ScreenAutoResize() {
  if (!GetScreenAutoSize()) return false;
  const int space = GetScreenAutoSpace();
  // The space comes off here because it is added again at the end: with a space of 100 an empty
  // sheet starts from 540 by 380 and ends as 640 by 480.
  int width = leastWidth - space, height = leastHeight - space;
  for (const TChartObject* box : objects_->All()) {
    const QRect bounds = box->Bounds();
    // QRect::right() is the last column inside, so a box at 10 with a width of 81 has 90 there and
    // needs 91.
    width = std::max(width, bounds.right() + 1);
    height = std::max(height, bounds.bottom() + 1);
  }
  for (const TChartConnection* arrow : connections_->All())
    for (const QPoint point : arrow->Points()) {
      width = std::max(width, point.x());
      height = std::max(height, point.y());
    }
  const int oldWidth = GetScreenWidth(), oldHeight = GetScreenHeight();
  // Limiting the width before adding the space caps the sum at mostPlace and keeps it from
  // overflowing.
  SetScreenWidth(std::min(width, mostPlace - space) + space);
  SetScreenHeight(std::min(height, mostPlace - space) + space);
  return GetScreenWidth() != oldWidth || GetScreenHeight() != oldHeight;
}

void TChartSheet::LoadViewState(const TORVConfigElement& desktop) {
  // A coordinate that was not stored keeps its present value.
  Top = {desktop.ReadInteger("TopX", Top.x()), desktop.ReadInteger("TopY", Top.y())};
  if (const TORVConfigElement* boxes = desktop.GetChildByCaption("Objects")) objects_->LoadSelection(*boxes);
  if (const TORVConfigElement* arrows = desktop.GetChildByCaption("Connections")) connections_->LoadSelection(*arrows);
}

void TChartSheet::SaveViewState(TORVConfigElement& desktop) const {
  Store(desktop, "TopX", Top.x(), 0);
  Store(desktop, "TopY", Top.y(), 0);
  objects_->SaveSelection(*desktop.GetElement("Objects", true));
  connections_->SaveSelection(*desktop.GetElement("Connections", true));
}

void TChartSheet::ClearSelected() const {
  connections_->ClearSelected();
  objects_->ClearSelected();
}

void TChartSheet::TranslateSelected(QPoint offset) const {
  objects_->TranslateSelected(offset);
  connections_->TranslateSelected(offset);
}

QRect TChartSheet::SelectionBounds() const {
  // A null rectangle leaves a union unchanged, so the first item alone sets the bounds.
  QRect bounds;
  for (const TChartObject* box : objects_->EnumSelected()) bounds |= box->Bounds();
  for (const TChartConnection* arrow : connections_->EnumSelected()) {
    for (const TChartObject* end : {arrow->Source(), arrow->Dest()})
      if (end) bounds |= end->Bounds();
    // A point needs a size of one pixel, as a union ignores rectangles without any size.
    for (const QPoint point : arrow->Points()) bounds |= QRect(point, QSize(1, 1));
  }
  return bounds;
}

void TChartSheet::UpdateVisibility() {
  const std::vector<TChartObject*> boxes = objects_->All();
  const std::vector<TChartConnection*> arrows = connections_->All();
  // A box's number is its place in the list, so the answer of FindShown can be read back by index.
  std::unordered_map<const TChartObject*, int> numbers;
  std::vector<bool> wanted;
  for (const TChartObject* box : boxes) {
    numbers.emplace(box, static_cast<int>(wanted.size()));
    wanted.push_back(box->GetSelected() || box->GetHiddenVisible());
  }
  std::vector<ChartLink> links;
  // Runs parallel to links, which can be shorter than arrows; without it shown.links[i] would
  // reach the wrong arrow.
  std::vector<TChartConnection*> linked;
  for (TChartConnection* arrow : arrows) {
    // An arrow that lacks an end stays invisible and out of the links, since there is no number
    // for a missing box.
    arrow->SetVisible(arrow->Source() && arrow->Dest());
    if (!arrow->IsVisible()) continue;
    linked.push_back(arrow);
    links.push_back({.from = numbers.at(arrow->Source()),
                     .to = numbers.at(arrow->Dest()),
                     .bothWays = arrow->GetLink(),
                     .hidden = arrow->GetHidden(),
                     .wanted = arrow->GetSelected()});
  }
  const ShownItems shown = FindShown(wanted, links);
  for (std::size_t i = 0; i < boxes.size(); ++i) boxes[i]->SetVisible(shown.boxes[i]);
  for (std::size_t i = 0; i < linked.size(); ++i) linked[i]->SetVisible(shown.links[i]);
}

std::vector<QRect> TChartSheet::TakeDamage() {
  std::vector<QRect> damage = objects_->TakeGone();
  const std::vector<QRect> gone = connections_->TakeGone();
  damage.insert(damage.end(), gone.begin(), gone.end());
  // Reports the old and the new place and remembers the new one for the next call. A box that
  // moved gives two rectangles, one that changed in place gives one, and one that is hidden now
  // gives just the old place.
  const auto see = [&](ChartItem& item, const QRect& place) {
    if (!item.SeenAt().isEmpty()) damage.push_back(item.SeenAt());
    if (!place.isEmpty() && place != item.SeenAt()) damage.push_back(place);
    item.Seen(place);
  };
  // Arrows first: they follow boxes that have moved.
  for (TChartConnection* arrow : connections_->All()) {
    const auto moved = [](const TChartObject* box) { return box && box->IsChanged(); };
    // An arrow that is unchanged itself still has to be looked at when a box at either end has
    // changed.
    if (!arrow->IsChanged() && !moved(arrow->Source()) && !moved(arrow->Dest())) continue;
    QRect place;
    if (arrow->IsShown())
      for (const QPoint point : arrow->Line()) place |= QRect(point, QSize(1, 1));
    // An empty place must stay empty: with the rim added it would become a real rectangle near the
    // origin.
    see(*arrow, place.isEmpty() ? place : place.adjusted(-arrowRim, -arrowRim, arrowRim, arrowRim));
  }
  for (TChartObject* box : objects_->All()) {
    if (!box->IsChanged()) continue;
    see(*box, box->IsVisible() ? box->Bounds().adjusted(-boxRim, -boxRim, boxRim, boxRim) : QRect());
  }
  return damage;
}

void TChartSheet::CopyObjects(const std::vector<TChartObject*>& boxes, const std::vector<TChartConnection*>& arrows,
                              Copy copy) {
  // Maps the ID of each original to that of its copy. Arrows use it to find the new boxes, so the
  // boxes have to be copied first.
  std::map<std::string, std::string> names;
  const auto nameOf = [&](const ChartItem& item) -> const std::string& {
    return names.try_emplace(item.GetUuid(), copy == Copy::Imitate ? NewGuidText() : item.GetUuid()).first->second;
  };
  std::vector<TChartObject*> newBoxes;
  std::vector<TChartConnection*> newArrows, arrived;
  // When anything below raises, the copies made so far go away again, arrows before the boxes they
  // join.
  auto undo = qScopeGuard([&] {
    for (TChartConnection* arrow : newArrows) connections_->Remove(arrow);
    for (TChartObject* box : newBoxes) objects_->Remove(box);
  });
  // The lists begin with the topmost, so going backwards creates the lowest first and the topmost
  // last.
  for (auto box = boxes.rbegin(); box != boxes.rend(); ++box) {
    newBoxes.push_back(objects_->Create(nameOf(**box), &(*box)->Element()));
    if (copy != Copy::Imitate) continue;
    newBoxes.back()->SetType(ChartAction::Imitate);
    newBoxes.back()->SetImitateUuid((*box)->GetUuid());
  }
  for (auto arrow = arrows.rbegin(); arrow != arrows.rend(); ++arrow) {
    // An end that doesn't come along may be here already.
    const auto endOf = [&](const TChartObject* end) {
      // With Imitate, an arrow between copied boxes gets the copies by their new IDs. An end that
      // was not copied is looked up by its own ID, and if this sheet has no such box the arrow is
      // left out.
      const auto known = end ? names.find(end->GetUuid()) : names.end();
      return !end ? nullptr : objects_->Find(known == names.end() ? end->GetUuid() : known->second);
    };
    TChartObject *source = endOf((*arrow)->Source()), *dest = endOf((*arrow)->Dest());
    if (!source || !dest) continue;
    newArrows.push_back(connections_->Create(source, dest, nameOf(**arrow), &(*arrow)->Element()));
    arrived.push_back(*arrow);
  }
  // From here on the copies stay; originals are touched only after this point.
  undo.dismiss();
  for (TChartObject* box : newBoxes) box->SetSelected(true);
  for (TChartConnection* arrow : newArrows) arrow->SetSelected(true);
  if (copy == Copy::Move) {
    // Only arrows that have a copy here are removed from their sheets. They go before the boxes,
    // while both their ends still exist.
    for (TChartConnection* arrow : arrived) arrow->Owner().Remove(arrow);
    for (TChartObject* box : boxes) box->Owner().Remove(box);
  }
  ScreenAutoResize();
}

// All sheets

TChartSheets::TChartSheets(TORVConfigElement& element, TORVConfigFile& environment,
                           std::function<void(const std::string& message)> onError,
                           std::function<std::string()> projectFolder)
    : element_(element), environment_(environment) {
  // Both callbacks are set before ReloadOptions, as loading the glyphs may already call them.
  Glyphs.OnError = std::move(onError);
  Glyphs.ProjectFolder = std::move(projectFolder);
  ReloadOptions();
  // The pointer isn't lost: the constructor stores it in the element's Data, from where the
  // destructor deletes it.
  for (TORVConfigElement* sheet : element.Children()) new TChartSheet(*this, *sheet);
}

TChartSheets::~TChartSheets() {
  // The elements live on after this, so their Data is cleared and can't point to deleted sheets.
  for (TORVConfigElement* sheet : element_.Children())
    delete static_cast<TChartSheet*>(std::exchange(sheet->Data, nullptr));
}

void TChartSheets::ReloadOptions() {
  // This replaces the whole options object, so references taken from Options() earlier are no
  // longer valid.
  options_.emplace(environment_);
  if (options_->Element()) Glyphs.LoadFromConfig(*options_->Element());
}

TChartSheet* TChartSheets::Get(int index) const {
  return index >= 0 && index < Count() ? static_cast<TChartSheet*>(element_.GetChild(index)->Data) : nullptr;
}

// A null sheet or one of another diagram gives -1, which Remove and GetActiveIndex count on.
int TChartSheets::IndexOf(const TChartSheet* sheet) const {
  for (int i = 0; i < Count(); ++i)
    if (Get(i) == sheet) return i;
  return -1;
}

TChartSheet* TChartSheets::Create(const std::string& caption) {
  auto* sheet = new TChartSheet(*this, *element_.AddChild(caption));
  if (!active_) active_ = sheet;
  return sheet;
}

void TChartSheets::Remove(TChartSheet* sheet) {
  // The index is needed before the sheet is gone, and the sheet goes before its element because it
  // and its lists refer to it.
  const int index = IndexOf(sheet);
  if (index < 0) return;
  delete sheet;
  element_.DeleteChild(index);
  // The next sheet has moved up to this index and becomes active. After the last tab
  // SetActiveIndex falls back to the new last one, and to null when no sheet is left.
  if (active_ == sheet) SetActiveIndex(index);
}

void TChartSheets::LoadViewState(const TORVConfigElement& desktop) {
  GridVisible = desktop.ReadBool("GridVisible", GridVisible);
  // A stored -1 becomes 0, and an index past the end becomes the last sheet: 5 with three sheets
  // gives 2.
  SetActiveIndex(std::max(desktop.ReadInteger("ActiveIndex", std::max(GetActiveIndex(), 0)), 0));
  for (int i = 0; i < Count(); ++i)
    if (const TORVConfigElement* view = desktop.GetChildByCaption(Get(i)->GetCaption())) Get(i)->LoadViewState(*view);
}

void TChartSheets::SaveViewState(TORVConfigElement& desktop) const {
  Store(desktop, "GridVisible", GridVisible, false);
  Store(desktop, "ActiveIndex", GetActiveIndex(), -1);
  // Drops the views of sheets that no longer exist. Going backwards keeps the indexes still to be
  // visited right after a deletion.
  for (int i = desktop.GetChildCount() - 1; i >= 0; --i)
    if (!element_.GetChildByCaption(desktop.GetChild(i)->Caption())) desktop.DeleteChild(i);
  for (int i = 0; i < Count(); ++i) {
    const std::string& caption = Get(i)->GetCaption();
    TORVConfigElement* view = desktop.GetChildByCaption(caption);
    Get(i)->SaveViewState(view ? *view : *desktop.AddChild(caption));
  }
}

}  // namespace vexlor
