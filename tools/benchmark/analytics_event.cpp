/*
 * Measures what sending one analytics event costs the main thread. The game keeps its data in a
 * fresh temporary folder, and timeEvent sends each event 2,000 times, timing every sending on its
 * own.
 */
#include "analytics_event.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <functional>
#include <stdexcept>
#include <vector>

#include "ads_analytics/analytics/analytics_events.h"
#include "ads_analytics/analytics/analytics_records.h"
#include "ads_analytics/analytics/byte_brew_events.h"
#include "app/app.h"
#include "engine/script/script.h"
#include "playtest/disk_calls.h"

using namespace vantorel;

namespace {

void timeEvent(const char* name, const std::function<void()>& send) {
    constexpr size_t Count = 2000;
    std::vector<double> times;
    int64_t diskCalls = 0;
    while (times.size() < Count) {
        // This frame runs outside both measurements, so work that the last event left for a later
        // frame isn't counted.
        playFrame();
        diskCalls += countDiskCalls([&] {
            const auto begin = std::chrono::steady_clock::now();
            send();
            times.push_back(
                std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - begin).count());
        });
    }
    std::ranges::sort(times);
    // In the 2,000 sorted times these are indexes 1000 and 1980, so 19 sendings come after the
    // printed percentile.
    std::printf("%s: median %.3f ms, 99th percentile %.3f ms, %lld reads and writes on the main thread\n", name,
                times[Count / 2], times[Count * 99 / 100], static_cast<long long>(diskCalls));
}

}  // namespace

void timeAnalyticsEvents() {
    std::string folder = std::filesystem::temp_directory_path() / "analytics-XXXXXX";
    // mkdtemp replaces the six X's in place, so from here on the string names the real folder.
    if (!mkdtemp(folder.data())) throw std::runtime_error("can't create " + folder);
    {
        GameOptions options = gameOptions();
        options.data = folder;
        const Game game(options);
        startGame();
        timeEvent("LevelProgression", [] { AnalyticsEvents::LogEvent_LevelEntry(2, 7, 1); });
        timeEvent("LevelWin", [] { ByteBrewEvents::WinEvent(ToDictionary(LevelProgress{}, false, 60)); });
        timeEvent("CurrencyBalance", [] { ByteBrewEvents::CurrencyBalanceEvent(CurrencyBalance{}.ToDictionary()); });
    }
    // The block above has already destroyed the game, which therefore never runs without its
    // folder.
    std::filesystem::remove_all(folder);
}
