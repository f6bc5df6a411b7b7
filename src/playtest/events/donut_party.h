// A sample of a timed event: the dishes of won levels open three chests.
#pragma once
#include <vector>

#include "events/framework/timed_event.h"
#include "rewards/widgets/milestone_bar.h"

namespace vantorel {

struct DonutPartyRecord {
    int served = 0;
    int opened = 0;  // the number of chests that are open
    RECORD(DonutPartyRecord, served, opened)
};

class DonutParty : public TimedEvent {
public:
    DonutParty() : TimedEvent("DonutParty") {}

    std::string popup() const override { return "playtest/events/donut_party"; }
    bool hasPrize() const override;
    void begun() override;
    void ended() override;

    DonutPartyRecord record() const;
    std::vector<Milestone> chests() const;
    void count(int dishes);
    /// Pays the next chest if it is reached, and what was left from earlier weeks.
    void openChest(Object& flyFrom);
};

}  // namespace vantorel
