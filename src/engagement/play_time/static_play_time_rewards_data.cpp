/*
 * Holds the rules of the play-time rewards: which timers are reached, claimed or still owed from
 * earlier runs. A timer's state follows from the seconds counted in this run and from a saved key
 * per claimed index. At the next start, start() turns the last run's minutes and claims into a
 * stored record and clears the keys, so that every timer can be earned again. What such records
 * owe is worked out only when it is paid, and the records go once the claim is marked. Payments of
 * both kinds pass through pay().
 */
#include "engagement/play_time/static_play_time_rewards_data.h"

#include <algorithm>
#include <sstream>
#include <string>

#include "core/session/player_state.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "core/time/game_time_record.h"
#include "engagement/free_rewards/free_reward_panel_handler.h"
#include "engine/assets/resource.h"
#include "engine/data/data.h"
#include "events/framework/event_reports.h"
#include "events/framework/reward_sums.h"
#include "leveldata/sheets/ab_testing_events_helper.h"
#include "ui/language/localization.h"

namespace vantorel {
namespace {

SAVE_KEYS(PlayTimeReward, PlayTimeStreak, IsFirstTimeUnlocked_PlayTime)
SAVE_KEYS(PlayTimeUnpaidRuns)
SAVE_KEYS(PlayTimePending)  // an earlier version stored the indexes of what it had left to pay

struct PlayTimeRewardScriptable {
    // The number of timers, which may differ from the number of rows in the table; entry() repeats
    // the rows if there are more timers.
    int totalCount = 0;
    std::vector<PlayTimeData> rewards;
    RECORD(PlayTimeRewardScriptable, totalCount, rewards)
};

/// A previous run whose rewards were not all paid. It has no rewards yet, because a sheet may replace the table until
/// they are paid.
struct UnpaidRun {
    int minutes = 0;
    // The indexes that were claimed during that run and must not be paid again.
    std::vector<int> claimed{};
    RECORD(UnpaidRun, minutes, claimed)
};

std::vector<UnpaidRun> unpaidRuns() {
    const std::string stored = SPrefs::GetString(PlayTimeUnpaidRuns);
    try {
        return stored.empty() ? std::vector<UnpaidRun>() : fromJson<std::vector<UnpaidRun>>(stored);
    } catch (const DataError&) {
        // Unreadable data counts as no runs, so that a damaged save can't stop the start of the
        // game.
        return {};
    }
}

struct PlayTimeRun {
    bool IsInitialized = false, IsEventStartKeyrTrigger = false;
};

const PlayTimeRewardScriptable& builtIn() { return resource<PlayTimeRewardScriptable>("engagement/play_time"); }

// A sheet replaces the rows only if it has some. The number of timers comes from the built-in
// table in either case.
const std::vector<PlayTimeData>& table() {
    const auto* sheet = ABTestingEventsHelper::getWholeEventData<PlayTimeReward_GoogleSheet>(QNL_Events::PlayTime);
    return sheet && !sheet->list.empty() ? sheet->list : builtIn().rewards;
}

// With 5 rows, index 7 uses row 2. The table must not be empty, since this divides by its size.
int GetTimeIndex(int index) { return index % int(table().size()); }
const PlayTimeData& entry(int index) { return table()[size_t(GetTimeIndex(index))]; }

std::string collectedKey(int index) { return PlayTimeReward + ("_" + std::to_string(index)); }
// The key's presence is the mark, and its value means nothing: markCollected() stores 0.
bool IsRewardCollected(int index) { return SPrefs::HasKey(collectedKey(index)); }

EventReports reports() {
    return {.feature = ByteBrewEventsHeader::PlayTime,
            .start = {{}, ReportPeriod::None},
            .completion = {{}, ReportPeriod::None}};
}

/// Pays the rewards of these indexes in one claim.
Shown pay(const std::vector<int>& indexes, Ref<Object> flyFrom, const ClaimMark& mark) {
    // Adds up the rewards of all indexes first, so that the player sees one claim. An index that
    // occurs twice, owed by two runs, is added twice.
    std::vector<RewardDataType> sums;
    for (const int index : indexes) addRewards(sums, StaticPlayTimeRewardsData::rewardsOf(index));
    Shown shown = claim({.header = translatable("Play Time Rewards!"),
                         .box = RewardBoxType::None,
                         .flyFrom = flyFrom,
                         .allowDouble = false,
                         .onEachDevice = true},
                        sums, mark);
    // Reports each index separately, by its row counted from 1. In a table of 5 rows, index 4
    // reports "Target_5" and also the completion.
    for (const int index : indexes) {
        const int row = GetTimeIndex(index);
        reports().paid("Target_" + std::to_string(row + 1), entry(index).rewards);
        if (row + 1 == int(table().size())) reports().completed();
    }
    return shown;
}

void markCollected(const std::vector<int>& indexes) {
    for (const int index : indexes) {
        SPrefs::SetInt(collectedKey(index), 0);
        // Keeps the highest index ever claimed. With >= instead of >, a first claim of index 0
        // also creates the key, which streakTime() looks for. start() leaves this key alone, so
        // the streak outlasts the run.
        if (index >= SPrefs::GetInt(PlayTimeStreak)) SPrefs::SetInt(PlayTimeStreak, index);
    }
}

}  // namespace

bool StaticPlayTimeRewardsData::PlayTimeRewardUnlocked() {
    return SPrefs::GetInt(DBKeys::LastHighestLevelUnlocked) >= unlockLevel;
}

bool StaticPlayTimeRewardsData::IsFirstTimeUnlocked() {
    return FreeRewardPanelHandler::IsUnlocked() && PlayTimeRewardUnlocked() &&
           !SPrefs::HasKey(IsFirstTimeUnlocked_PlayTime);
}
void StaticPlayTimeRewardsData::noteOpenedByItself() { SPrefs::SetInt(IsFirstTimeUnlocked_PlayTime, 1); }

// ---- the table

int StaticPlayTimeRewardsData::totalCount() { return builtIn().totalCount; }
int StaticPlayTimeRewardsData::GetTime(int index) { return entry(index).Time; }
int StaticPlayTimeRewardsData::GetDisplayTime(int index) { return entry(index).ShowTime; }
const std::vector<RewardDataType>& StaticPlayTimeRewardsData::rewardsOf(int index) { return entry(index).rewards; }

// ---- this run

void StaticPlayTimeRewardsData::startCounting() {
    auto& run = playerState<PlayTimeRun>();
    // Acts once per PlayTimeRun, and not before the unlock, so a later call can't set the count
    // back.
    if (run.IsInitialized || !PlayTimeRewardUnlocked()) return;
    run.IsInitialized = true;
    auto& record = state<GameTimeRecord>();
    // The time played before the unlock doesn't count. If it comes 300 seconds into the run, 600
    // seconds are counted when the run is 900 seconds old.
    record.playTimeUnlockTime = record.TimeSinceStart;
}

int StaticPlayTimeRewardsData::countedSeconds() {
    const auto& record = state<GameTimeRecord>();
    return record.TimeSinceStart - record.playTimeUnlockTime;
}

RewardStatus StaticPlayTimeRewardsData::statusOf(int index) {
    // The claim is checked first, because the time of a claimed timer is over too. The table's
    // times are in minutes: a 5-minute timer is None at 299 seconds and ReadyToClaim at 300.
    if (IsRewardCollected(index)) return RewardStatus::Claimed;
    return countedSeconds() < GetTime(index) * 60 ? RewardStatus::None : RewardStatus::ReadyToClaim;
}

bool StaticPlayTimeRewardsData::isRewardReady() {
    for (int i = 0; i < totalCount(); i++) {
        const RewardStatus status = statusOf(i);
        // The first unclaimed timer decides, which is enough as long as the times rise with the
        // index: if it isn't reached, no later one is.
        if (status != RewardStatus::Claimed) return status == RewardStatus::ReadyToClaim;
    }
    return false;
}

int StaticPlayTimeRewardsData::GetNextRewardTimeInSeconds() {
    // Returns the first timer with time left, which is the nearest only while the times rise.
    // Claims play no part.
    for (int i = 0; i < totalCount(); i++)
        if (const int left = GetTime(i) * 60 - countedSeconds(); left > 0) return left;
    return 0;
}

int StaticPlayTimeRewardsData::mileStone() {
    // Milestones are the timers at full hours: 60 and 120 minutes count, 45 doesn't. One that is
    // reached but not claimed is still the current milestone.
    for (int i = 0; i < totalCount(); i++)
        if (GetTime(i) % 60 == 0 && !IsRewardCollected(i)) return i;
    return -1;
}

int StaticPlayTimeRewardsData::streakTime() {
    return SPrefs::HasKey(PlayTimeStreak) ? GetTime(std::max(SPrefs::GetInt(PlayTimeStreak), 0)) : 0;
}

Shown StaticPlayTimeRewardsData::Claim(int index, Ref<Object> flyFrom) {
    // A second press after the claim is marked, or one that comes too early, pays nothing and
    // returns null.
    if (statusOf(index) != RewardStatus::ReadyToClaim) return nullptr;
    return pay({index}, flyFrom, [&] { markCollected({index}); });
}

Shown StaticPlayTimeRewardsData::claimAll(Ref<Object> flyFrom) {
    std::vector<int> ready;
    for (int i = 0; i < totalCount(); i++)
        if (statusOf(i) == RewardStatus::ReadyToClaim) ready.push_back(i);
    if (ready.empty()) return nullptr;
    return pay(ready, flyFrom, [&] { markCollected(ready); });
}

// ---- the previous run

std::vector<int> StaticPlayTimeRewardsData::pendingRewards() {
    std::istringstream stored(SPrefs::GetString(PlayTimePending));
    std::vector<int> indexes;
    // Reads numbers separated by white space until one can't be read. An index beyond today's
    // timers is moved to the last one, so it still pays something.
    for (int index = 0; stored >> index;) indexes.push_back(std::clamp(index, 0, totalCount() - 1));
    // A run of 12 minutes with timers at 5, 10 and 15 has reached indexes 0 and 1; if it claimed
    // 0, it still owes 1. The loop stops at the first time not reached, so this too needs rising
    // times.
    for (const UnpaidRun& run : unpaidRuns())
        for (int i = 0; i < totalCount() && run.minutes >= GetTime(i); i++)
            if (std::ranges::find(run.claimed, i) == run.claimed.end()) indexes.push_back(i);
    return indexes;
}

bool StaticPlayTimeRewardsData::settlePreviousRuns() {
    // Runs that owe something must stay stored until GivePendingRewards() has paid them. The
    // others are deleted here, or the record would grow with each start.
    if (!pendingRewards().empty()) return true;
    SPrefs::DeleteKey(PlayTimeUnpaidRuns);
    return false;
}

Shown StaticPlayTimeRewardsData::GivePendingRewards() {
    const std::vector<int> pending = pendingRewards();
    if (pending.empty()) return nullptr;
    // Both stores are deleted in the claim's mark and not before, so the debt stays on record
    // until then.
    Shown shown = pay(pending, {}, [] {
        SPrefs::DeleteKey(PlayTimePending);
        SPrefs::DeleteKey(PlayTimeUnpaidRuns);
    });
    auto& record = state<GameTimeRecord>();
    // Counting starts afresh only if this run hasn't reached its first timer. With a first timer
    // of 5 minutes, 120 counted seconds go back to 0, but 400 stay, since a reset would take back
    // a reward that is already ready.
    const bool hasReachedNone = countedSeconds() < GetTime(0) * 60;
    if (hasReachedNone) record.playTimeUnlockTime = record.TimeSinceStart;
    return shown;
}

void StaticPlayTimeRewardsData::start() {
    UnpaidRun last{.minutes = state<GameTimeRecord>().LastSessionTime};
    // Without a full minute there is nothing to file, and the claim keys are left as they are.
    if (last.minutes <= 0) return;
    for (int i = 0; i < totalCount(); i++) {
        // The key has to be read before the next line deletes it, or the claimed reward would be
        // paid again.
        if (IsRewardCollected(i)) last.claimed.push_back(i);
        SPrefs::DeleteKey(collectedKey(i));
    }
    // Adds to the runs that are still unpaid instead of replacing them, since several may pass
    // before the player gets to the map.
    std::vector<UnpaidRun> runs = unpaidRuns();
    runs.push_back(last);
    SPrefs::SetString(PlayTimeUnpaidRuns, toJson(runs));
    // Comes after the save, so that the last session isn't forgotten before its minutes are
    // stored.
    GameTimeRecord::forgetLastSession();
}

void StaticPlayTimeRewardsData::reportStart() {
    // The exchange sets the flag while reading it, so opening the popup again reports nothing more
    // for the same PlayTimeRun.
    if (!std::exchange(playerState<PlayTimeRun>().IsEventStartKeyrTrigger, true)) reports().started();
}

}  // namespace vantorel
