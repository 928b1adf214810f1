/*
 * Shows the plug-ins in a modal list and turns the check marks into the semicolon-separated
 * `Exclude` setting. The constructor makes a row for each plug-in, unchecked when its prefix
 * stands in that setting; Execute runs the window and then gathers the prefixes of the unchecked
 * rows. A plug-in's own settings dialog can be opened from here, and `changed_` remembers whether
 * one of them reported a change. Execute joins both into its answer. Window size and column widths
 * are stored apart from this, through `state_`.
 */
#include "plugin_host/plugin_dialog.h"

#include <QDialog>
#include <QHeaderView>
#include <QLabel>
#include <QPushButton>
#include <QTreeWidget>
#include <QVBoxLayout>

#include "foundation/dialog_look.h"
#include "foundation/messages.h"
#include "foundation/remembered.h"
#include "foundation/settings_store.h"
#include "foundation/text_helpers.h"
#include "platform/errors.h"
#include "platform/registry.h"
#include "platform/text.h"
#include "plugin_host/plugins.h"

namespace vexlor {

namespace {

// The header labels and kWidths follow this order. ColumnCount is no column but their number, so a
// new column goes before it.
enum Column { Name, Kinds, Version, Author, Description, ColumnCount };
constexpr int kWidths[ColumnCount] = {190, 115, 50, 70, 230};

// The bits are independent of one another: a plug-in with pfWordHeader and pfParser gets both
// names joined by a comma, and one with none of the three gets the text for none.
QString KindNames(uint32_t filter) {
  QStringList names;
  if (filter & pfWordHeader) names += u"ワードヘッダ"_s;
  if (filter & pfParser) names += u"パーサ"_s;
  if (filter & pfEventHandler) names += u"イベントハンドラ"_s;
  return names.isEmpty() ? u"(なし)"_s : names.join(u", "_s);
}

// A row holds its plug-in for as long as it exists. The texts are copied when the row is made, so
// a later change in the plug-in does not show in the open list.
class Item : public QTreeWidgetItem {
 public:
  Item(Plugin plugin, bool excluded) : Of(std::move(plugin)) {
    setText(Name, ToUnicode(Of->Caption + "(" + Of->GetDllPrefix() + ")"));
    setText(Kinds, KindNames(Of->Filter));
    setText(Version, ToUnicode(Of->Version));
    setText(Author, ToUnicode(Of->Author));
    setText(Description, ToUnicode(Of->Description).simplified());  // a line each
    const QString errors = ToUnicode(Of->ErrorText());
    // Once a plug-in has reported errors, they replace the tool tip in each column. Otherwise a
    // column shows its own text, which helps where the column is too narrow for it.
    for (int column = 0; column < ColumnCount; ++column)
      setToolTip(column, HintText(errors.isEmpty() ? text(column) : errors));
    // The check mark stands for the setting, the struck-out font for the state right now. A
    // plug-in disabled while the program runs is therefore checked and struck out at once.
    setCheckState(Name, excluded ? Qt::Unchecked : Qt::Checked);
    QFont font = this->font(Name);
    font.setStrikeOut(!Of->Enabled());
    for (int column = 0; column < ColumnCount; ++column) setFont(column, font);
  }
  // The kinds are compared by their filter bits rather than by the words shown, the other columns
  // by text without regard to case. The cast needs every row of the list to be an Item.
  bool operator<(const QTreeWidgetItem& other) const override {
    const int column = treeWidget()->sortColumn();
    if (column == Kinds) return Of->Filter < static_cast<const Item&>(other).Of->Filter;
    return CompareMBCSNoCase(FromUnicode(text(column)), FromUnicode(other.text(column))) < 0;
  }

  const Plugin Of;
};

// Lives for one showing, as a temporary in ExecutePluginDlg. The widgets become its children
// through the layouts, so Qt deletes them and the plain pointers need no delete.
class TPluginDlg : public QDialog {
 public:
  TPluginDlg(QWidget* owner, const Plugins& plugins, TORVConfigElement& settings)
      : QDialog(owner), settings_(settings) {
    setObjectName(u"PluginDlg"_s);
    setWindowTitle(u"プラグイン情報"_s);
    list_ = new QTreeWidget;
    list_->setHeaderLabels({u"プラグイン"_s, u"種類"_s, u"Ver."_s, u"作者"_s, u"説明"_s});
    list_->setRootIsDecorated(false);
    list_->setUniformRowHeights(true);
    list_->setSelectionMode(QAbstractItemView::ExtendedSelection);
    list_->header()->setSectionsMovable(false);
    // A setting of "abc;xyz" leaves the rows with the prefixes abc and xyz unchecked.
    const Strings excluded = SplitText(settings.ReadString("Exclude", ""), ';');
    for (const Plugin& plugin : plugins.LoadedPlugins())
      list_->addTopLevelItem(new Item(plugin, std::ranges::any_of(excluded, [&](const std::string& name) {
                                        return SameText(name, plugin->GetDllPrefix());
                                      })));
    // Sorting is switched on only after all rows are in, and then uses the column and direction
    // set here. Switched on earlier, it would sort again as rows were added.
    list_->sortByColumn(Kinds, Qt::AscendingOrder);
    list_->setSortingEnabled(true);

    settingBtn_ = new QPushButton(u"設定(&S)..."_s);
    errorBtn_ = new QPushButton(u"エラー(&E)..."_s);
    auto* const close = new QPushButton(u"閉じる(&X)"_s);
    auto* const description = new QLabel(
        u"打ち消し線が入っている項目は、現在無効化されているプラグインです。\n"
        u"有効化するプラグインにチェックしてください。\n"
        u"有効／無効を切り替えた場合は、Vexlor 再起動後に適用されます。"_s);
    description->setWordWrap(true);
    // Enter in the list opens the settings, so no button takes it.
    for (QPushButton* button : {settingBtn_, errorBtn_, close}) button->setAutoDefault(false);
    // Qt does not let an exception pass through its event loop, so slots that run a plug-in's code
    // or show a message go through Guard.
    connect(settingBtn_, &QPushButton::clicked, this, [this] { Guard([this] { ShowSettings(); }); });
    connect(errorBtn_, &QPushButton::clicked, this, [this] { Guard([this] { ShowErrors(); }); });
    connect(close, &QPushButton::clicked, this, &QDialog::reject);
    connect(list_, &QTreeWidget::itemSelectionChanged, this, [this] { SelectionChanged(); });
    connect(list_, &QTreeWidget::itemActivated, this, [this] { Guard([this] { ShowSettings(); }); });

    auto* const buttons = new QHBoxLayout;
    buttons->addWidget(settingBtn_);
    buttons->addWidget(errorBtn_);
    buttons->addWidget(description, 1);
    buttons->addWidget(close);
    auto* const rows = new QVBoxLayout(this);
    rows->addWidget(list_, 1);
    rows->addLayout(buttons);
    setSizeGripEnabled(true);
    SetDialogFont(*this);
    ApplyForceWhiteSpace(*this);
    // Called by hand because no signal has come yet: it disables both buttons. Selecting the first
    // row then enables what applies to it, and with an empty list both stay disabled.
    SelectionChanged();
    list_->setCurrentItem(list_->topLevelItem(0));
    LoadPlace();
  }

  // The answer of exec is not looked at, because the window has no cancel: the check marks count
  // however it was closed.
  bool Execute() {
    exec();
    SavePlace();
    std::string exclude;
    for (int i = 0; i < list_->topLevelItemCount(); ++i) {
      const Item& item = ItemAt(i);
      if (item.checkState(Name) == Qt::Checked) continue;
      // The separator is added only after a first name, so rows a, b and c with a and c unchecked
      // give "a;c".
      if (!exclude.empty()) exclude += ";";
      exclude += item.Of->GetDllPrefix();
    }
    // With the same text as before nothing is written, and only the plug-ins' own dialogs decide
    // the answer.
    if (exclude == settings_.ReadString("Exclude", "")) return changed_;
    settings_.WriteString("Exclude", exclude);
    return true;
  }

 private:
  const Item& ItemAt(int row) const { return *static_cast<Item*>(list_->topLevelItem(row)); }

  // Null unless exactly one is selected.
  TPluginBase* Selected() const {
    const QList<QTreeWidgetItem*> items = list_->selectedItems();
    return items.size() == 1 ? static_cast<Item*>(items[0])->Of.get() : nullptr;
  }

  void SelectionChanged() {
    const TPluginBase* const plugin = Selected();
    // Each button needs exactly one selected plug-in. This one also needs the plug-in to have a
    // settings dialog, the other an error to show.
    settingBtn_->setEnabled(plugin && PLUGIN_CALLBACK(*plugin, PluginSettingDialog));
    errorBtn_->setEnabled(plugin && !plugin->ErrorText().empty());
  }

  // Activating a row leads here without the button, so its disabled state does not cover this way
  // and the conditions are tested again.
  void ShowSettings() {
    TPluginBase* const plugin = Selected();
    if (!plugin) return;
    const auto dialog = PLUGIN_CALLBACK(*plugin, PluginSettingDialog);
    if (!dialog) return;
    TORVConfigElement* const own = settings_.GetChildByCaption(plugin->GetDllPrefix());
    // The child element named after the plug-in is created the first time its settings are opened.
    // A call that fails has no value and counts as no change, and `|=` keeps a change reported
    // earlier.
    changed_ |=
        plugin->Call(dialog, static_cast<QWidget*>(this), own ? own : settings_.AddChild(plugin->GetDllPrefix()))
            .value_or(0) != 0;
    SelectionChanged();  // it may have reported an error
  }

  void ShowErrors() {
    if (const TPluginBase* const plugin = Selected()) ShowMessageBox(plugin->ErrorText(), "Vexlor", MB_OK);
  }

  void LoadPlace() {
    resize(state_.ReadInteger(section, "Width", 680), state_.ReadInteger(section, "Height", 300));
    // A stored width below 10 is raised to 10, so that the column can still be seen and dragged
    // wider.
    for (int i = 0; i < ColumnCount; ++i)
      list_->setColumnWidth(i, std::max(state_.ReadInteger(section, WidthName(i), kWidths[i]), 10));
  }

  void SavePlace() {
    StoreRemembered([this] {
      state_.WriteInteger(section, "Width", width());
      state_.WriteInteger(section, "Height", height());
      for (int i = 0; i < ColumnCount; ++i) state_.WriteInteger(section, WidthName(i), list_->columnWidth(i));
    });
  }

  // LoadPlace and SavePlace must agree on these keys; column 2 is "LVColumnWidth.2".
  static std::string WidthName(int column) { return "LVColumnWidth." + std::to_string(column); }
  static constexpr char section[] = "PluginDlg";

  TORVConfigElement& settings_;
  RegistryIniFile state_{RememberedKey("Appearance")};
  QTreeWidget* list_;
  QPushButton* settingBtn_;
  QPushButton* errorBtn_;
  bool changed_ = false;
};

}  // namespace

bool ExecutePluginDlg(QWidget* owner, const Plugins& plugins, TORVConfigElement& settings) {
  return TPluginDlg(owner, plugins, settings).Execute();
}

}  // namespace vexlor
