// The destination of all analytics events: analytics.jsonl in the player's data folder, with one JSON object per line.
// It keeps nothing that the player has refused.
#pragma once
#include <cstdint>
#include <filesystem>
#include <map>
#include <memory>
#include <string>

#include "core/services/analytics_service.h"
#include "engine/data/describe.h"

namespace vantorel {

/// Game and Ads take the events of ByteBrewHandler, and App those of the cloud back-end.
ENUM(AnalyticsChannel, Game, Ads, App)

/// state<AnalyticsLog>(). The thread pool serialises and writes the events. Those that the disk refuses are lost.
class AnalyticsLog {
public:
    static constexpr const char* FileName = "analytics.jsonl";
    static constexpr const char* OlderFileName = "analytics.1.jsonl";
    static constexpr uintmax_t MaxBytes = uintmax_t(5) << 20;  // a file of this size replaces the older one

    AnalyticsLog();
    ~AnalyticsLog();  // writes the events that are still queued
    AnalyticsLog(const AnalyticsLog&) = delete;

    void add(AnalyticsChannel, const std::string& name, AnalyticsParameters);
    int count(const std::string& name) const;  // in this run
    void deleteFiles();
    void deleteRefused();  // keeps the events that the player still allows

private:
    class Writer;
    std::shared_ptr<Writer> writer_;  // shared with the pool's jobs; null when the game saves nothing
    std::map<std::string, int> counts_;
};

}  // namespace vantorel
