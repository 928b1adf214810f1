#pragma once

#include <QByteArray>
#include <QString>
#include <vector>

#include "platform/instances.h"
#include "workbench/workbench.h"

namespace vexlor {

class FileOpener;
class TMDIChildWrapper;

// Documents move to another running instance, with all that isn't saved yet.
class DocumentMover {
 public:
  DocumentMover(Workbench& workbench, FileOpener& opener);

  struct Target {
    Instance instance;
    QString caption;
  };
  std::vector<Target> Targets() const;
  // False when the document stays here; the user knows why.
  bool MoveToOtherInstance(TMDIChildWrapper& document, const Instance& target);
  // What the other instance does with it, and what it answers.
  QByteArray TakeOver(const QByteArray& data);

 private:
  TAppTabControl& tabs_;
  FileOpener& opener_;
};

}  // namespace vexlor
