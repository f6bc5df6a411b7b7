// The banner of AdsProvider.
#include <algorithm>
#include <utility>

#include "ads_analytics/ads/ads_ids.h"
#include "ads_analytics/ads/ads_provider.h"
#include "core/diagnostics/debug_class.h"
#include "core/game_delegates.h"
#include "core/game_utilities.h"
#include "core/online/internet.h"
#include "leveldata/remote/remote_config_controller.h"

namespace vantorel {
namespace {

// After this time hasFreshBanner refuses the banner, and the next ShowBannerAd loads a new one.
constexpr Span BannerLifetime = Span::hours(1);

// A tenth of the screen's height, within limits: 600 gives 60, 400 gives 50 and 900 gives 70.
int bannerHeight(float screenHeight) { return std::clamp(int(screenHeight / 10), 50, 70); }

}  // namespace

// The three centre places fall together, since the network is given only one. BottomLeft leaves
// the switch and shares the final return with values outside the enum.
AdPosition AdsProvider::GetAdPosition(BannerAdPoss position) {
    using enum BannerAdPoss;
    switch (position) {
        case Top:
            return AdPosition::Top;
        case Bottom:
            return AdPosition::Bottom;
        case TopLeft:
            return AdPosition::TopLeft;
        case TopRight:
            return AdPosition::TopRight;
        case BottomRight:
            return AdPosition::BottomRight;
        case CenterLeft:
        case Center:
        case CenterRight:
            return AdPosition::Center;
        case BottomLeft:
            break;
    }
    return AdPosition::BottomLeft;
}

bool AdsProvider::canShowBannerAd() {
    return !InternetConnection::IsInternetOff() && state<RemoteConfigController>().IsBannerAdDisplay_Value &&
           WantToShowAd();
}

bool AdsProvider::hasFreshBanner() const {
    return banner_ && bannerStatus_ == BannerStatus::Loaded && GameUtilities::Now() < bannerExpiry_;
}

// The placement's text is looked up among the enum's names, so a placement bans popups only if it
// is spelled like one of them. Offline, nothing is banned.
BannedAdPopupTypes AdsProvider::GetBannedAdPopupTypes() const {
    const auto found = namesOf(BannedAdPopupTypes::None).find(BannerPlacement);
    return found && !InternetConnection::IsInternetOff() ? BannedAdPopupTypes(*found) : BannedAdPopupTypes::None;
}

// ---- loading

std::string AdsProvider::whyNoBannerLoad() const {
    if (InternetConnection::IsInternetOff()) return "InternetIssue";
    if (!state<RemoteConfigController>().IsBannerAdDisplay_Value) return "canShowBannerAd";
    if (!WantToShowAd()) return "InAppPurchased";
    if (state<AdsIDs>().FinalAdaptiveBannerAdStartID.empty()) return "StartBannerIdIssue";
    // An empty text means that a load may start. A fresh banner is a reason against it, as loading
    // would destroy it.
    return hasFreshBanner() ? "Already Avalible" : "";
}

void AdsProvider::LoadStartBannerAd() {
    if (const std::string reason = whyNoBannerLoad(); !reason.empty())
        return DebugClass::DebugNormalMessage("|=>| StartBanner Ad: Fail Loading StartBanner ad.: " + reason);
    // The running timeout also serves as the sign that a load is under way.
    if (bannerLoadTimeout_.running())
        return DebugClass::DebugNormalMessage(
            "|=>| Banner Ad: Fail Loading StartBanner ad.: isBannerStartAdLoadRunning");
    // This also resets the status, so the new banner can't be shown on the strength of the old
    // one's load.
    DestroyBannerStartAd();
    banner_ =
        network_->createBanner(state<AdsIDs>().FinalAdaptiveBannerAdStartID, bannerHeight(network_->screenHeight()));
    banner_->clicked.listen(*this, [this] { report(AdType::Banner, AdResultType::AdClick); });
    banner_->paid.listen(*this, [this] {
        guard("HandleBannerAdPaidEvent Error", [this] { report(AdType::Banner, AdResultType::AdPaid); });
    });
    banner_->closed.listen(*this, [this] {
        DebugClass::DebugNormalMessage("|=>| Banner Ad: Closed");
        report(AdType::Banner, AdResultType::AdClosed);
    });
    // The timeout must be set before load() is called. If an answer came during that call, a
    // timeout set afterwards would keep running and destroy the banner that had just loaded.
    bannerLoadTimeout_ = afterReal(*this, AdLoadTimeout.get(), [this] {
        DestroyBannerStartAd();  // a late answer must not revive it
        bannerLoaded("timeout");
    });
    banner_->load([this](const std::string& error) { bannerLoaded(error); });
}

void AdsProvider::bannerLoaded(const std::string& error) {
    // Any answer ends the wait, or the timeout would later destroy a loaded banner.
    std::exchange(bannerLoadTimeout_, {}).stop();
    bannerStatus_ = error.empty() ? BannerStatus::Loaded : BannerStatus::Failed;
    report(AdType::Banner, error.empty() ? AdResultType::AdLoaded : AdResultType::AdFailedToLoad);
    if (!error.empty()) return DebugClass::DebugErrorMessage("BannerStartAdLoadFailed: " + error);
    bannerExpiry_ = GameUtilities::Now() + BannerLifetime;
    // Nothing is forced here, so the banner appears only if ShowBannerAd has asked for it and
    // HideFirstBannerAd hasn't been called since.
    ShowBannerStartAd(false, bannerPosition_);
    GameDelegates::Raise_OnBannerAdViewRefresh();
}

// Drops the banner and its status together, which keeps the rule that a status of Loaded implies a
// banner. Listeners are told only if it was on the screen.
void AdsProvider::DestroyBannerStartAd() {
    std::exchange(bannerLoadTimeout_, {}).stop();
    if (banner_) DebugClass::DebugNormalMessage("DestroyBannerStartAd");
    banner_ = nullptr;
    bannerStatus_ = BannerStatus::NotLoaded;
    if (std::exchange(bannerOnScreen_, {})) GameDelegates::Raise_OnBannerAdViewRefresh();
}

// ---- showing

/// The size is ignored, because the banner is always as wide as the screen.
void AdsProvider::ShowBannerAd(BannerAdPoss position, BannerSize, const std::string& placement) {
    // The placement is stored even if no banner can be shown, and GetBannedAdPopupTypes then works
    // from the new one.
    BannerPlacement = placement;
    if (!canShowBannerAd()) return;
    if (reportIfMemoryIsShort("Load BannerAndLoadIfNeededAd Ad: " + nameOf(position) + " , " + placement)) return;
    // The wish and the position are remembered, because a banner that still has to load is shown
    // later by bannerLoaded.
    isBannerAdRunning_ = true;
    bannerPosition_ = position;
    if (hasFreshBanner())
        ShowBannerStartAd(false, position);
    else if (isInitialized_)
        guard("ShowBannerAndLoadIfNeededAd Error", [this] { LoadStartBannerAd(); });
}

void AdsProvider::ShowBannerStartAd(bool forced, BannerAdPoss position) {
    // Forcing skips only the check that a banner was asked for. It must still be loaded, and the
    // player must still be one who gets ads.
    if (!WantToShowAd() || bannerStatus_ != BannerStatus::Loaded || !(forced || isBannerAdRunning_)) return;
    DebugClass::DebugNormalMessage(std::string("ShowBannerStartAd-ForceFully: ") + (forced ? "True" : "False"));
    bannerOnScreen_ = GetAdPosition(position);
    banner_->show(*bannerOnScreen_);
    report(AdType::Banner, AdResultType::AdShow);
    GameDelegates::Raise_OnBannerAdDisplay(true);
    GameDelegates::Raise_OnBannerAdViewRefresh();
}

void AdsProvider::SetFirstBannerPosition(AdPosition position) {
    // Only a banner on the screen is moved. The requested bannerPosition_ stays as it is, so a
    // banner that loads later goes there and not to this position.
    if (!bannerOnScreen_) return;
    bannerOnScreen_ = position;
    banner_->show(position);
    GameDelegates::Raise_OnBannerAdViewRefresh();
}

void AdsProvider::HideFirstBannerAd() {
    // Cleared even without a banner, so that a load which is still running doesn't put one on the
    // screen when it ends.
    isBannerAdRunning_ = false;
    if (!banner_) return;
    DebugClass::DebugNormalMessage("_firstBanner Hide " + BannerPlacement);
    // The banner is hidden but kept, so ShowBannerAd can bring it back without a load while it is
    // fresh.
    banner_->hide();
    if (std::exchange(bannerOnScreen_, {})) GameDelegates::Raise_OnBannerAdViewRefresh();
}

}  // namespace vantorel
