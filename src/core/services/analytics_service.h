// Lets the modules before ads_analytics report the start and the completion of a feature:
//
//     ByteBrewGameEvents record{.Truck = truck, .Event_Complete = 1, .Level = level};
//     record.AddRewards(rewards);
//     service<AnalyticsService>().GameEventsEvent(ByteBrewEventsHeader::WelcomeBack, record.ToDictionary(played));
#pragma once
#include <string>
#include <utility>
#include <vector>

#include "core/service.h"
#include "core/vantorel.h"

namespace vantorel {

/// The parameters of an analytics event, in the order in which they are sent.
struct AnalyticsParameters : std::vector<std::pair<std::string, std::string>> {
    using vector::vector;

    void add(std::string key, std::string value);
    void add(std::string key, int value);
    void addIfPositive(std::string key, int value);
    void addTesterFlag();  // "ISTester"

    std::string toJson() const;  // an object that keeps the order of the keys
};

/// The default implementation sends nothing.
class AnalyticsService {
public:
    virtual ~AnalyticsService() = default;
    /// `header` is a name from ByteBrewEventsHeader. Nothing is sent without one, or from a tester's device.
    virtual void GameEventsEvent(const std::string& /*header*/, AnalyticsParameters) {}

    /// A tester won the level with the tester's button. No game event is sent until the flag is cleared.
    bool IsAutoCompleted = false;
};

}  // namespace vantorel
