// What the player meets on arriving at the main screen. Features register here what they want opened or shown:
//
//     state<ArrivalPanels>().add(ArrivalPlace::ShopOffers, *this, [this] { return offerIsNew() ? this : nullptr; });
#pragma once
#include <functional>
#include <vector>

#include "core/vantorel.h"
#include "engine/base/holds.h"
#include "engine/base/ref.h"
#include "engine/scene/game.h"

namespace vantorel {

/// A panel that can open by itself.
class IBasePanelOpenConditionInterface {
public:
    virtual ~IBasePanelOpenConditionInterface() = default;
    /// Opens now. Calls `closeCallback` exactly once: when it has closed, or at once when it can't open.
    virtual void InitialPanelOpenCall(std::function<void()> closeCallback) = 0;
};

/// The order in which panels open. Those of events follow, see EventBasePanelInitialzer.
enum class ArrivalPlace {
    ClockAlert,
    NoAdsOffer,
    NewAchievement,
    HarvestNotice,
    DailyHour,
    ShopOffers,
    RateUs,
    Notifications
};

/// The order of what is shown before them, while nothing can be touched.
enum class ArrivalEffect { WonKey, NewLevel, WonTickets };

/// state<ArrivalPanels>(). Whatever is registered ends with its owner.
class ArrivalPanels {
public:
    using Panel = IBasePanelOpenConditionInterface;
    using Step = std::function<void(std::function<void()> done)>;  // calls `done` once

    /// `wanted` is asked at each arrival for the panel to open, if any.
    void add(ArrivalPlace, const Mortal& owner, std::function<Panel*()> wanted);
    void addEffect(ArrivalEffect, const Mortal& owner, Step);
    /// Must be answered before the panels are asked: is there an update in the store?
    void addQuestion(const Mortal& owner, Step);

    /// While held only panels of events queue up: a new truck's gift waits.
    Holds onlyEvents;

private:
    friend class UiPanelOpener;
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
