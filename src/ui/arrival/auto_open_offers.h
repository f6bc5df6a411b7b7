// The offers and free rewards that the shop may open by itself when the player arrives on the map. It picks a few of
// them at each arrival. A feature enters its own in its module's start function:
//
//     state<AutoOpenOffers>().add(AutoOpenOfferType::FREE_CANDY, {.wanted = [] {
//         return candyIsWaiting() && !AutoOpenDay(LastAutoOpenDay_Candy).isToday() ? &getPopup<CandyStore>() : nullptr;
//     }});
//
// Popups that must always open when they have something to show belong in ArrivalPanels.
#pragma once
#include <functional>
#include <map>
#include <string>

#include "core/vantorel.h"
#include "engine/data/describe.h"
#include "ui/arrival/arrival_panels.h"

namespace vantorel {

ENUM(AutoOpenOfferType, NONE = 0, STARTER_PACK = 1, VIP_OFFER = 2, MONTHLY_OFFER = 3, SPIN_WHEEL = 4, COOK_PASS = 5,
     DISH_HARVEST = 6, VARU_FORTUNE = 7, ENDLESS_TREASURE = 8, DAILY_REWARD = 9, GIFT_OF_DAY = 10, FREE_COINS = 11,
     DAILY_TASK = 12, FREE_CANDY = 13, SHOP_SCREEN_WATCH_AD_REWARD = 14, PLAYTIME_REWARD = 15, UPDATE_VERSION = 16,
     WELCOME_BACK_REWARD = 17, WEEKLY_CHALLENGE = 18, SIGNATURE_DISH = 19, COOKING_HARVEST = 20, TEAM_QUEST = 21)

struct AutoOpenOffer {
    /// Returns what to open, or null while the feature has nothing to offer.
    using Wanted = std::function<IBasePanelOpenConditionInterface*()>;
    /// The feature's own tests. The planner already checks the player's level and whether only free rewards are due.
    Wanted wanted;
    /// Only SPIN_WHEEL and COOK_PASS: asked after the player has lost a level.
    Wanted afterLoss{};
};

/// state<AutoOpenOffers>()
class AutoOpenOffers {
public:
    using Panel = IBasePanelOpenConditionInterface;

    /// Throws std::logic_error when the type already has an offer.
    void add(AutoOpenOfferType, AutoOpenOffer);
    const AutoOpenOffer* find(AutoOpenOfferType) const;

    /// An offer calls this when it opens or closes, so that no other one follows for some minutes.
    void UpdateLastOfferTime();
    double lastOpenTime = -1;  // in game time; -1 when no offer has opened in this run

private:
    std::map<AutoOpenOfferType, AutoOpenOffer> offers_;
};

/// Remembers the day on which a feature last opened by itself. Only the day of the year is stored.
class AutoOpenDay {
public:
    explicit AutoOpenDay(std::string saveKey) : key_(std::move(saveKey)) {}
    bool isToday() const;
    void store() const;  // call it when the popup opens by itself

private:
    std::string key_;
};

}  // namespace vantorel
