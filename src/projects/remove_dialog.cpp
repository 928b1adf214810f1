/*
 * Runs a modal list with one row per file, showing its name and the path of its node, and turns
 * the selected rows back into elements. Rows carry no link to their element: the vector of files
 * and the list share one order, and the index leads from one to the other.
 */
#include "projects/remove_dialog.h"

#include <QDialogButtonBox>

#include "controls/dialog_buttons.h"
#include "foundation/dialog_look.h"
#include "platform/paths.h"
#include "platform/text.h"

namespace vexlor {

std::vector<TORVConfigElement*> AskFilesToRemove(QWidget* owner, const NodeTree& nodes,
                                                 const TORVConfigElement* selected) {
  QDialog dialog(owner);
  dialog.setObjectName(u"ProjectRemoveDlg"_s);
  dialog.setWindowTitle(u"プロジェクトから削除"_s);
  auto* rows = new QVBoxLayout(&dialog);
  auto* list = new QTreeWidget;
  list->setHeaderLabels({u"ファイル"_s, u"ノード"_s});
  list->setRootIsDecorated(false);
  list->setSelectionMode(QAbstractItemView::ExtendedSelection);
  rows->addWidget(list);
  QDialogButtonBox* buttons = MakeDialogButtons(dialog, u"削除"_s, u"ｷｬﾝｾﾙ"_s);
  rows->addWidget(buttons);
  SetDialogFont(dialog);
  ApplyForceWhiteSpace(dialog);

  const std::vector<TORVConfigElement*> files = nodes.AllFilesOf(nullptr);
  for (const TORVConfigElement* file : files) {
    auto* item = new QTreeWidgetItem(list, {ToUnicode(ExtractFileName(file->Caption())),
                                            u"/"_s + ToUnicode(NodeTree::PathOf(*NodeTree::Owner(*file)))});
    item->setToolTip(0, HintText(ToUnicode(file->Caption())));
    // The comparison is by address, so null or a node matches no row. Making a row current also
    // selects it.
    if (file != selected) continue;
    list->setCurrentItem(item);
    list->scrollToItem(item);
  }
  list->setFocus();
  dialog.resize(460, 360);
  list->setColumnWidth(0, 220);
  if (dialog.exec() != QDialog::Accepted) return {};
  std::vector<TORVConfigElement*> chosen;
  // Sorting the list would break this match by index. Accepting with nothing selected gives an
  // empty result, just like cancelling.
  for (std::size_t i = 0; i < files.size(); ++i)
    if (list->topLevelItem(static_cast<int>(i))->isSelected()) chosen.push_back(files[i]);
  return chosen;
}

}  // namespace vexlor
