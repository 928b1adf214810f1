#include "workbench/unsaved_changes.h"

#include "foundation/file_helpers.h"
#include "foundation/messages.h"
#include "foundation/settings_store.h"
#include "platform/errors.h"
#include "platform/instance_channel.h"
#include "platform/paths.h"
#include "platform/text.h"

namespace vexlor {

namespace {

std::string PlaceOf(const std::string& fileName) {
  return UserStatePath() + "unsaved-" + (fileName.empty() ? "Untitled" : MakeInstanceKey(fileName)) + ".qzp";
}

}  // namespace

void UnsavedChanges::Leave(const TORVConfigFile& project, const std::string& fileName, std::int64_t fileTime) {
  try {
    TORVConfigFile left;
    left.Top()->Assign(*project.Top(), false);
    left.Top()->SetCaption(project.Top()->Caption());
    left.Top()->AddValue("Written", fileTime);
    left.Top()->WriteInteger("Process", OwnInstance().process);
    left.SaveToFile(PlaceOf(fileName), true);
  } catch (const Exception&) {  // no room
  }
}

bool UnsavedChanges::TakeUp(TORVConfigFile& project, const std::string& fileName, std::int64_t& fileTime) {
  const std::string name = PlaceOf(fileName);
  // They wait for somebody who can save them.
  if (IsUnattended() || !FileExists(name)) return false;
  TORVConfigFile left;
  try {
    left.LoadFromFile(name);
    left.CheckWhole();
  } catch (const Exception&) {
    return false;
  }
  // A program that was told to end may have stayed open after all, and has them still.
  const int process = left.Top()->ReadInteger("Process", 0);
  for (const Instance& other : OtherInstances(InstanceKind::Editor))
    if (other.process == process) return false;
  if (const TORVConfigValue* written = left.Top()->GetValueByName("Written")) fileTime = written->GetInt64();
  for (const char* name : {"Written", "Process"}) left.Top()->RemoveValue(name);
  project.Top()->Assign(*left.Top(), false);
  return true;
}

void UnsavedChanges::Forget(const std::string& fileName) {
  if (!IsUnattended()) std::remove(ToUtf8(PlaceOf(fileName)).c_str());  // else they weren't taken up
}

}  // namespace vexlor
