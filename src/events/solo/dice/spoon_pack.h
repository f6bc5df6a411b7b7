// The offer that sells spoons for the dice event.
#pragma once
#include <vector>

#include "core/store/reward.h"
#include "engine/ui/text.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

struct SpoonPack {
    std::string product;
    std::vector<RewardDataType> rewards;  // the first one is the number of spoons
    RECORD(SpoonPack, product, rewards)
};

class DiceEvent_SpoonPack : public PopOpenCloseAnim {
    COMPONENT_FROM(DiceEvent_SpoonPack, PopOpenCloseAnim, PackCountText, PackSpawnPoint)
    ACTIONS(Buy)

    // One of each for every pack.
    std::vector<Ref<Text>> PackCountText;
    std::vector<Ref<Object>> PackSpawnPoint;  // from where the spoons fly

    void Buy(int pack);

    void onCreated() override;
    void onUpdate(float) override;
};

/// Registers what the packs grant. Spoons that arrive between two runs are kept for the next one.
void sellSpoons();

}  // namespace vantorel
