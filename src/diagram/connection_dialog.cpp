/*
 * Two modal dialogs: one edits the looks of several arrows together, the other asks for a chart
 * ID. Both build their rows in code, run the dialog and write results only after it has been
 * accepted. In the first, a MixedField around each input tells whether the arrows' own values are
 * to be kept.
 */
#include "diagram/connection_dialog.h"

#include "controls/dialog_buttons.h"
#include "diagram/mixed_field.h"
#include "diagram/sheets.h"
#include "foundation/dialog_look.h"
#include "foundation/messages.h"
#include "foundation/text_helpers.h"
#include "platform/text.h"

namespace vexlor {

namespace {

QComboBox* MakeChoice(const char* name, const QStringList& captions, int chosen) {
  // Has no parent yet; the layout of the dialog takes it over when its row is added. An index
  // outside the captions leaves nothing chosen.
  auto* box = new QComboBox;
  box->setObjectName(QLatin1String(name));
  box->addItems(captions);
  box->setCurrentIndex(chosen);
  return box;
}

}  // namespace

bool EditConnections(const std::vector<TChartConnection*>& arrows, TVexlorDataModule& dataModule, QWidget* owner) {
  // The list must not be empty: the first arrow supplies the values shown, and the sheet.
  const TChartConnection& first = *arrows[0];
  QDialog dialog(owner);
  dialog.setObjectName(u"ChartConnectionPropertyDlg"_s);
  dialog.setWindowTitle(u"チャートコネクションのプロパティ"_s);
  auto* rows = new QFormLayout(&dialog);
  const auto add = [&](const QString& caption, QWidget* field, auto get) {
    auto* mixed = new MixedField(field, Differ(arrows, get));
    rows->addRow(caption, mixed);
    // The layout ties the label to the wrapper, so the shortcut key is directed to the input
    // inside it.
    if (auto* label = qobject_cast<QLabel*>(rows->labelForField(mixed))) label->setBuddy(field);
    return mixed;
  };
  auto* shape =
      MakeChoice("ShapeComboBox", {u"⇒ 矢印 Arrow"_s, u"◇ 菱形 Rhombus"_s, u"○ 円形 Circle"_s}, first.GetShape());
  auto* link = MakeChoice("LinkComboBox", {u"⇒ 片方向 Unidirectional"_s, u"⇔ 双方向 Bidirectional"_s}, first.GetLink());
  auto* colour =
      new OwnColourField(dataModule, first.GetColor(), first.Owner().Sheet().Owner().Options().DefaultConnectionColor);
  auto* hidden = MakeChoice("HiddenComboBox", {u"する"_s, u"しない"_s}, first.GetHidden() ? 0 : 1);
  const MixedField* shapes = add(u"形状(&S):"_s, shape, std::mem_fn(&TChartConnection::GetShape));
  const MixedField* links = add(u"方向(&L):"_s, link, std::mem_fn(&TChartConnection::GetLink));
  const MixedField* colours = add(u"色:"_s, colour, std::mem_fn(&TChartConnection::GetColor));
  const MixedField* hiddens = add(u"隠蔽(&H):"_s, hidden, std::mem_fn(&TChartConnection::GetHidden));
  rows->addRow(MakeDialogButtons(dialog, u"OK"_s, u"ｷｬﾝｾﾙ"_s));
  SetDialogFont(dialog);
  ApplyForceWhiteSpace(dialog);
  const TChartSheet& sheet = first.Owner().Sheet();
  // Fetched before the dialog runs, since the arrow and its sheet may be gone afterwards.
  const TChartSheets& sheets = sheet.Owner();
  // The order matters: the sheet must still be found in the list before its connections are asked
  // for, and the arrows must still be among those before they are written to.
  if (dialog.exec() != QDialog::Accepted || sheets.IndexOf(&sheet) < 0 || !sheet.Connections().Have(arrows))
    return false;
  for (TChartConnection* arrow : arrows) {
    // Kept fields are skipped for each arrow. With shapes 0 and 2 and the shape kept, a new colour
    // still reaches both arrows and their shapes stay 0 and 2.
    if (!shapes->IsKept()) arrow->SetShape(shape->currentIndex());
    if (!links->IsKept()) arrow->SetLink(link->currentIndex() == 1);
    if (!colours->IsKept()) arrow->SetColor(colour->Colour());
    if (!hiddens->IsKept()) arrow->SetHidden(hidden->currentIndex() == 0);
  }
  return true;
}

bool AskForChartId(std::string& id, bool& allSheets, QWidget* owner) {
  QDialog dialog(owner);
  dialog.setObjectName(u"ChartObjectFindDlg"_s);
  dialog.setWindowTitle(u"チャートオブジェクトの検索"_s);
  auto* rows = new QFormLayout(&dialog);
  auto* edit = new QLineEdit(ToUnicode(id));
  edit->setObjectName(u"ChartIDEd"_s);
  auto* all = new QCheckBox(u"全てのシートから検索(&A)"_s);
  all->setChecked(allSheets);
  rows->addRow(u"チャート&ID:"_s, edit);
  rows->addRow(QString(), all);
  rows->addRow(MakeDialogButtons(dialog, u"検索"_s));
  SetDialogFont(dialog);
  ApplyForceWhiteSpace(dialog);
  // After SetDialogFont and the row's insertion, so that the 44 characters are measured in the
  // dialog's font.
  edit->setMinimumWidth(edit->fontMetrics().averageCharWidth() * 44);
  // The same dialog runs again after a wrong entry, with text and check box as the user left them.
  // The caller's variables change only on success.
  while (true) {
    edit->selectAll();
    edit->setFocus();
    if (dialog.exec() != QDialog::Accepted) return false;
    const std::string text = FromUnicode(edit->text());
    if (ReadGuidText(text, 1)) {
      id = ToChartId(text);
      allSheets = all->isChecked();
      return true;
    }
    ShowMessageBox(text.empty()
                       ? FromUnicode(u"チャートIDを入力してください。")
                       : FromUnicode(u"『") + text + FromUnicode(u"』は、チャートIDの表記として正しくありません。"),
                   FromUnicode(dialog.windowTitle()), MB_ICONERROR, MB_TOPMOST);
  }
}

}  // namespace vexlor
