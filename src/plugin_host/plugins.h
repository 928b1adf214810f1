#pragma once

#include <bitset>
#include <memory>
#include <string>
#include <vector>

#include "documents/events.h"
#include "plugin_host/plugin.h"

namespace vexlor {

class MessageWatch;
class TEditorProps;
class TORVConfigFile;
class TVXPluginFountain;

// The linker takes the functions along for the sake of these calls.
void KeepPluginFunctions();
void KeepPluginActions();
// Menu items that plug-ins have left.
void DropPluginItems();

// All plug-ins: every .qzx file of the folder "Plugins" beside the program and of that in the user's data folder. Those
// of the kind pfEventHandler hear the program's events.
class Plugins : public PluginEvents {
 public:
  Plugins();
  ~Plugins() override;
  Plugins(const Plugins&) = delete;

  // Greets them all and then applies the exclusion, a list of names divided by ";". `window` is the main window.
  void LoadPlugins(const std::vector<std::string>& folders, const std::string& exclude, QWidget* window);
  void UnloadPlugins();
  // Makes a fountain of each parser plug-in.
  void RegisterFountains(TEditorProps& props);
  // Gives each the element of the environment settings that is its own.
  void LoadSettings(TORVConfigFile& environment);

  // By their kinds, then by their names; disabled ones and those that could not be loaded, too.
  const std::vector<Plugin>& LoadedPlugins() const { return plugins_; }
  // Those that are of all these kinds.
  std::vector<Plugin> SelectPlugins(uint32_t filter) const;
  // The first of that name, whatever its letter case; null also when it is disabled.
  TPluginBase* FindByDllPrefix(std::string_view name) const;
  // The one that this module, or function, belongs to.
  TPluginBase* FindByAddress(const void* address) const;

  // The functions for plug-ins work on these. Null when there are none.
  static Plugins* Running();

  bool Hears(PluginEvent event) const override { return heard_[static_cast<size_t>(event)]; }
  bool IsHandling() const override { return depth_ > 0; }
  void Raise(PluginEvent event) override;
  void Raise(PluginEvent event, TEditor& editor) override;
  void Raise(PluginEvent event, TEditor& editor, const EditorMouse& mouse) override;
  void Raise(PluginEvent event, TMDIChildWrapper& document) override;
  void Raise(PluginEvent event, std::uint16_t& key, std::uint8_t shift) override;
  void Raise(PluginEvent event, char& character) override;
  void Raise(PluginEvent event, int index) override;
  void Raise(PluginEvent event, TORVConfigFile* desktop, TORVConfigFile* project) override;
  void Raise(PluginEvent event, const std::string& file, std::string& backup) override;
  bool MessageBefore(TEditor* editor, InputMessage& message) override;
  void MessageAfter(TEditor* editor, InputMessage& message) override;
  int FindError(int startRow) override;

 private:
  static constexpr size_t kEvents = sizeof(published::PluginEventTable) / sizeof(void*);
  struct EventHandler {
    Plugin plugin;
    void* table[kEvents];
  };
  void WatchMessages();
  // Calls the function that each plug-in has for the event, until `stop` says so.
  template <class... A>
  void Tell(PluginEvent event, A... arguments) {
    TellUntil([] { return false; }, event, arguments...);
  }
  template <class Stop, class... A>
  void TellUntil(Stop stop, PluginEvent event, A... arguments);

  std::vector<Plugin> plugins_;
  std::vector<EventHandler> handlers_;
  std::bitset<kEvents> heard_;
  int depth_ = 0;  // of handlers that cause further events
  bool tooDeep_ = false;
  std::vector<TVXPluginFountain*> fountains_;
  std::unique_ptr<MessageWatch> watch_;
};

}  // namespace vexlor
