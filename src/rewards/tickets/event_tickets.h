// The tickets that a level has earned for events. When the player is back on the map, each flies to the button of the
// event that collects it:
//
//     state<EventTickets>().AddTicket(RewardType::GrossaryFood1);
//
// The button has a RewardTarget that lists the type.
#pragma once
#include <functional>
#include <vector>

#include "core/store/reward.h"
#include "core/vantorel.h"
#include "engine/data/describe.h"
#include "engine/scene/object.h"
#include "engine/scene/routine.h"
#include "rewards/balances/reward_target.h"

namespace vantorel {

/// The tickets that wait for the next arrival on the map. Tickets only show what an event has stored by itself.
class EventTickets {
public:
    /// Adds a ticket, unless one of this type already waits.
    void AddTicket(RewardType);
    void ClearTickets();

    // What the level has earned. These become tickets at the next arrival, if the player can collect them.
    bool hasContainsSpringSerasonRewards = false, hasContainsLikeTizzoRewards = false;  // only for signed-in players
    bool hasContainsCookPassRewards = false;                                            // only while a pass runs

    /// Returns the tickets that should fly now, and forgets everything.
    std::vector<RewardType> take();

private:
    std::vector<RewardType> TickeAmountTest;
};

/// The places from which the tickets of one run start. Further tickets are not shown.
class TicketMoveData : public Component {
    COMPONENT(TicketMoveData, RandomPostions)

    std::vector<Ref<Object>> RandomPostions;
};

ENUM(TicketPace, Overlapping, OneByOne)

/// Flies tickets on the map, to the buttons below this object's parent.
class EventTicketFlights : public Component {
    COMPONENT(EventTicketFlights)

    static inline Ref<EventTicketFlights> instance;

    /// Flies the waiting tickets, and then calls `action`.
    Routine TickMoveTickMoveAnimActivate(std::function<void()> action);
    /// Ends a moment after the last ticket has landed. No ticket flies unless a button collects one of them.
    Routine TickMove(std::vector<RewardType>, TicketPace = TicketPace::Overlapping);
    bool HasCollectorAvailable(const std::vector<RewardType>&) const;

    void onWake() override;

private:
    Routine jump(Object& ticket, RewardType, double delay);
    std::vector<RewardTarget*> targets() const;
};

}  // namespace vantorel
