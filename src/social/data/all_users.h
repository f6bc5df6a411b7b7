// All players that the game has loaded, and the leaderboards over them:
//
//     if (const Player player = AllUsers::GetUserDetail(id)) show(player->DisplayName);
//
// Players arrive and change while the game runs: listen to GameDelegates::onUpdateLeaderBoardUsers(), or to
// LeaderBoardUserDelegates for single players.
#pragma once
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/scene/game.h"
#include "records/players/lb_user_detail.h"
#include "social/data/directory.h"

namespace vantorel {

class AllUsers {
public:
    /// The players, the highest ReachLevel first. Those added since the last SortList come last.
    static Directory<LBUserDetail>& Users() { return state<AllUsers>().users_; }
    /// Does nothing while offline, or for a player without an id.
    static void AddOrUpdateUserToAllUser(const Player&);
    static Player GetUserDetail(const std::string& ID) { return Users().find(ID); }
    static void SortList() { Users().sortDescending(&LBUserDetail::ReachLevel); }

    /// The ids of the players that were seen to change while the game runs.
    static std::vector<std::string>& OnlineUsers() { return state<AllUsers>().onlineUsers_; }
    static bool IsUserOnline(const std::string& userId);
    static void RegisterOnlineUser(const std::string& userId);

    // Each of these returns at most 100 players, the best first. "Local" means the player's country.
    static std::vector<Player> GetGlobalUsersList();
    static std::vector<Player> GetLocalUsersList();
    static std::vector<std::string> GetGlobalUsersListIds();
    static std::vector<std::string> GetLocalUsersListIds();
    static std::vector<std::string> GetGlobalWeeklyUsersListIds();
    static std::vector<std::string> GetLocalWeeklyUsersListIds();
    static std::vector<std::string> GetGlobalDailyUsersListIds();
    static std::vector<std::string> GetLocalDailyUsersListIds();
    static std::vector<std::string> GetMyTeamMembersListIds();
    static bool CheckIsCurrentTeamID(const std::string& TeamID);  // false for an empty one

    bool isUsersLoaded = false;           // the first load has finished
    bool IsUsersNeedToRearrange = false;  // players have arrived since a list last called SortList

private:
    Directory<LBUserDetail> users_;
    std::vector<std::string> onlineUsers_;
};

}  // namespace vantorel
