// What friends and teams tell the modules that come after them.
#pragma once
#include "core/vantorel.h"
#include "engine/base/signal.h"

namespace vantorel {

/// state<SocialSignals>()
struct SocialSignals {
    Signal<> leftTeam;        // the player has left a team, whose events must be forgotten
    Signal<> helpedTeamMate;  // with a life, in the team's chat
};

}  // namespace vantorel
