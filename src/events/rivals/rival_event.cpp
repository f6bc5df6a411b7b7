/*
 * Runs a race between the player and generated rivals, stored as one text under the rules' dataKey
 * with the player's score under scoreKey. Start checks and reports, Activate makes and stores the
 * group. group reads and checks that text, present brings a copy up to the moment with scores,
 * finishes and ranks, and Update stores the copy. take pays the prize and marks the race as
 * claimed, and ClearDataKey forgets it. Subclasses shape this through hooks such as scoreFor,
 * settle, GetRank and canClaim.
 */
#include "events/rivals/rival_event.h"

#include <algorithm>
#include <ranges>
#include <tuple>
#include <utility>

#include "core/diagnostics/crashlytics_initializer.h"
#include "core/diagnostics/debug_class.h"
#include "core/game_utilities.h"
#include "core/progress/game_data_save.h"
#include "core/session/global_variable.h"
#include "core/session/static_game_variables.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "core/time/time_rules.h"
#include "engine/base/guard.h"
#include "events/framework/check_event_activate_deactivate.h"
#include "events/rivals/bot_handler.h"
#include "leveldata/sheets/ab_testing_events_helper.h"
#include "social/data/user_manager.h"

namespace vantorel {

namespace {

constexpr int LastDraws = 2;  // for the scores at the end of the window

}  // namespace

// The base class is initialized first, so it reads rules.event before the rules are moved away.
RivalEvent::RivalEvent(RivalRules rules) : TimedEvent(rules.event), rules_(std::move(rules)) {}

// ---- the group

std::string RivalEvent::playerId() const { return state<StaticGameVariables>().GuestID; }

// Returns a copy: changes to it last only through store. Although const, it deletes a stored race
// that fails the checks, so that a new one can start.
std::optional<RivalGroup> RivalEvent::group() const {
    const std::string text = SPrefs::GetString(rules_.dataKey);
    if (text.empty()) return {};  // the user document of a player without a race has an empty text
    std::optional<RivalGroup> group;
    if (!guard("the stored race " + rules_.dataKey, [&] { group = rules_.fields.read(text); }))
        CrashlyticsInitializer::ReportCustomKeyException(CrashlyticsInitializer::CustomKey::Unidentified,
                                                         rules_.event + "_HasDayKey_" + text);
    // An unreadable text leaves the group empty and the size 0. As long as groupSize is above 0,
    // the condition below then stops at the size and doesn't dereference the group.
    const int size = group ? int(group->eventGrpUsers.size()) : 0;
    // The size must match the rules exactly, or may exceed it with canBeLarger: for 10, a group of
    // 14 passes and one of 9 doesn't. The group must also belong to the present player, so a race
    // left by another account is dropped, and exactly one row may be the player's.
    const bool isUsable = (size == rules_.groupSize || (rules_.canBeLarger && size > rules_.groupSize)) &&
                          group->player().UserID == group->CurrentUserID && group->CurrentUserID == playerId() &&
                          std::ranges::count_if(group->eventGrpUsers, &Rival::isPlayer) == 1;
    if (isUsable) return group;
    SPrefs::DeleteKey(rules_.dataKey);
    return {};
}

void RivalEvent::store(const RivalGroup& group) const {
    const std::string text = rules_.fields.stored(group).toJson();
    // An unchanged race isn't written again.
    if (SPrefs::GetString(rules_.dataKey) != text) SPrefs::SetString(rules_.dataKey, text);
}

// A stored race still counts after the last level, so that GetIsNewRecord doesn't end it in the
// middle.
bool RivalEvent::hasLevelsLeft() const {
    return !StaticGameVariables::IsAllLevelCompleted() || SPrefs::HasKey(rules_.dataKey);
}

int RivalEvent::baseTime() const { return GlobalVariable::BotScoreIncreaseBaseTimer(); }

RivalGroup RivalEvent::made() const {
    RivalGroup group;
    group.StartDate = GameUtilities::Now().ticks;
    group.CurrentUserID = playerId();
    group.BaseTime = baseTime();
    // groupSize() may draw a random number, so it is asked once, and the timers and the rows agree
    // on the result. A range of 150 with a base time of 60 gives a play time of 210.
    const int size = groupSize(), range = game().random.range(rules_.minRange, rules_.maxRange);
    group.PlayTimeAtStartTime = range + group.BaseTime;
    group.eventGrpUsers.emplace_back().UserID = group.CurrentUserID;
    takeOverPlayer(group.player());
    const std::vector<int> timers = BotHandler::GetBotTimersNew(size, range, group.BaseTime);
    // The player already has the first row, so the rivals fill the rest from 1, and the timer at
    // index 0 goes unused.
    for (int i = 1; i < size; i++) group.eventGrpUsers.push_back(BotHandler::GenerateBotData(timers[size_t(i)], 0, 0));
    return group;
}

void RivalEvent::resetScore() { SPrefs::DeleteKey(rules_.scoreKey); }

void RivalEvent::Activate(const std::vector<RewardDataType>& reward) {
    if (group()) return;
    // The old keys and score must go before made() runs, as it reads the player's score from
    // scoreKey. The transaction groups the reset, the new race and the start reward.
    SPrefs::transaction([&] {
        CheckEventActivateDeActivate::DeleteEventKeys(key(), true, true);
        SPrefs::DeleteKey(rules_.formerDataKey);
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
    // Just the amount of the first start reward counts; it is given as InfiniteHeartTime whatever
    // its type.
    return {{RewardType::InfiniteHeartTime, given.front().Amount}};
}

// Activate has already saved the reward when showStored displays it. A null result can mean that
// no race began, or that one began without a reward.
Shown RivalEvent::Start(const RewardSource& source) {
    if (!isRunning() || group()) return nullptr;
    const std::vector<RewardDataType> reward = startReward();
    Activate(reward);
    ByteBrewGameEvents record{.Event_Start_Level = highestLevelUnlocked()};
    record.AddRewards(reward);
    rules_.reports.started(record);
    return reward.empty() ? nullptr : showStored(source, reward);
}

/// A race that reports each of its rounds has no completion for the whole window.
void RivalEvent::completed() {
    if (rules_.reports.completion.period != ReportPeriod::None) rules_.reports.completed();
}

void RivalEvent::takeOverPlayer(Rival& row) const {
    row.takeOverProfile();
    row.ReachScore = SPrefs::GetInt(rules_.scoreKey);
    // Keeps the gain from going below zero when the saved score is smaller than the start: with a
    // start of 12 and a score of 8, the start becomes 8.
    row.StartScore = std::min(row.StartScore, row.ReachScore);
}

void RivalEvent::advance(RivalGroup& group, Random& random) const {
    const auto window = windowAround(row(), Date{group.StartDate});
    const Date now = GameUtilities::Now();
    const bool isOver = window && isExpired(window->end, Date{group.StartDate}, now);
    // For a race that ends with its window, the rivals' time stops at the window's end. If that
    // was two hours ago, those two hours bring them no points.
    const double elapsed = group.secondsSince(endsWithWindow() && isOver ? window->end : now);
    for (Rival& rival : group.eventGrpUsers)
        if (!rival.isPlayer())
            rival.ReachScore =
                scoreFor(rival, BotHandler::GetBotScore(elapsed, rival.LevelTime, rules_.maxSpendTime), random);
}

std::optional<RivalGroup> RivalEvent::present(int draws) const {
    std::optional<RivalGroup> now = group();
    if (!now) return now;
    const bool isOver = !GetIsNewRecord(*now);
    // After the window the same scores are drawn each time, so that the result stays what the player was shown.
    Random last{uint64_t(now->StartDate)};
    // The caller's count is replaced as well as the random source: with the same seed, another
    // number of draws could still give other scores.
    if (isOver) draws = LastDraws;
    for (int i = 0; i < draws && !isResting_; i++) advance(*now, isOver ? last : game().random);
    // Once a race that ends with its window is over, the stored score of the player stands, so
    // later gains don't count.
    if (!isOver || !endsWithWindow()) takeOverPlayer(now->player());
    // The ranks need the finish dates that settle may set. GetRank counts from 0 with -1 for none,
    // so Rank is 1 for the first and 0 for an unranked row.
    settle(*now);
    for (Rival& row : now->eventGrpUsers) row.Rank = GetRank(*now, row.UserID) + 1;
    return now;
}

/// Forgets a race whose prize was paid, if the game ended before its popup closed.
void RivalEvent::begun() {
    if (const auto last = group(); last && last->player().IsClaimed) ClearDataKey();
}

/// Stores the result. Later gains no longer change it, not even in the next windows if nobody looks at it.
void RivalEvent::ended() {
    auto last = group();
    if (!last || !endsWithWindow()) return;
    const auto window = windowAround(row(), Date{last->StartDate});
    // The race must belong to the window that has just ended. An older race that still waits would
    // otherwise take over the score of a later one.
    if (!window || window->end != lastEnd()) return;
    // The score has to be stored before Update, because present no longer takes it over once such
    // a race has ended.
    takeOverPlayer(last->player());
    store(*last);
    Update();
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

// Tells whether the race is still on. Callers treat false as the end, so a tester's flag, canRun,
// the unlocking or the window can each end it.
bool RivalEvent::GetIsNewRecord(const RivalGroup& group) const {
    // A race that has begun goes on, even if its event has to wait for its turn to appear again.
    return !isEndedByTester_ && canRun() && timer().IsEventIsUnlocked() && timer().window() &&
           CheckEventActivateDeActivate::CheckEvent_LastupdateTime(key(), group.StartDate);
}

OnlineEventState RivalEvent::eventState() const {
    const auto now = group();
    if (!now) return OnlineEventState::NotActivate;
    if (GetIsNewRecord(*now)) return OnlineEventState::Running;
    // A race whose prize was paid also comes out as Loss, since HasClaimAvailable is false for it,
    // until ClearDataKey removes it.
    return HasClaimAvailable() ? OnlineEventState::Win : OnlineEventState::Loss;
}

void RivalEvent::TestFinishedEvent() {
    isEndedByTester_ = CheckQNL_STORE::CheckIsTester();
    auto last = group();
    if (!isEndedByTester_ || !last) return;
    last->StartDate = (Date{last->StartDate} - Span::days(8)).ticks;  // so that it stays over after a restart
    store(*last);
}

// ---- the result

std::vector<const Rival*> RivalEvent::GetSortedParticipantDatas(const RivalGroup& group) const {
    // The result points into the given group, which must outlive it and keep its rows in place.
    std::vector<const Rival*> sorted;
    for (const Rival& row : group.eventGrpUsers) sorted.push_back(&row);
    // The minus puts the highest standing first, and the earlier finish wins a tie. Standings 3,
    // 5, 5 with finish dates 0, 900, 800 come out as the third, second and first row.
    std::ranges::sort(sorted, {}, [this](const Rival* row) {
        return std::tuple(-standing(*row), row->FinishedDate, row);  // rows with the same result keep their order
    });
    return sorted;
}

// Counts from 0. An unknown user gets -1, and so does a row with a standing of 0, unless the rules
// rank everybody.
int RivalEvent::GetRank(const RivalGroup& group, const std::string& userId) const {
    const std::vector<const Rival*> sorted = GetSortedParticipantDatas(group);
    const auto found = std::ranges::find(sorted, userId, &Rival::UserID);
    if (found == sorted.end() || (standing(**found) == 0 && !rules_.ranksEverybody)) return -1;
    return int(found - sorted.begin());
}

// Here a prize has to wait for the end of the race. The car race overrides this to pay at the
// finish line.
bool RivalEvent::canClaim(const RivalGroup& group) const { return !GetIsNewRecord(group); }

/// The button stays until the player has seen how the race ended.
bool RivalEvent::hasResult() const {
    const auto last = group();
    return last && !last->player().IsClaimed && !GetIsNewRecord(*last);
}

bool RivalEvent::HasClaimAvailable() const {
    const auto now = present();
    if (!now || now->player().IsClaimed || standing(now->player()) == 0 || !canClaim(*now)) return false;
    const int rank = GetRank(*now, now->CurrentUserID);
    // With three prizes, ranks 0 to 2 can claim and rank 3 can't.
    return rank >= 0 && rank < int(rewards().ranks.size());
}

Shown RivalEvent::collect(const RewardSource& source) {
    auto payout = take(source);
    return payout ? Payout::show(std::move(payout)) : nullptr;
}

std::shared_ptr<Payout> RivalEvent::take(RewardSource source) {
    if (!HasClaimAvailable()) return nullptr;
    source.onEachDevice = true;
    RivalGroup now = *present();
    const int rank = GetRank(now, now.CurrentUserID);
    const std::vector<RewardDataType> prize = rewards().ranks.at(size_t(rank)).givenRewards;
    now.player().IsClaimed = true;
    // The copy is marked as claimed before the claim stores it through this callback. Without the
    // stored mark, HasClaimAvailable would offer the same prize again.
    auto payout = claimWithoutShowing(source, prize, [&] {
        store(now);
        collected();
    });
    rules_.reports.paid("Target_" + std::to_string(rank + 1), prize);
    if (state<SignInState>().IsLoggedIn) UserManager::UpdatedUserIfRequire();
    return payout;
}

void RivalEvent::reportResult(const RivalGroup& group) const {
    // The report counts from 1, so an unranked player appears as "Target_0".
    rules_.reports.paid("Target_" + std::to_string(GetRank(group, group.CurrentUserID) + 1));
    rules_.reports.completed();
}

// ---- the rewards

RivalRewards RivalEvent::rewards() const {
    // Built anew at each call: the game's own rewards first, then whatever the subclass takes from
    // its sheet.
    RivalRewards rewards = rivalRewards().of(row().id);
    applySheet(rewards);
    return rewards;
}

void RivalEvent::applyWinnerAndStart(RivalRewards& rewards) const {
    const auto event = enumOf<EventCalenderName>(row().id);
    const auto* sheet =
        event ? ABTestingEventsHelper::getWholeEventData<CommonEventReward_GoogleSheet>(*event) : nullptr;
    // A sheet without exactly two entries is ignored as a whole. Rank 1 is the winner's prize and
    // becomes the sole rank; Rank 2 holds the start reward, not a second place.
    if (!sheet || sheet->list.size() != 2) return;
    for (const EventRewardClass& given :
         std::views::reverse(sheet->list)) {  // of two with the same rank, the first counts
        if (given.Rank == 1) rewards.ranks = {{given.rewardList}};
        if (given.Rank == 2) rewards.startRewards = given.rewardList;
    }
}

}  // namespace vantorel
