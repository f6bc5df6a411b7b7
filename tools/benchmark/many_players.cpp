/*
 * Fills a store with a generated community, starts the game's identity and social services on it,
 * and measures frames stepped by hand without a window. The store is committed before the identity
 * refreshes and the rankings load, so that both find its documents. Two checks follow: the loaded
 * players must fit into the ranking lists and top teams, and a later change to a stranger must
 * cause no reads or updates.
 */
#include "many_players.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <set>

#include "accounts/identity/identity.h"
#include "connection/cloud.h"
#include "core/diagnostics/debug_class.h"
#include "core/platform.h"
#include "core/service.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "engine/scene/setting.h"
#include "records/access/save_access.h"
#include "records/documents/document_paths.h"
#include "social/data/all_teams.h"
#include "social/data/all_users.h"
#include "social/data/api_handler.h"
#include "social/data/load_team_users_from_firebase.h"

using namespace vantorel;

namespace {

// Teams * Members must stay below Players: here 10,000 players are in teams and 10,000 in none,
// which the stranger in the last place relies on.
constexpr int Players = 20'000, Teams = 1'000, Members = 10;

/// Each team's members have similar levels, and the last players are in no team.
Batch community() {
    // The save's counter and the mapping of this device to save 1 go in first, matching the user
    // ID "1" that is set after the commit.
    Batch all;
    all.set(saveIdCounter(), {{SaveIdCounterField, 1}});
    all.set(saveMappings() / "1", {{MappingDeviceField, platform().deviceId}});
    for (int i = 0; i < Players; i++) {
        LBUserDetail player;
        player.ID = std::to_string(1'000'000 + i);
        player.DisplayName = "Player " + player.ID;
        // Levels fall by one for every 25 players: player 0 has 820, player 25 has 819 and the
        // last one, 19,999, has 21.
        player.ReachLevel = 820 - i / 25;
        player.Country = i % 2 ? "India" : "Japan";
        player.TeamID = i < Teams * Members ? std::to_string(9'000'000 + i / Members) : "";
        all.set(FirebaseDocumentPaths::GetLBUserData(player.ID), player.ToDictionary());
    }
    for (int i = 0; i < Teams; i++) {
        std::vector<std::string> members;
        // This must mirror the TeamID formula above. Team 3 lists 1000030 to 1000039, and players
        // 30 to 39 have TeamID 9000003.
        for (int m = 0; m < Members; m++) members.push_back(std::to_string(1'000'000 + i * Members + m));
        TeamDetail team;
        team.TeamID = std::to_string(9'000'000 + i);
        team.TeamName = "Team " + team.TeamID;
        team.Leader = members.front();
        team.TeamUserIDs = joinIds(members);
        team.Member = Members;
        team.TeamScore = 100'000 - i;
        team.RequiredLevel = i % 100;
        team.Country = i % 2 ? "India" : "Japan";
        all.set(FirebaseDocumentPaths::GetLBTeamData(team.TeamID), team.ToDictionary());
    }
    return all;
}

// The seconds are game time, stepped as fast as the machine can, while the result is the real
// duration of the slowest step in ms.
double longestFrame(double seconds) {
    using Clock = std::chrono::steady_clock;
    double longest = 0;
    for (double passed = 0; passed < seconds; passed += 1. / 60) {
        const auto begin = Clock::now();
        game().step(1. / 60);
        longest = std::max(longest, std::chrono::duration<double, std::milli>(Clock::now() - begin).count());
    }
    return longest;
}

}  // namespace

bool timeManyPlayers() {
    const Game game;
    AnySetting::named("social.samplePlayers").setText("false");
    state<Identity>().start("benchmark");
    state<FirebaseCommonInitilizer>().InitializeFirebase();
    const auto store = service<CloudBackEnd>().operatorClient();
    store->commit(community());
    SPrefs::SetString(DBKeys::Device_UserID, "1");
    SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 12);
    state<Identity>().refresh();
    state<LoadTeamUsersFromFirebase>().followTopTeams();
    longestFrame(.1);

    state<APIHandler>().load();
    const double loading = longestFrame(5);
    // A set, because the same player can be in several lists and in a top team but is loaded into
    // Users() once.
    std::set<std::string> expected;
    for (const auto& ids : {AllUsers::GetGlobalUsersListIds(), AllUsers::GetLocalUsersListIds()})
        expected.insert(ids.begin(), ids.end());
    for (const auto& top : {AllTeams::GetTopGlobalTeam(), AllTeams::GetTopLocalTeam()})
        for (const std::string& id : LoadTeamUsersFromFirebase::GetUsersOfTeam(top)) expected.insert(id);
    const size_t players = AllUsers::Users().size(), teams = AllTeams::Teams().size();
    std::printf("loaded %zu players and %zu teams, longest frame %.1f ms\n", players, teams, loading);

    // Taken after loading has settled, so that the difference below counts what the stranger's win
    // caused.
    const int before = state<DebugClass>().readCount + state<DebugClass>().updateCount;
    // Player 1019999 has no team and the lowest level, 21. Rising to 25 still leaves nearly all
    // others ahead.
    const std::string stranger = std::to_string(1'000'000 + Players - 1);
    store->update(FirebaseDocumentPaths::GetLBUserData(stranger), {{"ReachLevel", 25}});
    const double win = longestFrame(1);
    const int received = state<DebugClass>().readCount + state<DebugClass>().updateCount - before;
    std::printf("a stranger's win: %d documents received, longest frame %.1f ms\n", received, win);
    return APIHandler::IsLoadedUsersAndTeams() && players <= expected.size() && teams <= 300 && received == 0;
}
