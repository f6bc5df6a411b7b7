#include "events/solo/harvest/dish_harvest_start_check.h"

#include <algorithm>

#include "core/diagnostics/debug_class.h"
#include "core/game_utilities.h"
#include "core/store/save_key.h"
#include "core/store/sprefs.h"
#include "events/framework/reward_sums.h"
#include "events/framework/save_common_event_data.h"
#include "events/solo/harvest/harvest_keys.h"
#include "leveldata/sheets/ab_testing_events_helper.h"
#include "leveldata/sheets/sheet_tables.h"
#include "ui/prompts/new_alert_popup_controller.h"

namespace vantorel {
namespace {

using Keys = HarvestKeys;

SAVE_KEYS(SaveDishHarvestProgressDataKey)  // the progress of the last week that the player has seen

/// The fields are named after the keys whose values they hold.
struct SaveHarvestProgressDataClass {
    std::string ActiveHarvesType, lastHarvestEndDate;
    int HarvestCurrentProgress = 0, HarvestActiveCellID = 0, BoosterHarvestActiveCellID = 0,
        SpoonHarvestActiveCellID = 0;
    std::string DishHarvestActiveStatus, BoosterDishHarvestPurchaseDate, SpoonDishHarvestPurchaseDate;
    RECORD(SaveHarvestProgressDataClass, ActiveHarvesType, lastHarvestEndDate, HarvestCurrentProgress,
           HarvestActiveCellID, BoosterHarvestActiveCellID, SpoonHarvestActiveCellID, DishHarvestActiveStatus,
           BoosterDishHarvestPurchaseDate, SpoonDishHarvestPurchaseDate)
};

/// Returns whether the text is a date on this day.
bool isOn(const std::string& text, Date day) {
    const auto date = Date::parse(text);
    return date && date->midnight() == day.midnight();
}

const std::vector<DishHarvestSheetData>* trackOf(SidePanels panel) {
    const auto* table = ABTestingEventsHelper::GetEventData<DishHarvestGoogleSheet>(EventCalenderName::DishHarvest);
    if (!table) return nullptr;
    const auto track = std::ranges::find(table->list, panel, &DishHarvestType::type);
    return track == table->list.end() ? nullptr : &track->TargetList;
}

}  // namespace

void DishHarvestStartCheck::StartThisEvent() {
    updateWeek();
    TimedEvent::StartThisEvent();
}

void DishHarvestStartCheck::updateWeek() {
    const auto week = timer().window();
    if (!week || !timer().IsEventIsUnlocked() || NewAlertPopupController::CheckServerTimeIsMisMatched()) return;
    CheckReward_In_PreviousRecord();
    currentEndDate = week->end;
    SPrefs::SetString(Keys::ActiveHarvesType, "DishHarvest");

    const std::string stored = SPrefs::GetString(Keys::lastHarvestEndDate);
    const bool isUnreadable = !stored.empty() && !Date::parse(stored);
    if (isUnreadable) {  // the progress counts for this week, and only for this one
        DebugClass::DebugMessageWithColor("Wrong parsedHarvestEndDate Format: " + stored, "red");
        SPrefs::SetString(Keys::lastHarvestEndDate, currentEndDate.text());
    }
    if (isUnreadable || isOn(stored, currentEndDate)) {
        if (!IsPreviousRewardAvailable) SaveProgress();
    } else {
        SPrefs::SetString(Keys::lastHarvestEndDate, currentEndDate.text());
        SPrefs::SetInt(Keys::HarvestCurrentProgress, 0);
        for (const char* cell :
             {Keys::HarvestActiveCellID, Keys::BoosterHarvestActiveCellID, Keys::SpoonHarvestActiveCellID})
            SPrefs::SetInt(cell, 1);
        SPrefs::SetString(Keys::DishHarvestActiveStatus, "Yes");
    }
    IsPurchaedBoosterHarvest = isOn(SPrefs::GetString(Keys::BoosterDishHarvestPurchaseDate), currentEndDate);
    IsPurchaedSpoonHarvest = isOn(SPrefs::GetString(Keys::SpoonDishHarvestPurchaseDate), currentEndDate);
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
    IsPreviousRewardAvailable = false;
    PreviousRewardData.clear();
    if (!SaveCommonEventData::HasData(SaveDishHarvestProgressDataKey)) return;
    const auto last = SaveCommonEventData::GetData<SaveHarvestProgressDataClass>(SaveDishHarvestProgressDataKey);
    const auto end = Date::parse(last.lastHarvestEndDate);
    if (!end) return SaveCommonEventData::DeleteData(SaveDishHarvestProgressDataKey);
    if (GameUtilities::Now().midnight() <= end->midnight()) return;

    const auto* targets = trackOf(SidePanels::MainPanel);
    const auto* boosters = isOn(last.BoosterDishHarvestPurchaseDate, *end) ? trackOf(SidePanels::Booster) : nullptr;
    const auto* spoons = isOn(last.SpoonDishHarvestPurchaseDate, *end) ? trackOf(SidePanels::Gem) : nullptr;
    for (size_t cell = size_t(std::max(last.HarvestActiveCellID, 1) - 1); targets && cell < targets->size(); cell++) {
        if (last.HarvestCurrentProgress < targets->at(cell).RewardCellTarget) break;
        IsPreviousRewardAvailable = true;
        for (const auto* track : {targets, boosters, spoons})
            if (track && cell < track->size()) addRewards(PreviousRewardData, track->at(cell).rewardList);
    }
}

}  // namespace vantorel
