/*
 * Takes the pace of generated rivals from the recorded times of this player.
 */
#include "core/session/global_variable.h"

#include "core/time/game_time_record.h"
#include "engine/scene/game.h"

namespace vantorel {

int GlobalVariable::BotScoreIncreaseBaseTimer() { return state<GameTimeRecord>().GetUserProgressAverage(); }

}  // namespace vantorel
