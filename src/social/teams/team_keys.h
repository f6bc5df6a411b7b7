// The save keys of teams and their chat.
#pragma once
#include "core/store/save_key.h"

namespace vantorel {

struct TeamKeys {
    SAVE_KEYS(TeamIconKey, IsGlobalChatWarningShowen)

    static constexpr int MaxPlayersInTeam = 50;
};

}  // namespace vantorel
