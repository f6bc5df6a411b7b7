/*
 * Keeps the player's choice of truck, level and boosters, and answers questions about it, partly
 * from saved values. The first instance to wake becomes the shared one. SetCurrentLevelInfo then
 * begins an attempt by copying a choice and creating its progress record. Truck changes and a
 * missing life go out as signals, so listeners need no reference to the component.
 */
#include "core/session/always_alive_script.h"

#include "core/game_delegates.h"
#include "core/progress/game_data_save.h"
#include "core/session/static_game_variables.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "engine/scene/world.h"

namespace vantorel {

DEFINE_COMPONENT(AlwaysAliveScript)

Signal<int>& AlwaysAliveScript::TruckIndexChanged() {
    // A type of its own gives this signal its own place in the state, apart from other signals
    // that carry an int.
    struct Tag : Signal<int> {};
    return state<Tag>();
}

Signal<>& AlwaysAliveScript::noLifeLeft() {
    struct Tag : Signal<> {};
    return state<Tag>();
}

void AlwaysAliveScript::onWake() {
    // A second instance stops here, before it registers a listener, so it neither replaces the
    // first nor clears the data again.
    if (instance) return;
    instance = this;
    keep(object());
    GameDelegates::deleteUserDataInvoke().listen(*this, [this] { ClearData(); });
}

void AlwaysAliveScript::onEnable() {
    // Trucks count from 1, so 0 means that none has been set in this run and the saved one
    // applies.
    if (instance == this && CurrentTruckIndex == 0) ChanceCurrentTruckIndex(SPrefs::GetInt(DBKeys::LastTruckUnlocked));
}

void AlwaysAliveScript::ChanceCurrentTruckIndex(int truck) {
    CurrentTruckIndex = truck;
    TruckIndexChanged().raise(truck);
}

void AlwaysAliveScript::SetCurrentLevelInfo(const LevelChoice& choice) {
    // Replaces just the LevelChoice part of the component. The record below reads these fields, so
    // the copy must come first.
    static_cast<LevelChoice&>(*this) = choice;
    // A new record for each attempt: whoever still holds the previous one keeps its figures. A
    // chosen booster is entered as 1, another as 0.
    CurrentLevelProgress = std::make_shared<LevelProgress>(LevelProgress{
        .Truck = CurrentTruckIndex,
        .Level = ThiscurrentLevel,
        .SubLevel = SubLevel,
        .FailCount = SPrefs::GetInt(DBKeys::LevelFailedString(ThiscurrentLevel, SubLevel)),
        .SCFailCount = SPrefs::GetInt(DBKeys::LevelSCFailedString(ThiscurrentLevel, SubLevel)),
        .B_AutoServe = ThisAutoServeBooster,
        .B_InstaCook = ThisInstaCook,
        .B_BurnProof = ThisNoBurn,
        .B_DoubleCoin = ThisTwoX,
    });
    IsSecondChanceOpen = winLastLevel = false;
}

void AlwaysAliveScript::ResetCurrentLevelInfo() {
    // Auto-serve and the build event flag survive, the rest returns to its defaults. The 0 has to
    // be given, because the default level of 1 would pass for a chosen one in GetCurrentLevel.
    static_cast<LevelChoice&>(*this) = {
        .ThiscurrentLevel = 0, .ThisAutoServeBooster = ThisAutoServeBooster, .IsBuildEvent = IsBuildEvent};
}

void AlwaysAliveScript::ClearData() {
    state<StaticGameVariables>() = {};
    static_cast<LevelChoice&>(*this) = {.ThiscurrentLevel = 0};
    CurrentLevelConfig = nullptr;
    CurrentLevelProgress.reset();
    lastGameplayCollection.reset();
    CurrencyBalance.reset();
    InAppPurchaseCounter = 0;
    IsSecondChanceOpen = winLastLevel = false;
    // startCore registers MyDB::DeleteData as the first listener, so these two values land in the
    // new save.
    SPrefs::SetInt(DBKeys::LastTruckUnlocked, 1);
    SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 1);
}

AlwaysAliveScript::Level AlwaysAliveScript::GetCurrentTruck_Level_SublevelValues() const {
    return {CurrentTruckIndex, ThiscurrentLevel, SubLevel};
}

AlwaysAliveScript::Level AlwaysAliveScript::GetCurrentLevel() const {
    if (ThiscurrentLevel) return GetCurrentTruck_Level_SublevelValues();
    return {CurrentTruckIndex, highestLevelUnlocked(), 0};
}

bool AlwaysAliveScript::AnyBoosterIsActivated() const {
    return ThisNoBurn || ThisTwoX || ThisInstaCook || ThisAutoServeBooster || ThisNoBurn_ForceFully ||
           ThisTwoX_ForceFully || ThisInstaCook_ForceFully || ThisAutoServeBooster_ForceFully;
}

int AlwaysAliveScript::GetCandyStorageCapacity() const {
    // A base of 20 at storage level 3 gives 20 + 5 * 3 = 35.
    return SPrefs::GetInt(DBKeys::LastPosValue) + 5 * SPrefs::GetInt(DBKeys::LastAchivedPos);
}

bool AlwaysAliveScript::HasLife() const {
    // The mere presence of the UnlimitedPlayTime key is enough, whatever its value.
    if (SPrefs::GetInt(DBKeys::LifeStorage) > 0 || SPrefs::HasKey(DBKeys::UnlimitedPlayTime)) return true;
    noLifeLeft().raise();
    return false;
}

bool AlwaysAliveScript::IsUnlimitedTimerRunning(TimerKeys timer) const { return !MyDB::IsTimerExpired(nameOf(timer)); }

}  // namespace vantorel
