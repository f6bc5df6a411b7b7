// The steps that run when a level is won. A feature adds its own step like this:
//
//     state<LevelWon>().add(LevelWonPlace::DishHarvest, [](const WonLevel& won) { addDishes(won.play); });
//
// All steps run in one frame, so their writes reach the disk together. A step must not wait. It may only start slow
// work, such as an animation or an upload.
#pragma once
#include "core/steps.h"
#include "engine/scene/object.h"
#include "levelplay/driver/game_controller.h"

namespace vantorel {

/// The order of the steps. The "level complete" popup opens before progress is stored, and reads the old values.
enum class LevelWonPlace {
    LifeBack,
    CompletePanel,
    Payment,
    OwnCounter,  // the last step for a bonus level or a level of the build-up event
    Progress,
    Key,
    SubLevel,
    BoosterRushStatus,

    // The steps from here on are skipped after an extra shift.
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
    WinSignal  // raises GameDelegates::onLevelWin
};

struct WonLevel {
    int truck, level, subLevel;  // sub-levels start at 1
    bool hasKey;
    int coins, diamonds;
    bool isExtraShift, isBuildupEvent, isBonusLevel;
    const GameController& play;  // has the level's counters

    /// False for levels that don't count for the timed events.
    bool isOrdinary() const { return !isExtraShift && !isBuildupEvent && !isBonusLevel; }
};

struct LevelWon : Steps<LevelWonPlace, const WonLevel&> {};

void payForLevel(const WonLevel&);  // adds the coins and diamonds that the level has earned

/// Whether the running level counts for the timed events. Extra shifts, bonus and build-up levels don't.
bool countsForEvents();

/// The row of event icons on the "level complete" popup. Each event can add its icon to the object that it is given, in
/// the order of EventStripPlace.
enum class EventStripPlace { VaruFortune, Dice, SpringSeason, Likes, SeasonPass, Flowers, Groceries, BuildUp };
struct EventStrip : Steps<EventStripPlace, Object&, const WonLevel&> {};

}  // namespace vantorel
