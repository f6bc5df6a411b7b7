/*
 * Fills the calendar popup and connects its button to the info overlays. Opening the popup chooses
 * a tab, and BtnClick then filters and sorts the calendar's rows into rows_, from which the list
 * fills its cards. Rows are held as pointers into GameCalendar, not as copies. The overlays reach
 * the button through a service, which also stores the dates that the popup shows at its next
 * opening.
 */
#include "events/calendar/event_calender_popup_controller.h"

#include <algorithm>
#include <array>
#include <tuple>
#include <utility>

#include "engine/motion/tween.h"
#include "engine/scene/setting.h"
#include "events/framework/week_monthly_event_timer.h"
#include "ui/hints/event_calendar_button.h"
#include "ui/language/formats.h"
#include "ui/language/localization.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/open_popup_container.h"

namespace vantorel {

DEFINE_COMPONENT(EventCalenderCard)
DEFINE_COMPONENT(EventCalenderPopupController)
DEFINE_COMPONENT(EventCalenderButton)

namespace {

const Setting<bool> CalendarTimes("events.calendarTimes", false, "Shows an event's dates in the calendar popup.");

std::string weekdayName(Weekday day) {
    static const std::array names{translatable("Sunday"),    translatable("Monday"),   translatable("Tuesday"),
                                  translatable("Wednesday"), translatable("Thursday"), translatable("Friday"),
                                  translatable("Saturday")};
    return GetLocalizedString(names.at(size_t(day)));
}

std::string levelText(const CalendarRow& row) {
    return row.unlockedType == UnlockedType::TruckType ? GetLocalizedString("Truck {0}", row.UnlockedAt)
                                                       : GetLocalizedString("Level {0}", row.UnlockedAt);
}

std::string daysText(const CalendarRow& row) {
    if (row.timerType == TimerType::None) return GetLocalizedString("Always");
    if (row.timerType == TimerType::Weekly) {
        // The single day must be tested before the ranges, or a Monday event would read "Monday to
        // Monday".
        if (row.StartDay == row.EndDay) return weekdayName(row.StartDay);
        if (row.StartDay == Weekday::Monday && row.EndDay == Weekday::Sunday)
            return GetLocalizedString("The whole week");
        return GetLocalizedString("{0} to {1}", weekdayName(row.StartDay), weekdayName(row.EndDay));
    }
    // A window that lasts until the month ends is named by its start alone, because the last day
    // differs between months.
    if (row.IsMonthEndDate)
        return row.StartDate <= 1 ? GetLocalizedString("The whole month")
                                  : GetLocalizedString("From day {0} of the month", row.StartDate);
    return GetLocalizedString("Day {0} to {1} of the month", row.StartDate, row.EndDate);
}

/// Puts what runs today first, then what the player can play, and then what unlocks soonest.
auto placeOf(const CalendarRow& row, EventCalenderTab tab) {
    const WeekMonthlyEventTimer timer(row);
    const bool isByLevel = tab == EventCalenderTab::LevelWise, isLocked = !timer.IsEventIsUnlocked();
    // Tuples compare from left to right, and false comes before true. On the day tabs an unlocked
    // event that runs today gives (false, false, {}, 0), and one locked until level 30 that
    // doesn't run gives (true, true, its type, 30). Unlocked events get the same last two values,
    // so their levels don't affect the order. On the level tab the first two values are constant,
    // and only the unlock type and level count.
    return std::tuple(!isByLevel && !timer.IsEventIsActive(), !isByLevel && isLocked,
                      isByLevel || isLocked ? row.unlockedType : UnlockedType{},
                      isByLevel || isLocked ? row.UnlockedAt : 0);
}

bool belongsTo(const CalendarRow& row, EventCalenderTab tab) {
    if (!row.isInGame || row.line.empty()) return false;  // the bonus rounds have no line and no level of their own
    if (tab == EventCalenderTab::LevelWise) return true;
    // The monthly tab takes every timed row that isn't weekly. Rows without a timer would also
    // pass the comparison there, so they are excluded separately and appear only on the level tab.
    return (row.timerType == TimerType::Weekly) == (tab == EventCalenderTab::Weekly) &&
           row.timerType != TimerType::None;
}

}  // namespace

// Sets every part for both outcomes, today or not and locked or not, so a card that showed another
// row before keeps nothing of it.
void EventCalenderCard::show(const CalendarRow& row, EventCalenderTab tab) {
    const WeekMonthlyEventTimer timer(row);
    disc->picture = inColours("button_event", row.colour);
    icon->picture = row.icon;
    name->text = GetLocalizedString(row.title);
    days->text = tab == EventCalenderTab::LevelWise ? levelText(row) : withCapital(daysText(row));
    const bool isToday = timer.IsEventIsActive(), isLocked = !timer.IsEventIsUnlocked();
    card->picture = isToday ? inColours("panel_stage", row.colour) : PictureName("panel_card");
    for (const auto& [text, onPaper] : {std::pair{name, 0x4A2030u}, {days, 0x8A4A3Au}}) {
        text->colour = isToday ? Colour{} : Colour::hex(onPaper);
        text->outline = isToday ? outlineOf(row.colour) : Colour{0, 0, 0, 0};
    }
    // An event can be active by date while the player hasn't unlocked it. The lock then shows
    // instead of the running mark.
    running->setActive(isToday && !isLocked);
    lock->setActive(isLocked);
    unlocksAt->text = levelText(row);
}

// ---- the popup

void EventCalenderPopupController::onOpening() {
    const auto& times = state<EventCalenderTimes>();
    // The dates need both the setting and a stored start. SetStartAndEndTime stores start and end
    // only as a pair, so testing one is enough.
    TimeParent->setActive(CalendarTimes.get() && !times.start.empty());
    StartTime->text = times.start;
    EndTime->text = times.end;
    // An empty list would look broken, so open the first tab that has an event.
    int first = 0;
    const auto isEmpty = [](EventCalenderTab tab) {
        return std::ranges::none_of(state<GameCalendar>().rows(),
                                    [tab](const auto& row) { return belongsTo(row, tab); });
    };
    while (first < int(EventCalenderTab::LevelWise) && isEmpty(EventCalenderTab(first))) first++;
    BtnClick(first);
}

void EventCalenderPopupController::BtnClick(int Index) {
    const auto tab = EventCalenderTab(Index);
    for (size_t i = 0; i < tabs.size(); i++) tabs[i]->picture = int(i) == Index ? "panel_card#selected" : "panel_card";
    rows_.clear();
    const auto place = [tab](const CalendarRow* row) { return placeOf(*row, tab); };
    for (const CalendarRow& row : state<GameCalendar>().rows())
        if (belongsTo(row, tab)) rows_.insert(std::ranges::upper_bound(rows_, place(&row), {}, place), &row);
    // The callback reads rows_ by index, so rows_ must be complete before the list gets its size.
    list->show(int(rows_.size()), [this, tab](Object& card, int index) {
        card.need<EventCalenderCard>().show(*rows_.at(size_t(index)), tab);
    });
    // Scrolling comes before popIn, which animates the cards that the list has at that moment.
    list->scrollTo(0);
    popIn();
}

/// The visible cards pop in one after another.
void EventCalenderPopupController::popIn() {
    for (int i = 0; i < list->count(); i++) {
        Object* card = list->rowOf(i);
        if (!card) continue;
        // A quick change of tabs can find a card still in its entrance. Ending that first keeps
        // two sequences from changing the same scale.
        killTweens(*card);
        card->scale = {};
        Sequence steps(*card);
        // The delay grows with the row's index. With the default times, row 3 starts after .225
        // seconds and its four steps take .3 + .29 + .28 + .2 = 1.07 seconds.
        steps.insert(NextWaitTime * float(i), scaleTo(*card, 1.15f, Time + .1f))
            .append(scaleTo(*card, .98f, Time + .09f))
            .append(scaleTo(*card, 1.02f, Time + .08f))
            .append(scaleTo(*card, 1, Time));
        steps.realTime();
    }
}

// ---- the button on the info overlays

void EventCalenderButton::ActivateBtn(Object& overlay) {
    currentActivateHint = &overlay;
    face->setActive(true);
}

void EventCalenderButton::DeActivateBtn() { face->setActive(false); }

void EventCalenderButton::Open() {
    if (const auto* overlay = currentActivateHint ? currentActivateHint->get<OtherPopup>() : nullptr) {
        // The action is copied before the call, so it stays intact even if closing changes or
        // destroys the overlay that holds it.
        Action close = overlay->BackCloseEvent;
        close();
    }
    // Checked after the attempt to close. If the overlay is still active, the calendar stays shut.
    if (!currentActivateHint || !currentActivateHint->active()) openPopup<EventCalenderPopupController>();
}

void provideEventCalendarButton() {
    struct Service : EventCalendarButton {
        void SetStartAndEndTime(const std::string& start, const std::string& end) override {
            // If either text is blank, the earlier pair stays whole instead of being mixed with a
            // new date.
            if (!trimmed(start).empty() && !trimmed(end).empty()) state<EventCalenderTimes>() = {start, end};
        }
        void ActivateBtn(Object& overlay) override {
            // The service can be called before any button has woken, and the call then does
            // nothing.
            if (EventCalenderButton::instance) EventCalenderButton::instance->ActivateBtn(overlay);
        }
        void DeActivateBtn() override {
            if (EventCalenderButton::instance) EventCalenderButton::instance->DeActivateBtn();
        }
    };
    provide<EventCalendarButton>(std::make_unique<Service>());
}

}  // namespace vantorel
