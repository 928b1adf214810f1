#include "script/check.h"

#include "platform/text.h"

namespace vexlor::SessionInterpreter {

void ThrowCheck(std::string_view function, const char* file, int line, std::u16string_view message) {
  std::string text = FromUnicode(u"コードが不完全であるため、プログラム実行を中断しました。\n\n  FUNC: ");
  text += function;
  text += "\n  FILE: ";
  text += file;
  text += "\n  LINE: " + std::to_string(line) + "\n   MSG: " + FromUnicode(message);
  throw EScriptCheck(text);
}

std::string ReasonOf(const Exception& error) {
  constexpr std::string_view kReason = "   MSG: ";
  const std::string& text = error.Message();
  const size_t at = dynamic_cast<const EScriptCheck*>(&error) ? text.find(kReason) : text.npos;
  if (at == text.npos || text.find("Assertion: ", at) != text.npos) return text;
  return text.substr(at + kReason.size());
}

void ThrowStackOverflow() {
  throw EStackOverflow(FromUnicode(u"スタックオーバーフローによりプロセスを中断しました。"));
}

}  // namespace vexlor::SessionInterpreter
