/*
 * Stores what a won level has earned and decides whether the running level counts for the timed
 * events.
 */
#include "progression/ending/level_won.h"

#include "core/session/always_alive_script.h"
#include "core/session/static_game_variables.h"
#include "core/store/my_db.h"

namespace vantorel {

void payForLevel(const WonLevel& won) {
    MyDB::SaveRewardData(RewardType::Coin, won.coins);
    MyDB::SaveRewardData(RewardType::Diamond, won.diamonds);
}

bool countsForEvents() {
    const auto& chosen = AlwaysAliveScript::instance;
    // With no AlwaysAliveScript there is no chosen level to rule out, so the bonus flag alone
    // decides.
    return !state<StaticGameVariables>().BonusLevelOn &&
           (!chosen || (!chosen->IsExtraShiftLevel && !chosen->IsBuildEvent));
}

}  // namespace vantorel
