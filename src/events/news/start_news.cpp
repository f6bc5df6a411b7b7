/*
 * Registers one entry that shows in the news as long as a friend request is pending; a tap on it
 * opens the playmates popup.
 */
#include "events/news/start_news.h"

#include "engine/scene/game.h"
#include "events/news/news_feed.h"
#include "social/friends/game_friends_manager.h"
#include "social/friends/playmates_popup.h"
#include "ui/language/localization.h"
#include "ui/popups/get_popup.h"

namespace vantorel {

void startNews() {
    // Without checkEventClaim the entry counts as having no reward, so it stays out of the rewards
    // list.
    state<NewsFeed>().add({.EventName = "FriendRequests",
                           .Name = translatable("Friend requests"),
                           .Description = translatable("Somebody wants to be your friend"),
                           .Icon = "icon_friends",
                           .checkIsActiveEvent = [] { return state<GameFriendsManager>().HasPendingRequest(); },
                           .EventUnlockedClick = [] { openPopup<GamePlayMatesPopupController>(); }});
}

}  // namespace vantorel
