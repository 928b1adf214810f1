// The pages of the project's options that hold plain texts: notes, keywords, and how output names places.

#include "documents/editor_props.h"
#include "documents/vx_fountain.h"
#include "foundation/settings_store.h"
#include "foundation/text_helpers.h"
#include "picking/message_forms.h"
#include "picking/message_jumps.h"
#include "platform/text.h"
#include "projects/options_page.h"

namespace vexlor {

namespace {

// Qt hands out lines joined by a bare line feed, but the options hold CR LF, so "a\nb" typed in a
// memo is stored as "a\r\nb".
std::string TextOf(const QPlainTextEdit& memo) {
  return FromUnicode(memo.toPlainText().replace(u'\n', u"\r\n"_s));
}

class DescriptionPage : public ProjectOptionsPage {
 public:
  // The page keeps a reference to the host, because the clock callback is looked up at each key
  // press. The host therefore has to outlive the page.
  explicit DescriptionPage(const ProjectOptionsHost& host) : host_(host), memo_(new QPlainTextEdit) {
    memo_->setTabChangesFocus(true);
    memo_->setObjectName(u"DescriptionMemo"_s);
    memo_->setToolTip(u"F5: 日時, Ctrl+F5: 時計"_s);
    // The filter sees the memo's keys before the memo does, and returning true from it keeps a key
    // from being handled twice.
    memo_->installEventFilter(this);
    auto* layout = new QVBoxLayout(this);
    layout->addWidget(memo_);
  }

  void Load(TORVConfigElement& options, bool) override {
    // Options without this value leave the memo as it is, so loading them does not wipe a text
    // already typed.
    if (const TORVConfigValue* value = options.GetValueByName("Description"))
      memo_->setPlainText(ToUnicode(value->GetText()));
  }
  void Save(TORVConfigElement& options, unsigned sections) override {
    if (sections & osDescription) options.WriteString("Description", TextOf(*memo_));
  }
  unsigned UsedSections() override { return memo_->document()->isEmpty() ? 0 : osDescription; }

 protected:
  // F5 puts in the time.
  bool eventFilter(QObject* object, QEvent* event) override {
    if (event->type() != QEvent::KeyPress) return QWidget::eventFilter(object, event);
    const auto* key = static_cast<QKeyEvent*>(event);
    // Masking out Ctrl leaves zero for plain F5 and for Ctrl+F5. With Shift or Alt held the rest
    // is not zero, and the key goes on to the memo.
    if (key->key() != Qt::Key_F5 || (key->modifiers() & ~Qt::ControlModifier)) return false;
    // Ctrl asks for the clock text, but a host may have no such callback; then Ctrl+F5 puts in the
    // same text as F5.
    const bool clock = key->modifiers() && host_.clockText;
    memo_->insertPlainText(ToUnicode(clock ? host_.clockText() : GetNowText()) + u' ');
    return true;
  }

 private:
  const ProjectOptionsHost& host_;
  QPlainTextEdit* memo_;
};

// Words that are coloured in this project beside those of the file kinds.
class KeywordPage : public ProjectOptionsPage {
 public:
  explicit KeywordPage(const ProjectOptionsHost& host) : tabs_(new QTabBar), memo_(new QPlainTextEdit) {
    tabs_->setObjectName(u"KeywordTabControl"_s);
    tabs_->setExpanding(false);
    memo_->setObjectName(u"KeywordMemo"_s);
    memo_->setTabChangesFocus(true);
    // Tabs and kinds_ grow in step, so a tab's index is also the index of its words. A kind
    // without a caption is left out of both, or the two would drift apart.
    for (const TVXFountain* kind : EnumerateFountains(host.editorProps)) {
      if (kind->Caption.empty()) continue;
      kinds_.push_back({kind->Caption, {}});
      tabs_->addTab(ToUnicode(EscapeAmpersands(kind->Caption)));
    }
    memo_->setEnabled(!kinds_.empty());
    // The remembered tab may no longer exist when there are fewer kinds now. With no tabs at all
    // this gives -1, which the rest of the page takes as "nothing shown".
    tabs_->setCurrentIndex(std::min<int>(LastTab(), tabs_->count() - 1));
    shown_ = tabs_->currentIndex();
    // Connected only after the tabs are filled: QTabBar makes the first added tab current and
    // reports it, which would overwrite the remembered tab with 0 before it is read.
    connect(tabs_, &QTabBar::currentChanged, this, [this](int index) {
      // Has to come before Show, which moves shown_ on and replaces the memo's text; the edits of
      // the tab being left would be lost.
      Keep();
      Show(index);
      LastTab() = index;
    });
    auto* layout = new QVBoxLayout(this);
    layout->setSpacing(0);
    layout->addWidget(tabs_);
    layout->addWidget(memo_);
  }

  void Load(TORVConfigElement& options, bool) override {
    // Kinds that the loaded options say nothing about keep their words, so what stands in the memo
    // is stored before Show fills it again.
    Keep();
    for (auto& [caption, words] : kinds_) {
      const TORVConfigValue* value = options.GetValueByName(caption + ".AdditionalKeywords");
      if (value) words = SplitLines(value->GetText());
      std::ranges::stable_sort(words, [](auto& a, auto& b) { return CompareMBCSNoCase(a, b) < 0; });
      RemoveDuplicateStrings(words);
    }
    Show(shown_);
  }
  void Save(TORVConfigElement& options, unsigned sections) override {
    if (!(sections & osKeywords)) return;
    Keep();
    for (auto& [caption, words] : kinds_) {
      // Each word ends with CR LF, the last one too: "foo" and "bar" become "foo\r\nbar\r\n". A
      // kind without words is written as an empty text.
      std::string text;
      for (const std::string& word : words) text += word + "\r\n";
      options.WriteString(caption + ".AdditionalKeywords", text);
    }
  }
  unsigned UsedSections() override {
    // The words of the visible tab live in the memo until they are kept, so a word just typed
    // would not count without this.
    Keep();
    return std::ranges::any_of(kinds_, [](const Kind& kind) { return !kind.words.empty(); }) ? osKeywords : 0;
  }
  QString SubItem() const override { return shown_ < 0 ? QString() : ToUnicode(kinds_[shown_].caption); }

 private:
  struct Kind {
    std::string caption;
    std::vector<std::string> words;
  };

  // The next dialog begins where this one was left.
  static int& LastTab() {
    // Shared by all pages of this class for as long as the program runs; it is not written to any
    // settings here.
    static int tab = 0;
    return tab;
  }
  void Keep() {
    if (shown_ >= 0) kinds_[shown_].words = SplitLines(TextOf(*memo_));
  }
  // Replaces the memo's text without storing it. Callers that may have unsaved edits call Keep
  // first.
  void Show(int index) {
    shown_ = index;
    QStringList lines;
    if (index >= 0)
      for (const std::string& word : kinds_[index].words) lines << ToUnicode(word);
    memo_->setPlainText(lines.join(u'\n'));
    if (OnSubItemChanged) OnSubItemChanged();
  }

  QTabBar* tabs_;
  QPlainTextEdit* memo_;
  std::vector<Kind> kinds_;
  // Index into kinds_ of the words now in the memo, or -1 when there are no kinds.
  int shown_ = -1;
};

class TagJumpPage : public ProjectOptionsPage {
 public:
  TagJumpPage() : tabs_(new QTabWidget) {
    tabs_->setObjectName(u"TagJumpPageControl"_s);
    // Both memos start with the default lists, and Load replaces just those for which the options
    // hold a value.
    formats_ = AddPage(u"Ansi C 入力書式文字列"_s, u"TagJumpMemo"_s, DefaultTagJumpList,
                       u"一行に一つの書式を入力します。最初の変換がファイル名(文字列)、次の変換が行番号(整数)、"
                       "省略可能な三番目の変換が相対パスの基準となるファイル名になります。"_s);
    patterns_ = AddPage(u"Perl 互換正規表現"_s, u"RegExpTagJumpMemo"_s, DefaultRegExpTagJumpList(),
                        u"一行に一つの置換式を入力します。置換結果の一行目がファイル名、二行目が行番号、"
                        "省略可能な三行目が相対パスの基準となるファイル名になります。"_s);
    connect(tabs_, &QTabWidget::currentChanged, this, [this] {
      if (OnSubItemChanged) OnSubItemChanged();
    });
    auto* layout = new QVBoxLayout(this);
    layout->addWidget(tabs_);
  }

  void Load(TORVConfigElement& options, bool isScheme) override {
    for (auto [memo, name] : {std::pair(formats_, "TagJumpList"), std::pair(patterns_, "RegExpTagJumpList")})
      if (const TORVConfigValue* value = options.GetValueByName(name)) memo->setPlainText(ToUnicode(value->GetText()));
    // Opens on the regular expressions when the format list is blank. Loading a scheme leaves the
    // user on the tab where he is.
    if (!isScheme) tabs_->setCurrentIndex(formats_->toPlainText().trimmed().isEmpty() ? 1 : 0);
  }
  void Save(TORVConfigElement& options, unsigned sections) override {
    if (!(sections & osTagJumps)) return;
    options.WriteString("TagJumpList", TextOf(*formats_));
    std::string patterns;
    // Regular expressions are trimmed line by line and get CR LF anew, while the formats above are
    // written just as typed.
    for (const std::string& line : SplitLines(TextOf(*patterns_))) patterns += Trim(line) + "\r\n";
    options.WriteString("RegExpTagJumpList", patterns);
  }
  QString SubItem() const override { return tabs_->tabText(tabs_->currentIndex()); }

 private:
  // Builds one tab with a memo above its help text. The tab widget owns all of it; the returned
  // pointer is only borrowed.
  QPlainTextEdit* AddPage(const QString& caption, const QString& name, const std::string& text, const QString& help) {
    auto* memo = new QPlainTextEdit(ToUnicode(text));
    memo->setObjectName(name);
    memo->setTabChangesFocus(true);
    // One line is one entry, so a wrapped line would look like two.
    memo->setLineWrapMode(QPlainTextEdit::NoWrap);
    auto* label = new QLabel(help);
    label->setWordWrap(true);
    auto* page = new QWidget;
    auto* layout = new QVBoxLayout(page);
    layout->addWidget(memo);
    layout->addWidget(label);
    tabs_->addTab(page, caption);
    return memo;
  }

  QTabWidget* tabs_;
  QPlainTextEdit *formats_, *patterns_;
};

}  // namespace

std::unique_ptr<ProjectOptionsPage> MakeDescriptionPage(const ProjectOptionsHost& host) {
  return std::make_unique<DescriptionPage>(host);
}
std::unique_ptr<ProjectOptionsPage> MakeKeywordPage(const ProjectOptionsHost& host) {
  return std::make_unique<KeywordPage>(host);
}
std::unique_ptr<ProjectOptionsPage> MakeTagJumpPage() {
  return std::make_unique<TagJumpPage>();
}

}  // namespace vexlor
