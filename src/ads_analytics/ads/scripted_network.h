// An ad network without screens, for tests and scripts. Each load takes the next of the queued outcomes:
//
//     network.outcomes = {AdOutcome::LoadFails, AdOutcome::RewardAfterClose};
#pragma once
#include <deque>
#include <optional>
#include <string>
#include <vector>

#include "ads_analytics/ads/ad_network.h"
#include "engine/scene/routine.h"

namespace vantorel {

ENUM(AdOutcome, RewardBeforeClose, RewardAfterClose, RewardTwice, RewardTooEarly, NoReward, ShowFails, LoadFails,
     LoadHangs)

class ScriptedNetwork : public AdNetwork {
public:
    static constexpr double LoadSeconds = .1, AdSeconds = 5;  // real time

    std::deque<AdOutcome> outcomes;  // when it is empty, an ad loads and rewards before it closes
    bool consentIsRequired = false;
    std::string updateError, consentFormError, privacyFormError;
    Consent playersChoice = Consent::all();

    // What it was asked to do.
    std::vector<std::string> loadedUnits, shownForms, testDevices;
    int shownAds = 0;
    std::optional<AdPosition> bannerPosition;  // empty while no banner is shown

    std::string name() const override { return "scripted"; }
    void setTestDevices(const std::vector<std::string>& ids) override { testDevices = ids; }
    void initialize(std::function<void()> done) override { done(); }
    void load(AdFormat, const std::string& unit, Loaded) override;
    float screenHeight() const override { return 600; }
    std::unique_ptr<BannerView> createBanner(const std::string& unit, int height) override;
    void updateConsentInformation(std::function<void(const std::string&)> done) override { done(updateError); }
    bool requiresConsent() const override { return consentIsRequired; }
    void showConsentForm(FormClosed) override;
    void showPrivacyOptionsForm(const Consent& current, FormClosed) override;

private:
    class Banner;
    AdOutcome nextOutcome(const std::string& unit);
    Routine play(std::shared_ptr<FullScreenAd>, AdOutcome);
};

}  // namespace vantorel
