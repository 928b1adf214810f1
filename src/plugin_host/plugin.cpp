#include "plugin_host/plugin.h"

#include "foundation/settings_store.h"
#include "platform/paths.h"
#include "platform/text.h"

namespace vexlor {

namespace {

constexpr size_t kMostErrors = 1 << 16;  // bytes; a plug-in may fail at every repaint

}  // namespace

TPluginBase::TPluginBase(std::string file) : DllFileName(std::move(file)) {
  Caption = Version = Author = Description = FromUnicode(u"<不明>");
  std::string reason;
  module_ = Module::Load(DllFileName, &reason);
  if (!module_) ErrorOut(reason);
}

std::string TPluginBase::GetDllPrefix() const {
  return ChangeFileExt(ExtractFileName(DllFileName), "");
}

bool TPluginBase::Entry(QWidget* window) {
  Call(PLUGIN_CALLBACK(*this, EntryPoint), ProgramModule(), window);
  const auto entry = PLUGIN_CALLBACK(*this, PluginEntryPoint);
  if (!entry) {
    if (module_) ErrorOut("_CALLBACK_PluginEntryPoint" + FromUnicode(u" が定義されていません。"));
    return false;
  }
  published::PluginInfo info{};
  Call(entry, PluginInfoVersion, &info);
  Filter = info.Filter;
  for (const auto& [text, field] : {std::pair(info.Caption, &Caption), std::pair(info.Version, &Version),
                                    std::pair(info.Author, &Author), std::pair(info.Description, &Description)})
    if (text) *field = text;
  return true;
}

TORVConfigElement& TPluginBase::SettingsIn(TORVConfigElement& parent, const char* section) const {
  // An empty element is nothing that the settings have to be saved for.
  const bool modified = parent.File()->Modified();
  TORVConfigElement& all = *parent.GetElement(section, true);
  TORVConfigElement* const own = all.GetChildByCaption(GetDllPrefix());
  TORVConfigElement& settings = own ? *own : *all.AddChild(GetDllPrefix());
  if (!modified) parent.File()->SetModified(false);
  return settings;
}

void* TPluginBase::GetProcAddress(const std::string& name) const {
  return enabled_ && module_ ? module_->Find(name) : nullptr;
}

bool TPluginBase::IsKnownBy(const void* address) const {
  return module_ && address && (module_->Handle() == address || module_->Holds(address));
}

void TPluginBase::ErrorOut(const std::string& line) {
  const std::lock_guard lock(errorLock_);
  errorText_ += (errorText_.empty() ? "" : "\n") + line;
}

void TPluginBase::ErrorOutOnce(const std::string& line) {
  const std::string text = "\n" + ErrorText() + "\n";
  if (text.size() < kMostErrors && text.find("\n" + line + "\n") == text.npos) ErrorOut(line);
}

std::string TPluginBase::ErrorText() const {
  const std::lock_guard lock(errorLock_);
  return errorText_;
}

}  // namespace vexlor
