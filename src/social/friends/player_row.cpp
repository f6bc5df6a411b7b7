/*
 * Fills the row of one player and turns its buttons into requests to GameFriendsManager. SetData
 * sets player, rank and buttons; afterwards signals refresh the player's details through
 * showPlayer. Requests and invitations go through act, which shows the expected outcome at once
 * and puts the buttons back if the answer is no. Until then ActsUnderWay remembers the outcome of
 * a request, so that friendRequestType gives the same one to a list that is filled again.
 * openChatWith first makes a friend of the social network a friend in the game, if necessary.
 */
#include "social/friends/player_row.h"

#include <array>
#include <map>

#include "accounts/identity/identity.h"
#include "accounts/sign_in/social_login.h"
#include "core/game_delegates.h"
#include "core/online/internet.h"
#include "core/waiting.h"
#include "social/data/all_users.h"
#include "social/data/current_user.h"
#include "social/data/team_module_scriptable.h"
#include "social/friends/friend_chat_popup.h"
#include "social/friends/game_friends_manager.h"
#include "social/profiles/about_user_popup.h"
#include "social/teams/loader_controller.h"
#include "ui/language/localization.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {

DEFINE_COMPONENT(FriendsRequest_LbUserDetails)

namespace {
constexpr double FriendshipTimeout = 10;

/// What the player has asked for and the store hasn't answered yet, by the other player's id. Others may fill the rows
/// again meanwhile, and a second tap would ask twice.
struct ActsUnderWay {
    // `before` is the stored state at the tap, `during` what the buttons show until the answer.
    struct Act {
        FriendRequestType before, during;
    };
    std::map<std::string, Act> all;
};

const char* const Failed = translatable("Something Went Wrong ! Please Try Again Later !");

/// The last one may bring the team of an invitation, which then counts as a new message.
std::array<Signal<>*, 3> changesOfPlayers() {
    return {&GameDelegates::onUpdateLeaderBoardUsers(), &state<GameFriendsManager>().onGameFriendshipDataChanged,
            &GameDelegates::onUpdateLeaderBoardTeams()};
}

// The order matters: a friend counts as a friend even if a request is still listed, and the
// player's own request comes before one from the other side.
FriendRequestType storedType(const std::string& userId) {
    const auto& friends = state<GameFriendsManager>();
    if (friends.IsUserFriend(userId)) return FriendRequestType::Chat;
    if (friends.IsAlreadyRequestSent(userId)) return FriendRequestType::RequestSent;
    return friends.IsUserRequested(userId) ? FriendRequestType::AskToAdd : FriendRequestType::Add;
}
}  // namespace

// What was tapped counts only while the stored state is still the one from before the tap. After a
// tap on accept, `before` is AskToAdd and `during` is Accept; as soon as the friends document
// names the friend, the stored state is Chat and wins, even if the answer is still to come.
FriendRequestType friendRequestType(const std::string& userId) {
    const FriendRequestType stored = storedType(userId);
    const auto& acts = state<ActsUnderWay>().all;
    const auto act = acts.find(userId);
    return act != acts.end() && act->second.before == stored ? act->second.during : stored;
}

// True means that the caller must stop; the player has then already been told why.
bool refusesFriends() {
    if (InternetConnection::isStoreOff())
        ToastMessageController::ShowToastMessage("Please Check Your Internet Connection");
    else if (!Identity::isSignedIn())
        ToastMessageController::ShowToastMessage("Please log-In first!");
    else
        return false;
    return true;
}

void openChatWith(const std::string& userId) {
    if (CurrentUser::isMe(userId)) return ToastMessageController::ShowToastMessage("This is You!");
    run(lastingHost(), [userId]() -> Routine {
        auto& friends = state<GameFriendsManager>();
        if (!friends.IsUserFriend(userId)) {
            state<LoaderController>().On();
            // The answer alone isn't enough, since the chat needs the entry in the friends data,
            // which arrives separately. If it doesn't come in time, the checks below show the
            // failure toast.
            if (state<facebookLoginScript>().IsFbFriend(userId) && co_await friends.AddNewGameFriend(userId))
                co_await untilOrAtMost(FriendshipTimeout, [&] { return friends.IsUserFriend(userId); });
            state<LoaderController>().Off();
        }
        // Both are looked up after the waiting, because a signal in between may end the validity
        // of earlier records.
        const GameFriend* const entry = friends.userGameFriendsData.friendOf(userId);
        const GameFriendshipData* const chat = friends.GetGameFriendshipDataWithUser(userId);
        // A friend may have no chat record yet. That is accepted once loading has ended, but not
        // while the record may still be on its way.
        const bool exists = chat || (entry && friends.loading(entry->friendshipUniqueID) == ChatLoading::All);
        if (!exists || !hasPopup<GameFriendChatPopUpController>()) {
            ToastMessageController::ShowToastMessage(Failed);
            co_return;
        }
        // Without a record, the popup gets an empty chat with the friendship's id and both
        // players. `entry` isn't null here, because `exists` without a chat requires it.
        getPopup<GameFriendChatPopUpController>().OnOpenPopUp(
            chat ? *chat : GameFriendshipData{entry->friendshipUniqueID, {CurrentUser::User()->ID, userId}, 0, {}, {}});
    });
}

/// A name without a slogan below it stands in the middle of the row.
void FriendsRequest_LbUserDetails::onWake() {
    top_ = UserName->object().position.y;
    // With a slogan 30 high and a name at 50, the middle is 50 - (15 + 1) = 34.
    middle_ = top_ - (SloganText->object().size.y / 2 + 1);
}

void FriendsRequest_LbUserDetails::onEnable() {
    // Rows listen only while enabled, so onDisable has to leave the same signals that are joined
    // here.
    for (Signal<>* changed : changesOfPlayers()) changed->listen(*this, [this] { showPlayer(); });
}
void FriendsRequest_LbUserDetails::onDisable() {
    for (Signal<>* changed : changesOfPlayers()) changed->leave(*this);
}

void FriendsRequest_LbUserDetails::SetData(const Player& player, FriendRequestType type, int rank) {
    object().setActive(bool(player));  // the player may have deleted the account since the list was made
    if (!player) return;
    userDetail = player;
    showPlayer();

    const auto& medals = socialScreens().RankSpriteList;
    // Ranks count from 0, and a negative one shows neither medal nor number. With three medals,
    // ranks 0 to 2 get a picture and rank 3 gets the text "4".
    const bool hasMedal = rank >= 0 && rank < int(medals.size());
    RankImg->object().setActive(hasMedal);
    if (hasMedal) RankImg->picture = medals[size_t(rank)];
    RankText->text = rank >= 0 && !hasMedal ? std::to_string(rank + 1) : "";
    SetRequestBtns(type);
}

/// The buttons stay, because they already show what the player has just tapped.
void FriendsRequest_LbUserDetails::showPlayer() {
    // A signal may arrive before SetData has given the row a player.
    if (!userDetail) return;
    // If the player is no longer among the loaded ones, the row keeps the last known details.
    if (const Player fresh = AllUsers::GetUserDetail(userDetail->ID)) userDetail = fresh;
    const Player& player = userDetail;
    const TeamModuleScriptable& pictures = socialScreens();
    profilePicture->SetData(player);
    UserName->text = player->DisplayName;
    SloganText->text = player->Slogan;
    UserName->object().position.y = player->Slogan.empty() ? middle_ : top_;
    Level->text = GetLocalizedString("Level {0}", player->ReachLevel);
    Gender->object().setActive(player->Gender == "Male" || player->Gender == "Female");
    Gender->picture = pictures.GetGenderSprite(player->Gender == "Male" ? 1 : 2);
    Online->setActive(AllUsers::IsUserOnline(player->ID));
    FBIcon->setActive(state<facebookLoginScript>().IsFbFriend(player->ID));
    vipTag->setActive(player->IsVIP);

    const auto& friends = state<GameFriendsManager>();
    const GameFriendshipData* const chat = friends.GetGameFriendshipDataWithUser(player->ID);
    const int unread = chat ? friends.unreadMessages(*chat) : 0;
    Notification->setActive(unread > 0);
    MsgCount->text = std::to_string(unread);
}

// Accept and Reject match none of these lines, so all these buttons are hidden while such a
// request is under way.
void FriendsRequest_LbUserDetails::SetRequestBtns(FriendRequestType type) {
    RequestBtn->setActive(type == FriendRequestType::Add);
    AcceptBtn->setActive(type == FriendRequestType::AskToAdd);
    RejectBtn->setActive(type == FriendRequestType::AskToAdd);
    RequestSentBtn->setActive(type == FriendRequestType::RequestSent);
    InviteBtn->setActive(type == FriendRequestType::InviteFBFriend);
    InvitedBtn->setActive(type == FriendRequestType::Invited);
    ChatBtn->setActive(type == FriendRequestType::Chat);
}

// The request has already been started by the caller; this shows `during` and waits for the
// answer. The routine runs on the lasting host, so the toast and the cleanup still happen when the
// row is gone. After success the buttons stay as they are.
void FriendsRequest_LbUserDetails::act(const Answer<bool>& answer, FriendRequestType during, const std::string& toast) {
    SetRequestBtns(during);
    const bool isInvitation = during == FriendRequestType::Invited;
    // Invitations are kept in the manager's `invited` instead, because they don't change the
    // friendship that storedType reads.
    if (!isInvitation) state<ActsUnderWay>().all[userDetail->ID] = {storedType(userDetail->ID), during};
    run(lastingHost(), [answer, isInvitation, toast, row = Ref(this), id = userDetail->ID]() -> Routine {
        const bool done = co_await answer;
        // Must come before friendRequestType below, which would otherwise return `during` again
        // and leave the buttons as if the request were still under way.
        if (!isInvitation) state<ActsUnderWay>().all.erase(id);
        ToastMessageController::ShowToastMessage(done ? toast : Failed);
        if (done) co_return;
        if (isInvitation) state<GameFriendsManager>().invited.erase(id);
        // The row may be gone or may show another player by now, whose buttons must not change.
        if (!row || row->userDetail->ID != id) co_return;
        row->SetRequestBtns(isInvitation ? FriendRequestType::InviteFBFriend : friendRequestType(id));
    });
}

void FriendsRequest_LbUserDetails::requestClick() {
    if (refusesFriends()) return;
    act(state<GameFriendsManager>().SendFriendRequest(userDetail->ID), FriendRequestType::RequestSent,
        translatable("Request sent"));
}
void FriendsRequest_LbUserDetails::acceptClick() {
    if (refusesFriends()) return;
    act(state<GameFriendsManager>().AcceptGameFriendRequest(userDetail->ID), FriendRequestType::Accept,
        translatable("User added"));
}
void FriendsRequest_LbUserDetails::rejectClick() {
    if (refusesFriends()) return;
    act(state<GameFriendsManager>().DeleteGameFriendRequest(userDetail->ID), FriendRequestType::Reject,
        translatable("User removed"));
}
void FriendsRequest_LbUserDetails::InviteClick() {
    if (refusesFriends()) return;
    if (CurrentUser::isMe(userDetail->ID)) return ToastMessageController::ShowToastMessage("It's You!");
    if (AllUsers::CheckIsCurrentTeamID(userDetail->TeamID))
        return ToastMessageController::ShowToastMessage("Already In Team!");
    // Entered before the answer, so that a list filled meanwhile can show the friend as invited.
    // act takes it out again on failure.
    state<GameFriendsManager>().invited.insert(userDetail->ID);
    act(state<GameFriendsManager>().SendTeamInviteToFriend(userDetail->ID), FriendRequestType::Invited,
        translatable("Friend Invited"));
}
void FriendsRequest_LbUserDetails::ChatClick() {
    if (!refusesFriends()) openChatWith(userDetail->ID);
}
void FriendsRequest_LbUserDetails::AboutClick() {
    // The visible chat button serves as the sign that this row shows a friend. All other rows
    // leave the tap to the profile picture.
    if (ChatBtn->active() && hasPopup<AboutUserPopup>())
        getPopup<AboutUserPopup>().open(userDetail);
    else
        profilePicture->OnButtonClick();
}

}  // namespace vantorel
