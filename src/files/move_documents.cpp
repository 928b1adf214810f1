/*
 * Sends a document to another instance and takes one in. MoveToOtherInstance packs the name, the
 * transfer block and the file stamps, and TakeOver unpacks them in the same order on the other
 * side. The document here is closed only after the other side has answered that it accepts, so a
 * refusal, an error or silence leaves it in place.
 */
#include "files/move_documents.h"

#include "documents/document.h"
#include "documents/document_window.h"
#include "files/open_files.h"
#include "foundation/messages.h"
#include "platform/errors.h"
#include "platform/instance_channel.h"
#include "platform/paths.h"
#include "platform/text.h"
#include "workbench/document_tabs.h"

namespace vexlor {

namespace {

// An answer other than these two is shown to the user as an error text.
constexpr char Accepted[] = "1";
constexpr char Refused[] = "0";

}  // namespace

DocumentMover::DocumentMover(Workbench& workbench, FileOpener& opener) : tabs_(workbench.tabs), opener_(opener) {}

QByteArray DocumentMover::TakeOver(const QByteArray& data) {
  QDataStream in(data);
  QByteArray name, block;
  in >> name >> block;
  // What the other instance knew of the file, so that a change since then is still an outside one. Older ones say
  // nothing.
  qint64 stored = 0, ignored = 0;
  QByteArray digest;
  if (!in.atEnd()) in >> stored >> ignored >> digest;
  if (in.status() != QDataStream::Ok) throw Exception(FromUnicode(u"移送された文章が壊れています。"));
  std::string fileName = FromUtf8({name.constData(), size_t(name.size())});
  // Comes before a tab is made, so that a refusal leaves no trace here.
  if (tabs_.FindDocumentByName(fileName, false, true)) return Refused;
  TMDIChildWrapper* document = opener_.TabNewFile(fileName, -1, {}, true);
  try {
    document->ReadTransferData({block.constData(), size_t(block.size())});
  } catch (...) {
    // A half-filled document must not stay; it goes without a question, and the error passes on to
    // the caller.
    tabs_.CloseDocument(document, Asking::Nothing);
    throw;
  }
  document->SetStamps({.stored = stored, .ignored = ignored, .digest = digest.toStdString()});
  if (!stored) document->CheckTimeStamp(false, 0);  // takes the file as it is; later changes are outside ones
  document->Timer().start();
  tabs_.UpdateTabCaptions(-1);
  return Accepted;
}

std::vector<DocumentMover::Target> DocumentMover::Targets() const {
  constexpr std::string_view keys = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ";
  std::vector<Target> targets;
  for (Instance& instance : OtherInstances(InstanceKind::Editor)) {
    QString caption;
    // The first target gets "&0: ", the eleventh "&A: "; from the 37th on there is no key.
    if (targets.size() < keys.size()) caption = u"&%1: "_s.arg(QLatin1Char(keys[targets.size()]));
    if (instance.project.empty()) {
      caption += u"Untitled"_s;
    } else {
      // "/work/a&b.qzp" becomes "a&&b </work>": a single & would mark a shortcut key.
      std::string name = ChangeFileExt(ExtractFileName(instance.project), "");
      caption += ToUnicode(name + " <" + ExtractFileDir(instance.project) + ">").replace(u'&', u"&&"_s);
    }
    targets.push_back({std::move(instance), caption});
  }
  return targets;
}

bool DocumentMover::MoveToOtherInstance(TMDIChildWrapper& document, const Instance& target) {
  TMDIChildList* group = document.Group();
  // Else it would be in both.
  if (group && document.Window()->IsNeededBySearch()) return false;
  if (group && group->Floating()) {
    group->SetFloating(*document.Window(), false);
    if (group->Floating()) return false;
  }
  std::string block = document.WriteTransferData();
  if (block.empty()) return false;
  QByteArray data;
  QDataStream out(&data, QIODevice::WriteOnly);
  const FileStamps& stamps = document.Stamps();
  out << QByteArray::fromStdString(ToUtf8(GetDocumentFileName(document))) << QByteArray::fromStdString(block)
      << qint64(stamps.stored) << qint64(stamps.ignored) << QByteArray::fromStdString(stamps.digest);
  std::optional<QByteArray> answer = CallInstance(target, cdMoveDocument, data, 15000);
  // No answer at all also compares as unequal to Accepted, so this covers all three failures.
  if (answer != Accepted) {
    QString reason = !answer ? u"文章を移送できませんでした。移送先の Vexlor が応答しません。"_s
                     : answer == Refused ? u"同じ内容の文章が既に開かれています。"_s
                                         : u"文章を移送できませんでした。\n"_s + QString::fromUtf8(*answer);
    ShowMessageBox(FromUnicode(reason), "Vexlor", MB_ICONERROR, MB_TOPMOST | MB_SETFOREGROUND);
    return false;
  }
  if (!group) {
    // Without a group there are no windows to close. The caller's reference is dead once this
    // returns true.
    delete &document;
    return true;
  }
  std::vector<TMDIChild*> windows = group->Windows();
  // Nothing is asked about unsaved changes, as the other instance has them now.
  for (auto window = windows.rbegin(); window != windows.rend(); ++window) (*window)->Close(Asking::Nothing);
  tabs_.RemoveClosed();
  return true;
}

}  // namespace vexlor
