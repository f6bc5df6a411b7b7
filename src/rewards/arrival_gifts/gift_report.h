// Reports to analytics when a gift is offered, paid and collected:
//
//     const GiftReport report{ByteBrewEventsHeader::WelcomeBack};
//     report.offered();
#pragma once
#include <string>
#include <vector>

#include "core/services/byte_brew_events_header.h"
#include "core/store/reward.h"
#include "core/vantorel.h"

namespace vantorel {

/// The first and the last report restart the count of the levels that were won since.
struct GiftReport {
    std::string header;  // a name from ByteBrewEventsHeader

    void offered() const;
    void paid(int target, const std::vector<RewardDataType>&) const;
    void collected() const;
};

}  // namespace vantorel
