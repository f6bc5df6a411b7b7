/*
 * Takes the dish harvest from one week to the next. StartThisEvent calls updateWeek, which first
 * looks in the saved record for reached targets of an ended week, and then either saves the
 * progress of the running week to that record or begins a new week. The end date identifies a
 * week: progress and purchases count while their stored date falls on currentEndDate. That date is
 * reckoned from today(), which AddDays can move ahead of the clock.
 */
#include "events/solo/harvest/dish_harvest_start_check.h"

#include <algorithm>

#include "core/diagnostics/debug_class.h"
#include "core/game_utilities.h"
#include "core/store/past_periods.h"
#include "core/store/save_key.h"
#include "core/store/sprefs.h"
#include "engine/scene/setting.h"
#include "events/framework/reward_sums.h"
#include "events/framework/save_common_event_data.h"
#include "events/solo/harvest/harvest_keys.h"
#include "ui/prompts/new_alert_popup_controller.h"

namespace vantorel {
namespace {

using Keys = HarvestKeys;

const Setting<int> AddDays("events.harvestAddDays", 0, "Days that the calendar of the dish harvest is ahead.");

SAVE_KEYS(SaveDishHarvestProgressDataKey)  // the progress of the last week that the player has seen

/// The fields are named after the keys whose values they hold.
struct SaveHarvestProgressDataClass {
    // SaveProgress fills these fields by position, so both orders have to change together; two
    // swapped numbers would still compile.
    std::string ActiveHarvesType, lastHarvestEndDate;
    int HarvestCurrentProgress = 0, HarvestActiveCellID = 0, BoosterHarvestActiveCellID = 0,
        SpoonHarvestActiveCellID = 0;
    std::string DishHarvestActiveStatus, BoosterDishHarvestPurchaseDate, SpoonDishHarvestPurchaseDate;
    RECORD(SaveHarvestProgressDataClass, ActiveHarvesType, lastHarvestEndDate, HarvestCurrentProgress,
           HarvestActiveCellID, BoosterHarvestActiveCellID, SpoonHarvestActiveCellID, DishHarvestActiveStatus,
           BoosterDishHarvestPurchaseDate, SpoonDishHarvestPurchaseDate)
};

const PastPeriods pastWeeks("DishHarvest", {Keys::HarvestCurrentProgress, Keys::HarvestActiveCellID,
                                            Keys::BoosterHarvestActiveCellID, Keys::SpoonHarvestActiveCellID});

/// Returns whether the text is a date on this day.
bool isOn(const std::string& text, Date day) {
    // Empty or unreadable text gives false. Comparing midnights ignores the time of day.
    const auto date = Date::parse(text);
    return date && date->midnight() == day.midnight();
}

Date today() { return GameUtilities::Now() + Span::days(AddDays.get()); }

}  // namespace

void DishHarvestStartCheck::StartThisEvent() {
    updateWeek();
    TimedEvent::StartThisEvent();
}

Date DishHarvestStartCheck::currentEndDate() const {
    constexpr int DaysToSearch = 14;
    // Takes the first day with a window, from today to 13 days ahead: the running week if there is
    // one, otherwise the next.
    for (int day = 0; day < DaysToSearch; day++)
        if (const auto week = windowAround(row(), today() + Span::days(day))) return week->end;
    return today().midnight();
}

std::optional<Date> DishHarvestStartCheck::runEnd() const {
    // Moves the end back to the real clock: with AddDays at 3, a week that ends on the 20th for
    // today() ends on the 17th.
    return isRunning() ? std::optional(currentEndDate() - Span::days(AddDays.get())) : std::nullopt;
}

bool DishHarvestStartCheck::isPurchased(HarvestTrack track) const {
    // This track needs no purchase, and it must not get to purchaseKey, which would return the
    // spoon key for it.
    if (track == HarvestTrack::DishHarvest) return true;
    return isOn(SPrefs::GetString(purchaseKey(track)), currentEndDate());
}

const char* DishHarvestStartCheck::purchaseKey(HarvestTrack track) {
    return track == HarvestTrack::BoosterHarvest ? Keys::BoosterDishHarvestPurchaseDate
                                                 : Keys::SpoonDishHarvestPurchaseDate;
}

void DishHarvestStartCheck::updateWeek() {
    if (!timer().window() || !timer().IsEventIsUnlocked() || NewAlertPopupController::CheckServerTimeIsMisMatched())
        return;
    // Has to come before SaveProgress, which overwrites the record that this reads.
    CheckReward_In_PreviousRecord();
    SPrefs::SetString(Keys::ActiveHarvesType, nameOf(HarvestType::DishHarvest));
    SPrefs::SetString(Keys::DishHarvestActiveStatus, "Yes");

    const Date end = currentEndDate();
    const std::string stored = SPrefs::GetString(Keys::lastHarvestEndDate);
    const bool isUnreadable = !stored.empty() && !Date::parse(stored);
    if (isUnreadable) {  // the progress counts for this week, and only for this one
        DebugClass::DebugMessageWithColor("Wrong parsedHarvestEndDate Format: " + stored, "red");
        SPrefs::SetString(Keys::lastHarvestEndDate, end.text());
    }
    // The local copy still holds the unreadable text, so the flag has to be asked as well.
    if (isUnreadable || isOn(stored, end)) {
        // While rewards of an earlier week are due, the record is kept, so the next call finds
        // them again.
        if (!IsPreviousRewardAvailable) SaveProgress();
        return;
    }
    SPrefs::SetString(Keys::lastHarvestEndDate, end.text());
    // An empty date also gets here. When change() returns true, the values stay as they are after
    // it; otherwise the week begins with no progress and with cell 1 in the three tracks.
    if (pastWeeks.change(stored, end.text())) return;
    SPrefs::SetInt(Keys::HarvestCurrentProgress, 0);
    for (const char* cell :
         {Keys::HarvestActiveCellID, Keys::BoosterHarvestActiveCellID, Keys::SpoonHarvestActiveCellID})
        SPrefs::SetInt(cell, 1);
}

void DishHarvestStartCheck::ended() { SPrefs::SetString(Keys::DishHarvestActiveStatus, "No"); }

void DishHarvestStartCheck::SaveProgress() const {
    SaveCommonEventData::SaveData(
        SaveDishHarvestProgressDataKey,
        SaveHarvestProgressDataClass{
            SPrefs::GetString(Keys::ActiveHarvesType), SPrefs::GetString(Keys::lastHarvestEndDate),
            SPrefs::GetInt(Keys::HarvestCurrentProgress), SPrefs::GetInt(Keys::HarvestActiveCellID),
            SPrefs::GetInt(Keys::BoosterHarvestActiveCellID), SPrefs::GetInt(Keys::SpoonHarvestActiveCellID),
            SPrefs::GetString(Keys::DishHarvestActiveStatus), SPrefs::GetString(Keys::BoosterDishHarvestPurchaseDate),
            SPrefs::GetString(Keys::SpoonDishHarvestPurchaseDate)});
}

/// Looks for a target that the saved week had reached. On the Monday after it, the week still counts as running.
void DishHarvestStartCheck::CheckReward_In_PreviousRecord() {
    // Starts from nothing, so that repeated calls do not add the same rewards twice.
    IsPreviousRewardAvailable = false;
    PreviousRewardData.clear();
    if (!SaveCommonEventData::HasData(SaveDishHarvestProgressDataKey)) return;
    const auto last = SaveCommonEventData::GetData<SaveHarvestProgressDataClass>(SaveDishHarvestProgressDataKey);
    const auto end = Date::parse(last.lastHarvestEndDate);
    if (!end) return SaveCommonEventData::DeleteData(SaveDishHarvestProgressDataKey);
    // The last day still belongs to the week: with an end on the 13th, targets are looked for from
    // the 14th.
    if (today().midnight() <= end->midnight()) return;

    const HarvestType harvest = last.ActiveHarvesType == nameOf(HarvestType::CookingHarvest)
                                    ? HarvestType::CookingHarvest
                                    : HarvestType::DishHarvest;
    const std::vector<HarvestData> cells = HarvestDataFile::load(harvest);
    // Cells count from 1, and max keeps a 0 from wrapping to a huge index. With active cell 3,
    // progress 50 and targets 10, 20, 30, 50 and 80, cells 3 and 4 are added and the 80 ends the
    // loop, which relies on ascending targets.
    for (size_t i = size_t(std::max(last.HarvestActiveCellID, 1) - 1); i < cells.size(); i++) {
        if (last.HarvestCurrentProgress < cells[i].RewardCellTarget) break;
        IsPreviousRewardAvailable = true;
        addRewards(PreviousRewardData, cells[i].rewards(HarvestTrack::DishHarvest));
        // Compares with the end of the saved week, because currentEndDate has moved on by now.
        if (isOn(last.BoosterDishHarvestPurchaseDate, *end))
            addRewards(PreviousRewardData, cells[i].rewards(HarvestTrack::BoosterHarvest));
        if (isOn(last.SpoonDishHarvestPurchaseDate, *end))
            addRewards(PreviousRewardData, cells[i].rewards(HarvestTrack::DiamondHarvest));
    }
}

}  // namespace vantorel
