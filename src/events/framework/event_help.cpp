/*
 * Fills the help overlay from a calendar row and places it on the popup layer. The short open()
 * reads the dates from the row's timer and passes them to the long one, which creates the overlay,
 * fills it and then shows the hint.
 */
#include "events/framework/event_help.h"

#include "engine/loading/scenes.h"
#include "engine/scene/world.h"
#include "engine/ui/image.h"
#include "events/framework/week_monthly_event_timer.h"
#include "ui/hints/hint_info.h"
#include "ui/language/localization.h"

namespace vantorel {

DEFINE_COMPONENT(EventHelp)

void EventHelp::open(const CalendarRow& row) {
    const WeekMonthlyEventTimer timer(row);
    open(row, timer.GetEventStartDateTime(), timer.GetEventEndDateTime());
}

void EventHelp::open(const CalendarRow& row, Date start, Date end) {
    Object* layer = world().scene().find("Popups");
    // Nothing happens in a scene without this layer, or while a help overlay is already on it.
    if (!layer || layer->find("EventHelp")) return;
    Object& overlay = create("events/help", *layer, "EventHelp");
    overlay.need<EventHelp>().show(row);
    auto& hint = overlay.need<HintInfo>();
    hint.SetTime(start.text(), end.text());
    hint.ShowHint(true);
}

void EventHelp::show(const CalendarRow& row) {
    title->text = GetLocalizedString(row.title);
    const auto fill = [&](size_t index, const PictureName& picture, const std::string& text) {
        callouts.at(index)->need("Picture").need<Image>().picture = picture;
        callouts.at(index)->need("Words").need<Text>().text = GetLocalizedString(text);
    };
    fill(0, row.icon, row.goal.empty() ? row.news : row.goal);
    // Stops at the end of the shorter list, which keeps at() in range: with three callouts, a
    // fourth help is left out.
    for (size_t i = 0; i < row.helps.size() && i < callouts.size(); i++)
        fill(i, row.helps[i].picture, row.helps[i].text);
}

}  // namespace vantorel
