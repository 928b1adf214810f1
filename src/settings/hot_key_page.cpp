/*
 * Edits the hot keys of commands in a table, and stores, loads and deletes named schemes of them.
 * A key reaches the table through SetKey, whether it is pressed in the field, typed as text,
 * cleared or undone, while choosing a scheme loads many at once; ShowSelected then brings the
 * controls into line. Keys wait for Store before they go into the settings, but schemes are
 * written at once through ChangeSchemes. The scheme box shows a name just as long as the keys are
 * taken to agree with that scheme.
 */
#include "controls/dialog_buttons.h"
#include "controls/hot_key_edit.h"
#include "controls/input_query.h"
#include "foundation/input_history.h"
#include "foundation/messages.h"
#include "foundation/settings_store.h"
#include "foundation/text_helpers.h"
#include "platform/errors.h"
#include "platform/text.h"
#include "settings/command_list.h"
#include "settings/commands_page.h"
#include "settings/hot_key_table.h"
#include "workbench/settings.h"

namespace vexlor {

namespace {

// Gives commands their hot keys, and keeps sets of them under a name.
class TOptionShortCutFrame : public CommandsPage {
 public:
  explicit TOptionShortCutFrame(Workbench& workbench) : CommandsPage(workbench) {
    list_ = new CommandListView(keys_);
    list_->List().setObjectName(u"ShortCutListView"_s);
    list_->List().setHeaderHidden(false);
    QHeaderView& header = *list_->List().header();
    header.setStretchLastSection(false);
    header.setSectionResizeMode(0, QHeaderView::Stretch);
    header.resizeSection(1, 160);
    list_->OnSelect = [this] { ShowSelected(); };
    list_->OnOpen = [this] { hotKey_->setFocus(); };
    // Undoing and clearing are ordinary changes through SetKey; key 0 stands for none.
    undo_ = list_->AddAction(u"元に戻す(&U)"_s, Qt::Key_Backspace, [this] { SetKey(keys_.SavedKey(SelectedRow())); });
    clear_ = list_->AddAction(u"消去(&C)"_s, Qt::Key_Delete, [this] { SetKey(0); });
    list_->AddAction({}, {}, {})->setSeparator(true);

    schemes_ = new QComboBox;
    schemes_->setObjectName(u"SchemeComboBox"_s);
    schemes_->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
    // This signal comes just from a choice by the user. SelectScheme can therefore set the index
    // without loading a scheme over the keys.
    connect(schemes_, &QComboBox::activated, this, [this] { Guard([this] { ChooseScheme(); }); });
    auto* schemeRow = new QHBoxLayout;
    schemeRow->addWidget(schemes_);
    schemeRow->addWidget(MakeButton(u"登録(&E)"_s, "SchemeEntryBtn", [this] { EntryScheme(); }));
    deleteScheme_ = MakeButton(u"削除(&D)"_s, "SchemeDeleteBtn", [this] { DeleteScheme(); });
    schemeRow->addWidget(deleteScheme_);

    hotKey_ = new HotKeyEdit;
    hotKey_->setObjectName(u"ShortCutHotKey"_s);
    hotKey_->installEventFilter(this);
    // Also fires when ShowSelected fills the field. SetKey then finds the key already in the table
    // and returns, which ends the circle.
    connect(hotKey_, &QLineEdit::textChanged, this, [this] { SetKey(hotKey_->HotKey()); });
    edit_ = MakeButton(u"..."_s, "ShortCutEditBtn", [this] { TypeKey(); });
    edit_->setFixedWidth(28);
    auto* keyRow = new QHBoxLayout;
    keyRow->addWidget(hotKey_);
    keyRow->addWidget(edit_);

    auto* group = new QGroupBox(u"ホットキースキーム"_s);
    auto* layout = new QVBoxLayout(group);
    layout->addLayout(schemeRow);
    layout->addWidget(list_);
    layout->addLayout(keyRow);
    SetContents(group, list_->FilterAction(), u"キー設定は、再起動後に規定値へ初期化されます…"_s);
  }

  void Load(TORVConfigFile& settings) override {
    const TORVConfigElement* section = settings.GetElement("ShortCut");
    // Without a section the table is loaded from empty settings.
    keys_.Load(section ? *section : *NoSettings().Top());
    schemes_->clear();
    if (const TORVConfigElement* schemes = settings.GetElement("ShortCut/Schemes")) {
      for (int i = 0; i < schemes->GetChildCount(); ++i) schemes_->addItem(ToUnicode(schemes->GetChild(i)->Caption()));
      // Sorting moves the entries, so the current scheme is looked up by name afterwards.
      schemes_->model()->sort(0);
      schemeName_ = schemes->ReadString("Current", "");
    }
    SelectScheme(schemeName_);
    // Taken from the box and not from the setting: if the stored name has no scheme any more, this
    // is empty and so agrees with the box.
    loadedScheme_ = schemes_->currentText();
    ShowSelected();
  }

  void Store(TORVConfigFile& settings) override {
    const bool builtIn = WantsBuiltIn();
    // A scheme may be chosen without a key being touched, so both are compared before the page
    // decides that there is nothing to write.
    if (!builtIn && !keys_.Touched() && schemes_->currentText() == loadedScheme_) return;
    TORVConfigElement& section = *settings.GetElement("ShortCut", true);
    if (builtIn) {
      // A wish for the built-in keys goes before edits in the table: the section's values are
      // replaced by the defaults, and the table isn't saved.
      TORVConfigFile defaults;
      Settings::ReadDefaults(defaults);
      section.ClearValues();
      if (const TORVConfigElement* keys = defaults.GetElement("ShortCut"))
        for (const TORVConfigValue* key : keys->Values()) section.CopyValue(*key);
    } else {
      keys_.Save(section);
    }
    // The name is stored just if a scheme is chosen. Otherwise it is removed, and the lookup then
    // creates no element merely to remove something from it.
    if (!builtIn && schemes_->currentIndex() >= 0)
      settings.GetElement("ShortCut/Schemes", true)->WriteString("Current", FromUnicode(schemes_->currentText()));
    else if (TORVConfigElement* schemes = settings.GetElement("ShortCut/Schemes"))
      schemes->RemoveValue("Current");
  }

 protected:
  bool eventFilter(QObject* object, QEvent* event) override {
    // Escape leaves the field before it closes the dialog.
    if (event->type() != QEvent::KeyPress || static_cast<QKeyEvent*>(event)->key() != Qt::Key_Escape) return false;
    list_->List().setFocus();
    return true;
  }

 private:
  // The list may be filtered, so its rows aren't those of the table. The selection is mapped back
  // before it is used with keys_; -1 means that nothing is selected.
  int SelectedRow() const {
    const QModelIndex selected = list_->Selected();
    return selected.isValid() ? list_->Commands().mapToSource(selected).row() : -1;
  }

  void ShowSelected() {
    const int row = SelectedRow();
    // Without a selection the field shows no key and is disabled, and both actions are hidden.
    // Undo appears just when the key differs from the saved one.
    const TShortCut key = row < 0 ? 0 : keys_.Key(row);
    hotKey_->SetHotKey(key);
    hotKey_->setEnabled(row >= 0);
    edit_->setEnabled(row >= 0);
    undo_->setVisible(row >= 0 && key != keys_.SavedKey(row));
    clear_->setVisible(key != 0);
  }

  // A changed key belongs to no scheme, so none is chosen then.
  void SetKey(TShortCut key) {
    const int row = SelectedRow();
    // Stops the call that comes back from the field, and a key for no command.
    if (row < 0 || key == keys_.Key(row)) return;
    keys_.SetKey(row, key);
    // The comparison is with the saved key: changing a key drops the scheme, but setting it back
    // to the saved one leaves the box as it is, without choosing the scheme again.
    if (key != keys_.SavedKey(row)) SelectScheme({});
    ShowSelected();
  }

  void TypeKey() {
    // For keys that can't be pressed in the field. The button is disabled without a selection, so
    // the row is valid here.
    std::string text = ShortCutToText(hotKey_->HotKey());
    const std::string command = FromUnicode(keys_.index(SelectedRow(), 0).data().toString());
    if (ComboInputQuery(FromUnicode(u"ショートカットキーの手動修正"), command, text)) SetKey(TextToShortCut(text));
  }

  void SelectScheme(const std::string& name) {
    // Qt ignores case in a fixed-string search unless told otherwise, and schemes may differ by
    // case alone. An empty or unknown name chooses none.
    const int index =
        name.empty() ? -1 : schemes_->findText(ToUnicode(name), Qt::MatchFixedString | Qt::MatchCaseSensitive);
    schemes_->setCurrentIndex(index);
    ComboHintFromSelection(*schemes_);
    deleteScheme_->setEnabled(index >= 0);
  }

  void ChooseScheme() {
    schemeName_ = FromUnicode(schemes_->currentText());
    // Reads the live settings, as ChangeSchemes writes there at once. A scheme registered a moment
    // ago is thus found without a new Load.
    const TORVConfigElement* schemes = workbench_.settings.Environment().GetElement("ShortCut/Schemes");
    if (const TORVConfigElement* scheme = schemes ? schemes->GetChildByCaption(schemeName_) : nullptr)
      keys_.LoadScheme(*scheme);
    SelectScheme(schemeName_);
    ShowSelected();
  }

  bool IsSchemeName(const std::string& name) const {
    QStringView refusal;
    // A name of nothing but spaces counts as empty. The user is told the reason here, so callers
    // need just the result.
    if (Trim(name).empty())
      refusal = u"ホットキースキーム名を入力してください。";
    else if (ToUnicode(name).contains(u'\\'))
      refusal = u"ホットキースキーム名に `\\' 記号は使用できません。";
    else
      return true;
    ShowMessageBox(FromUnicode(refusal), FromUnicode(u"ホットキースキーム名が無効"), MB_OK | MB_ICONERROR,
                   MB_SETFOREGROUND | MB_TOPMOST);
    return false;
  }

  // Schemes are stored at once, whatever becomes of the dialog.
  void ChangeSchemes(const std::function<void(TORVConfigElement& schemes)>& change) {
    // The element for schemes is created if there is none yet, so the change can rely on it.
    workbench_.settings.Change(
        [&](TORVConfigFile& settings) { change(*settings.GetElement("ShortCut/Schemes", true)); });
  }

  void EntryScheme() {
    std::vector<std::string> names;
    for (int i = 0; i < schemes_->count(); ++i) names.push_back(FromUnicode(schemes_->itemText(i)));
    // The box offers the scheme used last. It asks again until the name is valid, and cancelling
    // leaves the schemes alone.
    std::string name = schemeName_;
    do {
      if (!ComboInputQueryHistory(FromUnicode(u"ホットキースキームの登録"),
                                  FromUnicode(u"スキーム名を入力してください。"), names, name))
        return;
    } while (!IsSchemeName(name));
    ChangeSchemes([&](TORVConfigElement& schemes) {
      // An existing scheme of that name is saved over in place.
      TORVConfigElement* scheme = schemes.GetChildByCaption(name);
      keys_.SaveScheme(scheme ? *scheme : *schemes.AddChild(name));
    });
    // Just a new name is added to the box, since saving over a scheme leaves its entry there.
    if (std::ranges::find(names, name) == names.end()) {
      schemes_->addItem(ToUnicode(name));
      schemes_->model()->sort(0);
    }
    SelectScheme(schemeName_ = name);
    ShowSelected();
  }

  void DeleteScheme() {
    // The name is fetched first, because the entry is gone from the box by the time it is needed
    // again.
    const std::string name = FromUnicode(schemes_->currentText());
    const std::string question =
        FromUnicode(u"ホットキースキーム『") + name + FromUnicode(u"』を削除しようとしています。\nよろしいですか？");
    if (schemes_->currentIndex() < 0 ||
        ShowMessageBox(question, FromUnicode(u"スキームの削除"), MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2,
                       MB_SETFOREGROUND | MB_TOPMOST) != IDYES)
      return;
    ChangeSchemes([&](TORVConfigElement& schemes) { schemes.RemoveChild(name); });
    schemes_->removeItem(schemes_->currentIndex());
    schemeName_ = name;  // proposed for the next one
    // After a removal the box moves on to a neighbouring entry by itself, whose keys aren't
    // loaded. Choosing none avoids showing a wrong name; the keys in the table stay.
    SelectScheme({});
  }

  // Built from a member of the base class, and before the constructor's body, where the list takes
  // it as its model.
  HotKeyTable keys_{workbench_.commands};
  CommandListView* list_;
  QComboBox* schemes_;
  QPushButton *deleteScheme_, *edit_;
  HotKeyEdit* hotKey_;
  QAction *undo_, *clear_;
  std::string schemeName_;  // the one chosen, registered or deleted last
  QString loadedScheme_;    // as it is stored; empty for none
};

}  // namespace

std::unique_ptr<OptionsPage> MakeHotKeyPage(Workbench& workbench) {
  return std::make_unique<TOptionShortCutFrame>(workbench);
}

}  // namespace vexlor
