#include "progression/ending/level_won.h"

#include "core/session/always_alive_script.h"
#include "core/session/static_game_variables.h"

namespace vantorel {

bool countsForEvents() {
    const auto& chosen = AlwaysAliveScript::instance;
    return !state<StaticGameVariables>().BonusLevelOn &&
           (!chosen || (!chosen->IsExtraShiftLevel && !chosen->IsBuildEvent));
}

}  // namespace vantorel
