// The tables that features get from ABTestingEventsHelper. content/eventsdata/B/ has an example sheet for each.
#pragma once
#include <string>
#include <variant>
#include <vector>

#include "core/store/reward.h"
#include "leveldata/sheets/sheet_enums.h"

namespace vantorel {

// ---- tables that several features use

struct EventRewardClassWithOutRank {
    // SheetTable's first alternative, so a default-constructed SheetTable holds one of these with
    // an empty list.
    std::vector<RewardDataType> rewardList{};
    RECORD(EventRewardClassWithOutRank, rewardList)
};

// Rank is stored with the rewards and isn't derived from the entry's position, so look an entry up
// by Rank, not by index. It is 0 until it is set.
struct EventRewardClass {
    int Rank = 0;
    std::vector<RewardDataType> rewardList{};
    RECORD(EventRewardClass, Rank, rewardList)
};
struct CommonEventReward_GoogleSheet {
    std::vector<EventRewardClass> list{};
    RECORD(CommonEventReward_GoogleSheet, list)
};

// SheetTable can hold one of these by itself, or a list of them in
// CommonEventReward_WithTarget_GoogleSheet. The two are separate alternatives, so check which one
// the variant holds before reading it.
struct EventRewardClass_WithTarget {
    int Rank = 0, Target = 0;
    std::vector<RewardDataType> rewardList{};
    RECORD(EventRewardClass_WithTarget, Rank, Target, rewardList)
};
struct CommonEventReward_WithTarget_GoogleSheet {
    std::vector<EventRewardClass_WithTarget> list{};
    RECORD(CommonEventReward_WithTarget_GoogleSheet, list)
};

// ---- events

struct EventsCommonRewardData {
    // The list sits in a record of its own, so a pass reward's items are reached through
    // reward.givenRewards and not through reward itself.
    std::vector<RewardDataType> givenRewards{};
    RECORD(EventsCommonRewardData, givenRewards)
};
struct CookPassRewardData {
    SeasonPassState seasonPassState{};
    SeasonPassRewardType seasonPassRewardType{};
    EventsCommonRewardData reward{};
    RECORD(CookPassRewardData, seasonPassState, seasonPassRewardType, reward)
};
// One target can hold several rewards, which carry a seasonPassState and a seasonPassRewardType to
// tell them apart. The id and the target value are stored once, above them.
struct CookPassRewardTargetData {
    int PassRewardId = 0, PassRewardTarget = 0;
    std::vector<CookPassRewardData> SeasonPassRewardDatas{};
    RECORD(CookPassRewardTargetData, PassRewardId, PassRewardTarget, SeasonPassRewardDatas)
};
// Targets are grouped under a SidePanels value, and the types allow the same PassRewardId in two
// groups. A lookup therefore needs the group first and then the target.
struct CookPassType {
    SidePanels type{};
    std::vector<CookPassRewardTargetData> TargetList{};
    RECORD(CookPassType, type, TargetList)
};
struct CookPass_GoogleSheet {
    std::vector<CookPassType> _PassList{};
    RECORD(CookPass_GoogleSheet, _PassList)
};

// Unlike the tables built on RewardDataType, this entry has no reward amount: it pairs a single
// rewardType with BoostersRunTime.
struct BoosterRushTargetData {
    int Target = 0, BoostersRunTime = 0;
    RewardType rewardType{};
    RECORD(BoosterRushTargetData, Target, BoostersRunTime, rewardType)
};
struct BoosterRushGoogleSheet {
    std::vector<BoosterRushTargetData> list{};
    RECORD(BoosterRushGoogleSheet, list)
};

struct ChestHolder {
    int ChestNo = 0, TargetCapCount = 0;
    std::vector<RewardDataType> list{};
    RECORD(ChestHolder, ChestNo, TargetCapCount, list)
};
// Three nested vectors are all named list: the sheet's holds these groups, a group's holds chests,
// and a chest's holds rewards. The path to one reward is list[group].list[chest].list[reward].
struct VaruFortuneType {
    SidePanels type{};
    std::vector<ChestHolder> list{};
    RECORD(VaruFortuneType, type, list)
};
struct VaruFortuneEvent_GoogleSheet {
    std::vector<VaruFortuneType> list{};
    RECORD(VaruFortuneEvent_GoogleSheet, list)
};

// Positions and probability entries both have a PosType, so they can be matched by that value and
// not by their place in the two lists. Several positions can share one PosType.
struct DiceEventRewardClass {
    int index = 0;
    DiceEventProbType PosType{};
    RECORD(DiceEventRewardClass, index, PosType)
};
struct AmountLimits {
    int minimum = 0, maximum = 0;
    RECORD(AmountLimits, minimum, maximum)
};
struct DiceEventProbabilityClass {
    DiceEventProbType PosType{};
    int Probability = 0;
    AmountLimits AmountRange{};
    std::vector<DiceReward> RewardTypes{};
    RECORD(DiceEventProbabilityClass, PosType, Probability, AmountRange, RewardTypes)
};
struct DiceEvent_GoogleSheet {
    std::vector<DiceEventRewardClass> Positionlist{};
    std::vector<DiceEventProbabilityClass> Probablitylist{};
    RECORD(DiceEvent_GoogleSheet, Positionlist, Probablitylist)
};

// HarvestType is set per target and not per group, so the targets of one TargetList can differ in
// it.
struct DishHarvestSheetData {
    int Index = 0, RewardCellTarget = 0;
    MyHarvestType HarvestType{};
    std::vector<RewardDataType> rewardList{};
    RECORD(DishHarvestSheetData, Index, RewardCellTarget, HarvestType, rewardList)
};
struct DishHarvestType {
    SidePanels type{};
    std::vector<DishHarvestSheetData> TargetList{};
    RECORD(DishHarvestType, type, TargetList)
};
struct DishHarvestGoogleSheet {
    std::vector<DishHarvestType> list{};
    RECORD(DishHarvestGoogleSheet, list)
};

struct TargetHolder {
    int Index = 0, TargetValue = 0;
    std::vector<RewardDataType> RewardList{};
    RECORD(TargetHolder, Index, TargetValue, RewardList)
};
// Index belongs to a target within this type's TargetList. Two types may both have a target with
// Index 1, so Index alone doesn't identify one.
struct WeeklyHuntType {
    ChestHuntType type{};
    std::vector<TargetHolder> TargetList{};
    RECORD(WeeklyHuntType, type, TargetList)
};
struct WeeklyHunt_GoogleSheet {
    std::vector<WeeklyHuntType> list{};
    RECORD(WeeklyHunt_GoogleSheet, list)
};

struct TeamQuestChestHolder {
    int Index = 0, GoalToReach = 0;
    std::vector<RewardDataType> RewardOfChest{};
    RECORD(TeamQuestChestHolder, Index, GoalToReach, RewardOfChest)
};
struct TaskSingleQuestGoalData {
    EventGoalTarget taskTarget{};
    int requiredAmount = 0;
    RECORD(TaskSingleQuestGoalData, taskTarget, requiredAmount)
};
// A quest holds a single reward, not a list as the chests do. goal.requiredAmount and
// totalNumberOfTasks are separate numbers, and neither is computed from the other here.
struct TeamQuestSignleQuestData {
    std::string QuestInfo{};
    int Star = 0;
    RewardDataType reward{};
    TaskSingleQuestGoalData goal{};
    int totalNumberOfTasks = 0;
    RECORD(TeamQuestSignleQuestData, QuestInfo, Star, reward, goal, totalNumberOfTasks)
};
// The four lists have different entry types and nothing here ties their lengths together, so one
// can be replaced without resizing the others.
struct TeamQuestGoogleSheet {
    std::vector<TeamQuestChestHolder> ChestDataList{};
    std::vector<RewardDataType> FirstRankRewardsList{};
    std::vector<TeamQuestSignleQuestData> TeamQuestSignleQuestDataList{};
    std::vector<EventGoalTarget> QuestGoalList{};
    RECORD(TeamQuestGoogleSheet, ChestDataList, FirstRankRewardsList, TeamQuestSignleQuestDataList, QuestGoalList)
};

// ---- daily features

struct AchievementTargetData {
    int AchievedTargetAmount = 0;
    RewardDataType rewardData{};
    RECORD(AchievementTargetData, AchievedTargetAmount, rewardData)
};
// The texts are stored once for the achievement, while its steps are in achievementTargetDatas,
// with one reward for each step.
struct AchievemtCellData {
    Achievements type{};
    std::string header{}, description{};
    std::vector<AchievementTargetData> achievementTargetDatas{};
    RECORD(AchievemtCellData, type, header, description, achievementTargetDatas)
};
struct AchievementGoogleSheet {
    std::vector<AchievemtCellData> achievemtCellDatas{};
    RECORD(AchievementGoogleSheet, achievemtCellDatas)
};

struct DailyTaskRewardClass {
    DailyTaskRewardType type{};
    std::vector<RewardDataType> rewardList{};
    RECORD(DailyTaskRewardClass, type, rewardList)
};
struct DailyTask_GoogleSheet {
    std::vector<DailyTaskRewardClass> list{};
    RECORD(DailyTask_GoogleSheet, list)
};

// The probability belongs to the type and amount together, so one RewardType can appear twice in a
// list with different amounts and odds.
struct SpinWheelRewardData {
    RewardDataType reward{};
    int probability = 0;
    RECORD(SpinWheelRewardData, reward, probability)
};
struct SpinWeelTypeClass {
    QNL_Spinner SpinnerType{};
    std::vector<SpinWheelRewardData> list{};
    RECORD(SpinWeelTypeClass, SpinnerType, list)
};
struct SpinnerEvent_GoogleSheet {
    std::vector<SpinWeelTypeClass> list{};
    RECORD(SpinnerEvent_GoogleSheet, list)
};

// ShowTime and Time are independent: neither is computed from the other, and both start at 0.
struct PlayTimeData {
    int ShowTime = 0, Time = 0;
    std::vector<RewardDataType> rewards{};
    RECORD(PlayTimeData, ShowTime, Time, rewards)
};
struct PlayTimeReward_GoogleSheet {
    std::vector<PlayTimeData> list{};
    RECORD(PlayTimeReward_GoogleSheet, list)
};

struct WelcomeBackRewardsClass {
    int Days = 0;
    std::vector<RewardDataType> rewards{};
    RECORD(WelcomeBackRewardsClass, Days, rewards)
};
struct WelcomeBack_GoogleSheet {
    std::vector<WelcomeBackRewardsClass> list{};
    RECORD(WelcomeBack_GoogleSheet, list)
};

// ---- offers

struct SaleOfferDataByIndexClass {
    int offerIndex = 0;
    // The default is spelled out, so an entry whose offerType is never filled in counts as free,
    // whatever the enum's zero value is.
    SaleOfferCardType offerType = SaleOfferCardType::free;
    SaleOfferInAppBundleName bundleName{};
    std::vector<RewardDataType> giveRewards{};
    RECORD(SaleOfferDataByIndexClass, offerIndex, offerType, bundleName, giveRewards)
};
// EndlessOffers is a bare vector of these, not a struct around one, so SheetTable holds the vector
// itself.
struct EndlessABTestingTypeClass {
    SidePanels EndlessType{};
    std::vector<SaleOfferDataByIndexClass> list{};
    RECORD(EndlessABTestingTypeClass, EndlessType, list)
};
using EndlessOffers = std::vector<EndlessABTestingTypeClass>;

// The rewards of the purchase and the daily ones are kept in two lists, and either can be empty.
struct VIPOfferRewardClass {
    VipOfferType offerType{};
    int unlockAtLevel = 0, offerLastDays = 0;
    std::vector<RewardDataType> onPurchaseRewards{}, dailyRewards{};
    RECORD(VIPOfferRewardClass, offerType, unlockAtLevel, offerLastDays, onPurchaseRewards, dailyRewards)
};
struct VIPOffer_GoogleSheet {
    std::vector<VIPOfferRewardClass> list{};
    RECORD(VIPOffer_GoogleSheet, list)
};

using SheetTable =
    std::variant<EventRewardClassWithOutRank, CommonEventReward_GoogleSheet, EventRewardClass_WithTarget,
                 CommonEventReward_WithTarget_GoogleSheet, CookPass_GoogleSheet, BoosterRushGoogleSheet,
                 VaruFortuneEvent_GoogleSheet, DiceEvent_GoogleSheet, DishHarvestGoogleSheet, WeeklyHunt_GoogleSheet,
                 TeamQuestGoogleSheet, AchievementGoogleSheet, DailyTask_GoogleSheet, SpinnerEvent_GoogleSheet,
                 PlayTimeReward_GoogleSheet, WelcomeBack_GoogleSheet, EndlessOffers, VIPOffer_GoogleSheet>;

}  // namespace vantorel
