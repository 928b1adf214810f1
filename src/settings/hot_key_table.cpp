/*
 * Keeps a row for each command with its key and shows the rows as a table of two columns. Load and
 * LoadScheme both replace the keys through Read, while Save and SaveScheme both go through Write,
 * which stores a key only where it isn't the usual one. The touched marks decide what Save writes:
 * single rows after SetKey, all of them after LoadScheme. Whatever changes keys has to end in
 * Changed, since data marks shared keys by the counts made there.
 */
#include "settings/hot_key_table.h"

#include "foundation/settings_store.h"
#include "platform/text.h"
#include "settings/command_list.h"
#include "workbench/commands.h"

namespace vexlor {

HotKeyTable::HotKeyTable(const Commands& commands) : commands_(commands) {
  // The user's tools and help files have a field for the key in their own dialogs.
  for (const TAction* action :
       BuildActionCatalogue(commands.ActionList1,
                            {&commands.PluginActionList, &commands.MacroActionList, &commands.ProjectMacroActionList}))
    if (!IsSubMenuAction(*action))
      rows_.push_back({.name = action->Name(),
                       .caption = WithoutMarks(action->Caption()),
                       .filterText = CommandFilterText(*action),
                       .icon = CommandIcon(*action),
                       .key = action->ShortCut()});
}

void HotKeyTable::Read(const TORVConfigElement& keys) {
  for (Row& row : rows_) {
    const TORVConfigValue* stored = keys.GetValueByName(row.name);
    row.key =
        stored ? TextToShortCut(stored->GetText()) : commands_.DefaultHotKeys().GetDefaultShortCut(row.name, row.key);
    row.saved = row.key;
  }
  Changed();
}

void HotKeyTable::Write(const Row& row, TORVConfigElement& keys) const {
  // The usual key is stored as a missing value, which Read turns back into it. An older value has
  // to go, or the next Read would bring that key back.
  if (commands_.DefaultHotKeys().IsDefaultShortCut(row.name, row.key))
    keys.RemoveValue(row.name);
  else
    keys.WriteString(row.name, ShortCutToText(row.key));
}

void HotKeyTable::Load(const TORVConfigElement& keys) {
  // Read leaves the marks alone because LoadScheme needs them set, so they are reset here.
  for (Row& row : rows_) row.touched = false;
  allTouched_ = false;
  Read(keys);
}

bool HotKeyTable::Touched() const {
  return allTouched_ || std::ranges::any_of(rows_, &Row::touched);
}

void HotKeyTable::Save(TORVConfigElement& keys) {
  // After a scheme each row is written anew, and this also drops values whose names have no row.
  // The marks stay until the next Load.
  if (allTouched_) keys.ClearValues();
  for (const Row& row : rows_)
    if (row.touched || allTouched_) Write(row, keys);
}

void HotKeyTable::LoadScheme(const TORVConfigElement& scheme) {
  allTouched_ = true;
  Read(scheme);
}

void HotKeyTable::SaveScheme(TORVConfigElement& scheme) {
  scheme.ClearValues();
  for (Row& row : rows_) {
    Write(row, scheme);
    // The keys count as saved now, but the touched marks stay, so Save still brings them to the
    // settings.
    row.saved = row.key;
  }
}

void HotKeyTable::SetKey(int row, TShortCut key) {
  key = TextToShortCut(ShortCutToText(key));  // as it is stored: the keypad's digits have the names of the others
  if (rows_[row].key == key) return;
  rows_[row].key = key;
  rows_[row].touched = true;
  Changed();
}

void HotKeyTable::Changed() {
  uses_.clear();
  for (const Row& row : rows_) ++uses_[row.key];
  // 0 means no key, which many commands may share without a conflict. With the keys 0, 0, K and K
  // only K stays, counted twice, and its two rows are marked.
  uses_.erase(0);
  // One new key can change the marks of other rows, so all rows are announced.
  if (!rows_.empty()) Q_EMIT dataChanged(index(0, 0), index(rowCount() - 1, 1));
}

int HotKeyTable::rowCount(const QModelIndex& parent) const {
  return parent.isValid() ? 0 : static_cast<int>(rows_.size());
}

QVariant HotKeyTable::data(const QModelIndex& index, int role) const {
  if (!index.isValid()) return {};  // Ctrl+C asks also when the list is empty
  const Row& row = rows_[index.row()];
  const auto key = [&] { return ToUnicode(ShortCutToText(row.key)); };
  switch (role) {
    case Qt::DisplayRole:
      return index.column() == 0 ? row.caption : key();
    case Qt::DecorationRole:
      return index.column() == 0 ? row.icon : QVariant();
    case CommandNameRole:
      return ToUnicode(row.name);
    case FilterTextRole:
      return QString(row.filterText + u' ' + key());
    default:
      break;
  }
  const auto uses = uses_.find(row.key);
  if (uses == uses_.end() || uses->second < 2) return {};
  if (role == Qt::ForegroundRole) return QColor(Qt::white);
  if (role == Qt::BackgroundRole) return QColor(Qt::red);
  if (role != Qt::FontRole) return {};
  QFont font;
  font.setStrikeOut(true);
  return font;
}

QVariant HotKeyTable::headerData(int section, Qt::Orientation orientation, int role) const {
  if (role != Qt::DisplayRole || orientation != Qt::Horizontal) return {};
  return section == 0 ? u"項目"_s : u"ホットキー"_s;
}

}  // namespace vexlor
