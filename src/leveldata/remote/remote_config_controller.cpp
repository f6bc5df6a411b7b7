/*
 * Fetches one document of settings from the back-end and copies its known keys into the public
 * fields. start() queues the first fetch until Firebase is ready, FetchDataAsync() picks the
 * source of the values, and FetchComplete() applies them before it tells the listeners. Each
 * successful fetch is also saved as JSON in the plain preferences, which a failed fetch falls back
 * on.
 */
#include "leveldata/remote/remote_config_controller.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "connection/cloud.h"
#include "core/diagnostics/debug_class.h"
#include "core/service.h"
#include "core/store/save_key.h"
#include "core/store/sprefs.h"
#include "core/time/server_time_check_controller.h"
#include "engine/platform/storage.h"

namespace vantorel {
namespace {

SAVE_KEYS(LastRemoteConfig)  // a plain preference: the JSON of the last successful fetch

constexpr float MinInterstitialSeconds = .1f;

/// Returns null if the text isn't valid JSON.
Data parseValues(const std::string& json) {
    try {
        return Data::fromJson(json);
    } catch (const DataError& error) {
        DebugClass::DebugErrorMessage(std::string("Error: ") + error.what());
        return {};
    }
}

/// Nobody can write the document of an embedded store, so the game ships with its values.
Data shippedValues() {
    // A missing or invalid file gives null, which FetchComplete() skips, so the fields keep their
    // values.
    const std::filesystem::path file = game().options.sounds.parent_path() / "content/remote_config.json";
    std::string json;
    return readFile(file, json) ? parseValues(json) : Data();
}

Data lastFetchedValues() {
    const std::string* json = SPrefs::plainPreferences().find(LastRemoteConfig);
    return json ? parseValues(*json) : Data();
}

float asFloat(const Data& value) {
    const double number = value.asNumber();
    // A double beyond the range of float, such as 1e39, has no defined conversion, so it is
    // refused first.
    if (std::abs(number) > std::numeric_limits<float>::max()) throwWrongType(value, "a smaller number");
    return float(number);
}

}  // namespace

std::string RemoteConfigController::AllRewardABTesting_Value() { return SheetGroup.get(); }

void RemoteConfigController::start() {
    FirebaseCommonInitilizer::AddFirebaseInitAction(*this, [this] { FetchDataAsync(); });
}

void RemoteConfigController::FetchDataAsync() {
    // In this case FetchComplete() isn't called, so onFetched isn't raised either.
    if (!documents()) return;
    const DocumentPath& path = state<FirebaseCommonInitilizer>().remoteConfig;
    documents()->get(*this, path, [this](const Reply& reply, const Document& document) {
        if (!reply) {
            DebugClass::DebugErrorMessage("Error: " + reply.text);
            // A failed fetch still ends in FetchComplete(), so those who wait for onFetched can go
            // on.
            return FetchComplete(false, lastFetchedValues());
        }
        const Data values =
            !document.exists() && service<CloudBackEnd>().isEmbedded() ? shippedValues() : document.fields;
        // The values are saved before they are checked. A bad one is caught again by setValue()
        // when they are restored.
        SPrefs::plainPreferences().set(LastRemoteConfig, values.toJson());
        FetchComplete(true, values);
    });
}

void RemoteConfigController::FetchComplete(bool succeeded, const Data& values) {
    if (values.isMap()) {
        for (const auto& [key, value] : values.map()) {
            // The try block is inside the loop, so a value of the wrong type costs only its own
            // key, whose field stays unchanged. Unknown keys are passed over silently.
            try {
                setValue(key, value);
            } catch (const DataError& error) {
                DebugClass::DebugErrorMessage("Error: " + key + ": " + error.what());
            }
        }
    }
    // Restored values don't count as a success, so they don't seed the time check.
    if (succeeded && ServerTimeCheckController::instance) ServerTimeCheckController::instance->seed(game().clock.utc);
    // The flag is set before the signal, because listeners may read it.
    IsInitlized = true;
    onFetched.raise();
}

bool RemoteConfigController::setValue(const std::string& key, const Data& value) {
    if (key == IsAppOpenAdDisplay) {
        IsAppOpenAdDisplay_Value = value.asBool();
    } else if (key == IsAppOpenAdDisplayStart) {
        IsAppOpenAdDisplayStart_Value = value.asBool();
    } else if (key == IsBannerAdDisplay) {
        IsBannerAdDisplay_Value = value.asBool();
    } else if (key == AdBubble) {
        AdBubble_Value = value.asBool();
    } else if (key == AdBubbleTime) {
        AdBubbleTime_Value = asFloat(value);
    } else if (key == interstitial_sec) {
        interstitial_sec_Value = asFloat(value);
        // A smaller number is stored but not announced. Both sides are floats, so exactly 0.1
        // passes; as a double it would be just below .1f. The signal is raised in the middle of
        // the loop over the keys, when other fields may still have their old values.
        if (interstitial_sec_Value >= MinInterstitialSeconds) onInterstitialSeconds.raise(interstitial_sec_Value);
    } else {
        return false;
    }
    return true;
}

}  // namespace vantorel
