/*
 * Shows the properties of one project file in a tabbed dialog and writes them back.
 * EditFileProperties builds a PropertyDialog, whose page methods fill the widgets from the project
 * element and the file system. Execute runs it and, if it was accepted, lets Store put the values
 * into the element and the read-only flag onto the file. Checksums come later than the rest:
 * ShowPage starts them when their page is first shown, and the reports arrive while the dialog
 * runs.
 */
#include "file_tools/file_properties.h"

#include <QDialogButtonBox>

#include "controls/dialog_buttons.h"
#include "documents/editor_props.h"
#include "documents/host.h"
#include "documents/project_file.h"
#include "documents/vx_fountain.h"
#include "file_tools/file_checksum.h"
#include "foundation/char_code_settings.h"
#include "foundation/dialog_look.h"
#include "foundation/file_helpers.h"
#include "foundation/settings_store.h"
#include "foundation/text_converter.h"
#include "foundation/text_helpers.h"
#include "platform/errors.h"
#include "platform/paths.h"
#include "platform/text.h"
#include "workbench/panels.h"
#include "workbench/project.h"
#include "workbench/workbench.h"

namespace vexlor {

namespace {

QString DateText(const std::string& fileName) {
  FileTime written = 0;
  if (!GetFileTimes(fileName, nullptr, nullptr, &written)) return u"-*- ファイル情報を取得できません -*-"_s;
  const QDateTime time = FileTimeToDateTime(written).toLocalTime();
  const int offset = time.offsetFromUtc() / 60;
  // Qt counts the days of the week from Monday as 1, hence the order of the characters and the -
  // 1.
  QString text = QString::asprintf("%d", time.date().year()) + u"年"_s + QString::number(time.date().month()) +
                 u"月"_s + QString::number(time.date().day()) + u"日 "_s + time.toString(u"H:mm:ss"_s) + u" ("_s +
                 u"月火水木金土日"_s[time.date().dayOfWeek() - 1] + u"曜日)"_s;
  // An offset of 540 minutes gives +09:00 and one of -210 gives -03:30. The sign is written apart
  // from the digits, since -210 divided by 60 is negative in both quotient and remainder.
  if (offset != 0)
    text += QString::asprintf(" %c%02d:%02d", offset < 0 ? '-' : '+', std::abs(offset) / 60, std::abs(offset) % 60);
  return text;
}

QLineEdit* ShownText(const QString& text) {
  auto* edit = new QLineEdit(text);
  edit->setReadOnly(true);
  return edit;
}

class PropertyDialog : public QDialog {
 public:
  PropertyDialog(const Workbench& workbench, TORVConfigElement& file, const std::function<std::string()>& clockText)
      : QDialog(&workbench.panels.Window()),
        workbench_(workbench),
        file_(file),
        clockText_(clockText),
        fileName_(file.Caption()) {
    setObjectName(u"ProjectFilePropertyDlg"_s);
    pages_ = new QTabWidget;
    // GeneralPage comes first because it assigns unchanging_ as a whole, while ChecksumPage only
    // adds to it.
    pages_->addTab(GeneralPage(), u"一般"_s);
    pages_->addTab(CommentPage(), u"注釈(&C)"_s);
    pages_->addTab(KindPage(), u"強調構文表示"_s);
    if (CharCodeSettings(workbench.project.Options()).RecognizeCharCode) pages_->addTab(CodePage(), u"文字コード"_s);
    pages_->addTab(ChecksumPage(), u"チェックサム"_s);
    // Connected once the pages exist: QTabWidget already changes its current page at the first
    // addTab, when ShowPage would find checksumPage_ unset.
    connect(pages_, &QTabWidget::currentChanged, this, [this] { ShowPage(); });
    QDialogButtonBox* buttons = MakeDialogButtons(*this);
    auto* rows = new QVBoxLayout(this);
    rows->addWidget(pages_);
    rows->addWidget(buttons);
    SetDialogFont(*this);
    ApplyForceColorTabControls(*this);
    ApplyForceWhiteSpace(*this, unchanging_);
    ShowPage();
    resize(560, 420);
    buttons->buttons().first()->setFocus();
  }

  bool Execute() {
    // A script may have taken the file out of the project.
    const auto isThis = [this](const ProjectFiles::File& file) { return &file.element == &file_; };
    // Compares addresses only, so file_ isn't touched if its element is gone; the dialog then
    // counts as not accepted and nothing is stored.
    const bool accepted = exec() == Accepted && workbench_.project.files.ForEach(isThis);
    checksums_.reset();
    if (accepted) Store();
    return accepted;
  }

  // Has a meaning only after exec, as it needs the dialog's result. For files without the box
  // macroControl_ is null and the answer is false.
  bool MacroControlChanged() const {
    return result() == Accepted && macroControl_ && macroControl_->isChecked() != hadMacroControl_;
  }

 protected:
  // Only comment_ has this filter installed. F5 inserts the text of GetNowText and Ctrl+F5 that of
  // clockText_, each followed by a space; returning true keeps the key from the text box itself.
  bool eventFilter(QObject* object, QEvent* event) override {
    if (event->type() != QEvent::KeyPress || static_cast<QKeyEvent*>(event)->key() != Qt::Key_F5)
      return QDialog::eventFilter(object, event);
    const bool clock = static_cast<QKeyEvent*>(event)->modifiers() & Qt::ControlModifier;
    comment_->insertPlainText(ToUnicode(clock ? clockText_() : GetNowText()) + u' ');
    return true;
  }

 private:
  QWidget* GeneralPage() {
    auto* page = new QWidget;
    auto* form = new QFormLayout(page);
    auto* name = ShownText(ToUnicode(fileName_));
    name->selectAll();
    date_ = ShownText(DateText(fileName_));
    unchanging_ = {name, date_};
    form->addRow(u"ファイル名:"_s, name);
    form->addRow(u"更新日時:"_s, date_);

    const int64_t found = GetFileAttributes(fileName_);
    // A negative result means that the attributes can't be read. It becomes 0, because -1 has all
    // bits set and would check each box.
    const int64_t attributes = found < 0 ? 0 : found;
    readOnly_ = new QCheckBox(u"読み取り専用(&R)"_s);
    readOnly_->setChecked(attributes & faReadOnly);
    // A disabled box also tells StoreReadOnly to leave the file alone.
    readOnly_->setEnabled(found >= 0);
    auto* hidden = new QCheckBox(u"隠しファイル(&H)"_s);
    auto* archive = new QCheckBox(u"アーカイブ(&A)"_s);
    hidden->setChecked(attributes & faHidden);
    archive->setChecked(attributes & faArchive);
    auto* boxes = new QHBoxLayout;
    for (QCheckBox* box : {readOnly_, hidden, archive}) boxes->addWidget(box);
    // These two are for show; Store doesn't write them.
    hidden->setEnabled(false);
    archive->setEnabled(false);
    form->addRow(u"属性:"_s, boxes);

    tag_ = new QLineEdit(ToUnicode(file_.ReadString("FileTag", "")));
    form->addRow(u"ファイルタグ(&T):"_s, tag_);
    auto* open = new QGroupBox(u"既定の動作（エンターキー押下／ダブルクリック）"_s);
    auto* choices = new QHBoxLayout(open);
    auto* direct = new QRadioButton(u"ファイルを開く(&F)"_s);
    fromShell_ = new QRadioButton(u"シェルから開く(&S)"_s);
    (ProjectFile::OpensFromShell(file_) ? fromShell_ : direct)->setChecked(true);
    choices->addWidget(direct);
    choices->addWidget(fromShell_);
    form->addRow(open);

    searched_ = new QCheckBox(u"プロジェクトの一括検索／置換対象に含める(&P)"_s);
    // The stored flag says the opposite of the label, so it is negated here and again in Store.
    searched_->setChecked(!ProjectFile::ExcludeSearchAndReplace(file_));
    form->addRow(searched_);
    if (SameText(ExtractFileExt(fileName_), ".qzm")) {
      // Remembered so that a box that ends as it began doesn't count as a change.
      hadMacroControl_ = ProjectFile::MacroControl(file_);
      macroControl_ = new QCheckBox(u"プロジェクトのマクロコントロールとして動作(&M)"_s);
      macroControl_->setChecked(hadMacroControl_);
      form->addRow(macroControl_);
    }
    return page;
  }

  QWidget* CommentPage() {
    comment_ = new QPlainTextEdit(ToUnicode(file_.ReadString("Comment", "")));
    // From here on isModified means that the user has edited, and Store leaves an untouched
    // comment as it is, line ends included.
    comment_->document()->setModified(false);
    comment_->setTabChangesFocus(true);
    comment_->installEventFilter(this);
    return comment_;
  }

  // A choice that is made at each opening, or one of these for good.
  struct Choice {
    QRadioButton* decided;
    QComboBox* values;
  };
  // A stored value found in the list selects itself and the second button; otherwise the automatic
  // choice is on. With nothing stored, the hidden list already stands on preset, which appears
  // once the second button is chosen. A stored name that isn't in the list selects nothing, and
  // accepting the dialog like that removes it.
  QWidget* ChoicePage(Choice& choice, const QString& automatic, const QString& decided, const QStringList& values,
                      const std::string& stored, const std::string& preset) {
    auto* page = new QWidget;
    auto* rows = new QVBoxLayout(page);
    auto* recognize = new QRadioButton(automatic);
    choice.decided = new QRadioButton(decided);
    choice.values = new QComboBox;
    choice.values->addItems(values);
    const int index = values.indexOf(ToUnicode(stored));
    choice.values->setCurrentIndex(stored.empty() ? values.indexOf(ToUnicode(preset)) : index);
    (index >= 0 ? choice.decided : recognize)->setChecked(true);
    choice.values->setVisible(index >= 0);
    connect(choice.decided, &QRadioButton::toggled, choice.values, &QWidget::setVisible);
    // Both buttons get the page as their parent, which makes them exclude each other.
    for (QWidget* widget : {static_cast<QWidget*>(recognize), static_cast<QWidget*>(choice.decided),
                            static_cast<QWidget*>(choice.values)})
      rows->addWidget(widget);
    rows->addStretch();
    return page;
  }

  QWidget* KindPage() {
    const TEditorProps& props = workbench_.documents.editorProps;
    QStringList names;
    for (const TVXFountain* kind : EnumerateFountains(props))
      if (!kind->Caption.empty()) names += ToUnicode(kind->Caption);
    // Null unless the extension leads to a TVXFountain; the preset is then empty and no name is
    // preselected.
    const auto* own = dynamic_cast<const TVXFountain*>(props.FountainByExt(ExtractFileExt(fileName_)));
    return ChoicePage(kind_, u"拡張子から自動判別(&A)"_s, u"指定する(&D)"_s, names, file_.ReadString("Fountain", ""),
                      own ? own->Caption : "");
  }

  QWidget* CodePage() {
    QStringList names;
    for (const std::string& name : CharCodeNames()) names += ToUnicode(name);
    return ChoicePage(code_, u"自動判別(&A)"_s, u"指定する(&D)"_s, names, ProjectFile::CharCode(file_),
                      CharCodeSettings(workbench_.project.Options()).NewFileDefault);
  }

  QWidget* ChecksumPage() {
    checksumPage_ = new QWidget;
    auto* form = new QFormLayout(checksumPage_);
    // results_ is filled in the order of names, so that the index of a report and the loop in Copy
    // find the right row.
    for (const char* name : FileChecksums::names) {
      results_.push_back(ShownText({}));
      unchanging_.insert(results_.back());
      form->addRow(QLatin1String(name) + u':', results_.back());
    }
    copy_ = MakeButton(u"&Copy to clipboard"_s, "CopyBtn", [this] { Copy(); });
    copy_->setEnabled(false);
    form->addRow(copy_);
    return checksumPage_;
  }

  void ShowPage() {
    // The tab of the comment page carries an access key, which is cut out of the title.
    setWindowTitle(ToUnicode(ExtractFileName(fileName_)) + u" のプロパティ - "_s +
                   pages_->tabText(pages_->currentIndex()).remove(u"(&C)"_s));
    // checksums_ also marks that the work has begun, so coming back to the page doesn't start it
    // again.
    if (pages_->currentWidget() != checksumPage_ || checksums_) return;
    for (QLineEdit* result : results_) result->setText(u"calculating..."_s);
    checksums_ = std::make_unique<FileChecksums>(fileName_, [this](int index, const std::string& result) {
      results_[index]->setText(result.empty() ? u"calculation failed."_s : ToUnicode(result));
      results_[index]->setCursorPosition(0);  // a long one shows its beginning
      // Failed ones count too: with nine names the button comes on at the ninth report.
      if (++finished_ == static_cast<int>(results_.size())) copy_->setEnabled(true);
    });
  }

  void Copy() const {
    QString text = ToUnicode(fileName_) + u"\n\n Date:: "_s + date_->text() + u"\n\n Size:: "_s +
                   ToUnicode(FormatThousands(GetFileSize64(fileName_))) + u"\n\n Checksum::\n\n"_s;
    for (size_t i = 0; i < results_.size(); ++i)
      text += u"  "_s + QLatin1String(FileChecksums::names[i]) + u":\n\t"_s + results_[i]->text() + u"\n\n"_s;
    QApplication::clipboard()->setText(text);
  }

  // What is empty or goes without saying isn't kept.
  void Keep(const char* name, const std::string& text) {
    if (text.empty())
      file_.RemoveValue(name);
    else
      file_.WriteString(name, text);
  }
  void KeepChoice(const char* name, const Choice& choice) {
    // With the automatic choice the text is empty, so Keep removes the entry.
    Keep(name, choice.decided->isChecked() ? FromUnicode(choice.values->currentText()) : "");
  }
  void KeepFlag(const char* name, bool on) {
    if (on)
      file_.WriteBool(name, true);
    else
      file_.RemoveValue(name);
  }

  void Store() {
    Keep("FileTag", Trim(FromUnicode(tag_->text())));
    Keep("Default", fromShell_->isChecked() ? "OpenFromShell" : "");
    // toPlainText separates lines by a bare line feed, which is turned into CRLF for the project.
    if (comment_->document()->isModified()) Keep("Comment", WithCrlf(FromUnicode(comment_->toPlainText())));
    KeepChoice("Fountain", kind_);
    // code_.decided is null when the constructor made no such page; a stored code then stays.
    if (code_.decided) KeepChoice(ProjectFile::CharCode.name, code_);
    KeepFlag(ProjectFile::ExcludeSearchAndReplace.name, !searched_->isChecked());
    if (MacroControlChanged()) KeepFlag(ProjectFile::MacroControl.name, macroControl_->isChecked());
    // Comes last since it can throw: the values above are in the element by then.
    StoreReadOnly();
  }

  void StoreReadOnly() {
    // Compares with the attributes as they are now, not as they were when the dialog opened, and
    // does nothing if they already match.
    if (!readOnly_->isEnabled() || readOnly_->isChecked() == bool(GetFileAttributes(fileName_) & faReadOnly)) return;
    if (!SetReadOnly(fileName_, readOnly_->isChecked()))
      throw Exception(FromUnicode(u"属性を変更できません: "_s) + fileName_);
  }

  const Workbench& workbench_;
  TORVConfigElement& file_;
  // Refers to the caller's function, which has to outlive the dialog.
  const std::function<std::string()>& clockText_;
  const std::string fileName_;
  ExcludedWidgets unchanging_;
  QTabWidget* pages_;
  QLineEdit *date_, *tag_;
  QCheckBox *readOnly_, *searched_, *macroControl_ = nullptr;
  bool hadMacroControl_ = false;
  QRadioButton* fromShell_;
  QPlainTextEdit* comment_;
  Choice kind_{}, code_{};
  QWidget* checksumPage_;
  std::vector<QLineEdit*> results_;
  QPushButton* copy_;
  int finished_ = 0;
  // Declared last and so destroyed first, since its callback uses results_, finished_ and copy_.
  std::unique_ptr<FileChecksums> checksums_;
};

}  // namespace

PropertiesAnswer EditFileProperties(const Workbench& workbench, TORVConfigElement& file,
                                    const std::function<std::string()>& clockText) {
  PropertyDialog dialog(workbench, file, clockText);
  const bool accepted = dialog.Execute();
  return {accepted, dialog.MacroControlChanged()};
}

}  // namespace vexlor
