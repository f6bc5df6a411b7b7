// The popup of a race. At first it explains the race and starts it, and then it shows who leads:
//
//     <object id="LikeTizzo" template="events/rivals/popup">
//         <override id="Info/Steps/First/Words"><Text text="Win levels with likes"/></override>
//         <override id="Race/Track"><RivalTrack highest="300"/> ... </override>
//     </object>
#pragma once
#include "events/rivals/rival_start_button.h"
#include "events/rivals/rival_track.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

class RivalPopup : public PopOpenCloseAnim {
    COMPONENT_FROM(RivalPopup, PopOpenCloseAnim, info, startQuote, endQuote, StartButton, lastRank, race, track,
                   standings, RankText, prize, topQuote, ClaimButton, ClaimText, PlayTimeAtStartTimeText)
    ACTIONS(StartButtonClick, ClaimButtonClick, ClosePlayAreaPopup, testAddScore, TestFinishedEvent)

    Ref<Object> info;                  // how the race works
    Ref<Object> startQuote, endQuote;  // while the event runs, and when it is over
    Ref<RivalStartButton> StartButton;
    Ref<Text> lastRank;  // of events that keep it

    Ref<Object> race;  // who leads
    Ref<RivalTrack> track;
    Ref<RankedList> standings;  // a race may show only its track
    Ref<Text> RankText, topQuote;
    Ref<RankedPrize> prize;   // of the player's rank
    Ref<Object> ClaimButton;  // shown when the race is over
    Ref<Text> ClaimText;
    Ref<Text> PlayTimeAtStartTimeText;  // for testers

    virtual void StartButtonClick();
    virtual void ClaimButtonClick();
    /// Collects the prize first if there is one. Without a connection it closes, and the prize goes on waiting.
    virtual void ClosePlayAreaPopup();
    void testAddScore(int score);
    void TestFinishedEvent();

    void onCreated() override;
    void onOpening() override;
    void onOpened() override;
    void onClosed() override;

protected:
    RivalEvent& event() const { return *event_; }
    bool showsRace() const { return race->active(); }
    /// Shows the race, which is in the state of the player's last look, before it moves on to the present.
    virtual void showRace(const RivalGroup& last, const RivalGroup& now);
    virtual void moveOn(const RivalGroup& now, float seconds);
    /// Called when the player has closed the popup over a race, and not when the scene ends.
    virtual void raceClosed();

private:
    Routine showStartedRace();
    void refresh();
    void showInfo();
    void showButton(const RivalGroup&);
    Routine watch();

    Ref<RivalEvent> event_;
    bool hasNews_ = false;    // somebody has earned something since the player's last look
    bool takesLead_ = false;  // and the player leads now
};

}  // namespace vantorel
