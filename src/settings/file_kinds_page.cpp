/*
 * Shows one tab for each captioned kind of files and edits its lists, templates and headings in a
 * single set of controls that the kinds share. Load builds a Kind for each tab, Show fills the
 * controls from one of them, and Keep takes the controls back into it before another is shown or
 * the settings are written. Store checks the heading expressions of the kinds first and then
 * writes what has changed. The number in shown_ ties tab, Kind and controls together, and a
 * heading plug-in's controls are entered and left in step with it.
 */
#include "controls/dialog_buttons.h"
#include "controls/path_edit_dialog.h"
#include "documents/document_options.h"
#include "documents/editor_props.h"
#include "documents/host.h"
#include "foundation/messages.h"
#include "foundation/reg_exp.h"
#include "foundation/settings_store.h"
#include "foundation/text_helpers.h"
#include "platform/errors.h"
#include "platform/text.h"
#include "settings/heading_plugins.h"
#include "settings/options_page.h"
#include "settings/template_view.h"
#include "workbench/workbench.h"

namespace vexlor {

namespace {

// In order, each word once.
std::string SortedKeywords(const std::string& text) {
  // Gives a list one normal form, so that lists can be compared as strings whatever order they
  // were typed in. The lines "b", "", "a", "b" become "a\r\nb\r\n".
  std::vector<std::string> words = SplitLines(text);
  std::erase(words, "");
  std::ranges::stable_sort(words, [](auto& a, auto& b) { return CompareMBCSNoCase(a, b) < 0; });
  RemoveDuplicateStrings(words);
  std::string sorted;
  for (const std::string& word : words) sorted += word + "\r\n";
  return sorted;
}

// What belongs to each kind of files: its extensions and words, how its headings are found, and its code templates.
class TOptionFountainFrame : public OptionsPage {
 public:
  explicit TOptionFountainFrame(Workbench& workbench) : host_(workbench.documents) {
    tabs_ = new QTabBar;
    tabs_->setObjectName(u"FountainTabControl"_s);
    tabs_->setExpanding(false);
    pages_ = new QTabWidget;
    pages_->setObjectName(u"FileKindPageControl"_s);
    pages_->addTab(MakeListsPage(), u"基本設定"_s);
    pages_->addTab(MakeTemplatesPage(), u"コードテンプレート"_s);
    pages_->addTab(MakeHeadingsPage(), u"ワードヘッダ"_s);
    auto* layout = new QVBoxLayout(this);
    layout->setSpacing(0);
    layout->addWidget(tabs_);
    layout->addWidget(pages_, 1);
    // Keep has to come before Show: until then shown_ still names the kind whose values are in the
    // controls. The other way round they would be taken into the newly chosen kind.
    connect(tabs_, &QTabBar::currentChanged, this, [this](int index) {
      Guard([&] {
        Keep();
        Show(index);
      });
    });
    connect(pages_, &QTabWidget::currentChanged, this, [this] { OnSubItemChanged(); });
  }

  // The plug-in has to leave while kinds_ and the panel still exist, as it writes into the
  // settings of the shown kind. The child widgets go later, in the destructor of the base class.
  ~TOptionFountainFrame() override {
    LeavePlugin();
    if (shown_ >= 0) LastKind() = shown_;
  }

  void Load(TORVConfigFile& settings) override {
    // A kind already on show means that the page is being loaded anew, so the same tab is sought
    // again instead of the one from the last dialog.
    const bool again = shown_ >= 0;
    const int shown = again ? shown_ : LastKind();
    // This must precede kinds_.clear(), because the plug-in writes to an element that the shown
    // Kind owns.
    LeavePlugin();
    shown_ = -1;
    // Removing and adding tabs changes the current one, and the signal would run Keep and Show on
    // a half-built list.
    const QSignalBlocker quiet(tabs_);
    while (tabs_->count() > 0) tabs_->removeTab(0);
    kinds_.clear();
    const TORVConfigElement* section = settings.GetElement("Fountain");
    for (TVXFountain* fountain : EnumerateFountains(host_.editorProps)) {
      // A kind is found in the settings by its caption, so one without a caption gets no tab. Tabs
      // and kinds_ grow together, which keeps their indexes equal.
      if (fountain->Caption.empty()) continue;
      kinds_.push_back(
          std::make_unique<Kind>(*fountain, section ? section->GetChildByCaption(fountain->Caption) : nullptr));
      tabs_->addTab(ToUnicode(EscapeAmpersands(fountain->Caption)));
    }
    // The number of kinds may have shrunk: with 5 remembered and 3 tabs left, tab 2 is chosen.
    // With no tabs the result is -1, which Show takes as nothing to show.
    tabs_->setCurrentIndex(std::min(shown, tabs_->count() - 1));
    pages_->setEnabled(tabs_->count() > 0);
    // The signal is blocked here, so Show is called by hand. What was typed may stay just when the
    // same tab is shown again.
    Show(tabs_->currentIndex(), again && tabs_->currentIndex() == shown);
  }

  void Store(TORVConfigFile& settings) override {
    if (shown_ < 0) return;
    // Keep ends by making the plug-in leave, which brings its settings up to date. EnterPlugin
    // then puts the controls back, since the dialog may stay open.
    Keep();
    EnterPlugin();
    // The checks run through the kinds before the first one is written, so an invalid expression
    // in the last kind leaves the settings untouched.
    for (const auto& kind : kinds_) kind->Check();
    for (const auto& kind : kinds_) kind->Store(settings);
  }

  QString SubItem() const override {
    return shown_ < 0
               ? QString()
               : ToUnicode(kinds_[shown_]->fountain.Caption) + u" - "_s + pages_->tabText(pages_->currentIndex());
  }

 private:
  // What the user sees of one kind, and has changed.
  struct Kind {
    Kind(TVXFountain& fountain, const TORVConfigElement* own)
        : fountain(fountain),
          hasHeader(own ? own->ReadBool("HasHeader", fountain.HasHeader) : fountain.HasHeader),
          lists(ReadFileKindLists(own, fountain)),
          templates(ReadCodeTemplates(own)) {
      // The copy for comparison is taken after sorting. Otherwise a stored list in another order
      // would count as a change by the user.
      lists.keywords = SortedKeywords(lists.keywords);
      storedLists = lists;
      storedTemplates = templates;
      if (!own) return;
      headings.Top()->Assign(*own, true);
      if (const TORVConfigElement* settings = own->GetChildByCaption(pluginSettingsName))
        pluginSettings.Top()->Assign(*settings, false);
      // Filling the file isn't a change by the user, and Store goes by this mark.
      pluginSettings.SetModified(false);
    }

    // Raises for an invalid expression, which would find nothing without telling why.
    void Check() const {
      // Looks just at touchedHeadings, so an expression that the user hasn't edited can't keep him
      // from storing. Each field holds several expressions parted by ';', and they are tried on an
      // empty text: no match is fine, a negative result means that the expression couldn't be
      // used.
      TBRegExp engine(1);
      int position, length;
      for (const char* name : {"WordHeaders", "ExcludeWordHeaders"})
        for (const std::string& expression : SplitText(touchedHeadings.Top()->ReadString(name, ""), ';', '\\'))
          if (!expression.empty() && engine.MatchPattern(expression, "", position, length) < 0)
            throw Exception(FromUnicode(u"正規表現に誤りがあります。\n") + fountain.Caption + ": " + expression + "\n" +
                            engine.LastError());
    }

    void Store(TORVConfigFile& settings) {
      // An unchanged kind returns before its element is created, so opening the dialog and storing
      // leaves no empty entries.
      const bool hasLists = lists != storedLists, hasTemplates = templates != storedTemplates;
      if (!hasLists && !hasTemplates && !pluginSettings.Modified() && touchedHeadings.Top()->GetValueCount() == 0)
        return;
      // A name such as "C/C++" is no path.
      TORVConfigElement& section = *settings.GetElement("Fountain", true);
      TORVConfigElement* own = section.GetChildByCaption(fountain.Caption);
      if (!own) own = section.AddChild(fountain.Caption);
      if (hasLists) WriteFileKindLists(*own, lists, fountain);
      if (hasTemplates) WriteCodeTemplates(*own, templates);
      // Just the touched values are copied over, and the other heading values in the element stay
      // as they are.
      for (const TORVConfigValue* value : touchedHeadings.Top()->Values()) own->CopyValue(*value);
      // Plug-in settings have no record of single changes, so they are replaced as a whole once
      // the file is marked as modified.
      if (!pluginSettings.Modified()) return;
      TORVConfigElement* stored = own->GetChildByCaption(pluginSettingsName);
      (stored ? stored : own->AddChild(pluginSettingsName))->Assign(*pluginSettings.Top(), false);
    }

    // Finds the plug-in's element or adds it, so that enter, leave and showDialog have one to work
    // on even if nothing was ever stored.
    TORVConfigElement& SettingsOf(const std::string& plugin) {
      if (TORVConfigElement* settings = pluginSettings.Top()->GetChildByCaption(plugin)) return *settings;
      // The mark is taken back just if it wasn't set before the element was added. A change that
      // the user has made for another plug-in stays marked.
      const bool modified = pluginSettings.Modified();
      TORVConfigElement& made = *pluginSettings.Top()->AddChild(plugin);
      if (!modified) pluginSettings.SetModified(false);  // by the plug-in alone
      return made;
    }

    TVXFountain& fountain;
    const bool hasHeader;
    // Each list has its state at loading beside it, and Store compares the two. Typing something
    // and undoing it by hand therefore writes nothing.
    FileKindLists lists, storedLists;
    std::vector<CodeTemplate> templates, storedTemplates;
    // The first holds what the controls show when the user returns to this tab, the second just
    // what goes into the settings.
    TORVConfigFile headings, touchedHeadings;
    TORVConfigFile pluginSettings;

    static constexpr char pluginSettingsName[] = "WordHeaderPluginSettings";
  };

  // The next dialog begins where this one was left.
  static int& LastKind() {
    static int kind = 0;
    return kind;
  }
  // Needs shown_ to be 0 or more, which callers check or know from the page being enabled.
  Kind& shown() { return *kinds_[shown_]; }

  // Puts a button beside the field that edits its text as a list. The title comes from a function
  // called at the click, because the kind on show may have changed since the page was made.
  // Cancelling leaves the field as it was.
  static QWidget* WithList(QLineEdit* field, std::function<std::string()> what, char escape = 0) {
    auto* button = new QPushButton(u"..."_s);
    button->setAutoDefault(false);
    button->setFixedWidth(28);
    connect(button, &QPushButton::clicked, field, [=] {
      Guard([&] {
        TPathEditDlg dialog(field->window());
        dialog.EscapeChar = escape;
        std::string text = FromUnicode(field->text());
        if (!dialog.Execute(what(), text)) return;
        field->setText(ToUnicode(text));
        field->selectAll();
      });
    });
    auto* both = new QWidget;
    auto* row = new QHBoxLayout(both);
    row->setContentsMargins({});
    row->addWidget(field);
    row->addWidget(button);
    // The label's key goes to the widget around both, which passes the focus on to the field.
    both->setFocusProxy(field);
    both->setFocusPolicy(Qt::StrongFocus);  // for the key of its label
    return both;
  }

  QWidget* MakeListsPage() {
    keywords_ = new QPlainTextEdit;
    keywords_->setObjectName(u"DefaultKeywords"_s);
    keywords_->setTabChangesFocus(true);
    sourceExts_ = new QLineEdit;
    sourceExts_->setObjectName(u"SourceExtsEd"_s);
    headerExts_ = new QLineEdit;
    headerExts_->setObjectName(u"HeaderExtsEd"_s);
    QPushButton* reset = MakeButton(u"既定値へ戻す(&R)"_s, "InitKeywordsSB", [this] { Reset(); });

    auto* page = new QWidget;
    auto* label = new QLabel(u"デフォルトキーワード(&K):"_s);
    label->setBuddy(keywords_);
    lists_ = new QFormLayout;
    // The order of these rows matters: Show hides row 1, the header extensions, for kinds that
    // have no headers.
    lists_->addRow(u"ソース拡張子(&S):"_s,
                   WithList(sourceExts_, [this] { return shown().fountain.Caption + FromUnicode(u" ソース拡張子"); }));
    lists_->addRow(u"ヘッダ拡張子(&H):"_s,
                   WithList(headerExts_, [this] { return shown().fountain.Caption + FromUnicode(u" ヘッダ拡張子"); }));
    auto* layout = new QVBoxLayout(page);
    layout->addWidget(label);
    layout->addWidget(keywords_, 1);
    layout->addLayout(lists_);
    layout->addWidget(reset, 0, Qt::AlignRight);
    return page;
  }

  QWidget* MakeTemplatesPage() {
    templates_ = new CodeTemplateView(host_);
    // Is asked anew at each call, so it follows the tabs. The shown kind is left out, as a copy
    // there would meet its own original.
    templates_->OtherKinds = [this] {
      QStringList captions;
      for (const auto& kind : kinds_)
        if (kind.get() != &shown()) captions << ToUnicode(kind->fountain.Caption);
      return captions;
    };
    templates_->OnCopy = [this](const QString& kind, const CodeTemplate& copy) {
      CopyTemplate(FromUnicode(kind), copy);
    };
    return templates_;
  }

  QWidget* MakeHeadingsPage() {
    // Options read from empty settings are the defaults. They serve to tie each control to its
    // setting.
    const HeadingOptions usual(*NoSettings().Top());
    // The list is filled just here. EnterPlugin keeps a pointer into it, so it mustn't change
    // while the page lives.
    if (InstalledHeadingPlugins) plugins_ = InstalledHeadingPlugins();
    // Entry 0 is the built-in search by expressions, so entry n of the box is plugins_[n - 1]:
    // entry 2 is plugins_[1].
    std::vector<std::string> names = {usual.WordHeaderPlugin};
    QStringList captions = {u"正規表現によるパターンマッチング(internal)"_s};
    for (const HeadingPlugin& plugin : plugins_) {
      names.push_back(plugin.name);
      captions << ToUnicode(plugin.caption + "(" + plugin.name + ")");
    }
    plugin_ = fields.Choice(usual.WordHeaderPlugin, names, captions);
    // By the time of the signal the box already has its new entry, but entered_ still names the
    // old plug-in, and LeavePlugin goes by that.
    connect(plugin_, &QComboBox::currentIndexChanged, this, [this] {
      Guard([this] {
        LeavePlugin();
        EnterPlugin();
      });
    });
    // EnterPlugin shows this button just for an entry above 0 and enables it just if there is a
    // dialog, so neither the index nor the call needs a test here.
    pluginDialog_ = MakeButton(u"設定(&S)..."_s, "WordHeaderDlgBtn", [this] {
      const HeadingPlugin& plugin = plugins_[plugin_->currentIndex() - 1];
      plugin.showDialog(*window(), shown().SettingsOf(plugin.name));
    });
    auto* pluginLabel = new QLabel(u"プラグイン(&X):"_s);
    pluginLabel->setBuddy(plugin_);
    auto* pluginRow = new QHBoxLayout;
    pluginRow->addWidget(pluginLabel);
    pluginRow->addWidget(plugin_, 1);
    pluginRow->addWidget(pluginDialog_);

    QLineEdit* headings = fields.Text(usual.WordHeaders);
    headings->setToolTip(u"この単語にマッチする行がワードヘッダに表示されます"_s);
    QLineEdit* exclusions = fields.Text(usual.ExcludeWordHeaders);
    exclusions->setToolTip(u"上記単語のマッチからマッチを除外する単語をここへ記述"_s);
    QCheckBox* freeFormat = fields.Switch(usual.WordHeaderFreeFormat, u"フリーフォーマット(&F)"_s);
    freeFormat->setToolTip(
        u"改行を意識しないフォーマットとして扱うかどうか（各改行はスペース１文字に置き換えられます）"_s);
    QCheckBox* comments = fields.Switch(usual.WordHeaderDiscardComments, u"コメントを排除(&C)"_s);
    comments->setToolTip(
        u"解析に邪魔なコメント群を事前に排除しておくかどうか（各コメントはスペース１文字に置き換えられます）"_s);
    auto* notice = new QLabel(
        u"※フリーフォーマットを選択した場合は、最長一致の原則に従って、文の次行を充填する度に一致部分が増えていく場合は"
        u"、"
        u"その一致部分が増えるのが止まるまで充填してゆきます。行と行の区切りはフリーフォーマットのため、改行コードでは"
        u"なく、"
        u"空白スペースとなります。"_s);
    notice->setWordWrap(true);
    notice->hide();
    // The note explains free format and appears with it, also when the switch is set from the
    // settings.
    connect(freeFormat, &QCheckBox::toggled, notice, &QWidget::setVisible);
    expressions_ = new QWidget;
    expressions_->setObjectName(u"WordHeaderRegExpPanel"_s);
    auto* rows = new QFormLayout(expressions_);
    rows->setContentsMargins({});
    rows->addRow(u"検出ヘッダ(&H):"_s,
                 WithList(
                     headings, [] { return FromUnicode(u"ワードヘッダで検出する単語(正規表現)"); }, '\\'));
    rows->addRow(u"除外ワード(&E):"_s,
                 WithList(
                     exclusions, [] { return FromUnicode(u"マッチワードから除外する単語(正規表現)"); }, '\\'));
    rows->addRow(freeFormat);
    rows->addRow(notice);
    rows->addRow(comments);
    pluginPanel_ = new QWidget;
    pluginPanel_->setObjectName(u"WordHeaderClientPanel"_s);

    auto* page = new QWidget;
    auto* layout = new QVBoxLayout(page);
    layout->addLayout(pluginRow);
    layout->addWidget(expressions_);
    layout->addWidget(pluginPanel_, 1);
    return page;
  }

  // Makes the kind at this index the shown one and fills the controls from it. The caller must
  // have run Keep or LeavePlugin for the previous kind, or its plug-in would stay in the panel.
  void Show(int index, bool again = false) {
    shown_ = index;
    if (OnSubItemChanged) OnSubItemChanged();
    if (index < 0) return;
    Kind& kind = shown();
    // What only stands in another order stays as it was typed, with the caret in it.
    if (!again || SortedKeywords(FromUnicode(keywords_->toPlainText())) != kind.lists.keywords)
      keywords_->setPlainText(ToUnicode(kind.lists.keywords));
    // Setting a text moves the caret to the end and drops the undo history, so a field that
    // already agrees is left alone.
    for (auto [field, text] : {std::pair(sourceExts_, &kind.lists.sourceExts), {headerExts_, &kind.lists.headerExts}})
      if (FromUnicode(field->text()) != *text) field->setText(ToUnicode(*text));
    lists_->setRowVisible(1, kind.hasHeader);
    templates_->Show(kind.templates, &kind.fountain);
    fields.Load(*kind.headings.Top());
    // Loading the fields may have changed the plug-in box, whose signal then entered the plug-in
    // already. In that case this call does nothing.
    EnterPlugin();
  }

  // Takes over what the user has changed.
  void Keep() {
    // Runs before a change of tab and before storing. Afterwards the plug-in's controls are gone
    // from the panel, and the caller has to bring them back through Show or EnterPlugin.
    if (shown_ < 0) return;
    Kind& kind = shown();
    kind.lists = {.sourceExts = FromUnicode(sourceExts_->text()),
                  .headerExts = kind.hasHeader ? FromUnicode(headerExts_->text()) : "",
                  .keywords = SortedKeywords(FromUnicode(keywords_->toPlainText()))};
    templates_->Keep();
    // Both take the fields: headings so that they reappear with the tab, touchedHeadings to gather
    // what Store copies to the settings.
    fields.Store(*kind.headings.Top());
    fields.Store(*kind.touchedHeadings.Top());
    LeavePlugin();
  }

  void Reset() {
    // Asks for each list on its own and changes just the controls. The Kind learns of it through
    // Keep, like anything typed.
    const FileKindLists builtIn = shown().fountain.BuiltInLists();
    const auto agrees = [](QStringView question) {
      return ShowMessageBox(FromUnicode(question), FromUnicode(u"既定値に戻す"), MB_YESNO | MB_ICONQUESTION,
                            MB_SETFOREGROUND | MB_TOPMOST) == IDYES;
    };
    if (agrees(u"デフォルトキーワードを既定値に戻しますか？")) keywords_->setPlainText(ToUnicode(builtIn.keywords));
    if (agrees(u"ソース拡張子を既定値に戻しますか？")) sourceExts_->setText(ToUnicode(builtIn.sourceExts));
    if (shown().hasHeader && agrees(u"ヘッダ拡張子を既定値に戻しますか？"))
      headerExts_->setText(ToUnicode(builtIn.headerExts));
  }

  void CopyTemplate(const std::string& caption, const CodeTemplate& copy) {
    // The caption must be one that OtherKinds has offered, as the result of the search is used
    // directly.
    Kind& kind = **std::ranges::find_if(kinds_, [&](const auto& each) { return each->fountain.Caption == caption; });
    // Names identify templates within a kind: a new name is appended, while an existing one is
    // overwritten in its place if the user agrees. The copy is written with the target kind in
    // Store, although its tab may never have been shown.
    const auto present = std::ranges::find(kind.templates, copy.name, &CodeTemplate::name);
    if (present == kind.templates.end()) return kind.templates.push_back(copy);
    const std::string question = FromUnicode(u"コードテンプレート名『") + copy.name + FromUnicode(u"』が\n複写先『") +
                                 caption + FromUnicode(u"』のコードテンプレートと重複しています。\n上書きしますか？");
    if (ShowMessageBox(question, FromUnicode(u"コードテンプレートの上書き問い合わせ"), MB_YESNO | MB_ICONQUESTION) ==
        IDYES)
      *present = copy;
  }

  void EnterPlugin() {
    // May be called repeatedly: a plug-in that is already in the panel isn't entered a second
    // time.
    if (entered_ || shown_ < 0) return;
    const HeadingPlugin* plugin = plugin_->currentIndex() > 0 ? &plugins_[plugin_->currentIndex() - 1] : nullptr;
    if (plugin && plugin->enter) {
      TORVConfigFile& file = shown().pluginSettings;
      TORVConfigElement& own = shown().SettingsOf(plugin->name);
      plugin->enter(*pluginPanel_, own);
      // The extra round is left out once the file is modified, since clearing the mark would then
      // lose a change by the user.
      if (!file.Modified() && plugin->leave) {
        // A plug-in may write values although the user has changed nothing. That doesn't count as a change.
        plugin->leave(*pluginPanel_, own);
        file.SetModified(false);
        plugin->enter(*pluginPanel_, own);
      }
      entered_ = plugin;
    }
    // There are three cases: the expressions for the built-in search, the panel for a plug-in that
    // has controls, and the button for a plug-in that has none.
    expressions_->setVisible(!plugin);
    pluginDialog_->setVisible(plugin && !entered_);
    pluginDialog_->setEnabled(plugin && plugin->showDialog);
  }
  void LeavePlugin() {
    // The pointer is cleared before the call, so a second call does nothing, even if the plug-in
    // raises an exception while leaving.
    if (const HeadingPlugin* plugin = std::exchange(entered_, nullptr); plugin && plugin->leave)
      plugin->leave(*pluginPanel_, shown().SettingsOf(plugin->name));
  }

  DocumentHost& host_;
  std::vector<std::unique_ptr<Kind>> kinds_;
  // Index into both kinds_ and the tabs; -1 before loading, while loading and when there are no
  // kinds.
  int shown_ = -1;
  QTabBar* tabs_;
  QTabWidget* pages_;

  QPlainTextEdit* keywords_;
  QLineEdit *sourceExts_, *headerExts_;
  QFormLayout* lists_;
  CodeTemplateView* templates_;
  QComboBox* plugin_;
  QPushButton* pluginDialog_;
  QWidget *expressions_, *pluginPanel_;
  std::vector<HeadingPlugin> plugins_;
  const HeadingPlugin* entered_ = nullptr;  // whose controls are in the panel
};

}  // namespace

std::unique_ptr<OptionsPage> MakeFileKindsPage(Workbench& workbench) {
  return std::make_unique<TOptionFountainFrame>(workbench);
}

}  // namespace vexlor
