// The popup after a won mini-game. It shows the rewards, which are already paid, and leads back to the map.
#pragma once
#include "engagement/minigames/minigame_data.h"
#include "rewards/widgets/reward_row.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

class MinigameWinPopup : public PopOpenCloseAnim {
    COMPONENT_FROM(MinigameWinPopup, PopOpenCloseAnim, rewards)

    Ref<RewardRow> rewards;

    void show(const MinigameInfoScriptable&);
};

}  // namespace vantorel
