/*
 * Keeps the boxes of a diagram sheet on top of their configuration elements, where their ID,
 * geometry, font and picture are stored. A box completes missing values when it is made, and a
 * change of its ID is carried on to the boxes that imitate it and to the arrows. The list builds
 * the boxes from the elements, removes a box together with its arrows, and finds, moves and
 * resizes boxes. Where boxes overlap, the later one in the list is found first.
 */
#include "diagram/boxes.h"

#include "diagram/sheets.h"
#include "foundation/text_helpers.h"
#include "platform/text.h"

namespace vexlor {

TChartObject::TChartObject(TChartObjects& owner, TORVConfigElement& element)
    : ChartItem(element), owner_(owner), glyph_(owner.Sheet().Owner().Glyphs) {
  const DiagramOptions& options = owner.Sheet().Owner().Options();
  // Negative sizes are replaced by the defaults. For margin and spacing -1 is a valid setting of
  // its own, so only values below it are replaced: -1 stays, -2 doesn't.
  if (GetHeight() < 0) SetHeight(options.DefaultObjectHeight);
  if (GetWidth() < 0) SetWidth(options.DefaultObjectWidth);
  if (GetMargin() < -1) SetMargin(options.DefaultObjectMargin);
  if (GetSpacing() < -1) SetSpacing(options.DefaultObjectSpacing);
  // Loaded before OnChange is set, so that loading doesn't write the picture straight back.
  glyph_.LoadFromConfig(element);
  glyph_.OnChange = [this] { SaveGlyph(); };
  element.Data = this;
}

// The old ID is read before the element is renamed, because the imitating boxes are recognised by
// it. The arrows store their ends last, when the box already bears the new ID.
void TChartObject::SetUuid(const std::string& text) {
  const std::string id = ToChartId(text), before = GetUuid();
  if (id == before) return;
  Element().SetCaption(id);
  for (TChartObject* box : owner_.All())
    if (ToChartId(box->GetImitateUuid()) == before) box->SetImitateUuid(id);
  for (TChartConnection* arrow : owner_.Sheet().Connections().All()) arrow->StoreEnds();
}

void TChartObject::SetBounds(const QRect& bounds) {
  SetLeft(bounds.left());
  SetTop(bounds.top());
  SetWidth(bounds.width());
  SetHeight(bounds.height());
}

// Starts from the default font; a value missing in the box's own entry keeps the default one.
TFont TChartObject::GetFont() const {
  TFont font = owner_.Sheet().Owner().Options().DefaultObjectFont();
  if (const TORVConfigElement* own = Element().GetChildByCaption("Font")) {
    font.Name = own->ReadString("Name", font.Name);
    font.Charset = own->ReadInteger("Charset", font.Charset);
    font.Style = static_cast<TFontStyles>(own->ReadInteger("Style", font.Style));
    font.Size = own->ReadInteger("Size", font.Size);
  }
  return font;
}

// Without a font the entry is removed, and GetFont gives the default again.
void TChartObject::SetOriginalFont(const std::optional<TFont>& font) {
  if (font) {
    TORVConfigElement& own = *Element().GetElement("Font", true);
    own.WriteString("Name", font->Name);
    own.WriteInteger("Charset", font->Charset);
    own.WriteInteger("Style", font->Style);
    own.WriteInteger("Size", font->Size);
  } else if (HasOriginalFont()) {
    Element().RemoveChild("Font");
  }
  Changed();
}

void TChartObject::SetGlyph(const TChartGlyphImage& glyph) {
  glyph_.Assign(glyph);
  SaveGlyph();
}

void TChartObject::SaveGlyph() {
  glyph_.SaveToConfig(Element());
  Changed();
}

// Takes the lowest free number: with Object1 and Object3 present it becomes Object2. The box's own
// present caption counts as taken too.
void TChartObject::AutoCaptioning() {
  std::set<std::string> captions;
  for (const TChartObject* box : owner_.All()) captions.insert(box->GetCaption());
  int number = 1;
  while (captions.contains("Object" + std::to_string(number))) ++number;
  SetCaption("Object" + std::to_string(number));
}

void TChartObject::AutoSizing(bool fitWidth, bool fitHeight, bool snapToGrid) {
  const QFontMetrics font(ToQFont(GetFont()));
  const std::vector<std::string> lines = SplitLines(GetCaption());
  const int grid = owner_.Sheet().Owner().Options().GridSize;
  const int spacing = GetSpacing() < 0 ? 3 : GetSpacing();
  // Margin and frame count on both sides: a margin of 2 with a frame gives 2 * (2 + 1) = 6. A
  // negative margin counts as 1, and a transparent box has no frame.
  const int border = 2 * ((GetMargin() < 0 ? 1 : GetMargin()) + (GetTransparent() ? 0 : 1));
  const ChartGraphic& picture = glyph_.GetGraphic();
  // In layouts 0 and 1 text and picture add up in width, in the others in height.
  const bool beside = GetLayout() < 2;
  const auto fit = [&](int text, int size, bool inRow) {
    // Text 40, spacing 3 and picture 16 need 59 in a row; across it the larger, 40, is enough.
    const int both = text != 0 && !picture.IsNull() && inRow ? text + spacing + size : std::max(text, size);
    const int needed = both + border;
    // Rounds up to the grid and adds 1, so a box that starts on a grid line also ends on one. With
    // a grid of 8, 64 gives 65 and 65 gives 73.
    return snapToGrid ? (needed + grid - 1) / grid * grid + 1 : needed;
  };
  if (fitWidth) {
    int text = 0;
    for (const std::string& line : lines) text = std::max(text, font.horizontalAdvance(ToUnicode(line)));
    SetWidth(fit(text, picture.Size().width(), beside));
  }
  if (fitHeight) SetHeight(fit(font.height() * static_cast<int>(lines.size()), picture.Size().height(), !beside));
}

void TChartObject::Unlink() {
  TChartConnections& arrows = owner_.Sheet().Connections();
  for (TChartConnection* arrow : arrows.All())
    if (arrow->Source() == this || arrow->Dest() == this) arrows.Remove(arrow);
}

// Walks the arrows with a stack of its own. The visited set ends circles, and as the caller owns
// it, boxes reached in an earlier call are skipped. An arrow end without a box is skipped too.
void TChartObject::SelectHierarchy(bool selected, std::set<TChartObject*>& visited) {
  std::vector<TChartObject*> next{this};
  while (!next.empty()) {
    TChartObject* box = next.back();
    next.pop_back();
    if (!box || !visited.insert(box).second) continue;
    box->SetSelected(selected);
    for (TChartConnection* arrow : owner_.Sheet().Connections().EnumSource(*box)) {
      arrow->SetSelected(selected);
      next.push_back(arrow->Dest() == box ? arrow->Source() : arrow->Dest());
    }
  }
}

// All boxes

TChartObjects::TChartObjects(TChartSheet& sheet, TORVConfigElement& element)
    : ChartItems<TChartObject>(element), sheet_(sheet) {
  for (TORVConfigElement* box : element.Children()) {
    // Sources may carry the ID in capital letters; it is looked for in small ones.
    if (const std::string id = ToChartId(box->Caption()); id != box->Caption() && !element.GetChildByCaption(id))
      box->SetCaption(id);
    // The constructor enters the box in the element's Data, so the pointer isn't lost here.
    new TChartObject(*this, *box);
  }
}

TChartObject* TChartObjects::Create(const std::string& id, const TORVConfigElement* like) {
  return Add(id.empty() ? NewGuidText() : ToChartId(id), like,
             [this](TORVConfigElement& element) { return new TChartObject(*this, element); });
}

void TChartObjects::Remove(TChartObject* box) {
  // The arrows go first, since they still refer to the box.
  box->Unlink();
  Destroy(box);
}

TChartObject* TChartObjects::ObjectAt(QPoint point) const {
  for (int i = Count() - 1; i >= 0; --i)
    if (TChartObject* box = Get(i); box->IsVisible() && box->Bounds().contains(point)) return box;
  return nullptr;
}

// The edges of selected boxes come first, even under another box, so they can still be grasped. A
// hit merely inside a selected box doesn't count here and is left to ObjectAt.
std::pair<TChartObjectHit, TChartObject*> TChartObjects::HitTest(QPoint point) const {
  for (int i = Count() - 1; i >= 0; --i) {
    TChartObject* box = Get(i);
    if (!box->GetSelected() || !box->IsVisible()) continue;
    // Relies on the enum's order, with the edge and corner hits after Inside.
    if (const TChartObjectHit hit = HitBox(box->Bounds(), true, point); hit > TChartObjectHit::Inside)
      return {hit, box};
  }
  TChartObject* box = ObjectAt(point);
  return {box ? TChartObjectHit::Inside : TChartObjectHit::None, box};
}

void TChartObjects::TranslateSelected(QPoint offset) const {
  for (TChartObject* box : All())
    if (box->GetSelected()) box->SetBounds(box->Bounds().translated(WithinReach(offset)));
}

void TChartObjects::ResizeSelected(int width, int height) const {
  // Width and height are differences, not new sizes; they form a point just to pass through
  // WithinReach.
  const QPoint more = WithinReach({width, height});
  for (TChartObject* box : All()) {
    if (!box->GetSelected()) continue;
    box->SetWidth(box->GetWidth() + more.x());
    box->SetHeight(box->GetHeight() + more.y());
  }
}

}  // namespace vexlor
