/*
 * Lets the events of a sequence take turns by rewriting their days in the calendar. CheckSequence
 * reads the stored index and window to keep the current event or move on to the next, and picks a
 * first one when nothing is stored. begin stores a new turn, and reschedule gives the current
 * event its days and the others different ones.
 */
#include "events/framework/sequence_event_controller.h"

#include <algorithm>

#include "core/game_utilities.h"
#include "core/store/save_key.h"
#include "core/store/sprefs.h"

namespace vantorel {
namespace {

SAVE_KEYS(ActiveSequenceIndexKey, ActiveSequenceWindow)  // the window is its start and its end, in ticks

CalendarRow daysOf(const SequenceEventClass& event) {
    CalendarRow row;
    row.timerType = TimerType::Weekly;
    row.StartDay = event.StartDay;
    row.EndDay = event.EndDay;
    return row;
}

int lengthOf(const SequenceEventClass& event) {
    // Both days count, so Monday to Wednesday is 3. A span over the end of the week comes out as 0
    // or less and gets 7 added: Saturday to Monday is 1 - 6 + 1 = -4, thus 3.
    const int days = int(event.EndDay) - int(event.StartDay) + 1;
    return days > 0 ? days : days + 7;
}

}  // namespace

void SequenceEventController::CheckSequence() {
    SequenceIndex = -1;
    if (SequenceEventDays.empty()) return;
    const Date today = GameUtilities::Now().midnight();
    // Weekdays count from Sunday as 0. On a Monday this is a full week ahead, on a Sunday the next
    // day.
    const Date nextMonday = today + Span::days(7 - (int(today.weekday()) + 6) % 7);
    const auto withIndex = [&](int index) {
        return std::ranges::find(SequenceEventDays, index, &SequenceEventClass::SequnceIndex);
    };

    if (!SPrefs::HasKey(ActiveSequenceIndexKey)) {
        const auto running = std::ranges::find_if(SequenceEventDays, [&](const SequenceEventClass& event) {
            return windowAround(daysOf(event), today).has_value();
        });
        const auto& first = running == SequenceEventDays.end() ? SequenceEventDays.front() : *running;
        // An event whose usual days include today keeps its whole window, even if that began
        // earlier. Otherwise the first of the list starts today.
        if (const auto window = windowAround(daysOf(first), today)) return begin(first, window->start, window->end);
        return begin(first, today, std::min(today + Span::days(lengthOf(first)), nextMonday));
    }

    const int index = SPrefs::GetInt(ActiveSequenceIndexKey);
    const auto current = withIndex(index);
    if (current == SequenceEventDays.end()) return;
    const std::string stored = SPrefs::GetString(ActiveSequenceWindow);
    // Without a space, the end reads as 0, so the window counts as over and the next event begins.
    const size_t space = std::min(stored.find(' '), stored.size());
    const Date start{numberIn<int64_t>(stored.substr(0, space)).value_or(0)};
    const Date end{numberIn<int64_t>(stored.substr(std::min(space + 1, stored.size()))).value_or(0)};
    // The end is the midnight after the last day, so it no longer belongs to the window.
    if (today < end) {
        SequenceIndex = index;
        return reschedule(*current, start, end);
    }
    // After the last event the sequence starts again at index 0: with indexes 0 to 2, 3 % 3 is 0.
    // This needs the highest index at the back of the list and no holes, since a missing index
    // starts nothing.
    const auto next = withIndex((index + 1) % (SequenceEventDays.back().SequnceIndex + 1));
    if (next != SequenceEventDays.end()) begin(*next, today, std::min(today + Span::days(lengthOf(*next)), nextMonday));
}

void SequenceEventController::begin(const SequenceEventClass& event, Date start, Date end) {
    SequenceIndex = event.SequnceIndex;
    SPrefs::SetInt(ActiveSequenceIndexKey, SequenceIndex);
    SPrefs::SetString(ActiveSequenceWindow, std::to_string(start.ticks) + " " + std::to_string(end.ticks));
    reschedule(event, start, end);
}

/// The others start after the current one. If it lasts until Sunday, they have no day left in this week.
void SequenceEventController::reschedule(const SequenceEventClass& current, Date start, Date end) const {
    auto& calendar = state<GameCalendar>();
    const Weekday last = (end - Span::days(1)).weekday();
    for (const SequenceEventClass& event : SequenceEventDays) {
        if (event.event == current.event)
            calendar.reschedule(event.event, start.weekday(), last);
        else if (last == Weekday::Sunday)
            calendar.reschedule(event.event, Weekday::Saturday, Weekday::Monday);
        else
            calendar.reschedule(event.event, end.weekday(), Weekday::Sunday);
    }
}

}  // namespace vantorel
