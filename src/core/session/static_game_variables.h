// Values that features pass to each other during a run: state<StaticGameVariables>().GameFailed
#pragma once
#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "core/vantorel.h"
#include "engine/data/describe.h"
#include "engine/scene/game.h"

namespace vantorel {

ENUM(SignInPlatform, Google, Apple, Facebook, Guest)  // the names are also save keys

struct StaticGameVariables {
    bool GameFailed = false;
    int LastFailedLevel = 0;
    bool IsSeasonPassKeyCollectedFromLevel = false;
    std::vector<std::string> IsSeasonPassOnGoing;  // ids of the passes that run now
    bool BuildEventOn = false;                     // the build-up event's area is shown
    bool ForceOpenUpgrade = false;                 // the map opens the upgrades when it next loads
    bool BonusLevelOn = false;
    bool IsLevelExited = false, IsLevelFailed = false;  // how the last level ended
    std::string GuestID = "Guest";

    static int currentMaxHeartStorage();
    static bool IsAllLevelCompleted();
    static void setAllLevelCompleted(bool);
    static bool CheckIsLoggedInId(SignInPlatform);
};

/// Whether the player is signed in on any platform. The accounts module updates it.
struct SignInState {
    bool IsLoggedIn = false;
};

class StaticMethods {
public:
    struct Language {
        std::string_view code;    // the name of its language table
        std::string_view device;  // the code that devices report
    };
    /// The languages that the game knows. The save stores an index into this list, so add new ones at the end. Older
    /// saves use the ids 32 and 33 for Turkish.
    static constexpr auto Languages = std::to_array<Language>({
        {"en", "en"},  {"fr", "fr"}, {"gr", "de"}, {"du", "nl"}, {"ch", "zh"}, {"it", "it"}, {"bi", "id"},
        {"ko", "ko"},  {"ar", "ar"}, {"va", "vi"}, {"sp", "es"}, {"fa", "fa"}, {"po", "pt"}, {"ja", "ja"},
        {"ru", "ru"},  {"hi", "hi"}, {"gk", "el"}, {"tr", "tr"}, {"th", "th"}, {"ha", "ha"}, {"ml", "ml"},
        {"fl", "fil"}, {"tg", "tg"}, {"pu", "pa"}, {"hu", "hu"}, {"my", "my"}, {"uk", "uk"}, {"ro", "ro"},
        {"ta", "ta"},  {"be", "bn"}, {"te", "te"}, {"pl", "pl"}, {"tr", "tr"}, {"tr", "tr"},
    });
    /// The device's language, or "en" when the device reports none.
    static std::string GetApplicationCurrentLanguage_Code();
    /// The index of the device's language in `Languages`, or that of English when it is not listed.
    static int GetApplicationCurrentLanguage_ID();
};

}  // namespace vantorel
