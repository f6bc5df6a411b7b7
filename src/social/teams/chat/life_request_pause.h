// After a request for lives, the player waits until the next one on all devices: a day after a request to the team, and
// half an hour after one to a playmate.
//
//     timer_ = showPause(*this, ChatKind::Team, {AskHeartBtn, WaitAskHeartBtn, AskHeartTimertext});
#pragma once
#include <cstdint>

#include "core/vantorel.h"
#include "engine/base/date.h"
#include "engine/scene/routine.h"
#include "engine/ui/text.h"
#include "social/teams/chat/shown_messages.h"

namespace vantorel {

/// Returns how long the player still waits. It isn't above 0 when the player may ask.
Span restOfPause(ChatKind);
/// The store has the request that was sent at this time, in Unix seconds.
void beginPause(ChatKind, int64_t sentTime);

/// Call it when the player is about to ask the team.
void noteLivesOfTeam();
/// Call it when the player isn't in the team any more. A removal by the leader also deletes the request for lives. If
/// it still waited for some, the player may ask again at once.
void endPauseAfterRemoval();

struct LifeRequestButton {
    Ref<Object> ask, wait;  // the second takes the place of the first during the pause
    Ref<Text> time;
};
/// Shows the button or the rest of the pause, as long as the host runs.
Routine showPause(const Mortal& host, ChatKind, LifeRequestButton);

}  // namespace vantorel
