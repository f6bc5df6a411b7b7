/*
 * Loads the teams, picks one that the player could join and opens it through
 * PopupManager::openTeam(). RandomClick counts the picks of choose() and decides between the next
 * of the fullest teams and a random one; a search that finds no team doesn't count.
 */
#include "social/teams/random_team.h"

#include <algorithm>

#include "accounts/identity/identity.h"
#include "core/diagnostics/debug_class.h"
#include "core/online/internet.h"
#include "core/services/login_prompt.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "engine/scene/game.h"
#include "social/data/all_teams.h"
#include "social/data/api_handler.h"
#include "social/teams/popup_manager.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {

void RandomTeam::RandomButtonClick() {
    if (InternetConnection::isStoreOff())
        return ToastMessageController::ShowToastMessage("Please Check Your Internet Connection!");
    if (!Identity::isSignedIn()) return service<LoginPrompt>().OpenPopup();
    // A new tap replaces a search that still loads, so that only one team opens.
    searching_.stop();
    searching_ = run(*this, [this]() -> Routine {
        co_await state<APIHandler>().load(true);
        const Team team = choose();
        if (!team) {
            ToastMessageController::ShowToastMessage("Required team not found!");
            co_return;
        }
        DebugClass::DebugMessageWithColor("randomTeam: " + team->ToString(), "red");
        PopupManager::openTeam(team->TeamID);
    });
}

/// Every third suggestion takes the next one of the fullest teams, and the others are random.
Team RandomTeam::choose() {
    const int level = SPrefs::GetInt(DBKeys::LastHighestLevelUnlocked);
    std::vector<Team> teams = AllTeams::Teams().all();
    std::erase_if(teams, [&](const Team& team) {
        return team->RequiredLevel > level || team->Member < 1 ||
               team->Member >= TeamDetail::capacityFor(team->Member) || team->TeamType == "Private" ||
               trimmed(team->TeamID).empty();
    });
    if (teams.empty()) return nullptr;
    sortBestFirst(teams, [](const Team& team) { return team->Member; });
    const int last = int(teams.size()) - 1;
    // With 5 teams, picks 0, 3 and 6 take the places 0, 3 and 4, since `last` limits them. Sorting
    // by Member must come first, so that a low place means a full team.
    const int chosen = RandomClick % 3 == 0 ? std::min(RandomClick, last) : game().random.range(0, last + 1);
    RandomClick++;
    return teams[size_t(chosen)];
}

}  // namespace vantorel
