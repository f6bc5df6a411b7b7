// Reports a feature to analytics: that it started and was completed, once in each period, and what it paid.
//
//     const EventReports Reports{.feature = ByteBrewEventsHeader::FoodRush,
//                                .start = {FoodRushStartByteBrewKey, ReportPeriod::Week},
//                                .completion = {FoodRushCompleteByteBrewKey, ReportPeriod::Week}};
//     Reports.started();
//     Reports.paid("Target_1", rewards);
#pragma once
#include <string>
#include <vector>

#include "core/services/byte_brew_game_events.h"
#include "core/vantorel.h"

namespace vantorel {

enum class ReportPeriod {
    None,  // every call sends a report
    Day,
    Week,
    Ever,  // until the key is deleted
};

/// The save key with the time of the last report. It may be empty with ReportPeriod::None.
struct ReportTime {
    std::string key;
    ReportPeriod period = ReportPeriod::Day;

    bool isReported() const;
    void store() const;
};

/// Every report has the number of levels played since the last start or completion.
struct EventReports {
    std::string feature;  // a name from ByteBrewEventsHeader; without one, nothing is reported
    ReportTime start, completion;
    bool startForgetsCompletion = false;  // after a start, the same period can have another completion

    // Fields that the caller sets in `record` are kept; the current truck and level fill the others.
    void started(ByteBrewGameEvents record = {}) const;
    void completed(ByteBrewGameEvents record = {}) const;
    void paid(const std::string& target, const std::vector<RewardDataType>& rewards = {},
              ByteBrewGameEvents record = {}) const;
};

}  // namespace vantorel
