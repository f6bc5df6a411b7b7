// The popup with all events of the calendar: by weekday, by date and by the level that unlocks them.
#pragma once
#include <string>
#include <vector>

#include "engine/ui/image.h"
#include "engine/ui/long_list.h"
#include "engine/ui/text.h"
#include "events/framework/calendar.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

ENUM(EventCalenderTab, Weekly, Monthly, LevelWise)

/// One event in the popup.
class EventCalenderCard : public Component {
    COMPONENT(EventCalenderCard, card, disc, icon, name, days, running, lock, unlocksAt)

    Ref<Image> card, disc, icon;
    Ref<Text> name, days;
    Ref<Object> running, lock;
    Ref<Text> unlocksAt;  // on the lock

    void show(const CalendarRow&, EventCalenderTab);
};

class EventCalenderPopupController : public PopOpenCloseAnim {
    COMPONENT_FROM(EventCalenderPopupController, PopOpenCloseAnim, tabs, list, TimeParent, StartTime, EndTime, Time,
                   NextWaitTime)
    ACTIONS(BtnClick)

    std::vector<Ref<Image>> tabs;
    Ref<LongList> list;
    Ref<Object> TimeParent;  // the dates of the event from whose help the player comes; events.calendarTimes shows it
    Ref<Text> StartTime, EndTime;
    float Time = .2f, NextWaitTime = .075f;  // seconds: the steps of a card's entrance, and the delay of the next card

    void BtnClick(int Index);  // selects a tab

private:
    void onOpening() override;
    void popIn();
    std::vector<const CalendarRow*> rows_;
};

/// The button that leads to the calendar. It is drawn over an info overlay while that is open.
class EventCalenderButton : public Component {
    COMPONENT(EventCalenderButton, face)
    ACTIONS(Open)

    static inline Ref<EventCalenderButton> instance;

    Ref<Object> face;

    void ActivateBtn(Object& overlay);
    void DeActivateBtn();
    void Open();

    void onWake() override { instance = this; }

private:
    Ref<Object> currentActivateHint;
};

/// The dates that the info overlays pass on. Blank texts are ignored.
struct EventCalenderTimes {
    std::string start, end;
};

void provideEventCalendarButton();

}  // namespace vantorel
