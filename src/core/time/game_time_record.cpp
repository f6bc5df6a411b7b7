/*
 * Adds up the seconds of active play and keeps statistics on level durations in SPrefs.
 * PlayTimeWatch wakes once a second and, while its idle timer is above 0, calls addSecond() on the
 * shared GameTimeRecord. Finished levels come in through SetUserPlayedTime(), which updates the
 * extremes and passes the duration on to the ring of recent levels.
 */
#include "core/time/game_time_record.h"

#include <cmath>
#include <numeric>

#include "core/diagnostics/debug_class.h"
#include "core/store/my_db.h"
#include "core/store/save_key.h"
#include "core/store/sprefs.h"
#include "engine/input/input.h"
#include "engine/scene/game.h"
#include "engine/scene/world.h"

namespace vantorel {

DEFINE_COMPONENT(PlayTimeWatch)

namespace {

SAVE_KEYS(MinPlayTimeKey)
SAVE_KEYS(MaxPlayTimeKey)
SAVE_KEYS(UserProgress_Key)
SAVE_KEYS(NextStepIndexKey)
SAVE_KEYS(LastPlayTimeKey)

constexpr size_t MaxProgress = 10;
constexpr float MaximumTime = 240, IdleMaxTimeDuration = 20;

}  // namespace

void UserProgress::AddProgress(float seconds) {
    if (seconds > MaximumTime) return;
    // The stored index runs from 1 to 10, so the remainder wraps it: after the tenth level 10 % 10
    // gives 0, and the next duration replaces the oldest.
    const size_t index = size_t(SPrefs::GetInt(NextStepIndexKey)) % MaxProgress;
    if (list.size() < MaxProgress)
        list.push_back(seconds);
    else
        list[index] = seconds;
    NextStep = int(index) + 1;
    SPrefs::SetInt(NextStepIndexKey, NextStep);
    SPrefs::SetString(UserProgress_Key, toJson(*this));
}

int UserProgress::GetAverage() const {
    if (list.empty())
        return (GameTimeRecord::GetUserMinLevelPlayedTime() + GameTimeRecord::GetUserMaxLevelPlayedTime()) / 2;
    // Rounds to the nearest whole second, while the mean for an empty list drops the fraction: 35
    // and 60 give 47.
    return int(std::lrint(std::accumulate(list.begin(), list.end(), 0.f) / float(list.size())));
}

// Reads the previous run's minutes here because addSecond() overwrites the same key.
GameTimeRecord::GameTimeRecord() : LastSessionTime(SPrefs::GetInt(LastPlayTimeKey)) {
    const std::string text = SPrefs::GetString(UserProgress_Key);
    if (text.empty()) return;
    try {
        // If the text can't be read, the assignment doesn't happen and the list stays empty.
        userProgress = fromJson<UserProgress>(text);
    } catch (const DataError& error) {
        DebugClass::DebugErrorMessage(std::string(UserProgress_Key) + ": " + error.what());
    }
}

void GameTimeRecord::forgetLastSession() { SPrefs::DeleteKey(LastPlayTimeKey); }

void GameTimeRecord::SetUserPlayedTime(float seconds) {
    const int whole = int(seconds), shortest = GetUserMinLevelPlayedTime(), longest = GetUserMaxLevelPlayedTime();
    // A stored 0 means that there is no level yet, so the first duration always becomes the
    // shortest.
    if (shortest == 0 || whole < shortest) SPrefs::SetInt(MinPlayTimeKey, whole);
    if (whole > longest) SPrefs::SetInt(MaxPlayTimeKey, whole);
    // Passes on the truncated value, so a level of 240.9 s counts as 240 and still enters the
    // average.
    userProgress.AddProgress(float(whole));
}

int GameTimeRecord::GetUserMinLevelPlayedTime() { return SPrefs::GetInt(MinPlayTimeKey); }
int GameTimeRecord::GetUserMaxLevelPlayedTime() { return SPrefs::GetInt(MaxPlayTimeKey); }

void GameTimeRecord::addSecond() {
    TimeSinceStart++;
    // Each time is cut to whole minutes before subtracting: with an unlock at 50 s, the first
    // minute counts at 60 s.
    SPrefs::SetInt(LastPlayTimeKey, TimeSinceStart / 60 - playTimeUnlockTime / 60);
}

void PlayTimeWatch::onWake() {
    if (!firstStays(instance, *this)) return;
    keep(object());
    // After a reset, a new record reads the emptied save, and the seconds of this run start at 0
    // again.
    MyDB::wasReset().listen(*this, [] { state<GameTimeRecord>() = GameTimeRecord(); });
}

void PlayTimeWatch::onStart() { count(); }

void PlayTimeWatch::onUpdate(float seconds) {
    if (state<Input>().pressed()) IdleTimer = IdleMaxTimeDuration;
    IdleTimer -= seconds;
}

Routine PlayTimeWatch::count() {
    co_await realSeconds(3);  // the game is still starting
    // Frames during the wait have already lowered the timer, so the player gets the full 20 s from
    // here.
    IdleTimer = IdleMaxTimeDuration;
    while (true) {
        co_await realSeconds(1);
        if (IdleTimer > 0) state<GameTimeRecord>().addSecond();
    }
}

}  // namespace vantorel
