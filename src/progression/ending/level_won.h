// What follows from a won level.
//
//     state<LevelWon>().add(LevelWonPlace::DishHarvest, [](const WonLevel& won) { addDishes(won.play); });
//
// All of it happens within one frame, and so reaches the disk together: a step never waits, and what takes time (a
// flight, an upload) only begins there.
#pragma once
#include "core/steps.h"
#include "engine/scene/object.h"
#include "levelplay/driver/game_controller.h"

namespace vantorel {

/// In this order. The complete panel opens before anything changes and reads the old values.
enum class LevelWonPlace {
    LifeBack,
    CompletePanel,
    Payment,
    OwnCounter,  // the last place for a level of the build-up event or a bonus level
    Progress,
    Key,
    SubLevel,
    BoosterRushStatus,

    // Not after an extra shift:
    VaruFortune,
    WeeklyHunt,
    DishHarvest,
    BoosterRush,
    MysteryBox,
    KeyLeague,
    TeamTournament,
    SeasonPass,
    FoodRush,
    TeamTreasure,
    DailyTaskKeys,
    LightningClash,
    CarRace,
    LightningClashPanel,
    Achievements,

    KeySlot,
    CloudSave,
    UserDocument,
    Told  // GameDelegates::onLevelWin
};

struct WonLevel {
    int truck, level, subLevel;  // sub-levels from 1
    bool hasKey;
    int coins, diamonds;
    bool isExtraShift, isBuildupEvent, isBonusLevel;
    const GameController& play;  // what was served, burnt and thrown away
};

struct LevelWon : Steps<LevelWonPlace, const WonLevel&> {};

/// The strip on the complete panel: each event adds its picture to `strip`, or nothing. In the order of
/// EventStripPlace.
enum class EventStripPlace { VaruFortune, Dice, SpringSeason, Likes, SeasonPass, Flowers };
struct EventStrip : Steps<EventStripPlace, Object&, const WonLevel&> {};

}  // namespace vantorel
