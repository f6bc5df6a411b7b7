/*
 * Works out how long the player must wait before asking for lives again, and switches a button
 * between asking and waiting. The rest is the time of the last request plus the length of the
 * pause, minus now. beginPause saves that time, while a request still on its way gets it from the
 * outbox. In a team, noteLivesOfTeam has to run before the request, because endPauseAfterRemoval
 * measures from its count whether the pause may be dropped.
 */
#include "social/teams/chat/life_request_pause.h"

#include <algorithm>
#include <string>

#include "core/game_utilities.h"
#include "core/session/player_state.h"
#include "core/store/save_key.h"
#include "core/store/sprefs.h"
#include "core/time/base_timer.h"
#include "records/chat/chat_payloads.h"
#include "records/players/published_field.h"
#include "social/data/current_user.h"
#include "social/data/user_manager.h"
#include "social/friends/game_friends_manager.h"
#include "social/teams/chat/chat_outbox.h"
#include "social/teams/team_keys.h"

namespace vantorel {
namespace {

SAVE_KEY_NAMED(LastPrivateRequest, "AskHeart_TimerPrivateChat")  // to any playmate, in ticks

struct Pause {
    const Published<int64_t> last;
    const Span length;
    std::string (*const text)(Span);
};
/// In a busy chat, messages are hours ahead.
PublishedRules latest(const char* key) {
    return {.key = key, .merges = greater, .mostAhead = Span::days(1), .endsWithPlayer = true};
}

const Pause afterTeamRequest{Published<int64_t>(TeamKeys::AskHeart_Timer, latest("TeamLifeTime")), Span::days(1),
                             BaseTimer::clockText};
const Pause afterPrivateRequest{Published<int64_t>(LastPrivateRequest, latest("PlaymateLifeTime")),
                                Span::minutes(GameFriendsManager::heartRequestRestTimeInMinutes), BaseTimer::text};

const Published<int64_t> lostRequest(TeamKeys::LostLifeRequest, latest(TeamKeys::LostLifeRequest));

const Pause& pauseOf(ChatKind chat) { return chat == ChatKind::Private ? afterPrivateRequest : afterTeamRequest; }

// A missing or unreadable number counts as 0, which restOfPause takes for no request at all.
int64_t savedTicks(const PublishedField& date) {
    return numberIn<int64_t>(SPrefs::GetString(date.saveKey)).value_or(0);
}

/// The device's clock may be wrong, so only its differences count.
Date dateOf(int64_t sentTime) {
    // A request sent 90 seconds before unixNow() gets the date 90 seconds before Now(), however
    // far apart the two clocks are.
    return GameUtilities::Now() - Span::seconds(double(UserManager::unixNow() - sentTime));
}

}  // namespace

Span restOfPause(ChatKind chat) {
    const Pause& pause = pauseOf(chat);
    Date last{savedTicks(pause.last)};
    // endPauseAfterRemoval marks a request as lost by copying its time. A newer request has
    // another time, so its pause counts again.
    if (chat == ChatKind::Team && last.ticks == savedTicks(lostRequest)) last = {};
    if (const auto sent = playerState<ChatOutbox>().lifeRequestOnItsWay(chat)) last = std::max(last, dateOf(*sent));
    // A later time comes from a device whose clock was wrong.
    if (last.ticks <= 0 || last > GameUtilities::Now() + Span::days(1)) return {};
    // With a pause of a day, a request made 20 hours ago leaves 4 hours. After 25 hours the result
    // is minus one hour, so showPause tests for more than zero.
    return last + pause.length - GameUtilities::Now();
}

void beginPause(ChatKind chat, int64_t sentTime) {
    SPrefs::SetString(pauseOf(chat).last.saveKey, std::to_string(dateOf(sentTime).ticks));
    UserManager::UpdatedUserIfRequire();
}

void noteLivesOfTeam() { SPrefs::SetInt(TeamKeys::LivesBeforeRequest, CurrentUser::User()->Request); }

/// The store takes only one more request on a day.
void endPauseAfterRemoval() {
    const LBUserDetail& me = *CurrentUser::User();
    if (Date{savedTicks(lostRequest)} + Span::days(1) > GameUtilities::Now()) return;
    // Once Request has grown by the full total, the request has served its purpose and the pause
    // stays, even after a removal.
    const int received = me.Request - SPrefs::GetInt(TeamKeys::LivesBeforeRequest);
    if (!me.IsUserRemovedBytheLeader.empty() && received < LifeRequest().total)
        SPrefs::SetString(TeamKeys::LostLifeRequest, SPrefs::GetString(TeamKeys::AskHeart_Timer));
}

Routine showPause(const Mortal& /*host*/, ChatKind chat, LifeRequestButton button) {
    while (true) {
        const Span rest = restOfPause(chat);
        const bool waits = rest.ticks > 0;
        button.ask->setActive(!waits);
        button.wait->setActive(waits);
        if (waits) button.time->text = pauseOf(chat).text(rest);
        // Asking anew each second also brings the button back when a request on its way fails and
        // leaves the outbox.
        co_await realSeconds(1);
    }
}

}  // namespace vantorel
