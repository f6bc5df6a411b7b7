/*
 * Draws one random booster a day and keeps it in the save until it is collected. Three saved
 * values work together: the day of the last claim, the index of the booster, and a flag that it
 * has been drawn. GetReward sets the last two, and the claim's callback stores the day and resets
 * them.
 */
#include "engagement/gift_of_the_day/gift_of_the_day.h"

#include <array>
#include <string>

#include "accounts/cloud_save_keys.h"
#include "core/game_utilities.h"
#include "core/store/sprefs.h"
#include "core/time/time_rules.h"
#include "engine/scene/game.h"
#include "events/framework/event_reports.h"
#include "ui/language/localization.h"

namespace vantorel {
namespace {

using Keys = CloudSaveKeys;

SAVE_KEYS(GiftOfTheDayStartKey, GiftOfTheDayCompleteKey)

/// The save holds indexes into this list. The last one is never drawn: it replaces an index that is out of range.
constexpr std::array BoosterAr{RewardType::MagicBooster, RewardType::CandyBooster, RewardType::InstaServe,
                               RewardType::InstaCook,    RewardType::NoBurn,       RewardType::AutoServeBooster,
                               RewardType::TwoXCoin};

EventReports reports() {
    return {.feature = ByteBrewEventsHeader::GiftOfTheDay,
            .start = {GiftOfTheDayStartKey},
            .completion = {GiftOfTheDayCompleteKey},
            .startForgetsCompletion = true};
}

}  // namespace

bool GiftOfTheDay::CanCollectRewardToday() { return isSavedDayOver(Keys::DayStringBoosterReward); }

RewardDataType GiftOfTheDay::GetReward() {
    if (CanCollectRewardToday()) reports().started();
    // The flag keeps the draw stable: later calls on the same day, or after a restart, return the
    // same booster.
    if (SPrefs::GetInt(Keys::DailyBoosterRewardGenerated) == 0 && CanCollectRewardToday()) {
        // The upper bound is exclusive: with 7 entries the call is range(0, 6), which gives 0 to
        // 5.
        SPrefs::SetInt(Keys::TodaysRewardID, game().random.range(0, int(BoosterAr.size()) - 1));
        SPrefs::SetInt(Keys::DailyBoosterRewardGenerated, 1);
    }
    const int id = SPrefs::GetInt(Keys::TodaysRewardID);
    // The sign is tested before the cast to size_t. The -1 that a claim leaves behind fails here
    // and gives the last entry.
    const bool isValid = id >= 0 && size_t(id) < BoosterAr.size();
    return {isValid ? BoosterAr[size_t(id)] : BoosterAr.back(), 1};
}

Shown GiftOfTheDay::CollectTodaysReward(Ref<Object> flyFrom) {
    if (!CanCollectRewardToday()) return nullptr;
    // Must be read before the claim, whose callback overwrites the index.
    const RewardDataType reward = GetReward();
    Shown shown = claim({.header = translatable("Gift Of the Day!"), .box = RewardBoxType::None, .flyFrom = flyFrom},
                        {reward}, [] {
                            // Storing the day ends today's gift, and the reset of the index and
                            // flag makes room for tomorrow's draw.
                            SPrefs::SetString(Keys::DayStringBoosterReward, GameUtilities::Now().text());
                            SPrefs::SetInt(Keys::TodaysRewardID, -1);
                            SPrefs::SetInt(Keys::DailyBoosterRewardGenerated, 0);
                        });
    reports().paid("Target_0", {reward});
    reports().completed();
    return shown;
}

}  // namespace vantorel
