/*
 * Connects the inbox with the map, the events, the login and the friends, so that letters and
 * cards gather before the popup exists. startInbox may run once only, because MapFeatures::add
 * throws for a name already taken.
 */
#include "engagement/inbox/start_inbox.h"

#include "core/game_delegates.h"
#include "engagement/inbox/inbox_handler.h"
#include "engagement/inbox/inbox_panel_controller.h"
#include "engagement/inbox/script_commands.h"
#include "engagement/map_features.h"
#include "events/news/news_feed.h"
#include "social/data/all_users.h"
#include "social/friends/game_friends_manager.h"
#include "social/name_in_sentence.h"
#include "ui/language/localization.h"

namespace vantorel {
namespace {

void noteRequest(const GameFriendRequest& request) {
    const Player player = AllUsers::GetUserDetail(request.sentFromUser);
    if (!player) return;
    // The function beside the letter tells whether the request is still open. It holds a copy of
    // the ID and doesn't depend on the local player.
    state<InboxHandler>().AddMessage(
        {.messageText = GetLocalizedString("<size=52>Friend Request</size>\n{0} Sent you a Friend Request!\nGo to "
                                           "Playmates Tab To Respond Now!",
                                           nameInSentence(player->DisplayName))},
        [id = player->ID] { return state<GameFriendsManager>().IsUserRequested(id); });
}

void arrive() {
    state<InboxHandler>().payNotedClaims();
    NewsFeed::SetNotificationKey(!state<NewsFeed>().rewards().empty());
}

}  // namespace

void startInbox() {
    state<MapFeatures>().add("Inbox", {.hasPrize = NewsFeed::IsNotificationAvailable, .arrived = arrive});
    GameDelegates::onEventUpdate().listen(
        [](const EventInfoP& info) { state<InboxEventCards>().OnEventDataUpdate(info); });
    // The letters belong to one account, so a change of login empties them.
    GameDelegates::onUpdateLogInStatus().listen([] { state<InboxHandler>().clear(); });
    state<GameFriendsManager>().onRequestReceived.listen(noteRequest);
    addInboxCommands();
}

}  // namespace vantorel
