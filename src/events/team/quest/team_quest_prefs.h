// A player's own state in the Team Quest. The save has it, and the user document publishes it for the team-mates.
#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/data/describe.h"
#include "records/players/published_field.h"

namespace vantorel {

struct TeamQuestPlayerPrefs {
    int64_t EventStartDate = 0;     // when its window began, in ticks
    int64_t EventFinishedDate = 0;  // 0 until the player has settled it
    std::string currentTeamID;
    std::vector<std::string> myDoneTasks;  // completed and claimed
    std::string myActiveTask;
    std::vector<int> myActiveTaskProgress;  // of each goal
    // Quests and chests.
    std::vector<std::string> myRewardCollectedIds, myRewardsToCollectIds;
    RECORD(TeamQuestPlayerPrefs, EventStartDate, EventFinishedDate, currentTeamID, myDoneTasks, myActiveTask,
           myActiveTaskProgress, myRewardCollectedIds, myRewardsToCollectIds)

    /// Returns nothing for an empty or unreadable text.
    static std::optional<TeamQuestPlayerPrefs> read(const std::string& json);
    /// True when both times are less than 26 hours apart, and so belong to the same window.
    bool isOfWindow(int64_t start) const;
    /// Takes over what another device has collected, and the progress of the running quest. If the devices have
    /// different quests, this one's goes on.
    void takeOver(const TeamQuestPlayerPrefs& other);
    /// True when this state is of the same window and team, and has all that the other one has collected.
    bool covers(const TeamQuestPlayerPrefs& other) const;
    /// Takes over which chests the player has opened in another team. Otherwise each team would pay for them again.
    void takeChests(const TeamQuestPlayerPrefs& other);

    bool isDone(const std::string& questId) const;
    bool isCollected(const std::string& id) const;
    bool isPending(const std::string& id) const;
    /// Offers a reward, unless it was collected. That reopens an event which the player has settled.
    void setPending(const std::string& id);
    void setCollected(const std::string& id);  // removes it from the pending ones
    void endActiveTask();                      // its progress is lost
};

/// The state in a player's document.
extern const Published<std::string> publishedQuest;

}  // namespace vantorel
