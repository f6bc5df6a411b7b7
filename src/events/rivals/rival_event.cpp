#include "events/rivals/rival_event.h"

#include <algorithm>
#include <tuple>
#include <utility>

#include "accounts/profile_keys.h"
#include "core/diagnostics/debug_class.h"
#include "core/game_utilities.h"
#include "core/session/global_variable.h"
#include "core/session/static_game_variables.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "engine/base/guard.h"
#include "events/framework/check_event_activate_deactivate.h"
#include "events/rivals/bot_handler.h"
#include "leveldata/sheets/ab_testing_events_helper.h"
#include "social/data/user_manager.h"

namespace vantorel {

RivalEvent::RivalEvent(RivalRules rules) : TimedEvent(rules.event), rules_(std::move(rules)) {}

// ---- the group

std::string RivalEvent::playerId() const { return state<StaticGameVariables>().GuestID; }

std::optional<RivalGroup> RivalEvent::group() const {
    if (!SPrefs::HasKey(rules_.dataKey)) return {};
    std::optional<RivalGroup> group;
    guard("the stored race " + rules_.dataKey, [&] { group = rules_.fields.read(SPrefs::GetString(rules_.dataKey)); });
    const bool isUsable = group && int(group->eventGrpUsers.size()) >= rules_.groupSize &&
                          group->player().UserID == group->CurrentUserID && group->CurrentUserID == playerId() &&
                          std::ranges::count_if(group->eventGrpUsers, &Rival::isPlayer) == 1;
    if (isUsable) return group;
    SPrefs::DeleteKey(rules_.dataKey);
    return {};
}

void RivalEvent::store(const RivalGroup& group) const {
    const std::string text = rules_.fields.stored(group).toJson();
    if (SPrefs::GetString(rules_.dataKey) != text) SPrefs::SetString(rules_.dataKey, text);
}

int RivalEvent::baseTime() const { return GlobalVariable::BotScoreIncreaseBaseTimer(); }

RivalGroup RivalEvent::made() const {
    RivalGroup group;
    group.StartDate = GameUtilities::Now().ticks;
    group.CurrentUserID = playerId();
    group.BaseTime = baseTime();
    const int size = groupSize(), range = game().random.range(rules_.minRange, rules_.maxRange);
    group.PlayTimeAtStartTime = range + group.BaseTime;
    group.eventGrpUsers.emplace_back().UserID = group.CurrentUserID;
    takeOverPlayer(group.player());
    const std::vector<int> timers = BotHandler::GetBotTimersNew(size, range, group.BaseTime);
    for (int i = 1; i < size; i++) group.eventGrpUsers.push_back(BotHandler::GenerateBotData(timers[size_t(i)], 0, 0));
    return group;
}

void RivalEvent::resetScore() { SPrefs::DeleteKey(rules_.scoreKey); }

void RivalEvent::Activate(const std::vector<RewardDataType>& reward) {
    if (group()) return;
    SPrefs::transaction([&] {
        CheckEventActivateDeActivate::DeleteEventKeys(key(), true, true);
        resetScore();
        store(made());
        for (const RewardDataType& given : reward) MyDB::SaveRewardData(given.rewardType, given.Amount);
    });
    isResting_ = rules_.rivalsRest;
    if (state<SignInState>().IsLoggedIn) UserManager::UpdatedUserIfRequire();
}

std::vector<RewardDataType> RivalEvent::startReward() const {
    const std::vector<RewardDataType> given = rewards().startRewards;
    if (given.empty()) return {};
    return {{RewardType::InfiniteHeartTime, given.front().Amount}};
}

Shown RivalEvent::Start(const RewardSource& source) {
    if (!isRunning() || group()) return nullptr;
    const std::vector<RewardDataType> reward = startReward();
    Activate(reward);
    ByteBrewGameEvents record;
    record.AddRewards(reward);
    rules_.reports.started(record);
    return reward.empty() ? nullptr : showStored(source, reward);
}

void RivalEvent::takeOverPlayer(Rival& row) const {
    row.DisplayName = GameUtilities::GetPlayerLoginName(SPrefs::GetString(DBKeys::Login_UserName));
    row.Avtar = SPrefs::GetInt(ProfileKeys::AvtarKey);
    row.Frame = SPrefs::GetInt(ProfileKeys::FrameKey);
    row.IsSelectedFBPhoto = SPrefs::GetBool(ProfileKeys::IsSelectFBPhoto);
    row.FBProfileLink = SPrefs::GetString(ProfileKeys::FBProfilePicURL);
    row.GoogleProfileLink = SPrefs::GetString(ProfileKeys::GoogleProfileUrl);
    row.ReachScore = SPrefs::GetInt(rules_.scoreKey);
    row.StartScore = std::min(row.StartScore, row.ReachScore);
}

void RivalEvent::advance(RivalGroup& group) const {
    const auto window = windowAround(row(), Date{group.StartDate});
    const Date now = GameUtilities::Now();
    const double elapsed = group.secondsSince(endsWithWindow() && window ? std::min(now, window->end) : now);
    // After the window the same scores are drawn each time, so that the result stays what the player was shown.
    Random settled{uint64_t(group.StartDate)};
    Random& random = GetIsNewRecord(group) ? game().random : settled;
    for (Rival& rival : group.eventGrpUsers)
        if (!rival.isPlayer())
            rival.ReachScore =
                scoreFor(rival, BotHandler::GetBotScore(elapsed, rival.LevelTime, rules_.maxSpendTime), random);
}

std::optional<RivalGroup> RivalEvent::present(int draws) const {
    std::optional<RivalGroup> now = group();
    if (!now) return now;
    if (!GetIsNewRecord(*now)) draws = 1;
    for (int i = 0; i < draws && !isResting_; i++) advance(*now);
    if (GetIsNewRecord(*now) || !endsWithWindow()) takeOverPlayer(now->player());
    settle(*now);
    for (Rival& row : now->eventGrpUsers) row.Rank = GetRank(*now, row.UserID) + 1;
    return now;
}

/// Keeps what the player had earned by the end. Later gains no longer change the result.
void RivalEvent::ended() {
    auto last = group();
    if (!last || !endsWithWindow()) return;
    takeOverPlayer(last->player());
    store(*last);
}

std::optional<RivalGroup> RivalEvent::Update(int draws) {
    std::optional<RivalGroup> now = present(draws);
    if (!now) return now;
    store(*now);
    ranked(now->player().Rank);
    return now;
}

void RivalEvent::ClearDataKey() {
    SPrefs::transaction([&] {
        SPrefs::DeleteKey(rules_.dataKey);
        resetScore();
    });
    isResting_ = isEndedByTester_ = false;
    if (state<SignInState>().IsLoggedIn) UserManager::UpdatedUserIfRequire();
}

bool RivalEvent::GetIsNewRecord(const RivalGroup& group) const {
    return !isEndedByTester_ && isRunning() &&
           CheckEventActivateDeActivate::CheckEvent_LastupdateTime(key(), group.StartDate);
}

OnlineEventState RivalEvent::eventState() const {
    const auto now = group();
    if (!now) return OnlineEventState::NotActivate;
    if (GetIsNewRecord(*now)) return OnlineEventState::Running;
    return HasClaimAvailable() ? OnlineEventState::Win : OnlineEventState::Loss;
}

void RivalEvent::TestFinishedEvent() {
    isEndedByTester_ = CheckQNL_STORE::IsTester();
    auto last = group();
    if (!isEndedByTester_ || !last) return;
    last->StartDate = (Date{last->StartDate} - Span::days(8)).ticks;  // so that it stays over after a restart
    store(*last);
}

// ---- the result

std::vector<const Rival*> RivalEvent::GetSortedParticipantDatas(const RivalGroup& group) const {
    std::vector<const Rival*> sorted;
    for (const Rival& row : group.eventGrpUsers) sorted.push_back(&row);
    std::ranges::sort(sorted, {}, [this](const Rival* row) {
        return std::tuple(-standing(*row), row->FinishedDate, row);  // rows with the same result keep their order
    });
    return sorted;
}

int RivalEvent::GetRank(const RivalGroup& group, const std::string& userId) const {
    const std::vector<const Rival*> sorted = GetSortedParticipantDatas(group);
    const auto found = std::ranges::find(sorted, userId, &Rival::UserID);
    if (found == sorted.end() || (standing(**found) == 0 && !rules_.ranksEverybody)) return -1;
    return int(found - sorted.begin());
}

bool RivalEvent::canClaim(const RivalGroup& group) const { return !GetIsNewRecord(group); }

bool RivalEvent::HasClaimAvailable() const {
    const auto now = present();
    if (!now || now->player().IsClaimed || standing(now->player()) == 0 || !canClaim(*now)) return false;
    const int rank = GetRank(*now, now->CurrentUserID);
    return rank >= 0 && rank < int(rewards().ranks.size());
}

Shown RivalEvent::collect(const RewardSource& source) {
    auto payout = take(source);
    return payout ? Payout::show(std::move(payout)) : nullptr;
}

std::shared_ptr<Payout> RivalEvent::take(const RewardSource& source) {
    if (!HasClaimAvailable()) return nullptr;
    RivalGroup now = *present();
    const int rank = GetRank(now, now.CurrentUserID);
    const std::vector<RewardDataType> prize = rewards().ranks.at(size_t(rank)).givenRewards;
    now.player().IsClaimed = true;
    auto payout = claimWithoutShowing(source, prize, [&] {
        store(now);
        collected();
    });
    rules_.reports.paid("Target_" + std::to_string(rank + 1), prize);
    return payout;
}

void RivalEvent::reportResult(const RivalGroup& group) const {
    rules_.reports.paid("Target_" + std::to_string(GetRank(group, group.CurrentUserID) + 1));
    rules_.reports.completed();
}

// ---- the rewards

RivalRewards RivalEvent::rewards() const {
    RivalRewards rewards = rivalRewards().of(row().id);
    applySheet(rewards);
    return rewards;
}

void RivalEvent::applyWinnerAndStart(RivalRewards& rewards) const {
    const auto event = enumOf<EventCalenderName>(row().id);
    const auto* sheet =
        event ? ABTestingEventsHelper::GetWholeEventData<CommonEventReward_GoogleSheet>(*event) : nullptr;
    if (!sheet || sheet->list.size() != 2) return;
    for (const EventRewardClass& given : sheet->list) {
        if (given.Rank == 1) rewards.ranks = {{given.rewardList}};
        if (given.Rank == 2) rewards.startRewards = given.rewardList;
    }
}

}  // namespace vantorel
