// The popup that sells the current starter pack, and its button on the map.
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "core/time/base_timer.h"
#include "core/vantorel.h"
#include "engine/scene/object.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "rewards/widgets/reward_row.h"
#include "shop/offers/offer_colours.h"
#include "shop/starter_packs/starter_pack_script.h"
#include "ui/arrival/arrival_panels.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/pop_open_close_anim.h"
#include "ui/widgets/set_in_app_price.h"

namespace vantorel {

/// How one of the packs looks.
struct StarterPackLook {
    StarterPackOptions id = StarterPackOptions::StarterPack;
    ColourRow colour = ColourRow::Violet;
    std::string pack;                // a picture with a back and a front
    std::vector<PictureName> foods;  // between them
    RECORD(StarterPackLook, id, colour, pack, foods)
};

class CommonOfferPackPanelController : public PopOpenCloseAnim, public IBasePanelOpenConditionInterface {
    COMPONENT_FROM(CommonOfferPackPanelController, PopOpenCloseAnim, looks, colours, back, front, foods, headerText,
                   timerText, rewards, price)
    ACTIONS(Buy)

    static inline const PopupRef<CommonOfferPackPanelController> instance;

    /// Opens the popup, unless there is no pack to offer.
    void SpawnStarterPack();
    void InitialPanelOpenCall(std::function<void()> closeCallback) override;
    void Buy();

    std::vector<StarterPackLook> looks;
    Ref<OfferColours> colours;
    Ref<Image> back, front;
    std::vector<Ref<Image>> foods;
    Ref<Text> headerText, timerText;
    Ref<RewardRow> rewards;
    Ref<SetInAppPrice> price;

    void onOpening() override;
    void onClosed() override;
    void onUpdate(float) override;

private:
    void SetUI(const OfferPackData&);
    const OfferPackData* currentOpenPack = nullptr;  // stays on sale here when its time ends meanwhile
    Date end_;
};

/// Shows the time that is left for the pack. Hidden while there is none.
class StarterPackHomeButtonUI : public Component {
    COMPONENT(StarterPackHomeButtonUI, buttonParent, timerText)
    ACTIONS(Open)

    Ref<Object> buttonParent;
    Ref<Text> timerText;

    void Open();
    void onStart() override;
    void onPause(bool) override;

private:
    void Refresh();
    void StartTimer();
    std::unique_ptr<BaseTimer> offerTimer_;
};

}  // namespace vantorel
