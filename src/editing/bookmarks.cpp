#include "editing/bookmarks.h"

#include "controls/menu_images.h"
#include "controls/speed_menu.h"
#include "documents/document.h"
#include "documents/document_window.h"
#include "editor/editor.h"
#include "foundation/double_byte.h"
#include "foundation/text_helpers.h"
#include "platform/text.h"
#include "workbench/commands.h"
#include "workbench/document_tabs.h"
#include "workbench/panels.h"
#include "workbench/program_menus.h"

namespace vexlor {

namespace {

// A bookmark as the menu over all documents shows it.
struct Bookmark {
  TMDIChildWrapper* document;
  int number;
  QString caption;
  QString place;  // document and line
  int image;
};

QString ForMenu(QString text) {
  return text.replace(u'&', u"&&"_s);
}

// What a menu shows of a line: no more than 80 bytes, on one line and without tabs, which would set off a hot key.
std::string Excerpt(const std::string& line) {
  constexpr std::size_t longest = 80;
  std::string text = Trim(line);
  if (text.size() > longest) text = text.substr(0, CharacterStart(text, longest)) + "...";
  std::ranges::replace_if(
      text, [](unsigned char byte) { return byte < ' '; }, ' ');
  return text;
}

// Those of the active document first, then those of the one before it, then the others in the order of their tabs.
std::vector<Bookmark> CollectBookmarks(const TAppTabControl& tabs) {
  TMDIChildWrapper* const current = tabs.CurrentDocument();
  std::vector<TMDIChildWrapper*> documents{current};
  const auto add = [&](TMDIChildWrapper* document) {
    if (document && std::ranges::count(documents, document) == 0) documents.push_back(document);
  };
  add(tabs.OldActiveDocument());
  for (int i = 0; i < tabs.Count(); ++i) add(tabs.Document(i));

  std::vector<Bookmark> bookmarks;
  for (TMDIChildWrapper* document : documents) {
    if (!document) continue;
    const TMDIChild* window = document->Window();
    const QString name = window ? window->windowTitle() : ToUnicode(GetDocumentFileName(*document));
    const char* image = document == current                    ? "bookmark-current"
                        : document == tabs.OldActiveDocument() ? "bookmark-last"
                                                               : "bookmark-other";
    for (int number = 0; number <= 9; ++number) {
      int line = document->GetRowMarkIndex(number);
      if (line >= 0 && window) line = window->ActiveEditor()->RowToLines(line);
      if (line < 0 || line >= document->Lines().GetCount()) continue;
      const std::size_t index = bookmarks.size();
      const QString key = index < 10   ? u"&%1: "_s.arg(index)
                          : index < 36 ? u"&%1: "_s.arg(QChar(u'A' + static_cast<int>(index) - 10))
                                       : QString();
      const QString place = u"%1(%2)"_s.arg(name).arg(line + 1);
      const QString text = ToUnicode(Excerpt(document->Lines().Get(line)));
      bookmarks.push_back({document, number,
                           key + u"しおり %1 に移動 @ "_s.arg(number) + ForMenu(place + u": "_s + text), place,
                           MenuImages::Get().Index(image)});
    }
  }
  return bookmarks;
}

}  // namespace

Bookmarks::Bookmarks(Workbench& workbench) : workbench_(workbench), tabs_(workbench.tabs) {
  for (int number = 0; number <= 9; ++number) {
    const auto update = [=, this](TAction& action) {
      const TMDIChildWrapper* document = tabs_.CurrentDocument();
      action.SetEnabled(document);
      action.SetChecked(document && document->GetRowMarkIndex(number) >= 0);
    };
    const std::string digit = std::to_string(number);
    workbench_.commands.Bind(
        "SetShiori" + digit, [=, this] { ShioriSet(number, false, true); }, update);
    workbench_.commands.Bind(
        "GotoShiori" + digit, [=, this] { ShioriGoto(number); }, update);
  }
  workbench_.commands.Bind(
      "ShioriMoveToFile1", [] {}, [this](TAction& action) { action.SetEnabled(tabs_.CurrentDocument()); });
  workbench_.menus.FillMenu("ShioriMoveToFile1", [this](TMenuItem& menu) { BuildShioriMoveToFileMenu(menu); });
}

bool Bookmarks::ShioriSet(int bookmark, bool explicitly, bool on) {
  const TMDIChildWrapper* document = tabs_.CurrentDocument();
  if (!document) return false;
  if (bookmark < rm0 || bookmark > rm15) return true;
  TEditor& editor = GetDocumentEditor(*document);
  const auto mark = static_cast<TRowMark>(bookmark);
  const int row = editor.Row();
  if (!explicitly) on = !(editor.GetListRowMarks(row) & MarkBit(mark));
  // Setting it here takes it off any other row.
  editor.PutRowMark(row, mark);
  if (!on) editor.DeleteRowMark(row, mark);
  return true;
}

bool Bookmarks::ShioriGoto(int bookmark) {
  const TMDIChildWrapper* document = tabs_.CurrentDocument();
  if (!document) return false;
  TEditor& editor = GetDocumentEditor(*document);
  if (bookmark >= rm0 && bookmark <= rm15) editor.GotoRowMark(static_cast<TRowMark>(bookmark));
  editor.setFocus();
  return true;
}

void Bookmarks::BuildShioriMoveToFileMenu(TMenuItem& menu) {
  menu.Clear();
  const TMDIChildWrapper* last = nullptr;
  for (const Bookmark& bookmark : CollectBookmarks(tabs_)) {
    if (std::exchange(last, bookmark.document) != bookmark.document) menu.Add(u"-"_s);
    TMenuItem& item = menu.Add(bookmark.caption);
    item.SetHint(bookmark.place);
    item.Tag = bookmark.number;
    item.SetImageIndex(bookmark.image);
    item.OnClick = [=, this](TMenuItem&) { ClickBookmark(bookmark.document, bookmark.number, false); };
  }
  if (!last) menu.Add(u"(なし)"_s).SetEnabled(false);
}

void Bookmarks::ClickBookmark(TMDIChildWrapper* document, int number, bool remove) {
  // It may have been closed since the menu was built.
  if (tabs_.IndexOf(document) >= 0) document->BookmarkItemClick(number, remove);
}

void Bookmarks::PopupBookmarks(QPoint position, bool multiColumn) {
  auto menu = std::make_shared<TSpeedPopupMenu>(multiColumn);
  const TMDIChildWrapper* last = nullptr;
  for (const Bookmark& bookmark : CollectBookmarks(tabs_)) {
    if (last && last != bookmark.document) menu->Root.AddSeparator();
    last = bookmark.document;
    TSpeedMenuItem& item = menu->Root.Add(bookmark.caption);
    item.ShowAccelChar = true;
    item.Hint = bookmark.place;
    item.Glyph = MenuImages::Get().Icon(bookmark.image);
    item.OnClick = [=, this] { ClickBookmark(bookmark.document, bookmark.number, false); };
    item.OnPopupMenu = [=, this](QPoint at) {
      QMenu options;
      QAction* go =
          options.addAction(ForMenu(u"しおり %1 に移動 @ %2"_s.arg(QString::number(bookmark.number), bookmark.place)));
      options.setDefaultAction(go);
      options.addSeparator();
      options.addAction(u"このしおりを削除(&D)"_s);
      const QAction* chosen = options.exec(at);
      if (!chosen) return;
      ClickBookmark(bookmark.document, bookmark.number, chosen != go);
      workbench_.panels.Window().activateWindow();
      CloseAllSpeedMenus();
    };
  }
  if (!last) menu->Root.Add(u"(なし)"_s).Enabled = false;
  TSpeedPopupMenu::Popup(menu, position);
}

}  // namespace vexlor
