#pragma once

#include <QWidget>
#include <string>
#include <vector>

#include "search/document_finder.h"
#include "workbench/workbench.h"

class QCheckBox;
class QLineEdit;
class QPushButton;

namespace vexlor {

class DocumentSearch;
class TEditor;

// The bar below the documents that searches while one types, always for plain text. A letter more goes on from the hit,
// a letter less steps back to where that text was found.
class SearchBar : public QWidget {
 public:
  SearchBar(Workbench& workbench, DocumentSearch& search);
  ~SearchBar() override;

  void Open();
  void Close();
  // Begins anew where the active document is now; another command has searched. With `takeText` its text is shown.
  void Reset(bool takeText);

 protected:
  bool eventFilter(QObject* object, QEvent* event) override;
  void resizeEvent(QResizeEvent* event) override;

 private:
  // The view after a text was typed; the first one, with an empty text, is that before the search.
  struct Step {
    std::string text;
    int start = 0;
    int length = 0;
    int topRow = 0;
    int topColumn = 0;
  };

  TEditor* ActiveEditor() const;
  void Begin(bool force);
  void AddStep(const std::string& text);
  void TextChanged();
  void Go(bool backward);
  bool Find(SearchOptions options);
  void SetMatchCase(bool on);
  void ShowFound(bool found);
  void ShowDirection();

  Workbench& workbench_;
  DocumentSearch& search_;
  QLineEdit* text_;
  QPushButton* next_;
  QPushButton* back_;
  QCheckBox* matchCase_;
  bool focused_ = false;
  bool missed_ = false;

  std::vector<Step> steps_;
  const TEditor* editor_ = nullptr;  // that the steps belong to; it may be gone
};

}  // namespace vexlor
