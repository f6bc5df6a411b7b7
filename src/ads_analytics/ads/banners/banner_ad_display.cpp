/*
 * Requests a banner when the component is enabled and when its parent becomes the current panel
 * again. Enabled displays register in one shared ActiveDisplays, which HideBannerAd consults, so
 * in a level the banner stays while another display still holds it.
 */
#include "ads_analytics/ads/banners/banner_ad_display.h"

#include "ads_analytics/ads/ads_provider.h"
#include "core/game_delegates.h"
#include "core/game_utilities.h"
#include "engine/base/holds.h"
#include "engine/loading/scenes.h"

namespace vantorel {

DEFINE_COMPONENT(BannerAdDisplay)

namespace {

struct ActiveDisplays : Holds {};

bool isInLevel() { return state<Scenes>().name() == "gameplay"; }

}  // namespace

void BannerAdDisplay::onWake() {
    GameDelegates::onUICurrentPanelChange().listen(
        *this, [this](const Ref<Object>& popup) { CheckCurrentPanel(popup.get()); });
}

void BannerAdDisplay::onEnable() {
    state<ActiveDisplays>().take(*this);
    ShowBannerAd();
}

void BannerAdDisplay::onDisable() {
    // The hold must be dropped before HideBannerAd looks at the holds, or this display would keep
    // its own banner on screen.
    state<ActiveDisplays>().drop(*this);
    HideBannerAd();
}

// A level always asks for the standard size under its own placement. Elsewhere the larger
// rectangle is requested only if no banner is showing yet.
void BannerAdDisplay::ShowBannerAd() const {
    if (isInLevel())
        GameUtilities::ShowBannerAD(bannerAdType, BannerSize::Standard, nameOf(placement));
    else if (!service<AdsService>().IsLastStartBannerShowing())
        GameUtilities::ShowBannerAD(bannerAdType, BannerSize::MediumRectangle, nameOf(placement));
}

void BannerAdDisplay::HideBannerAd() {
    if (isInLevel() && !state<ActiveDisplays>().held()) GameUtilities::HideStartBannerAD();
}

/// Takes the banner back when the popup is on top again.
void BannerAdDisplay::CheckCurrentPanel(const Object* basePopup) const {
    if (!running() || basePopup != object().parent()) return;
    const auto& ads = AdsProvider::Instance;
    if (ads && ads->bannerOnScreen() && ads->BannerPlacement == nameOf(placement)) return;  // or it would count twice
    ShowBannerAd();
}

}  // namespace vantorel
