/*
 * Offers and grants the daily hour of unlimited lives. Two saved dates drive it: one for when the
 * popup was last offered, and one for when the hour was last claimed. A player who closes the
 * popup without claiming can therefore still claim that day, though the popup no longer opens by
 * itself.
 */
#include "progression/lives/free_1hr_unlimited_time.h"

#include <utility>

#include "core/game_utilities.h"
#include "core/store/db_keys.h"
#include "core/store/save_key.h"
#include "core/store/sprefs.h"
#include "core/time/time_rules.h"
#include "engine/scene/world.h"
#include "progression/lives/lives_keys.h"
#include "rewards/box/reward_sounds.h"
#include "rewards/claim.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(Free1HrUnlimitedTime)

namespace {

constexpr int FirstLevels = 2;  // the hour is offered only after these levels

SAVE_KEYS(DailyHourOffered)  // when the popup last opened by itself, which it does once a day

bool wasOffered() {
    // Without a readable date, the hour counts as not offered.
    const auto last = Date::parse(SPrefs::GetString(DailyHourOffered));
    return last && isCurrentDay(last->ticks, GameUtilities::Now());
}

}  // namespace

bool Free1HrUnlimitedTime::CheckForDailyInfiniteHeart() {
    // With 2 completed levels the answer is still false, with 3 the date decides.
    if (SPrefs::GetInt(DBKeys::LastHighestLevelCompleted) <= FirstLevels) return false;
    const auto claimed = Date::parse(SPrefs::GetString(LivesKeys::Daily60minlife));
    return !claimed || !isCurrentDay(claimed->ticks, GameUtilities::Now());
}

bool Free1HrUnlimitedTime::claimDailyHour(Ref<Object> flyFrom) {
    if (!CheckForDailyInfiniteHeart()) return false;
    claim({.header = "Daily hour", .flyFrom = flyFrom, .onEachDevice = true}, {{RewardType::InfiniteHeartTime, 60}},
          [] { SPrefs::SetString(LivesKeys::Daily60minlife, GameUtilities::Now().text()); });
    return true;
}

bool Free1HrUnlimitedTime::wantsToOpen() { return CheckForDailyInfiniteHeart() && !wasOffered(); }

void Free1HrUnlimitedTime::InitialPanelOpenCall(std::function<void()> closeCallback) {
    // The callback must run here too, since no popup will close and call it.
    if (wasOffered()) return closeCallback();  // it was offered while this call was queued
    Offer(std::move(closeCallback));
}

void Free1HrUnlimitedTime::Offer(std::function<void()> closed) {
    // Stored before opening, so that closing the popup unclaimed doesn't bring it up again today.
    SPrefs::SetString(DailyHourOffered, GameUtilities::Now().text());
    CloseAction = std::move(closed);
    OpenPanel();
}

void Free1HrUnlimitedTime::Claim() {
    // The sound depends on a successful claim, but the popup closes either way.
    if (claimDailyHour(heart)) SoundManager::PlayGameplayAudios(RewardSounds::daily_reward_collect_spk);
    ClosePanel();
}

}  // namespace vantorel
