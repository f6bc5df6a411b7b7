// The names under which some events store their values.
#pragma once
#include <string>

#include "core/vantorel.h"

namespace vantorel {

/// Use state<EventKeys>(). When an event starts, its key becomes the name that the calendar gives it.
struct EventKeys {
    std::string TeamTournamentEvent = "TeamTournamentEvent";
    std::string TeamTreasureEvent = "TeamTreasureEvent";
    std::string KeyLeagueEvent = "KeyLeagueEvent";
    std::string CarRaceEvent = "CarRaceEvent";
    std::string SpringSeasonEvent = "SpringSeasonEvent";
    std::string LikeTizzoEvent = "LikeTizzoEvent";
    std::string LightningClashEvent = "LightningClashEvent";
    std::string FrozenQuestEvent = "FrozenQuestEvent";
};

}  // namespace vantorel
