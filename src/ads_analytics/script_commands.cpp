/*
 * Lets scripts start an ad network, load and show ads, imitate leaving the app, and read the
 * player's consent and the number of events sent. addAdsAnalyticsCommands ties each command to a
 * handler, and the handlers act on the same shared objects as the game itself. Commands that need
 * the network get it through provider(), which stops the script with an error while there is none.
 */
#include "ads_analytics/script_commands.h"

#include "ads_analytics/ads/ads_master.h"
#include "ads_analytics/ads/ads_provider.h"
#include "ads_analytics/ads/app_open_ad_show.h"
#include "ads_analytics/ads/consent_controller.h"
#include "ads_analytics/ads/level_complete_ads.h"
#include "ads_analytics/ads/scripted_network.h"
#include "ads_analytics/ads/start_ads.h"
#include "ads_analytics/analytics/analytics_log.h"
#include "core/waiting.h"
#include "engine/script/commands.h"

namespace vantorel {
namespace {

AdsProvider& provider() {
    if (!AdsProvider::Instance) throw ScriptError("there is no ad network; say 'ads house' or 'ads scripted' first");
    return *AdsProvider::Instance;
}

void chooseNetwork(const Arguments& arguments) {
    // The result of either() is true for the first word and false for the second, and the other
    // two-way commands rely on that order too.
    const std::string name = arguments.either(1, "house", "scripted") ? "house" : "scripted";
    // This check comes before the name is stored, so a refused command doesn't change the stored
    // choice.
    if (AdsProvider::Instance) throw ScriptError("this run already has an ad network");
    AdNetworkName.set(name);
    startAds();
}

void queueOutcomes(const Arguments& arguments) {
    // The cast gives null for a network of another type, which has no queue of outcomes.
    auto* network = dynamic_cast<ScriptedNetwork*>(&provider().network());
    if (!network) throw ScriptError("only the scripted network takes outcomes");
    // Index 0 is skipped, as the arguments proper start at 1. They are queued in the order in
    // which they were written.
    for (size_t i = 1; i < arguments.all.size(); i++)
        network->outcomes.push_back(fromData<AdOutcome>(arguments.all[i]));
}

// The caller doesn't wait for this routine, so the command returns while the ad is still loading.
Routine showAppOpenAd(AdsProvider& ads) {
    ads.LoadAppOpenAd();
    // The wait ends when the ad is ready or the time is up, and the ad is asked to show in both
    // cases.
    co_await untilOrAtMost(AdLoadTimeout.get(), [&ads] { return ads.IsAppOpenAdReady(); });
    ads.ShowAppOpenAd({});
}

void showAd(const Arguments& arguments) {
    AdsProvider& ads = provider();
    if (arguments.either(1, "app_open", "interstitial"))
        showAppOpenAd(ads);
    else
        ads.LoadInterstitialAd("Initial", [&ads](bool) { ads.ShowInterstitialAd({}); });
}

void skipGap(const Arguments& arguments) {
    auto& pacing = state<LevelCompleteAds>();
    arguments.either(1, "show", "load") ? pacing._Cheat_TimeToShowAd() : pacing._Cheat_TimeToLoadAd();
}

void showWaitingOverlay(const Arguments& arguments) {
    if (arguments.either(1, "on", "off"))
        AdsMaster::instance->OnAdLoadingScreen(AdsMaster::Loading);
    else
        AdsMaster::instance->OffAdLoadingScreen();
}

void pauseAll(bool paused) {
    // Leaving and returning are imitated by calling onPause on the components of the world.
    world().each([paused](Component& component) { component.onPause(paused); });
}

void minimizeWindow(const Arguments& arguments) { pauseAll(arguments.either(1, "leave", "return")); }

void pressHomeKey(const Arguments&) {
    // The key is reported before the pause, so each AppOpenAdShow has already had onHomePressed
    // when its onPause comes.
    for (AppOpenAdShow* ad : findAll<AppOpenAdShow>()) ad->onHomePressed();
    pauseAll(true);
}

Data consentTo(const std::string& kind) {
    const auto& consent = state<GoogleMobileAdsConsentController>().passedOn();
    // The empty result lets a script tell "not passed on yet" from a refusal.
    return consent ? toData(*consent)[kind] : Data();
}

}  // namespace

void addAdsAnalyticsCommands() {
    auto& commands = state<ScriptCommands>();
    commands.add("ads house|scripted", "Starts the ads on this network, also after a restart.", chooseNetwork);
    commands.add("ad_outcomes OUTCOME...", "Queues what the scripted network does with its next ads.", queueOutcomes);
    commands.add("show_ad interstitial|app_open", "Loads an ad and shows it.", showAd);
    commands.add("skip_ad_gap show|load", "Lets one gap between interstitials count as passed.", skipGap);
    commands.add("waiting on|off", "Opens or closes the waiting overlay.", showWaitingOverlay);
    commands.add("app leave|return", "Minimises or restores the window.", minimizeWindow);
    commands.add("home_key", "Leaves the game as by a phone's home key. `app return` comes back.", pressHomeKey);
    commands.addValue("consent:KIND", "Whether the player allows this; absent until the ads have started.", consentTo);
    // The function receives the text after the colon as the event's name.
    commands.addValue("sent:EVENT", "The number of analytics events of this name that were sent in this run.",
                      [](const std::string& name) { return Data(state<AnalyticsLog>().count(name)); });
}

}  // namespace vantorel
