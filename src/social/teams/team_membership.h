// Founds, joins, changes and leaves teams. Each is one commit with its notices in the chats, so it happens completely
// or not at all, and it is judged from the stored teams.
//
//     if (co_await TeamMembership::join(team)) openChat();
#pragma once
#include <string>

#include "core/vantorel.h"
#include "engine/scene/routine.h"
#include "social/data/team_detail.h"

namespace vantorel {

class TeamMembership {
public:
    /// Founds a team with the player as its leader. It needs a name, and gets an id.
    static Answer<bool> found(TeamDetail);
    /// Leaves the player's team, if there is one, and joins this one.
    static Answer<bool> join(const Team&);
    /// The last member deletes the team.
    static Answer<bool> leave();

private:
    static Answer<bool> change(TeamDetail founded, std::string joined);
    static Routine work(const Mortal& host, TeamDetail founded, std::string joined, Answer<bool> done);
};

}  // namespace vantorel
