/*
 * Connects the season passes to the timed events by passing the event's calls on to the shared
 * handler. Prize and opening concern the default pass alone, while arrival and the end of the
 * event go to the handler as a whole.
 */
#include "events/seasonpass/season_pass_event.h"

#include "events/framework/event_ui_button.h"
#include "events/seasonpass/season_pass_buttons.h"
#include "events/seasonpass/season_pass_controller_handler.h"
#include "events/seasonpass/season_pass_screens.h"

namespace vantorel {

bool SeasonPassEvent::hasPrize() const {
    return state<SeasonPassControllerHandler>().GetDefaultController().IsAnyRewardClaimable();
}

void SeasonPassEvent::open() { openSeasonPass(state<SeasonPassControllerHandler>().GetDefaultController()); }

void SeasonPassEvent::StartThisEvent() {
    state<SeasonPassControllerHandler>().arrive();
    TimedEvent::StartThisEvent();
    if (!button()) return;
    button()->SetOnClick([this] {
        // Looked up at the click, because the group may not exist then.
        if (SeasonPassButtonGroup::instance) SeasonPassButtonGroup::instance->toggle(button()->object());
    });
}

void SeasonPassEvent::ended() { state<SeasonPassControllerHandler>().OnSeasonPassEnded(); }

}  // namespace vantorel
