#include "documents/document.h"
#include "documents/document_window.h"
#include "foundation/messages.h"
#include "platform/errors.h"
#include "platform/instance_channel.h"
#include "platform/paths.h"
#include "platform/text.h"
#include "shell/program.h"
#include "shell/run_program.h"

namespace vexlor {

namespace {

constexpr char Accepted[] = "1";

}  // namespace

QByteArray Program::CarryOutOrder(quint32 order, const QByteArray& data) {
  // The open dialog may be the question whether to close the program. What arrived now would be closed with it unasked.
  if ((order == cdMoveDocument || order == cdMoveChartObjects) && QApplication::activeModalWidget())
    return u"移送先の Vexlor がダイアログへの応答を待っています。"_s.toUtf8();
  // The sender waits, so whatever may ask the user comes afterwards.
  auto later = [this](auto work) { QTimer::singleShot(0, this, [work] { Guard(work); }); };
  switch (order) {
    case OrderLoadEnvironment:
      settings.ReloadEnvironment();
      break;
    case OrderActivate:
      if (!data.isEmpty()) qputenv("XDG_ACTIVATION_TOKEN", data);
      window.SetFocusToMainWindow(true);
      // A dialog that is open comes along with the window, and has the focus.
      if (QWidget* const dialog = QApplication::activeModalWidget()) {
        window.raise();
        dialog->raise();
        dialog->activateWindow();
      }
      break;
    case OrderRebuildMacros:
      macros.RebuildLater();
      break;
    case OrderClose:
      if (QApplication::activeModalWidget()) return {};
      later([this] {
        if (!Close()) NotifySwitcher(scStays);
      });
      break;
    case cdCommandLine:
    case cdOpenProject:
      commandLines_.push_back(UnpackArguments(data));
      // Another project would take away what an open dialog works on.
      later([this] {
        settings.WhenUnused([this] {
          const std::vector<std::string> arguments = std::move(commandLines_.front());
          commandLines_.pop_front();
          ProcessCommandLine(arguments);
          RunRequests();
        });
      });
      break;
    case cdCheckChartIds:
      return diagram.KnownChartIds(data);
    case cdMoveChartObjects:
      return diagram.TakeObjects(data);
    case cdMoveDocument:
      // The user sits at the sender: a failure is told there.
      try {
        return files.mover.TakeOver(data);
      } catch (const Exception& error) {
        return QByteArray::fromStdString(ToUtf8(error.Message()));
      } catch (const std::bad_alloc&) {
        return u"メモリが不足しています。"_s.toUtf8();
      }
  }
  return Accepted;
}

}  // namespace vexlor
