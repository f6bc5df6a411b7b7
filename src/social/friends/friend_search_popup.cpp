#include "social/friends/friend_search_popup.h"

#include <algorithm>

#include "core/game_utilities.h"
#include "core/online/internet.h"
#include "engine/scene/game.h"
#include "social/data/all_teams.h"
#include "social/data/all_users.h"
#include "social/data/api_handler.h"
#include "social/data/current_user.h"
#include "social/data/user_manager.h"
#include "social/friends/game_friends_manager.h"
#include "social/friends/helper_functions.h"
#include "social/friends/typed_text.h"
#include "social/teams/loader_controller.h"
#include "ui/language/localization.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {

DEFINE_COMPONENT(FriendsRequestPopupController)

namespace {

/// Also hides the spinner when the search is stopped.
struct Spinner {
    Spinner() { state<LoaderController>().On(); }
    ~Spinner() { state<LoaderController>().Off(); }
    Spinner(const Spinner&) = delete;
    Spinner& operator=(const Spinner&) = delete;
};

}  // namespace

void FriendsRequestPopupController::onCreated() {
    state<GameFriendsManager>().onGameFriendsDataChanged.listen(*this, [this] {
        if (isOpen()) list->showNews([this] { addNewRequests(); });
    });
    NoRecordFound->reconnected = [this] { load(); };
}

void FriendsRequestPopupController::onOpening() {
    inputField->set("");
    UpdateUsers();
    load();
}

Routine FriendsRequestPopupController::load() {
    co_await state<APIHandler>().load();
    state<GameFriendsManager>().InitializeGameFriendsManagerData();
    if (!showsResults_) UpdateUsers();
}

std::vector<std::string> FriendsRequestPopupController::GetCurrentExistedAskToAddUsers() {
    std::vector<std::string> ids;
    for (const GameFriendRequest& request : state<GameFriendsManager>().userGameFriendsData.gameFriendRequests)
        if (!CurrentUser::isMe(request.sentFromUser) && AllUsers::Users().has(request.sentFromUser))
            ids.insert(ids.begin(), request.sentFromUser);
    return ids;
}

void FriendsRequestPopupController::UpdateUsers() {
    showsResults_ = false;
    std::vector<std::string> ids = GetCurrentExistedAskToAddUsers();
    const auto suggested = HelperFunctions::GetNearerUsers(MostShown - int(ids.size()), ids);
    ids.insert(ids.end(), suggested.begin(), suggested.end());
    show(std::move(ids));
    list->scrollTo(0);
}

/// Puts new requests below those that are shown, or the player could accept a stranger in place of a friend.
void FriendsRequestPopupController::addNewRequests() {
    const auto& friends = state<GameFriendsManager>();
    std::vector<std::string> ids = ids_;
    for (const std::string& id : GetCurrentExistedAskToAddUsers()) {
        if (showsResults_ || std::ranges::count(ids, id)) continue;
        const auto last =
            std::find_if(ids.rbegin(), ids.rend(), [&](const auto& each) { return friends.IsUserRequested(each); });
        ids.insert(last.base(), id);
    }
    if (ids == ids_)
        list->refresh();
    else
        show(std::move(ids));
}

void FriendsRequestPopupController::show(std::vector<std::string> ids) {
    ids_ = std::move(ids);
    list->show(ids_, [this](Object& row, int index) {
        const std::string& id = ids_[size_t(index)];
        row.need<FriendsRequest_LbUserDetails>().SetData(AllUsers::GetUserDetail(id), friendRequestType(id));
    });
    NoRecordFound->hasNextStep = showsResults_;  // back to the suggestions
    NoRecordFound->showBelow(*list);
    NoRecordFound->say(showsResults_ && ids_.empty() ? translatable("Nobody was found.")
                                                     : translatable("Try Entering User ID Or Exact User Name"));
}

void FriendsRequestPopupController::FindClick() {
    if (trimmed(inputField->text).empty()) return;
    if (InternetConnection::isStoreOff())
        return ToastMessageController::ShowToastMessage("Please Check your Internet Connection");
    const std::string name = typedText(*inputField);
    searching_.stop();
    if (name.empty())
        UpdateUsers();
    else
        searching_ = find(name);
}

void FriendsRequestPopupController::showSuggestions() {
    searching_.stop();
    inputField->set("");
    UpdateUsers();
}

/// Shows the player with this id first, because others may have it as their name, then loaded players with a similar
/// name, and then those who have exactly this name in the store.
Routine FriendsRequestPopupController::find(std::string name) {
    const Spinner spinner;
    showsResults_ = true;
    std::vector<std::string> found;
    const auto add = [&](const Player& player) {
        if (player && !CurrentUser::isMe(player->ID) && !std::ranges::count(found, player->ID))
            found.push_back(player->ID);
    };
    if (numberIn<int64_t>(name))
        co_await UserManager::GetUserFromServerByID(name);  // a loaded player may have changed since
    add(AllUsers::GetUserDetail(name));
    for (const Player& player : AllUsers::Users().all())
        if (player->DisplayName == name) add(player);
    for (const Player& player : AllUsers::Users().all())
        if (AllTeams::IsSubStringExist(player->DisplayName, name)) add(player);
    const auto loaded = std::ssize(found);
    for (const Player& player : co_await UserManager::GetUsersFromServerByName(name)) add(player);
    // The records have only the first letters of a long name, and a blank may be the last of them. Somebody else may
    // have exactly the name that was typed.
    const std::string shortened = GameUtilities::GetPlayerLoginName(name + " ");
    for (const Player& player : co_await UserManager::GetUsersFromServerByName(shortened)) add(player);
    // Up to half of the places are for the store's answer. Many loaded players may have a similar name.
    const auto mostLoaded = MostShown - std::min(std::ssize(found) - loaded, std::ptrdiff_t(MostShown / 2));
    if (loaded > mostLoaded) found.erase(found.begin() + mostLoaded, found.begin() + loaded);
    if (std::ssize(found) > MostShown) found.resize(MostShown);
    if (found.empty()) ToastMessageController::ShowToastMessage("Try Entering User ID Or Exact User Name");
    show(std::move(found));
    list->scrollTo(0);
}

}  // namespace vantorel
