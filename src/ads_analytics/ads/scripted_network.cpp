/*
 * Stands in for a real ad network by acting out queued outcomes. Banner and full-screen loads draw
 * from the same queue through nextOutcome, which also records the unit. A full-screen ad carries
 * its outcome along until it is shown, when play raises its events on a real-time schedule.
 * Consent forms open nothing and answer within the call with the preset choice and error.
 */
#include "ads_analytics/ads/scripted_network.h"

#include <utility>

namespace vantorel {

// Of the outcomes, only LoadHangs and LoadFails make a difference here; with any other the banner
// loads. Destroying it also clears the network's bannerPosition.
class ScriptedNetwork::Banner : public BannerView {
public:
    Banner(ScriptedNetwork& network, std::string unit) : network_(&network), unit_(std::move(unit)) {}
    ~Banner() override { Banner::hide(); }

    void load(std::function<void(const std::string&)> done) override {
        const AdOutcome outcome = network_->nextOutcome(unit_);
        if (outcome == AdOutcome::LoadHangs) return;
        afterReal(*this, LoadSeconds, [=] { done(outcome == AdOutcome::LoadFails ? "no fill" : ""); });
    }
    void show(AdPosition position) override { network_->bannerPosition = position; }
    void hide() override {
        if (network_) network_->bannerPosition.reset();
    }

private:
    Ref<ScriptedNetwork> network_;
    std::string unit_;
};

AdOutcome ScriptedNetwork::nextOutcome(const std::string& unit) {
    loadedUnits.push_back(unit);
    if (outcomes.empty()) return AdOutcome::RewardBeforeClose;
    const AdOutcome next = outcomes.front();
    outcomes.pop_front();
    return next;
}

void ScriptedNetwork::load(AdFormat, const std::string& unit, Loaded done) {
    const AdOutcome outcome = nextOutcome(unit);
    // The callback is never called, so the caller has to cope without an answer.
    if (outcome == AdOutcome::LoadHangs) return;
    afterReal(*this, LoadSeconds, [this, outcome, done = std::move(done)] {
        if (outcome == AdOutcome::LoadFails) return done(nullptr, "no fill");
        const auto ad = std::make_shared<FullScreenAd>();
        ad->show = [this, outcome](const std::shared_ptr<FullScreenAd>& self) { play(self, outcome); };
        done(ad, "");
    });
}

Routine ScriptedNetwork::play(std::shared_ptr<FullScreenAd> ad, AdOutcome outcome) {
    using enum AdOutcome;
    // With AdSeconds at 5, an early reward comes at 1 second, a normal one at 4.8, the close at 5
    // and a late reward at 5.2.
    constexpr double Early = 1, Gap = .2;
    // The wait lets the code that shows the ad finish before the first event reaches it.
    co_await nextFrame();
    if (outcome == ShowFails) {
        ad->failedToShow.raise();
        co_return;
    }
    shownAds++;
    ad->opened.raise();
    ad->paid.raise();
    co_await realSeconds(Early);
    if (outcome == RewardTooEarly) ad->earnedReward.raise();
    co_await realSeconds(AdSeconds - Early - Gap);
    if (outcome == RewardBeforeClose || outcome == RewardTwice) ad->earnedReward.raise();
    co_await realSeconds(Gap);
    ad->closed.raise();
    co_await realSeconds(Gap);
    if (outcome == RewardAfterClose || outcome == RewardTwice) ad->earnedReward.raise();
}

std::unique_ptr<BannerView> ScriptedNetwork::createBanner(const std::string& unit, int) {
    return std::make_unique<Banner>(*this, unit);
}

void ScriptedNetwork::showConsentForm(FormClosed closed) {
    shownForms.emplace_back("consent");
    closed(playersChoice, consentFormError);
}

void ScriptedNetwork::showPrivacyOptionsForm(const Consent&, FormClosed closed) {
    shownForms.emplace_back("privacy");
    closed(playersChoice, privacyFormError);
}

}  // namespace vantorel
