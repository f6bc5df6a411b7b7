// The prizes of the races against rivals.
#pragma once
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "leveldata/sheets/sheet_tables.h"

namespace vantorel {

struct RivalRewards {
    std::string event;                          // the id of its row in the calendar
    std::vector<EventsCommonRewardData> ranks;  // the first is for the winner
    std::vector<RewardDataType> startRewards;   // for starting the race
    RECORD(RivalRewards, event, ranks, startRewards)
};

struct RivalRewardFile {
    int duelMinutes = 30;  // how long a duel lasts
    std::vector<RivalRewards> races;
    RECORD(RivalRewardFile, duelMinutes, races)

    RivalRewards of(const std::string& event) const;  // no rewards for an unknown event
};

const RivalRewardFile& rivalRewards();  // assets/data/events/rivals.xml

}  // namespace vantorel
