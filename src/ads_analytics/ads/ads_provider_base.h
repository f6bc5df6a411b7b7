// What the two ad providers share: the pacing of interstitials, and the steps of a request for a rewarded ad that
// don't depend on the network.
#pragma once
#include <functional>

#include "core/services/ads_service.h"

namespace vantorel {

class AdsProviderBase : public AdsService, public Mortal {
public:
    void ShowAds(std::function<void(bool)> closed) final;
    void OnLevelWin(int level, bool alsoInLevelScene) final;
    /// Ignores the pacing. Calls back with true when the ad has closed, and with false when it wasn't shown.
    virtual void ShowInterstitialAd(std::function<void(bool shown)> ended) = 0;

    static bool WantToShowAd();  // false for a player who owns "no ads"

protected:
    static constexpr double GrantDelay = .5;   // real seconds from an earned reward to its payment
    static constexpr double Tolerance = 1e-6;  // for the rounding errors of a clock that adds up frames

    AdsProviderBase();

    /// Calls the callback if there is one, and reports its exception under the name `where`.
    static void answer(const std::function<void(bool)>& callback, bool result,
                       const char* where = "the callback of an ad");
    /// Returns false within 0.3 s of the last accepted request.
    bool acceptsRequest();
    /// Tells the player why there is no rewarded ad. Online, the next load then opens the waiting overlay.
    static void explainMissingAd();
    static void UpdateDailyTaskWatchAdCount();

private:
    double nextClick_ = 0;  // the real time from which another request is accepted
};

}  // namespace vantorel
