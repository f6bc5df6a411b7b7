/*
 * Drives the endless treasure's rounds and connects them to the map. CheckEventStatus() is the
 * step that moves the saved cycle on, and it runs whenever somebody asks for the event's status or
 * end, so no separate clock is needed. The popup planner and the promo button reach the event
 * through treasure(), which needs startEndlessTreasure() to have added it first.
 */
#include "shop/treasure/treasure_start.h"

#include <algorithm>
#include <array>

#include "core/game_utilities.h"
#include "core/store/sprefs.h"
#include "shop/offers/offer_keys.h"
#include "shop/treasure/endless_treasure_controller.h"
#include "shop/treasure/treasure_boards.h"
#include "shop/treasure/treasure_cycle.h"
#include "shop/treasure/treasure_records.h"
#include "ui/arrival/auto_open_offers.h"
#include "ui/arrival/level_panel_promos.h"

namespace vantorel {

namespace {

using Cycle = StaticEndlessTreasureEventTimer;

// The result of find() is used unchecked, so call this only after startEndlessTreasure() has
// registered the event.
EndlessTreasureEventStartCheck& treasure() { return *state<StartChecks>().find<EndlessTreasureEventStartCheck>(); }

bool isOnMap() { return hasPopup<EndlessTreasureController>() && treasure().isRunning(); }

IBasePanelOpenConditionInterface* popupToOpen() {
    const bool isWanted = isOnMap() && !EndlessTreasureController::IsMatchLastAutoOpenDay();
    return isWanted ? &getPopup<EndlessTreasureController>() : nullptr;
}

}  // namespace

bool EndlessTreasureEventStartCheck::CheckEventStatus() const {
    if (!row().IsUnlocked()) return false;
    // The three steps stand in the order of the cycle, so one call can pass through several of
    // them. With a pause of 0 minutes, a round that is over goes from Running to Finished to None,
    // and the next one starts before this call returns.
    if (Cycle::GetCurrentState() == Cycle::State::Running && Cycle::timeLeft() <= Span{}) {
        Cycle::SetCurrentState(Cycle::State::Finished);
        Cycle::StartTimer(Cycle::eventHoldInMinutes);
        TreasureRecords::CompletEvent();
    }
    if (Cycle::GetCurrentState() == Cycle::State::Finished && Cycle::timeLeft() <= Span{})
        Cycle::SetCurrentState(Cycle::State::None);
    if (Cycle::GetCurrentState() == Cycle::State::None) {
        // A round lasts from the window's first date to its last, whenever it begins.
        const auto window = windowAround(row(), GameUtilities::Now());
        // A window of 8 days gives a round of 7, one of a single day still gives 1, and one of 40
        // is cut to 30. Without a window the round lasts 1 day.
        Cycle::startRound(window ? std::clamp(window->days() - 1, 1, Cycle::LongestRound) : 1);
    }
    const bool isRunning = Cycle::GetCurrentState() == Cycle::State::Running;
    SPrefs::SetString(OfferKeys::IsCurretlyRunningEndlessTreasureEvent, isRunning ? "Yes" : "No");
    return isRunning;
}

bool EndlessTreasureEventStartCheck::hasPrize() const {
    constexpr std::array Boards{SidePanels::MainPanel, SidePanels::Booster, SidePanels::Gem};
    // The board's current offer count serves as the position of the card to look at, and one board
    // with a free card there is enough.
    return isRunning() && std::ranges::any_of(Boards, [](SidePanels board) {
               const auto& boards = state<TreasureBoards>();
               return boards.card(board, TreasureBoards::GetCurrentOfferCount(board)).offerType ==
                      SaleOfferCardType::free;
           });
}

/// The button asks every second, so a round that ends on the map is followed by the next one at once.
std::optional<Date> EndlessTreasureEventStartCheck::runEnd() const {
    return CheckEventStatus() ? std::optional(GameUtilities::Now() + Cycle::timeLeft()) : std::nullopt;
}

bool EndlessTreasureEventStartCheck::wantsToOpen() const { return isRunning() && Cycle::IsEventFreshUnlocked(); }

/// After a round's first opening, the planner waits for another day.
void EndlessTreasureEventStartCheck::open() {
    if (Cycle::IsEventFreshUnlocked()) EndlessTreasureController::SetLastAutoOpenDay();
    TimedEvent::open();
}

void EndlessTreasureEventStartCheck::TerminateEvent() {
    // A treasure that is still locked has begun no round here, so there is no end to report.
    if (row().IsUnlocked()) TreasureRecords::CompletEvent();
}

void startEndlessTreasure() {
    state<TreasureBoards>().registerProducts();
    state<StartChecks>().add<EndlessTreasureEventStartCheck>();
    state<AutoOpenOffers>().add(AutoOpenOfferType::ENDLESS_TREASURE, {.wanted = popupToOpen});
    const auto open = [] { EndlessTreasureController::instance->OpenSaleOfferPanel(); };
    state<LevelPanelPromos>().add(LevelPanelButtonType::ENDLESS_TREASURE, {.isAvailable = isOnMap, .open = open});
}

}  // namespace vantorel
