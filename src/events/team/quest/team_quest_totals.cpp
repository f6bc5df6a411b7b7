/*
 * Builds the team's standing from the states of its members, with no stored total. Each call of
 * of() goes through all members and sorts each quest into done, running or neither, adding up
 * stars on the way. The ranking and rankOf work on copies of that result, so the totals stay as
 * they were.
 */
#include "events/team/quest/team_quest_totals.h"

#include <algorithm>

#include "social/data/current_team.h"
#include "social/data/current_user.h"
#include "social/data/directory.h"
#include "ui/language/localization.h"

namespace vantorel {

std::string TeamQuestSinglQuestCalculationData::takenText() const {
    return GetLocalizedString("{0}/{1} is taken", taken(), totalQuestsNumber);
}

TeamQuestEventCalculationData TeamQuestEventCalculationData::of(const TeamQuestPlayerPrefs& own,
                                                                const TeamQuestData& data) {
    TeamQuestEventCalculationData totals;
    for (const TeamSingleQuestData& quest : data.quests)
        totals.quests.push_back({.totalQuestsNumber = quest.totalNumberOfTasks});
    for (const Player& player : CurrentTeam::GetMembers()) {
        TeamQuestParticipant member{.player = player};
        const auto published = TeamQuestPlayerPrefs::read(publishedQuest.of(*player));
        const bool isOwn = CurrentUser::isMe(player->ID);
        // The player's own state comes from the caller, as the published one may lag behind. A
        // member whose state is absent or unreadable counts with an empty one.
        const TeamQuestPlayerPrefs state = isOwn ? own : published.value_or(TeamQuestPlayerPrefs());
        // A state from another window adds no quests or stars, but its member is still listed
        // below with zeros.
        if (state.isOfWindow(own.EventStartDate)) {
            for (size_t i = 0; i < data.quests.size(); i++) {
                const std::string id = TeamQuestData::GetQuestIDOf(i);
                // Done is checked before running, so a quest never counts twice for one member.
                if (state.isDone(id)) {
                    member.quests++;
                    member.stars += data.quests[i].starRewardOfQuest;
                    totals.quests[i].completedQuestByParticipants.push_back(player->ID);
                } else if (state.myActiveTask == id) {
                    totals.quests[i].runningQuestByParticipants.push_back(player->ID);
                }
            }
        }
        totals.totalStarsCollected += member.stars;
        totals.eventAllParticipants.push_back(member);
    }
    return totals;
}

std::vector<TeamQuestParticipant> TeamQuestEventCalculationData::ranked(bool onlyPaid) const {
    std::vector<TeamQuestParticipant> members = eventAllParticipants;
    // This goes by claimed quests, not by stars, so a member whose quests gave no stars stays in.
    if (onlyPaid) std::erase_if(members, [](const TeamQuestParticipant& member) { return member.quests == 0; });
    // Devices load the members in different orders, but must agree on the ranks of equal ones.
    std::ranges::sort(members, {}, [](const TeamQuestParticipant& member) { return member.player->ID; });
    sortBestFirst(members, [](const TeamQuestParticipant& member) { return member.stars; });
    return members;
}

int TeamQuestEventCalculationData::rankOf(const std::string& playerId) const {
    const std::vector<TeamQuestParticipant> members = ranked(true);
    const auto found = std::ranges::find_if(members, [&](const auto& member) { return member.player->ID == playerId; });
    // Ranks start at 1. The result 0 means that the player has claimed no quest or isn't in the
    // team, so callers must check for it before using the rank as an index.
    return found == members.end() ? 0 : int(found - members.begin()) + 1;
}

}  // namespace vantorel
