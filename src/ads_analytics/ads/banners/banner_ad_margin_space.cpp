/*
 * Recomputes the free part of the view whenever the banner changes or a scene has loaded. Refresh
 * first removes a banner that failed or is no longer allowed, then reserves a strip from what is
 * left on screen or still expected.
 */
#include "ads_analytics/ads/banners/banner_ad_margin_space.h"

#include "ads_analytics/ads/ads_provider.h"
#include "ads_analytics/ads/banners/banner_ad_display.h"
#include "core/game_delegates.h"
#include "engine/loading/scenes.h"
#include "engine/view/camera.h"

namespace vantorel {

DEFINE_COMPONENT(BannerAdMarginSpace)

namespace {

constexpr float TopMargin = .09f;

}  // namespace

void BannerAdMarginSpace::onWake() {
    GameDelegates::onBannerAdViewRefresh().listen(*this, [this] { Refresh(); });
    state<Scenes>().loaded.listen(*this, [this](const std::string&) {
        BannerAdDisplay::HideBannerAd();
        // Forgotten before Refresh, so that each scene decides afresh whether to expect a banner.
        isExpected_ = false;
        Refresh();
    });
    Refresh();
}

void BannerAdMarginSpace::Refresh() {
    AdsProvider* ads = AdsProvider::Instance.get();
    if (!ads) return;
    const bool hasFailed = ads->StartBannerAdStatus() == AdsProvider::BannerStatus::Failed;
    if (ads->IsLastStartBannerShowing() && (hasFailed || !AdsProvider::canShowBannerAd())) ads->HideFirstBannerAd();

    const bool isInLevel = state<Scenes>().name() == "gameplay";
    // Once true, the expectation outlasts a failed load in the same scene, so the layout doesn't
    // jump. Losing the permission to show banners ends it at once.
    isExpected_ = AdsProvider::canShowBannerAd() && (isExpected_ || !(isInLevel || hasFailed));
    Box& free = state<View>().free;
    // Center here means that no strip is needed at the bottom.
    const AdPosition position = ads->bannerOnScreen().value_or(isExpected_ ? AdPosition::Bottom : AdPosition::Center);
    free.min.y = position == AdPosition::Bottom ? extraBottomMargin : 0;
    free.max.y = ads->bannerOnScreen() == AdPosition::Top ? 1 - TopMargin : 1;
}

}  // namespace vantorel
