/*
 * Feeds the directory of players from live queries, and the current player and team from the own
 * record among them. apply handles one change: it drops outdated own records, treats emptied ones
 * as removed, and passes a valid own record on to setCurrentUser. If that record names another
 * team, both listeners follow anew and the team is fetched from the server. Friends are special,
 * since they keep an entry in the directory even when their records are gone. applied sorts and
 * announces the result.
 */
#include "social/data/all_users_listener.h"

#include <algorithm>

#include "accounts/identity/identity.h"
#include "core/diagnostics/debug_class.h"
#include "core/game_delegates.h"
#include "core/game_utilities.h"
#include "core/time/time_rules.h"
#include "engine/input/recent_buttons.h"
#include "records/documents/document_paths.h"
#include "social/data/all_teams.h"
#include "social/data/all_teams_listener.h"
#include "social/data/all_users.h"
#include "social/data/api_handler.h"
#include "social/data/current_team.h"
#include "social/data/current_user.h"
#include "social/data/leaderboard_delegates.h"
#include "social/data/team_manager.h"
#include "social/data/user_manager.h"

namespace vantorel {

namespace {

Query bestByLevel() {
    return Query(FirebaseDocumentPaths::GetLBDataPath())
        .orderByDescending("ReachLevel")
        .limit(APIHandler::LeaderBoardUsersCount);
}

}  // namespace

void AllUsersListener::followFirst() {
    live_.follow("rank level", "", bestByLevel());
    const std::string me = Identity::saveId(), team = CurrentUser::User()->TeamID;
    // Without an id there is no own record to follow, but the ranking begun above goes on.
    if (me.empty()) return stopPersonal();
    // A query keeps the rights of whoever began it, and those of a guest end with the sign-in.
    live_.follow("own", Identity::isSignedIn() ? me : me + " as a guest",
                 Query(FirebaseDocumentPaths::GetLBUserData(me)));
    // A query for a blank TeamID would ask for players without a team, so it is stopped instead.
    if (trimmed(team).empty())
        live_.stop("own team");
    else
        live_.follow("own team", team, Query(FirebaseDocumentPaths::GetLBDataPath()).equal("TeamID", team));
}

void AllUsersListener::follow() {
    followFirst();
    const Date now = GameUtilities::Now();
    const std::string country = APIHandler::GetCurrentCountry();
    // The version joins the period and the country, so a change of either replaces the query.
    const auto inCountry = [&](const std::string& name, const std::string& version, const Query& query) {
        live_.follow("rank country " + name, version + country, Query(query).equal("Country", country));
    };
    const auto rank = [&](const std::string& name, const std::string& version, const Query& query) {
        live_.follow("rank " + name, version, query);
        inCountry(name, version, query);
    };
    // Both bounds are exclusive, so start - 1 lets in the first tick of the period, while the
    // first tick of the next one stays out. A period from tick 100 with a length of 50 takes 100
    // to 149.
    const auto bestIn = [](const char* date, Date start, Span length, const char* score) {
        return Query(FirebaseDocumentPaths::GetLBDataPath())
            .greater(date, start.ticks - 1)
            .less(date, (start + length).ticks)
            .orderByDescending(score)
            .limit(APIHandler::LeaderBoardUsersCount);
    };
    const Date today = now.midnight(), week = startOfWeek(now);
    // Only the country's list is added here, as followFirst already follows the worldwide one.
    inCountry("level", "", bestByLevel());
    rank("week", week.text(), bestIn("WeeklyLeaderBoardDate", week, Span::days(7), "WeeklyLeaderBoardScore"));
    rank("day", today.text(), bestIn("DailyLeaderBoardDate", today, Span::days(1), "DailyLeaderBoardScore"));
}

void AllUsersListener::followFriends(const std::vector<std::string>& ids) {
    live_.stopAll("own friend ", ids);
    for (const std::string& id : ids)
        live_.follow("own friend " + id, "", Query(FirebaseDocumentPaths::GetLBUserData(id)));
    // Must be replaced before the cleanup below, which looks up the new list.
    friends_ = ids;
    // A hidden friend has no visible record behind the entry, so the entry goes with the
    // friendship. If A and B were friends, B is hidden and only A remains, B leaves both the set
    // and the directory.
    std::erase_if(hidden_, [&](const std::string& id) {
        const bool isOver = std::ranges::count(friends_, id) == 0;
        if (isOver) AllUsers::Users().remove(id);
        return isOver;
    });
}

void AllUsersListener::keepHiddenFriends() {
    for (const std::string& id : friends_) {
        // Skips friends who already have an entry, and ids that yield no document path.
        if (AllUsers::Users().has(id) || !FirebaseDocumentPaths::GetLBUserData(id)) continue;
        // Makes an entry from a document without fields, with only the path to tell who it is.
        // Remembering the id lets followFriends remove it later, and apply forget it once a filled
        // record comes.
        AllUsers::AddOrUpdateUserToAllUser(UserManager::recordOf({FirebaseDocumentPaths::GetLBUserData(id), {}, 0}));
        hidden_.insert(id);
    }
}

void AllUsersListener::stopPersonal() {
    // Goes through followFriends, because stopping the queries alone would leave the hidden
    // friends in the directory.
    followFriends({});
    live_.stopAll("own");
}

void AllUsersListener::apply(const DocumentChange& change) {
    using Kind = DocumentChange::Kind;
    const std::string& id = change.document.id();
    const bool isOwn = id == Identity::saveId();
    if (change.kind == Kind::Removed) {
        DebugClass::debug(RequestType::Delete, "AddUsersListening");
        // A friend keeps the last known entry and is only marked as hidden.
        if (std::ranges::count(friends_, id) > 0) {
            hidden_.insert(id);
            return;
        }
        AllUsers::Users().remove(id);
        // Forgetting the version matters: a record created afterwards could otherwise count as
        // older than the deleted one and be dropped.
        if (isOwn) own_ = {}, CurrentUser::Initialize(), CurrentTeam::Initialize();
        return;
    }
    // The queries run independently, so one may bring an older record than another.
    if (isOwn && change.document.path == own_.path && change.document.version < own_.version) return;
    // A deletion empties the record before it can delete it.
    const bool isEmpty = isOwn ? !UserManager::isComplete(change.document) : change.document.fields.map().empty();
    // Reuses the removal branch above, which returns on every path, so this goes only one call
    // deep.
    if (isEmpty) return apply({Kind::Removed, change.document});
    const bool isNew = change.kind == Kind::Added;
    DebugClass::debug(isNew ? RequestType::Read : RequestType::Update, "AddUsersListening");
    const Player player = UserManager::recordOf(change.document);
    hidden_.erase(id);
    AllUsers::AddOrUpdateUserToAllUser(player);
    // A first read of others only shows that their record exists; a later change shows that they
    // are playing. The player counts as online at once.
    if (!isNew || isOwn) AllUsers::RegisterOnlineUser(id);
    // Changes of others raise no delegate here; applied announces them together.
    if (!isOwn) return;

    // Recorded before setCurrentUser, which may start queries that bring the same record again.
    // The fields are left out, as only the path and the version are compared.
    own_ = {change.document.path, {}, change.document.version};
    UserManager::ownDocumentRead(change.document);
    setCurrentUser(player);
    (isNew ? LeaderBoardUserDelegates::onAddUser() : LeaderBoardUserDelegates::onUpdateUser()).raise(player);
}

/// The lists that began before the player signed in have the own record as others see it. The game would take that for
/// the whole one, and write empty texts over the rest.
bool AllUsersListener::ignores(const std::string& query, const Document& record) const {
    return query != "own" && record.id() == Identity::saveId();
}

// Passes through the version check in apply, so an answer that is older than the live record
// changes nothing.
void AllUsersListener::takeOwn(const Document& record) { apply({DocumentChange::Kind::Modified, record}); }

void AllUsersListener::applied() {
    // Comes before the announcement, so that the level lists read a sorted directory.
    AllUsers::SortList();
    state<AllUsers>().IsUsersNeedToRearrange = true;
    GameDelegates::RaiseOnUpdateLeaderBoardUsers();
}

void AllUsersListener::setCurrentUser(const Player& player) {
    // A copy taken before SetCurrentUser, as the old team could not be told from the new one
    // afterwards.
    const std::string previousTeam = CurrentUser::User()->TeamID;
    if (CurrentUser::isMe(player->ID) && previousTeam != player->TeamID) state<RecentButtons>().othersAct();
    CurrentUser::SetCurrentUser(player);
    CurrentTeam::storeTeamId(player->TeamID);
    // In the same team there is nothing to follow anew, so a refresh is enough.
    if (previousTeam == player->TeamID) return CurrentTeam::UpdateTeam();
    // Both calls read the team from CurrentUser, so they must come after SetCurrentUser.
    followFirst();
    state<AllTeamsListener>().followFirst();
    if (!trimmed(player->TeamID).empty()) {
        // Isn't awaited: onUpdateCurrentTeam follows when the server has answered, after this
        // method has returned.
        updateCurrentTeam(player->TeamID);
        return;
    }
    CurrentTeam::Initialize();
    onRemoveCurrentTeam.raise();
}

// Takes the id by value, because the routine goes on after the caller's string may be gone.
Routine AllUsersListener::updateCurrentTeam(std::string teamId) {
    const Team team = co_await TeamManager::GetTeamFromServerByTeamID(teamId);
    // The player may have moved on during the wait. If team A was asked for and the player is now
    // in B, the answer for A must not replace B.
    if (!team || CurrentUser::User()->TeamID != teamId) co_return;
    CurrentTeam::UpdateTeamWithGivenTeamDetails(team);
    onUpdateCurrentTeam.raise(team);
}

}  // namespace vantorel
