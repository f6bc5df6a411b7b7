// The ad network of the desktop. It advertises the game's own dishes and trucks, and needs no server.
#pragma once
#include "ads_analytics/ads/ad_network.h"

namespace vantorel {

class HouseNetwork : public AdNetwork {
public:
    HouseNetwork();

    std::string name() const override { return "house"; }
    void initialize(std::function<void()> done) override { done(); }
    void load(AdFormat, const std::string& unit, Loaded) override;
    float screenHeight() const override;
    std::unique_ptr<BannerView> createBanner(const std::string& unit, int height) override;
    void updateConsentInformation(std::function<void(const std::string&)> done) override { done(""); }
    bool requiresConsent() const override;
    void showConsentForm(FormClosed) override;
    void showPrivacyOptionsForm(const Consent& current, FormClosed) override;

private:
    void show(const std::shared_ptr<FullScreenAd>&, AdFormat);
    size_t nextAd_;  // the ads take turns
};

}  // namespace vantorel
