// What friends and teams tell the modules that come after them.
#pragma once
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/base/signal.h"

namespace vantorel {

/// state<SocialSignals>()
struct SocialSignals {
    // Add the players whose scores count in the team's events, also those who have left it. The game then loads them.
    Signal<std::vector<std::string>& /*ids*/> listingEventPlayers;
    Signal<> leavingTeam;  // the player's part in the team's events ends now, so pay the prizes that were won
    Signal<> leftTeam;     // the player has left a team, whose events must be forgotten
    // Another player uses this device now. Keep what is the first one's, who may come back.
    Signal<const std::string& /*from*/, const std::string& /*to*/> playerChanged;
    Signal<> helpedTeamMate;  // with a life, in the team's chat
};

}  // namespace vantorel
