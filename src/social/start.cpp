#include "social/start.h"

#include "accounts/cloud_save/login_server_read_write_controller.h"
#include "accounts/identity/identity.h"
#include "accounts/screens/sign_in_invitation.h"
#include "accounts/sign_in/sign_in_flow.h"
#include "accounts/sign_in/social_login.h"
#include "connection/cloud.h"
#include "connection/server_outage.h"
#include "core/game_delegates.h"
#include "core/online/internet.h"
#include "core/services/other_players.h"
#include "core/services/purchases.h"
#include "core/session/player_state.h"
#include "engine/base/thread_pool.h"
#include "progression/ending/level_won.h"
#include "records/documents/document_paths.h"
#include "rewards/payout.h"
#include "social/data/all_teams_listener.h"
#include "social/data/all_users.h"
#include "social/data/all_users_listener.h"
#include "social/data/api_handler.h"
#include "social/data/current_team.h"
#include "social/data/current_user.h"
#include "social/data/current_user_data_manager.h"
#include "social/data/load_team_users_from_firebase.h"
#include "social/data/own_progress_listener.h"
#include "social/data/social_signals.h"
#include "social/data/team_module_scriptable.h"
#include "social/data/user_manager.h"
#include "social/friends/game_friends_manager.h"
#include "social/friends/playmates_popup.h"
#include "social/friends/profile_popup.h"
#include "social/script_commands.h"
#include "social/teams/chat/chat_outbox.h"
#include "social/teams/chat/life_request_pause.h"
#include "social/teams/community_popup.h"
#include "social/teams/current_team_chat_manager.h"
#include "social/teams/lives_mail.h"
#include "social/teams/season_pass_gifts.h"
#include "social/teams/team_membership.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/toast_message_controller.h"
#include "ui/widgets/main_tabs.h"

namespace vantorel {
namespace {

struct LoadedPlayers : OtherPlayers {
    bool isLoaded() const override { return APIHandler::IsLoadedUsersAndTeams(); }
    std::vector<int> reachedLevels() const override {
        std::vector<int> levels;
        for (const Player& player : AllUsers::Users().all()) levels.push_back(player->ReachLevel);
        return levels;
    }
};

struct LoadedProfiles : SocialProfiles {
    std::string fbUserIDOf(const std::string& playerId) const override {
        const Player player = AllUsers::GetUserDetail(playerId);
        return player ? player->FBUserID : "";
    }
};

/// The number on the Social tab: open requests, unread messages and lives.
int waitingForThePlayer() {
    const auto& friends = state<GameFriendsManager>();
    return friends.GetRequestToRespondCount() + friends.unreadMessages() + int(state<LifeDocListener>().lives().size());
}

/// A listener to documents keeps the rights of the player who started it.
void stopFollowing() {
    state<AllUsersListener>().stopPersonal();
    state<GameFriendsManager>().ClearManagerData();
    state<LifeDocListener>().stop();
    state<CurrentTeam_ChatManager>().FlusOldChatPanel();
}

/// A guest's record goes with the sign-in, and an account's with its deletion. This device may have listed it itself.
void delistIfDeleted(const std::string& playerId) {
    if (playerId.empty() || !documents()) return;
    documents()->get(lastingHost(), FirebaseDocumentPaths::GetLBUserData(playerId),
                     [playerId](const Reply& reply, const Document& record) {
                         if (!reply || record.exists()) return;
                         AllUsers::Users().remove(playerId);
                         GameDelegates::RaiseOnUpdateLeaderBoardUsers();
                     });
}

void forgetPlayer() {
    stopFollowing();
    delistIfDeleted(CurrentUser::User()->ID);
    CurrentUser::Initialize();
    CurrentTeam::Initialize();
}

/// A new player's record arrives after the sync. A guest has no playmates and no team.
void changePlayer() {
    CurrentTeam::changePlayer();  // what is won before the record arrives is the new player's
    state<OwnProgressListener>().follow();
    if (!CurrentUser::isMe(Identity::saveId()))
        forgetPlayer();
    else if (!Identity::isSignedIn())
        stopFollowing();
}

/// The account ends, so the player leaves the team and all friends as if by hand. A guest can have neither.
Answer<bool> leaveOtherPlayers(const std::string& saveId) {
    if (isSocialOff() || !Identity::isSignedIn()) return Answer(true);
    Answer<bool> done;
    run(lastingHost(), [=]() -> Routine {
        // The player's record goes with the team, and then a server ends the friendships, too.
        co_await TeamMembership::leaveForGood(saveId);
        co_await GameFriendsManager::endAllFriendships(saveId);
        done.give(!documents()->isAway());  // what others have made of their lists must not hold the player back
    });
    return done;
}

/// The record isn't loaded yet if the game started without a connection.
void publishProgress() {
    run(lastingHost(), []() -> Routine {
        if (co_await UserManager::loadCurrentUser()) UserManager::UpdatedUserIfRequire();
        ChatHandler::sendWaitingGifts();
    });
}

/// Follows the documents of a player who has signed in. What is followed already stays as it is.
void followPlayer() {
    state<OwnProgressListener>().follow();
    state<GameFriendsManager>().InitializeGameFriendsManagerData();
    state<LifeDocListener>().ListenLivesMails();
    if (!APIHandler::IsLoadedUsersAndTeams() || isSocialOff()) return;
    state<AllUsersListener>().follow();
    state<AllTeamsListener>().follow();
}

}  // namespace

void startSocial() {
    addSocialCommands();
    provide<OtherPlayers>(std::make_unique<LoadedPlayers>());
    provide<SocialProfiles>(std::make_unique<LoadedProfiles>());
    auto& cloudSave = state<LoginServerReadWriteController>();
    cloudSave.userDocumentDue.listen(
        [](const std::string& saveId) { UserManager::CreateOrUpdateCurrentUserDetails(saveId); });
    cloudSave.addDeletionStep(leaveOtherPlayers);
    cloudSave.addDeletionStep(UserManager::DeleteUserRecord);
    state<SignInFlow>().onUserDocumentWanted.listen([] { UserManager::loadCurrentUser(); });
    state<SignInFlow>().onSocialProfileUnlinked.listen([] { UserManager::clearSocialProfile(); });
    state<SignInFlow>().onPersonForgotten.listen([](const std::string& saveId) {
        playerState<ChatOutbox>().forget(saveId);
        CurrentUserDataManager::forget(saveId);  // it has the name
    });
    state<SocialSignals>().membershipEnded.listen(endPauseAfterRemoval);
    state<ServerOutage>().ended.listen(publishProgress);
    state<InternetConnection>().onConnected.listen(
        [] { state<FirebaseCommonInitilizer>().InitializeFirebaseAgain([](bool) { publishProgress(); }); });
    // The player's other devices must not pay again. The payment may be a part of a larger one that can still fail.
    state<RewardsPaid>().listen([](const RewardSource&, const auto&) {
        if (Identity::isSignedIn()) state<ThreadPool>().post([] { UserManager::UpdatedUserIfRequire(); });
    });
    state<Purchases>().granted.listen([](const Purchase&, const auto&) { UserManager::UpdatedUserIfRequire(); });
    state<LevelWon>().add(LevelWonPlace::UserDocument, [](const WonLevel&) { publishProgress(); });

    GameDelegates::onUpdateLogInStatus().listen(changePlayer);
    GameDelegates::deleteUserDataInvoke().listen(forgetPlayer);
    GameDelegates::onUserDataChaged().listen(followPlayer);
    GameDelegates::onUserDataParsed().listen(followPlayer);
    GameDelegates::onUserDataChaged().listen([] { ChatHandler::sendWaitingGifts(); });
    state<AllUsersListener>().onRemoveCurrentTeam.listen([] { state<CurrentTeam_ChatManager>().FlusOldChatPanel(); });
    state<LoadTeamUsersFromFirebase>().followTopTeams();

    state<MainTabs>().add(MapPage::Social, {.open = [] { return &openPopup<GamePlayMatesPopupController>(); },
                                            .unlockLevel = 10,
                                            .badge = waitingForThePlayer});
    state<MainTabs>().add(
        MapPage::Leaderboard,
        {
            .open = NewComunityPopup::OpenPopup,
            .unlockLevel = 10,
            .onLockedTap = [] { ToastMessageController::ShowToastMessage("It will unlock at level-11"); },
        });
    state<ProfileOpener>().open = [](const Player& player, std::function<void()> opened, std::function<void()> closed) {
        if (const MainTab& community = state<MainTabs>().all().at(MapPage::Leaderboard); community.isLocked())
            community.onLockedTap();
        else if (hasPopup<NewAboutProfilePopup>())
            getPopup<NewAboutProfilePopup>().OpenPopup(player, std::move(opened), std::move(closed));
    };

    auto& invitation = state<SignInInvitationHooks>();
    invitation.avatars = socialScreens().AvtarSpritePicList;
    invitation.frames = socialScreens().AvtarFrameList;
}

}  // namespace vantorel
