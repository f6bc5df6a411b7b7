// The season passes among the timed events: one button for all of them, which unfolds a button for each.
#pragma once
#include "events/framework/timed_event.h"

namespace vantorel {

class SeasonPassEvent : public TimedEvent {
public:
    SeasonPassEvent() : TimedEvent("CookPass") {}

    std::string popup() const override { return "events/seasonpass/panel"; }
    bool hasPrize() const override;                      // of the main pass
    bool wantsToOpen() const override { return false; }  // AutoOpenOffers decides that
    void open() override;                                // opens the main pass
    void StartThisEvent() override;
    void ended() override;
};

}  // namespace vantorel
