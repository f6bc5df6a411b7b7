// The popup of the mystery box.
#pragma once
#include <vector>

#include "core/vantorel.h"
#include "engine/motion/animator.h"
#include "engine/scene/routine.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "rewards/widgets/reward_row.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

class MysteryBoxHandler : public PopOpenCloseAnim {
    COMPONENT_FROM(MysteryBoxHandler, PopOpenCloseAnim, box, keys, progressBar, progressText, progressTextInPanel,
                   fixedRewards, surprise, playButton, claimButton, watchAdButton)
    ACTIONS(Claim, WatchAds, CloseMysteryBoxOpenLevelPanel, ShowInfo)

    static inline const PopupRef<MysteryBoxHandler> instance;

    Ref<Animator> box;
    std::vector<Ref<Object>> keys;  // in the locks
    Ref<Image> progressBar;
    Ref<Text> progressText, progressTextInPanel;
    Ref<RewardRow> fixedRewards;
    Ref<Image> surprise;  // shows the random rewards in turn
    Ref<Object> playButton, claimButton, watchAdButton;

    static void start();  // registers the popup and the rules of the box
    static void OpenMysteryBox() { openPopup<MysteryBoxHandler>(); }

    void Claim();                          // does nothing unless the box is full
    void WatchAds();                       // opens the box before it is full
    void CloseMysteryBoxOpenLevelPanel();  // leads to the next key
    void ShowInfo();                       // lists the random rewards

private:
    void onCreated() override;
    void onOpening() override;
    void SetProgress();
    Routine showSurprises();
    Routine offerAd();
    static void give(Ref<MysteryBoxHandler> panel);
};

}  // namespace vantorel
