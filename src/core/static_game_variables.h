// Small values that features leave for each other: state<StaticGameVariables>().GameFailed
#pragma once
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/game.h"
#include "engine/math.h"

namespace vantorel {

enum class SignInPlatform { Google, Apple, Facebook, Guest };  // the names are stored keys too

struct StaticGameVariables {
    bool GameFailed = false;
    int LastFailedLevel = 0;
    int levelCompleteCount = 0;  // wins since the last key was shown
    bool IsSeasonPassKeyCollectedFromLevel = false;
    std::vector<std::string> IsSeasonPassOnGoing;  // ids of the passes that run now
    bool BuildEventOn = false;                     // the build-up event's area is shown
    bool ForceOpenUpgrade = false;                 // the next arrival at the level scene goes on to the upgrades
    bool BonusLevelOn = false;
    bool IsLevelExited = false, IsLevelFailed = false;  // how the last level ended
    std::string GuestID = "Guest";

    static int currentMaxHeartStorage();
    static bool IsAllLevelCompleted();
    static void SetAllLevelCompleted(bool);
    static bool CheckIsLoggedInId(SignInPlatform);
};

/// Any platform; kept by the accounts.
struct SignInState {
    bool IsLoggedIn = false;
};

class StaticMethods {
public:
    /// The part of the screen that notches and rounded corners leave free: {0, 0} to {1, 1} is all of it.
    static Box SafeAnchors();
    /// The device's language as a two-letter code, "en" when it tells none.
    static std::string GetApplicationCurrentLanguage_Code();
    /// The number of the game's language for it; English for those that the game doesn't speak.
    static int GetApplicationCurrentLanguage_ID();
};

}  // namespace vantorel
