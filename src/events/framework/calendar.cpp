/*
 * Loads, checks and looks up the rows of the event calendar. Rows pass through add, which rejects
 * bad ones, and are then found by id or by save key. update brings the save in line with them.
 */
#include "events/framework/calendar.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

#include "core/game_utilities.h"
#include "engine/assets/resource.h"
#include "engine/base/guard.h"
#include "events/framework/check_event_activate_deactivate.h"

namespace vantorel {
namespace {

struct CalendarFile {
    std::vector<Data> events;
    RECORD(CalendarFile, events)
};

/// Looks for a day in any month of the next four years, which include a leap year.
bool runsEver(const CalendarRow& row) {
    const Date now = GameUtilities::Now();
    // 4 * 366 is 1464 days, a little more than the 1461 of four years with a leap day. The search
    // ends at the first day with a window.
    for (int day = 0; day < 4 * 366; day++)
        if (windowAround(row, now + Span::days(day))) return true;
    return false;
}

}  // namespace

void GameCalendar::load(const std::string& file) {
    const auto& events = resource<CalendarFile>(file).events;
    // Each row has its own guard, so one bad row doesn't stop those after it. Messages count
    // events from 1.
    for (size_t i = 0; i < events.size(); i++)
        guard("data/" + file + ".xml, event " + std::to_string(i + 1),
              [&] { add(fromData<CalendarRow>(events[i], {.strict = true})); });
}

void GameCalendar::add(CalendarRow row) {
    // All checks come before the first change, so a rejected row leaves no trace in either list.
    if (row.id.empty()) throw DataError("it has no id");
    if (find(row.id)) throw DataError("another event has the id " + row.id);
    if (!runsEver(row)) throw DataError(row.id + " never runs");
    if (row.key.empty()) row.key = row.id;
    if (const auto name = enumOf<EventCalenderName>(row.id)) {
        row.EventName = *name;
        state<EventCalendars>().eventList.push_back(row);
    }
    // Moving the row empties it, so this must stay the last use.
    rows_.push_back(std::move(row));
}

void GameCalendar::update() const {
    using Registry = CheckEventActivateDeActivate;
    for (const CalendarRow& row : rows_) {
        Registry::saveCalendar(row.key);
        if (!Registry::IsEventUnlocked(row.key)) Registry::DeleteEventKeys(row.key, true, true);
        // DeleteEventKeys also removes the running status, so the status has to be written after
        // it.
        Registry::SetRunningStatus(row.key, Registry::IsEventUnlockedAndActive(row.key));
    }
}

const CalendarRow* GameCalendar::find(const std::string& id) const {
    const auto found = std::ranges::find(rows_, id, &CalendarRow::id);
    return found == rows_.end() ? nullptr : &*found;
}

const CalendarRow* GameCalendar::findKey(const std::string& key) const {
    const auto found = std::ranges::find(rows_, key, &CalendarRow::key);
    return found == rows_.end() ? nullptr : &*found;
}

const CalendarRow& GameCalendar::row(const std::string& id) const {
    if (const CalendarRow* found = find(id)) return *found;
    throw std::logic_error("the calendar has no event '" + id + "'");
}

const CalendarRow& GameCalendar::enter(const std::string& id) {
    // row() throws for an unknown id, so placeOf gets a row that exists. The index then leads to
    // the changeable entry.
    CalendarRow& entered = rows_.at(size_t(placeOf(row(id))));
    entered.isInGame = true;
    return entered;
}

void GameCalendar::reschedule(const std::string& id, Weekday first, Weekday last) {
    CalendarRow& moved = rows_.at(size_t(placeOf(row(id))));
    // Setting the type makes the weekdays count for a row that had another timer too. Its dates
    // stay as they were.
    moved.timerType = TimerType::Weekly;
    moved.StartDay = first;
    moved.EndDay = last;
}

int GameCalendar::placeOf(const CalendarRow& row) const {
    // Matches by id, so a copy of a row works as well. For an id that isn't in the calendar, the
    // result is the number of rows.
    return int(std::ranges::find(rows_, row.id, &CalendarRow::id) - rows_.begin());
}

}  // namespace vantorel
