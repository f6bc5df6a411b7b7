#include "events/news/start_news.h"

#include "events/framework/calendar.h"
#include "events/news/news_feed.h"
#include "events/seasonpass/season_pass_controller_handler.h"
#include "events/seasonpass/season_pass_screens.h"
#include "social/friends/game_friends_manager.h"
#include "social/friends/playmates_popup.h"
#include "ui/language/localization.h"
#include "ui/popups/get_popup.h"

namespace vantorel {

void startNews() {
    const auto pass = []() -> SeasonPassController& {
        return state<SeasonPassControllerHandler>().GetDefaultController();
    };
    const CalendarRow& row = state<GameCalendar>().row("CookPass");
    state<NewsFeed>().add({.EventName = row.id,
                           .Name = row.title,
                           .Description = row.news,
                           .ClaimDescription = row.claim,
                           .Icon = row.icon,
                           .checkIsActiveEvent = [pass] { return pass().IsSeasonPassPeriodActive(); },
                           .checkEventClaim = [pass] { return pass().IsAnyRewardClaimable(); },
                           .EventUnlockedClick = [pass] { openSeasonPass(pass()); }});
    state<NewsFeed>().add({.EventName = "FriendRequests",
                           .Name = translatable("Friend requests"),
                           .Description = translatable("Somebody wants to be your friend"),
                           .Icon = "icon_friends",
                           .checkIsActiveEvent = [] { return state<GameFriendsManager>().HasPendingRequest(); },
                           .EventUnlockedClick = [] { openPopup<GamePlayMatesPopupController>(); }});
}

}  // namespace vantorel
