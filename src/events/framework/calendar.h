// The calendar of all timed events. assets/data/calendar.xml has a row for each; docs/events.md explains them.
#pragma once
#include <deque>
#include <string>
#include <vector>

#include "core/store/reward.h"
#include "core/vantorel.h"
#include "engine/assets/picture_name.h"
#include "leveldata/sheets/event_calender.h"
#include "ui/colour_row.h"

namespace vantorel {

ENUM(SideOfMap, Left, Right)

/// One step of an event's explanation.
struct EventHelpStep {
    PictureName picture;
    std::string text;  // in English
    RECORD(EventHelpStep, picture, text)
};

struct CalendarRow : EventCalender_GoogleSheet {
    std::string id;    // the name in the code, and of the event's popup
    std::string key;   // the event's name in the save; the same as the id unless the row sets it
    std::string code;  // its short name in analytics
    std::string line;  // events of one line never run at the same time

    // In English.
    std::string title;
    std::string news, claim;  // the news feed's text while it runs, and when there is something to collect
    std::string goal;         // what to do, on the event's popup; it shows the news without one

    PictureName icon;
    ColourRow colour = ColourRow::Violet;  // of its button and of its popup's frame
    SideOfMap column = SideOfMap::Left;
    std::vector<RewardType> tickets;   // these fly to its button when a level has earned them
    std::vector<EventHelpStep> helps;  // replace the usual steps of its explanation, up to four

    bool isInGame = false;  // set by the event's entry; a row without one is shown nowhere

    static constexpr const char* recordName = "CalendarRow";
    void describeRecord(Fields& fields) const {
        EventCalender_GoogleSheet::describeRecord(fields);
        fields.add(this, "id, key, code, line, title, news, claim, goal, icon, colour, column, tickets, helps", id, key,
                   code, line, title, news, claim, goal, icon, colour, column, tickets, helps);
    }
};

/// Get it with state<GameCalendar>().
class GameCalendar {
public:
    /// Adds the rows of assets/data/FILE.xml. A malformed row is reported and skipped.
    void load(const std::string& file);
    /// Throws when it never runs, or when another row has its id.
    void add(CalendarRow);
    /// Saves today's dates of all events, for earlier versions of the game, and deletes the progress of locked events.
    void update() const;

    const std::deque<CalendarRow>& rows() const { return rows_; }  // a row's address never changes
    const CalendarRow* find(const std::string& id) const;
    const CalendarRow* findKey(const std::string& key) const;
    const CalendarRow& row(const std::string& id) const;  // throws std::logic_error for an unknown id
    /// The same, for the event's entry.
    const CalendarRow& enter(const std::string& id);
    /// Moves a weekly event to other days, until the game ends.
    void reschedule(const std::string& id, Weekday first, Weekday last);
    int placeOf(const CalendarRow&) const;

private:
    std::deque<CalendarRow> rows_;
};

}  // namespace vantorel
