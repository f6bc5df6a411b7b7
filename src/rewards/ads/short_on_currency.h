// Two popups for a player who is short of coins or diamonds. Each offers some for watching an ad.
#pragma once
#include <vector>

#include "core/services/ads_service.h"
#include "core/store/reward.h"
#include "core/vantorel.h"
#include "engine/scene/object.h"
#include "engine/ui/text.h"
#include "leveldata/sheets/event_names.h"
#include "rewards/catalogue/reward_view.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

class ShortOnCurrencyPopup : public PopOpenCloseAnim {
    COMPONENT_FROM(ShortOnCurrencyPopup, PopOpenCloseAnim, DesText, reward, CollectBtn, giveRewards)
    ACTIONS(WatchAds)

    Ref<Text> DesText;
    Ref<RewardView> reward;
    Ref<Object> CollectBtn;                   // shown while an ad is ready
    std::vector<RewardDataType> giveRewards;  // built in; the first one is given, unless a table was downloaded

    void WatchAds();

    void onOpening() override;
    void onShown() override;
    void onHidden() override;
    void onUpdate(float) override;

protected:
    struct Offer {
        WatchAdTypes ad;
        QNL_Events table;
        const char *description, *header;
        bool closesWithoutAd;  // when no ad could start
    };
    virtual const Offer& offer() const = 0;
    /// Opens the popup. It would be of no use without an ad, so until one is ready this only starts the load.
    void openForAd();

private:
    RewardDataType offered() const;
    bool isPaid_ = false;
};

class ShortOnCoinsControlls : public ShortOnCurrencyPopup {
    COMPONENT_FROM(ShortOnCoinsControlls, ShortOnCurrencyPopup)
    ACTIONS(OpenSortOnCoinsPanel, CloseSortOnCoinsPanel)

    static inline const PopupRef<ShortOnCoinsControlls> instance;

    void OpenSortOnCoinsPanel() { openForAd(); }
    void CloseSortOnCoinsPanel() { ClosePanel(); }

protected:
    const Offer& offer() const override;
};

/// The shop opens it when the player leaves the shop.
class SortOnDiamondsPanel : public ShortOnCurrencyPopup {
    COMPONENT_FROM(SortOnDiamondsPanel, ShortOnCurrencyPopup)
    ACTIONS(OpenSortOnDiamondsPanel, CloseSortOnDiamondsPanel)

    static inline const PopupRef<SortOnDiamondsPanel> instance;

    void OpenSortOnDiamondsPanel() { openForAd(); }
    void CloseSortOnDiamondsPanel() { ClosePanel(); }

protected:
    const Offer& offer() const override;
};

}  // namespace vantorel
