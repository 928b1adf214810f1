#pragma once

#include <QStandardItemModel>
#include <set>

namespace vexlor {

class Commands;
class TMenuItem;
class TORVConfigElement;

enum class MenuEntry { Command, Submenu, Separator, End };
// A row for anything but a command. A menu has an end then.
QStandardItem* NewMenuEntry(MenuEntry kind);

// A menu as the user arranges it and the settings keep it. Every level ends with a row that only marks its end, so that
// there is one to put the last entry before.
class MenuTree : public QStandardItemModel {
 public:
  explicit MenuTree(const Commands& commands);

  // Leaves out what is damaged and commands that are gone for good.
  void Load(const TORVConfigElement& level);
  // A row for the command of that name, which may not be there just now.
  QStandardItem* NewRow(const std::string& command) const;
  void Save(TORVConfigElement& level) const;

  static MenuEntry Kind(const QStandardItem& entry);
  static QString CommandName(const QStandardItem& entry);
  // With its access key. A command may have another one here.
  QString Caption(const QStandardItem& entry) const;
  static bool HasOwnCaption(const QStandardItem& entry);
  void SetCaption(QStandardItem& entry, const QString& caption) const;
  void RecoverCaption(QStandardItem& entry) const;  // a command's own

  // The row that holds the entry and its neighbours.
  static QStandardItem& Level(const QStandardItem& entry);
  QStandardItem* EndMark() const { return item(rowCount() - 1); }

  std::set<QString> CommandNames() const;
  // True when there was one.
  bool RemoveCommands(const std::set<QString>& names);

 private:
  void LoadLevel(const TORVConfigElement& level, QStandardItem& parent) const;
  void SaveLevel(const QStandardItem& parent, TORVConfigElement& level) const;

  const Commands& commands_;
};

// Writes these items of a menu as the settings keep them.
void WriteMenu(const TMenuItem& menu, int begin, int end, TORVConfigElement& level);

}  // namespace vexlor
