/*
 * Serves full-screen ads, banners and consent forms from the game's own scene objects. A load only
 * hands out an empty FullScreenAd after a short delay; the content is chosen and the screen is
 * built when that ad is shown, and the ad object then carries the clicks. Rewarded ads have a
 * daily limit, which load checks and show counts in the saved data.
 */
#include "ads_analytics/ads/house/house_network.h"

#include <utility>

#include "ads_analytics/ads/house/consent_form.h"
#include "ads_analytics/ads/house/house_ad_screen.h"
#include "ads_analytics/ads/house/house_ad_view.h"
#include "core/store/save_key.h"
#include "core/store/sprefs.h"
#include "engine/loading/scenes.h"
#include "engine/scene/setting.h"

namespace vantorel {
namespace {

const Setting<bool> RequiresConsent("ads.house.requiresConsent", false,
                                    "The first run shows the consent form before the privacy form.");

const Setting<int> MostRewardedAds("ads.house.mostRewardedAds", 15,
                                   "Rewarded ads that the house network has for a player on each day.");

SAVE_KEYS(HouseRewardedAds, HouseRewardedAdsDay)

constexpr double LoadSeconds = .2;
constexpr float ScreenHeight = 777;  // in points; the tallest banner then fills the 9 % that the screens leave free

Object& createAboveScenes(const std::string& name) { return create("ads_analytics/ads/" + name, world().kept()); }

/// Each run starts with another ad. The date decides, so that ads don't use up the game's random numbers.
size_t firstAd() { return size_t(gameClock().utc.minute()); }

// The day is in UTC, so the limit starts afresh at midnight UTC and not at the player's own
// midnight.
std::string today() { return gameClock().utc.text("yyyy-MM-dd"); }

/// Returns how many rewarded ads the player has seen today.
int rewardedAdsToday() {
    // A count saved on another day reads as 0, so nothing has to reset it when the day changes.
    return SPrefs::GetString(HouseRewardedAdsDay) == today() ? SPrefs::GetInt(HouseRewardedAds) : 0;
}

void countRewardedAd() {
    // The count must be saved before the day, because rewardedAdsToday() still compares the old
    // day. After 7 ads yesterday it reads 0 and saves 1; with the day saved first it would save 8.
    SPrefs::SetInt(HouseRewardedAds, rewardedAdsToday() + 1);
    SPrefs::SetString(HouseRewardedAdsDay, today());
}

class HouseBanner : public BannerView {
public:
    explicit HouseBanner(int height) : share_(float(height) / ScreenHeight) {}
    ~HouseBanner() override { HouseBanner::hide(); }

    void load(std::function<void(const std::string&)> done) override {
        afterReal(*this, LoadSeconds, [done = std::move(done)] { done(""); });
    }

    void show(AdPosition position) override {
        // While a banner is up, another show only moves it. The next ad comes after a hide.
        if (!shown_) {
            const auto& banners = HouseAds::get().banners;
            shown_ = &createAboveScenes("house_banner");
            auto& view = *shown_->getInChildren<HouseAdView>();
            view.show(banners.at(next_++ % banners.size()));
            view.tapped.listen(*this, [this] { clicked.raise(); });
        }
        using enum AdPosition;
        const bool isAtTop = position == Top || position == TopLeft || position == TopRight;
        // The anchors run from 0 at the bottom to 1 at the top. A share of .09 puts the lower edge
        // at .91 for the top, .455 for the centre and 0 for the bottom.
        const float bottom = (1 - share_) * (isAtTop ? 1 : position == Center ? .5f : 0);
        Object& strip = shown_->need("Strip");
        strip.anchorMin = {0, bottom};
        strip.anchorMax = {1, bottom + share_};
    }

    void hide() override {
        // Emptying shown_ first makes a second hide do nothing, such as the destructor's after an
        // explicit one.
        if (const Ref<Object> shown = std::exchange(shown_, nullptr)) destroy(*shown);
    }

private:
    float share_;  // of the screen's height
    size_t next_ = firstAd();
    Ref<Object> shown_;
};

}  // namespace

HouseNetwork::HouseNetwork() : nextAd_(firstAd()) {}

void HouseNetwork::load(AdFormat format, const std::string& /*unit*/, Loaded done) {
    // With a limit of 15, a count of 14 still loads and a count of 15 answers null. An ad that is
    // loaded but not shown doesn't count.
    if (format == AdFormat::Rewarded && rewardedAdsToday() >= MostRewardedAds.get()) {
        afterReal(*this, LoadSeconds, [done = std::move(done)] { done(nullptr, "no more ads today"); });
        return;
    }
    const auto ad = std::make_shared<FullScreenAd>();
    // The ad arrives as self and isn't captured, because an ad whose own callback held a
    // shared_ptr to it would never be freed.
    ad->show = [this, format](const std::shared_ptr<FullScreenAd>& self) { show(self, format); };
    afterReal(*this, LoadSeconds, [ad, done = std::move(done)] { done(ad, ""); });
}

void HouseNetwork::show(const std::shared_ptr<FullScreenAd>& ad, AdFormat format) {
    if (format == AdFormat::Rewarded) countRewardedAd();
    const auto& ads = HouseAds::get().ads;
    // The counter keeps growing and the remainder wraps it: from 58, a list of 4 ads gives 2, 3,
    // 0, 1.
    const HouseAd& content = ads.at(nextAd_++ % ads.size());
    Object& screen = createAboveScenes("house_ad");
    auto& view = screen.need<HouseAdView>();
    view.show(content);
    // The listener shares ownership of the ad, so a tap can't reach an ad that is already freed.
    view.tapped.listen([ad] { ad->clicked.raise(); });
    screen.need<HouseAdScreen>().play(ad, format);
}

float HouseNetwork::screenHeight() const { return ScreenHeight; }

std::unique_ptr<BannerView> HouseNetwork::createBanner(const std::string& /*unit*/, int height) {
    return std::make_unique<HouseBanner>(height);
}

bool HouseNetwork::requiresConsent() const { return RequiresConsent.get(); }

void HouseNetwork::showConsentForm(FormClosed closed) {
    createAboveScenes("consent_form").need<ConsentForm>().open({}, std::move(closed));
}

void HouseNetwork::showPrivacyOptionsForm(const Consent& current, FormClosed closed) {
    createAboveScenes("privacy_form").need<ConsentForm>().open(current, std::move(closed));
}

}  // namespace vantorel
