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
    state<Scenes>().loaded.listen(*this, [](const std::string&) { BannerAdDisplay::HideBannerAd(); });
}

void BannerAdMarginSpace::Refresh() const {
    AdsProvider* ads = AdsProvider::Instance.get();
    if (!ads) return;
    const bool hasFailed = ads->StartBannerAdStatus() == AdsProvider::BannerStatus::Failed;
    if (ads->IsLastStartBannerShowing() && (hasFailed || !AdsProvider::canShowBannerAd())) ads->HideFirstBannerAd();

    Box& free = state<View>().free;
    free.min.y = ads->bannerOnScreen() == AdPosition::Bottom ? extraBottomMargin : 0;
    free.max.y = ads->bannerOnScreen() == AdPosition::Top ? 1 - TopMargin : 1;
}

}  // namespace vantorel
