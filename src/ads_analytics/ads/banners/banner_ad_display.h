// Asks for the banner while a screen or popup is shown. Put it on a child of that object:
//
//     <object id="Banner"><BannerAdDisplay placement="PausePanel"/></object>
#pragma once
#include "ads_analytics/ads/ad_network.h"
#include "ads_analytics/ads/ad_placements.h"
#include "core/services/ads_service.h"
#include "engine/scene/component.h"

namespace vantorel {

/// In a level the banner shows only as long as one of these is active. Elsewhere it stays once it is shown.
class BannerAdDisplay : public Component {
    COMPONENT(BannerAdDisplay, bannerAdType, placement)

    BannerAdPoss bannerAdType = BannerAdPoss::Bottom;
    BannedAdPopupTypes placement = BannedAdPopupTypes::None;

    void ShowBannerAd() const;
    /// Hides the banner if a level is open and nothing in it asks for the banner.
    static void HideBannerAd();

    void onWake() override;
    void onEnable() override;
    void onDisable() override;

private:
    void CheckCurrentPanel(const Object* basePopup) const;
};

}  // namespace vantorel
