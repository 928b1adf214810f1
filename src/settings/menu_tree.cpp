/*
 * Keeps a menu as a tree of rows and turns it into settings and back. Load builds the rows level
 * by level and Save writes them in the same form, which WriteMenu also makes from a real menu, so
 * that Load can read either. The last row of each level is its end mark, which is added on loading
 * and left out on saving. A command's caption is kept only where it differs from the command's
 * own.
 */
#include "settings/menu_tree.h"

#include "controls/menu_images.h"
#include "foundation/settings_store.h"
#include "foundation/text_helpers.h"
#include "platform/text.h"
#include "settings/command_list.h"
#include "workbench/commands.h"

namespace vexlor {

namespace {

enum { KindRole = FilterTextRole + 1, CaptionRole };

// Goes from the last row to the first and visits what is below an entry before the entry itself,
// so that visit may remove the entry it gets. When row 2 goes, rows 1 and 0 keep their numbers.
void ForEachEntry(const QStandardItem& parent, const std::function<void(QStandardItem& entry)>& visit) {
  for (int row = parent.rowCount() - 1; row >= 0; --row) {
    QStandardItem* entry = parent.child(row);
    ForEachEntry(*entry, visit);
    visit(*entry);
  }
}

}  // namespace

QStandardItem* NewMenuEntry(MenuEntry kind) {
  auto* entry = new QStandardItem;
  entry->setData(static_cast<int>(kind), KindRole);
  if (kind == MenuEntry::Separator) {
    entry->setText(u"─────────(区切り)─────────"_s);
    entry->setIcon(ProgramIcon(u"separator"_s));
  } else if (kind == MenuEntry::Submenu) {
    entry->setIcon(ProgramIcon(u"submenu"_s));
    // Even an empty submenu has a row before which an entry can be put.
    entry->appendRow(NewMenuEntry(MenuEntry::End));
  } else {
    entry->setText(u"<最後尾>"_s);
    QFont font;
    font.setItalic(true);
    entry->setFont(font);
    entry->setForeground(Qt::gray);
  }
  entry->setData(entry->text(), FilterTextRole);
  return entry;
}

MenuTree::MenuTree(const Commands& commands) : commands_(commands) {}

MenuEntry MenuTree::Kind(const QStandardItem& entry) {
  // A row without this role gives 0, which is Command, so that has to stay the first of the kinds.
  return static_cast<MenuEntry>(entry.data(KindRole).toInt());
}

QString MenuTree::CommandName(const QStandardItem& entry) {
  return entry.data(CommandNameRole).toString();
}

QString MenuTree::Caption(const QStandardItem& entry) const {
  // The caption given here comes first, then the command's own, and the bare name stands in for a
  // command that isn't found.
  if (HasOwnCaption(entry)) return entry.data(CaptionRole).toString();
  const TAction* command = commands_.FindMenuTag(FromUnicode(CommandName(entry)));
  return command ? command->Caption() : CommandName(entry);
}

bool MenuTree::HasOwnCaption(const QStandardItem& entry) {
  return entry.data(CaptionRole).isValid();
}

void MenuTree::SetCaption(QStandardItem& entry, const QString& caption) const {
  const TAction* command = commands_.FindMenuTag(FromUnicode(CommandName(entry)));
  // The command's own caption isn't stored as a special one, so the entry follows the command if
  // its caption changes later.
  if (command && caption == command->Caption()) return RecoverCaption(entry);
  entry.setData(caption, CaptionRole);
  entry.setText(WithoutMarks(caption));
}

void MenuTree::RecoverCaption(QStandardItem& entry) const {
  // Has to come first, as Caption would otherwise return the caption that is being dropped.
  entry.setData({}, CaptionRole);
  entry.setText(WithoutMarks(Caption(entry)));
}

QStandardItem& MenuTree::Level(const QStandardItem& entry) {
  // An entry at the top has no parent in Qt's model, and the invisible root takes its place. The
  // entry has to be in a model already.
  return entry.parent() ? *entry.parent() : *entry.model()->invisibleRootItem();
}

std::set<QString> MenuTree::CommandNames() const {
  std::set<QString> names;
  ForEachEntry(*invisibleRootItem(), [&](const QStandardItem& entry) {
    if (Kind(entry) == MenuEntry::Command) names.insert(CommandName(entry));
  });
  return names;
}

bool MenuTree::RemoveCommands(const std::set<QString>& names) {
  bool any = false;
  ForEachEntry(*invisibleRootItem(), [&](QStandardItem& entry) {
    if (Kind(entry) != MenuEntry::Command || !names.contains(CommandName(entry))) return;
    // This deletes the entry, so nothing may use it afterwards. For a submenu's entry the level is
    // the submenu, which itself stays even when it becomes empty.
    Level(entry).removeRow(entry.row());
    any = true;
  });
  return any;
}

QStandardItem* MenuTree::NewRow(const std::string& command) const {
  const TAction* known = commands_.FindMenuTag(command);
  return known ? NewCommandRow(*known) : NewMissingCommandRow(ToUnicode(command));
}

void MenuTree::Load(const TORVConfigElement& level) {
  clear();
  LoadLevel(level, *invisibleRootItem());
}

void MenuTree::LoadLevel(const TORVConfigElement& level, QStandardItem& parent) const {
  // Some numbers may be missing, and a damaged count may be huge.
  const int count = std::min(level.ReadInteger("Count", 0), 10'000);
  // A count below zero gives an empty level.
  for (int i = 0; i < count; ++i) {
    const TORVConfigElement* stored = level.GetChildByCaption(std::to_string(i));
    if (!stored) continue;
    const std::string type = stored->ReadString("Type", "");
    const TORVConfigValue* caption = stored->GetValueByName("Caption");
    QStandardItem* entry = nullptr;
    if (type == "Separator") {
      entry = NewMenuEntry(MenuEntry::Separator);
    } else if (type == "Parent" && caption) {
      entry = NewMenuEntry(MenuEntry::Submenu);
      // LoadLevel adds an end mark itself. With two of them SaveLevel would write the first as a
      // separator.
      entry->removeRow(0);
      LoadLevel(*stored, *entry);
    } else if (type == "Object") {
      const std::string command = stored->ReadString("Action", "");
      if (!commands_.IsGone(command)) entry = NewRow(command);
    }
    // An unknown type, a submenu without a caption and a command that is gone all end here. The
    // entries after it move up, and Save numbers them anew.
    if (!entry) continue;
    if (caption) SetCaption(*entry, ToUnicode(caption->GetText()));
    parent.appendRow(entry);
  }
  parent.appendRow(NewMenuEntry(MenuEntry::End));
}

void MenuTree::Save(TORVConfigElement& level) const {
  // The level may have held more entries than there are now, and these would stay behind.
  level.Clear();
  SaveLevel(*invisibleRootItem(), level);
}

void MenuTree::SaveLevel(const QStandardItem& parent, TORVConfigElement& level) const {
  // The end mark isn't stored: four rows give the children 0 to 2 and a count of 3.
  const int count = parent.rowCount() - 1;
  for (int row = 0; row < count; ++row) {
    const QStandardItem& entry = *parent.child(row);
    TORVConfigElement& stored = *level.AddChild(std::to_string(row));
    const std::string caption = FromUnicode(Caption(entry));
    switch (Kind(entry)) {
      case MenuEntry::Command:
        stored.WriteString("Type", "Object");
        stored.WriteString("Action", FromUnicode(CommandName(entry)));
        if (HasOwnCaption(entry)) stored.WriteString("Caption", caption);
        break;
      case MenuEntry::Submenu:
        stored.WriteString("Type", "Parent");
        stored.WriteString("Caption", caption);
        SaveLevel(entry, stored);
        break;
      default:
        stored.WriteString("Type", "Separator");
    }
  }
  level.WriteInteger("Count", count);
}

void WriteMenu(const TMenuItem& menu, int begin, int end, TORVConfigElement& level) {
  // Counts the items written, not those looked at, so the numbers have no gaps. If the second of
  // three items is passed over, the others become 0 and 1, and the count is 2.
  int count = 0;
  for (int i = begin; i < end; ++i) {
    const TMenuItem& item = *menu.Items()[i];
    // An action without a name couldn't be found again on loading, so such an item is kept only if
    // it is a separator or a menu.
    const bool isCommand = item.Action() && !item.Action()->Name().empty();
    if (!isCommand && !item.IsSeparator() && !item.IsMenu()) continue;
    TORVConfigElement& stored = *level.AddChild(std::to_string(count++));
    if (isCommand) {
      // What stands below a command is its own matter.
      stored.WriteString("Type", "Object");
      stored.WriteString("Action", item.Action()->Name());
      if (item.Caption() != item.Action()->Caption()) stored.WriteString("Caption", FromUnicode(item.Caption()));
    } else if (item.IsSeparator()) {
      stored.WriteString("Type", "Separator");
    } else {
      stored.WriteString("Type", "Parent");
      stored.WriteString("Caption", FromUnicode(item.Caption()));
      WriteMenu(item, 0, static_cast<int>(item.Items().size()), stored);
    }
  }
  level.WriteInteger("Count", count);
}

}  // namespace vexlor
