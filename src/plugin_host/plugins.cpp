/*
 * Loads the plug-ins, finds them by prefix or address, and takes them down in a fixed order.
 * LoadPlugins comes first: it fills and sorts the list that the other methods work on, and builds
 * the handler tables and the `heard_` bits that the raising of events relies on. Functions of the
 * editor reach the object through `running` and trace a call back to its plug-in by address.
 * UnloadPlugins gives up what points into the plug-ins before it lets go of the plug-ins
 * themselves.
 */
#include "plugin_host/plugins.h"

#include <QSemaphore>
#include <algorithm>
#include <thread>

#include "documents/editor_props.h"
#include "foundation/settings_store.h"
#include "foundation/text_helpers.h"
#include "host_functions/host_functions.h"
#include "platform/paths.h"
#include "platform/text.h"
#include "platform/threads.h"
#include "plugin_host/added_files.h"
#include "plugin_host/message_watch.h"
#include "plugin_host/plugin_fountain.h"

namespace vexlor {

namespace {

Plugins* running = nullptr;

// What a function of the editor reports while a plug-in calls it.
void NoteError(const void* caller, const std::string& message) {
  // A message from an address that belongs to no plug-in is dropped.
  if (TPluginBase* plugin = running ? running->FindByAddress(caller) : nullptr) plugin->ErrorOutOnce(message);
}

}  // namespace

Plugins::Plugins() {
  running = this;
  SetPluginErrorSink(NoteError);
  KeepPluginFunctions();
  KeepPluginActions();
}

Plugins::~Plugins() {
  // The error sink and `running` stay until the plug-ins are gone, as their code may still call
  // the editor while they are taken down.
  UnloadPlugins();
  SetPluginErrorSink(nullptr);
  running = nullptr;
}

Plugins* Plugins::Running() {
  return running;
}

void Plugins::LoadPlugins(const std::vector<std::string>& folders, const std::string& exclude, QWidget* window) {
  const std::vector<std::string> excluded = SplitText(exclude, ';');
  for (const std::string& file : AddedFiles(folders, "*.qzx")) {
    // In the list before its entry point is called, since it may look itself up there.
    const Plugin plugin = plugins_.emplace_back(std::make_shared<TPluginBase>(file));
    plugin->Entry(window);
    const std::string name = plugin->GetDllPrefix();
    // An excluded plug-in is loaded and entered all the same, then disabled. It stays in the list,
    // so the dialog can show it and let the user check it again.
    if (std::ranges::any_of(excluded, [&](const std::string& each) { return SameText(each, name); })) plugin->Disable();
  }
  // SelectPlugins keeps this order, so it is also the order in which handlers hear of an event.
  // The sort therefore has to come before the handlers are collected.
  std::ranges::stable_sort(plugins_, [](const Plugin& a, const Plugin& b) {
    return std::pair(a->Filter, a->GetDllPrefix()) < std::pair(b->Filter, b->GetDllPrefix());
  });
  for (const Plugin& plugin : SelectPlugins(pfEventHandler)) {
    // Starts out zeroed, so an entry that the plug-in leaves alone stays null and its event is not
    // marked as heard.
    published::PluginEventTable table{};
    plugin->Call(PLUGIN_CALLBACK(*plugin, PluginEventEntryPoint), PluginEventTableVersion, &table);
    handlers_.push_back({plugin, {}});
    std::memcpy(handlers_.back().table, &table, sizeof table);
    for (size_t event = 0; event < kEvents; ++event)
      if (handlers_.back().table[event]) heard_.set(event);
  }
  // Comes only after all plug-ins are entered, sorted and connected to events, so each can look up
  // the others from here.
  for (const Plugin& plugin : plugins_) plugin->Call(PLUGIN_CALLBACK(*plugin, PluginAllEntried));
  if (Hears(PluginEvent::ApplicationMessage) || Hears(PluginEvent::Idle)) WatchMessages();
}

void Plugins::UnloadPlugins() {
  // The watch goes first because its hooks call into the handlers that are cleared below.
  watch_.reset();
  // Each fountain shares ownership of its plug-in and would otherwise keep it loaded beyond the
  // clearing of `leaving`.
  for (TVXPluginFountain* fountain : fountains_) delete fountain;
  fountains_.clear();
  heard_.reset();
  handlers_.clear();
  DropPluginItems();
  // One may wait there for a thread of its own, which may be waiting for this one, and must not find a list half gone.
  std::vector<Plugin> leaving = std::exchange(plugins_, {});
  QSemaphore gone;
  // This thread is busy releasing the plug-ins, so another serves the calls that their threads
  // wait for. Each round waits up to 100 ms for the semaphore and then serves what has come in.
  // The release has to precede the join, or the loop would never end.
  std::thread server([&gone] {
    while (!gone.tryAcquire(1, 100)) ServeSynchronizedCalls();
  });
  leaving.clear();
  gone.release();
  server.join();
}

void Plugins::RegisterFountains(TEditorProps& props) {
  for (const Plugin& plugin : SelectPlugins(pfParser)) {
    // SelectPlugins also returns disabled plug-ins, so they are left out here.
    if (!plugin->Enabled()) continue;
    fountains_.push_back(new TVXPluginFountain(&props, plugin));
    fountains_.back()->Initialise();
  }
}

void Plugins::LoadSettings(TORVConfigFile& environment) {
  for (const Plugin& plugin : plugins_)
    if (const auto load = PLUGIN_CALLBACK(*plugin, PluginLoadSetting))
      plugin->Call(load, &plugin->SettingsIn(*environment.Top(), "Plugins"));
}

std::vector<Plugin> Plugins::SelectPlugins(uint32_t filter) const {
  std::vector<Plugin> selected;
  std::ranges::copy_if(plugins_, std::back_inserter(selected),
                       [=](const Plugin& plugin) { return (plugin->Filter & filter) == filter; });
  return selected;
}

TPluginBase* Plugins::FindByDllPrefix(std::string_view name) const {
  const auto found =
      std::ranges::find_if(plugins_, [&](const Plugin& plugin) { return SameText(plugin->GetDllPrefix(), name); });
  return found != plugins_.end() && (*found)->Enabled() ? found->get() : nullptr;
}

// Disabled plug-ins are found as well, so that errors can still be put down to them.
TPluginBase* Plugins::FindByAddress(const void* address) const {
  const auto found = std::ranges::find_if(plugins_, [&](const Plugin& plugin) { return plugin->IsKnownBy(address); });
  return found != plugins_.end() ? found->get() : nullptr;
}

}  // namespace vexlor
