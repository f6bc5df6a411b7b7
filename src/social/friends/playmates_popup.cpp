/*
 * Builds one long list out of four blocks (friend requests, playmates, social network friends and
 * suggestions) for a signed-in player, and shows a panel to connect to anybody else. Opening draws
 * what is already known, then load() fetches the players, picks the suggestions and draws again.
 * InitView fills entries_, and the list's callbacks read their rows from there by index. News
 * about friends or the sign-in state refreshes the popup while it is open.
 */
#include "social/friends/playmates_popup.h"

#include <algorithm>
#include <utility>

#include "accounts/account_keys.h"
#include "accounts/identity/identity.h"
#include "accounts/sign_in/social_login.h"
#include "core/game_delegates.h"
#include "core/services/login_prompt.h"
#include "core/services/sharing.h"
#include "core/store/sprefs.h"
#include "rewards/claim.h"
#include "social/data/all_users.h"
#include "social/data/api_handler.h"
#include "social/data/current_user.h"
#include "social/data/directory.h"
#include "social/data/sent_time.h"
#include "social/friends/friend_search_popup.h"
#include "social/friends/game_friends_manager.h"
#include "social/friends/helper_functions.h"
#include "social/friends/invite_popup.h"
#include "social/teams/leaderboard_popup.h"
#include "ui/language/localization.h"
#include "ui/popups/get_popup.h"

namespace vantorel {

DEFINE_COMPONENT(GamePlayMatesPopupController)

void GamePlayMatesPopupController::onCreated() {
    // A closed popup ignores the news, since the next signed-in opening draws everything afresh.
    state<GameFriendsManager>().onGameFriendsDataChanged.listen(*this, [this] {
        if (isOpen()) list->showNews([this] { InitView(); });
    });
    noPlaymatesMessage->reconnected = [this] { load(); };
    GameDelegates::onUpdateLogInStatus().listen(*this, [this] {
        if (isOpen()) onOpening();
    });
    // The login popup pays for the first sign-in. Friends are worth some coins on top.
    GameDelegates::onLoginWithFacebook().listen(*this, [this] {
        constexpr int Coins = 100;
        // The exchange comes first, so the login uses up the flag even while the popup is closed.
        // One tap on the connect button therefore pays at most once.
        if (std::exchange(paysConnection_, false) && isOpen())
            claim({.flyFrom = &me->object(), .allowDouble = false, .receipts = {"Social profile"}},
                  {{RewardType::Coin, Coins}}, NoMark);
    });
}

// Also runs when the sign-in state changes under an open popup. Clearing playmates_ drops the row
// order of the last showing, and clearing suggested_ leaves that block out until load() has picked
// again.
void GamePlayMatesPopupController::onOpening() {
    const bool signedIn = Identity::isSignedIn();
    popUpTarget->setActive(signedIn);
    ConnectPanel->setActive(!signedIn);
    suggested_.clear();
    playmates_.clear();
    if (!signedIn) return;
    hasLoaded_ = false;
    // Drawn before load() so that known friends appear at once. hasLoaded_ is still false here,
    // which makes the notice say that the list is loading.
    InitView();
    load();
}

Routine GamePlayMatesPopupController::load() {
    co_await state<APIHandler>().load();  // the notice says so, and the player may go on
    state<GameFriendsManager>().InitializeGameFriendsManagerData();
    // Picked here and not in InitView, which can run many times in one showing and could otherwise
    // swap the suggestions while the player reads them.
    suggested_ = HelperFunctions::GetNearerUsers(maxSuggestedPlayersCount);
    hasLoaded_ = true;
    InitView();
}

// Appends a header and at most `most` players to entries_; an empty block gets no header either.
// With `most` 5, three players give "3/5" and seven give "5/5" with the first five rows.
void GamePlayMatesPopupController::addBlock(const char* title, size_t most, const std::vector<Entry>& players) {
    if (players.empty()) return;
    const size_t shown = std::min(players.size(), most);
    entries_.push_back({GetLocalizedString(title) + "  " + std::to_string(shown) + "/" + std::to_string(most), {}});
    entries_.insert(entries_.end(), players.begin(), players.begin() + ptrdiff_t(shown));
}

void GamePlayMatesPopupController::InitView() {
    const auto& friends = state<GameFriendsManager>();
    entries_.clear();
    me->SetData(CurrentUser::User());

    std::vector<Entry> requests, suggestions, playmates;
    // A sender whose record isn't known yet is left out, and appears on a later redraw once
    // AllUsers has it.
    for (const GameFriendRequest& request : friends.userGameFriendsData.gameFriendRequests)
        if (const Player player = AllUsers::GetUserDetail(request.sentFromUser);
            player && !CurrentUser::isMe(request.sentFromUser))
            requests.push_back({"", player, friendRequestType(request.sentFromUser)});
    // The suggestions stay fixed during a showing, so somebody who has become a friend since then
    // has to be dropped here.
    for (const std::string& id : suggested_)
        if (const Player player = AllUsers::GetUserDetail(id); player && !friends.IsUserFriend(id))
            suggestions.push_back({"", player, friendRequestType(id)});
    // Friends of the social network are skipped because they have a block of their own below.
    std::vector<Player> loaded;
    for (const GameFriend& each : friends.userGameFriendsData.gameFriends)
        if (const Player player = AllUsers::GetUserDetail(each.userID);
            player && !state<facebookLoginScript>().IsFbFriend(each.userID))
            loaded.push_back(player);
    const auto lastActive = [](const Player& player) { return sentTime(player->ID, player->LastUpdateTime); };
    // Sorted by last activity first, then adjusted to the rows of the previous draw. playmates_
    // must be read by keepPlaces before the next line overwrites it.
    sortBestFirst(loaded, lastActive);
    keepPlaces(loaded, playmates_);
    playmates_ = loaded;
    // The rank is the size before the push, so the first row gets 0, the second 1, and so on.
    for (const Player& player : loaded)
        playmates.push_back({"", player, FriendRequestType::Chat, int(playmates.size())});

    std::vector<Entry> socialFriends;
    for (const Player& player : HelperFunctions::getFacebookFriends())
        socialFriends.push_back({"", player, FriendRequestType::Chat, int(socialFriends.size())});

    // Counted before the cut, so that the header tells the real number: eight requests give five
    // rows under "5/8", and three give "3/3".
    const size_t allRequests = requests.size();
    if (allRequests > maxfriendRequestCount) requests.resize(maxfriendRequestCount);

    addBlock(translatable("Friend requests"), allRequests, requests);
    addBlock(translatable("Playmates"), GameFriendsManager::MostFriends, playmates);
    // Passing the block's own size as the limit means that nothing is cut: twelve friends read
    // "12/12".
    addBlock(translatable("Social network friends"), socialFriends.size(), socialFriends);
    addBlock(translatable("Suggestions"), maxSuggestedPlayersCount, suggestions);

    // These callbacks look into entries_ whenever the list calls them, so its order must match the
    // ids handed to show() below. Change entries_ only together with a new show().
    list->patternOf = [this](int index) -> Object& { return patternOf(entries_[size_t(index)]); };
    list->lengthOf = [this](int index) { return patternOf(entries_[size_t(index)]).size.y; };
    std::vector<std::string> ids;
    // A header has no player, so its text serves as its id. That text includes the counts, so the
    // id changes when "3/5" becomes "4/5".
    for (const Entry& entry : entries_) ids.push_back(entry.player ? entry.player->ID : entry.header);
    list->show(std::move(ids), [this](Object& shown, int index) {
        const Entry& entry = entries_[size_t(index)];
        if (entry.player)
            shown.need<FriendsRequest_LbUserDetails>().SetData(entry.player, entry.type, entry.rank);
        else
            shown.need<Text>().text = entry.header;
    });
    // Loading is tested before emptiness, or an opening popup would claim that nobody is here
    // while the players are still on their way.
    noPlaymatesMessage->say(!hasLoaded_ || friends.isLoading() ? translatable("The list of playmates is loading.")
                            : entries_.empty()
                                ? translatable("Nobody is here yet. Find players or invite your friends!")
                                : translatable("Find more playmates and invite them!"));
    noPlaymatesMessage->showBelow(*list);
}

// Must make the same choice as the fill callback in InitView, which expects a player row for an
// entry with a player and a text for the rest.
Object& GamePlayMatesPopupController::patternOf(const Entry& entry) const { return entry.player ? *row : *header; }

void GamePlayMatesPopupController::OnButtonClick_AddMates() { openPopup<FriendsRequestPopupController>(); }
void GamePlayMatesPopupController::OnButtonClick_Invite() { openPopup<InvitePopupController>(); }
void GamePlayMatesPopupController::onButtonClickLeaderboard() { LeaderBoardNewPopupController::OpenPopup(); }
void GamePlayMatesPopupController::onButtonClickConnect() {
    // Decided before the login opens, because the listener in onCreated reads the flag when the
    // login succeeds.
    paysConnection_ = !SPrefs::HasKey(AccountKeys::IsCollectFBReward);
    service<LoginPrompt>().OpenPopup();
}

}  // namespace vantorel
