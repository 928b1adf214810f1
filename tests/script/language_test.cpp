// Runs the scripts in language/. Each shows one feature of the language and says itself what comes of it:
//
//   print(str(1 + 2));  //> 3                      a line of output
//   x = 1.5;            //! エラー ...              a message for this line, also at run time
//   goto nowhere;       //!! エラー ...             a message without a line
//
// "//!" may follow itself. A file may hold several units; all that compile are run at their label ENTRY.
#include <gtest/gtest.h>

#include <filesystem>

#include "places.h"
#include "platform/errors.h"
#include "platform/read_file.h"
#include "platform/text.h"
#include "script/compiler/compile_scripts.h"
#include "script/layer.h"
#include "script/native.h"
#include "script/unit.h"

namespace vexlor::SessionInterpreter {
namespace {

std::string output;

void Print(TCentralInterpretativeLayer& layer) {
  output += ToUtf8(layer.GetStackVar(0).Text()) + "\n";
}

// What is only in the first list, line by line.
std::string Without(std::vector<std::string> lines, std::vector<std::string> others) {
  std::sort(lines.begin(), lines.end());
  std::sort(others.begin(), others.end());
  std::vector<std::string> rest;
  std::set_difference(lines.begin(), lines.end(), others.begin(), others.end(), std::back_inserter(rest));
  std::string text;
  for (const std::string& line : rest) text += line + "\n";
  return text;
}

// "name(12): text" becomes "12: text".
std::string Place(const std::string& message) {
  std::string text = message.substr(0, message.find("\r\n"));
  size_t open = text.find_first_of("(:");
  if (open != text.npos && text[open] == '(') return text.substr(open + 1).replace(text.find(')') - open - 1, 1, "");
  return open == text.npos ? text : "0" + text.substr(open);
}

class Language : public testing::TestWithParam<std::filesystem::path> {};

TEST_P(Language, DoesWhatTheScriptSays) {
  AddProgramFunction("_RESERVED_print", Print);
  output.clear();
  std::vector<std::string> lines = SourceLines(ReadWholeFile(FromUtf8(GetParam().string())));
  std::string expectedOutput;
  std::vector<std::string> expectedMessages, messages;
  for (size_t i = 0; i < lines.size(); ++i) {
    std::string line = ToUtf8(lines[i]);
    if (size_t mark = line.find("//> "); mark != line.npos) expectedOutput += line.substr(mark + 4) + "\n";
    for (size_t mark = line.find("//!"); mark != line.npos;) {
      size_t next = line.find("//!", mark + 4);
      bool placed = line[mark + 3] != '!';
      size_t begin = mark + (placed ? 4 : 5);
      std::string text = line.substr(begin, next - begin);
      text.erase(text.find_last_not_of(' ') + 1);
      expectedMessages.push_back((placed ? std::to_string(i + 1) : "0") + ": " + text);
      mark = next;
    }
  }

  TCentralInterpretativeLayer layer;
  TCompiler compiler(layer);
  if (!compiler.CompileStrings("script", lines)) compiler.Compile();
  compiler.Link();
  for (const std::string& message : compiler.messages) {
    std::string text = ToUtf8(message);
    if (text.find(": ユニット ") == text.npos) messages.push_back(Place(text));
  }
  for (TInterpreter* unit : std::vector(layer.Units())) {
    if (!(unit->state & UNIT_RESOLVED) || unit->state & UNIT_OBJECTIFIED || unit->templateKind == 1) continue;
    try {
      unit->ExecuteCodeAt("ENTRY");
    } catch (const Exception& exception) {
      messages.push_back(Place(ToUtf8(exception.Message())));
    }
  }
  EXPECT_TRUE(output == expectedOutput) << "printed:\n" << output << "expected:\n" << expectedOutput;
  std::string missing = Without(expectedMessages, messages), wrong = Without(messages, expectedMessages);
  EXPECT_TRUE(missing.empty() && wrong.empty()) << "not said:\n" << missing << "said without need:\n" << wrong;
}

std::vector<std::filesystem::path> Scripts() {
  std::vector<std::filesystem::path> scripts;
  for (const auto& entry : std::filesystem::directory_iterator(SOURCE_FOLDER "/tests/script/language"))
    scripts.push_back(entry.path());
  std::sort(scripts.begin(), scripts.end());
  return scripts;
}

INSTANTIATE_TEST_SUITE_P(, Language, testing::ValuesIn(Scripts()),
                         [](const auto& script) { return script.param.stem().string(); });

}  // namespace
}  // namespace vexlor::SessionInterpreter
