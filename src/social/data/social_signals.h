// What friends and teams tell the modules that come after them.
#pragma once
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/base/signal.h"
#include "engine/scene/routine.h"
#include "social/data/former_members.h"

namespace vantorel {

/// state<SocialSignals>()
struct SocialSignals {
    // Add the players whose scores count in the team's events, also those who have left it. The game then loads them.
    Signal<std::vector<std::string>& /*ids*/> listingEventPlayers;
    // Add what finds the former members who still count in an event. See FormerMembers.
    Signal<std::vector<FormerMembers::Search>& /*searches*/> listingFormerMembers;
    // The player isn't in the team any more, and its events still have to pay. Comes again if that has failed.
    Signal<> membershipEnded;
    // Begin to read what a result needs, such as the rivals' scores. The game waits a while for the answers.
    Signal<std::vector<Answer<bool>>& /*answers*/> readingLastResults;
    Signal<> leavingTeam;  // the player's part in the team's events ends now, so pay the prizes that were won
    Signal<> leftTeam;     // the player has left a team, whose events must be forgotten
    // Another player uses this device now. Keep what is the first one's, who may come back.
    Signal<const std::string& /*from*/, const std::string& /*to*/> playerChanged;
    Signal<> helpedTeamMate;  // with a life, in the team's chat
};

}  // namespace vantorel
