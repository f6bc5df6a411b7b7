// Parses what follows `expect` and `until` in a script.
#pragma once
#include <functional>

#include "engine/script/commands.h"

namespace engine {

struct ParsedCondition {
    /// Throws ScriptError when a lookup error could otherwise pass for success, as in `no Misspelt`.
    std::function<ConditionResult()> test;
    size_t end;  // the index of the first argument after the condition
};

/// Accepts `OBJECT`, `no OBJECT`, `no PREFIX:NAME`, `VALUE OPERATOR TEXT` and the conditions that modules have added.
ParsedCondition parseCondition(const Arguments&);

}  // namespace engine
