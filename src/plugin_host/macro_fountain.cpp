#include "plugin_host/macro_fountain.h"

#include <algorithm>
#include <utility>

#include "platform/errors.h"
#include "platform/text.h"
#include "script/run_watch.h"
#include "script/symbols.h"

namespace vexlor {

namespace {

// In the order of ParserStep.
constexpr std::array<const char*, psCount> labelNames = {"NEXT_TOKEN_PROC",
                                                         "TOKEN_TO_DRAWCOLOR_PROC",
                                                         "NORMAL_TOKEN_PROC",
                                                         "START_TOKEN_PROC",
                                                         "DOUBLE_QUOTATION_PROC",
                                                         "SINGLE_QUOTATION_PROC",
                                                         "SYMBOL_PROC",
                                                         "KANA_PROC",
                                                         "KANA_SYMBOL_PROC",
                                                         "DB_KANJI_PROC",
                                                         "DB_PROC",
                                                         "DB_SYMBOL_PROC",
                                                         "ANK_PROC",
                                                         "INTEGER_PROC",
                                                         "HEX_PROC",
                                                         "COMMENTER_PROC",
                                                         "CR_PROC",
                                                         "LF_PROC",
                                                         "TAB_PROC",
                                                         "EOF_PROC",
                                                         "RESERVED_WORD_PROC",
                                                         "INIT_METHOD_TABLE",
                                                         "URL_PROC",
                                                         "MAIL_PROC",
                                                         "BRACKET_PROC"};

bool HandsOnState(TInterpreter& unit, std::set<TInterpreter*>& visited) {
  if (!unit.GetPackages() || !visited.insert(&unit).second) return false;
  SessionInterpreter::TPackages& packages = *unit.GetPackages();
  for (const auto& function : packages.dllFunctions)
    if (std::ranges::any_of(stateFunctions, [&](std::string_view name) { return function->name.ends_with(name); }))
      return true;
  for (const SessionInterpreter::TUses* uses : {&packages.global.uses, &packages.local.uses, &packages.inlineUses})
    for (TInterpreter* used : uses->Units())
      if (HandsOnState(*used, visited)) return true;
  return false;
}

// Names what a label works on for as long as it runs.
class Working {
 public:
  explicit Working(MacroParserContext context) : before_(std::exchange(CurrentMacroParser(), context)) {}
  ~Working() { CurrentMacroParser() = before_; }
  Working(const Working&) = delete;

 private:
  const MacroParserContext before_;
};

}  // namespace

MacroParserContext& CurrentMacroParser() {
  static MacroParserContext context;
  return context;
}

TVXMacroFountain::TVXMacroFountain(QObject* owner, TInterpreter& unit, List list)
    : TVXFountain(owner), unit_(&unit), list_(std::move(list)) {
  for (int i = 0; i < psCount; ++i) labels_[i] = unit.FindLabel(labelNames[i]);
  std::set<TInterpreter*> visited;
  carriesState_ = HandsOnState(unit, visited);
}

void TVXMacroFountain::Initialise() {
  TVXFountain::Initialise();
  NotifyEvents.BeginUpdate();
  ReserveWordList.BeginUpdate();
  RunNamed("ENTRY");
  ReserveWordList.EndUpdate();
  NotifyEvents.EndUpdate();
}

void TVXMacroFountain::RunNamed(const char* name) {
  const Ref<TPoolLabel> label = unit_.get()->FindLabel(name);
  const Working working({.fountain = this});
  if (label) Run(*label);
}

bool TVXMacroFountain::Run(TPoolLabel& label) {
  if (!failed_.empty() && failed_.contains(&label)) return false;
  try {
    const SessionInterpreter::WatchedRun watched(SessionInterpreter::WatchedRun::Kind::Label);
    unit_.get()->Execute(label.position);
    return true;
  } catch (const Exception& error) {
    failed_.insert(&label);
    std::vector<std::string> lines = SplitLines(error.Message());
    lines.push_back(FromUnicode(u"イベント呼び出し元: ") + label.name + "(" + unit_.get()->GetFileName() + ")");
    list_(lines);
    return false;
  }
}

TPoolLabel* TVXMacroFountain::FindBound(const std::string& name) {
  TPoolLabel* const label = unit_.get()->FindLabel(name);
  if (!label && missing_.insert(name).second)
    list_({unit_.get()->GetFileName() + FromUnicode(u": 実行時エラー ラベル `") + name +
           FromUnicode(u"' が見つからない。")});
  return label;
}

std::unique_ptr<TFountainParser> TVXMacroFountain::NewParser() {
  return std::make_unique<TVXMacroFountainParser>(this);
}

bool TVXMacroFountainParser::RunProcedure(void* label) {
  const Working working({.fountain = &macro_, .parser = this});
  return macro_.Run(*static_cast<TPoolLabel*>(label));
}

TFountainColor* TVXMacroFountainParser::TokenToFountainColor() {
  drawColor = nullptr;
  TPoolLabel* const label = macro_.Label(psTokenToDrawColor);
  if (!label) return nullptr;
  const Working working({.fountain = &macro_, .parser = this});
  const char* const end = position;
  if (!macro_.Run(*label)) drawColor = nullptr;
  position = end;  // a question moves nothing
  return drawColor;
}

}  // namespace vexlor
