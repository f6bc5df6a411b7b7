/*
 * Keeps a badge with the number of friend requests in step with the friends manager: it draws once
 * on waking and again after each change that the manager announces.
 */
#include "social/friends/request_counter.h"

#include "engine/scene/game.h"
#include "social/friends/game_friends_manager.h"

namespace vantorel {

DEFINE_COMPONENT(GameFriendRequestNotificationCounter)

void GameFriendRequestNotificationCounter::onWake() {
    state<GameFriendsManager>().onGameFriendsDataChanged.listen(*this, [this] { RefreshUI(); });
    RefreshUI();
}

void GameFriendRequestNotificationCounter::RefreshUI() {
    const int waiting = state<GameFriendsManager>().GetRequestToRespondCount();
    counterParent->setActive(waiting > 0);
    counterText->text = std::to_string(waiting);
}

}  // namespace vantorel
