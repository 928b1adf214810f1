#pragma once

#include <QAbstractTableModel>
#include <QIcon>
#include <vector>

#include "platform/actions.h"

namespace vexlor {

class Commands;
class TORVConfigElement;

// All commands that can have a hot key, with the keys as the user edits them. A key that several have is marked.
class HotKeyTable : public QAbstractTableModel {
 public:
  explicit HotKeyTable(const Commands& commands);

  // Commands that the settings don't name have their usual keys.
  void Load(const TORVConfigElement& keys);
  bool Touched() const;
  // Changes what the user has touched: other windows may have stored keys, too.
  void Save(TORVConfigElement& keys);
  // A scheme holds the keys of all commands that haven't their usual ones.
  void LoadScheme(const TORVConfigElement& scheme);
  void SaveScheme(TORVConfigElement& scheme);

  TShortCut Key(int row) const { return rows_[row].key; }
  void SetKey(int row, TShortCut key);
  // As it was loaded or saved last.
  TShortCut SavedKey(int row) const { return rows_[row].saved; }

  int rowCount(const QModelIndex& parent = {}) const override;
  int columnCount(const QModelIndex&) const override { return 2; }
  QVariant data(const QModelIndex& index, int role) const override;
  QVariant headerData(int section, Qt::Orientation orientation, int role) const override;

 private:
  struct Row {
    std::string name;
    QString caption, filterText;
    QIcon icon;
    TShortCut key = 0, saved = 0;
    bool touched = false;
  };
  void Read(const TORVConfigElement& keys);
  void Write(const Row& row, TORVConfigElement& keys) const;
  void Changed();

  const Commands& commands_;
  std::vector<Row> rows_;
  bool allTouched_ = false;
  std::map<TShortCut, int> uses_;
};

}  // namespace vexlor
