// The popup that sells a season pass.
#pragma once
#include "events/seasonpass/season_pass_controller.h"
#include "rewards/widgets/reward_row.h"
#include "ui/popups/pop_open_close_anim.h"
#include "ui/widgets/set_in_app_price.h"

namespace vantorel {

class SeasonPassPurchaseUIPanel : public PopOpenCloseAnim {
    COMPONENT_FROM(SeasonPassPurchaseUIPanel, PopOpenCloseAnim, frame, ribbon, stage, hero, seasonPassHeaderName,
                   seasonPassDiscriptionName, seasonPassTimerText, atOnce, onTheWay, moreLives, price)
    ACTIONS(OnButtonClickPurchasePass, OnSeasonPassPurchasePanelCloseButtonClick)

    Ref<Image> frame, ribbon, stage, hero;
    Ref<Text> seasonPassHeaderName, seasonPassDiscriptionName, seasonPassTimerText;
    Ref<RewardRow> atOnce, onTheWay;  // what comes with the purchase, and what all its steps pay
    Ref<Object> moreLives;
    Ref<SetInAppPrice> price;

    void show(SeasonPassController&);
    void OnButtonClickPurchasePass();
    void OnSeasonPassPurchasePanelCloseButtonClick();  // returns to the pass

private:
    void onOpening() override;
    void onUpdate(float) override;
    Ref<SeasonPassController> pass_;
};

}  // namespace vantorel
