/*
 * Keeps the open documents in a vector in the order of the tabs: entry i belongs to tab i, so a
 * change to the one is passed on to the other. The active document and the one before it are held
 * as indices, which are worked out anew when entries move or go. To change the active one,
 * Announce runs first, its index is looked up again because listeners may have moved tabs, then
 * active_ is set and Announced follows. Two counters hold back window work and refreshes until the
 * outermost update ends.
 */
#include "workbench/document_tabs.h"

#include "documents/document.h"
#include "documents/document_window.h"
#include "editor/editor.h"
#include "editor/key_macro.h"
#include "platform/paths.h"
#include "platform/text.h"
#include "workbench/tab_strip.h"

namespace vexlor {

TAppTabControl::TAppTabControl(TabStrip& strip)
    : strip_(strip), colours_{clBtnText, clMaroon, clGray, clBtnFace, clBtnFace,
                              clGreen,   clAqua,   clAqua, clYellow,  clYellow} {
  strip_.OnActivate = [this](int index) { index == active_ ? FocusActiveDocument() : ActivateDocument(index); };
  strip_.OnMove = [this](int from, int to) { MoveTab(from, to, false); };
  ApplyColours();
}

TAppTabControl::~TAppTabControl() = default;

TMDIChildWrapper* TAppTabControl::Document(int index) const {
  return index >= 0 && index < Count() ? documents_[index].document : nullptr;
}

int TAppTabControl::IndexOf(const TMDIChildWrapper* document) const {
  // Whoever asks mostly means the document that was added last, or the active one.
  if (document == nullptr) return -1;
  // Both are mere hints: the pointer decides, so a stale index does no harm. Null is turned away
  // above, as a hint out of range gives null, too, and would match.
  for (int likely : {lastAdded_, active_})
    if (Document(likely) == document) return likely;
  auto found = std::find_if(documents_.begin(), documents_.end(),
                            [&](const Entry& entry) { return entry.document == document; });
  return found == documents_.end() ? -1 : static_cast<int>(found - documents_.begin());
}

TMDIChildWrapper* TAppTabControl::CurrentDocument() const {
  return host_ ? host_->CurrentDocument() : nullptr;
}

std::string TAppTabControl::FolderInFront() const {
  std::string folder;
  for (const TMDIChildWrapper* document : {CurrentDocument(), OldActiveDocument()})
    if (document && folder.empty()) folder = ExtractFilePath(GetDocumentFileName(*document));
  return folder;
}

// Keeps the name it files under, because the document's own name may be another by the time Unfile
// needs the key.
void TAppTabControl::File(Entry& entry) {
  entry.fileName = GetDocumentFileName(*entry.document);
  byName_.emplace(ExtractFileName(entry.fileName), entry.document);
}

void TAppTabControl::Unfile(Entry& entry) {
  auto [first, last] = byName_.equal_range(ExtractFileName(entry.fileName));
  // Files of the same name from several folders share a key; erasing by the key alone would drop
  // the others, too.
  auto found = std::find_if(first, last, [&](const auto& item) { return item.second == entry.document; });
  if (found != last) byName_.erase(found);
}

// Looks only at documents filed under the same bare name, upper and lower case aside, with ever
// looser matches: the name as given, then expanded from the current folder, then the bare name in
// the same case, then any. With only /a/Notes.txt open, a search for notes.txt from another folder
// gets it in the last pass. A name with a slash stops after the second, since it means one certain
// file.
TMDIChildWrapper* TAppTabControl::FindDocumentByName(const std::string& fileName, bool skipScratch,
                                                     bool exactOnly) const {
  TMDIChildWrapper* current = CurrentDocument();
  auto named = byName_.equal_range(ExtractFileName(fileName));
  // Of several documents with the name the current one is meant, else the first in the order of the tabs.
  auto find = [&](auto matches) {
    TMDIChildWrapper* result = nullptr;
    for (auto item = named.first; item != named.second; ++item) {
      TMDIChildWrapper* document = item->second;
      bool closing = document->Window() && document->Window()->Closing();
      if (closing || (skipScratch && document->IsScratch()) || !matches(*document)) continue;
      if (document == current) return document;
      // The multimap keeps equal names in the order of filing, which moved tabs no longer follow,
      // so their places are compared.
      if (!result || IndexOf(document) < IndexOf(result)) result = document;
    }
    return result;
  };
  const auto findExactly = [&](const std::string& name) {
    return find([&](const TMDIChildWrapper& document) { return SameFile(GetDocumentFileName(document), name); });
  };
  if (TMDIChildWrapper* exact = findExactly(fileName); exact || exactOnly) return exact;
  TMDIChildWrapper* inFolder = findExactly(ExpandFileName(fileName));
  if (inFolder || fileName.find('/') != std::string::npos) return inFolder;
  TMDIChildWrapper* sameCase = find(
      [&](const TMDIChildWrapper& document) { return ExtractFileName(GetDocumentFileName(document)) == fileName; });
  return sameCase ? sameCase : find([](const TMDIChildWrapper&) { return true; });
}

void TAppTabControl::AddDocument(TMDIChildWrapper* document) {
  lastAdded_ = Count();
  documents_.push_back({document, {}});
  Entry& entry = documents_.back();
  File(entry);
  strip_.Insert(lastAdded_, {Caption(*document), ToUnicode(entry.fileName), ToQColor(FrontColour(*document))});
  strip_.SetActive(active_, oldActive_);
}

void TAppTabControl::RemoveDocument(TMDIChildWrapper* document) {
  // This comes before the early return: CloseDocument puts a document into leaving_ after it has
  // left the list, so the call made when it dies finds no index.
  leaving_.erase(document);
  int index = IndexOf(document);
  if (index < 0) return;
  bool announce = index == active_;
  if (announce) {
    // The left neighbour is announced, as counted before the removal: closing tab 2 announces 1.
    // For tab 0 it is 0, the place that the next one moves into.
    Announce(std::clamp(active_ - 1, 0, Count() - 1));
    index = IndexOf(document);  // the event may have closed or moved tabs
    if (index < 0) return;
  }
  Unfile(documents_[index]);
  documents_.erase(documents_.begin() + index);
  strip_.Remove(index);
  lastAdded_ = -1;
  // Both indices shift with the tabs behind the gap. With tab 1 removed, active_ 3 becomes 2 and
  // means the same document; with active_ at 1 it becomes 0, the left neighbour. When the last
  // document goes, active_ becomes -1.
  if (oldActive_ >= index) --oldActive_;
  if (active_ >= index) active_ = std::min(std::max(active_ - 1, 0), Count() - 1);
  if (Count() == 0) oldActive_ = -1;
  strip_.SetActive(active_, oldActive_);
  if (host_->phase == ProgramPhase::TakingDown) return;
  if (!IsWindowUpdating()) {
    if (TMDIChildWrapper* current = CurrentDocument()) current->Activate();
    BindKeyMacro();
  }
  if (announce) {
    FocusActiveDocument();
    Announced();
  }
  if (active_ >= 0) strip_.KeepVisible(active_);
  if (!IsWindowUpdating() && !IsUpdating()) RefreshAnchorViews();
  if (singleDisplay_ && OnDockActive) OnDockActive();
  UpdateMainCaption();
}

void TAppTabControl::MoveTab(int from, int to, bool keepVisible) {
  if (!Document(from) || !Document(to)) return;
  TMDIChildWrapper* active = Document(active_);
  TMDIChildWrapper* oldActive = Document(oldActive_);
  // The tabs between shift by one place. With A B C D, moving 1 to 3 gives A C D B, and moving 3
  // to 1 gives A D B C.
  auto first = documents_.begin();
  if (from < to)
    std::rotate(first + from, first + from + 1, first + to + 1);
  else
    std::rotate(first + to, first + from, first + from + 1);
  lastAdded_ = to;
  active_ = IndexOf(active);
  oldActive_ = IndexOf(oldActive);
  strip_.Move(from, to);
  strip_.SetActive(active_, oldActive_);
  if (keepVisible) strip_.KeepVisible(active_);
}

void TAppTabControl::Announce(int index) {
  OnChanging(index);
}

void TAppTabControl::Announced() {
  OnChanged();
}

void TAppTabControl::BindKeyMacro() {
  if (!host_->keyMacro) return;
  TMDIChildWrapper* current = CurrentDocument();
  host_->keyMacro->SetControl(current && current->Window() ? current->Window()->ActiveEditor() : nullptr);
}

void TAppTabControl::ActivateDocument(int index) {
  index = std::min(index, Count() - 1);
  if (index >= 0 && index != active_) {
    TMDIChildWrapper* chosen = Document(index);
    Announce(index);
    index = IndexOf(chosen);  // the event may have closed or moved tabs
    if (index < 0) return UpdateMainCaption();
    // Asked while active_ still names the old document, so that its window leaves the client panel
    // before the new one is docked there.
    TMDIChildWrapper* previous = CurrentDocument();
    if (singleDisplay_ && previous && previous->Window()) previous->Window()->UndockFromClientPanel(false);
    oldActive_ = active_;
    active_ = index;
    strip_.SetActive(active_, oldActive_);
    // During a window update only the indices change; EndWindowUpdate brings up the document that
    // is current at the end.
    if (!IsWindowUpdating()) {
      chosen->Activate();
      if (singleDisplay_) chosen->Window()->DockToClientPanel();
      OnActivated(*chosen);
    }
    // A listener of OnActivated may have closed the document. IndexOf only compares the pointer
    // and doesn't read through it.
    if (IndexOf(chosen) >= 0) chosen->Timer().start();
    FocusActiveDocument();
    if (!IsWindowUpdating()) BindKeyMacro();
    Announced();
  }
  UpdateMainCaption();
}

void TAppTabControl::ActivateOldActive() {
  // At first, and when the one before was closed, the neighbour takes its place.
  const bool known = Document(oldActive_) && oldActive_ != active_;
  // The neighbour is the left one, or for tab 0 the right one. With a single document, 1 is cut
  // down to 0, which is active already, and only the main caption is renewed.
  ActivateDocument(known ? oldActive_ : active_ > 0 ? active_ - 1 : active_ + 1);
}

void TAppTabControl::SetOldActiveIndex(int index) {
  oldActive_ = index;
  strip_.SetActive(active_, oldActive_);
}

void TAppTabControl::FocusActiveDocument() {
  TMDIChildWrapper* document = Document(active_);
  if (!document) return;
  if (TMDIChild* window = document->Window(); window && !window->Closing() && !IsWindowUpdating()) {
    if (!singleDisplay_) {
      window->ShowInArea();
      if (window->isMinimized()) window->showNormal();
      // Should this lead back to WindowActivated, active_ names this tab already and that call
      // ends at once.
      host_->frame.MdiArea()->setActiveSubWindow(window);
    }
    if (TEditor* editor = window->ActiveEditor()) editor->setFocus();
  }
  ShowActiveTab();
}

void TAppTabControl::ShowActiveTab() {
  if (active_ < 0) return;  // a script has closed it
  strip_.KeepVisible(active_);
  RefreshTab(active_);
  if (!IsWindowUpdating() && !IsUpdating()) RefreshAnchorViews();
  UpdateMainCaption();
}

// Lets the tab follow a window that became active, while ActivateDocument goes from the tab to the
// window; so nothing is raised or focused here. While CloseDocument runs, choosingNext_ keeps a
// window that the area picks from becoming the active document.
void TAppTabControl::WindowActivated(TMDIChild& window) {
  if (host_->phase == ProgramPhase::TakingDown || choosingNext_ || singleDisplay_ || IsWindowUpdating()) return;
  TMDIChildWrapper* document = &window.Document();
  int index = IndexOf(document);
  if (index < 0 || index == active_) return;
  Announce(index);
  index = IndexOf(document);
  if (index < 0) return;
  oldActive_ = active_;
  active_ = index;
  strip_.SetActive(active_, oldActive_);
  ShowActiveTab();
  BindKeyMacro();
  Announced();
}

// The number is the window's place in its group, counted from 1. The second window of a changed
// a.txt reads a.txt:2*, while a scratch text has a star on both sides, changed or not.
QString TAppTabControl::Caption(const TMDIChildWrapper& document) const {
  QString caption = ToUnicode(ExtractFileName(GetDocumentFileName(document)));
  TMDIChild* window = document.Window();
  if (window && window->Group().Windows().size() > 1) {
    const std::vector<TMDIChild*>& windows = window->Group().Windows();
    caption += u':' + QString::number(std::find(windows.begin(), windows.end(), window) - windows.begin() + 1);
  }
  if (document.IsScratch()) return u'*' + caption + u'*';
  return window && window->GetModified() ? caption + u'*' : caption;
}

TColor TAppTabControl::FrontColour(const TMDIChildWrapper& document) const {
  if (document.Window() && document.Window()->GetModified()) return colours_[ModifiedTabFront];
  return colours_[document.IsScratch() ? ScratchTabFront : TabFront];
}

// The index must be valid. When a text has got another file name, its entry is filed anew here,
// with Unfile still using the old name.
void TAppTabControl::RefreshTab(int index) {
  Entry& entry = documents_[index];
  if (entry.fileName != GetDocumentFileName(*entry.document)) {
    Unfile(entry);
    File(entry);
  }
  QString caption = Caption(*entry.document);
  bool changed = strip_.At(index).caption != caption;
  strip_.Change(index, caption, ToUnicode(entry.fileName), ToQColor(FrontColour(*entry.document)));
  if (changed) entry.document->Timer().start();
}

void TAppTabControl::UpdateTabCaptions(int index) {
  if (index >= 0) {
    if (index < Count()) RefreshTab(index);
    return;
  }
  strip_.BeginUpdate();
  for (int i = 0; i < Count(); ++i) RefreshTab(i);
  strip_.EndUpdate();
}

void TAppTabControl::UpdateDocumentTab(TMDIChildWrapper* document) {
  int index = IndexOf(document);
  if (index < 0) return;
  RefreshTab(index);
  document->Timer().start();
}

void TAppTabControl::UpdateMainCaption() {
  if (IsUpdating() || !OnMainCaption) return;
  TMDIChildWrapper* current = singleDisplay_ ? CurrentDocument() : nullptr;
  OnMainCaption(!current            ? QString()
                : current->Window() ? current->Window()->windowTitle()
                                    : ToUnicode(GetDocumentFileName(*current)));
}

void TAppTabControl::RefreshAnchorViews() {
  if (refreshing_) return;
  refreshing_ = true;
  OnRefreshAnchorViews();
  refreshing_ = false;
}

void TAppTabControl::BeginUpdate() {
  ++updates_;
  strip_.BeginUpdate();
}

void TAppTabControl::EndUpdate() {
  if (updates_ == 0) return;
  strip_.EndUpdate();
  if (--updates_ > 0) return;
  UpdateMainCaption();
  // If a window update is still open, its end refreshes the views instead; EndWindowUpdate leaves
  // it to this method in the same way.
  if (!IsWindowUpdating()) RefreshAnchorViews();
}

void TAppTabControl::BeginWindowUpdate(bool redrawOff) {
  // Counted in single-display mode, too, so that begin and end stay in pairs.
  if (windowUpdates_++ > 0 || singleDisplay_) return;
  if (redrawOff) host_->frame.MdiArea()->setUpdatesEnabled(false);
}

void TAppTabControl::EndWindowUpdate(const std::vector<TMDIChildWrapper*>& last) {
  if (windowUpdates_ == 0 || --windowUpdates_ > 0 || singleDisplay_) return;
  // Each window is raised above the one before, so the last in the list lies on top until the
  // current one is brought up.
  for (TMDIChildWrapper* document : last)
    if (IndexOf(document) >= 0 && document->Window()) document->Window()->raise();
  if (TMDIChildWrapper* current = CurrentDocument()) {
    current->Activate();
    FocusActiveDocument();
  }
  BindKeyMacro();
  host_->frame.MdiArea()->setUpdatesEnabled(true);
  if (!IsUpdating()) RefreshAnchorViews();
}

void TAppTabControl::SetColour(TabColour which, TColor colour) {
  // A plain face stays plain when it gets another colour.
  bool face = which == TabBack || which == ActiveTabBack || which == OldActiveTabBack;
  // Relies on each gradation standing right after its face in TabColour. If TabBack and
  // TabGradation are both clBtnFace and TabBack becomes clYellow, both do. The comparison needs
  // the old face, so it comes before the assignment.
  if (face && colours_[which + 1] == colours_[which]) colours_[which + 1] = colour;
  colours_[which] = colour;
  ApplyColours();
  if (which <= ScratchTabFront) UpdateTabCaptions(-1);
}

void TAppTabControl::ApplyColours() {
  auto face = [&](TabColour which) { return TabFace{ToQColor(colours_[which]), ToQColor(colours_[which + 1])}; };
  strip_.SetColours({face(TabBack), face(ActiveTabBack), face(OldActiveTabBack), ToQColor(colours_[ActiveTabFront])});
}

void TAppTabControl::SetSingleDisplayMode(bool on, const std::vector<TMDIChildWrapper*>& lastUsed) {
  if (singleDisplay_ == on) return;
  singleDisplay_ = true;  // windows that come and go meanwhile don't become the current one
  QWidget& window = *host_->frame.ClientPanel()->window();
  window.setUpdatesEnabled(false);
  const auto draw = qScopeGuard([&] { window.setUpdatesEnabled(true); });
  // The windows leave and enter an area that is seen in its whole size: a hidden one forgets which is active.
  const auto changePlaces = [&] {
    QWidget *area = host_->frame.MdiArea(), *panel = host_->frame.ClientPanel();
    (on ? area : panel)->hide();
    (on ? panel : area)->show();
  };
  if (!on) changePlaces();

  std::vector<TMDIChildWrapper*> order;
  // The order runs from the bottom window to the top one. With A B C D open, C and then A in
  // lastUsed and C current, this gives B D, the reversed list adds A C, and C stays last.
  for (const Entry& entry : documents_)
    if (std::ranges::count(lastUsed, entry.document) == 0) order.push_back(entry.document);
  order.insert(order.end(), lastUsed.rbegin(), lastUsed.rend());
  TMDIChildWrapper* current = CurrentDocument();
  if (current) {
    std::erase(order, current);
    order.push_back(current);
  }
  for (TMDIChildWrapper* document : order) document->SetDocked(on);
  if (on) changePlaces();
  // The mode has to be right before FocusActiveDocument, which shows the window in the area only
  // when this is false.
  singleDisplay_ = on;
  if (current) {
    if (on && current->Window()) current->Window()->DockToClientPanel();
    FocusActiveDocument();
  }
  UpdateMainCaption();
}

void TAppTabControl::SetBigFont(bool on) {
  if (bigFont_ == on) return;
  // Set first, so that IsBigFont gives the new state while the windows change. Documents without a
  // window are passed over.
  bigFont_ = on;
  for (Entry& entry : documents_)
    if (entry.document->Window()) entry.document->Window()->ApplyFont(on);
}

int TAppTabControl::GetWheelScrollLines() const {
  return lineScrollEnabled_ ? lineScrollSize_ : QApplication::wheelScrollLines();
}

}  // namespace vexlor
