// Asks for the player's consent on the first run, stores the choice and starts the ads.
#pragma once
#include <functional>
#include <optional>
#include <string>

#include "ads_analytics/ads/ad_network.h"
#include "engine/scene/routine.h"
#include "engine/scene/setting.h"

namespace vantorel {

inline const Setting<bool> IsIronSourceCountry("ads.IsIronSourceCountry", false,
                                               "Uses the second ad provider, which has no source of ads.");
inline const Setting<std::string> TestDeviceIds("ads.TestDeviceIds", "",
                                                "The ids of the devices that get test ads, separated by spaces.");

/// state<GoogleMobileAdsConsentController>(). It needs AdsProvider::Instance.
class GoogleMobileAdsConsentController : public Mortal {
public:
    /// The ads start when the forms have closed, also after an error. No later run asks again by itself.
    Routine start();
    /// Lets the player change their choice. The error is empty on success.
    Answer<std::string> ShowPrivacyOptionsForm();
    bool CanRequestAds() const;

    /// The stored choice. Without one nothing is allowed, except on the platforms that never ask.
    static Consent choice();
    /// What may be stored. A game without an ad network never asks, and stores everything until there is a choice.
    static Consent allowed();
    /// The consent that holds for the app analytics; empty until both the ads and the cloud back-end have started.
    const std::optional<Consent>& passedOn() const { return passedOn_; }

private:
    static std::optional<Consent> storedChoice();  // empty before the player has made one
    Routine askOnFirstRun();
    AdNetwork::FormClosed storeChoice(Answer<std::string> closed);
    void passOnConsent();

    bool haveAdsStarted_ = false;
    std::optional<Consent> passedOn_;
};

}  // namespace vantorel
