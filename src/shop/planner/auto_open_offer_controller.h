// The planner: it decides which offers and free rewards open by themselves when the player arrives on the map.
#pragma once
#include <vector>

#include "core/vantorel.h"
#include "engine/base/date.h"
#include "engine/base/ref.h"
#include "ui/arrival/auto_open_offers.h"

namespace vantorel {

ENUM(AutoOpenOfferRewardType, PURCHASE = 0, FREE_REWARD = 1)

struct AutoOpenPopUpStep {
    AutoOpenOfferRewardType autoOpenOfferRewardType = AutoOpenOfferRewardType::PURCHASE;
    std::vector<AutoOpenOfferType> autoOpenOfferTypes;  // the first one that has something to show is taken
    RECORD(AutoOpenPopUpStep, autoOpenOfferRewardType, autoOpenOfferTypes)
};

/// assets/data/shop/auto_open.xml
struct AutoOpenPlan {
    int showAfterLevels = 8;                        // nothing opens before the player has reached this level
    int showOffersAfterTimeInMinutes = 10;          // soon after an offer, at most one free reward opens
    std::vector<AutoOpenOfferRewardType> sequence;  // an entry for each popup that may open
    std::vector<AutoOpenPopUpStep> steps;
    RECORD(AutoOpenPlan, showAfterLevels, showOffersAfterTimeInMinutes, sequence, steps)
};

/// state<AutoOpenOfferController>()
class AutoOpenOfferController : public Mortal {
public:
    using Panel = IBasePanelOpenConditionInterface;

    AutoOpenOfferController();

    /// Returns what opens at this arrival, in this order. The next arrival begins with another offer to buy.
    std::vector<Panel*> CheckForAutoOpenOffersAdd(const AutoOpenPlan&) const;
    static bool CanOpenOffers(const AutoOpenPlan&);                // enough time has passed since the last offer
    static bool CanOpenOffersLevelCondition(const AutoOpenPlan&);  // the level is high enough, and no tutorial waits

    /// The number of days on which the game was started. A day counts when it is another day of the year than the last.
    static int GetTotalGameOpenedDayCount();
    static int GetLastGameOpenedDay();
    static Date GetNowTime();

    /// Counts today, unless it was counted before.
    void countDay();
};

/// Registers the planner at its place in the arrival queue, and counts today.
void planOffers();

}  // namespace vantorel
