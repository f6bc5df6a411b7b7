// How long the player really plays.
#pragma once
#include <vector>

#include "core/vantorel.h"
#include "engine/scene/component.h"
#include "engine/scene/routine.h"

namespace vantorel {

/// The times of the last ten levels.
struct UserProgress {
    int NextStep = 0;         // how many were added, up to 10; then the place after the newest one
    std::vector<float> list;  // whole seconds
    RECORD(UserProgress, NextStep, list)

    void AddProgress(float seconds);  // over four minutes it tells nothing and is left out
    int GetAverage() const;           // of an empty list: between the shortest and the longest level ever
};

/// state<GameTimeRecord>()
class GameTimeRecord {
public:
    GameTimeRecord();

    int TimeSinceStart = 0;  // seconds played in this run, without those in which the player was away
    int TimeInMin() const { return TimeSinceStart / 60; }
    int LastSessionTime = 0;     // minutes that the last run had played since its last play-time reward
    int playTimeUnlockTime = 0;  // TimeSinceStart at this run's last play-time reward, which sets it

    /// Every finished level, won or lost, tells how long it took.
    void SetUserPlayedTime(float seconds);
    static int GetUserMinLevelPlayedTime();  // whole seconds; 0: none yet
    static int GetUserMaxLevelPlayedTime();
    int GetUserProgressAverage() const { return userProgress.GetAverage(); }

    void AddSecond();

private:
    UserProgress userProgress;
};

/// Counts the seconds. Who hasn't touched the screen for 20 s of game time is away.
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
