/*
 * Holds one pending action and decides whether it runs. A request opens the popup, whose buttons
 * lead either straight to PerformActionAndReset or through tryAgain, which tests the back-end with
 * probe first. The fields action_, isInternetMust_ and open_ describe the current request and are
 * cleared together before the action runs.
 */
#include "ui/popups/no_internet_action.h"

#include <utility>

#include "connection/cloud.h"
#include "core/diagnostics/debug_class.h"
#include "core/online/internet.h"
#include "core/service.h"
#include "core/waiting.h"

namespace vantorel {

namespace {

// Limits each of the two waits in tryAgain separately. With the initial half second, a retry that
// fails can take about 10.5 seconds.
constexpr double SecondsForTheCloud = 5;

}  // namespace

void NoInternetActionPopUp::PerformActionIfInternet(std::function<void()> actionToCall, bool isInternetMust) {
    // A second request replaces a pending action, which then doesn't run.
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
    // Taps during a retry are ignored, so two retries can't interleave their closing and reopening
    // of the popup.
    if (!trying_.running()) trying_ = tryAgain();
}

void NoInternetActionPopUp::ResetPopUp() {
    action_ = nullptr;
    isInternetMust_ = open_ = false;
}

void NoInternetActionPopUp::PerformActionAndReset(bool internetState) {
    // Must be evaluated before the reset clears both fields. Only isInternetMust_ true with
    // internetState false drops the action; the other three combinations run it.
    const auto action = isInternetMust_ && !internetState ? nullptr : std::move(action_);
    // Resetting before the call lets the action make a new request without having it wiped
    // afterwards.
    ResetPopUp();
    if (action) action();
}

/// Writes the server's time and reads it back.
Routine NoInternetActionPopUp::probe(Answer<bool> reached) {
    const Reply written = co_await documents()->set(serverTimeDocument(), {{ServerTimeField, serverTime()}});
    DebugClass::debug(RequestType::Update, "NoInternetActionPopUp");
    // The store is checked again because it may have gone while the write was awaited.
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
    // The flag open_ stays true although the popup closes, so that a failed retry knows to reopen
    // it.
    if (open_) view.close();
    co_await realSeconds(.5);

    if (!documents()) state<FirebaseCommonInitilizer>().InitializeFirebaseAgain();
    co_await untilOrAtMost(SecondsForTheCloud, [] { return documents() || InternetConnection::IsInternetOff(); });

    const Answer<bool> probed;
    if (documents() && !InternetConnection::IsInternetOff()) {
        // Runs beside this routine, so a slow reply can't hold the retry beyond the limit below.
        probe(probed);
        co_await untilOrAtMost(SecondsForTheCloud, [&] { return probed.given(); });
    }
    // The answer is awaited only once it is there. A timeout therefore counts as not reached.
    const bool reached = probed.given() && co_await probed;
    service<NoInternetActionView>().setLoading(false);
    // On failure the action stays stored for the next attempt.
    if (reached)
        PerformActionAndReset(true);
    else if (open_)
        service<NoInternetActionView>().open(isInternetMust_);
}

}  // namespace vantorel
