/*
 * Lists the playmates who could be invited to the player's team, filtered by a typed search.
 * Opening, searching and news from the friends manager all end in show(), which gathers the
 * candidates anew, keeps the matches in ids_ and fills the rows from there. Whether a row is
 * marked as invited comes from the manager's invited set.
 */
#include "social/friends/team_invite_popup.h"

#include <algorithm>

#include "engine/scene/game.h"
#include "social/data/all_teams.h"
#include "social/data/all_users.h"
#include "social/data/current_user.h"
#include "social/friends/friend_search_popup.h"
#include "social/friends/game_friends_manager.h"
#include "social/friends/helper_functions.h"
#include "social/friends/player_row.h"
#include "social/friends/typed_text.h"
#include "ui/language/localization.h"
#include "ui/popups/get_popup.h"

namespace vantorel {

DEFINE_COMPONENT(FriendsInviteToTeamPopUpController)

std::vector<std::string> FriendsInviteToTeamPopUpController::GetCurrentExistedAddedUsers() {
    std::vector<std::string> ids;
    const auto add = [&](const Player& player) {
        // Skips players who aren't loaded and those with the same team. The search for the id
        // keeps a person who is a friend in both networks from getting two rows.
        if (player && player->TeamID != CurrentUser::User()->TeamID && !std::ranges::count(ids, player->ID))
            ids.push_back(player->ID);
    };
    for (const GameFriend& each : state<GameFriendsManager>().userGameFriendsData.gameFriends)
        add(AllUsers::GetUserDetail(each.userID));
    for (const Player& player : HelperFunctions::getFacebookFriends()) add(player);
    return ids;
}

void FriendsInviteToTeamPopUpController::onCreated() {
    state<GameFriendsManager>().onGameFriendsDataChanged.listen(*this, [this] {
        // Repeats the last search, so that news doesn't throw away what the player has filtered.
        if (isOpen()) list->showNews([this] { show(search_); });
    });
}

void FriendsInviteToTeamPopUpController::onOpening() {
    state<GameFriendsManager>().InitializeGameFriendsManagerData();
    state<GameFriendsManager>().invited.clear();
    inputField->set("");
    // Not through FindClick, since typedText shows a toast for an empty field.
    show("");
}

void FriendsInviteToTeamPopUpController::FindClick() { show(typedText(*inputField)); }

void FriendsInviteToTeamPopUpController::findPlayers() { openPopup<FriendsRequestPopupController>(); }

void FriendsInviteToTeamPopUpController::show(const std::string& search) {
    // The listener passes search_ itself. Assigning a string to itself changes nothing.
    search_ = search;
    ids_ = GetCurrentExistedAddedUsers();
    std::erase_if(ids_, [&](const std::string& id) {
        return !containsIgnoringCase(id, search) &&
               !containsIgnoringCase(AllUsers::GetUserDetail(id)->DisplayName, search);
    });
    list->show(ids_, [this](Object& row, int index) {
        const std::string& id = ids_[size_t(index)];
        const bool isInvited = state<GameFriendsManager>().invited.contains(id);
        row.need<FriendsRequest_LbUserDetails>().SetData(
            AllUsers::GetUserDetail(id), isInvited ? FriendRequestType::Invited : FriendRequestType::InviteFBFriend);
    });
    NoRecordFound->showBelow(*list);
    // Loading is asked first, since an empty list means little until the playmates have arrived.
    NoRecordFound->say(state<GameFriendsManager>().isLoading() ? translatable("The list of playmates is loading.")
                       : ids_.empty()
                           ? translatable("None of your playmates can join. Find more playmates and invite them!")
                           : translatable("Find more playmates and invite them!"));
}

}  // namespace vantorel
