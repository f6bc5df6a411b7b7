// The save keys of the team events.
#pragma once
#include "core/store/save_key.h"

namespace vantorel {

// Names the saved values of the team events and the least members or score they ask for;
// TeamTreasureScore is stored under a different text, which must stay for existing saves to be
// found.
struct TeamEventKeys {
    SAVE_KEYS(IsCurretlyRunningTeamTournamentEvent, TeamTournamentScore, TeamTournamentDataKey,
              TeamTournamentScore_Date)
    SAVE_KEYS(IsCurretlyRunningTeamTreasureEvent, TeamTreasureDataKey, TeamTreasureScore_Date)
    SAVE_KEY_NAMED(TeamTreasureScore, "TeamTrmScore")
    SAVE_KEYS(TeamQuestEvent)

    static constexpr int TeamTournamentEvent_RequiredMembers = 5;
    static constexpr int TeamTreasureRequiredScore = 10;
    static constexpr int TeamQuestEvent_RequiredMembers = 10;
};

}  // namespace vantorel
