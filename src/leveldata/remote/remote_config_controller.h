// The remote configuration: switches and numbers that the back-end can change without a new build.
//
//     auto& config = state<RemoteConfigController>();
//     if (config.IsBannerAdDisplay_Value) showBanner();
//     config.onFetched.listen(*this, [this] { applyValues(); });
#pragma once
#include <string>

#include "core/vantorel.h"
#include "engine/base/signal.h"
#include "engine/data/data.h"
#include "engine/scene/setting.h"

namespace vantorel {

inline const Setting<std::string> SheetGroup("content.sheetGroup", "A",
                                             "The group whose event sheets the game downloads.");

/// Get it with state<RemoteConfigController>(). A value keeps its default until a fetch delivers its key.
class RemoteConfigController : public Mortal {
public:
    // The remote keys.
    static constexpr const char* interstitial_sec = "interstitial_sec";
    static constexpr const char* IsBannerAdDisplay = "bannerdisplay";
    static constexpr const char* IsAppOpenAdDisplay = "appopendisplay";
    static constexpr const char* IsAppOpenAdDisplayStart = "appopenonstart";
    static constexpr const char* AdBubble = "videoballoondisplay";
    static constexpr const char* AdBubbleTime = "videoballoontime";

    float interstitial_sec_Value = 1;  // seconds between interstitials; the ad pacing uses onInterstitialSeconds
    bool IsBannerAdDisplay_Value = true;
    bool IsAppOpenAdDisplay_Value = true;
    bool IsAppOpenAdDisplayStart_Value = false;  // an app-open ad shows when the game starts
    bool AdBubble_Value = true;                  // ad bubbles drift over the map
    float AdBubbleTime_Value = 10;               // seconds

    /// Returns the group whose event sheets this player gets. No remote key changes it.
    static std::string AllRewardABTesting_Value();

    bool IsInitlized = false;  // a fetch has ended, with or without success
    /// Raised after each fetch, when the values are set and IsInitlized is true.
    Signal<> onFetched;
    /// Raised before onFetched when the fetch delivers an "interstitial_sec" of at least 0.1.
    Signal<float> onInterstitialSeconds;

    /// Fetches the values as soon as the back-end is ready.
    void start();
    /// Does nothing while the back-end isn't ready. A failed fetch applies the values of the last successful one.
    void FetchDataAsync();
    /// Returns false for an unknown key, and throws DataError for a value of the wrong type.
    bool setValue(const std::string& key, const Data& value);

private:
    void FetchComplete(bool succeeded, const Data& values);
};

}  // namespace vantorel
