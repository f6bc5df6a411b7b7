/*
 * Keeps a pass's season in the save as an id, a star count and a list of collected reward ids, and
 * derives from these what can be claimed. A claim pays and adds ids to that list, which is what
 * stops a second payment. When a new season starts, a bought pass first collects what it still
 * owes, then the old values are copied to the keys of the season before, and only then are they
 * replaced. Code that changes the save raises changed after its writes, so listeners read the new
 * values.
 */
#include "events/seasonpass/season_pass_controller.h"

#include <algorithm>
#include <ranges>

#include "core/game_utilities.h"
#include "core/services/panel_snapshots.h"
#include "core/session/static_game_variables.h"
#include "core/store/sprefs.h"
#include "core/store/stored_texts.h"
#include "core/time/server_time_check_controller.h"
#include "events/framework/reward_sums.h"
#include "events/seasonpass/season_pass_analytics.h"
#include "events/seasonpass/season_pass_keys.h"
#include "social/data/user_manager.h"
#include "ui/language/localization.h"

namespace vantorel {
namespace {

using enum SeasonPassState;
using Keys = SeasonPassKeys;

/// "ZQSP#02/01/2027 00:00:00#" is the main pass's season that ends when February 2027 begins.
std::string seasonId(const SeasonPassData& pass, Date end) { return pass.seasonPassID + "#" + end.text() + "#"; }

// The id holds no season: step 3 of a pass "ZQSP" gives "ZQSP#3" and the track's name in each one.
// The list of collected ids therefore has to be replaced when the season changes, or old claims
// would block new ones.
std::string rewardId(const SeasonPassData& pass, int step, SeasonPassState track) {
    return pass.seasonPassID + "#" + std::to_string(step) + nameOf(track);
}

}  // namespace

bool SeasonPassController::isMainPass() const { return data.seasonPassID == Keys::CookPass; }

std::string SeasonPassController::GetPassName() const { return GetLocalizedString(data.seasonPassName); }

std::string SeasonPassController::GetHeader() const {
    if (isMainPass()) return translatable("Roda Dero Rewards!");
    return data.seasonPassID == Keys::GemPass ? translatable("Gem Pass Rewards!")
                                              : translatable("Season Pass Rewards!");
}

// ---- the season

std::string SeasonPassController::SeasonPassID() const { return SPrefs::GetString(key(Keys::seasonPassActiveID)); }

// A missing or unreadable text gives an empty date.
Date SeasonPassController::seasonStart() const {
    return Date::parse(SPrefs::GetString(key(Keys::seasonPassStartTime))).value_or(Date{});
}

Date SeasonPassController::seasonEnd() const {
    const std::string id = SeasonPassID();
    // The end is cut out of the season's id. For "ZQSP#02/01/2027 00:00:00#" the start is 5, and
    // 25 - 5 - 1 leaves the 19 characters of the date without the closing sign.
    const size_t start = data.seasonPassID.size() + 1;
    // This also keeps the unsigned subtraction below from wrapping round.
    if (id.size() <= start) return {};  // no season, or the pass alone
    return Date::parse(std::string_view(id).substr(start, id.size() - start - 1)).value_or(Date{});
}

bool SeasonPassController::IsSeasonPassPeriodActive() const { return GameUtilities::Now() < seasonEnd(); }

bool SeasonPassController::IsSeasonPassRewardClaimPeriodActive() const {
    // With 3 days allowed, a season that ends as 1 February begins can be claimed from until 4
    // February begins.
    return GameUtilities::Now() < seasonEnd() + Span::days(data.allowNumberOfDaysToCollectReward);
}

std::shared_ptr<Payout> SeasonPassController::startSeason(const EventWindow& season) {
    const std::string id = seasonId(data, season.end);
    // A season that ends before the stored one suggests that the clock has been put back. It is
    // accepted only if the pass was bought for it, the date is sure or it is a known past season;
    // otherwise the stored one stays.
    const bool mayBeWrong = season.end < seasonEnd() && !wasBought(id) && !ServerTimeCheckController::isDateSure() &&
                            !pastSeasons().has(id);
    std::shared_ptr<Payout> owed;
    if (id != SeasonPassID() && !mayBeWrong) {
        // This must come before begin, which replaces the stars and the list that the claims are
        // read from.
        if (IsSeasonPassPurchased() && IsSeasonPassRewardClaimPeriodActive()) owed = collectAllRewards();
        begin(season, id);
    }
    // The copy of the season before is looked at only if nothing was collected just now. That
    // happens at each call, but what it pays is noted as collected, so it isn't paid twice.
    return owed ? owed : payForSeasonBefore();
}

void SeasonPassController::begin(const EventWindow& season, const std::string& id) {
    // The id is read before it is overwritten below; an empty one means that this is the first
    // season, which keeps the first look and has nothing to complete.
    const std::string last = SeasonPassID();
    if (!last.empty()) chooseNextLook();
    if (!last.empty() && seasonEnd() < season.end) {  // a clock that was ahead may have begun a later one
        // The same pass with a suffix on its keys serves as the archive. The purchase isn't
        // copied, because wasBought looks it up without the suffix.
        const SeasonPassController before(data, Keys::SeasonBefore);
        for (const char* text : {Keys::seasonPassActiveID, Keys::seasonPassCollectedRewardsIDs})
            SPrefs::SetString(before.key(text), SPrefs::GetString(key(text)));
        SPrefs::SetInt(before.key(Keys::seasonPassCollectedKeyCount), GetTotalCollectedKeys());
    }
    SPrefs::SetString(key(Keys::seasonPassActiveID), id);
    SPrefs::SetString(key(Keys::seasonPassStartTime), season.start.text());
    // When change returns true, the stars and rewards now under the keys are kept; otherwise the
    // season starts from nothing.
    if (!pastSeasons().change(last, id)) resetProgress();
    if (!last.empty()) SeasonPassAnalytics::CompletEvent(data.panel);
    SeasonPassAnalytics::StartEvent(data.panel);
    changed.raise();
}

std::shared_ptr<Payout> SeasonPassController::payForSeasonBefore() const {
    SeasonPassController before(data, Keys::SeasonBefore);
    // The copy pays only between its season's end and the end of the extra days, so a season that
    // is still running isn't emptied early.
    const bool isOver = !before.IsSeasonPassPeriodActive() && before.IsSeasonPassRewardClaimPeriodActive();
    return isOver && before.IsSeasonPassPurchased() ? before.collectAllRewards() : nullptr;
}

PastPeriods SeasonPassController::pastSeasons() const {
    return {data.seasonPassID,
            {key(Keys::seasonPassCompleteTime), key(Keys::seasonPassCollectedRewardsIDs),
             key(Keys::seasonPassCollectedKeyCount)}};
}

// The list of bought seasons isn't touched, so a purchase outlives the reset.
void SeasonPassController::resetProgress() {
    SPrefs::DeleteKey(key(Keys::seasonPassCompleteTime));
    SPrefs::DeleteKey(key(Keys::seasonPassCollectedRewardsIDs));
    SPrefs::SetInt(key(Keys::seasonPassCollectedKeyCount), 0);
}

void SeasonPassController::changePlayer() {
    SeasonPassController before(data, Keys::SeasonBefore);
    // Without an id the season before counts as neither bought nor claimable, so the new player
    // isn't paid for it.
    SPrefs::DeleteKey(before.key(Keys::seasonPassActiveID));
    before.resetProgress();
    resetProgress();
    // A clock that was ahead has begun a later season, which would replace the new player's.
    if (GameUtilities::Now() < seasonStart())
        for (const char* season : {Keys::seasonPassActiveID, Keys::seasonPassStartTime}) SPrefs::DeleteKey(key(season));
    changed.raise();
}

void SeasonPassController::takeLook() {
    const int last = int(data.looks.size()) - 1;
    // The index is stored once for all passes, so it can be too high for this one: a stored 2
    // becomes 0 for a pass with a single look.
    look_ = size_t(std::clamp(SPrefs::GetInt(Keys::CurrentChangableSeasonPassIndex), 0, last));
}

/// A pass with several looks changes it with the season, and keeps the last.
void SeasonPassController::chooseNextLook() {
    // Only the save changes here; look_ keeps its value until takeLook runs. Calling this twice in
    // between therefore moves on by one look, not two.
    const size_t next = look_ + 1;
    if (next < data.looks.size()) SPrefs::SetInt(Keys::CurrentChangableSeasonPassIndex, int(next));
}

// ---- the player's progress

int SeasonPassController::GetTotalCollectedKeys() const {
    return SPrefs::GetInt(key(Keys::seasonPassCollectedKeyCount));
}

void SeasonPassController::setStars(int stars) {
    SPrefs::SetInt(key(Keys::seasonPassCollectedKeyCount), stars);
    // The stamp reads the progress from the save, so the stars have to be stored first.
    stampCompletion();
    changed.raise();
}

/// Notes when the last step was reached, which the leaderboard shows.
void SeasonPassController::stampCompletion() {
    const std::string stamp = key(Keys::seasonPassCompleteTime);
    // An existing stamp is kept, so stars won after the last step don't move the time.
    if (progress().isComplete && !SPrefs::HasKey(stamp)) SPrefs::SetString(stamp, GameUtilities::Now().text());
}

// ---- the paid track

bool SeasonPassController::wasBought(const std::string& season) const {
    // An empty id means no season and never counts as bought.
    return !season.empty() && isStored(Keys::seasonPassPurchaseIDs + data.seasonPassID, season);
}

bool SeasonPassController::IsSeasonPassPurchased() const { return wasBought(SeasonPassID()); }

std::vector<RewardDataType> SeasonPassController::OnSeasonPassPurchased() {
    std::vector<RewardDataType> rewards = data.purchaseRewards;
    // The paid reward of step 0 is handed out with the purchase.
    addRewards(rewards, data.rewards(0, PURCHASED));
    claimWithoutShowing({.header = GetHeader()}, rewards, [this] {
        // A season that is already bought isn't noted a second time.
        if (IsSeasonPassPurchased()) return;
        addToStored(key(Keys::seasonPassPurchaseIDs), {SeasonPassID()});
        addToStored(key(Keys::seasonPassCollectedRewardsIDs), {SeasonPassID() + "0" + nameOf(PURCHASED)});
    });
    claimed();
    return rewards;
}

// ---- rewards

bool SeasonPassController::hasCollected(const std::string& reward) const {
    return isStored(key(Keys::seasonPassCollectedRewardsIDs), reward);
}

bool SeasonPassController::IsRewardClaimed(int step, SeasonPassState track) const {
    // This reward comes with the purchase, so the purchase itself is the proof that it was
    // collected.
    if (step == 0 && track == PURCHASED) return IsSeasonPassPurchased();
    return hasCollected(rewardId(data, step, track));
}

bool SeasonPassController::CanClaimReward(int step, SeasonPassState track) const {
    // An unbought pass other than the main one gives nothing on either track, while the main pass
    // loses only its paid one.
    if (needsPurchase() || (track == PURCHASED && !IsSeasonPassPurchased())) return false;
    return IsSeasonPassRewardClaimPeriodActive() && step <= progress().reachedStep && !IsRewardClaimed(step, track);
}

bool SeasonPassController::IsAnyRewardClaimable() const {
    for (int step = 0; step <= progress().reachedStep; step++)
        if (CanClaimReward(step, NORMAL) || CanClaimReward(step, PURCHASED)) return true;
    return chestState() == SeasonPassCoinsChestState::READY_TO_CLAIM_REWARDS;
}

bool SeasonPassController::OnClaimSeasonPassReward(int step, SeasonPassState track, Object& flyFrom) {
    if (!CanClaimReward(step, track)) return false;
    constexpr size_t MostThatFly = 2;  // more rewards come in a box
    const std::vector<RewardDataType> rewards = data.rewards(step, track);
    RewardSource source{.header = GetHeader(), .allowDouble = false};
    if (rewards.size() <= MostThatFly) source.flyFrom = &flyFrom;
    claim(source, rewards,
          [&] { addToStored(key(Keys::seasonPassCollectedRewardsIDs), {rewardId(data, step, track)}); });
    SeasonPassAnalytics::CollectTargetEvent(data.panel, track, step, rewards);
    claimed();
    return true;
}

// Unlike a step's reward id, this one contains the season.
std::string SeasonPassController::chestKey() const { return SeasonPassID() + "CoinChest"; }

SeasonPassCoinsChestState SeasonPassController::chestState() const {
    using enum SeasonPassCoinsChestState;
    // This is asked first, so once the extra days are over even a collected chest is NOT_ACTIVE.
    if (!IsSeasonPassRewardClaimPeriodActive() || !progress().isComplete) return NOT_ACTIVE;
    if (!IsSeasonPassPurchased()) return ACTIVE;
    return hasCollected(chestKey()) ? REWARDS_CLAIMED : READY_TO_CLAIM_REWARDS;
}

std::vector<RewardDataType> SeasonPassController::chestRewards() const {
    std::vector<RewardDataType> rewards = data.chestRewards;
    if (const int coins = progress().chestCoins) addRewards(rewards, {{RewardType::Coin, coins}});
    return rewards;
}

// Gathers everything first and then claims it in one go, so that a single payout holds all sums
// and the ids are stored together. CanClaimReward filters the steps, so those collected one by one
// are skipped.
std::shared_ptr<Payout> SeasonPassController::collectAllRewards() {
    std::vector<std::string> ids;
    std::vector<RewardDataType> all;
    std::vector<std::function<void()>> reports;
    for (int step = 0; step <= progress().reachedStep; step++)
        for (const SeasonPassState track : {NORMAL, PURCHASED}) {
            if (!CanClaimReward(step, track)) continue;
            const std::vector<RewardDataType> rewards = data.rewards(step, track);
            ids.push_back(rewardId(data, step, track));
            addRewards(all, rewards);
            // The rewards are captured by value because the reports run after the loop's own list
            // is gone.
            reports.emplace_back([this, step, track, rewards] {
                SeasonPassAnalytics::CollectTargetEvent(data.panel, track, step, rewards);
            });
        }
    if (chestState() == SeasonPassCoinsChestState::READY_TO_CLAIM_REWARDS) {
        const std::vector<RewardDataType> rewards = chestRewards();
        ids.push_back(chestKey());
        addRewards(all, rewards);
        reports.emplace_back([this, rewards] { SeasonPassAnalytics::CollectTargetEvent(data.panel, rewards); });
    }
    // Null tells the callers that there is nothing to show, and no report or signal goes out.
    if (ids.empty()) return nullptr;
    auto payout = claimWithoutShowing({.header = GetHeader(), .box = RewardBoxType::None, .allowDouble = false}, all,
                                      [&] { addToStored(key(Keys::seasonPassCollectedRewardsIDs), ids); });
    for (const auto& report : reports) report();
    claimed();
    return payout;
}

void SeasonPassController::claimed() {
    service<PanelSnapshots>().InitPanelCloseBalance("CookPassReward", true);
    if (state<SignInState>().IsLoggedIn) UserManager::UpdatedUserIfRequire();
    // Raised last, when the balance and the player's document have been dealt with.
    changed.raise();
}

}  // namespace vantorel
