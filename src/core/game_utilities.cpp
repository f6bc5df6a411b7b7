/*
 * Answers small questions about the player and the device, converts values, and drives full-screen
 * ads from request to close. The ad flow checks the purchase and the network first, then a routine
 * loads an ad if none is at hand, shows it and reports the result. Waits for ads are bounded in
 * real time, so a silent ad service can't hold the game up for good. The device helpers read the
 * platform's megabyte figures.
 */
#include "core/game_utilities.h"

#include <cmath>
#include <cstdio>

#include "core/diagnostics/debug_class.h"
#include "core/online/internet.h"
#include "core/platform.h"
#include "core/session/static_game_variables.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "core/waiting.h"
#include "engine/data/describe.h"
#include "engine/draw/letters.h"
#include "engine/platform/clipboard.h"

namespace vantorel {

std::string GameUtilities::GetDataEntryDateString() {
    return GetDataEntryDateStringOnly() + "_v" + platform().appVersion;
}

bool GameUtilities::IsLoggedIn() { return state<SignInState>().IsLoggedIn; }

bool GameUtilities::IsPurchasedNoAds() { return SPrefs::GetInt(DBKeys::NoAds_PurchasedKey) == 1; }

// A name of nothing but blanks, or an empty one, becomes "UserName". The cut is made on decoded
// letters instead of UTF-8 bytes, so it can't split a multi-byte letter.
std::string GameUtilities::GetPlayerLoginName(const std::string& name) {
    if (name.find_first_not_of(" \t\r\n") == std::string::npos) return "UserName";
    return toUtf8(lettersOf(name).substr(0, 12));
}

int GameUtilities::GetRemoteConfigRewardAmount(RewardConfigType kind, int amount) {
    return kind == RewardConfigType::Default ? amount : 3;
}

// Strips at most one prefix and puts "#" in front: "0xFF000080" and "FF000080" both reach the
// parser as "#FF000080".
Colour GameUtilities::HexToColor(const std::string& text) {
    return fromData<Colour>("#" + text.substr(text.starts_with("0x") ? 2 : text.starts_with('#') ? 1 : 0));
}

std::string GameUtilities::ColorToHex(Colour colour) {
    // Clamping comes first, so a part of 1.5 gives FF and each part fits two digits; six digits
    // and the terminating zero fill the buffer. A part of 0.5 gives 127.5, rounded to 128, or
    // "80".
    const auto byte = [](float part) { return unsigned(std::lround(clamp01(part) * 255)); };
    char digits[7];
    std::snprintf(digits, sizeof digits, "%02X%02X%02X", byte(colour.r), byte(colour.g), byte(colour.b));
    return digits;
}

// Scales, rounds and scales back: 0.125 to 2 digits becomes 12.5, then 12, then 0.12.
float GameUtilities::RoundToDigits(float value, int digits) {
    const float factor = std::pow(10.f, float(digits));
    return std::nearbyint(value * factor) / factor;
}

float GameUtilities::EaseInQuart(float start, float end, float value) {
    return start + (end - start) * std::pow(value, 4.f);
}

// Blends along both legs, then between the two results. From (0,0) over (2,4) to (4,0), the
// half-way point blends (1,2) and (3,2) into (2,2).
Vec2 GameUtilities::GetQuadraticCurvePoint(Vec2 from, Vec2 bend, Vec2 to, float part) {
    part = clamp01(part);
    return lerp(lerp(from, bend, part), lerp(bend, to, part), part);
}

void GameUtilities::CopyToClipboard(const std::string& text) { copyToClipboard(text); }

void GameUtilities::LoadRewardedAd() {
    auto& self = state<GameUtilities>();
    double now = game().clock.realTime;
    if (InternetConnection::IsInternetOff() || self.NextTickCheck > now) return;
    // Only a request that passes the check moves the limit, so refused calls don't prolong the
    // wait.
    self.NextTickCheck = now + .1;
    service<AdsService>().LoadRewardedAd();
}

namespace {

constexpr double adTimeout = 4;  // seconds to wait for an ad

Routine showInterstitial(const Mortal& /*host*/, std::function<void(bool)> done) {
    if (!GameUtilities::IsInstAdsAvailable()) {
        // The callback gives to its own copy of the Answer while the routine asks this one, so a
        // late callback doesn't depend on the routine's locals.
        Answer<bool> loaded;
        GameUtilities::adIsAwaited().raise(true);
        guard("the load of an ad", [&] {
            service<AdsService>().LoadInterstitialAd("StartingFlow", [loaded](bool good) { loaded.give(good); });
        });
        co_await untilOrAtMost(adTimeout, [&] { return loaded.given(); });
        GameUtilities::adIsAwaited().raise(false);
    }
    Answer<bool> shown;
    // Availability is asked again instead of reading `loaded`, since that answer may be false or
    // still absent after the wait.
    if (GameUtilities::IsInstAdsAvailable()) {
        guard("an ad", [&] { service<AdsService>().ShowAds([shown](bool good) { shown.give(good); }); });
        co_await GameUtilities::untilAdCloses(shown);
    }
    // Settles the answer when no ad was available or the wait timed out; otherwise the co_await
    // below would not end. It relies on an earlier answer being kept.
    shown.give(false);
    if (done) done(co_await shown);
}

}  // namespace

Until GameUtilities::untilAdCloses(Answer<bool> closed) {
    double limit = game().clock.realTime + adTimeout;
    return until([limit, closed]() mutable {
        const double now = game().clock.realTime;
        // While an ad shows, the limit moves along. Requested at second 10, the wait ends at 14 if
        // nothing appears; an ad seen until 40 extends it to 44.
        if (service<AdsService>().IsShowingAds()) limit = now + adTimeout;
        return closed.given() || now >= limit;
    });
}

void GameUtilities::ForceFullyShowInstAds(std::function<void(bool)> done) {
    if (!IsPurchasedNoAds() && !InternetConnection::IsInternetOff())
        showInterstitial(lastingHost(), std::move(done));
    else if (done)
        done(false);
}

Signal<bool>& GameUtilities::adIsAwaited() {
    // The local type gives this signal a state of its own, apart from other signals that carry a
    // bool.
    struct Tag : Signal<bool> {};
    return state<Tag>();
}

void GameUtilities::ShowBannerAD(BannerAdPoss position, BannerSize size, const std::string& placement) {
    guard("ShowBannerAD::", [&] { service<AdsService>().ShowBannerAd(position, size, placement); });
}

void GameUtilities::HideStartBannerAD() {
    guard("HideBannerAD::", [] { service<AdsService>().HideFirstBannerAd(); });
}

bool GameUtilities::IsLowerEndDevice() { return platform().memory > 0 && platform().memory <= 2048; }

bool GameUtilities::CheckIsNotEnoughtMemory() {
    constexpr int LowMemory = 100;  // megabytes
    if (platform().system != Platform::System::Android) return false;
    // The figures are read only after this measurement. Unknown free memory, 0, doesn't count as
    // low.
    platform().measureMemory();
    if (platform().memory == 0)
        DebugClass::DebugErrorMessage(
            "AndroidMemeoryChecker :: errror : the device doesn't say how much memory it has");
    DebugClass::DebugNormalMessage("Available Memory: " + std::to_string(GetAvailableMemory()));
    DebugClass::DebugNormalMessage("Total Memory: " + std::to_string(GetTotalMemory()));
    return platform().freeMemory > 0 && platform().freeMemory <= LowMemory;
}

// Megabytes become bytes by a shift of 20 bits. The cast comes first because 2048 MB is 2^31
// bytes, more than a 32-bit int holds.
int64_t GameUtilities::GetAvailableMemory() { return int64_t(platform().freeMemory) << 20; }
int64_t GameUtilities::GetTotalMemory() { return int64_t(platform().memory) << 20; }

AnalyticsParameters GameUtilities::GetDeviceDetails(const std::string& Issue, const std::string& adsPlatform) {
    AnalyticsParameters map;
    map.add("Version", platform().appVersion);
    map.add("DeviceID", platform().deviceId);
    map.addTesterFlag();
    map.add("DeviceName", platform().name);
    map.add("DeviceModel", platform().model);
    map.add("Issue", Issue);
    map.add("AvailableMemory", std::to_string(GetAvailableMemory()));
    map.add("TotalMemory", std::to_string(GetTotalMemory()));
    map.add("AdsPlatForm", adsPlatform);
    return map;
}

}  // namespace vantorel
