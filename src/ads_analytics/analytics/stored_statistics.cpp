/*
 * Ties the Statistics service to the player's consent and erases the stored statistics once
 * consent is missing. A marker in the preferences records that the erasing is done, so that later
 * starts can skip it.
 */
#include "ads_analytics/analytics/stored_statistics.h"

#include "ads_analytics/ads/consent_controller.h"
#include "core/progress/game_data_save.h"
#include "core/services/byte_brew_events_header.h"
#include "core/services/statistics.h"
#include "core/store/db_keys.h"
#include "core/store/reward.h"
#include "core/store/save_key.h"
#include "core/store/sprefs.h"
#include "progression/ending/win_records.h"

namespace vantorel {
namespace {

SAVE_KEYS(HasNoStatistics)

struct AllowedStatistics : Statistics {
    // Asks for the current consent on each call, so a changed choice needs no new service.
    bool areAllowed() const override { return GoogleMobileAdsConsentController::allowed().analyticsStorage; }
};

}  // namespace

void provideStatistics() { provide<Statistics>(std::make_unique<AllowedStatistics>()); }

void deleteRefusedStatistics() {
    using Totals = RewardTotals;
    // Removing the marker makes a later refusal erase whatever is collected from now on.
    if (service<Statistics>().areAllowed()) return SPrefs::DeleteKey(HasNoStatistics);
    if (SPrefs::HasKey(HasNoStatistics)) return;  // thousands of keys would delay each start
    for (const auto& [reward, value] : namesOf(RewardType()).all())
        for (const char* total :
             {Totals::Earned, Totals::Spent, Totals::Balance, Totals::EarnedSinceReport, Totals::SpentSinceReport})
            SPrefs::DeleteKey(reward + total);
    for (const char* event : eventsThatCountLevels()) SPrefs::DeleteKey(ByteBrewEventsHeader::PlayedLevelKey(event));
    // Goes through three sublevels with three keys each, so 100 unlocked levels mean 900
    // deletions.
    for (int level = 1; level <= highestLevelUnlocked(); level++)
        for (int subLevel = 1; subLevel <= 3; subLevel++)
            for (const auto key : {DBKeys::LevelAttemptString, DBKeys::LevelFailedString, DBKeys::LevelSCFailedString})
                SPrefs::DeleteKey(key(level, subLevel));
    // Set last, so that a run cut short halfway starts the erasing again next time.
    SPrefs::SetBool(HasNoStatistics, true);
}

}  // namespace vantorel
