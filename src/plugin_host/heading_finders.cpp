/*
 * Connects heading plug-ins with documents and with the settings. Begin follows the document's
 * kind to its settings and from there to a plug-in, and returns a run that passes lines to it;
 * HeadingPluginsOf lists the enabled ones with their settings callbacks.
 */
#include "plugin_host/heading_finders.h"

#include "documents/document.h"
#include "documents/vx_fountain.h"
#include "foundation/settings_store.h"

namespace vexlor {

namespace {

class TWordHeaderPlugin : public HeadingRun {
 public:
  // The members are initialised in the order of their declaration, and state_ must stay behind
  // plugin_, which it calls. If that call gives no result, the state is null and the run goes on
  // with it.
  TWordHeaderPlugin(Plugin plugin, TORVConfigElement& settings, TMDIChildWrapper& document)
      : plugin_(std::move(plugin)),
        recognize_(PLUGIN_CALLBACK(*plugin_, WordHeaderRecognize)),
        end_(PLUGIN_CALLBACK(*plugin_, WordHeaderEndRecognize)),
        state_(plugin_->Call(PLUGIN_CALLBACK(*plugin_, WordHeaderBeginRecognize), Id, &settings, &document)
                   .value_or(nullptr)) {}
  // Hands the state back to the plug-in that made it, so each run must end before another use of
  // that state is out of the question.
  ~TWordHeaderPlugin() override { plugin_->Call(end_, Id, state_); }
  void Line(int line, const std::string& text) override { plugin_->Call(recognize_, Id, line, state_, text.c_str()); }

 private:
  const Plugin plugin_;
  decltype(&published::_CALLBACK_WordHeaderRecognize) const recognize_;
  decltype(&published::_CALLBACK_WordHeaderEndRecognize) const end_;
  void* const state_;
};

}  // namespace

// Null means that no plug-in takes the document: its kind is of another class, has no settings or
// names no plug-in, or the one named is missing or switched off.
std::unique_ptr<HeadingRun> HeadingFinders::Begin(TMDIChildWrapper& document) {
  const auto* const kind = dynamic_cast<const TVXFountain*>(document.GetFountain());
  TORVConfigElement* const kinds = host_.environmentConfig.Top()->GetChildByCaption("Fountain");
  TORVConfigElement* const own = kind && kinds ? kinds->GetChildByCaption(kind->Caption) : nullptr;
  const std::string name = own ? own->ReadString("WordHeaderPlugin", "") : std::string();
  if (name.empty()) return nullptr;
  for (const Plugin& plugin : plugins_.SelectPlugins(pfWordHeader))
    if (plugin->Enabled() && plugin->GetDllPrefix() == name)
      return std::make_unique<TWordHeaderPlugin>(plugin, plugin->SettingsIn(*own, "WordHeaderPluginSettings"),
                                                 document);
  return nullptr;
}

std::vector<HeadingPlugin> HeadingPluginsOf(const Plugins& plugins) {
  std::vector<HeadingPlugin> found;
  for (const Plugin& plugin : plugins.SelectPlugins(pfWordHeader)) {
    if (!plugin->Enabled()) continue;
    // A function that the plug-in lacks becomes an empty std::function, which a caller can test.
    // The inner lambda copies plugin, because the loop's reference ends before the callbacks are
    // used.
    const auto callback = [&](auto* function) -> std::function<void(QWidget&, TORVConfigElement&)> {
      if (!function) return {};
      return [=](QWidget& widget, TORVConfigElement& settings) { plugin->Call(function, &widget, &settings); };
    };
    found.push_back({.name = plugin->GetDllPrefix(),
                     .caption = plugin->Caption,
                     .enter = callback(PLUGIN_CALLBACK(*plugin, WordHeaderEnterSetting)),
                     .leave = callback(PLUGIN_CALLBACK(*plugin, WordHeaderLeaveSetting)),
                     .showDialog = callback(PLUGIN_CALLBACK(*plugin, WordHeaderSettingDialog))});
  }
  return found;
}

}  // namespace vexlor
