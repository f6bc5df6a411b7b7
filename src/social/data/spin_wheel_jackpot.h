// The last player who won the wheel's jackpot, which all players see.
#pragma once
#include <cstdint>
#include <functional>
#include <string>

#include "core/vantorel.h"
#include "engine/scene/routine.h"
#include "records/players/lb_user_detail.h"

namespace vantorel {

class SpinWheelJackpot {
public:
    struct Winner {
        int64_t time = 0;  // in ticks
        Player user;       // has only an id, a name, an avatar and a frame; null when nobody has won or it is unknown
    };
    /// Does nothing for a guest. The name and the avatar are those of the current player.
    static void AddSpinJackPotUser(const std::string& userId);
    static Answer<Winner> GetSpinJackPotUser();
};

}  // namespace vantorel
