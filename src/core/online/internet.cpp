#include "core/online/internet.h"

#include <ifaddrs.h>
#include <net/if.h>
#include <netinet/in.h>

#include <utility>

#include "core/diagnostics/debug_class.h"
#include "core/game_delegates.h"
#include "core/game_utilities.h"
#include "core/online/cloud.h"
#include "core/platform.h"
#include "core/service.h"
#include "core/waiting.h"
#include "engine/base/thread_pool.h"
#include "engine/loading/scenes.h"
#include "engine/scene/game.h"

namespace vantorel {

DEFINE_COMPONENT(InternetStateChangeWatcher)

namespace {

constexpr double SecondsBetweenLooks = 2, SecondsForTheCloud = 5;

/// Looks for an address that is neither loopback nor link-local. It sends no traffic.
bool deviceHasNetwork() {
    ifaddrs* all = nullptr;
    if (getifaddrs(&all) != 0) return true;
    bool found = false;
    for (const ifaddrs* each = all; each && !found; each = each->ifa_next) {
        if (!each->ifa_addr || each->ifa_flags & IFF_LOOPBACK || !(each->ifa_flags & IFF_RUNNING)) continue;
        if (each->ifa_addr->sa_family == AF_INET) found = true;
        if (each->ifa_addr->sa_family == AF_INET6)
            found = !IN6_IS_ADDR_LINKLOCAL(&reinterpret_cast<const sockaddr_in6*>(each->ifa_addr)->sin6_addr);
    }
    freeifaddrs(all);
    return found;
}

bool promptIf(bool isOff) {
    if (isOff) state<InternetConnection>().OpenNoInternetConnectionPanel();
    return isOff;
}

}  // namespace

bool InternetConnection::IsInternetOff() { return !platform().online; }

bool InternetConnection::IsStoreOff() { return IsInternetOff() || (documents() && documents()->isAway()); }

void InternetConnection::setOnline(bool online) {
    if (std::exchange(platform().online, online) == online) return;
    if (online) {
        DebugClass::DebugErrorMessage("internetWatcher : onConnected");
        if (state<Scenes>().name() != "gameplay")
            GameUtilities::ShowBannerAD(BannerAdPoss::Bottom, BannerSize::Standard, "LoadingScene");
        onConnected.raise();
    } else {
        DebugClass::DebugErrorMessage("internetWatcher : onDisconnected");
        GameDelegates::Raise_OnBannerAdViewRefresh();
        onDisconnected.raise();
    }
}

void InternetConnection::OpenNoInternetConnectionPanel() {
    if (isOpen_) return;
    isOpen_ = service<NoInternetView>().open([this] { closed(); });
    if (!isOpen_) closed();
}

void InternetConnection::OpenNoInternetConnectionPanel(std::function<void()> closeAction) {
    closeAction_ = std::move(closeAction);
    OpenNoInternetConnectionPanel();
}

void InternetConnection::CloseNoInternetConnectionPanel() {
    if (forceInit_) {
        auto& cloud = state<FirebaseCommonInitilizer>();
        if (cloud.IsInitSuccess != FirebaseCommonInitilizer::Ready) cloud.InitializeFirebaseAgain();
        if (IsInternetOff() || cloud.IsInitSuccess == FirebaseCommonInitilizer::NotInitialised) return;
        if (!isOpen_ || service<NoInternetView>().opening()) return;
        forceInit_ = false;
    }
    if (isOpen_) service<NoInternetView>().close();
}

void InternetConnection::closed() {
    isOpen_ = false;
    // The action may open the popup again and set a new action.
    if (const auto action = std::exchange(closeAction_, nullptr)) guard("what follows the no-internet panel", action);
}

bool InternetConnection::promptIfOffline() { return promptIf(IsInternetOff()); }
bool InternetConnection::promptIfStoreIsOff() { return promptIf(IsStoreOff()); }

void InternetConnection::ShowToast() { service<NoInternetView>().toast("Please Check Your Internet Connection!!"); }

void InternetStateChangeWatcher::onUpdate(float) {
    if (gameClock().realTime < nextPoll_) return;
    nextPoll_ = gameClock().realTime + SecondsBetweenLooks;
    const auto online = std::make_shared<bool>(true);
    state<ThreadPool>().run([online] { *online = deviceHasNetwork(); },
                            [online] { state<InternetConnection>().setOnline(*online); });
}

void NoInternetActionPopUp::PerformActionIfInternet(std::function<void()> actionToCall, bool isInternetMust) {
    action_ = std::move(actionToCall);
    isInternetMust_ = isInternetMust;
    open_ = service<NoInternetActionView>().open(isInternetMust);
    if (!open_) PerformActionAndReset(!InternetConnection::IsInternetOff());
}

void NoInternetActionPopUp::OnButtonClick_Enter() {
    if (open_) service<NoInternetActionView>().close();
    PerformActionAndReset(false);
}

void NoInternetActionPopUp::OnButtonClick_TryAgain() {
    if (!trying_.running()) trying_ = tryAgain();
}

void NoInternetActionPopUp::ResetPopUp() {
    action_ = nullptr;
    isInternetMust_ = open_ = false;
}

void NoInternetActionPopUp::PerformActionAndReset(bool internetState) {
    const auto action = isInternetMust_ && !internetState ? nullptr : std::move(action_);
    ResetPopUp();
    if (action) action();
}

/// Writes the server's time and reads it back.
Routine NoInternetActionPopUp::probe(Answer<bool> reached) {
    const Reply written = co_await documents()->set(serverTimeDocument(), {{ServerTimeField, serverTime()}});
    DebugClass::debug(RequestType::Update, "NoInternetActionPopUp");
    if (!written || !documents()) {
        DebugClass::DebugErrorMessage("The network probe could not write to the back-end");
        reached.give(false);
        co_return;
    }
    const auto [reply, document] = co_await documents()->get(serverTimeDocument());
    DebugClass::debug(RequestType::Read, "NoInternetActionPopUp");
    reached.give(reply && document.exists());
}

Routine NoInternetActionPopUp::tryAgain() {
    auto& view = service<NoInternetActionView>();
    view.setLoading(true);
    if (open_) view.close();
    co_await realSeconds(.5);

    if (!documents()) state<FirebaseCommonInitilizer>().InitializeFirebaseAgain();
    co_await untilOrAtMost(SecondsForTheCloud, [] { return documents() || InternetConnection::IsInternetOff(); });

    const Answer<bool> probed;
    if (documents() && !InternetConnection::IsInternetOff()) {
        probe(probed);
        co_await untilOrAtMost(SecondsForTheCloud, [&] { return probed.given(); });
    }
    const bool reached = probed.given() && co_await probed;
    service<NoInternetActionView>().setLoading(false);
    if (reached)
        PerformActionAndReset(true);
    else if (open_)
        service<NoInternetActionView>().open(isInternetMust_);
}

}  // namespace vantorel
