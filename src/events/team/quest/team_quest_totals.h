// How the player's team stands in the Team Quest. It is summed up anew from the members' states whenever a screen needs
// it.
#pragma once
#include <string>
#include <vector>

#include "events/team/quest/team_quest_data.h"
#include "events/team/quest/team_quest_prefs.h"
#include "records/players/lb_user_detail.h"

namespace vantorel {

/// Who has taken a quest.
struct TeamQuestSinglQuestCalculationData {
    std::vector<std::string> completedQuestByParticipants{}, runningQuestByParticipants{};  // the members' ids
    int totalQuestsNumber = 0;                                                              // its places

    int taken() const { return int(completedQuestByParticipants.size() + runningQuestByParticipants.size()); }
    bool CanTakeQuest() const { return taken() < totalQuestsNumber; }
    std::string takenText() const;  // "3/5 taken", in the player's language
};

struct TeamQuestParticipant {
    Player player;
    int quests = 0, stars = 0;  // claimed, and earned with them
};

struct TeamQuestEventCalculationData {
    std::vector<TeamQuestParticipant> eventAllParticipants;  // the members, in the order of the directory
    int totalStarsCollected = 0;
    std::vector<TeamQuestSinglQuestCalculationData> quests;

    /// Counts the members' states of the window in which the player's own began.
    static TeamQuestEventCalculationData of(const TeamQuestPlayerPrefs& own, const TeamQuestData&);

    /// Returns the members with the most stars first. With `onlyPaid`, those who have claimed no quest are missing.
    std::vector<TeamQuestParticipant> ranked(bool onlyPaid = false) const;
    /// Returns the player's rank among the paid members, from 1, or 0 for somebody who has claimed no quest.
    int rankOf(const std::string& playerId) const;
};

}  // namespace vantorel
