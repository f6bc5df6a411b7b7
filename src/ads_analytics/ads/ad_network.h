// What the game needs from an ad network. Everything is called, and calls back, on the main thread.
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/base/signal.h"
#include "engine/data/describe.h"

namespace vantorel {

ENUM(AdFormat, Rewarded, Interstitial, AppOpen)
enum class AdPosition { Top, Bottom, TopLeft, TopRight, BottomLeft, BottomRight, Center };

/// A loaded ad, which can be shown once. Its show ends with either `closed` or `failedToShow`.
struct FullScreenAd {
    std::function<void(const std::shared_ptr<FullScreenAd>&)> show;
    Signal<> opened, closed, failedToShow, clicked, paid;
    Signal<> earnedReward;  // networks differ: it may come before or after `closed`, and more than once
};

/// A banner. It is hidden until `show`, and leaves the screen when it is destroyed.
class BannerView : public Mortal {
public:
    /// Calls back once at most, with an empty error on success.
    virtual void load(std::function<void(const std::string& error)> done) = 0;
    virtual void show(AdPosition) = 0;
    virtual void hide() = 0;
    Signal<> clicked, paid, closed;
};

/// What the player allows.
struct Consent {
    bool adStorage = false, analyticsStorage = false, adUserData = false, adPersonalization = false;
    RECORD(Consent, adStorage, analyticsStorage, adUserData, adPersonalization)

    static Consent all() { return {true, true, true, true}; }
    bool operator==(const Consent&) const = default;
};

class AdNetwork : public Mortal {
public:
    /// The ad is null when the load failed.
    using Loaded = std::function<void(std::shared_ptr<FullScreenAd>, const std::string& error)>;
    /// The choice counts only when the error is empty.
    using FormClosed = std::function<void(const Consent& choice, const std::string& error)>;

    virtual std::string name() const = 0;
    /// The network serves test ads to the devices with these ids.
    virtual void setTestDevices(const std::vector<std::string>& /*ids*/) {}

    virtual void initialize(std::function<void()> done) = 0;
    virtual void load(AdFormat, const std::string& unit, Loaded) = 0;

    /// Banner sizes are in the network's own density-independent points. A banner is as wide as the screen.
    virtual float screenHeight() const = 0;
    virtual std::unique_ptr<BannerView> createBanner(const std::string& unit, int height) = 0;

    /// Finds out whether this player must consent before ads are requested. The error is empty on success.
    virtual void updateConsentInformation(std::function<void(const std::string& error)> done) = 0;
    virtual bool requiresConsent() const = 0;
    virtual void showConsentForm(FormClosed) = 0;
    virtual void showPrivacyOptionsForm(const Consent& current, FormClosed) = 0;
};

}  // namespace vantorel
