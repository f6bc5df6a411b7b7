/*
 * Takes the player through the consent forms, keeps the choice in the plain preferences and
 * publishes it in passedOn_. start runs the first-run forms, then starts the ads, then calls
 * passOnConsent. Firebase may be ready before or after that, so both events call passOnConsent,
 * and the later one takes effect. Each form ends in the callback from storeChoice, which is the
 * one place that writes the choice.
 */
#include "ads_analytics/ads/consent_controller.h"

#include <iterator>
#include <sstream>

#include "ads_analytics/ads/ads_provider.h"
#include "ads_analytics/analytics/start_analytics.h"
#include "connection/cloud.h"
#include "core/diagnostics/debug_class.h"
#include "core/platform.h"
#include "core/service.h"
#include "core/store/save_key.h"
#include "core/store/sprefs.h"
#include "engine/platform/storage.h"

namespace vantorel {
namespace {

SAVE_KEYS(ConsentFormOpenOnce, AdConsentChoice)  // both are plain preferences

AdNetwork& network() { return AdsProvider::Instance->network(); }
bool platformAsks() { return platform().system == Platform::System::Android; }

std::vector<std::string> testDevices() {
    // Reading words from the stream splits at any run of whitespace, so extra spaces give no empty
    // ids.
    std::istringstream ids(TestDeviceIds.get());
    return {std::istream_iterator<std::string>(ids), {}};
}

void UpdateErrorPopup(const std::string& message) {
    DebugClass::DebugNormalMessage("Google Conesent Response: " + message);
}

}  // namespace

Routine GoogleMobileAdsConsentController::start() {
    FirebaseCommonInitilizer::AddFirebaseInitAction(*this, [this] { passOnConsent(); });
    co_await realSeconds(.2);
    // The forms are awaited here, so the ads can't start before the player has answered them.
    if (platformAsks() && !SPrefs::plainPreferences().has(ConsentFormOpenOnce)) co_await askOnFirstRun();
    // The second provider needs no start-up, but the analytics still need the player's choice.
    if (&service<AdsService>() == AdsProvider::Instance.get()) AdsProvider::Instance->MobileAdsInitialize();
    haveAdsStarted_ = true;
    passOnConsent();
}

Routine GoogleMobileAdsConsentController::askOnFirstRun() {
    network().setTestDevices(testDevices());
    Answer<std::string> updated;
    network().updateConsentInformation([updated](const std::string& error) { updated.give(error); });
    std::string error = co_await updated;
    // Marked once the update has answered, even with an error. If the game is closed before that,
    // the next run asks again.
    SPrefs::plainPreferences().set(ConsentFormOpenOnce, "1");
    // The consent form is skipped if the network requires no consent or a choice is already
    // stored. The privacy form below follows in either case, unless there was an error.
    if (error.empty() && !CanRequestAds()) {
        Answer<std::string> closed;
        network().showConsentForm(storeChoice(closed));
        error = co_await closed;
    }
    UpdateErrorPopup(error);
    if (error.empty())
        co_await ShowPrivacyOptionsForm();
    else
        DebugClass::DebugErrorMessage("Show Consent Form Error : " + error);
}

Answer<std::string> GoogleMobileAdsConsentController::ShowPrivacyOptionsForm() {
    Answer<std::string> closed;
    network().showPrivacyOptionsForm(
        choice(), [store = storeChoice(closed)](const Consent& chosen, const std::string& error) {
            store(chosen, error);
            UpdateErrorPopup(error);
            if (!error.empty()) DebugClass::DebugErrorMessage("----ShowPrivacyOptionsForm failed------: " + error);
        });
    return closed;
}

/// A form that failed leaves everything denied.
AdNetwork::FormClosed GoogleMobileAdsConsentController::storeChoice(Answer<std::string> closed) {
    return [this, closed](const Consent& chosen, const std::string& error) {
        // The choice must be stored first, because passOnConsent reads it back from the
        // preferences. The answer is given last, so whoever waits for it finds the new choice in
        // place.
        SPrefs::plainPreferences().set(AdConsentChoice, toJson(error.empty() ? chosen : Consent{}));
        deleteRefusedAnalytics();
        passOnConsent();
        closed.give(error);
    };
}

Consent GoogleMobileAdsConsentController::choice() {
    return storedChoice().value_or(platformAsks() ? Consent{} : Consent::all());
}

Consent GoogleMobileAdsConsentController::allowed() {
    // Differs from choice only without an ad provider: there a missing choice allows everything,
    // even on Android.
    return AdsProvider::Instance ? choice() : storedChoice().value_or(Consent::all());
}

std::optional<Consent> GoogleMobileAdsConsentController::storedChoice() {
    const std::string* stored = SPrefs::plainPreferences().find(AdConsentChoice);
    // No entry gives an empty optional, which lets the callers apply their own default. A damaged
    // entry gives a real Consent instead, so a default of Consent::all() can't replace it.
    if (!stored) return {};
    try {
        return fromJson<Consent>(*stored);
    } catch (const DataError&) {
        return Consent{};  // a damaged choice allows nothing
    }
}

bool GoogleMobileAdsConsentController::CanRequestAds() const {
    // Any stored choice counts, even one that denies everything: the question is whether the
    // player has answered, not what.
    return !network().requiresConsent() || SPrefs::plainPreferences().has(AdConsentChoice);
}

void GoogleMobileAdsConsentController::passOnConsent() {
    // Does nothing until the ads have started and Firebase is ready. Later calls replace passedOn_
    // with the new choice.
    if (!haveAdsStarted_ || !FirebaseCommonInitilizer::IsFirebaseInitDone()) return;
    passedOn_ = choice();
}

}  // namespace vantorel
