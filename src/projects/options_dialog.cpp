#include "projects/options_dialog.h"

#include "controls/dialog_buttons.h"
#include "controls/setting_fields.h"
#include "foundation/dialog_look.h"
#include "foundation/messages.h"
#include "foundation/settings_store.h"
#include "platform/errors.h"
#include "platform/text.h"
#include "projects/scheme_dialog.h"

namespace vexlor {

namespace {

// Room for the whole page where the screen has it.
class PageArea : public QScrollArea {
 public:
  explicit PageArea(QWidget& page) {
    setFrameShape(NoFrame);
    setWidgetResizable(true);
    setFocusPolicy(Qt::NoFocus);
    setWidget(&page);
    for (QWidget* each : {viewport(), &page}) each->setAutoFillBackground(false);
  }
  QSize sizeHint() const override { return widget()->sizeHint(); }
};

}  // namespace

TProjectOptionDlg::TProjectOptionDlg(QWidget* owner, const ProjectOptionsHost& host) : QDialog(owner), host_(host) {
  setObjectName(u"ProjectOptionDlg"_s);
  tabs_ = new QTabWidget;
  tabs_->setObjectName(u"PageControl"_s);
  AddPage(u"注釈"_s, MakeDescriptionPage(host));
  AddPage(u"追加のキーワード"_s, MakeKeywordPage(host));
  AddPage(u"追加の環境変数"_s, MakeEnvironmentPage());
  AddPage(u"タグジャンプ"_s, MakeTagJumpPage());
  AddPage(u"実行"_s, MakeExecutePage(host));
  AddPage(u"エディタ"_s, MakeEditorPage(host));
  AddPage(u"パス／条件"_s, MakeConditionPage());
  connect(tabs_, &QTabWidget::currentChanged, this, [this] { UpdateCaption(); });

  schemes_ = new QComboBox;
  schemes_->setObjectName(u"SchemeComboBox"_s);
  schemes_->setToolTip(
      u"プロジェクトスキームに類似したプロジェクト環境を登録しておくことにより、"
      "プロジェクト設定のスピード抽出が可能"_s);
  schemes_->setSizeAdjustPolicy(QComboBox::AdjustToContents);
  schemes_->setMinimumWidth(160);
  loadScheme_ = MakeButton(u"抽出"_s, "", [this] { LoadScheme(); });
  removeScheme_ = MakeButton(u"削除"_s, "", [this] { RemoveScheme(); });
  connect(schemes_, &QComboBox::currentIndexChanged, this, [this](int index) {
    loadScheme_->setEnabled(index >= 0);
    removeScheme_->setEnabled(index >= 0);
  });
  asDefault_ = new QCheckBox(u"プロジェクト新規作成時のデフォルトとして利用する"_s);
  asDefault_->setObjectName(u"DefaultCBox"_s);

  auto* schemeRow = new QHBoxLayout;
  schemeRow->addWidget(new QLabel(u"プロジェクトスキーム:"_s));
  schemeRow->addWidget(schemes_);
  schemeRow->addWidget(loadScheme_);
  schemeRow->addWidget(MakeButton(u"登録"_s, "", [this] { EntryScheme(); }));
  schemeRow->addWidget(removeScheme_);
  schemeRow->addStretch();
  auto* bottom = new QHBoxLayout;
  bottom->addWidget(asDefault_);
  bottom->addWidget(MakeDialogButtons(*this));
  auto* layout = new QVBoxLayout(this);
  layout->addLayout(schemeRow);
  layout->addWidget(tabs_, 1);
  layout->addLayout(bottom);
  SetDialogFont(*this);
  ApplyForceWhiteSpace(*this);
  ApplyForceColorTabControls(*this);
  KeepWheelFromFields(*tabs_);
  resize(sizeHint().expandedTo({680, 540}).boundedTo(screen()->availableSize() - QSize(32, 48)));
}

void TProjectOptionDlg::AddPage(const QString& caption, std::unique_ptr<ProjectOptionsPage> page) {
  page->OnSubItemChanged = [this] { UpdateCaption(); };
  pages_.push_back(page.get());
  tabs_->addTab(new PageArea(*page.release()), caption);
}

void TProjectOptionDlg::UpdateCaption() {
  if (tabs_->currentIndex() < 0 || tabs_->count() < int(pages_.size())) return;
  QString caption = u"プロジェクトオプション - "_s + tabs_->tabText(tabs_->currentIndex());
  const QString subItem = pages_[tabs_->currentIndex()]->SubItem();
  if (!subItem.isEmpty()) caption += u" - "_s + subItem;
  setWindowTitle(caption);
}

bool TProjectOptionDlg::Execute(TORVConfigElement& options) {
  Load(options, false);
  for (int i = 0; i < Schemes().GetChildCount(); ++i) schemes_->addItem(ToUnicode(Schemes().GetChild(i)->Caption()));
  schemes_->model()->sort(0);
  schemes_->setCurrentIndex(-1);
  loadScheme_->setEnabled(false);
  removeScheme_->setEnabled(false);
  UpdateCaption();
  findChild<QPushButton*>(u"OkBtn"_s)->setFocus();
  if (exec() != Accepted) return false;
  Save(options, osAll);
  if (asDefault_->isChecked()) SaveAsDefault();
  return true;
}

void TProjectOptionDlg::Load(TORVConfigElement& options, bool isScheme) {
  for (ProjectOptionsPage* page : pages_) page->Load(options, isScheme);
}

void TProjectOptionDlg::Save(TORVConfigElement& options, unsigned sections) {
  for (ProjectOptionsPage* page : pages_) page->Save(options, sections);
}

TORVConfigElement& TProjectOptionDlg::Schemes() {
  // An empty element is no change that has to be written.
  const bool modified = host_.environment.Modified();
  TORVConfigElement& schemes = *host_.environment.GetElement("ProjectDefault/Schemes", true);
  if (!modified) host_.environment.SetModified(false);
  return schemes;
}

void TProjectOptionDlg::LoadScheme() {
  if (TORVConfigElement* scheme = Schemes().GetChildByCaption(FromUnicode(schemes_->currentText())))
    Load(*scheme, true);
}

void TProjectOptionDlg::EntryScheme() {
  std::vector<std::string> names;
  for (int i = 0; i < schemes_->count(); ++i) names.push_back(FromUnicode(schemes_->itemText(i)));
  // What the project has nothing of is left out at first.
  unsigned sections = osAll & ~(osDescription | osKeywords | osEnvironments | osEditor);
  for (ProjectOptionsPage* page : pages_) sections |= page->UsedSections();
  std::string name = FromUnicode(schemes_->currentText());
  if (!TProjectSchemeEntryDlg(this, names).Execute(name, sections)) return;

  TORVConfigElement* scheme = Schemes().GetChildByCaption(name);
  if (!scheme) {
    scheme = Schemes().AddChild(name);
    schemes_->addItem(ToUnicode(name));
    schemes_->model()->sort(0);
  }
  scheme->Clear();
  Save(*scheme, sections);
  // The registry doesn't keep the order of the recipes.
  if (TORVConfigElement* formats = scheme->GetElement("ExecuteFormats")) {
    std::string order;
    for (int i = 0; i < formats->GetChildCount(); ++i) order += formats->GetChild(i)->Caption() + "\r\n";
    formats->WriteString("Order", order);
  }
  environmentChanged_ = true;
}

void TProjectOptionDlg::RemoveScheme() {
  const std::string name = FromUnicode(schemes_->currentText());
  TORVConfigElement* scheme = Schemes().GetChildByCaption(name);
  if (!scheme || ShowMessageBox(FromUnicode(u"プロジェクトスキーム『") + name +
                                    FromUnicode(u"』を削除しようとしています。\nよろしいですか？"),
                                FromUnicode(u"プロジェクトスキームの削除"), MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2,
                                MB_SETFOREGROUND | MB_TOPMOST) != IDYES)
    return;
  scheme->Remove();
  schemes_->removeItem(schemes_->currentIndex());
  schemes_->setCurrentIndex(-1);
  environmentChanged_ = true;
}

// The notes belong to this project alone.
void TProjectOptionDlg::SaveAsDefault() {
  TORVConfigElement& defaults = *host_.environment.GetElement("ProjectDefault", true);
  defaults.ClearValues();
  for (int i = defaults.GetChildCount() - 1; i >= 0; --i)
    if (defaults.GetChild(i)->Caption() != "Schemes") defaults.DeleteChild(i);
  Save(defaults, osAll & ~osDescription);
  environmentChanged_ = true;
}

}  // namespace vexlor
