/* Tells other plug-ins where addresses stand in a text: they find it by its name and call the functions below.
   Every word of a row asks: nothing here may look at the whole rest of the row. */
#include <algorithm>
#include <cstring>
#include <set>
#include <string_view>

#include "../plugin_kit.h"

namespace {

bool IsLetterOrDigit(char c) {
  return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9');
}

std::string protocols = "file;ftp;http;https;mailto"; /* as the user writes them */
std::set<std::string, std::less<>> names;

void ReadNames() {
  names.clear();
  std::string name;
  for (const char c : protocols + ';') {
    if (c == ';') {
      if (!name.empty()) names.insert(name);
      name.clear();
    } else if (IsLetterOrDigit(c) || c == '_') {
      name += c;
    }
  }
}

/* Up to a blank, a bracket, a quotation mark or a character that isn't ASCII. */
int32_t AddressLength(const char* text, std::string_view furtherEnds) {
  const auto ends = [=](char c) {
    return static_cast<signed char>(c) <= ' ' || std::string_view("<>()[]\"'").find(c) != std::string_view::npos ||
           furtherEnds.find(c) != std::string_view::npos;
  };
  const char* end = text;
  while (!ends(*end)) ++end;
  return static_cast<int32_t>(end - text);
}

int32_t TakeToken(VXParser* parser, uint8_t kind, int32_t (*lengthOf)(const char*)) {
  _INTERFACE_ParserSetCurrentToken(parser, kind);
  const char** const place = _INTERFACE_ParserGetCurrentPtrRef(parser);
  const int32_t length = lengthOf(*place);
  *place += length;
  return length;
}

}  // namespace

#define EXPORT extern "C" __attribute__((visibility("default")))

EXPORT int32_t CheckUrlPtr(const char* text) {
  return std::ranges::any_of(names, [=](const std::string& name) {
    return std::strncmp(text, name.c_str(), name.size()) == 0 && text[name.size()] == ':';
  });
}

EXPORT int32_t UrlProcPtr(const char* text) {
  return AddressLength(text, "");
}

EXPORT int32_t CheckMailPtr(const char* text) {
  const char* end = text;
  const char* const far = text + 256; /* no name is as long as that */
  while (end < far &&
         (IsLetterOrDigit(*end) || (*end && std::string_view("#$%-._").find(*end) != std::string_view::npos)))
    ++end;
  return *end == '@' && end > text;
}

EXPORT int32_t MailProcPtr(const char* text) {
  return AddressLength(text, ",;");
}

EXPORT int32_t _INTERFACE_ProtocolIsUrl(const char* text) {
  return CheckUrlPtr(text);
}
EXPORT int32_t _INTERFACE_ProtocolIsMail(const char* text) {
  return CheckMailPtr(text);
}
/* The address at the scan position becomes the current token; they give its length. */
EXPORT int32_t _INTERFACE_ProtocolUrlProc(VXParser* parser) {
  return TakeToken(parser, tokUrl, UrlProcPtr);
}
EXPORT int32_t _INTERFACE_ProtocolMailProc(VXParser* parser) {
  return TakeToken(parser, tokMail, MailProcPtr);
}

void _CALLBACK_PluginEntryPoint(uint32_t version, PluginInfo* info) {
  ReadNames();
  kit::Introduce(version, info, 0, "linkspot", "1.0", "汎用パーサー用 linkspot プロトコル判別ルーチン");
  kit::Need({EDITOR_FUNCTION(ParserSetCurrentToken), EDITOR_FUNCTION(ParserGetCurrentPtrRef),
             EDITOR_FUNCTION(ConfigReadString), EDITOR_FUNCTION(ConfigWriteString), EDITOR_FUNCTION(PathEditDlg),
             EDITOR_FUNCTION(VXStringCreate), EDITOR_FUNCTION(VXStringDestroy), EDITOR_FUNCTION(VXStringGetCStr)});
}

void _CALLBACK_PluginAllEntried(void) {
  kit::ReportErrors();
}

void _CALLBACK_PluginLoadSetting(VXConfig* settings) {
  protocols = kit::ReadString(settings, "Protocols", protocols);
  ReadNames();
}

int32_t _CALLBACK_PluginSettingDialog(void*, VXConfig* settings) {
  VXString* const list = _INTERFACE_VXStringCreate(protocols.c_str(), 0);
  const int32_t changed = _INTERFACE_PathEditDlg(kit::Text("プロトコルリスト").c_str(), list, 0) == 1;
  if (changed) _INTERFACE_ConfigWriteString(settings, "Protocols", _INTERFACE_VXStringGetCStr(list));
  _INTERFACE_VXStringDestroy(list);
  return changed;
}
