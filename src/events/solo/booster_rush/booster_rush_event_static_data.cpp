/*
 * Holds the rules of the streak and its saved state. The counter and the level mark are in the
 * save, while the tiers are put together anew by tiersNow() on each question, so a downloaded
 * sheet takes effect without a restart. Targets decide what is lent, and the number of targets
 * reached picks the run time.
 */
#include "events/solo/booster_rush/booster_rush_event_static_data.h"

#include <algorithm>

#include "core/store/sprefs.h"
#include "engine/assets/resource.h"
#include "events/framework/calendar.h"
#include "events/framework/check_event_activate_deactivate.h"
#include "events/framework/sheet_targets.h"
#include "events/solo/booster_rush/booster_rush_keys.h"
#include "leveldata/sheets/ab_testing_events_helper.h"

namespace vantorel {
namespace {

using Keys = BoosterRushKeys;

struct Tiers {
    std::vector<BoosterRushTargetData> tiers;
    std::vector<int> targets;
    // Only the tiers are part of the record, so tiersNow() fills the targets itself.
    RECORD(Tiers, tiers)
};

/// The built-in tiers, or the first targets and all run times of the settings sheet.
Tiers tiersNow() {
    Tiers known = resource<Tiers>("events/solo/booster_rush");
    for (const BoosterRushTargetData& tier : known.tiers) known.targets.push_back(tier.Target);
    const auto* sheet =
        ABTestingEventsHelper::getWholeEventData<BoosterRushGoogleSheet>(EventCalenderName::BoosterRush);
    if (!sheet) return known;
    std::vector<int> downloaded;
    for (const BoosterRushTargetData& row : sheet->list) downloaded.push_back(row.Target);
    // Afterwards the Target fields in tiers may differ from targets. Thresholds are therefore read
    // from targets, and tiers serve only for their run times.
    if (replaceTargets(EventCalenderName::BoosterRush, known.targets, downloaded)) known.tiers = sheet->list;
    return known;
}

}  // namespace

bool BoosterRushEventStaticData::IsBoosterRushUnlockedAndActive() {
    return CheckEventActivateDeActivate::IsEventUnlockedAndActive(Keys::BoosterRushEvent);
}

int BoosterRushEventStaticData::CurrentCounter() { return SPrefs::GetInt(Keys::BoosterRushCurrentCounter); }

void BoosterRushEventStaticData::IncreaseCounter() {
    if (IsBoosterRushUnlockedAndActive() && !IsLastTarget())
        SPrefs::SetInt(Keys::BoosterRushCurrentCounter, CurrentCounter() + 1);
}

void BoosterRushEventStaticData::ResetCounter() {
    if (IsBoosterRushUnlockedAndActive()) SPrefs::SetInt(Keys::BoosterRushCurrentCounter, 0);
}

/// A level that began before the end of the event can also be won after it.
void BoosterRushEventStaticData::SetGameplayStatus(bool value) {
    // Setting the mark needs an active event, but removing it needs only the mark itself. Nothing
    // is written when there is none.
    if (value ? IsBoosterRushUnlockedAndActive() : IsGamplayRunning())
        SPrefs::SetInt(Keys::BoosterRushGameplayKey, value ? 1 : 0);
}

bool BoosterRushEventStaticData::IsGamplayRunning() { return SPrefs::GetInt(Keys::BoosterRushGameplayKey) == 1; }

std::vector<int> BoosterRushEventStaticData::targetValues() { return tiersNow().targets; }

bool BoosterRushEventStaticData::CanApplyBooster(SelectBoosterKey key) {
    const auto* tier = std::ranges::find(TierBoosters, key);
    // This has to come before the subtraction below, which makes an index only from a booster that
    // was found.
    if (tier == std::end(TierBoosters) || !IsBoosterRushUnlockedAndActive()) return false;
    return CurrentCounter() >= targetValues().at(size_t(tier - TierBoosters));
}

bool BoosterRushEventStaticData::IsLastTarget() { return CurrentCounter() >= targetValues().back(); }

int BoosterRushEventStaticData::BoostersRunTimeIndex() {
    // With targets 3, 6 and 9, a streak of 7 has reached two, which gives index 1. A streak of 2
    // has reached none, and the maximum turns -1 into 0.
    const auto reached = std::ranges::count_if(targetValues(), [](int target) { return CurrentCounter() >= target; });
    return std::max(int(reached) - 1, 0);
}

int BoosterRushEventStaticData::BoostersRunTime() {
    const std::vector<BoosterRushTargetData> tiers = tiersNow().tiers;
    // The tiers may be fewer than the targets, and then the last row applies: index 2 with two
    // rows reads row 1.
    return tiers.at(std::min(size_t(BoostersRunTimeIndex()), tiers.size() - 1)).BoostersRunTime;
}

}  // namespace vantorel
