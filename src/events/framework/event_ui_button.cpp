/*
 * Connects a map button to its TimedEvent. show binds the event and its popup and makes the first
 * update; InitMe then reads the event's current state again at each call. A tap goes to the event
 * or to the replacement action. In the arrival queue, the button opens the popup if the event
 * wants it and holds its turn until the visit ends.
 */
#include "events/framework/event_ui_button.h"

#include <utility>

#include "core/game_utilities.h"
#include "events/framework/timed_event.h"
#include "ui/language/localization.h"
#include "ui/popups/open_popup_container.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

DEFINE_COMPONENT(EventUIButton)

namespace {

constexpr int FirstPlace = 100;  // the buttons of other features stand above

}  // namespace

void EventUIButton::show(TimedEvent& event, Object& popup) {
    event_ = &event;
    popup_ = &popup;
    const CalendarRow& row = event.row();
    ButtonImage->picture = row.icon;
    tickets->rewardTypes = row.tickets;
    // The calendar's order is kept below the other features: place 3 gives 103.
    place->order = FirstPlace + state<GameCalendar>().placeOf(row);
    place->setColour(row.colour);
    // The signal reports every popup that opens, so the listener picks out its own.
    state<PopupEvents>().opened.listen(*this, [this](const PopOpenCloseAnim& opened) {
        if (event_ && &opened.object() == popup_) event_->timer().IsOpenOnceCalled();
    });
    InitMe();
}

void EventUIButton::InitMe() {
    if (!event_) return;
    object().setActive(event_->isShown());
    if (!object().active()) return;
    const std::string timeLeft = event_->timeLeft();
    ButtonTimerText->text = timeLeft.empty() ? GetLocalizedString(event_->row().title) : timeLeft;
    NotificationObject->setActive(event_->hasPrize());
    const std::string dot = event_->dotText();
    // An event without an end for its current run counts down to the end of its timer.
    const Date end = event_->runEnd().value_or(event_->timer().GetEventEndDateTime());
    const bool isUrgent = end - GameUtilities::Now() < Span::days(1);
    // A plain "!" is written only on the last day: with 30 hours left the dot stays blank, with 20
    // it shows the mark. Other texts, such as a number, are always written.
    NotificationObject->need("Mark").need<Text>().text = dot == "!" && !isUrgent ? "" : dot;
    rim->amount = event_->rim();
    badge->text = event_->badgeText();
    const PictureName picture = event_->badgePicture();
    badgePicture->object().setActive(!picture.empty());
    if (!picture.empty()) badgePicture->picture = picture;
    badge->object().parent()->setActive(!badge->text.empty() || !picture.empty());
}

void EventUIButton::Click() {
    if (!event_) return;
    if (onClick_)
        event_->timer().UnlockedBtnClick(onClick_);
    else
        event_->tap();
}

// ---- opening by itself

std::string EventUIButton::GetEventCode() const { return event_ ? event_->row().code : std::string(); }

void EventUIButton::InitialPanelOpenCall(std::function<void()> closeCallback) {
    EventBasePanelInitialzer::InitialPanelOpenCall(std::move(closeCallback));
    OpenPanel();
    if (event_ && event_->wantsToOpen()) event_->open();
    // Checked after open, which may not have led to a visit. One of the two branches must close
    // the panel, or the turn would never end.
    if (event_ && event_->isVisited())
        giveTurnBackAfter(*event_);
    else
        ClosePanel();
}

/// The event is the host, because the button may disappear while its popup is open.
void EventUIButton::giveTurnBackAfter(TimedEvent& visited) {
    run(visited, [&visited, self = Ref(this)]() -> Routine {
        co_await until([&visited] { return !visited.isVisited(); });
        if (self) self->ClosePanel();
    });
}

const PopOpenCloseAnim* EventUIButton::ownPopup() const { return popup_ ? popup_->get<PopOpenCloseAnim>() : nullptr; }

}  // namespace vantorel
