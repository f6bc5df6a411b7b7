// The popups and effects that greet the player on the map. A module registers its own in its start function:
//
//     state<ArrivalPanels>().addPopup<GiftPopup>(ArrivalPlace::Other, [] { return giftIsWaiting(); });
#pragma once
#include <functional>
#include <vector>

#include "core/vantorel.h"
#include "engine/base/holds.h"
#include "engine/base/ref.h"
#include "engine/scene/game.h"

namespace vantorel {

class PopOpenCloseAnim;

/// An entry of the arrival queue: a popup that needs more than OpenPanel, or a sequence of several steps.
class IBasePanelOpenConditionInterface {
public:
    virtual ~IBasePanelOpenConditionInterface() = default;
    /// Opens now. Calls `closeCallback` when it is done, or at once when it can't open. When it opens ownPopup(), the
    /// queue also goes on without the callback, once that popup has closed and no other is open.
    virtual void InitialPanelOpenCall(std::function<void()> closeCallback) = 0;
    /// Returns the popup on the same object, if there is one.
    virtual const PopOpenCloseAnim* ownPopup() const;
    /// True for an entry that leads to another truck. At the front of the queue it opens before a waiting tutorial.
    virtual bool precedesTutorials() const { return false; }
};

/// The order in which popups open. Those that share a place open in the order of their registration, so a new popup
/// needs no place of its own. The popups of events come last, see EventBasePanelInitialzer.
enum class ArrivalPlace {
    ClockAlert,
    DailyGift,  // opens before the next level's start popup, because who taps "Play" there sees nothing else
    NoAdsOffer,
    NewAchievement,
    HarvestNotice,
    DailyHour,
    ShopOffers,
    RateUs,
    Notifications,
    Other
};

/// The order of the effects that play before the popups, while input is locked.
enum class ArrivalEffect { WonKey, NewLevel, WonTickets, StartAnimations };

/// Get it with state<ArrivalPanels>(). A registration that has an owner ends with it.
class ArrivalPanels {
public:
    using Panel = IBasePanelOpenConditionInterface;
    using Step = std::function<void(std::function<void()> done)>;  // must call `done` once

    /// Registers a popup for the whole run. `wantsToOpen` is called at each arrival, and the popup is built only when
    /// its turn comes. It is opened by its InitialPanelOpenCall if it has one, otherwise by OpenPanel.
    template <class T>
    void addPopup(ArrivalPlace place, std::function<bool()> wantsToOpen) {
        addPopup(place, T::componentType(), std::move(wantsToOpen));
    }
    /// Registers anything else. `wanted` is called at each arrival, and returns what to queue, or null.
    void add(ArrivalPlace, const Mortal& owner, std::function<Panel*()> wanted);
    void addEffect(ArrivalEffect, const Mortal& owner, Step);
    /// Registers a step that must end before the popups are asked, such as the check for an update.
    void addQuestion(const Mortal& owner, Step);

    /// While this is held, for example for a new truck's gift, only the popups of events are queued.
    Holds onlyEvents;
    /// While this is held, nothing is queued, so that the player can enjoy the map.
    Holds none;

private:
    friend class UiPanelOpener;
    void addPopup(ArrivalPlace, const ComponentType&, std::function<bool()> wantsToOpen);
    template <class Order, class Call>
    struct Entry {
        Order place;
        Ref<const Mortal> owner;
        Call call;
    };
    std::vector<Entry<ArrivalPlace, std::function<Panel*()>>> panels_;
    std::vector<Entry<ArrivalEffect, Step>> effects_;
    std::vector<Entry<int, Step>> questions_;
};

}  // namespace vantorel
