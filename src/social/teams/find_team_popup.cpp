/*
 * Searches teams by id and name and hands the ids of those found to the list in the popup.
 * SearchClick checks the text and starts the routine SearchTeam, while CloseClick ends a search
 * and lists suitable teams instead; both end in show. SearchTeam turns the loader on, so whatever
 * ends the routine must turn it off: its own last steps, or stopSearch.
 */
#include "social/teams/find_team_popup.h"

#include <algorithm>
#include <set>

#include "connection/cloud.h"
#include "core/service.h"
#include "social/data/all_teams.h"
#include "social/data/api_handler.h"
#include "social/data/current_user.h"
#include "social/data/directory.h"
#include "social/data/team_manager.h"
#include "social/friends/typed_text.h"
#include "social/teams/loader_controller.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {

DEFINE_COMPONENT(FindTeamPopup)
DEFINE_COMPONENT(InfoPopup)

namespace {
// Below this, a double still holds whole numbers exactly and fits into int64_t, so the conversion
// in SearchTeam is well defined.
constexpr double HighestId = 1e15;
}

void FindTeamPopup::SearchClick() {
    const std::string keyword = inpField->text;
    const char* const refusal = withoutEmoji(keyword) != keyword ? "Invalid Characters!"
                                : trimmed(keyword).empty()       ? "Please Enter TeamName or TeamID!"
                                                                 : nullptr;
    // An earlier search would otherwise still deliver its teams after this one has begun, or after
    // the text was refused.
    stopSearch();
    if (!refusal) {
        // Cuts blanks and line breaks off the end only: "Red Team \n" becomes "Red Team".
        searching_ = SearchTeam(keyword.substr(0, keyword.find_last_not_of(" \n") + 1));
        return;
    }
    ToastMessageController::ShowToastMessage(refusal);
    Clear();
}

/// Looks for the team with this id, because others may have it as their name, then among the loaded teams, and then for
/// all teams with exactly this name in the store. Several can have the same one.
Routine FindTeamPopup::SearchTeam(std::string keyword) {
    state<LoaderController>().On();
    std::vector<Team> found;
    const std::string name(trimmed(keyword));
    const auto number = numberIn<double>(name);
    if (number && *number >= 0 && *number <= HighestId)  // "nan" is a number too
        if (const Team team = co_await TeamManager::GetTeamFromServerByTeamID(std::to_string(int64_t(*number))))
            found.push_back(team);
    // Noted before the loaded teams are added, because those may match only in part and don't
    // count as a hit by id.
    const bool hasId = !found.empty();
    for (const Team& team : AllTeams::Teams().all())
        if (containsIgnoringCase(team->TeamName, keyword) || containsIgnoringCase(team->TeamID, keyword))
            found.push_back(team);
    // Earlier versions kept the blank that keyboards add after a word.
    for (const char* const ending : {"", " "}) {
        const auto named = co_await TeamManager::GetTeamsFromServerByTeamName(name + ending);
        found.insert(found.end(), named.begin(), named.end());
    }
    // The hint comes when neither the id nor a whole name fits, even if teams that match in part
    // are listed.
    if (!hasId && std::ranges::none_of(found, [&](const Team& team) { return trimmed(team->TeamName) == name; }))
        ToastMessageController::ShowToastMessage("Please Enter TeamID if not getting Team!");
    state<LoaderController>().Off();
    show(found);
}

void FindTeamPopup::CloseClick() {
    Clear();
    if (isSocialOff() || !APIHandler::IsLoadedUsersAndTeams()) return;
    std::vector<Team> teams = AllTeams::Teams().all();
    std::erase_if(teams, [](const Team& team) { return team->RequiredLevel > CurrentUser::User()->ReachLevel; });
    // Sorted before the cut, so that the cut drops the lowest scores.
    sortBestFirst(teams, [](const Team& team) { return team->TeamScore; });
    if (teams.size() > APIHandler::LeaderBoardTeamCount) teams.resize(APIHandler::LeaderBoardTeamCount);
    show(teams);
    // show() has just turned the icon on, but here there is no search to end.
    ClearIcon->setActive(false);
}

void FindTeamPopup::stopSearch() {
    // Without a running search the loader may be on for somebody else.
    if (!searching_.running()) return;
    searching_.stop();
    state<LoaderController>().Off();
}

void FindTeamPopup::Clear() {
    stopSearch();
    inpField->set("");
    results->object().setActive(false);
    SuggestText->setActive(true);
    ClearIcon->setActive(false);
}

void FindTeamPopup::show(const std::vector<Team>& teams) {
    // A team can be found by id, among the loaded ones and by name. Its first place counts, so a
    // hit by id stays on top.
    std::set<std::string> listed;
    results->foundTeams.clear();
    for (const Team& team : teams)
        if (listed.insert(team->TeamID).second) results->foundTeams.push_back(team->TeamID);
    SuggestText->setActive(false);
    ClearIcon->setActive(true);
    results->object().setActive(true);
    results->reload();
}

void InfoPopup::onOpening() { sampleNote->setActive(service<CloudBackEnd>().isEmbedded()); }

}  // namespace vantorel
