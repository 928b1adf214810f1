/*
 * Shows a kind's templates as a sorted list with the chosen one's code below, and edits them in
 * place in the owner's vector. Show takes the vector, Fill rebuilds the list from it, and
 * ShowSelected brings one template into the controls. What is typed there reaches the vector only
 * through Keep, which writes to the template at shown_. So Keep has to run before the selection,
 * the vector or the controls change, or the typing is lost.
 */
#include "settings/template_view.h"

#include "controls/dialog_buttons.h"
#include "documents/code_field.h"
#include "documents/editor_props.h"
#include "documents/host.h"
#include "editor/editor.h"
#include "editor/editor_lines.h"
#include "foundation/dialog_look.h"
#include "platform/errors.h"
#include "platform/text.h"

namespace vexlor {

namespace {

// Asks for a template's name and description.
class TCodeTemplateDlg : public QDialog {
 public:
  TCodeTemplateDlg(QWidget* owner, const QString& confirm, const CodeTemplate& present) : QDialog(owner) {
    setWindowTitle(u"コードテンプレート"_s);
    name_ = new QLineEdit(ToUnicode(present.name));
    name_->setObjectName(u"NameEd"_s);
    name_->setAttribute(Qt::WA_InputMethodEnabled, false);  // it is typed into the list at the caret, too
    description_ = new QLineEdit(ToUnicode(present.description));
    description_->setObjectName(u"DescEd"_s);
    auto* rows = new QFormLayout;
    rows->addRow(u"名前(&N):"_s, name_);
    rows->addRow(u"説明(&D):"_s, description_);
    auto* layout = new QVBoxLayout(this);
    layout->addLayout(rows);
    layout->addWidget(MakeDialogButtons(*this, confirm));
    SetDialogFont(*this);
    ApplyForceWhiteSpace(*this);
    resize(360, sizeHint().height());
  }

  std::string Name() const { return FromUnicode(name_->text()); }
  std::string Description() const { return FromUnicode(description_->text()); }
  std::function<void(const std::string& name)> Check;  // raises what is wrong with a name

  void accept() override {
    // An exception from Check keeps the dialog open, so the user can mend the name. Check has to
    // be set before the dialog is run, since it is called here without a test.
    if (Guard([this] { Check(Name()); })) QDialog::accept();
  }

 private:
  QLineEdit *name_, *description_;
};

}  // namespace

CodeTemplateView::CodeTemplateView(DocumentHost& host) : host_(host) {
  list_ = new QTreeWidget;
  list_->setObjectName(u"CodeTemplateListView"_s);
  list_->setHeaderLabels({u"名前"_s, u"説明"_s});
  list_->setColumnWidth(0, 130);
  list_->setRootIsDecorated(false);
  list_->setAllColumnsShowFocus(true);
  list_->setContextMenuPolicy(Qt::ActionsContextMenu);
  auto* listLabel = new QLabel(u"テンプレート(&T):"_s);
  listLabel->setBuddy(list_);
  auto* top = new QHBoxLayout;
  top->addWidget(listLabel, 1);
  const auto command = [&](const char* name, const QString& caption, auto run) {
    auto* button = new QPushButton(caption);
    button->setObjectName(QString::fromLatin1(name));
    button->setAutoDefault(false);
    top->addWidget(button);
    auto* action = new QAction(caption, this);
    connect(action, &QAction::triggered, this, [=] { Guard(run); });
    // ShowSelected enables and disables only the actions; the buttons follow them through this
    // signal.
    connect(action, &QAction::changed, this, [=] { button->setEnabled(action->isEnabled()); });
    connect(button, &QPushButton::clicked, action, &QAction::trigger);
    list_->addAction(action);
    return action;
  };
  command("CodeTemplateAddBtn", u"追加(&A)"_s, [this] { Add(); });
  edit_ = command("CodeTemplateEditBtn", u"編集(&E)"_s, [this] { Edit(); });
  delete_ = command("CodeTemplateDeleteBtn", u"削除(&D)"_s, [this] { Delete(); });
  auto* separator = new QAction(this);
  separator->setSeparator(true);
  list_->addAction(separator);
  auto* copyMenu = new QMenu(u"複写(&C)"_s, this);
  copy_ = copyMenu->menuAction();
  list_->addAction(copy_);
  connect(copyMenu, &QMenu::aboutToShow, this, [=, this] { FillCopyMenu(*copyMenu); });

  text_ = new QRadioButton(u"テキスト挿入(&I)"_s);
  text_->setObjectName(u"CodeTemplateTextRB"_s);
  macro_ = new QRadioButton(u"マクロ実行(&G)"_s);
  macro_->setObjectName(u"CodeTemplateMacroRB"_s);
  caretChar_ = new QLineEdit(u"|"_s);
  caretChar_->setObjectName(u"CodeTemplateCaretCharEd"_s);
  // The pattern takes one printable ASCII character or none; Keep turns none into the default.
  caretChar_->setValidator(new QRegularExpressionValidator(QRegularExpression(u"[ -~]?"_s), this));
  caretChar_->setFixedWidth(28);
  caretChar_->setAlignment(Qt::AlignCenter);
  code_ = MakeCodeField(host.editorProps, host.environmentConfig, ".qzm");
  code_->setObjectName(u"CodeTemplateEditor"_s);
  auto* codeLabel = new QLabel(u"コード(&C):"_s);
  codeLabel->setBuddy(code_);
  auto* caretLabel = new QLabel(u"キャレット(&P):"_s);
  caretLabel->setBuddy(caretChar_);
  auto* kindRow = new QHBoxLayout;
  for (QWidget* each : std::initializer_list<QWidget*>{codeLabel, text_, macro_}) kindRow->addWidget(each);
  kindRow->addStretch();
  kindRow->addWidget(caretLabel);
  kindRow->addWidget(caretChar_);
  details_ = new QWidget;
  auto* details = new QVBoxLayout(details_);
  details->setContentsMargins({});
  details->addLayout(kindRow);
  details->addWidget(code_);

  auto* layout = new QVBoxLayout(this);
  layout->addLayout(top);
  layout->addWidget(list_, 2);
  layout->addWidget(details_, 3);
  connect(list_, &QTreeWidget::itemSelectionChanged, this, [this] {
    // The selection has moved already, but shown_ still names the template that the controls
    // belong to. Keep has to store that one before ShowSelected moves shown_ on.
    Keep();
    ShowSelected();
  });
  connect(list_, &QTreeWidget::itemDoubleClicked, edit_, &QAction::trigger);
  connect(macro_, &QRadioButton::toggled, this, [=, this](bool on) {
    caretLabel->setEnabled(!on);
    caretChar_->setEnabled(!on);
    code_->SetFountain(on ? host_.editorProps.FountainByExt(".qzm") : kind_);
  });
}

void CodeTemplateView::Show(std::vector<CodeTemplate>& templates, TFountain* kind) {
  // The selected name is read before Fill clears the list. The template is looked up by name,
  // because the vector may be another one or in another order by now.
  const QList<QTreeWidgetItem*> selected = list_->selectedItems();
  int index = -1;
  if (kind == kind_ && !selected.isEmpty())
    for (size_t i = 0; i < templates.size(); ++i)
      if (ToUnicode(templates[i].name) == selected[0]->text(0)) index = static_cast<int>(i);
  templates_ = &templates;
  kind_ = kind;
  Fill(index, index >= 0);
  // This runs after Fill has let go of its signal blocker, so the change of selection shows the
  // first template in the usual way. Keep does nothing on that path, as shown_ is -1.
  if (index < 0 && list_->topLevelItemCount() > 0) list_->setCurrentItem(list_->topLevelItem(0));
}

std::string CodeTemplateView::Code() const {
  std::string code;
  // Every line gets its own CR LF, the last one too, whatever line ends the editor's text has.
  for (const std::string& line : SplitLines(code_->Lines().GetTextStr())) code += line + "\r\n";
  return code;
}

void CodeTemplateView::Keep() {
  if (shown_ < 0) return;
  CodeTemplate& kept = (*templates_)[shown_];
  kept.isMacro = macro_->isChecked();
  kept.caretChar = caretChar_->text().isEmpty() ? "|" : FromUnicode(caretChar_->text());
  kept.code = Code();
}

int CodeTemplateView::Selected() const {
  const QList<QTreeWidgetItem*> selected = list_->selectedItems();
  return selected.isEmpty() ? -1 : selected[0]->data(0, Qt::UserRole).toInt();
}

void CodeTemplateView::Fill(int selected, bool again) {
  // From here on the old index may point at another template or past the end, so Keep must find
  // nothing to write until ShowSelected sets it anew.
  shown_ = -1;
  // Clearing and filling would otherwise report changes of selection for a list that is half
  // built. ShowSelected is called by hand at the end instead.
  const QSignalBlocker quiet(list_);
  list_->clear();
  for (size_t i = 0; i < templates_->size(); ++i) {
    const CodeTemplate& each = (*templates_)[i];
    auto* item = new QTreeWidgetItem(list_, {ToUnicode(each.name), ToUnicode(each.description)});
    // Sorting parts the rows from the vector's order, so each item carries its index. Templates
    // "b" and "a" stand in rows 1 and 0, but carry 0 and 1.
    item->setData(0, Qt::UserRole, static_cast<int>(i));
    if (static_cast<int>(i) == selected) list_->setCurrentItem(item);
  }
  list_->sortItems(0, Qt::AscendingOrder);
  if (list_->currentItem()) list_->scrollToItem(list_->currentItem());
  ShowSelected(again);
}

void CodeTemplateView::ShowSelected(bool again) {
  shown_ = Selected();
  details_->setVisible(shown_ >= 0);
  for (QAction* action : {edit_, delete_, copy_}) action->setEnabled(shown_ >= 0);
  if (shown_ < 0) return;
  const CodeTemplate& shown = (*templates_)[shown_];
  (shown.isMacro ? macro_ : text_)->setChecked(true);
  caretChar_->setText(ToUnicode(shown.caretChar));
  // Checking a button that is checked already sends no toggled signal, so going from one text
  // template to another, perhaps of a different kind, needs the fountain set here.
  code_->SetFountain(shown.isMacro ? host_.editorProps.FountainByExt(".qzm") : kind_);
  // When the same template is shown again, equal code is left alone, so that the user keeps his
  // place in it.
  if (!again || Code() != shown.code) code_->Lines().SetTextStr(shown.code);
}

// Fills in name and description only when the dialog is accepted. `except` is the index whose own
// name doesn't count as a duplicate; -1 compares with all templates.
bool CodeTemplateView::AskName(const QString& confirm, QStringView refusal, CodeTemplate& asked, int except) {
  TCodeTemplateDlg dialog(this, confirm, asked);
  dialog.Check = [&](const std::string& name) {
    for (int i = 0; i < static_cast<int>(templates_->size()); ++i)
      if (i != except && (*templates_)[i].name == name)
        throw Exception(FromUnicode(u"テンプレート『") + name + FromUnicode(refusal));
  };
  if (dialog.exec() != QDialog::Accepted) return false;
  asked.name = dialog.Name();
  asked.description = dialog.Description();
  return true;
}

void CodeTemplateView::Add() {
  Keep();
  CodeTemplate made;
  // A new template starts with the caret character that is in the field at the moment; an empty
  // field leaves the default of CodeTemplate.
  if (!caretChar_->text().isEmpty()) made.caretChar = FromUnicode(caretChar_->text());
  if (!AskName(u"追加(&A)"_s, u"』は、既に登録されています。", made, -1)) return;
  templates_->push_back(made);
  Fill(static_cast<int>(templates_->size()) - 1);
  code_->setFocus();
}

void CodeTemplateView::Edit() {
  const int index = Selected();
  if (index < 0) return;
  // The copy below has to include the code typed so far, because it overwrites the whole template
  // afterwards and Fill shows the code from there.
  Keep();
  CodeTemplate changed = (*templates_)[index];
  if (!AskName(u"編集(&E)"_s, u"』は、既に登録済みです。", changed, index)) return;
  (*templates_)[index] = changed;
  Fill(index);
}

void CodeTemplateView::Delete() {
  const int index = Selected();
  if (index < 0) return;
  // The selection moves to the row above in sorted order. Its index is read now, since Fill
  // deletes the items.
  const QTreeWidgetItem* above = list_->itemAbove(list_->selectedItems()[0]);
  const int next = above ? above->data(0, Qt::UserRole).toInt() : -1;
  templates_->erase(templates_->begin() + index);
  // Erasing moves later templates down by one: with 2 erased, a neighbour at 5 is now at 4, while
  // one at 1 stays. Without a row above, next is -1 and nothing is selected. The erased template's
  // controls are not kept, as Fill resets shown_ first.
  Fill(next > index ? next - 1 : next);
}

void CodeTemplateView::FillCopyMenu(QMenu& menu) {
  // The menu is built anew each time it opens, so it follows the present kinds. An ampersand in a
  // caption is doubled, or the menu would take it for a shortcut mark.
  menu.clear();
  const QStringList kinds = OtherKinds();
  for (const QString& kind : kinds)
    menu.addAction(u'"' + QString(kind).replace(u'&', u"&&"_s) + u"\" へ複写"_s, this, [this, kind] {
      Guard([&] {
        // The copy has to hold what was typed last. An index is certain to be there, because the
        // menu is disabled while nothing is selected.
        Keep();
        OnCopy(kind, (*templates_)[Selected()]);
      });
    });
}

}  // namespace vexlor
