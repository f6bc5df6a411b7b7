/*
 * Reads team documents and lists what arrives in AllTeams, so that later lookups find it in
 * memory. A fetch for one team goes to the store at once, while findOrFetch(), which serves the
 * rows of lists, collects ids in MissingTeams and lets fetchMissing() read them together a frame
 * later. GetTeamDetails() and IsJoinedTheTeam() look only at what is loaded.
 */
#include "social/data/team_manager.h"

#include <algorithm>
#include <utility>

#include "connection/cloud.h"
#include "core/diagnostics/debug_class.h"
#include "core/game_delegates.h"
#include "engine/base/recent_cache.h"
#include "records/documents/document_paths.h"
#include "social/data/all_teams.h"
#include "social/data/all_users.h"
#include "social/data/api_handler.h"
#include "social/data/current_user.h"

namespace vantorel {
namespace {

// The document must exist, otherwise an empty team would be listed. So the reads by id check it
// first.
Team keep(const Document& document) {
    const auto team = std::make_shared<TeamDetail>(document.fields, document.id());
    AllTeams::AddOrUpdateTeamToAllTeam(team);
    return team;
}

constexpr double RetryInterval = 5;  // real seconds; a badge asks several times in one

// An id in asked is true while its team is on its way or turned out not to exist, and false when
// it may be requested. While next isn't empty, one fetchMissing() is waiting to run.
struct MissingTeams {
    RecentCache<std::string, bool> asked{10'000};  // by id; stays true if there is no such team
    std::vector<DocumentPath> next;
};

Routine fetchMissing() {
    constexpr size_t MostTeams = 500;  // a server refuses more
    co_await nextFrame();              // all rows of a list ask in the same frame
    auto& next = state<MissingTeams>().next;
    const auto end = next.begin() + ptrdiff_t(std::min(next.size(), MostTeams));
    const std::vector<DocumentPath> paths(next.begin(), end);
    next.erase(next.begin(), end);
    // The rest goes into the next frame: 1200 ids need three reads of 500, 500 and 200.
    if (!next.empty()) run(lastingHost(), fetchMissing);
    documents()->get(lastingHost(), paths, [paths](const Reply& reply, const std::vector<Document>& found) {
        DebugClass::debug(RequestType::Read, "GetTeamsOfRows");
        auto& asked = state<MissingTeams>().asked;
        if (!reply)
            run(lastingHost(), [paths, &asked]() -> Routine {
                // Until then the ids stay true, so that a failing connection isn't asked again by
                // each redraw. Afterwards the next findOrFetch() for the row starts a new read.
                co_await realSeconds(RetryInterval);
                for (const DocumentPath& path : paths) asked.findOrAdd(path.id()).first = false;
            });
        bool hasArrived = false;
        for (const Document& document : found)
            if (document.exists()) {
                keep(document);
                // A team that AllTeams loses later can then be requested again.
                asked.findOrAdd(document.id()).first = false;
                hasArrived = true;
            }
        if (!hasArrived) return;
        state<AllTeams>().IsNeedTeamsUpdate = true;
        GameDelegates::RaiseOnUpdateLeaderBoardTeams();
    });
}

}  // namespace

Team TeamManager::findOrFetch(const std::string& TeamID) {
    Team known = AllTeams::Teams().find(TeamID);
    const DocumentPath path = FirebaseDocumentPaths::GetLBTeamData(TeamID);
    // The first loading may bring the team. The id isn't marked here, so a later call can still
    // request it.
    const bool isOnItsWay = state<APIHandler>().isUserAndTeamLoading && !APIHandler::IsLoadedUsersAndTeams();
    if (known || !path || isSocialOff() || isOnItsWay) return known;
    auto& missing = state<MissingTeams>();
    // Marks the id and learns in one step whether it was marked before, so a team is queued once
    // however many rows show it.
    if (std::exchange(missing.asked.findOrAdd(TeamID).first, true)) return nullptr;
    missing.next.push_back(path);
    // Only the first id starts the routine. Those added before it runs join its queue.
    if (missing.next.size() == 1) run(lastingHost(), fetchMissing);
    return nullptr;
}

Answer<ReadResult<Team>> TeamManager::fetch(const std::string& TeamID) {
    const Team known = AllTeams::Teams().find(TeamID);
    return known ? Answer(ReadResult<Team>{{}, known}) : fetchAgain(TeamID);
}

Answer<ReadResult<Team>> TeamManager::fetchAgain(const std::string& TeamID) {
    Answer<ReadResult<Team>> answer;
    const DocumentPath path = FirebaseDocumentPaths::GetLBTeamData(TeamID);
    if (isSocialOff() || !path)
        answer.give({{Reply::Error::Offline, "teams can't be read now"}, nullptr});
    else
        documents()->get(lastingHost(), path, [answer](const Reply& reply, const Document& document) {
            DebugClass::debug(RequestType::Read, "GetTeamFromServerByTeamID");
            answer.give({reply, document.exists() ? keep(document) : nullptr});
        });
    return answer;
}

Answer<Team> TeamManager::GetTeamFromServerByTeamID(const std::string& TeamID) {
    Answer<Team> answer;
    run(lastingHost(), [answer, TeamID]() -> Routine { answer.give((co_await fetch(TeamID)).value); });
    return answer;
}

Answer<std::vector<Team>> TeamManager::GetTeamsFromServerByTeamName(const std::string& TeamName) {
    Answer<std::vector<Team>> answer;
    if (isSocialOff()) {
        answer.give({});
        return answer;
    }
    constexpr int Most = 50;  // hundreds can have the same name
    documents()->find(lastingHost(),
                      Query(FirebaseDocumentPaths::GetLBTeamPath()).equal("TeamName", TeamName).limit(Most),
                      [answer](const Reply& reply, const std::vector<Document>& found) {
                          DebugClass::debug(RequestType::Read, "GetTeamsFromServerByTeamName");
                          if (!reply) DebugClass::DebugErrorMessage("NotFound");
                          std::vector<Team> teams;
                          for (const Document& document : found) teams.push_back(keep(document));
                          answer.give(std::move(teams));
                      });
    return answer;
}

Team TeamManager::GetTeamDetails(const std::string& TeamId) {
    return APIHandler::IsLoadedUsersAndTeams() ? AllTeams::Teams().find(TeamId) : nullptr;
}

// Needs a loaded current user. A TeamID whose team isn't in AllTeams counts as not joined.
bool TeamManager::IsJoinedTheTeam() { return AllTeams::Teams().has(CurrentUser::User()->TeamID); }

}  // namespace vantorel
