/*
 * Feeds the directory of teams from several live queries. Each query has a name and a version,
 * such as the country or the level, and a new version under the same name replaces the old query.
 * Changes arrive in apply, which updates the directory and the current team before it raises the
 * delegates, so listeners find the new state. applied then restores the order that the team lists
 * rely on and announces the update.
 */
#include "social/data/all_teams_listener.h"

#include "core/diagnostics/debug_class.h"
#include "core/game_delegates.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "records/documents/document_paths.h"
#include "social/data/all_teams.h"
#include "social/data/api_handler.h"
#include "social/data/current_team.h"
#include "social/data/current_user.h"
#include "social/data/leaderboard_delegates.h"

namespace vantorel {
namespace {

/// A team that is being deleted. Its removal follows.
bool IsTeamEmpty(const TeamDetail& team) { return team.Member == 0 || trimmed(team.TeamUserIDs).empty(); }

Query bestTeams() {
    return Query(FirebaseDocumentPaths::GetLBTeamPath())
        .orderByDescending("TeamScore")
        .limit(APIHandler::LeaderBoardTeamCount);
}

}  // namespace

void AllTeamsListener::followFirst() {
    live_.follow("best", "", bestTeams());
    // The own team needs a query of its own, as it may rank below the best ones. Its id is the
    // version, so joining another team replaces the query.
    const std::string own = CurrentUser::User()->TeamID;
    if (trimmed(own).empty())
        live_.stop("own");
    else
        live_.follow("own", own, Query(FirebaseDocumentPaths::GetLBTeamData(own)));
}

void AllTeamsListener::follow() {
    followFirst();
    const std::string country = APIHandler::GetCurrentCountry();
    const int level = SPrefs::GetInt(DBKeys::LastHighestLevelUnlocked);
    const Query best = bestTeams();
    // The filters go onto copies, so the next list starts from the plain query again.
    live_.follow("best in country", country, Query(best).equal("Country", country));
    // Below level + 1 means up to the level itself, the same rule as in GetJoinTeams: level 20
    // asks for less than 21.
    live_.follow("to join", std::to_string(level),
                 Query(best).less("RequiredLevel", level + 1).less("Member", TeamDetail::MaxPlayersCountForTeam_New));
    live_.follow("opponents", "",
                 Query(FirebaseDocumentPaths::GetLBTeamPath())
                     .orderByDescending("TrmScore")
                     .limit(APIHandler::LeaderBoardTeamCount));
}

void AllTeamsListener::apply(const DocumentChange& change) {
    using Kind = DocumentChange::Kind;
    const auto team = std::make_shared<TeamDetail>(change.document.fields, change.document.id());
    // A player without a team has an empty TeamID, which must not match a record without an id.
    const bool isOwn = !team->TeamID.empty() && team->TeamID == CurrentUser::User()->TeamID;
    if (change.kind == Kind::Removed) {
        DebugClass::debug(RequestType::Delete, "AllTeamsListener");
        AllTeams::RemoveTeam(*team);
        if (isOwn) CurrentTeam::Initialize();
        return LeaderBoardTeamDelegates::onRemoveTeam().raise(team);
    }
    // Stands after the removal branch, because a team that is removed may be empty too and must
    // still leave the directory. Until then the directory keeps its last filled record.
    if (IsTeamEmpty(*team)) return;
    const bool isNew = change.kind == Kind::Added;
    DebugClass::debug(isNew ? RequestType::Read : RequestType::Update, "AllTeamsListener");
    AllTeams::AddOrUpdateTeamToAllTeam(team);
    if (isOwn) CurrentTeam::UpdateTeamWithGivenTeamDetails(team);
    (isNew ? LeaderBoardTeamDelegates::onAddTeam() : LeaderBoardTeamDelegates::onUpdateTeam()).raise(team);
}

void AllTeamsListener::applied() {
    // Sorts before the announcement, because new teams are put at the end and the lists read from
    // the front.
    AllTeams::SortAllTeams();
    state<AllTeams>().IsNeedTeamsUpdate = true;
    GameDelegates::RaiseOnUpdateLeaderBoardTeams();
}

}  // namespace vantorel
