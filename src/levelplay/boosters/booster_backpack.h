// The backpack popup, which lists the player's boosters and explains them.
#pragma once
#include <vector>

#include "core/store/reward.h"
#include "core/vantorel.h"
#include "engine/ui/image.h"
#include "engine/ui/scroll_view.h"
#include "engine/ui/text.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

class BoosterBackPackPopupController : public Component {
    COMPONENT(BoosterBackPackPopupController, panel, scrollView, boosterInfos)
    ACTIONS(OpenPopup, ClosePopup)

    static inline const PopupRef<BoosterBackPackPopupController> instance;

    Ref<PopOpenCloseAnim> panel;
    Ref<ScrollView> scrollView;
    std::vector<RewardType> boosterInfos;  // in display order; locked boosters are left out

    void OpenPopup();
    void ClosePopup();

private:
    int SetBoosters();
    /// Lets the cards fill the popup, in one row or in two equal ones.
    void arrange(int boosters);
};

/// One booster in the backpack. A tap opens its explanation.
class BoosterBackPackCell : public Component {
    COMPONENT(BoosterBackPackCell, HeaderText, QuanntityText, BoosterSprite)
    ACTIONS(OnClick)

    Ref<Text> HeaderText, QuanntityText;
    Ref<Image> BoosterSprite;

    void SetInfo(RewardType);
    void OnClick();

private:
    RewardType boosterType = RewardType::NoBurn;
};

class BoosterInfoPopupController : public PopOpenCloseAnim {
    COMPONENT_FROM(BoosterInfoPopupController, PopOpenCloseAnim, HeaderText, InfoText, BoosterImg, quantity)

    static inline const PopupRef<BoosterInfoPopupController> instance;

    Ref<Text> HeaderText, InfoText, quantity;
    Ref<Image> BoosterImg;

    void OpenPopup(RewardType);
};

}  // namespace vantorel
