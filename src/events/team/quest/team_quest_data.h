// The quests, chests and prizes of the Team Quest: assets/data/events/team/quest.xml.
#pragma once
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/assets/picture_name.h"
#include "leveldata/sheets/sheet_tables.h"

namespace vantorel {

struct TeamSingleQuestData {
    std::string questInfoString;  // in English; {0}, {1} ... are the amounts of its goals
    int starRewardOfQuest = 1;    // for the team
    RewardDataType questReward;   // paid as coins
    int totalNumberOfTasks = 5;   // how many members may take it
    std::vector<TaskSingleQuestGoalData> goals;
    RECORD(TeamSingleQuestData, questInfoString, starRewardOfQuest, questReward, totalNumberOfTasks, goals)

    int TotalTarget() const;
    std::string InfoString() const;  // in the player's language
};

struct TeamQuestCheckPointRewardData {
    int Index = 0;        // its number in the settings sheet
    int goalToReach = 0;  // the team's stars
    std::vector<RewardDataType> rewards;
    RECORD(TeamQuestCheckPointRewardData, Index, goalToReach, rewards)
};

struct TeamQuestData {
    std::vector<TeamSingleQuestData> quests;
    std::vector<TeamQuestCheckPointRewardData> chests;  // with rising goals
    std::vector<RewardDataType> firstRankRewards;       // for the best members, with the last chest
    RECORD(TeamQuestData, quests, chests, firstRankRewards)

    // Stored ids: "TeamQuest_1" is the first quest, and "TeamQuest_Chest_1" the first chest.
    static std::string GetQuestIDOf(size_t index) { return "TeamQuest_" + std::to_string(index + 1); }
    static std::string GetChestRewardIDOf(size_t index) { return "TeamQuest_Chest_" + std::to_string(index + 1); }
    int GetQuestIndex(const std::string& id) const;                      // -1 for an unknown id
    const TeamSingleQuestData* GetQuestOf(const std::string& id) const;  // null for an unknown id
};

/// Returns the table, with the chests and prizes of a downloaded settings sheet.
TeamQuestData teamQuestData();

/// Returns the picture of a goal.
PictureName goalPicture(EventGoalTarget);

}  // namespace vantorel
