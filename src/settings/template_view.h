#pragma once

#include <QWidget>
#include <functional>
#include <vector>

#include "settings/file_kind.h"

class QLineEdit;
class QRadioButton;
class QTreeWidget;

namespace vexlor {

class TEditor;
struct DocumentHost;

// Edits the code templates of one kind of files.
class CodeTemplateView : public QWidget {
 public:
  explicit CodeTemplateView(DocumentHost& host);

  // The list stays its owner's, and holds what is typed after the next Keep. Where the same kind is shown again, the
  // user stays at his template and in its code.
  void Show(std::vector<CodeTemplate>& templates, TFountain* kind);
  void Keep();

  // The captions of the other kinds, and how one of them takes a template over.
  std::function<QStringList()> OtherKinds;
  std::function<void(const QString& kind, const CodeTemplate& copy)> OnCopy;

 private:
  int Selected() const;  // an index in the list; -1 for none
  std::string Code() const;
  // `again`: what is there may stay.
  void Fill(int selected, bool again = false);
  void ShowSelected(bool again = false);
  void Add();
  void Edit();
  void Delete();
  bool AskName(const QString& confirm, QStringView refusal, CodeTemplate& asked, int except);
  void FillCopyMenu(QMenu& menu);

  DocumentHost& host_;
  std::vector<CodeTemplate>* templates_ = nullptr;
  TFountain* kind_ = nullptr;
  int shown_ = -1;
  QTreeWidget* list_;
  QAction *edit_, *delete_, *copy_;
  QWidget* details_;
  QRadioButton *text_, *macro_;
  QLineEdit* caretChar_;
  TEditor* code_;
};

}  // namespace vexlor
