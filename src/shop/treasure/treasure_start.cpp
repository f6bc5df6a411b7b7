#include "shop/treasure/treasure_start.h"

#include <algorithm>

#include "core/store/sprefs.h"
#include "core/time/base_timer.h"
#include "leveldata/sheets/event_calender.h"
#include "shop/offers/offer_keys.h"
#include "shop/treasure/endless_treasure_controller.h"
#include "shop/treasure/treasure_boards.h"
#include "shop/treasure/treasure_cycle.h"
#include "shop/treasure/treasure_records.h"
#include "ui/arrival/auto_open_offers.h"
#include "ui/arrival/level_panel_promos.h"
#include "ui/language/localization.h"

namespace vantorel {

DEFINE_COMPONENT(EndlessTreasureButton)

namespace {

using Cycle = StaticEndlessTreasureEventTimer;

const EventCalender_GoogleSheet* calendar() { return state<EventCalendars>().find(EventCalenderName::EndlessTreasure); }

void storeRunning(bool isRunning) {
    SPrefs::SetString(OfferKeys::IsCurretlyRunningEndlessTreasureEvent, isRunning ? "Yes" : "No");
}

}  // namespace

bool EndlessTreasureEventStartCheck::CheckEventStatus() {
    if (!calendar() || !calendar()->IsUnlocked()) return false;
    const bool isOver = Cycle::TimeLeft() <= Span{};
    if (Cycle::GetCurrentState() == Cycle::State::Running && isOver) {
        Cycle::SetCurrentState(Cycle::State::Finished);
        Cycle::StartTimer(Cycle::eventHoldInMinutes);
        TreasureRecords::CompletEvent();
    }
    if (Cycle::GetCurrentState() == Cycle::State::Finished && Cycle::TimeLeft() <= Span{})
        Cycle::SetCurrentState(Cycle::State::None);
    if (Cycle::GetCurrentState() == Cycle::State::None)
        Cycle::StartRound(std::max(calendar()->EndDate - calendar()->StartDate, 1));
    const bool isRunning = Cycle::GetCurrentState() == Cycle::State::Running;
    storeRunning(isRunning);
    return isRunning;
}

bool EndlessTreasureEventStartCheck::IsRunning() { return CheckEventStatus() && calendar()->IsActive(); }

void EndlessTreasureEventStartCheck::TerminateEvent() {
    if (calendar() && calendar()->IsUnlocked()) TreasureRecords::CompletEvent();
}

void EndlessTreasureButton::onStart() {
    isRunning_ = EndlessTreasureEventStartCheck::IsRunning();
    button->setActive(isRunning_);
}

void EndlessTreasureButton::onUpdate(float) {
    if (!isRunning_) return;
    if (Cycle::TimeLeft() <= Span{}) return onStart();
    label->text = BaseTimer::text(Cycle::TimeLeft());
}

void startEndlessTreasure() {
    state<TreasureBoards>().registerProducts();
    const auto isOnMap = [] {
        return hasPopup<EndlessTreasureController>() && EndlessTreasureEventStartCheck::IsRunning();
    };
    // A new round opens by itself once. On later days, the shop's planner may open it.
    state<ArrivalPanels>().addPopup<EndlessTreasureController>(
        ArrivalPlace::Other, [isOnMap] { return isOnMap() && Cycle::IsEventFreshUnlocked(); });
    state<AutoOpenOffers>().add(AutoOpenOfferType::ENDLESS_TREASURE,
                                {.wanted = [isOnMap]() -> IBasePanelOpenConditionInterface* {
                                    return isOnMap() && !EndlessTreasureController::IsMatchLastAutoOpenDay()
                                               ? &getPopup<EndlessTreasureController>()
                                               : nullptr;
                                }});
    state<LevelPanelPromos>().add(
        LevelPanelButtonType::ENDLESS_TREASURE,
        {.isAvailable = isOnMap, .open = [] { EndlessTreasureController::instance->OpenSaleOfferPanel(); }});
}

}  // namespace vantorel
