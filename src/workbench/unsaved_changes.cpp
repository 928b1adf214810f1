#include "workbench/unsaved_changes.h"

#include <unistd.h>

#include <QDir>

#include "foundation/messages.h"
#include "foundation/settings_store.h"
#include "platform/errors.h"
#include "platform/instance_channel.h"
#include "platform/paths.h"
#include "platform/text.h"

namespace vexlor {

namespace {

const int ownProcess = getpid();  // also for the copy of it that writes after a crash

// Each program has a file of its own: several windows may have a project without a name.
std::string OwnPlace(const std::string& fileName, const QString& process = QString::number(ownProcess)) {
  return UserStatePath() + "unsaved-" + (fileName.empty() ? "Untitled" : MakeInstanceKey(fileName)) + "." +
         process.toStdString() + ".qzp";
}

// Those that programs have left which have ended. One that was told to end may have stayed open after all, and has them
// still.
std::vector<std::string> PlacesOfEnded(const std::string& fileName) {
  const QFileInfo all(ToUnicode(OwnPlace(fileName, u"*"_s)));
  std::vector<std::string> places;
  for (const QString& name : all.dir().entryList({all.fileName()}, QDir::Files, QDir::Time)) {
    const int process = name.section(u'.', -2, -2).toInt();
    const auto others = OtherInstances(InstanceKind::Editor);
    if (std::ranges::find(others, process, &Instance::process) == others.end())
      places.push_back(FromUnicode(all.path() + u'/' + name));
  }
  return places;
}

}  // namespace

void UnsavedChanges::Leave(const TORVConfigFile& project, const std::string& fileName, std::int64_t fileTime) {
  if (IsUnattended()) return;  // they are nobody's
  try {
    TORVConfigFile left;
    left.Top()->Assign(*project.Top(), false);
    left.Top()->SetCaption(project.Top()->Caption());
    left.Top()->AddValue("Written", fileTime);
    left.SaveToFile(OwnPlace(fileName), true);
  } catch (const Exception&) {  // no room
  }
}

bool UnsavedChanges::TakeUp(TORVConfigFile& project, const std::string& fileName, std::int64_t& fileTime) {
  if (IsUnattended()) return false;  // they wait for somebody who can save them
  for (const std::string& place : PlacesOfEnded(fileName)) {
    TORVConfigFile left;
    try {
      left.LoadFromFile(place);
      left.CheckWhole();
    } catch (const Exception&) {
      continue;
    }
    std::rename(ToUtf8(place).c_str(), ToUtf8(OwnPlace(fileName)).c_str());
    if (const TORVConfigValue* written = left.Top()->GetValueByName("Written")) fileTime = written->GetInt64();
    left.Top()->RemoveValue("Written");
    project.Top()->Assign(*left.Top(), false);
    return true;
  }
  return false;
}

void UnsavedChanges::Forget(const std::string& fileName) {
  std::remove(ToUtf8(OwnPlace(fileName)).c_str());
  // Those of a project without a name are another one's. A run by the clock leaves all to the user.
  if (fileName.empty() || IsUnattended()) return;
  for (const std::string& place : PlacesOfEnded(fileName)) std::remove(ToUtf8(place).c_str());
}

}  // namespace vexlor
