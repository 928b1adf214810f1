// The project's diagram: its window, sheets, boxes, pictures and arrows. They are there while the window is open.

#include "diagram/diagram.h"
#include "diagram/diagram_window.h"
#include "foundation/file_helpers.h"
#include "foundation/messages.h"
#include "foundation/text_helpers.h"
#include "host_functions/binding.h"
#include "host_functions/families.h"
#include "host_functions/program.h"

namespace vexlor {

namespace {

// The window is asked for at every call and not kept, as the user may close it between two calls
// of a script. Without one an exception ends the call.
TDiagramForm& Form() {
  TDiagramForm* const form = Needed(RunningProgram().diagram).Form();
  if (!form) throw Exception(FromUnicode(u"プロジェクトダイアグラムが開かれていません。"));
  return *form;
}

// Indexes are checked by the lists.
template <class Items>
auto& ItemAt(const Items& items, int32_t index) {
  return *items.Get(index);
}

TChartSheet& SheetAt(int32_t index) {
  // The element holds its sheet as an untyped pointer. The cast is right as long as the children
  // of this element stand for sheets and for nothing else.
  return *static_cast<TChartSheet*>(Form().Sheets().Element().GetChild(index)->Data);
}

// For an index that must name an existing point: with three points, 0 to 2 pass.
// ChartConnectionInsertPoint does without this check, as it may also add at the end.
void CheckPoint(const TChartConnection& arrow, int32_t index) {
  if (index < 0 || index >= static_cast<int32_t>(arrow.Points().size()))
    throw EListError(FromUnicode(u"インデックスの範囲が許される領域を超えています。"));
}

// The type that the setter takes is deduced from the setter itself. A plain number can thus be
// handed to one that wants an enumeration, and the macros below needn't name that type.
template <class Item, class Owner, class Value>
void Assign(Item& item, void (Owner::*set)(Value), auto value) {
  (item.*set)(static_cast<std::remove_cvref_t<Value>>(value));
}

// Lists of objects go into a script's variable, or into a plug-in's buffer, which may be null to ask for their number.
template <auto list>
struct Listed;
// The function's type is taken apart into the kind of object and the arguments. Both forms take
// the list's own arguments first: for ArrowsFrom these are the arrows and the box.
template <class T, class... A, std::vector<T*> (*list)(A...)>
struct Listed<list> {
  static int32_t ForScript(A... arguments, Numbers& numbers) {
    // What the variable held before is dropped, so an empty list leaves it empty. Scripts get a
    // handle as a number for each object, where plug-ins get a lent pointer.
    numbers.clear();
    for (T* item : list(arguments...)) numbers.push_back(static_cast<int32_t>(Handles().Add(item)));
    return static_cast<int32_t>(numbers.size());
  }
  // With a null buffer the result is the full number of objects. Otherwise it is the number
  // written, which never exceeds `count`: five objects and room for three give 3. The list is made
  // anew in each call, so its length may differ between the question and the fetching.
  static int32_t ForPlugin(A... arguments, T** buffer, uint32_t count) {
    const std::vector<T*> items = list(arguments...);
    if (!buffer) return static_cast<int32_t>(items.size());
    const std::size_t given = std::min<std::size_t>(items.size(), count);
    std::transform(items.begin(), items.begin() + given, buffer, [](T* item) { return Handles().Lend(item); });
    return static_cast<int32_t>(given);
  }
};

}  // namespace

// Plug-ins get the name through PLUGIN_FUNCTION, and scripts through a static object that takes
// the function to register it. A list therefore needs no line in AddDiagrams. The name is part of
// the object's own name and must be unique in this file.
#define CHART_LIST(name, list)                   \
  PLUGIN_FUNCTION(name, Listed<list>::ForPlugin) \
  static const ::vexlor::binding::Offer offer##name([] { SCRIPT_FUNCTION(name, Listed<list>::ForScript) });

// A value with its two functions: CHART_VALUE(int32_t, int8_t, ChartObject, Edge, TChartObject, Edge) gives
// ChartObjectGetEdge and ChartObjectSetEdge. The second type is that in which it is stored.
#define CHART_VALUE(type, given, stored, prefix, property, Class, member)   \
  HOST_FUNCTION(type, prefix##Get##property, (Class & item)) {              \
    return static_cast<type>(item.Get##member());                           \
  }                                                                         \
  HOST_FUNCTION(void, prefix##Set##property, (Class & item, given value)) { \
    Assign(item, &Class::Set##member, static_cast<stored>(value));          \
  }
// For values that are passed on as full 32-bit numbers.
#define CHART_NUMBER(prefix, property, Class, member) \
  CHART_VALUE(int32_t, int32_t, int32_t, prefix, property, Class, member)
// For values kept in one byte. A script's number is cut to its low eight bits on the way in, so
// 257 is stored as 1.
#define CHART_BYTE(prefix, property, Class, member) \
  CHART_VALUE(int32_t, int32_t, int8_t, prefix, property, Class, member)
#define CHART_FLAG(prefix, property, Class, member) CHART_VALUE(bool, bool, bool, prefix, property, Class, member)
// The setter gets a string of its own, so the text passed in may go away after the call.
#define CHART_TEXT(prefix, property, Class, member) \
  CHART_VALUE(std::string, std::string_view, std::string, prefix, property, Class, member)

// The window

HOST_FUNCTION(bool, ChartIsActive, ()) {
  // Form() would raise an exception without a window. Here a closed window is a proper answer, so
  // the pointers are looked at directly.
  const Diagram* const diagram = RunningProgram().diagram;
  return diagram && diagram->Form();
}

HOST_FUNCTION(void, ChartActivate, ()) {
  // This asks the diagram itself, as Form() can't be used while the window is closed.
  Needed(RunningProgram().diagram).Show();
}

HOST_FUNCTION(void, ChartDeactivate, ()) {
  // Without a diagram there is nothing to close, and that isn't an error.
  if (RunningProgram().diagram) RunningProgram().diagram->Close();
}

HOST_FUNCTION(int32_t, ChartGetGridSize, ()) {
  // The grid belongs to the options of all sheets together, not to the active sheet.
  return Form().Sheets().Options().GridSize;
}

HOST_FUNCTION(int32_t, ChartGetClientWidth, ()) {
  // The viewport is the part in which the sheet is drawn, without the frame and the scroll bars.
  return Form().Panel().viewport()->width();
}

HOST_FUNCTION(int32_t, ChartGetClientHeight, ()) {
  return Form().Panel().viewport()->height();
}

HOST_FUNCTION(void, ChartRedraw, ()) {
  // The screen is brought up to date first, then painted at once. An ordinary update would wait
  // for the event loop, which doesn't get its turn while a script keeps running.
  Form().UpdateScreen(false, false);
  Form().Panel().viewport()->repaint();
}

HOST_FUNCTION(void, ChartProcessAfterObjectMoved, (bool keep, bool scroll)) {
  Form().UpdateScreen(keep, scroll);
}

// Sheets

HOST_FUNCTION(TChartSheet*, ChartSheetsGetActive, ()) {
  return Form().GetActiveSheet();
}

HOST_FUNCTION(void, ChartSheetsSetActive, (TChartSheet & sheet)) {
  // This goes through the window and not through the list of sheets, as the window shows the
  // active one.
  Form().SetActiveSheet(&sheet);
}

HOST_FUNCTION(int32_t, ChartSheetsGetActiveIndex, ()) {
  return Form().Sheets().GetActiveIndex();
}

HOST_FUNCTION(void, ChartSheetsSetActiveIndex, (int32_t index)) {
  // SheetAt turns the index into a sheet first, so both ways of activating one end in the same
  // call.
  Form().SetActiveSheet(&SheetAt(index));
}

HOST_FUNCTION(int32_t, ChartSheetsGetCount, ()) {
  return Form().Sheets().Count();
}

HOST_FUNCTION(TChartSheet*, ChartSheetsGetItems, (int32_t index)) {
  return &SheetAt(index);
}

// With the window closed, Form() raises its exception here. A script that enumerates then gets an
// error and not an empty list.
static std::vector<TChartSheet*> AllSheets() {
  std::vector<TChartSheet*> sheets;
  for (int i = 0; i < Form().Sheets().Count(); ++i) sheets.push_back(&SheetAt(i));
  return sheets;
}
CHART_LIST(ChartSheetsEnumerate, AllSheets)

HOST_FUNCTION(TChartSheet*, ChartSheetsByCaption, (std::string_view caption)) {
  // A caption that no sheet has gives null, so a script can use this to ask whether a sheet
  // exists.
  const TORVConfigElement* const sheet = Form().Sheets().Element().GetChildByCaption(caption);
  return sheet ? static_cast<TChartSheet*>(sheet->Data) : nullptr;
}

HOST_FUNCTION(TChartSheet*, ChartSheetsCreate, (std::string_view caption)) {
  TChartSheet* const sheet = Form().Sheets().Create(std::string(caption));
  // The tabs show the captions and are brought up to date here, as they are after a change of
  // caption.
  Form().UpdateTabs();
  return sheet;
}

HOST_FUNCTION(void, ChartSheetsRemove, (TChartSheet & sheet)) {
  // The window removes the sheet, not the list of sheets, since the sheet may be the one on show.
  Form().RemoveSheet(&sheet);
}

HOST_FUNCTION(void, ChartSheetsDelete, (int32_t index)) {
  Form().RemoveSheet(&SheetAt(index));
}

HOST_FUNCTION(std::string, ChartSheetGetCaption, (TChartSheet & sheet)) {
  return sheet.GetCaption();
}

HOST_FUNCTION(void, ChartSheetSetCaption, (TChartSheet & sheet, std::string_view caption)) {
  sheet.SetCaption(std::string(caption));
  Form().UpdateTabs();
}

HOST_FUNCTION(int32_t, ChartSheetGetIndex, (TChartSheet & sheet)) {
  return sheet.Element().GetIndex();
}

// The active sheet is scrolled, as far as it goes now.
static void SetTop(TChartSheet& sheet, QPoint top) {
  // For the active sheet the panel does the scrolling. UpdateScreen comes first, because how far
  // the panel can scroll depends on the present size of the contents. Any other sheet just keeps
  // the position, which isn't limited here.
  if (&sheet == Form().GetActiveSheet()) {
    Form().UpdateScreen(false, false);
    Form().Panel().ScrollTo(top);
  } else {
    sheet.Top = top;
  }
}

HOST_FUNCTION(int32_t, ChartSheetGetTopX, (TChartSheet & sheet)) {
  return sheet.Top.x();
}

HOST_FUNCTION(void, ChartSheetSetTopX, (TChartSheet & sheet, int32_t x)) {
  // SetTop takes both coordinates, so the one that isn't meant is passed as it stands.
  SetTop(sheet, {x, sheet.Top.y()});
}

HOST_FUNCTION(int32_t, ChartSheetGetTopY, (TChartSheet & sheet)) {
  return sheet.Top.y();
}

HOST_FUNCTION(void, ChartSheetSetTopY, (TChartSheet & sheet, int32_t y)) {
  SetTop(sheet, {sheet.Top.x(), y});
}

// The prefix and the property make the names, here ChartSheetGetScreenAutoSize and
// ChartSheetSetScreenAutoSize, and the last argument names the members that do the work.
CHART_FLAG(ChartSheet, ScreenAutoSize, TChartSheet, ScreenAutoSize)
CHART_NUMBER(ChartSheet, ScreenAutoSpace, TChartSheet, ScreenAutoSpace)
CHART_NUMBER(ChartSheet, ScreenWidth, TChartSheet, ScreenWidth)
CHART_NUMBER(ChartSheet, ScreenHeight, TChartSheet, ScreenHeight)

HOST_FUNCTION(void, ChartSheetClearSelected, (TChartSheet & sheet)) {
  sheet.ClearSelected();
}

HOST_FUNCTION(void, ChartSheetUpdateHidden, (TChartSheet & sheet)) {
  sheet.UpdateVisibility();
}

HOST_FUNCTION(void, ChartSheetTranslateSelected, (TChartSheet & sheet, int32_t x, int32_t y)) {
  sheet.TranslateSelected({x, y});
}

HOST_FUNCTION(void, ChartSheetResizeSelected, (TChartSheet & sheet, int32_t width, int32_t height)) {
  // Boxes have a size and arrows don't, so this goes to the boxes alone. Moving the selection is
  // left to the sheet as a whole.
  sheet.Objects().ResizeSelected(width, height);
}

HOST_FUNCTION(bool, ChartSheetScreenAutoResize, (TChartSheet & sheet)) {
  return sheet.ScreenAutoResize();
}

HOST_FUNCTION(TChartObjects*, ChartSheetGetObjects, (TChartSheet & sheet)) {
  // The boxes are part of the sheet, so the pointer is good no longer than the sheet is.
  return &sheet.Objects();
}

HOST_FUNCTION(TChartConnections*, ChartSheetGetConnections, (TChartSheet & sheet)) {
  return &sheet.Connections();
}

// The boxes of a sheet

HOST_FUNCTION(int32_t, ChartObjectsGetCount, (TChartObjects & boxes)) {
  return boxes.Count();
}

HOST_FUNCTION(TChartObject*, ChartObjectsGetItems, (TChartObjects & boxes, int32_t index)) {
  return &ItemAt(boxes, index);
}

HOST_FUNCTION(TChartObject*, ChartObjectsFind, (TChartObjects & boxes, std::string_view id)) {
  // An id that isn't found gives null and no error.
  return boxes.Find(id);
}

static std::vector<TChartObject*> AllBoxes(TChartObjects& boxes) {
  return boxes.All();
}
CHART_LIST(ChartObjectsEnumerate, AllBoxes)

// In the order in which they are drawn.
static std::vector<TChartObject*> SelectedBoxes(TChartObjects& boxes) {
  std::vector<TChartObject*> selected = boxes.EnumSelected();
  // EnumSelected lists them the other way round, so the order is turned here.
  std::ranges::reverse(selected);
  return selected;
}
CHART_LIST(ChartObjectsEnumSelected, SelectedBoxes)

HOST_FUNCTION(void, ChartObjectsClearSelected, (TChartObjects & boxes)) {
  boxes.ClearSelected();
}

HOST_FUNCTION(void, ChartObjectsTranslateSelected, (TChartObjects & boxes, int32_t x, int32_t y)) {
  boxes.TranslateSelected({x, y});
}

HOST_FUNCTION(void, ChartObjectsResizeSelected, (TChartObjects & boxes, int32_t width, int32_t height)) {
  boxes.ResizeSelected(width, height);
}

HOST_FUNCTION(TChartObject*, ChartObjectsCreate, (TChartObjects & boxes)) {
  return boxes.Create();
}

static std::string CheckedId(std::string_view text, QStringView failure) {
  // The text is brought into the form of chart ids before the test, and that form is what the
  // caller gets. The error shows the text as it was passed.
  const std::string id = ToChartId(text);
  // The opening brace is set here and the closing one starts `failure`, so "abc" appears in the
  // message as "{abc}".
  if (!ReadGuidText(id, 1)) throw Exception("{" + std::string(text) + FromUnicode(failure));
  return id;
}

HOST_FUNCTION(TChartObject*, ChartObjectsCreateByUuid, (TChartObjects & boxes, std::string_view id)) {
  // CheckedId raises its exception before anything is created, so a bad id leaves the boxes as
  // they were.
  return boxes.Create(CheckedId(id, u"} は、正しい Uuid の形式ではありません。"));
}

HOST_FUNCTION(void, ChartObjectsRemove, (TChartObjects & boxes, TChartObject& box)) {
  // A box of another sheet is left alone without an error. The list must not be asked to remove
  // what it doesn't own.
  if (&box.Owner() == &boxes) boxes.Remove(&box);
}

HOST_FUNCTION(void, ChartObjectsDelete, (TChartObjects & boxes, int32_t index)) {
  // The owner needn't be compared here, as the box comes from this very list.
  boxes.Remove(&ItemAt(boxes, index));
}

// A box

HOST_FUNCTION(std::string, ChartObjectGetUuid, (TChartObject & box)) {
  return box.GetUuid();
}

// The user is told why not.
HOST_FUNCTION(bool, ChartObjectSetUuid, (TChartObject & box, std::string_view text)) {
  // The id that is stored comes from ToChartId. The text in lower case is for the messages alone.
  const std::string id = ToChartId(text), named = FromUnicode(u"チャートID \"") + LowerAscii(std::string(text));
  // It returns false so that each check can tell the user and leave in one statement.
  const auto refuse = [&](QStringView reason, QStringView caption) {
    ShowMessageBox(named + FromUnicode(reason), FromUnicode(caption), MB_ICONERROR, MB_TOPMOST | MB_SETFOREGROUND);
    return false;
  };
  if (!ReadGuidText(id, 1))
    return refuse(u"\" は、正しいユニバーサルユニークID文字形式(GUID)ではありません。", u"チャートIDの記述ミス");
  // The search covers the boxes that share this one's owner. Finding the box itself is no clash,
  // so setting the id that it already has succeeds.
  if (const TChartObject* known = box.Owner().Find(id); known && known != &box)
    return refuse(u"\" は、他のオブジェクトのチャートIDと重複しています。", u"チャートIDの重複");
  box.SetUuid(id);
  return true;
}

// The prefix may be longer than the name of the type: ChartObjectUnitJump and Absolute give
// ChartObjectUnitJumpGetAbsolute, which calls GetUnitJumpAbsolute.
CHART_BYTE(ChartObject, Type, TChartObject, Type)
CHART_FLAG(ChartObjectUnitJump, Absolute, TChartObject, UnitJumpAbsolute)
CHART_TEXT(ChartObjectUnitJump, Path, TChartObject, UnitJumpPath)
CHART_TEXT(ChartObjectMacro, Code, TChartObject, MacroCode)

HOST_FUNCTION(std::string, ChartObjectImitateGetUuid, (TChartObject & box)) {
  return box.GetImitateUuid();
}

HOST_FUNCTION(void, ChartObjectImitateSetUuid, (TChartObject & box, std::string_view id)) {
  // What is checked here is the form of the id. Whether a box with that id exists isn't asked,
  // unlike the search for duplicates in ChartObjectSetUuid.
  box.SetImitateUuid(CheckedId(id, u"} は、正しい Uuid ではありません。"));
}

CHART_BYTE(ChartObject, HorizonAlignment, TChartObject, HorizonAlignment)
CHART_BYTE(ChartObject, VerticalAlignment, TChartObject, VerticalAlignment)
CHART_FLAG(ChartObject, Transparent, TChartObject, Transparent)
CHART_BYTE(ChartObject, Edge, TChartObject, Edge)
CHART_NUMBER(ChartObject, Left, TChartObject, Left)
CHART_NUMBER(ChartObject, Top, TChartObject, Top)
CHART_NUMBER(ChartObject, Width, TChartObject, Width)
CHART_NUMBER(ChartObject, Height, TChartObject, Height)
CHART_NUMBER(ChartObject, Margin, TChartObject, Margin)
CHART_NUMBER(ChartObject, Spacing, TChartObject, Spacing)
CHART_BYTE(ChartObject, Layout, TChartObject, Layout)
CHART_TEXT(ChartObject, Caption, TChartObject, Caption)
CHART_NUMBER(ChartObject, Color, TChartObject, Color)
CHART_NUMBER(ChartObject, ForeColor, TChartObject, ForeColor)
CHART_FLAG(ChartObject, Selected, TChartObject, Selected)
CHART_FLAG(ChartObject, HiddenVisible, TChartObject, HiddenVisible)

HOST_FUNCTION(int32_t, ChartObjectGetCenterX, (TChartObject & box)) {
  // The centre is worked out from the bounds at each call. It has no setter: a box is moved by its
  // left and top edges.
  return CentreOf(box.Bounds()).x();
}

HOST_FUNCTION(int32_t, ChartObjectGetCenterY, (TChartObject & box)) {
  return CentreOf(box.Bounds()).y();
}

HOST_FUNCTION(void, ChartObjectSetOriginalFont,
              (TChartObject & box, std::string_view name, int32_t charset, int32_t size)) {
  // The font starts as a copy of the one in use, so whatever isn't among the arguments stays as it
  // is.
  TFont font = box.GetFont();
  font.Name = name;
  // The low eight bits are kept, so 0x180 becomes 0x80.
  font.Charset = charset & 0xFF;
  font.Size = size;
  box.SetOriginalFont(font);
}

HOST_FUNCTION(void, ChartObjectClearOriginalFont, (TChartObject & box)) {
  // A default font takes the place of the one that ChartObjectSetOriginalFont has set.
  box.SetOriginalFont({});
}

HOST_FUNCTION(TChartGlyphImage*, ChartObjectGetGlyph, (TChartObject & box)) {
  return &box.Glyph();
}

HOST_FUNCTION(int32_t, ChartObjectGetIndex, (TChartObject & box)) {
  return box.GetIndex();
}

HOST_FUNCTION(void, ChartObjectAutoCaptioning, (TChartObject & box)) {
  box.AutoCaptioning();
}

HOST_FUNCTION(void, ChartObjectAutoSizing, (TChartObject & box, bool width, bool height, bool grid)) {
  box.AutoSizing(width, height, grid);
}

HOST_FUNCTION(void, ChartObjectBringToFront, (TChartObject & box)) {
  box.BringToFront();
}

HOST_FUNCTION(void, ChartObjectSendToBack, (TChartObject & box)) {
  box.SendToBack();
}

HOST_FUNCTION(void, ChartObjectUnlink, (TChartObject & box)) {
  box.Unlink();
}

HOST_FUNCTION(void, ChartObjectSelectHierarchy, (TChartObject & box, bool select)) {
  // The set starts empty for each call. Boxes noted in an earlier walk would otherwise count as
  // visited in this one.
  std::set<TChartObject*> visited;
  box.SelectHierarchy(select, visited);
}

HOST_FUNCTION(void, ChartObjectDoAction, (TChartObject & box)) {
  // The action belongs to the window, so this needs it open. The list holds this one box, whatever
  // else is selected.
  Form().Actions().DoAction({&box});
}

// The picture of a box. A failure is told to the user, and the script goes on.

HOST_FUNCTION(void, ChartGlyphLoadFromFile, (TChartGlyphImage & glyph, std::string_view path, bool keep)) {
  // The full name is used for both the format and the reading, so neither depends on the current
  // folder.
  const std::string name = FullFileName(path);
  try {
    // With `keep` the contents of the file are read here and handed over. Otherwise the glyph gets
    // the name and loads the file itself.
    if (keep)
      glyph.LoadFromStream(GlyphFormatOf(name), ReadPicture(name));
    else
      glyph.LoadFromFile(GlyphFormatOf(name), name);
  } catch (const Exception& error) {
    // Exceptions from finding the format and from reading end here too. Changed is still called
    // afterwards, as a failed attempt may have left the picture altered.
    TellFailure(error.Message());
  }
  glyph.Changed();
}

HOST_FUNCTION(int32_t, ChartGlyphGetFormat, (TChartGlyphImage & glyph)) {
  return static_cast<int32_t>(glyph.Format());
}

HOST_FUNCTION(void, ChartGlyphSetFormatToUnited, (TChartGlyphImage & glyph, int32_t index)) {
  glyph.SetUnited(index);
  // Called after the new value is in place, so that whoever reacts to the change finds it there.
  glyph.Changed();
}

HOST_FUNCTION(bool, ChartGlyphGetPathAbsolute, (TChartGlyphImage & glyph)) {
  return glyph.IsPathAbsolute();
}

HOST_FUNCTION(void, ChartGlyphSetPathAbsolute, (TChartGlyphImage & glyph, bool on)) {
  glyph.SetPathAbsolute(on);
  glyph.Changed();
}

HOST_FUNCTION(int32_t, ChartGlyphGetUnitedIndex, (TChartGlyphImage & glyph)) {
  return glyph.UnitedIndex();
}

// These flags are plain members without setters, so assigning one tells nobody. Each setter made
// here has to call Changed itself.
#define CHART_GLYPH_FLAG(flag)                                                    \
  HOST_FUNCTION(bool, ChartGlyphGet##flag, (TChartGlyphImage & glyph)) {          \
    return glyph.flag;                                                            \
  }                                                                               \
  HOST_FUNCTION(void, ChartGlyphSet##flag, (TChartGlyphImage & glyph, bool on)) { \
    glyph.flag = on;                                                              \
    glyph.Changed();                                                              \
  }
CHART_GLYPH_FLAG(Outline)
CHART_GLYPH_FLAG(ScalingMin)
CHART_GLYPH_FLAG(ScalingMag)

HOST_FUNCTION(int32_t, ChartGlyphGetWidth, (TChartGlyphImage & glyph)) {
  // This is the size of the picture itself, before the box scales it.
  return glyph.GetGraphic().Size().width();
}

HOST_FUNCTION(int32_t, ChartGlyphGetHeight, (TChartGlyphImage & glyph)) {
  return glyph.GetGraphic().Size().height();
}

// The arrows of a sheet

HOST_FUNCTION(int32_t, ChartConnectionsGetCount, (TChartConnections & arrows)) {
  return arrows.Count();
}

HOST_FUNCTION(TChartConnection*, ChartConnectionsGetItems, (TChartConnections & arrows, int32_t index)) {
  return &ItemAt(arrows, index);
}

HOST_FUNCTION(TChartConnection*, ChartConnectionsCreate, (TChartConnections & arrows)) {
  // A new arrow has no box at either end. ChartConnectionSetSourceObject and
  // ChartConnectionSetDestObject attach it.
  return arrows.Create(nullptr, nullptr);
}

HOST_FUNCTION(void, ChartConnectionsRemove, (TChartConnections & arrows, TChartConnection& arrow)) {
  // As with boxes, an arrow of another sheet is left where it is, without an error.
  if (&arrow.Owner() == &arrows) arrows.Remove(&arrow);
}

HOST_FUNCTION(void, ChartConnectionsDelete, (TChartConnections & arrows, int32_t index)) {
  arrows.Remove(&ItemAt(arrows, index));
}

static std::vector<TChartConnection*> AllArrows(TChartConnections& arrows) {
  return arrows.All();
}
CHART_LIST(ChartConnectionsEnumerate, AllArrows)

static std::vector<TChartConnection*> ArrowsFrom(TChartConnections& arrows, TChartObject& box) {
  return arrows.EnumSource(box);
}
CHART_LIST(ChartConnectionsEnumSource, ArrowsFrom)

static std::vector<TChartConnection*> ArrowsTo(TChartConnections& arrows, TChartObject& box) {
  return arrows.EnumDest(box);
}
CHART_LIST(ChartConnectionsEnumDest, ArrowsTo)

static std::vector<TChartConnection*> SelectedArrows(TChartConnections& arrows) {
  return arrows.EnumSelected();
}
CHART_LIST(ChartConnectionsEnumSelected, SelectedArrows)

static std::vector<TChartConnection*> HiddenArrows(TChartConnections& arrows) {
  return arrows.EnumHidden();
}
CHART_LIST(ChartConnectionsEnumHidden, HiddenArrows)

HOST_FUNCTION(void, ChartConnectionsClearSelected, (TChartConnections & arrows)) {
  arrows.ClearSelected();
}

HOST_FUNCTION(void, ChartConnectionsTranslateSelected, (TChartConnections & arrows, int32_t x, int32_t y)) {
  arrows.TranslateSelected({x, y});
}

// An arrow

HOST_FUNCTION(int32_t, ChartConnectionGetIndex, (TChartConnection & arrow)) {
  return arrow.GetIndex();
}

HOST_FUNCTION(std::string, ChartConnectionGetUuid, (TChartConnection & arrow)) {
  return arrow.GetUuid();
}

CHART_BYTE(ChartConnection, Shape, TChartConnection, Shape)
CHART_BYTE(ChartConnection, Link, TChartConnection, Link)
CHART_FLAG(ChartConnection, Hidden, TChartConnection, Hidden)
CHART_NUMBER(ChartConnection, Color, TChartConnection, Color)
CHART_FLAG(ChartConnection, Selected, TChartConnection, Selected)

HOST_FUNCTION(TChartObject*, ChartConnectionGetSourceObject, (TChartConnection & arrow)) {
  return arrow.Source();
}

HOST_FUNCTION(void, ChartConnectionSetSourceObject, (TChartConnection & arrow, TChartObject* box)) {
  // The box comes as a pointer and not as a reference, so null can be passed on, as it is for both
  // ends of a new arrow.
  arrow.SetSourceObject(box);
}

HOST_FUNCTION(TChartObject*, ChartConnectionGetDestObject, (TChartConnection & arrow)) {
  return arrow.Dest();
}

HOST_FUNCTION(void, ChartConnectionSetDestObject, (TChartConnection & arrow, TChartObject* box)) {
  arrow.SetDestObject(box);
}

HOST_FUNCTION(void, ChartConnectionInsertPoint, (TChartConnection & arrow, int32_t index, int32_t x, int32_t y)) {
  // The points are changed in a copy and set as a whole, so the arrow never has a half-changed
  // list.
  std::vector<QPoint> points = arrow.Points();
  // The index is brought into range and not refused. With three points, -1 inserts before the
  // first and 9 adds after the last.
  points.insert(points.begin() + std::clamp<int32_t>(index, 0, static_cast<int32_t>(points.size())), QPoint(x, y));
  arrow.SetPoints(std::move(points));
}

HOST_FUNCTION(void, ChartConnectionDeletePoint, (TChartConnection & arrow, int32_t index)) {
  // Here the index must be that of an existing point. Erasing at the end of a vector is undefined,
  // so the check has to come first.
  CheckPoint(arrow, index);
  std::vector<QPoint> points = arrow.Points();
  points.erase(points.begin() + index);
  arrow.SetPoints(std::move(points));
}

HOST_FUNCTION(int32_t, ChartConnectionGetPointCount, (TChartConnection & arrow)) {
  return static_cast<int32_t>(arrow.Points().size());
}

HOST_FUNCTION(void, ChartConnectionGetPoints, (TChartConnection & arrow, int32_t index, int32_t& x, int32_t& y)) {
  // The check comes before the variables are written, so after an error both keep their values.
  CheckPoint(arrow, index);
  const QPoint point = arrow.Points()[static_cast<std::size_t>(index)];
  x = point.x();
  y = point.y();
}

HOST_FUNCTION(void, ChartConnectionRemoveInvalidPoints, (TChartConnection & arrow)) {
  arrow.RemoveInvalidPoints();
}

HOST_FUNCTION(void, ChartConnectionTranslate, (TChartConnection & arrow, int32_t x, int32_t y)) {
  arrow.Translate({x, y});
}

HOST_FUNCTION(void, ChartConnectionReverse, (TChartConnection & arrow)) {
  arrow.Reverse();
}

HOST_FUNCTION(void, ChartConnectionBringToFront, (TChartConnection & arrow)) {
  arrow.BringToFront();
}

HOST_FUNCTION(void, ChartConnectionSendToBack, (TChartConnection & arrow)) {
  arrow.SendToBack();
}

HOST_FUNCTION(void, ChartConnectionSelectHierarchy, (TChartConnection & arrow, bool select)) {
  // The arrow takes no set of visited boxes from here, unlike ChartObjectSelectHierarchy.
  arrow.SelectHierarchy(select);
}

// HOST_FUNCTION and CHART_LIST offer their functions where they stand, so nothing is left to add
// here.
void AddDiagrams() {}

}  // namespace vexlor
