/*
 * Runs the food rush from one stored record: the start time, the customers served and a flag for
 * each chest. StartThisEvent() writes a new record when a run may begin, GameCompleted() adds to
 * it, and collect() sets the flags of the chests it pays. Whether a run is on is not stored but
 * worked out from the start time and the clock. Reached chests stay collectable after the run, and
 * updateOnMap() opens the popup for them when a run ends on the map.
 */
#include "events/solo/food_rush/food_rush_event.h"

#include <algorithm>

#include "core/game_utilities.h"
#include "core/store/sprefs.h"
#include "core/time/time_rules.h"
#include "engine/assets/resource.h"
#include "events/framework/event_help.h"
#include "events/framework/event_reports.h"
#include "events/framework/event_strip.h"
#include "events/framework/event_ui_button.h"
#include "events/framework/save_common_event_data.h"
#include "events/framework/sheet_targets.h"
#include "events/solo/food_rush/food_rush_keys.h"
#include "progression/ending/extra_chance_script.h"
#include "progression/ending/level_won.h"
#include "records/players/published_field.h"
#include "rewards/claim.h"
#include "rewards/tickets/event_tickets.h"
#include "ui/arrival/ui_panel_opener.h"
#include "ui/language/localization.h"
#include "ui/popups/open_popup_container.h"

namespace vantorel {
namespace {

using Keys = FoodRushKeys;

// Earlier versions published the record.
const Published<std::string> publishedRecord(Keys::FoodRushData, {.takes = ifNotBlank, .publishes = never});

struct Chests {
    std::vector<Milestone> chests;
    RECORD(Chests, chests)
};

EventReports reports() {
    return {.feature = ByteBrewEventsHeader::FoodRush,
            .start = {Keys::FoodRushStartByteBrewKey, ReportPeriod::Week},
            .completion = {Keys::FoodRushCompleteByteBrewKey, ReportPeriod::Week}};
}

void save(const FoodRushDatas& datas) { SaveCommonEventData::SaveData(Keys::FoodRushData, datas); }

/// A run is also over when the clock was ahead at its start.
Date endOf(const FoodRushDatas& datas) {
    const Date start{datas.StartTime};
    // A run that starts at 10:00 ends at 13:00, whatever the calendar's window says.
    return clockWentBack(start, GameUtilities::Now()) ? Date{} : start + Span::hours(FoodRushEvent::TotalTimeForEvent);
}

}  // namespace

// ---- its state

std::optional<FoodRushDatas> FoodRushEvent::GetFoodRushDatas() {
    const auto datas = SaveCommonEventData::GetData<FoodRushDatas>(Keys::FoodRushData);
    // A start of 0 is the default of an empty record and stands for no run.
    return datas.StartTime > 0 ? std::optional(datas) : std::nullopt;
}

bool FoodRushEvent::IsEventIsRunning() const {
    const auto datas = GetFoodRushDatas();
    return datas && GameUtilities::Now() < endOf(*datas);
}

// This doesn't ask whether the run is still on, so chests can be collected after it.
bool FoodRushEvent::IsRewradAvailableToCollect() const {
    const auto datas = GetFoodRushDatas();
    return datas && std::ranges::any_of(chests(), [&](const Milestone& chest) {
               return !chest.claimed && datas->TotalCustomerServed >= chest.threshold;
           });
}

std::vector<Milestone> FoodRushEvent::chests() const {
    std::vector<Milestone> all =
        withSheet(EventCalenderName::FoodRush, resource<Chests>("events/solo/food_rush").chests);
    const FoodRushDatas datas = GetFoodRushDatas().value_or(FoodRushDatas{});
    // The record has three flags, and at() throws if the list has more chests than that.
    for (size_t i = 0; i < all.size(); i++) all[i].claimed = datas.ChestCollected.at(i);
    return all;
}

std::optional<Date> FoodRushEvent::runEnd() const {
    const auto datas = GetFoodRushDatas();
    return datas ? std::optional(endOf(*datas)) : std::nullopt;
}

bool FoodRushEvent::hadItsRun() const {
    const auto datas = GetFoodRushDatas();
    const auto window = timer().window();
    // The start decides to which window a run belongs. One that began in this window counts even
    // when it is over, so the window gives no second run.
    return datas && window && window->has(Date{datas->StartTime});
}

// ---- the run

void FoodRushEvent::StartThisEvent() {
    hasRunOnMap_ = false;
    TimedEvent::StartThisEvent();
    // A new run replaces the whole record. That is why it waits until the old run is over and its
    // reached chests are collected, or they would be lost.
    if (timer().IsEventActiveAndUnlocked() && !hadItsRun() && !IsEventIsRunning() && !hasPrize()) startRun();
    const auto datas = GetFoodRushDatas();
    if (datas && IsEventIsRunning() && datas->TotalCustomerServed < chests().back().threshold) CompleteEvent();
}

void FoodRushEvent::updateOnMap() {
    if (IsEventIsRunning()) {
        hasRunOnMap_ = true;
    } else if (hasRunOnMap_ && !OpenPopupContainer::IsActiveAnyPopup() &&
               !UiPanelOpener::Instance->IsAutoOpenRunning()) {
        hasRunOnMap_ = false;
        if (hasPrize()) button()->InitialPanelOpenCall(nullptr);
    }
}

void FoodRushEvent::startRun() {
    // The fields left out take their defaults: no customers and no collected chests.
    save({.StartTime = GameUtilities::Now().ticks});
    StartEvent();
}

void FoodRushEvent::GameCompleted(int customers) {
    // The time of the win counts. A level begun during the run but won after its end adds nothing.
    if (!IsEventIsRunning()) return;
    FoodRushDatas datas = *GetFoodRushDatas();
    datas.TotalCustomerServed += customers;
    save(datas);
    state<EventTickets>().AddTicket(RewardType::CustomerTarget);
}

// ---- the chests

void FoodRushEvent::GiveRewardForSpecificChest(int index) {
    // Chests count from 0 and reports from 1. Nothing is reported when the chest wasn't paid.
    if (collect({index})) CollectTargetEvent(index + 1, chests().at(size_t(index)).rewards);
}

// The result is null when nothing is left to pay, which tells the popup that it can close at once.
std::shared_ptr<Signal<>> FoodRushEvent::GiveRemainingRewards() { return collect({0, 1, 2}); }

// Unreached and collected chests are skipped, so callers may ask for any of them. With thresholds
// 10, 20 and 30, 25 customers and the first chest collected, asking for all three pays only the
// second. The rewards of several chests are joined into one claim.
std::shared_ptr<Signal<>> FoodRushEvent::collect(const std::vector<int>& wanted) {
    auto datas = GetFoodRushDatas();
    if (!datas) return nullptr;
    std::vector<RewardDataType> rewards;
    const std::vector<Milestone> all = chests();
    for (const int index : wanted) {
        const Milestone& chest = all.at(size_t(index));
        if (chest.claimed || datas->TotalCustomerServed < chest.threshold) continue;
        // This changes only the local copy. The flags reach the save through the callback given to
        // claim(), so they are stored as part of the claim.
        datas->ChestCollected.at(size_t(index)) = true;
        rewards.insert(rewards.end(), chest.rewards.begin(), chest.rewards.end());
    }
    if (rewards.empty()) return nullptr;
    return claim({.header = translatable("Food Rush Event Rewards!"), .onEachDevice = true}, rewards,
                 [&] { save(*datas); });
}

// ---- its explanation and its reports

void FoodRushEvent::explain() {
    // Without a record, both times come from the calendar's window.
    const Date start = GetFoodRushDatas() ? Date{GetFoodRushDatas()->StartTime} : timer().GetEventStartDateTime();
    EventHelp::open(row(), start, runEnd().value_or(timer().GetEventEndDateTime()));
}

void FoodRushEvent::StartEvent() { reports().started(); }
void FoodRushEvent::CompleteEvent() { reports().completed(); }
void FoodRushEvent::CollectTargetEvent(int Target, const std::vector<RewardDataType>& rewards) {
    reports().paid("Target_" + std::to_string(Target), rewards);
}

void startFoodRush() {
    // The event is looked up at each call, so the callbacks hold no pointer to it.
    const auto event = [] { return state<StartChecks>().find<FoodRushEvent>(); };
    state<LevelWon>().add(LevelWonPlace::FoodRush,
                          [event](const WonLevel& won) { event()->GameCompleted(won.play.GetCustomerServerd()); });
    state<EventsAtRisk>().add(EventAtRiskPlace::FoodRush, [event](Object& icons) {
        const int customers = GameController::instance->GetCustomerServerd();
        // The record may be missing here. It is read only after IsEventIsRunning(), which is false
        // without one.
        const auto datas = FoodRushEvent::GetFoodRushDatas();
        if (customers > 0 && event()->IsEventIsRunning() &&
            datas->TotalCustomerServed < event()->chests().back().threshold)
            showAtRisk(icons, "icon_event_food_rush", std::to_string(customers));
    });
}

}  // namespace vantorel
