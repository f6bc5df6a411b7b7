/*
 * Registers the dish harvest with the systems that drive it: dish counting, the sale of both paid
 * tracks, the unlock notice and the automatic opening. A sale comes back through unlock(), which
 * opens the track, pays what it missed and updates the popup if there is one.
 */
#include "events/solo/harvest/start_harvest.h"

#include "events/framework/period_purchase.h"
#include "events/solo/harvest/harvesh_collect_gamplay.h"
#include "events/solo/harvest/harvest_controller.h"
#include "events/solo/harvest/harvest_unlock_notification.h"
#include "ui/arrival/auto_open_offers.h"
#include "ui/popups/get_popup.h"

namespace vantorel {
namespace {

// The harvest has to be among the start checks before this is called, because the result of the
// search is dereferenced at once.
HarvestEvent& harvest() { return *state<StartChecks>().find<HarvestEvent>(); }

/// Also pays what the free track has passed. The popup closes when the player has taken it.
bool unlock(HarvestTrack track) {
    if (!harvest().unlock(track)) return false;
    // Has to follow the unlock, since catchUp pays nothing for a track that isn't bought. It
    // returns null when the free track has passed no crate.
    auto passed = harvest().catchUp(track);
    if (auto* popup = builtPopup<HarvestController>()) popup->showUnlocked();
    if (passed)
        Payout::show(std::move(passed))->listen([] {
            // The popup is looked up again because it may be gone by the time the player has taken
            // the rewards.
            if (auto* popup = builtPopup<HarvestController>()) popup->ClosePanel();
        });
    return true;
}

void sell(HarvestTrack track) {
    sellForPeriods({.product = HarvestEvent::productOf(track),
                    .isUnlocked = [track] { return harvest().isPurchased(track); },
                    .unlock = [track] { return unlock(track); }});
}

}  // namespace

void startHarvest() {
    countHarvestDishes();
    for (const HarvestTrack track : PaidTracks) sell(track);
    state<ArrivalPanels>().addPopup<HarvestUnlockPanel>(ArrivalPlace::HarvestNotice, HarvestUnlockPanel::CanShowPanel);
    state<AutoOpenOffers>().add(AutoOpenOfferType::DISH_HARVEST, {.wanted = []() -> IBasePanelOpenConditionInterface* {
                                    // Asks for a prize first; null means that there is nothing to
                                    // open on this arrival.
                                    const bool isWanted = harvest().hasPrize() && hasPopup<HarvestController>();
                                    return isWanted ? &getPopup<HarvestController>() : nullptr;
                                }});
}

}  // namespace vantorel
