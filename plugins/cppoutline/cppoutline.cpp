/* Finds the headings of C, C++, C# and Java sources, with a page of settings for each kind of files. */
#include "../plugin_kit.h"
#include "outline.h"
#include "settings_panel.h"

namespace {

Words SplitWords(const std::string& list) {
  Words words;
  // With "class; struct" the first turn takes 0 to 5 and the second 6 to 13, the length; then
  // start is 14 and the loop ends. Empty words, as behind a last semicolon, are left out.
  for (std::size_t start = 0; start <= list.size();) {
    // Without a further semicolon find gives npos, which min turns into the length, so end + 1
    // can't wrap around to 0.
    const std::size_t end = std::min(list.find(';', start), list.size());
    std::size_t first = start, last = end;
    while (first < last && static_cast<unsigned char>(list[first]) <= ' ') ++first;
    while (first < last && static_cast<unsigned char>(list[last - 1]) <= ' ') --last;
    if (first < last) words.insert(list.substr(first, last - first));
    start = end + 1;
  }
  return words;
}

Outline::Options ReadOptions(VXConfig* settings) {
  Outline::Options options;
  // The switches take the values that Options starts with as defaults, while the lists bring
  // theirs along in the table.
  for (const Switch& each : Switches())
    options.*each.option = _INTERFACE_ConfigReadBool(settings, each.name, options.*each.option);
  for (const WordList& each : WordLists())
    options.*each.option = SplitWords(kit::ReadString(settings, each.name, each.usual));
  return options;
}

}  // namespace

void _CALLBACK_PluginEntryPoint(uint32_t version, PluginInfo* info) {
  kit::Introduce(version, info, pfWordHeader, "C/C++派生系見出し検出", "1.6",
                 "C/C++/C#/Java 互換のワードヘッダ簡易見出し検出");
  kit::Need({EDITOR_FUNCTION(ConfigReadBool), EDITOR_FUNCTION(ConfigWriteBool), EDITOR_FUNCTION(ConfigReadString),
             EDITOR_FUNCTION(ConfigWriteString), EDITOR_FUNCTION(WordHeaderEntry),
             EDITOR_FUNCTION(WordHeaderCommenterProc)});
}

void _CALLBACK_PluginAllEntried(void) {
  kit::ReportErrors();
}

void* _CALLBACK_WordHeaderBeginRecognize(uint32_t id, VXConfig* settings, VXDocument*) {
  // The editor holds the Outline as its state and passes it to the calls below, until EndRecognize
  // deletes it. The id is captured by value, since the callbacks outlive this call.
  return new Outline(
      ReadOptions(settings),
      [id](int row, const std::string& text) { _INTERFACE_WordHeaderEntry(id, row, text.c_str()); },
      [id](int row, int byte) { _INTERFACE_WordHeaderCommenterProc(id, row, byte); });
}

void _CALLBACK_WordHeaderRecognize(uint32_t, int32_t line, void* state, const char* text) {
  if (state) static_cast<Outline*>(state)->Line(line, text);
}

void _CALLBACK_WordHeaderEndRecognize(uint32_t, void* state) {
  // A null state needs no test here, as delete does nothing with it.
  delete static_cast<Outline*>(state);
}

void _CALLBACK_WordHeaderEnterSetting(void* panel, VXConfig* settings) {
  EnterSettings(static_cast<QWidget*>(panel), settings);
}

void _CALLBACK_WordHeaderLeaveSetting(void*, VXConfig* settings) {
  LeaveSettings(settings);
}
