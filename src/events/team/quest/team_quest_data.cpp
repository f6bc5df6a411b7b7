/*
 * Supplies the quest table and answers questions about it. teamQuestData takes the game's own
 * table and lays a downloaded sheet over it, anew at each call; ids are turned into quests by
 * their position in that table. goalPicture stands apart and maps a kind of goal to its picture.
 */
#include "events/team/quest/team_quest_data.h"

#include <algorithm>
#include <utility>

#include "engine/assets/resource.h"
#include "events/framework/sheet_targets.h"
#include "leveldata/sheets/ab_testing_events_helper.h"
#include "levelplay/boosters/reward_catalogue.h"
#include "ui/language/localization.h"

namespace vantorel {

int TeamSingleQuestData::TotalTarget() const {
    int total = 0;
    for (const TaskSingleQuestGoalData& goal : goals) total += goal.requiredAmount;
    return total;
}

// Passes two amounts in any case, with 0 for a missing goal: a single goal of 30 gives 30 and 0.
std::string TeamSingleQuestData::InfoString() const {
    const auto amount = [this](size_t goal) { return goal < goals.size() ? goals[goal].requiredAmount : 0; };
    return GetLocalizedString(questInfoString, amount(0), amount(1));
}

// Ids are made from positions, so "TeamQuest_3" gives 2. Moving a quest within the table changes
// what a stored id refers to.
int TeamQuestData::GetQuestIndex(const std::string& id) const {
    for (size_t i = 0; i < quests.size(); i++)
        if (GetQuestIDOf(i) == id) return int(i);
    return -1;
}

// The pointer leads into quests, so the caller must keep this TeamQuestData as long as it uses the
// result.
const TeamSingleQuestData* TeamQuestData::GetQuestOf(const std::string& id) const {
    const int index = GetQuestIndex(id);
    return index < 0 ? nullptr : &quests[size_t(index)];
}

TeamQuestData teamQuestData() {
    TeamQuestData data = resource<TeamQuestData>("events/team/quest");
    const auto* sheet = ABTestingEventsHelper::getWholeEventData<TeamQuestGoogleSheet>(EventCalenderName::TeamQuest);
    // A sheet without first rank rewards counts as no sheet, and its chests are ignored too.
    if (!sheet || sheet->FirstRankRewardsList.empty()) return data;
    data.firstRankRewards = sheet->FirstRankRewardsList;
    // A copy, because data.chests must keep its own goals for the comparison below.
    std::vector<TeamQuestCheckPointRewardData> chests = data.chests;
    for (TeamQuestCheckPointRewardData& chest : chests) {
        // Matched by Index, not by position. A chest without a row keeps its goal and rewards.
        const auto row = std::ranges::find(sheet->ChestDataList, chest.Index, &TeamQuestChestHolder::Index);
        if (row == sheet->ChestDataList.end()) continue;
        chest.goalToReach = row->GoalToReach;
        chest.rewards = row->RewardOfChest;
    }
    std::vector<int> goals, downloaded;
    for (size_t i = 0; i < chests.size(); i++) {
        goals.push_back(data.chests[i].goalToReach);
        downloaded.push_back(chests[i].goalToReach);
    }
    // New goals and new rewards are taken over together or not at all. The first rank rewards
    // above don't depend on this.
    if (replaceTargets(EventCalenderName::TeamQuest, goals, downloaded)) data.chests = chests;
    return data;
}

PictureName goalPicture(EventGoalTarget goal) {
    using enum EventGoalTarget;
    using R = RewardType;
    // Several goals may share a reward's picture. A goal that isn't listed here or handled below
    // gets the "win" picture.
    constexpr std::pair<EventGoalTarget, RewardType> Rewards[] = {
        {CoinCollect, R::Coin},
        {ComboCoinCollect, R::Coin},
        {TipsCollect, R::Coin},
        {DiamondCollect, R::Diamond},
        {DishServed, R::DishHarvestTarget},
        {LikeCollect, R::Like},
        {CustomerServed, R::CustomerTarget},
        {KeyCollect, R::Key},
        {TwoXCombo, R::_3xComboTarget},
        {ThreeXCombo, R::_3xComboTarget},
        {FourXCombo, R::_4xComboTarget},
        {FiveXCombo, R::_5xComboTarget},
        {AnyBoosterUse, R::MagicBooster},
        {MagicDish_BoosterUse, R::MagicBooster},
        {Candy_BoosterUse, R::CandyBooster},
        {InstaServe_BoosterUse, R::InstaServe},
        {BurnProof_BoosterUse, R::NoBurn},
        {DoubleCoin_BoosterUse, R::TwoXCoin},
        {InstaCook_BoosterUse, R::InstaCook},
        {AutoServe_BoosterUse, R::AutoServeBooster},
    };
    if (goal == KitchenUpgrade) return "icon_quest_goal#upgrade";
    if (goal == SendHeartRequest) return "icon_quest_goal#life";
    const auto* reward = std::ranges::find(Rewards, goal, &std::pair<EventGoalTarget, RewardType>::first);
    return reward == std::end(Rewards) ? "icon_quest_goal#win"
                                       : service<RewardCatalogue>().GetRewardSprite(reward->second);
}

}  // namespace vantorel
