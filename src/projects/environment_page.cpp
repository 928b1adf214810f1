#include "controls/dialog_buttons.h"
#include "foundation/settings_store.h"
#include "foundation/tool_macros.h"
#include "platform/errors.h"
#include "platform/text.h"
#include "projects/environment_edit_dialog.h"
#include "projects/options_page.h"

namespace vexlor {

namespace {

// The variables that the project gives to its commands and tools.
class EnvironmentPage : public ProjectOptionsPage {
 public:
  EnvironmentPage() : list_(new QTreeWidget), expanded_(new QCheckBox(u"展開値を表示(&T)"_s)) {
    list_->setObjectName(u"EnvironmentListView"_s);
    list_->setRootIsDecorated(false);
    list_->setUniformRowHeights(true);
    list_->setHeaderLabels({u"変数"_s, u"値"_s, u"展開値"_s});
    list_->setColumnWidth(0, 160);
    list_->setColumnHidden(2, true);
    connect(list_, &QTreeWidget::itemSelectionChanged, this, [this] { UpdateButtons(); });
    list_->viewport()->installEventFilter(this);
    connect(expanded_, &QCheckBox::toggled, this, [this](bool on) {
      list_->setColumnHidden(1, on);
      list_->setColumnHidden(2, !on);
    });

    auto* buttons = new QHBoxLayout;
    buttons->addWidget(expanded_);
    buttons->addStretch();
    auto add = [&](const QString& text, auto pressed) {
      QPushButton* button = MakeButton(text, "", pressed);
      buttons->addWidget(button);
      return button;
    };
    add(u"新規(&N)"_s, [this] { Edit(true); });
    edit_ = add(u"編集(&E)"_s, [this] { Edit(false); });
    delete_ = add(u"削除(&D)"_s, [this] { Delete(); });
    auto* layout = new QVBoxLayout(this);
    layout->addWidget(list_);
    layout->addLayout(buttons);
    Refresh({});
  }

  void Load(TORVConfigElement& options, bool) override {
    if (const TORVConfigElement* stored = options.GetElement("AdditionalEnvironments")) {
      variables_.clear();
      for (int i = 0; i < stored->GetValueCount(); ++i)
        variables_[stored->GetValueAt(i)->Name()] = stored->GetValueAt(i)->GetText();
    }
    Refresh(variables_.empty() ? std::string() : variables_.begin()->first);
  }
  void Save(TORVConfigElement& options, unsigned sections) override {
    if (!(sections & osEnvironments)) return;
    TORVConfigElement& stored = *options.GetElement("AdditionalEnvironments", true);
    stored.Clear();
    for (auto& [name, value] : variables_) stored.WriteString(name, value);
  }
  unsigned UsedSections() override { return variables_.empty() ? 0 : osEnvironments; }

 protected:
  // Also where there is no variable yet.
  bool eventFilter(QObject* object, QEvent* event) override {
    if (event->type() != QEvent::MouseButtonDblClick) return QWidget::eventFilter(object, event);
    Guard([this] { Edit(Selected().empty()); });
    return true;
  }

 private:
  std::string Selected() const {
    const QList<QTreeWidgetItem*> items = list_->selectedItems();
    return items.isEmpty() ? std::string() : FromUnicode(items[0]->text(0));
  }

  void Refresh(const std::string& selected) {
    list_->clear();
    for (auto& [name, value] : variables_) {
      auto* item = new QTreeWidgetItem(
          list_, {ToUnicode(name), ToUnicode(value), ToUnicode(PreviewFileTagMacros(value, &variables_))});
      if (SameText(name, selected)) list_->setCurrentItem(item);
    }
    UpdateButtons();
  }

  void UpdateButtons() {
    for (QPushButton* button : {edit_, delete_}) button->setEnabled(!list_->selectedItems().isEmpty());
  }

  // Edits the selected variable, or a new one when there is none.
  void Edit(bool isNew) {
    const std::string before = isNew ? std::string() : Selected();
    std::string name = before, value = before.empty() ? before : variables_[before];
    ToolVariables others = variables_;
    others.erase(before);
    TEnvironmentEditDlg dialog(this, before.empty() ? u"新しい環境変数"_s : u"環境変数の編集"_s);
    if (!dialog.Execute(others, name, value)) return;
    variables_ = std::move(others);
    variables_[name] = value;
    Refresh(name);
  }

  void Delete() {
    auto next = variables_.erase(variables_.find(Selected()));
    if (next == variables_.end() && !variables_.empty()) --next;
    Refresh(next == variables_.end() ? std::string() : next->first);
  }

  QTreeWidget* list_;
  QCheckBox* expanded_;
  QPushButton* edit_ = nullptr;
  QPushButton* delete_ = nullptr;
  ToolVariables variables_;
};

}  // namespace

std::unique_ptr<ProjectOptionsPage> MakeEnvironmentPage() {
  return std::make_unique<EnvironmentPage>();
}

}  // namespace vexlor
