// Suggests a team to a player who has none.
#pragma once

#include "core/vantorel.h"
#include "engine/scene/routine.h"
#include "records/teams/team_detail.h"

namespace vantorel {

/// state<RandomTeam>()
class RandomTeam : public Mortal {
public:
    /// Opens a public team that admits the player and has room, the fullest one first. A guest is asked to sign in.
    void RandomButtonClick();

    /// Returns null if there is none.
    Team choose();

private:
    int RandomClick = 0;  // the suggestions so far
    Routine searching_;
};

}  // namespace vantorel
