// The endless treasure as a timed event. Its rounds follow each other while the event calendar lets it run.
#pragma once
#include <optional>
#include <string>

#include "core/vantorel.h"
#include "events/framework/timed_event.h"

namespace vantorel {

class EndlessTreasureEventStartCheck : public TimedEvent {
public:
    EndlessTreasureEventStartCheck() : TimedEvent("EndlessTreasure") {}

    /// Moves on to the next phase if its time has come: the end of a round, or a new one. Returns whether a round runs.
    bool CheckEventStatus() const;

    std::string popup() const override { return "shop/treasure/screen"; }
    bool hasPrize() const override;  // a free card is waiting
    std::optional<Date> runEnd() const override;
    bool wantsToOpen() const override;  // once in each round
    bool IsEventAvailable() override { return CheckEventStatus() && TimedEvent::IsEventAvailable(); }
    void TerminateEvent() override;
    void open() override;
};

void startEndlessTreasure();

}  // namespace vantorel
