#include "projects/drag_filter.h"

#include <QDialogButtonBox>
#include <map>
#include <set>

#include "controls/dialog_buttons.h"
#include "controls/path_edit_dialog.h"
#include "documents/editor_props.h"
#include "documents/vx_fountain.h"
#include "foundation/character_codes.h"
#include "foundation/dialog_look.h"
#include "foundation/file_helpers.h"
#include "foundation/text_helpers.h"
#include "platform/errors.h"
#include "platform/paths.h"
#include "platform/text.h"

namespace vexlor {

namespace {

bool MatchesAnyMask(const std::string& name, const std::vector<std::string>& masks) {
  return std::ranges::any_of(
      masks, [&](const std::string& mask) { return SameText(name, mask) || MatchesFileMask(name, mask); });
}

// By its beginning.
bool SeemsText(const std::string& path) {
  QFile file(ToUnicode(path));
  return !file.open(QIODevice::ReadOnly) || JConvert::DetectTextCodes(file.read(4096).toStdString()) != 0;
}

}  // namespace

TDragFilterDlg::TDragFilterDlg(TEditorProps& props) {
  setObjectName(u"DragFilterDlg"_s);
  setWindowTitle(u"ドラッグフィルター"_s);
  auto* rows = new QVBoxLayout(this);
  auto* list = new QWidget;
  auto* boxes = new QVBoxLayout(list);
  boxes->setContentsMargins(0, 0, 0, 0);  // in line with the boxes below
  const auto add = [&](const SortedStrings& extensions) {
    Kind kind{new QCheckBox, {}};
    QStringList caption;
    for (const std::string& extension : extensions) {
      kind.masks.push_back("*" + extension);
      caption << ToUnicode(AnsiUpperCase(kind.masks.back()));
    }
    kind.box->setText(caption.join(u" / "_s).replace(u'&', u"&&"_s));
    connect(kind.box, &QCheckBox::clicked, this, [this](bool on) {
      if (!on) all_->setChecked(false);
    });
    boxes->addWidget(kind.box);
    kinds_.push_back(std::move(kind));
  };
  for (const bool named : {true, false})
    for (const TVXFountain* kind : EnumerateFountains(props)) {
      if (kind->Caption.empty() == named) continue;
      add(kind->SourceExts);
      if (kind->HasHeader) add(kind->HeaderExts);
    }
  boxes->addStretch();
  auto* scroll = new QScrollArea;
  scroll->setWidget(list);
  scroll->setWidgetResizable(true);
  scroll->setFrameShape(QFrame::NoFrame);
  scroll->setVisible(!kinds_.empty());
  rows->addWidget(scroll, 1);

  auto* own = new QHBoxLayout;
  original_ = new QCheckBox(u"独自"_s);
  masks_ = new QLineEdit;
  connect(masks_, &QLineEdit::textChanged, this,
          [this](const QString& text) { ownMasks_ = SplitText(FromUnicode(text), ';'); });
  own->addWidget(original_);
  own->addWidget(masks_, 1);
  QPushButton* edit = MakeButton(u"..."_s, "OriginalEditBtn", [this] { EditMasks(); });
  edit->setFixedWidth(edit->fontMetrics().horizontalAdvance(u"....."_s) + 12);
  own->addWidget(edit);
  rows->addLayout(own);
  all_ = new QCheckBox(u"すべてのファイル(*.*)"_s);
  connect(all_, &QCheckBox::clicked, this, [this](bool on) { SetAll(on); });
  rows->addWidget(all_);
  QDialogButtonBox* buttons = MakeDialogButtons(*this, u"続行"_s, u"ｷｬﾝｾﾙ"_s);
  rows->addWidget(buttons);
  // All kinds show with all their masks as far as the screen lets them.
  const QSize kinds = kinds_.empty() ? QSize() : list->sizeHint() + QSize(40, 130);
  resize(kinds.expandedTo({360, 120}).boundedTo(screen()->availableSize() - QSize(32, 48)));
}

void TDragFilterDlg::SetAll(bool on) {
  for (const Kind& kind : kinds_) kind.box->setChecked(on);
  original_->setChecked(on);
}

void TDragFilterDlg::EditMasks() {
  TPathEditDlg editor(this);
  std::string masks = FromUnicode(masks_->text());
  if (!editor.Execute(FromUnicode(u"独自フィルター"), masks)) return;
  masks_->setText(ToUnicode(masks));
  masks_->selectAll();
}

void TDragFilterDlg::Init(const std::string& filter) {
  if (filter == "**.**") return;
  SetAll(false);
  all_->setChecked(false);
  std::set<std::string> own;
  for (const std::string& item : SplitText(filter, ';')) {
    const std::string name = AnsiLowerCase(ExtractFileName(item));
    if (name.empty()) continue;
    if (name == "*.*") {
      all_->setChecked(true);
      continue;
    }
    bool known = false;
    for (const Kind& kind : kinds_)
      if (MatchesAnyMask(name, kind.masks)) {
        kind.box->setChecked(true);
        known = true;
      }
    const std::string extension = ExtractFileExt(name);
    if (!known) own.insert(extension.empty() || extension == name ? name : "*" + extension);
  }
  std::string text;
  for (const std::string& mask : own) text += (text.empty() ? "" : ";") + mask;
  original_->setChecked(!own.empty());
  masks_->setText(ToUnicode(text));
}

void TDragFilterDlg::InitFromFiles(const std::vector<std::string>& names) {
  std::set<std::string> distinct;
  std::map<std::string, bool> others;  // whether files with that ending, of no known kind, are texts
  for (const std::string& path : names) {
    const std::string name = ExtractFileName(path), extension = AnsiLowerCase(ExtractFileExt(name));
    if (extension == ".qzp" || extension == ".qzd" || name.ends_with(".qzd.damaged")) continue;
    const bool known =
        std::ranges::any_of(kinds_, [&](const Kind& kind) { return MatchesAnyMask(AnsiLowerCase(name), kind.masks); });
    if (!known) {
      const auto [text, isNew] = others.emplace(extension.empty() ? name : extension, true);
      if (isNew) text->second = SeemsText(path);
      if (!text->second) continue;
    }
    distinct.insert(name);
  }
  std::string filter;
  for (const std::string& name : distinct) filter += (filter.empty() ? "" : ";") + name;
  Init(filter);
}

bool TDragFilterDlg::Modal() {
  SetDialogFont(*this);
  ApplyForceWhiteSpace(*this);
  findChild<QPushButton*>(u"OkBtn"_s)->setFocus();
  return exec() == Accepted;
}

std::string TDragFilterDlg::GetValidFilters() const {
  if (all_->isChecked()) return "*.*";
  std::string filters;
  const auto add = [&](const std::string& mask) { filters += (filters.empty() ? "" : ";") + mask; };
  for (const Kind& kind : kinds_)
    if (kind.box->isChecked())
      for (const std::string& mask : kind.masks) add(mask);
  if (original_->isChecked() && !masks_->text().isEmpty()) add(FromUnicode(masks_->text()));
  return filters;
}

bool TDragFilterDlg::ValidFileCheck(const std::string& fileName) const {
  if (all_->isChecked()) return true;
  const std::string name = ExtractFileName(fileName);
  if (original_->isChecked() && MatchesAnyMask(name, ownMasks_)) return true;
  return std::ranges::any_of(
      kinds_, [&](const Kind& kind) { return kind.box->isChecked() && MatchesAnyMask(name, kind.masks); });
}

bool TDragFilterDlg::IsSingleKind() const {
  return !original_->isChecked() &&
         std::ranges::count_if(kinds_, [](const Kind& kind) { return kind.box->isChecked(); }) == 1;
}

bool ChooseKinds(std::vector<std::string>& names, TEditorProps& props, bool oneKindPasses) {
  TDragFilterDlg filter(props);
  filter.InitFromFiles(names);
  if (!(oneKindPasses && filter.IsSingleKind()) && !filter.Modal()) return false;
  std::erase_if(names, [&](const std::string& name) { return !filter.ValidFileCheck(name); });
  return true;
}

}  // namespace vexlor
