/*
 * Turns file names into the URLs that drag and clipboard data carry, and back, and runs a drag out
 * of a window. FileData and FilesOf mirror each other: both work on percent-encoded bytes. DoDrop
 * goes through DoDropEx, which blocks until the drag ends; meanwhile a DropWatch filters the
 * application's mouse events, and can cancel the drag or let OnDropRender refuse the drop.
 */
#include "controls/file_drag.h"

#include <QDrag>
#include <QDropEvent>
#include <QMimeData>

#include "platform/errors.h"
#include "platform/text.h"

namespace vexlor {

namespace {

constexpr std::size_t mostFiles = 1024;

// Sees the mouse before the drag itself does.
class DropWatch : public QObject {
 public:
  // Keeps a reference, so the function must outlive the watch.
  explicit DropWatch(const std::function<void(bool&)>& render) : render_(render) {}

 protected:
  // Pressing the second of the left and right buttons while the first is held cancels the drag.
  // When the last button is released, render_ gets false and may set it to true. Returning true
  // then withholds the event from the drag, so no drop follows.
  bool eventFilter(QObject*, QEvent* event) override {
    const bool press = event->type() == QEvent::MouseButtonPress;
    if (!press && event->type() != QEvent::MouseButtonRelease) return false;
    const Qt::MouseButtons buttons = static_cast<QMouseEvent*>(event)->buttons();
    bool canceled = buttons.testFlags(Qt::LeftButton | Qt::RightButton);
    if (!press && buttons == Qt::NoButton && render_) Guard([&] { render_(canceled); });
    if (canceled) QDrag::cancel();
    return canceled;
  }

 private:
  const std::function<void(bool&)>& render_;
};

}  // namespace

std::unique_ptr<QMimeData> FileData(const std::vector<std::string>& files) {
  QList<QUrl> urls;
  // A name need not be text in any code, but its bytes can always be written down.
  for (const std::string& file : files)
    urls.append(QUrl::fromEncoded("file://" + QByteArray::fromStdString(ToUtf8(file)).toPercentEncoding("/")));
  auto data = std::make_unique<QMimeData>();
  data->setUrls(urls);
  return data;
}

std::vector<std::string> FilesOf(const QList<QUrl>& urls) {
  std::vector<std::string> files;
  // URLs that are not local files, such as web links, are left out, so the result can be shorter
  // than the list.
  for (const QUrl& url : urls)
    if (url.isLocalFile())
      files.push_back(FromUtf8(QByteArray::fromPercentEncoding(url.path(QUrl::FullyEncoded).toLatin1()).toStdString()));
  return files;
}

void AcceptFiles(QDropEvent& event) {
  event.setDropAction(Qt::CopyAction);
  // acceptProposedAction() would bring back the action that the source proposed, in place of the
  // copy set above.
  event.accept();
}

void TDropSourceEx::DoDrop(QWidget& source, const std::string& fileName) {
  DSFileName = {fileName};
  DoDropEx(source);
}

void TDropSourceEx::DoDropEx(QWidget& source) {
  if (DSFileName.empty() || DSFileName.size() > mostFiles) return;
  auto* drag = new QDrag(&source);
  // The drag owns the data from here on, and Qt deletes the drag itself when it is over.
  drag->setMimeData(FileData(DSFileName).release());
  DropWatch watch(OnDropRender);
  // The latest filter comes first, so it is set once the drag has begun.
  QTimer::singleShot(0, &watch, [&] { qApp->installEventFilter(&watch); });
  drag->exec(Qt::CopyAction | Qt::MoveAction | Qt::LinkAction, Qt::CopyAction);
}

}  // namespace vexlor
