// The base of all timed events. An event has a row in the calendar, a folder and one line in src/events/start.cpp:
//
//     class DonutParty : public TimedEvent {
//     public:
//         DonutParty() : TimedEvent("DonutParty") {}
//         std::string popup() const override { return "events/donut_party/popup"; }
//         bool hasPrize() const override { return reachedChest() >= 0; }
//         void begun() override { SPrefs::SetInt(DonutPartyServed, 0); }
//     };
//
// It gets its button on the map, its popup, its countdown and its place in the news from the row. docs/events.md builds
// one step by step.
#pragma once
#include <optional>
#include <string>

#include "events/framework/my_events_initializer.h"
#include "events/framework/week_monthly_event_timer.h"

namespace vantorel {

class EventUIButton;
class PopOpenCloseAnim;

class TimedEvent : public MyEventsInitializer, public Mortal {
public:
    /// Takes the id of the event's row.
    explicit TimedEvent(const std::string& id);

    const CalendarRow& row() const { return *row_; }
    const std::string& key() const { return row_->key; }  // the event's name in the registry
    WeekMonthlyEventTimer timer() const { return WeekMonthlyEventTimer(*row_); }

    // ---- what an event decides for itself

    /// What the dot of its button says: "!", or a number.
    virtual std::string dotText() const { return "!"; }
    /// What a badge on its button says, such as the player's rank. Without a text there is no badge.
    virtual std::string badgeText() const { return ""; }
    /// What the badge shows in place of a text, such as what the player collects now.
    virtual PictureName badgePicture() const { return {}; }
    /// How far the rim of its button is filled, from 0 to 1, such as the way to the next chest.
    virtual float rim() const { return 0; }
    /// A condition besides the calendar, such as a team.
    virtual bool canRun() const { return true; }
    /// True while there is something to collect. The button then has a dot.
    virtual bool hasPrize() const { return false; }
    /// True while the player has something to see after the window, such as a prize. The button stays until then.
    virtual bool hasResult() const { return hasPrize(); }
    /// The end of a run that may outlast the window, such as three hours from the first tap.
    virtual std::optional<Date> runEnd() const { return {}; }
    /// False for an event that the player enters somewhere else than beside the map.
    virtual bool hasButton() const { return true; }
    /// Whether the popup opens by itself when the player arrives on the map.
    virtual bool wantsToOpen() const;

    // The framework calls these two in turn, each once for each window in which the event ran, however long the player
    // was away. What they write reaches the disk together with the note that they were called.
    virtual void begun() {}
    virtual void ended() {}
    /// Returns the end of the window for which `ended` is being called.
    Date lastEnd() const { return lastEnd_; }
    /// Called every second while the player is on the map.
    virtual void updateOnMap() {}
    /// Called at each arrival while the event is unlocked and outside its window, to report the completion once.
    virtual void completed() {}

    /// Returns the template of its popup, which is based on events/popup.
    virtual std::string popup() const = 0;
    virtual void open();
    /// Opens the overlay behind its info button.
    virtual void explain();

    // ---- its state

    /// True when the player can take part now: it is unlocked, today is in its window, and the queue has released it.
    bool isRunning() const { return canRun() && timer().IsEventActiveAndUnlocked(); }
    /// True while it is running, and afterwards until a run that outlasts the window is over.
    virtual bool isGoingOn() const;
    /// True when its button stands on the map: in its window, while it is going on, and until its result was seen.
    bool isShown() const;
    /// The text of its countdown.
    std::string timeLeft() const;
    /// Opens the event, or says why it can't be opened.
    virtual void tap();
    bool isOnMap() const { return bool(popup_); }
    /// True while the player is in the event: its popup is open, or still loads. The arrival queue waits that long.
    virtual bool isVisited() const;
    /// Its button on the map; null elsewhere and while the event is locked.
    EventUIButton* button() const { return button_.get(); }

    // ---- called by the framework
    bool IsEventAvailable() override;
    void StartThisEvent() override;
    /// Calls ended() and begun() when they are due.
    void checkWindow();

protected:
    PopOpenCloseAnim* popupOnMap() const;  // null until it was first opened on this visit to the map

private:
    void generate();
    const CalendarRow* row_;
    Date lastEnd_;
    Ref<EventUIButton> button_;
    Ref<Object> popup_;
};

/// Returns the event with this id, or null when the game doesn't have it.
TimedEvent* timedEvent(const std::string& id);

}  // namespace vantorel
