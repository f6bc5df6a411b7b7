// Small values that features leave for each other: state<StaticGameVariables>().GameFailed
#pragma once
#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "core/vantorel.h"
#include "engine/data/describe.h"
#include "engine/scene/game.h"

namespace vantorel {

ENUM(SignInPlatform, Google, Apple, Facebook, Guest)  // the names are stored keys too

struct StaticGameVariables {
    bool GameFailed = false;
    int LastFailedLevel = 0;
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
    /// The languages that the game speaks. The stored choice is a place in this list.
    struct Language {
        std::string_view code;    // names its table of texts
        std::string_view device;  // what devices call it
    };
    static constexpr std::array<Language, 32> Languages{{
        {"en", "en"}, {"fr", "fr"}, {"gr", "de"}, {"du", "nl"}, {"ch", "zh"}, {"it", "it"},  {"bi", "id"}, {"ko", "ko"},
        {"ar", "ar"}, {"va", "vi"}, {"sp", "es"}, {"fa", "fa"}, {"po", "pt"}, {"ja", "ja"},  {"ru", "ru"}, {"hi", "hi"},
        {"gk", "el"}, {"tr", "tr"}, {"th", "th"}, {"ha", "ha"}, {"ml", "ml"}, {"fl", "fil"}, {"tg", "tg"}, {"pu", "pa"},
        {"hu", "hu"}, {"my", "my"}, {"uk", "uk"}, {"ro", "ro"}, {"ta", "ta"}, {"be", "bn"},  {"te", "te"}, {"pl", "pl"},
    }};
    /// The device's language, "en" when it tells none.
    static std::string GetApplicationCurrentLanguage_Code();
    /// Its place in the list; English for those that the game doesn't speak.
    static int GetApplicationCurrentLanguage_ID();
};

}  // namespace vantorel
