// What the menu of the project's tree does with nodes and files.
#include <set>

#include "controls/input_query.h"
#include "controls/menu_items.h"
#include "documents/document.h"
#include "documents/editor_props.h"
#include "documents/project_file.h"
#include "documents/vx_fountain.h"
#include "files/files.h"
#include "foundation/file_helpers.h"
#include "foundation/messages.h"
#include "foundation/text_converter.h"
#include "platform/errors.h"
#include "platform/paths.h"
#include "platform/shell.h"
#include "platform/text.h"
#include "projects/folder_import.h"
#include "projects/project_tree.h"
#include "workbench/commands.h"
#include "workbench/document_tabs.h"
#include "workbench/panels.h"
#include "workbench/project.h"
#include "workbench/status_line.h"

namespace vexlor {

// Documents

void ProjectTreeView::Open(Element& file) {
  // Name and read-only state are read before anything is opened, and the element isn't touched
  // after that.
  const std::string name = file.Caption();
  const Element* node = NodeTree::Owner(file);
  const bool readOnly = ProjectFile::ReadOnly(node);
  TAppTabControl& tabs = workbench_.tabs;
  // A document that is already open is only brought to the front; its read-only state stays as it
  // is.
  TMDIChildWrapper* document = tabs.FindDocumentByName(name, false, true);
  if (!document) {
    document = files_.opener.TabOpenFile(name, true);
    if (document && readOnly) MakeDocumentReadOnly(*document);
  }
  if (!document) return;
  workbench_.panels.SetFocusToMainWindow(false);
  tabs.ActivateDocument(tabs.IndexOf(document));
  tabs.FocusActiveDocument();
}

// The project may come from anywhere, and another program may do anything with its file.
void ProjectTreeView::OpenAsUsual(Element& file) {
  // Files not marked for the shell open in the editor without a question. For the others the
  // project's trust is asked first, and a refusal opens nothing.
  if (!ProjectFile::OpensFromShell(file)) return Open(file);
  const std::string name = file.Caption();
  if (workbench_.project.trust.Ask(true)) OpenWithShell(name);
}

// A node's own files come before those of the nodes in it.
std::vector<ProjectTreeView::Element*> ProjectTreeView::Collect(Element* node, bool foldedToo) const {
  // A null node stands for the whole project, which has no files of its own here, only top nodes.
  // Without foldedToo a folded node ends the walk, so an expanded node inside a folded one is not
  // reached either.
  std::vector<Element*> files;
  if (node && !foldedToo && !IsExpanded(*node)) return files;
  if (node) files = nodes_.FilesOf(*node);
  for (Element* inner : nodes_.NodesOf(node)) std::ranges::copy(Collect(inner, foldedToo), std::back_inserter(files));
  return files;
}

void ProjectTreeView::OpenAll(bool foldedToo) {
  // With nothing selected the walk begins at all top nodes.
  const std::vector<Element*> start = SelectedNode() ? std::vector{SelectedNode()} : nodes_.NodesOf(nullptr);
  std::vector<std::string> names, missing;
  std::set<std::string> readOnly;
  for (Element* node : start)
    for (const Element* file : Collect(node, foldedToo)) {
      const std::string& name = file->Caption();
      // Noted before OpenFiles runs, since afterwards it could not be told which documents were
      // open already. Those count as present even when the file is gone from the disk, and they
      // are not made read-only.
      const bool open = workbench_.tabs.FindDocumentByName(name, false, true);
      (open || FileExists(name) ? names : missing).push_back(name);
      if (!open && ProjectFile::ReadOnly(*node)) readOnly.insert(name);
    }
  // Choosing "all" only ends the warnings; the files that were found are opened all the same.
  for (const std::string& name : missing)
    if (ShowMessageDialog(FromUnicode(u"ファイル『") + name +
                              FromUnicode(u"』は、存在しない為、開けませんでした。\n"
                                          u"（この警告を再度表示しない場合は、“すべて”を選択してください。）"),
                          mtWarning, mbOK | mbAll) == mrAll)
      break;
  if (names.empty()) return;
  // New tabs go right behind the active one: with tab 2 active they begin at 3.
  int index = workbench_.tabs.ActiveIndex() + 1;
  files_.opener.OpenFiles(names, index);
  // Looked up again by name, because a file may have failed to open.
  for (const std::string& name : readOnly)
    if (TMDIChildWrapper* document = workbench_.tabs.FindDocumentByName(name, false, true))
      MakeDocumentReadOnly(*document);
  workbench_.panels.SetFocusToMainWindow(true);
}

// For the folded ones, the files that can be seen are taken away from all files. If an expanded
// node shows a.txt and holds a folded node with b.txt, only b.txt is closed.
void ProjectTreeView::CloseAll(bool foldedOnly) {
  std::vector<Element*> files = Collect(SelectedNode(), true);
  if (foldedOnly) {
    const std::vector<Element*> shown = Collect(SelectedNode(), false);
    const std::set<Element*> kept(shown.begin(), shown.end());
    std::erase_if(files, [&](Element* file) { return kept.contains(file); });
  }
  // Closing may ask the user about changes, so names are compared from here on and no element is
  // needed any more.
  std::set<std::string> names;
  for (const Element* file : files) names.insert(file->Caption());
  workbench_.tabs.CloseDocuments(Asking::Changes, [&](TMDIChildWrapper& document) {
    return !document.IsScratch() && names.contains(GetDocumentFileName(document));
  });
}

// Nodes

void ProjectTreeView::AskNewNode() {
  const std::string name =
      ComboInputBox(FromUnicode(u"ノードの新規作成"), FromUnicode(u"作成するノードの名前を入力してください"), "");
  if (name.empty()) return;
  // Asked for after the dialog, so the parent is what is selected then and not an element from
  // before it.
  Element* parent = SelectedNode();
  Change(u"ノード作成の失敗"_s, [&] { return &nodes_.AddNode(parent, name); });
}

void ProjectTreeView::AskNewName(Element& node) {
  // The tree may change while a dialog is open, and the reference to the node may then point to
  // nothing. The same count is compared after each dialog in this class that goes on to use an
  // element.
  const int seen = changes_;
  const std::string name =
      ComboInputBox(FromUnicode(u"ノード名の変更"), FromUnicode(u"ノード名を入力してください"), node.Caption());
  if (seen != changes_) return;
  Change(u"ノード名変更の失敗"_s, [&] {
    nodes_.Rename(node, name);
    return &node;
  });
}

void ProjectTreeView::ToggleFlag(Element& node, const char* flag) {
  // The flag is flipped on this node before the question, so answering no still leaves it changed
  // here.
  const bool on = !node.ReadBool(flag, false);
  node.WriteBool(flag, on);
  if (nodes_.NodesOf(&node).empty()) return;
  const int seen = changes_;
  if (ShowMessageBox(FromUnicode(u"このノードの下階層にもノードが含まれています。\n"
                                 u"新しいオプションを下階層ノードにも適用しますか？"),
                     FromUnicode(u"下階層ノードに対するオプションの適用"), MB_YESNO | MB_ICONQUESTION,
                     MB_SETFOREGROUND | MB_TOPMOST) != IDYES ||
      seen != changes_)
    return;
  // A std::function, because it calls itself. Nodes below get the new value and are not flipped
  // one by one, so they all agree with this node afterwards.
  const std::function<void(Element&)> apply = [&](Element& parent) {
    for (Element* inner : nodes_.NodesOf(&parent)) {
      inner->WriteBool(flag, on);
      apply(*inner);
    }
  };
  apply(node);
}

// The nodes that were open inside it stay so.
void ProjectTreeView::MoveNode(Element* parent, Element& node, int place) {
  // Paths are used to remember which nodes are open, as they can be rewritten for the new position
  // once the move is done.
  const std::string before = NodeTree::PathOf(node);
  std::vector<std::string> open = ExpandedPaths();
  // The slash keeps neighbours out: for "A/B" the path "A/B/X" stays in the list, while "A/Bc" is
  // dropped.
  std::erase_if(open, [&](const std::string& path) { return path != before && !path.starts_with(before + "/"); });
  Element* moved = nullptr;
  Change(u"移動操作の中止"_s, [&] { return moved = &nodes_.MoveNode(parent, node, place); });
  // Still null when the move did not go through; then there is nothing to expand again.
  if (!moved) return;
  const std::string after = NodeTree::PathOf(*moved);
  // Swaps the front part of each path. A node moved from "A/B" to "C/B" turns "A/B/X" into
  // "C/B/X".
  for (std::string& path : open) path.replace(0, before.size(), after);
  Expand(open);
}

void ProjectTreeView::ImportFolder(Element& node) {
  const int seen = changes_;
  const std::optional<FolderImport> import =
      AskFolderImport(&workbench_.panels.Window(), workbench_.documents.editorProps,
                      ExtractFileDir(workbench_.project.FileName()), nodes_, node);
  // Empty when the user gave up the dialog.
  if (!import || seen != changes_) return;
  std::vector<std::string> added;
  Change(u"プロジェクトファイルのインポート"_s, [&] {
    added = ImportFiles(nodes_, node, *import);
    return &node;
  });
  // Taken from the tree after the change, not carried over from before it.
  if (QTreeWidgetItem* const item = currentItem()) item->setExpanded(true);
  workbench_.status.ShowStatus(FromUnicode(u"%1 個のファイルをインポートしました."_s.arg(added.size())));
  AskForMacros(added, nullptr);
}

// What a node holds goes with it.
void ProjectTreeView::AskToRemove(Element& element) {
  const int seen = changes_;
  const size_t files = NodeTree::IsFile(element) ? 0 : nodes_.AllFilesOf(&element).size();
  // A node with nothing but empty nodes inside is asked about too, with a count of 0 files. Files
  // and empty nodes go without a question.
  const bool holds = files > 0 || (!NodeTree::IsFile(element) && !nodes_.NodesOf(&element).empty());
  if (holds && ShowMessageBox(FromUnicode(u"ノード『") + element.Caption() +
                                  FromUnicode(u"』を、含まれている %1 個のファイルの登録ごと削除しますか？\n"
                                              u"（ディスク上のファイルは、削除されません。）"_s.arg(files)),
                              FromUnicode(u"ノードの削除"), MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2,
                              MB_SETFOREGROUND | MB_TOPMOST) != IDYES)
    return;
  // Compared after the question, since the element may have gone while it was open.
  if (seen == changes_) Remove({&element});
}

// What the files below a node are read with; every value in use is checked. They are looked through when the menu
// opens.
void ProjectTreeView::AddSettingsMenus(QMenu& menu, Element& node, bool enabled) {
  // One line of such a menu: when it is checked and what it writes to each file. An empty caption
  // makes a separator.
  struct Choice {
    QString caption;
    std::function<bool(const Element& file)> isChosen;
    std::function<void(Element& file)> choose;
  };
  const auto add = [&](const QString& caption, const std::vector<Choice>& choices) {
    QMenu* list = menu.addMenu(caption);
    list->setEnabled(enabled);
    // Runs each time the menu opens, so the old entries are cleared first. The choices are
    // captured by value because they are locals of the caller; the node is captured by reference
    // and used only while the tree is unchanged.
    connect(list, &QMenu::aboutToShow, this, [=, this, &node, seen = changes_] {
      list->clear();
      if (seen != changes_) return;
      const std::vector<Element*> files = nodes_.AllFilesOf(&node);
      for (const Choice& choice : choices) {
        if (choice.caption.isEmpty()) {
          list->addSeparator();
          continue;
        }
        // One file with the value is enough for a check mark. If the files below use two different
        // encodings, both are checked, and picking one gives it to all of them.
        AddSwitch(*list, choice.caption,
                  std::ranges::any_of(files, [&](const Element* file) { return choice.isChosen(*file); }), [=, this] {
                    // The tree may also change between the opening of the menu and the click, and
                    // the file pointers are from the opening.
                    if (seen != changes_) return;
                    for (Element* file : files) choice.choose(*file);
                  });
      }
    });
  };
  // Makes the choices for a text setting: one for each value, a separator, and one that removes
  // the setting. A removed setting reads as an empty text, which is how the last choice knows it
  // is in use.
  const auto texts = [](const char* setting, const std::vector<std::string>& values) {
    std::vector<Choice> choices;
    for (const std::string& value : values)
      choices.push_back({ToUnicode(value).replace(u'&', u"&&"_s),
                         [=](const Element& file) { return file.ReadString(setting, "") == value; },
                         [=](Element& file) { file.WriteString(setting, value); }});
    choices.emplace_back();
    choices.push_back({u"自動判別"_s, [=](const Element& file) { return file.ReadString(setting, "").empty(); },
                       [=](Element& file) { file.RemoveValue(setting); }});
    return choices;
  };
  // Left out when the project does not recognise encodings; an option that was never set counts as
  // on.
  if (workbench_.project.Options().ReadBool("RecognizeCharCode", true))
    add(u"ノード下のファイル読込時文字コードの一括変更"_s, texts(ProjectFile::CharCode.name, CharCodeNames()));
  std::vector<std::string> kinds;
  // A kind without a caption can't be offered: its entry would turn into a separator, and its
  // value would read as a removed setting.
  for (const TVXFountain* kind : EnumerateFountains(workbench_.documents.editorProps))
    if (!kind->Caption.empty()) kinds.push_back(kind->Caption);
  add(u"ノード下のファイル読込時強調構文表示の一括変更"_s, texts("Fountain", kinds));

  const char* setting = ProjectFile::ExcludeSearchAndReplace.name;
  add(u"ノード下のファイル一括検索／置換対象の一括変更"_s,
      {{u"対象に含める(&I)"_s, [=](const Element& file) { return !file.ReadBool(setting, false); },
        [=](Element& file) { file.RemoveValue(setting); }},
       {u"対象に含めない(&E)"_s, [=](const Element& file) { return file.ReadBool(setting, false); },
        [=](Element& file) { file.WriteBool(setting, true); }}});
}

void ProjectTreeView::contextMenuEvent(QContextMenuEvent* event) {
  QPoint position = event->globalPos();
  // A click makes the item under the mouse current, or none on empty space, so that commands
  // working on the selection act on what the menu was opened for. From the keyboard the menu opens
  // below the current text.
  if (event->reason() != QContextMenuEvent::Keyboard)
    setCurrentItem(itemAt(event->pos()));
  else if (currentItem())
    position = viewport()->mapToGlobal(TextRect(*currentItem()).bottomLeft());
  Element* const element = Selected();
  // On empty space both are false and element is null; entries added there must not touch it.
  const bool file = element && NodeTree::IsFile(*element), node = element && !file;
  const bool idle = !workbench_.running.Any();
  QMenu menu;
  // Each entry is wrapped the same way: it does nothing if the tree has changed since the menu was
  // built, and errors of the command are dealt with by Guard.
  const auto add = [&](const QString& caption, bool enabled, auto command) {
    QAction* action = menu.addAction(caption, this, [=, this, seen = changes_] {
      if (seen == changes_) Guard(command);
    });
    action->setEnabled(enabled);
    return action;
  };
  if (element) {
    // Expanding a node is possible at all times, but opening a file waits until nothing is
    // running.
    QAction* open =
        add(u"開く(&O)"_s, idle || node, [=, this] { file ? Open(*element) : currentItem()->setExpanded(true); });
    menu.setDefaultAction(open);
  }
  if (file) {
    QAction* shell = add(u"シェルから開く(&S)"_s, true, [=] { OpenWithShell(element->Caption()); });
    // Comes after the default set above and replaces it, so that the bold entry agrees with what a
    // double click does.
    if (ProjectFile::OpensFromShell(*element)) menu.setDefaultAction(shell);
    add(u"一つ上のフォルダを開く(&I)"_s, true, [=] { ShowFileInExplorer(element->Caption()); });
  } else {
    if (node) menu.addSeparator();
    // Goes through nodes only and skips files. With no current item it begins at the invisible
    // root, which has no row of its own to expand.
    const auto expandAll = [this](bool on) {
      const std::function<void(QTreeWidgetItem&)> apply = [&](QTreeWidgetItem& item) {
        if (&item != invisibleRootItem()) item.setExpanded(on);
        for (int i = 0; i < item.childCount(); ++i)
          if (!NodeTree::IsFile(*ElementOf(item.child(i)))) apply(*item.child(i));
      };
      apply(currentItem() ? *currentItem() : *invisibleRootItem());
    };
    add(u"ノード下の階層ノードをすべて展開(&E)"_s, true, [=] { expandAll(true); });
    add(u"ノード下の階層ノードをすべて非展開(&F)"_s, true, [=] { expandAll(false); });
    menu.addSeparator();
    add(u"ノード下のファイルをすべて開く(&J)"_s, idle, [this] { OpenAll(true); });
    // For a folded node Collect would find nothing, so the entry is left out.
    if (!node || IsExpanded(*element))
      add(u"展開ノード下のファイルをすべて開く(&K)"_s, idle, [this] { OpenAll(false); });
    add(u"ノード下のファイルをすべて閉じる(&L)"_s, idle, [this] { CloseAll(false); });
    add(u"非展開ノード下のファイルをすべて閉じる(&M)"_s, idle, [this] { CloseAll(true); });
  }
  menu.addSeparator();
  for (const char* command : {"AddToProject1", "RemoveFromProject1"}) {
    TAction* action = workbench_.commands.FindMenuTag(command);
    // Brings caption and state up to date, as both are copied into the menu right below.
    action->Update();
    add(action->Caption(), action->Enabled(), [action] { action->Execute(); });
  }
  add(u"ノードの新規作成(&N)..."_s, idle, [this] { AskNewNode(); });
  if (node) add(u"ノード名を変更(&G)..."_s, true, [=, this] { AskNewName(*element); });
  // Disabled without an element, which keeps the command from using a null pointer.
  add(u"削除(&D)"_s, element && idle, [=, this] { AskToRemove(*element); });
  if (file && EditProperties) {
    menu.addSeparator();
    add(u"プロパティー(&P)"_s, true, [=, this] {
      if (EditProperties(*element)) viewport()->update();
    });
  }
  if (node) {
    menu.addSeparator();
    const auto flag = [&](const QString& caption, const char* name) {
      // The command reads the stored flag and flips it; the check mark is only set from it when
      // the menu is built.
      QAction* action = add(caption, idle, [=, this] { ToggleFlag(*element, name); });
      action->setCheckable(true);
      action->setChecked(element->ReadBool(name, false));
    };
    flag(u"ノード下のファイルを絶対パスとして取り扱う"_s, ProjectFile::AbsolutePath.name);
    flag(u"ノード下のファイルを書き込み禁止として取り扱う"_s, ProjectFile::ReadOnly.name);
    AddSettingsMenus(menu, *element, idle);
    add(u"ノード下のファイルをフォルダからインポート..."_s, idle, [=, this] { ImportFolder(*element); });
    menu.addSeparator();
    for (const int by : {-1, 1})
      add(by < 0 ? u"このノードの優先順位を一つ上げる"_s : u"このノードの優先順位を一つ下げる"_s, idle, [=, this] {
        // Step moves the node by one place. When it refuses, there is a beep and the same element
        // is returned.
        Change({}, [&] {
          if (!nodes_.Step(*element, by)) QApplication::beep();
          return element;
        });
      });
    add(u"このノードの階層レベルを一つ上げる"_s, idle, [=, this] {
      // The new parent is the owner's owner. For X in a top node A that is null, so X becomes a
      // top node itself; a node already at the top only gets a beep.
      if (Element* owner = NodeTree::Owner(*element))
        MoveNode(NodeTree::Owner(*owner), *element, -1);
      else
        QApplication::beep();
    });
  }
  menu.addSeparator();
  QAction* follow = add(u"自動走査モード"_s, true, [this] { SetFollowsDocument(!follows_); });
  follow->setCheckable(true);
  follow->setChecked(follows_);
  menu.exec(position);
}

// Keys and clicks

void ProjectTreeView::mouseDoubleClickEvent(QMouseEvent* event) {
  const QTreeWidgetItem* item = itemAt(event->pos());
  Element* element = ElementOf(item);
  // Nodes, empty space and other buttons get the usual handling of the tree.
  if (!element || !NodeTree::IsFile(*element) || event->button() != Qt::LeftButton)
    return QTreeWidget::mouseDoubleClickEvent(event);
  // Beside the text of a file nothing happens, not even the tree's own handling.
  if (!TextRect(*item).contains(event->pos())) return;
  Guard([&] {
    // Shift is tested first and wins when Ctrl is held as well.
    if (event->modifiers() & Qt::ShiftModifier) return void(ShowFileInExplorer(element->Caption()));
    if (!(event->modifiers() & Qt::ControlModifier)) return OpenAsUsual(*element);
    // Ctrl turns the usual way round: a file marked for the shell opens in the editor, any other
    // one opens with the shell. The trust question of OpenAsUsual isn't asked on this path.
    ProjectFile::OpensFromShell(*element) ? Open(*element) : void(OpenWithShell(element->Caption()));
  });
}

void ProjectTreeView::keyPressEvent(QKeyEvent* event) {
  Element* element = Selected();
  if ((event->key() != Qt::Key_Return && event->key() != Qt::Key_Enter) || !element)
    return QTreeWidget::keyPressEvent(event);
  Guard([&] {
    // On a node the key folds or unfolds it; on a file it does the same as a plain double click.
    if (!NodeTree::IsFile(*element)) return currentItem()->setExpanded(!currentItem()->isExpanded());
    OpenAsUsual(*element);
  });
}

}  // namespace vexlor
