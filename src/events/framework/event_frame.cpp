/*
 * Finds its event once, on waking, and paints the popup from that event's row. The title is set
 * again when the language changes, while the countdown is read anew in each frame and needs no
 * listener.
 */
#include "events/framework/event_frame.h"

#include "engine/scene/game.h"
#include "events/framework/timed_event.h"
#include "ui/language/localization.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

DEFINE_COMPONENT(EventFrame)

namespace {

// The ribbon never gets the frame's own colour: Coral gives Teal, for example, and a colour
// without a case gives Coral.
ColourRow ribbonOn(ColourRow frame) {
    switch (frame) {
        case ColourRow::Teal:
            return ColourRow::Gold;
        case ColourRow::Coral:
            return ColourRow::Teal;
        case ColourRow::Gold:
            return ColourRow::Violet;
        default:
            return ColourRow::Coral;
    }
}

}  // namespace

void EventFrame::onWake() {
    const auto* popup = object().getInParents<PopOpenCloseAnim>();
    const std::string id = popup ? popup->object().id() : object().id();
    event_ = timedEvent(event.empty() ? id : event);
    // Without an event the template keeps its own look, and showHelp() and onUpdate() do nothing.
    // showTitle() has no such check, so it must be called only after this line.
    if (!event_) return;
    const CalendarRow& row = event_->row();
    object().need<Image>().picture = inColours("panel_popup", row.colour, ColourRow::Coral);
    ribbon->picture = inColours("panel_ribbon", ribbonOn(row.colour), ColourRow::Coral);
    if (stage) stage->picture = inColours("panel_card#normal", row.colour, ColourRow::Paper);
    if (picture) picture->picture = row.icon;
    title->outline = outlineOf(ribbonOn(row.colour));
    showTitle();
    state<LocalizationManager>().LanguageChanged.listen(*this, [this] { showTitle(); });
}

void EventFrame::showTitle() { title->text = GetLocalizedString(event_->row().title); }

void EventFrame::showHelp() {
    if (event_) event_->explain();
}

void EventFrame::onUpdate(float) {
    if (event_) time->text = event_->timeLeft();
}

}  // namespace vantorel
