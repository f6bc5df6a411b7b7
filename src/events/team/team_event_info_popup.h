// The popup that explains a team event before the first visit, and says that it is over afterwards. Each event has its
// own pictures and words in a template that is based on events/team/info:
//
//     <object id="TeamTreasureInfo" template="events/team/info">
//         <EventFrame event="TeamTreasure"/>
//         <override id="Steps/Steps/First/Picture"><Image picture="icon_star#won"/></override>
//         <override id="Steps/Steps/First/Words"><Text text="Each level that you win is a star"/></override>
//     </object>
#pragma once
#include "engine/ui/text.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

class TeamEvent;

class TeamEventInfoPopup : public PopOpenCloseAnim {
    COMPONENT_FROM(TeamEventInfoPopup, PopOpenCloseAnim, StartText, EndText, ButtonText, RandomButton)
    ACTIONS(playClick, RandomButtonClick, CloseClick)

    Ref<Object> StartText, EndText;  // how to play, and that the event is over
    Ref<Text> ButtonText;            // "Play", "Continue" or "Finished"
    Ref<Object> RandomButton;        // suggests a team to a player without one

    void open(TeamEvent&);
    /// True when the player has closed the popup to play.
    bool wantsToPlay() const { return wantsToPlay_; }

    void playClick();
    void RandomButtonClick();
    void CloseClick();

    void onCreated() override;
    void onShown() override;

private:
    Ref<TeamEvent> event_;
    bool wantsToPlay_ = false;
};

}  // namespace vantorel
