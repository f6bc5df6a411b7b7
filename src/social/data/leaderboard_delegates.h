// Signals for single players and teams that were loaded, have changed or are gone:
//
//     LeaderBoardTeamDelegates::onUpdateTeam().listen(*this, [this](const Team& team) { show(*team); });
#pragma once
#include "core/vantorel.h"
#include "engine/base/signal.h"
#include "engine/scene/game.h"
#include "records/players/lb_user_detail.h"
#include "records/teams/team_detail.h"

namespace vantorel {

/// These are raised only for the player's own record. For the others there is onUpdateLeaderBoardUsers.
struct LeaderBoardUserDelegates {
    Signal<const Player&> addUser, updateUser;

    static Signal<const Player&>& onAddUser() { return state<LeaderBoardUserDelegates>().addUser; }
    static Signal<const Player&>& onUpdateUser() { return state<LeaderBoardUserDelegates>().updateUser; }
};

struct LeaderBoardTeamDelegates {
    Signal<const Team&> addTeam, updateTeam, removeTeam;

    static Signal<const Team&>& onAddTeam() { return state<LeaderBoardTeamDelegates>().addTeam; }
    static Signal<const Team&>& onUpdateTeam() { return state<LeaderBoardTeamDelegates>().updateTeam; }
    static Signal<const Team&>& onRemoveTeam() { return state<LeaderBoardTeamDelegates>().removeTeam; }
};

}  // namespace vantorel
