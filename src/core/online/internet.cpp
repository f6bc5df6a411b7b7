/*
 * Keeps the game's online flag up to date and runs the popup that tells the player about a lost
 * connection. The watcher looks at the device's network interfaces on the thread pool and hands
 * the result to setOnline, which stores it and raises a signal if it changed. Code that needs the
 * network asks for the flag or calls one of the prompts. Whether the popup closes or can't open at
 * all, control ends up in closed(), which runs the waiting action.
 */
#include "core/online/internet.h"

#include <ifaddrs.h>
#include <net/if.h>
#include <netinet/in.h>

#include <utility>

#include "core/diagnostics/debug_class.h"
#include "core/game_delegates.h"
#include "core/game_utilities.h"
#include "core/online/document_connection.h"
#include "core/platform.h"
#include "core/service.h"
#include "engine/base/thread_pool.h"
#include "engine/loading/scenes.h"
#include "engine/scene/game.h"

namespace vantorel {

DEFINE_COMPONENT(InternetStateChangeWatcher)

namespace {

constexpr double SecondsBetweenLooks = 2;

/// Looks for an address that is neither loopback nor link-local. It sends no traffic.
bool deviceHasNetwork() {
    // If the interfaces can't be listed, the device counts as online, so a failed look doesn't
    // block the player.
    ifaddrs* all = nullptr;
    if (getifaddrs(&all) != 0) return true;
    bool found = false;
    for (const ifaddrs* each = all; each && !found; each = each->ifa_next) {
        // An interface may have no address at all, so the pointer is tested before the family is
        // read.
        if (!each->ifa_addr || each->ifa_flags & IFF_LOOPBACK || !(each->ifa_flags & IFF_RUNNING)) continue;
        if (each->ifa_addr->sa_family == AF_INET) found = true;
        // Assigning can't undo an earlier find, because the loop ends as soon as found is true.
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

bool InternetConnection::isStoreOff() { return IsInternetOff() || service<DocumentConnection>().isAway(); }

void InternetConnection::setOnline(bool online) {
    // The flag is stored before the signals are raised, so listeners that ask IsInternetOff see
    // the new state. Setting the same state again does nothing.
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
    // With no popup to wait for, the action runs at once, so the caller's flow still goes on.
    if (!isOpen_) closed();
}

void InternetConnection::OpenNoInternetConnectionPanel(std::function<void()> closeAction) {
    // Stored before opening, since a popup that can't open runs the action right away. If one is
    // already open, the new action waits for it to close.
    closeAction_ = std::move(closeAction);
    OpenNoInternetConnectionPanel();
}

void InternetConnection::CloseNoInternetConnectionPanel() {
    // After SetForceInit, a call that comes while the device is offline, the connection is pending
    // or the popup is still opening leaves everything as it is. The flag stays set, so closing
    // takes another call later.
    if (forceInit_) {
        auto& connection = service<DocumentConnection>();
        connection.open();
        if (IsInternetOff() || connection.isPending()) return;
        if (!isOpen_ || service<NoInternetView>().opening()) return;
        forceInit_ = false;
    }
    if (isOpen_) service<NoInternetView>().close();
}

void InternetConnection::closed() {
    // Reset before the action runs; otherwise an action that opens the popup again would return at
    // once.
    isOpen_ = false;
    // The action may open the popup again and set a new action.
    if (const auto action = std::exchange(closeAction_, nullptr)) guard("what follows the no-internet panel", action);
}

bool InternetConnection::promptIfOffline() { return promptIf(IsInternetOff()); }
bool InternetConnection::promptIfStoreIsOff() { return promptIf(isStoreOff()); }

void InternetConnection::ShowToast() { service<NoInternetView>().toast("Please Check Your Internet Connection!!"); }

void InternetStateChangeWatcher::onUpdate(float) {
    if (gameClock().realTime < nextPoll_) return;
    // Counted from the start of a look: one at 10.0 s allows the next from 12.0 s on.
    nextPoll_ = gameClock().realTime + SecondsBetweenLooks;
    // Shared by both functions, so the result outlives this call and doesn't depend on the
    // component.
    const auto online = std::make_shared<bool>(true);
    state<ThreadPool>().run([online] { *online = deviceHasNetwork(); },
                            [online] { state<InternetConnection>().setOnline(*online); });
}

}  // namespace vantorel
