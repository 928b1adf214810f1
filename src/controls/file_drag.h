#pragma once

#include <QUrl>
#include <functional>
#include <memory>
#include <string>
#include <vector>

class QDropEvent;
class QMimeData;
class QWidget;

namespace vexlor {

// Files as other programs take them, dropped or pasted.
std::unique_ptr<QMimeData> FileData(const std::vector<std::string>& files);
// The files and folders among what such data names.
std::vector<std::string> FilesOf(const QList<QUrl>& urls);
// Takes dropped files as they lie there: the program that they come from would delete what it believes to be moved.
void AcceptFiles(QDropEvent& event);

// Drags files out of a window, to drop them on a folder, the desktop or another program.
class TDropSourceEx {
 public:
  std::vector<std::string> DSFileName;
  // The user lets go of the files, and may still be refused.
  std::function<void(bool& canceled)> OnDropRender;

  // Both return when the files are dropped or the user has given up. Up to 1024 files go at once.
  void DoDrop(QWidget& source, const std::string& fileName);
  void DoDropEx(QWidget& source);
};

}  // namespace vexlor
