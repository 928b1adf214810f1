#include "foundation/file_dialog_look.h"

#include <QFileIconProvider>
#include <QFileSystemModel>
#include <QToolTip>

#include "foundation/dialog_look.h"
#include "platform/file_server.h"
#include "platform/text.h"

namespace vexlor {

namespace {

// Kinds and icons go by the names. The toolkit reads each file for them, also those that never answer, as in /proc, and
// the dialog with it.
class KindsByName : public QFileIconProvider {
 public:
  QString type(const QFileInfo& info) const override {
    if (info.isDir()) return u"フォルダー"_s;
    const QMimeType type = TypeOf(info);
    return type.isDefault() ? u"ファイル"_s : type.comment();
  }
  QIcon icon(const QFileInfo& info) const override {
    if (info.isDir()) return QFileIconProvider::icon(info);
    const QMimeType type = TypeOf(info);
    const QIcon icon = QIcon::fromTheme(type.iconName(), QIcon::fromTheme(type.genericIconName()));
    return icon.isNull() ? QFileIconProvider::icon(File) : icon;
  }

 private:
  static QMimeType TypeOf(const QFileInfo& info) {
    return QMimeDatabase().mimeTypeForFile(info.fileName(), QMimeDatabase::MatchExtension);
  }
};

// The columns and the list of places are too narrow for Japanese.
void FitColumns(QFileDialog& dialog) {
  auto* list = dialog.findChild<QTreeView*>(u"treeView"_s);
  const auto* files = dialog.findChild<QFileSystemModel*>();
  if (!list || !files) return;
  dialog.resize(dialog.size().expandedTo({800, 0}).boundedTo(dialog.screen()->availableSize()));
  if (auto* places = dialog.findChild<QSplitter*>(u"splitter"_s)) places->setSizes({140, 660});
  QObject::connect(files, &QFileSystemModel::directoryLoaded, list, [list] {
    int name = list->viewport()->width();
    for (int column = 1; column < list->header()->count(); ++column) {
      list->resizeColumnToContents(column);
      name -= list->columnWidth(column);
    }
    list->setColumnWidth(0, std::max(name, 200));
  });
}

// When a folder has been typed, the toolkit lists its files once more below the empty field, and that list takes the
// click that was meant for the first file.
void KeepEmptyFieldAlone(QFileDialog& dialog) {
  const auto* field = dialog.findChild<QLineEdit*>(u"fileNameEdit"_s);
  const auto* files = dialog.findChild<QFileSystemModel*>();
  if (!field || !field->completer() || !files) return;
  QObject::connect(
      files, &QFileSystemModel::directoryLoaded, field,
      [field] {
        if (field->text().isEmpty()) field->completer()->popup()->hide();
      },
      Qt::QueuedConnection);
}

// The toolkit marks what is typed in its list, but leaves a folder or file marked that the name only begins with, and
// takes that one at the end. Of several names, which stand in quotes, it would take only those that the list shows.
void TakeWhatIsTyped(QFileDialog& dialog) {
  const auto* field = dialog.findChild<QLineEdit*>(u"fileNameEdit"_s);
  auto* list = dialog.findChild<QListView*>(u"listView"_s);
  if (!field || !list) return;
  QObject::connect(field, &QLineEdit::textEdited, list, &QListView::clearSelection);
  QObject::connect(field, &QLineEdit::textChanged, list, [field, list](const QString& text) {
    if (field->hasFocus() && text.contains(u'"')) list->clearSelection();
  });
}

// The toolkit looks for each name while it is typed, and goes into each folder: what lies on a server that doesn't
// answer can't be entered or chosen.
class AnsweringNames : public QValidator {
 public:
  AnsweringNames(QFileDialog& dialog, QLineEdit& field) : QValidator(&field), dialog_(dialog), field_(field) {
    for (auto* list : dialog.findChildren<QAbstractItemView*>())
      if (list->objectName() == u"treeView"_s || list->objectName() == u"listView"_s)
        for (QWidget* widget : {static_cast<QWidget*>(list), list->viewport()}) widget->installEventFilter(this);
  }

  State validate(QString& text, int&) const override {
    // After a refused name the keys of its rest may still be coming. They are refused, too, or they would make up
    // another name.
    const bool goesOn = refused_.isValid() && !refused_.hasExpired(1000) && text.size() > length_;
    const QString name = text.section(u'"', 0, 0, QString::SectionSkipEmpty);
    if (!goesOn && FileAnswers(FromUnicode(dialog_.directory().absoluteFilePath(name)))) {
      length_ = text.size();
      return Acceptable;
    }
    refused_.start();
    Tell();
    return Invalid;
  }

 protected:
  bool eventFilter(QObject* object, QEvent* event) override {
    QModelIndex chosen;
    if (event->type() == QEvent::MouseButtonPress || event->type() == QEvent::MouseButtonDblClick) {
      if (const auto* list = qobject_cast<QAbstractItemView*>(object->parent()))
        chosen = list->indexAt(static_cast<QMouseEvent*>(event)->position().toPoint());
    } else if (event->type() == QEvent::KeyPress) {
      const int key = static_cast<QKeyEvent*>(event)->key();
      const auto* list = qobject_cast<QAbstractItemView*>(object);
      if (list && (key == Qt::Key_Return || key == Qt::Key_Enter)) chosen = list->currentIndex();
    }
    const QString name = chosen.siblingAtColumn(0).data(QFileSystemModel::FileNameRole).toString();
    if (name.isEmpty() || FileAnswers(FromUnicode(dialog_.directory().absoluteFilePath(name)))) return false;
    Tell();
    return true;
  }

 private:
  void Tell() const {
    QToolTip::showText(field_.mapToGlobal(QPoint(0, field_.height())), u"サーバーが応答しません。"_s, &field_);
  }

  QFileDialog& dialog_;
  QLineEdit& field_;
  mutable QElapsedTimer refused_;
  mutable qsizetype length_ = 0;  // of the last name that could be entered
};

}  // namespace

FileDialogPointer MakeFileDialog(QWidget* owner, const QString& title, const QString& folder) {
  // Without a folder the dialog opens the last one used, which may be on any server.
  const bool answers = folder.isEmpty() ? AllServersAnswer() : FileAnswers(FromUnicode(folder));
  FileDialogPointer dialog(new QFileDialog(owner, title, answers ? folder : QDir::homePath()));
  static auto* const kinds = new KindsByName;  // threads that fill the list may still use it at the end
  dialog->setIconProvider(kinds);
  SetDialogFont(*dialog);
  FitColumns(*dialog);
  KeepEmptyFieldAlone(*dialog);
  TakeWhatIsTyped(*dialog);
  if (auto* field = dialog->findChild<QLineEdit*>(u"fileNameEdit"_s))
    field->setValidator(new AnsweringNames(*dialog, *field));
  return dialog;
}

// The dialog's thread may still ask a server, and its end would wait for that.
void FileDialogEnd::operator()(QFileDialog* dialog) const {
  if (AllServersAnswer()) {
    delete dialog;
    return;
  }
  dialog->setParent(nullptr);
  if (const auto* field = dialog->findChild<QLineEdit*>(u"fileNameEdit"_s); field && field->completer())
    field->completer()->popup()->hide();
  QTimer::singleShot(10000, dialog, [dialog] { FileDialogEnd()(dialog); });
}

QStringList ChooseFiles(QFileDialog& dialog) {
  QStringList files;
  const auto choosing = QObject::connect(&dialog, &QFileDialog::filesSelected,
                                         [&files](const QStringList& selected) { files = selected; });
  const bool chosen = dialog.exec() == QDialog::Accepted;
  QObject::disconnect(choosing);
  return chosen ? files : QStringList();
}

}  // namespace vexlor
