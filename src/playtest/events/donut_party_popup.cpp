/*
 * Shows the event's chests on a progress bar and hands taps to the event. It keeps no progress
 * itself but reads the event anew at each refresh.
 */
#include "engine/scene/game.h"
#include "events/framework/event_progress.h"
#include "playtest/events/donut_party.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

class DonutPartyPopup : public PopOpenCloseAnim {
    COMPONENT_FROM(DonutPartyPopup, PopOpenCloseAnim, progress)

    Ref<EventProgress> progress;

    void onCreated() override {
        progress->claimTapped.listen(*this, [this](int) {
            // The tapped index is ignored, because the event itself picks the next chest in order.
            event().openChest(progress->label->object());
            refresh();
        });
    }
    void onOpening() override { refresh(); }

private:
    // The event must have been added before the popup opens.
    static DonutParty& event() { return *state<StartChecks>().find<DonutParty>(); }
    void refresh() { progress->show(event().chests(), event().record().served); }
};

DEFINE_COMPONENT(DonutPartyPopup)

}  // namespace vantorel
