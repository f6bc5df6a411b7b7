// Game-wide signals that any module can raise or listen to:
//
//     GameDelegates::onLevelWin().listen(*this, [this] { unlock(); });    // disconnects when the owner dies
//     GameDelegates::RaiseOnLevelWin();
//
// Listeners run in the order in which they were added. An exception from a listener is reported; the other listeners
// still run, and the listener stays connected.
#pragma once
#include "core/vantorel.h"
#include "engine/base/signal.h"
#include "engine/scene/game.h"
#include "engine/scene/object.h"

namespace vantorel {

class CustomerMaster;
struct EventInfoP;  // the inbox's card of an event

class GameDelegates {
#define EVENT(Event, Raise, ...)             \
    static Signal<__VA_ARGS__>& Event() {    \
        struct Tag : Signal<__VA_ARGS__> {}; \
        return state<Tag>();                 \
    }                                        \
    static void Raise(const auto&... arguments) { Event().raise(arguments...); }

public:
    // The player
    EVENT(onLogin, RaiseOnLogin)
    EVENT(onLogout, RaiseOnLogout)
    EVENT(onUpdateLogInStatus, RaiseOnUpdateLogInStatus)  // a sign-in or sign-out was recorded
    EVENT(onLoginWithFacebook, RaiseOnLoginWithFacebook)
    EVENT(onUserDataChaged, RaiseOnUserDataChanged)  // the user document was created or updated
    EVENT(onUserDataParsed, RaiseOnUserDataParsed)   // a new user document was added and read
    EVENT(onUserProfileChange, RaiseOnUserProfileChange)
    EVENT(deleteUserDataInvoke, RaiseOnDeleteUserDataInvoke)  // listeners delete their data of the player
    EVENT(onNotificationUpdate, RaiseOnUpdateNotification)    // the notification setting changed

    // Levels
    EVENT(onLevelPanelOpen, RaiseOnLevelPanelOpen)  // the popup that starts a level
    EVENT(onLevelPanelClose, RaiseOnLevelPanelClose)
    EVENT(onLevelWin, RaiseOnLevelWin)
    EVENT(onLevelEnd, RaiseOnLevelEnd)  // won or lost
    EVENT(onLevelPause, RaiseOnLevelPause)
    EVENT(onLevelExtraCustomerPopUpOpen, RaiseOnLevelExtraCustomerPopUpOpen)
    EVENT(onCustomerLeave, RaiseOnCustomerLeave, Ref<CustomerMaster>)
    EVENT(onTruckFinished, RaiseOnTruckFinished)
    EVENT(onTruckDownloadFail, RaiseOnTruckDownloadFail)
    EVENT(onCardCollectAnimation, RaiseOnNewCardCollectAnimation)

    // Screens
    EVENT(onSceneLoaderDeActivate, RaiseOnSceneLoaderDeActivateCallback)     // the loading screen has closed
    EVENT(onUICurrentPanelChange, RaiseOnUICurrentPanelChange, Ref<Object>)  // the popup that opened or closed
    EVENT(onSidePanelActive, RaiseOnSidePanelActive)
    EVENT(onHintActivate, RaiseOnHintActivate)
    EVENT(onEventUpdate, Raise_OnEventDataUpdate, const EventInfoP&)

    // Friends and teams
    EVENT(onSendHeartHelp, Raise_SendHeartHelp)
    EVENT(onUpdateLeaderBoardUsers, RaiseOnUpdateLeaderBoardUsers)
    EVENT(onUpdateLeaderBoardTeams, RaiseOnUpdateLeaderBoardTeams)

    // Ads
    EVENT(_adsInitlized, RaiseOnAdsInitlized)
    EVENT(onAdShow, Raise_OnAdHideShow, bool)                            // a full-screen one opened or closed
    EVENT(onWatchedAd, RaiseOnWatchedAd)                                 // a rewarded ad played to its end
    EVENT(onRewardedAdStartToLoad, Raise_OnRewardedAdStartToLoad, bool)  // the load began or ended
    EVENT(onRewardedAdLoaded, Raise_OnRewardedAdLoaded, bool)            // false when the load failed
    EVENT(onBannerAdShow, Raise_OnBannerAdDisplay, bool)
    EVENT(onBannerAdViewRefresh, Raise_OnBannerAdViewRefresh)  // the free screen area may have changed

#undef EVENT
};

}  // namespace vantorel
