// Template units: a unit whose head names parameters stands for many, one for each list of arguments that scripts ask
// for. Each is made from the template's text, with the arguments in place of the parameters.

#include <algorithm>

#include "platform/text.h"
#include "script/compiler/lexer.h"
#include "script/layer.h"
#include "script/unit.h"

namespace vexlor::SessionInterpreter {

// List with int and str gives List<int,str>. With no arguments it is List<>, the name under which
// InstantiateTemplates looks for the template itself.
std::string TCentralInterpretativeLayer::MakeTemplateUnitName(const std::string& name,
                                                              const std::vector<std::string>& args) {
  std::string text = name + "<";
  for (size_t i = 0; i < args.size(); ++i) text += (i ? "," : "") + args[i];
  return text + ">";
}

void TCentralInterpretativeLayer::AddTemplateRequest(const std::string& name, const std::vector<std::string>& args) {
  const auto [begin, end] = templateRequests_.equal_range(name);
  if (std::none_of(begin, end, [&](const auto& request) { return request.second == args; }))
    templateRequests_.emplace(name, args);
}

TInterpreter* TCentralInterpretativeLayer::SearchTemplateInstance(const std::string& name,
                                                                  const std::vector<std::string>& args) const {
  return SearchInterpreter(MakeTemplateUnitName(name, args));
}

void TCentralInterpretativeLayer::ClearTemplateRequests() {
  templateRequests_.clear();
}

namespace {

bool IsLetter(char c) {
  return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_';
}

bool IsDigit(char c) {
  return c >= '0' && c <= '9';
}

// Puts the arguments into the text of a template, line by line.
class Substitution {
 public:
  Substitution(std::map<std::string, std::string, std::less<>> arguments, std::string suffix)
      : arguments_(std::move(arguments)), suffix_(std::move(suffix)) {}

  // Each turn handles the piece from begin to i and appends it unchanged, unless it has put
  // something else there and continues. Comments, raw text and the head may go on over several
  // lines, so one Substitution takes the lines of one source in order.
  void Rewrite(std::string& line) {
    std::string result;
    for (size_t i = 0; i < line.size();) {
      const size_t begin = i;
      if (inComment_) {
        const size_t end = line.find("*/", i);
        inComment_ = end == std::string::npos;
        i = inComment_ ? line.size() : end + 2;
      } else if (!rawEnd_.empty()) {
        const size_t end = line.find(rawEnd_, i);
        i = end == std::string::npos ? line.size() : end + rawEnd_.size();
        if (end != std::string::npos) rawEnd_.clear();
      } else if (const size_t opener = RawTextOpener(line, i)) {
        // For R"ab( the opener is 5 long, its delimiter the 2 characters from i + 2, and the text
        // ends at )ab".
        rawEnd_ = ")" + line.substr(i + 2, opener - 3) + "\"";
        i += opener;
      } else if (line.compare(i, 2, "//") == 0) {
        i = line.size();
      } else if (line.compare(i, 2, "/*") == 0) {
        inComment_ = true;
        // Both characters are passed, so the star can't count again as the start of the closing
        // sign.
        i += 2;
      } else if (line[i] == '"' || line[i] == '\'') {
        i = EndOfText(line, i);
      } else if (inHead_ && line[i] == '<') {
        // The head names the new unit; its parameters, over however many lines, are gone.
        result += suffix_;
        inHead_ = false;
        // The < is not passed yet: the next turn blanks it with the rest. With T as int, unit
        // List<T> gets the suffix behind List and three blanks.
        inParameters_ = true;
        continue;
      } else if (inParameters_) {
        inParameters_ = line[i++] != '>';
        result += ' ';
        continue;
      } else if (IsLetter(line[i])) {
        while (i < line.size() && (IsLetter(line[i]) || IsDigit(line[i]))) ++i;
        const std::string_view word = std::string_view(line).substr(begin, i - begin);
        if (word == "unit") inHead_ = true;
        if (const auto argument = arguments_.find(word); argument != arguments_.end() && word != "unit") {
          // The blanks keep the argument apart from its neighbours. It is not looked at again, so
          // an argument that spells another parameter's name stays as it is.
          result += " " + argument->second + " ";
          continue;
        }
      } else {
        i += CharacterLength(line, i);
        // A number takes the letters behind it along.
        if (IsDigit(line[begin]))
          while (i < line.size() && (IsLetter(line[i]) || IsDigit(line[i]))) ++i;
      }
      result.append(line, begin, i - begin);
    }
    line = std::move(result);
  }

 private:
  // Gives the index behind the closing quote, which must be the kind that opened the text; a
  // character after a backslash can't close it. Unfinished text ends with the line.
  static size_t EndOfText(const std::string& line, size_t begin) {
    size_t i = begin + 1;
    while (i < line.size() && line[i] != line[begin]) {
      if (line[i] == '\\') ++i;
      i += std::max<size_t>(CharacterLength(line, i), 1);
    }
    return std::min(i + 1, line.size());
  }

  const std::map<std::string, std::string, std::less<>> arguments_;
  const std::string suffix_;
  bool inComment_ = false;
  std::string rawEnd_;  // of the raw text that it is in
  bool inHead_ = false;
  bool inParameters_ = false;
};

}  // namespace

// Makes a unit for each request that has none yet and adds it to `created`. A missing template
// gives false but doesn't keep the other requests from being served; requests stay, so a later
// call can make up for it.
bool TCentralInterpretativeLayer::InstantiateTemplates(std::vector<TInterpreter*>& created) {
  bool complete = true;
  for (const auto& [name, args] : templateRequests_) {
    if (SearchTemplateInstance(name, args)) continue;
    TInterpreter* origin = SearchInterpreter(name + "<>");
    if (!origin || !origin->templateSource) {
      complete = false;
      continue;
    }
    std::map<std::string, std::string, std::less<>> arguments;
    // Surplus arguments count for the unit's name only; parameters without an argument keep their
    // names in the text.
    const int count = std::min(static_cast<int>(args.size()), origin->GetTemplateArgCount());
    // An argument of -1 becomes (-1), so that a sign before the parameter doesn't meet the one in
    // the argument.
    for (int i = 0; i < count; ++i)
      arguments.emplace(origin->GetTemplateArgs(i), args[i][0] == '-' ? "(" + args[i] + ")" : args[i]);
    Substitution substitution(std::move(arguments), Quoted(MakeTemplateUnitName("", args)));
    std::vector<std::string> source = *origin->templateSource;
    for (std::string& line : source) substitution.Rewrite(line);

    TInterpreter* unit = NewInterpreter();
    unit->MakePackages();
    unit->SetTemplateSource(&source);
    unit->unitName = MakeTemplateUnitName(name, args);  // whoever asks again finds it
    unit->fileName = origin->GetFileName();
    // Rewriting keeps the number of lines, so the places are those in the template's file.
    unit->firstLine = unit->lineOffset = origin->firstLine;
    unit->lastLine = origin->lastLine;
    unit->templateKind = 2;
    created.push_back(unit);
  }
  return complete;
}

}  // namespace vexlor::SessionInterpreter
