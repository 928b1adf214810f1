/*
 * Keeps script functions in the layer's table by number: Retire files a number under unit and
 * name, where a later RegisterFuncId for the same pair finds it before trying freed or new ones.
 */
#include "script/symbols.h"

#include "script/layer.h"
#include "script/unit.h"

namespace vexlor::SessionInterpreter {

int TBaseFunc::IndexOfParam(std::string_view paramName) const {
  for (size_t i = 0; !paramName.empty() && i < params.size(); ++i)
    if (params[i].first == paramName) return static_cast<int>(i);
  return -1;
}

TEntriedFunc::TEntriedFunc(TInterpreter* owner, std::string functionName, Ref<TPoolLabel> entryLabel)
    : TBaseFunc(std::move(functionName)), unit(owner), entry(std::move(entryLabel)) {
  if (entry) entry->flags |= LABEL_KEEP;
}

void TEntriedFunc::RegisterFuncId() {
  TCentralInterpretativeLayer* layer = unit ? unit->GetLayer() : nullptr;
  if (!layer || id >= 0) return;
  const auto& remembered = layer->rememberedIds_[unit];
  if (const auto known = remembered.find(name); known != remembered.end()) {
    id = known->second;
  } else if (!layer->freeFuncIds_.empty()) {
    id = layer->freeFuncIds_.front();
    layer->freeFuncIds_.pop_front();
  } else {
    // Read before the table grows: with 7 entries the new id is 7.
    id = static_cast<int32_t>(layer->functions_.size());
    layer->functions_.push_back(nullptr);
  }
  layer->functions_[id] = this;
}

void TEntriedFunc::Retire() {
  TCentralInterpretativeLayer* layer = unit ? unit->GetLayer() : nullptr;
  if (layer && id >= 0) {
    layer->rememberedIds_[unit][name] = id;
    // Functions of one name can get the same remembered number; the entry of a later one stays.
    if (layer->GetFuncById(id) == this) layer->functions_[id] = nullptr;
  }
  // Cleared only now: the layer and the key above come from it.
  unit = nullptr;
  operationFound = 0;
}

}  // namespace vexlor::SessionInterpreter
