// The player's progress towards the achievements. A feature reports what it alone knows:
//
//     AchievementStaticClass::AddAmount(Achievements::EarnCoins, 100);
//
// achievement_counting.cpp reports everything else, from the signals of earlier modules. published_achievements.cpp
// takes the progress to the player's other devices.
#pragma once
#include <optional>

#include "core/vantorel.h"
#include "engine/base/date.h"
#include "engine/base/signal.h"
#include "leveldata/sheets/sheet_enums.h"

namespace vantorel {

class AchievementStaticClass {
public:
    /// Nothing counts until this level has been won.
    static constexpr int UnlockedAt = 1;
    static bool IsUnlocked();

    static void AddAmount(Achievements, int addAmount);
    static void SetAmount(Achievements, int amount);
    /// Lowers the progress by what a claimed step has used up. Unlike SetAmount, it leaves the date of the last change,
    /// because a claim is no accomplishment of the day.
    static void keepAfterClaim(Achievements, int amount);
    static int GetAmount(Achievements);
    static Signal<>& onPanelUpdate();  // raised when an amount has changed, but not by a claim
    /// Returns when the amount last changed, or nothing if it never has.
    static std::optional<Date> GetAchievemetScoreDate(Achievements);

    /// Records whether all of a truck's kitchen is upgraded. The first time counts as an achievement.
    static void AddUpgradeTruck(int truckNo, bool status);
    static bool IsTruckUpgarded(int truckNo);

    static void DeleteAllData();
};

}  // namespace vantorel
