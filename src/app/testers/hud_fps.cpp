/*
 * Builds the text with frame rate, memory, play times and clock that a tester sees on the screen.
 * Each update counts the frame and then writes the whole text anew, while the frame rate in it
 * changes only when an interval has run out. Two switches choose between the memory figures, the
 * request counts and the plain version.
 */
#include "app/testers/hud_fps.h"

#include <cstdio>
#include <string>

#include "core/diagnostics/debug_class.h"
#include "core/game_utilities.h"
#include "core/time/game_time_record.h"
#include "engine/platform/computer.h"
#include "engine/scene/world.h"
#include "levelplay/driver/game_controller.h"

namespace vantorel {

DEFINE_COMPONENT(HUDFPS)

namespace {

std::string line(const char* name, const std::string& value) { return std::string(name) + ": " + value + "\n"; }
// Decimal megabytes, rounded down: 1,999,999 bytes give 1M.
std::string megabytes(int64_t bytes) { return std::to_string(bytes / 1'000'000) + "M"; }

std::string decimals(int count, double value) {
    char text[32];
    std::snprintf(text, sizeof text, "%.*f", count, value);
    return text;
}

std::string memoryLines() {
    // Read once for all lines, so that used and unused add up to reserved.
    const HeapUse heap = heapUse();
    return line("monoUsedMemory", megabytes(heap.used)) + line("reservedMemory", megabytes(heap.reserved)) +
           line("unusedServedMemory", megabytes(heap.reserved - heap.used)) +
           line("allocatedMemory", megabytes(heap.used)) + "\n";
}

std::string requestLines() {
    const auto& requests = state<DebugClass>();
    return line("ReadCount", std::to_string(requests.readCount)) +
           line("UpdateCount", std::to_string(requests.updateCount)) +
           line("DeleteCount", std::to_string(requests.deleteCount));
}

/// The shortest and longest level, and their mean.
std::string levelTimes() {
    const int shortest = GameTimeRecord::GetUserMinLevelPlayedTime();
    const int longest = GameTimeRecord::GetUserMaxLevelPlayedTime();
    // Halfway between the two extremes, in whole seconds: 40 and 75 give 57. The levels in between
    // have no influence.
    return std::to_string(shortest) + "s," + std::to_string(longest) + "s=>" +
           std::to_string((shortest + longest) / 2) + "s";
}

}  // namespace

void HUDFPS::onWake() {
    timeleft = updateInterval;
    // The first copy stays and is switched on or off by whether this is a tester. Later copies
    // don't touch that.
    if (firstStays(debugHUD, *this)) object().setActive(CheckQNL_STORE::IsTester());
}

void HUDFPS::onUpdate(float delta) {
    // A delta of zero would be a division by zero in countFrame. The text is still renewed.
    if (delta > 0) countFrame(delta);
    label->text = formatstring();
}

void HUDFPS::countFrame(float delta) {
    // The game's speed is divided out of the rate: at speed 2, a delta of .04 counts as 50 frames
    // per second.
    accum += gameClock().speed / delta;
    frame++;
    timeleft -= delta;
    if (timeleft > 0) return;
    // The mean of the single rates: two frames at 50 and 100 give 75.000.
    fpsString = decimals(3, accum / float(frame));
    accum = 0;
    frame = 0;
    timeleft = updateInterval;
}

std::string HUDFPS::formatstring() const {
    const std::string start =
        line("FPS", fpsString) + line("TimeSinceStart", std::to_string(state<GameTimeRecord>().TimeSinceStart) + "s");
    // The memory switch wins if both are on.
    if (!isCheckMemoryProfiling && isCheckFirebaseCount) return start + requestLines();
    const auto& level = GameController::instance;
    return (isCheckMemoryProfiling ? memoryLines() : "") + start +
           line(isCheckMemoryProfiling ? "GameTime" : "Gametime", decimals(2, level ? level->gameTime : 0) + "s") +
           line("PlayTime(Min,Max,Avg)", levelTimes()) + line("DateTime", inLocalTime(GameUtilities::Now()).text());
}

}  // namespace vantorel
