// The save keys of teams and their chat.
#pragma once
#include "core/store/save_key.h"

namespace vantorel {

struct TeamKeys {
    SAVE_KEYS(TeamIconKey, IsGlobalChatWarningShowen,
              AskHeart_Timer,      // when the player last asked the team for lives, in ticks
              LivesBeforeRequest,  // how many the team had given until then
              LostLifeRequest)     // the same time, if nobody could answer
};

}  // namespace vantorel
