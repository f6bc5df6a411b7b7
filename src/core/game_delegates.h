// What happened in the game, told to whoever cares:
//
//     GameDelegates::onLevelWin().listen(*this, [this] { unlock(); });    // ends with its owner
//     GameDelegates::RaiseOnLevelWin();
//
// All hear, in the order in which they came: a listener that throws is reported, and neither the others nor its own
// next call suffer from it.
#pragma once
#include "core/vantorel.h"
#include "engine/base/signal.h"
#include "engine/scene/game.h"
#include "engine/scene/object.h"

namespace vantorel {

class CustomerMaster;
struct EventInfoP;  // the inbox's card of an event

class GameDelegates {
#define EVENT(Event, Raise, ...)              \
    static Signal<__VA_ARGS__>& Event() {     \
        struct Told : Signal<__VA_ARGS__> {}; \
        return state<Told>();                 \
    }                                         \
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
    EVENT(deleteUserDataInvoke, RaiseOnDeleteUserDataInvoke)  // every store forgets what it holds of the player
    EVENT(onNotificationUpdate, RaiseOnUpdateNotification)    // the notification switch was moved

    // Levels
    EVENT(onLevelPanelOpen, RaiseOnLevelPanelOpen)  // the start panel of a level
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
    EVENT(onWatchedAd, RaiseOnWatchedAd)                                 // to its end, for a reward
    EVENT(onRewardedAdStartToLoad, Raise_OnRewardedAdStartToLoad, bool)  // the load began or ended
    EVENT(onRewardedAdLoaded, Raise_OnRewardedAdLoaded, bool)            // or failed to
    EVENT(onBannerAdShow, Raise_OnBannerAdDisplay, bool)
    EVENT(onBannerAdViewRefresh, Raise_OnBannerAdViewRefresh)  // the room that banners leave may have changed

#undef EVENT
};

}  // namespace vantorel
