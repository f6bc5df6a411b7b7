/*
 * Answers questions about lives, finished levels, sign-in and language from the save, the season
 * pass state and the platform's culture string. The language code is cut out of that string first
 * and then looked up to find its index.
 */
#include "core/session/static_game_variables.h"

#include <algorithm>

#include "core/game_utilities.h"
#include "core/platform.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"

namespace vantorel {

int StaticGameVariables::currentMaxHeartStorage() { return state<GameUtilities>().IsSeasonPassPurchased ? 8 : 5; }

bool StaticGameVariables::IsAllLevelCompleted() { return SPrefs::GetInt(DBKeys::AllLevelCompleted) == 1; }
void StaticGameVariables::setAllLevelCompleted(bool completed) {
    SPrefs::SetInt(DBKeys::AllLevelCompleted, int(completed));
}

bool StaticGameVariables::CheckIsLoggedInId(SignInPlatform platform) {
    // Facebook alone doesn't count: the save must also have an entry for Google or Apple.
    if (platform == SignInPlatform::Facebook && !SPrefs::HasKey(nameOf(SignInPlatform::Google)) &&
        !SPrefs::HasKey(nameOf(SignInPlatform::Apple)))
        return false;
    // An entry that is empty or holds just whitespace counts as signed out.
    return SPrefs::HasKey(DBKeys::IsNewFormat) &&
           SPrefs::GetString(nameOf(platform)).find_first_not_of(" \t\r\n") != std::string::npos;
}

std::string StaticMethods::GetApplicationCurrentLanguage_Code() {
    const std::string& culture = platform().culture;
    // "pt-BR" gives "pt". Without a separator the whole string is kept.
    std::string code = culture.substr(0, culture.find_first_of("-_.@"));
    return code.empty() ? "en" : code;
}

int StaticMethods::GetApplicationCurrentLanguage_ID() {
    std::string code = GetApplicationCurrentLanguage_Code();
    if (code == "in") code = "id";  // Android's codes for Indonesian and Filipino
    if (code == "tl") code = "fil";
    // The first match wins, so "tr" gives 17 and not the later duplicates 32 and 33.
    auto found = std::ranges::find(Languages, code, &Language::device);
    return found == Languages.end() ? 0 : int(found - Languages.begin());
}

}  // namespace vantorel
