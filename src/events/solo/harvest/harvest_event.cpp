/*
 * Keeps the week's state of the dish harvest in saved keys: one dish count for the free track and
 * an active cell per track. A claim first looks at the week and at the track's target, then hands
 * its rewards and the step to the next cell to the payout together. Dishes move only the free
 * track; a bought track may open what the free one has passed. The published fields at the top say
 * how the same keys are merged between devices, so a new count has to be added there as well.
 */
#include "events/solo/harvest/harvest_event.h"

#include <algorithm>
#include <cstdlib>

#include "core/diagnostics/debug_class.h"
#include "core/store/sprefs.h"
#include "core/time/server_time_check_controller.h"
#include "engine/loading/scenes.h"
#include "events/framework/event_reports.h"
#include "events/framework/event_ui_button.h"
#include "events/framework/period_purchase.h"
#include "events/solo/harvest/dish_harvest_first_time_hint.h"
#include "events/solo/harvest/harvesh_progress.h"
#include "events/solo/harvest/harvest_keys.h"
#include "records/players/published_field.h"
#include "ui/language/localization.h"
#include "ui/popups/get_popup.h"

namespace vantorel {
namespace {

using Keys = HarvestKeys;
using enum HarvestTrack;

// A track that was bought on one device is open on all.
const PublishedRules OpenUntil{.merges = laterEnd, .mostAhead = Span::days(7 + 1)};
const Published<std::string> boosterTrack(Keys::BoosterDishHarvestPurchaseDate, OpenUntil);
const Published<std::string> spoonTrack(Keys::SpoonDishHarvestPurchaseDate, OpenUntil);
const Published<std::string> progressRecord(Keys::cookingHarvestSaveData, {.takes = ifNotBlank, .publishes = ifSaved});

int64_t weekEnd(const Data::Map&);
Data::Map mergeCrates(const Data::Map&, const Data::Map&);

// Counts from two different weeks can't be compared, so the counts below are grouped under the
// week's end, and mergeCrates combines them.
const PublishedGroup Week = ofPeriod(weekEnd, mergeCrates);
const Published<std::string> lastEnd(Keys::lastHarvestEndDate, {.merges = laterEnd, .group = &Week});
const PublishedRules Count{.merges = greater, .endsWithPlayer = true, .group = &Week};
const Published<int> progress(Keys::HarvestCurrentProgress, Count);
const Published<int> freeCell(Keys::HarvestActiveCellID, Count);
const Published<int> boosterCell(Keys::BoosterHarvestActiveCellID, Count);
const Published<int> spoonCell(Keys::SpoonHarvestActiveCellID, Count);

// Turns the stored end date into the period that the group is compared by. Text that can't be
// parsed falls back to a default date, so a new save needs no special case.
int64_t weekEnd(const Data::Map& values) {
    const Date end = Date::parse(lastEnd.of(values)).value_or(Date{}).midnight();
    return ServerTimeCheckController::endOfBegun(end, Span::days(7));
}

/// The dishes count for the crate that the player has reached with them.
Data::Map mergeCrates(const Data::Map& a, const Data::Map& b) {
    // Field by field, the greater count would win, which could join the crate of one device with
    // the dishes of the other. With crate 5 and 2 dishes on one and crate 4 and 30 dishes on the
    // other, that gives crate 5 with 30. The dishes are therefore taken again from the side that
    // is further, here 2.
    Data::Map both = mergeEach(a, b);
    both[progress.key] = progress.of(further(a, b, {&freeCell, &progress}));
    return both;
}

EventReports reports() {
    return {.feature = ByteBrewEventsHeader::DishHarvest,
            .start = {Keys::DisHarvestStartKey},
            .completion = {Keys::DishHarvestCompleteKey},
            .startForgetsCompletion = true};
}

// The diamond track is saved under the spoon key. Saves depend on these names, so the mismatch has
// to stay.
const char* cellKey(HarvestTrack track) {
    if (track == BoosterHarvest) return Keys::BoosterHarvestActiveCellID;
    return track == DiamondHarvest ? Keys::SpoonHarvestActiveCellID : Keys::HarvestActiveCellID;
}

void setProgress(int dishes) { SPrefs::SetInt(Keys::HarvestCurrentProgress, dishes); }

}  // namespace

// ---- the map

void HarvestEvent::StartThisEvent() {
    DishHarvestStartCheck::StartThisEvent();
    // The widget is created only when the button has none, so starting the event again doesn't
    // stack a second one.
    if (button() && !button()->object().getInChildren<HarveshProgress>(true))
        create("events/harvest/button_progress", button()->object());
}

void HarvestEvent::updateOnMap() {
    if (auto* shown = button() ? button()->object().getInChildren<HarveshProgress>() : nullptr)
        shown->InitProgress(false, DishHarvest);
}

void HarvestEvent::tap() {
    // Once the first-time key is 1, or while the button isn't shown, the tap takes the ordinary
    // way.
    if (!isShown() || SPrefs::GetInt(Keys::DishHarvestFirstTimePlay) == 1) return DishHarvestStartCheck::tap();
    timer().UnlockedBtnClick([] {
        // The completion goes first because the start report is set to forget it.
        CompletEvent();
        StartEvent();
        openPopup<DishHarvestFirstTimeHint>();
    });
}

void HarvestEvent::begun() {
    DishHarvestStartCheck::begun();
    // A week that was paid for in advance is used up here. The base class has to begin the week
    // first, since the track is stored with the end date of the new week.
    for (const HarvestTrack track : PaidTracks)
        if (takePrepaidPeriod(productOf(track))) SPrefs::SetString(purchaseKey(track), currentEndDate().text());
}

void HarvestEvent::ended() {
    DishHarvestStartCheck::ended();
    CompletEvent();
}

// ---- the tracks

int HarvestEvent::progress() { return SPrefs::GetInt(Keys::HarvestCurrentProgress); }
// Cells count from 1, but an unset key reads as 0. The lower limit also keeps the `- 1` of the
// list lookups from going below zero.
int HarvestEvent::activeCell(HarvestTrack track) { return std::max(SPrefs::GetInt(cellKey(track)), 1); }

/// The last cell needs no dishes.
bool HarvestEvent::IsDishHarvestTargetAchived() {
    const std::vector<HarvestData> cells = HarvestDataFile::load();
    // An active cell beyond the last means that all are open, so neither half of the condition
    // holds and the list isn't read out of range.
    const int active = GetActiveCirlceIndex(), last = int(cells.size());
    return active == last || (active < last && progress() >= cells[size_t(active) - 1].RewardCellTarget);
}

bool HarvestEvent::IsTargetAchieved(HarvestTrack track) const {
    if (track == DishHarvest) return IsDishHarvestTargetAchived();
    // The comparison is strict because the free track's active cell is itself not open yet. With
    // the free track at 4, crates 1 to 3 are open: a bought track at 3 can open its crate, and one
    // at 4 has to wait.
    return isPurchased(track) && activeCell(track) < GetActiveCirlceIndex();
}

std::optional<HarvestTrack> HarvestEvent::CanCollectotherHarvestReward() const {
    for (const HarvestTrack track : PaidTracks)
        if (IsTargetAchieved(track)) return track;
    return {};
}

std::optional<HarvestTrack> HarvestEvent::nextClaim(HarvestTrack shown) const {
    if (!isRunning()) return {};
    const auto behind = CanCollectotherHarvestReward();
    // The free track goes first when it is on show or when no bought track is behind. A player who
    // looks at a paid track therefore finishes the catching up before the popup moves back to the
    // free one.
    const bool freeIsNext = IsDishHarvestTargetAchived() && (shown == DishHarvest || !behind);
    return freeIsNext ? std::optional(DishHarvest) : behind;
}

/// Dishes beyond the target count for the next cell. The last two cells open without any.
void HarvestEvent::SetDataToNextCell(HarvestTrack track) {
    const std::vector<HarvestData> cells = HarvestDataFile::load();
    const int claimed = activeCell(track), next = claimed + 1;
    SPrefs::SetInt(cellKey(track), next);
    // Paid tracks use up no dishes, so they must leave the shared count alone.
    if (track != DishHarvest) return;
    const bool isLastButOne = next + 1 == int(cells.size());
    // Normally the surplus is carried over: 26 dishes for a target of 20 leave 6. With 30 cells,
    // claiming cell 28 instead fills the count to the target of cell 29, which can then open at
    // once. Claiming 29 brings the count back to 0, and cell 30 opens without looking at it.
    setProgress(isLastButOne ? cells[size_t(next) - 1].RewardCellTarget
                             : std::abs(cells[size_t(claimed) - 1].RewardCellTarget - progress()));
}

std::shared_ptr<Payout> HarvestEvent::claimCell(HarvestTrack track, Object& flyFrom) {
    checkWindow();  // the week may just have ended
    if (!isRunning() || !IsTargetAchieved(track)) return nullptr;
    const HarvestData cell = HarvestDataFile::load().at(size_t(activeCell(track)) - 1);
    // The step to the next cell is passed along with the rewards instead of being taken
    // afterwards, so that one isn't saved without the other.
    return claimWithoutShowing(
        {.header = translatable("Dish Harvest"), .box = RewardBoxType::None, .flyFrom = &flyFrom, .allowDouble = false},
        cell.rewards(track), [track] { SetDataToNextCell(track); });
}

bool HarvestEvent::unlock(HarvestTrack track) {
    checkWindow();
    if (!isRunning() || isPurchased(track)) return false;
    // The purchase is stored as the end date of the running week, in the same form that begun()
    // writes for a prepaid one.
    SPrefs::SetString(purchaseKey(track), currentEndDate().text());
    return true;
}

std::shared_ptr<Payout> HarvestEvent::catchUp(HarvestTrack track) {
    if (!isRunning() || !IsTargetAchieved(track)) return nullptr;
    const std::vector<HarvestData> cells = HarvestDataFile::load();
    const int free = GetActiveCirlceIndex();
    std::vector<RewardDataType> rewards;
    // Collects from the track's own cell up to, but not including, the free one. With the free
    // track at 5 and this one at 1, crates 1 to 4 are paid. The size limit matters once the free
    // track stands beyond the last cell.
    for (int cell = activeCell(track); cell < free && cell <= int(cells.size()); cell++) {
        const auto& more = cells[size_t(cell) - 1].rewards(track);
        rewards.insert(rewards.end(), more.begin(), more.end());
    }
    return claimWithoutShowing({.header = track == BoosterHarvest ? translatable("Booster Harvest Rewards!")
                                                                  : translatable("Gem Harvest Rewards!"),
                                .box = RewardBoxType::None,
                                .allowDouble = false},
                               rewards, [&] { SPrefs::SetInt(cellKey(track), free); });
}

const char* HarvestEvent::productOf(HarvestTrack track) {
    return track == BoosterHarvest ? "harvest_boosters" : "harvest_diamonds";
}

// ---- its reports

void HarvestEvent::StartEvent() { reports().started(); }
void HarvestEvent::CompletEvent() { reports().completed({.Target = "MainPanel_Complete"}); }
void HarvestEvent::CollectTargetEvent(int Target, const std::vector<RewardDataType>& rewards) {
    reports().paid("MainPanel_Target_" + std::to_string(Target), rewards);
}

// ---- for testers

void HarvestEvent::TestIncreaseDishHarvest(int IncreaseVal) {
    if (CheckQNL_STORE::CheckIsTester()) setProgress(progress() + IncreaseVal);
}

// Moves the free track only; the cells of the paid tracks stay where they are.
void HarvestEvent::_cheatAddData(int cell, int dishes) {
    if (!CheckQNL_STORE::CheckIsTester()) return;
    SPrefs::SetInt(Keys::HarvestActiveCellID, cell);
    setProgress(dishes);
    DebugClass::DebugMessageWithColor("Cheat added data!", "red");
}

void HarvestEvent::RemoveDate() {
    if (CheckQNL_STORE::CheckIsTester()) SPrefs::SetString(Keys::lastHarvestEndDate, "");
}

}  // namespace vantorel
