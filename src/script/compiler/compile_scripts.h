#pragma once

#include <deque>
#include <map>
#include <string>
#include <string_view>
#include <vector>

// The way from source text to code. TInterpreter::YYParse prepares and finishes a unit; the parse driver reads it.
namespace vexlor::SessionInterpreter {

class TCentralInterpretativeLayer;
class TInterpreter;

// Parses one unit through TInterpreter::YYInput. Errors are compile messages of the unit, never thrown.
void parseunit(TInterpreter& unit, const std::string& inlineUses);

// The lines of a script file, whatever character code it is in.
std::vector<std::string> SourceLines(std::string_view bytes);

// Compiles and links the scripts of a layer: first CompileStrings, CompileFile or CompileBytes for every text; Compile
// when one of them was false; then Link.
class TCompiler {
 public:
  explicit TCompiler(TCentralInterpretativeLayer& layer, std::string inlineUses = {})
      : layer_(layer), inlineUses_(std::move(inlineUses)) {}

  // A text may hold several units. The lines must stay as they are while the compiler lives. True when all units
  // compiled; the new ones are added to `created`.
  bool CompileStrings(const std::string& fileName, const std::vector<std::string>& lines,
                      std::vector<TInterpreter*>* created = nullptr);
  bool CompileFile(const std::string& fileName, std::vector<TInterpreter*>* created = nullptr);
  bool CompileBytes(const std::string& fileName, std::string_view bytes, std::vector<TInterpreter*>* created = nullptr);

  // Compiles what isn't compiled yet. Units may need each other in circles, stand before those that they need, and ask
  // for instances of templates: each is compiled again until those that it needs look the same as when it was compiled.
  // Also false when nothing was put off. With `ownOnly` the units of others stay as they are: then it says whether this
  // compiler's units can run, whatever else is broken in the layer.
  bool Compile(std::vector<TInterpreter*>* created = nullptr, bool ownOnly = false);

  // Binds the units to each other and starts them. False when one refers to something that is gone.
  bool Link();

  std::vector<std::string> messages;

 private:
  // What is known of a unit while all are compiled. The times count compilations.
  struct Progress {
    std::string outlook;  // what other units can see of it
    int changed = 0;      // when that became different
    int compiled = 0;
    std::vector<std::string> messages;  // of the last time
  };

  bool CompileUnit(TInterpreter& unit, std::vector<std::string>& errors);
  bool MakeTemplateInstances(std::vector<TInterpreter*>* created);
  bool IsOutdated(const TInterpreter& unit);

  TCentralInterpretativeLayer& layer_;
  std::string inlineUses_;
  // The units that came from here, with their texts; null for instances of templates.
  std::map<TInterpreter*, const std::vector<std::string>*> sources_;
  std::deque<std::vector<std::string>> loaded_;
  std::map<const TInterpreter*, Progress> progress_;
};

}  // namespace vexlor::SessionInterpreter
