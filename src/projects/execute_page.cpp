/*
 * Edits the project's list of recipes, one tab for each, through a single set of widgets that all
 * of them share. Load fills formats_ and Save writes it back, while Show copies one recipe into
 * the widgets and Keep copies the widgets back into a recipe. What the user types is therefore
 * only in the widgets until Keep runs, so whatever changes tabs, reorders or saves has to call
 * Keep(shown_) first. Each change of the list ends in RebuildTabs, which makes the tabs anew and
 * shows the selected recipe.
 */
#include "controls/dialog_buttons.h"
#include "controls/path_edit_dialog.h"
#include "documents/code_field.h"
#include "editor/editor.h"
#include "editor/editor_lines.h"
#include "foundation/settings_store.h"
#include "foundation/text_helpers.h"
#include "platform/errors.h"
#include "platform/text.h"
#include "projects/commands.h"
#include "projects/execute_format.h"
#include "projects/options_page.h"

namespace vexlor {

namespace {

// The recipes that the project's command runs, one behind each tab.
class ExecutePage : public ProjectOptionsPage {
 public:
  // The widgets are made without a parent, and Arrange hands them to layouts that give them one.
  // The pointer members have no initial values, so all must be set here before a signal can reach
  // UpdateKind or UpdateButtons.
  explicit ExecutePage(const ProjectOptionsHost& host) : host_(host) {
    tabs_ = Named(new QTabBar, "ExecuteTabControl");
    tabs_->setExpanding(false);
    connect(tabs_, &QTabBar::currentChanged, this, [this](int index) {
      // RebuildTabs sets updating_ because removing and adding tabs emits this signal, too. On a
      // click, Keep must come before Show, which overwrites both shown_ and the widgets.
      if (updating_) return;
      Keep(shown_);
      Show(index);
    });

    name_ = Named(new QLineEdit, "ExecFormatEd");
    connect(name_, &QLineEdit::textChanged, this, [this] { UpdateButtons(); });
    rename_ = MakeButton(u"名前の変更(&R)"_s, "ExecFormatRenameBtn", [this] { Rename(); });
    add_ = MakeButton(u"追加(&A)"_s, "ExecFormatAddBtn", [this] { Add(); });
    remove_ = MakeButton(u"削除(&D)"_s, "ExecFormatRemoveBtn", [this] { Remove(); });
    auto* left = MakeButton(u"<"_s, "ExecFormatMoveLeftBtn", [this] { Move(-1); });
    auto* right = MakeButton(u">"_s, "ExecFormatMoveRightBtn", [this] { Move(1); });
    left->setToolTip(u"実行順序を一つ上げる"_s);
    right->setToolTip(u"実行順序を一つ下げる"_s);
    for (QPushButton* arrow : {left, right}) arrow->setFixedWidth(28);

    commandKind_ = Named(new QRadioButton(u"コマンドを実行(&C)"_s), "ExecuteKindDoCommandRB");
    macroKind_ = Named(new QRadioButton(u"マクロを実行(&M)"_s), "ExecuteKindDoMacroRB");
    viaBatch_ = Named(new QCheckBox(u".&BAT"_s), "ExecViaBatchCBox");
    viaX64_ = Named(new QCheckBox(u"&x64"_s), "ExecViaX64CBox");
    connect(macroKind_, &QRadioButton::toggled, this, [this] { UpdateKind(); });
    connect(viaBatch_, &QCheckBox::toggled, this, [this] { UpdateKind(); });

    commands_ = MakeCodeEditor("ExecCodeEditor", ".BAT");
    commands_->setToolTip(ToolMacroTip());
    macros_ = MakeCodeEditor("MacroCodeEditor", ".qzm");
    batchOption_ = Named(new QLineEdit, "ExecViaBatchOptionEd");
    batchParameter_ = Named(new QLineEdit, "ExecViaBatchParameterEd");
    words_ = Named(new QLineEdit, "ExecAutoTagJumpWordEd");
    Arrange(left, right);
  }

  // When there is no stored element, the recipes that the page already holds stay as they are.
  void Load(TORVConfigElement& options, bool isScheme) override {
    TORVConfigElement* stored = options.GetElement("ExecuteFormats", !isScheme);
    if (!stored) return;
    formats_.clear();
    for (int i = 0; i < stored->GetChildCount(); ++i) formats_.emplace_back(*stored->GetChild(i));
    // Recipes are sorted by the position of their name in "Order". A name that isn't listed gets
    // the end position and comes last, and the stable sort keeps such recipes in their stored
    // order: children A, C, B with the order B, A become B, A, C.
    const std::vector<std::string> order = SplitLines(stored->ReadString("Order", ""));
    std::ranges::stable_sort(formats_, {},
                             [&](const TExecFormat& format) { return std::ranges::find(order, format.Name); });
    if (formats_.empty()) formats_.push_back(DefaultExecFormat());
    // Opens the tab of the recipe that the project uses now, or the first tab when no recipe has
    // that name.
    const auto current = std::ranges::find(formats_, host_.currentFormat, &TExecFormat::Name);
    RebuildTabs(current == formats_.end() ? 0 : current - formats_.begin());
  }

  void Save(TORVConfigElement& options, unsigned sections) override {
    if (!(sections & osExecFormats)) return;
    // The recipe on view may have edits that are only in the widgets.
    Keep(shown_);
    TORVConfigElement& stored = *options.GetElement("ExecuteFormats", true);
    // Without this, recipes that were removed or renamed here would stay in the project under
    // their old names. The rest are then written in the order of the tabs.
    stored.Clear();
    for (const TExecFormat& format : formats_) format.SaveTo(*stored.AddChild(format.Name));
  }

  QString SubItem() const override { return shown_ < 0 ? QString() : ToUnicode(formats_[shown_].Name); }

 private:
  template <class Widget>
  static Widget* Named(Widget* widget, const char* name) {
    widget->setObjectName(QString::fromLatin1(name));
    return widget;
  }

  TEditor* MakeCodeEditor(const char* name, const char* extension) {
    return Named(MakeCodeField(host_.editorProps, host_.environment, extension), name);
  }

  // Needs every widget that the constructor makes, so it is called last there. Only the two arrows
  // come as arguments, since no member keeps them.
  void Arrange(QPushButton* left, QPushButton* right) {
    auto row = [](std::initializer_list<QWidget*> widgets) {
      auto* layout = new QHBoxLayout;
      for (QWidget* widget : widgets) layout->addWidget(widget);
      return layout;
    };
    auto label = [](const QString& text, QWidget* buddy) {
      auto* made = new QLabel(text);
      made->setBuddy(buddy);
      return made;
    };
    auto* kinds = row({commandKind_, macroKind_});
    kinds->addStretch();
    kinds->addWidget(viaBatch_);
    kinds->addWidget(viaX64_);

    batch_ = new QWidget;
    auto* batchRow = new QHBoxLayout(batch_);
    batchRow->setContentsMargins(0, 0, 0, 0);
    for (QWidget* widget :
         {static_cast<QWidget*>(label(u".BAT起動オプション(&O):"_s, batchOption_)), static_cast<QWidget*>(batchOption_),
          static_cast<QWidget*>(label(u"引数(&P):"_s, batchParameter_)), static_cast<QWidget*>(batchParameter_)})
      batchRow->addWidget(widget);
    auto* commandPage = new QWidget;
    auto* commandLayout = new QVBoxLayout(commandPage);
    commandLayout->setContentsMargins(0, 0, 0, 0);
    commandLayout->addWidget(commands_);
    commandLayout->addWidget(batch_);
    // The order of the pages matters: UpdateKind selects 0 for commands and 1 for macros.
    pages_ = new QStackedWidget;
    pages_->addWidget(commandPage);
    pages_->addWidget(macros_);

    auto* editWords = MakeButton(u"..."_s, "ExecAutoTagJumpWordSB", [this] { EditWords(); });
    editWords->setFixedWidth(28);
    auto* layout = new QVBoxLayout(this);
    layout->addLayout(row({name_, rename_, add_, remove_, left, right}));
    layout->addWidget(tabs_);
    layout->addLayout(kinds);
    layout->addWidget(pages_, 1);
    layout->addLayout(row({label(u"エラータグ検索ワード(&W):"_s, words_), words_, editWords}));
  }

  // Takes over what the user has changed.
  void Keep(int index) {
    // A negative index means that no recipe is shown, as after the last one was removed.
    if (index < 0) return;
    TExecFormat& format = formats_[index];
    // Both texts and all batch settings are kept whatever the kind is, so switching between
    // command and macro loses nothing. The name isn't taken over here; only Rename changes it.
    format.Kind = macroKind_->isChecked() ? TExecFormat::Macro : TExecFormat::Command;
    format.Commands = commands_->Lines().GetTextStr();
    format.Macros = macros_->Lines().GetTextStr();
    format.AutoTagJumpWord = FromUnicode(words_->text());
    format.ViaBatch = viaBatch_->isChecked();
    format.ViaX64 = viaX64_->isChecked();
    format.ViaBatchOption = FromUnicode(batchOption_->text());
    format.ViaBatchParameter = FromUnicode(batchParameter_->text());
  }

  // With -1 only the name is emptied, and the other widgets keep what they had. shown_ is set
  // first because SubItem and the slot behind name_ read it.
  void Show(int index) {
    shown_ = index;
    if (index >= 0) {
      const TExecFormat& format = formats_[index];
      (format.Kind == TExecFormat::Macro ? macroKind_ : commandKind_)->setChecked(true);
      commands_->Lines().SetTextStr(format.Commands);
      macros_->Lines().SetTextStr(format.Macros);
      words_->setText(ToUnicode(format.AutoTagJumpWord));
      viaBatch_->setChecked(format.ViaBatch);
      viaX64_->setChecked(format.ViaX64);
      batchOption_->setText(ToUnicode(format.ViaBatchOption));
      batchParameter_->setText(ToUnicode(format.ViaBatchParameter));
    }
    name_->setText(SubItem());
    // Called directly, for the signals come only when a value changes: two recipes with the same
    // settings would emit none.
    UpdateKind();
    UpdateButtons();
    if (OnSubItemChanged) OnSubItemChanged();
  }

  // Callers must have kept the user's edits, since Show at the end overwrites the widgets. While
  // updating_ is set, the tab signal can't call Keep with an index that no longer fits formats_.
  void RebuildTabs(int selected) {
    updating_ = true;
    while (tabs_->count() > 0) tabs_->removeTab(0);
    // In the text of a tab a single "&" would mark a shortcut key instead of being shown.
    for (const TExecFormat& format : formats_) tabs_->addTab(ToUnicode(EscapeAmpersands(format.Name)));
    tabs_->setCurrentIndex(selected);
    tabs_->updateGeometry();  // a bar that isn't seen yet doesn't do so itself and stays without height
    updating_ = false;
    Show(tabs_->currentIndex());
  }

  void UpdateKind() {
    const bool isMacro = macroKind_->isChecked();
    pages_->setCurrentIndex(isMacro ? 1 : 0);
    viaBatch_->setEnabled(!isMacro);
    viaX64_->setEnabled(!isMacro);
    // The row lies on the command page, so for a macro the stack hides it even if the box is
    // checked.
    batch_->setVisible(viaBatch_->isChecked());
  }

  void UpdateButtons() {
    const std::string name = FromUnicode(name_->text());
    // Names must be unique, as recipes are found and stored by name. The name of the shown recipe
    // is itself in the list, so after Show both Rename and Add stay disabled until the user types
    // another one.
    const bool isValid = !name.empty() && !PosMBCS(name, "\\") &&
                         std::ranges::find(formats_, name, &TExecFormat::Name) == formats_.end();
    rename_->setEnabled(isValid && shown_ >= 0);
    add_->setEnabled(isValid);
    remove_->setEnabled(shown_ >= 0);
  }

  void Rename() {
    Keep(shown_);
    std::string& name = formats_[shown_].Name;
    // Compared before the name is overwritten, so that the project's choice can follow the recipe
    // to its new name.
    const bool isCurrent = name == host_.currentFormat;
    name = FromUnicode(name_->text());
    if (isCurrent) host_.currentFormat = name;
    RebuildTabs(shown_);
  }

  // The new one begins as a copy of what is shown.
  void Add() {
    // Keep runs twice over the same widgets: once for the recipe on view, so that its edits aren't
    // lost, and once for the new one, which makes it a copy. With no recipe on view the first call
    // does nothing.
    TExecFormat format(FromUnicode(name_->text()));
    formats_.push_back(format);
    Keep(shown_);
    Keep(formats_.size() - 1);
    RebuildTabs(formats_.size() - 1);
  }

  void Remove() {
    formats_.erase(formats_.begin() + shown_);
    // The tab that moves up into the gap is selected, or the new last one: removing index 2 of
    // three gives 1. Removing the only recipe gives -1, and Show then leaves just adding possible.
    const int next = std::min<int>(shown_, formats_.size() - 1);
    // The old index may now lie beyond the end of formats_ or belong to another recipe.
    shown_ = -1;
    RebuildTabs(next);
  }

  void Move(int step) {
    const int to = shown_ + step;
    // At either end the arrows do nothing: from tab 0 a step of -1 would lead to -1.
    if (shown_ < 0 || to < 0 || to >= int(formats_.size())) return;
    Keep(shown_);
    // Swaps neighbours, and the moved recipe stays selected. The order in formats_ is the one that
    // Save writes.
    std::swap(formats_[shown_], formats_[to]);
    RebuildTabs(to);
  }

  void EditWords() {
    TPathEditDlg dialog(this);
    dialog.EscapeChar = '\\';
    // The dialog works on a copy, so cancelling leaves the field untouched.
    std::string words = FromUnicode(words_->text());
    if (!dialog.Execute(FromUnicode(u"エラータグ検索ワード(正規表現)"), words)) return;
    words_->setText(ToUnicode(words));
    words_->selectAll();
  }

  // Only a reference: the host must outlive the page. Rename writes its currentFormat.
  const ProjectOptionsHost& host_;
  std::vector<TExecFormat> formats_;
  // Index in formats_ of the recipe whose values the widgets hold, or -1 for none.
  int shown_ = -1;
  bool updating_ = false;

  QTabBar* tabs_;
  QLineEdit *name_, *batchOption_, *batchParameter_, *words_;
  QPushButton *rename_, *add_, *remove_;
  QRadioButton *commandKind_, *macroKind_;
  QCheckBox *viaBatch_, *viaX64_;
  TEditor *commands_, *macros_;
  QStackedWidget* pages_;
  QWidget* batch_;
};

}  // namespace

std::unique_ptr<ProjectOptionsPage> MakeExecutePage(const ProjectOptionsHost& host) {
  return std::make_unique<ExecutePage>(host);
}

}  // namespace vexlor
