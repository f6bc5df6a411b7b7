// Measures how long the player actively plays.
#pragma once
#include <vector>

#include "core/vantorel.h"
#include "engine/scene/component.h"
#include "engine/scene/routine.h"

namespace vantorel {

/// The durations of the last ten levels.
struct UserProgress {
    int NextStep = 0;         // the index after the newest entry, from 1 to 10
    std::vector<float> list;  // whole seconds
    RECORD(UserProgress, NextStep, list)

    void AddProgress(float seconds);  // ignores a level that took over four minutes
    int GetAverage() const;           // for an empty list, the mean of the shortest and longest level
};

/// state<GameTimeRecord>()
class GameTimeRecord {
public:
    GameTimeRecord();

    int TimeSinceStart = 0;  // seconds played in this run, without idle time
    int TimeInMin() const { return TimeSinceStart / 60; }
    int LastSessionTime = 0;     // minutes that counted for play-time rewards in the previous run
    int playTimeUnlockTime = 0;  // TimeSinceStart when play-time rewards began to count

    /// Call it when the previous run's rewards are stored, so that no later run stores them again.
    static void forgetLastSession();

    /// Records the duration of a finished level, won or lost.
    void SetUserPlayedTime(float seconds);
    static int GetUserMinLevelPlayedTime();  // in seconds; 0 before the first level
    static int GetUserMaxLevelPlayedTime();
    int GetUserProgressAverage() const { return userProgress.GetAverage(); }

    void addSecond();

private:
    UserProgress userProgress;
};

/// Counts the seconds played. The player is idle after 20 s of game time without a touch.
class PlayTimeWatch : public Component {
    COMPONENT(PlayTimeWatch)
    void onWake() override;
    void onStart() override;
    void onUpdate(float) override;

private:
    Routine count();
    static inline Ref<PlayTimeWatch> instance;
    float IdleTimer = 0;
};

}  // namespace vantorel
