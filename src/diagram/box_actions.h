#pragma once

#include <functional>
#include <string>
#include <vector>

#include "diagram/sheets.h"
#include "workbench/workbench.h"

namespace vexlor {

class TMDIChild;
class TMDIChildWrapper;
class TodoWindow;

// What the boxes of the diagram do, and how they know their places in the sources.
class BoxActions {
 public:
  // `sheet` gives the active sheet, or null when the diagram has been closed meanwhile.
  BoxActions(Workbench& workbench, TodoWindow& todo, std::function<TChartSheet*()> sheet,
             std::function<void(const std::string& text)> showStatus)
      : workbench_(workbench), todo_(todo), sheet_(std::move(sheet)), showStatus_(std::move(showStatus)) {}

  void DoAction(const std::vector<TChartObject*>& boxes);

  // Lets a double click on the box lead to its ID in the document.
  void LinkToDocument(TChartObject& box, const TMDIChildWrapper& document);
  // The file in whose marks the ID stands; empty when there is none.
  std::string FindChartIdDocument(const std::string& id);
  // The lines, from 1, in which a document carries the ID.
  std::vector<int> FindChartId(TMDIChildWrapper& document, const std::string& id);
  // The document at that path, opened behind the present one if need be; null when there is no such file.
  TMDIChildWrapper* OpenUnit(const std::string& path);

  // Writes the ID as a comment at the caret, or above its line, so that no code gets into the comment.
  static void InsertChartId(TMDIChild& window, const std::string& text, bool aboveLine = false);

  // A path as a box keeps it.
  std::string StoredUnit(const std::string& path, bool absolute) const;

 private:
  void Run(const std::string& id);
  // False when it leads no further; else the ID of the box to go on with.
  std::string Imitate(const TChartObject& box);
  void RunMacro(const TChartObject& box);
  void JumpToUnit(const TChartObject& box);
  // The list knows a file that carries the ID: asks whether the box is to lead there.
  std::string CorrectUnit(const std::string& id, const std::string& question);
  void Fail(const std::string& text);

  Workbench& workbench_;
  TodoWindow& todo_;
  std::function<TChartSheet*()> sheet_;
  std::function<void(const std::string& text)> showStatus_;
};

}  // namespace vexlor
