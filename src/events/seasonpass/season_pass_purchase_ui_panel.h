// The popup that sells a season pass.
#pragma once
#include "events/seasonpass/season_pass_controller.h"
#include "rewards/widgets/reward_row.h"
#include "ui/popups/pop_open_close_anim.h"
#include "ui/widgets/set_in_app_price.h"

namespace vantorel {

class SeasonPassPurchaseUIPanel : public PopOpenCloseAnim {
    COMPONENT_FROM(SeasonPassPurchaseUIPanel, PopOpenCloseAnim, frame, ribbon, stage, hero, seasonPassHeaderName,
                   seasonPassDiscriptionName, seasonPassTimerText, atOnce, onTheWay, others, moreLives, price)
    ACTIONS(OnButtonClickPurchasePass, OnSeasonPassPurchasePanelCloseButtonClick, listOthers)

    Ref<Image> frame, ribbon, stage, hero;
    Ref<Text> seasonPassHeaderName, seasonPassDiscriptionName, seasonPassTimerText;
    Ref<RewardRow> atOnce, onTheWay;  // what comes with the purchase, and the best of what its steps pay
    Ref<Text> others;                 // the number of the other rewards
    Ref<Object> moreLives;            // takes the place of the description
    Ref<SetInAppPrice> price;

    void show(SeasonPassController&);
    void OnButtonClickPurchasePass();
    void OnSeasonPassPurchasePanelCloseButtonClick();  // returns to the pass
    void listOthers();

private:
    void onOpening() override;
    void onUpdate(float) override;
    Ref<SeasonPassController> pass_;
    std::vector<RewardDataType> others_;
};

}  // namespace vantorel
