// The panel beside the start popup that shows the participants of a race, or invites the player to start it.
#pragma once
#include <string>
#include <vector>

#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "events/rivals/rival_start_button.h"
#include "progression/start/start_side_panel.h"
#include "social/friends/profile_picture_controller.h"

namespace vantorel {

/// Part of the template events/rivals/strip_row.
class RivalStripRow : public Component {
    COMPONENT(RivalStripRow, card, medal, portrait, name, score, pace)
    ACTIONS(AboutUserClick)

    Ref<Image> card, medal;
    Ref<ProfilePictureController> portrait;
    Ref<Text> name, score;
    Ref<Text> pace;  // for testers

    void show(const RivalEvent&, const RivalGroup&, const Rival&);
    void AboutUserClick();

private:
    bool isPlayer_ = false;
};

/// The template events/rivals/strip.
class RivalStrip : public StartSidePanel {
    COMPONENT_FROM(RivalStrip, StartSidePanel, event, asksForSignIn, paysStart, card, title, icon, rows, StartPop,
                   StartButton, PlayTimeAtStartTimeText)
    ACTIONS(StartButtonClick, showHelp)

    std::string event;           // the id of its row in the calendar
    bool asksForSignIn = false;  // before it leads to the race
    bool paysStart = false;      // pays the reward for starting the race, as the event's popup does
    Ref<Text> title;
    Ref<Image> card, icon;
    std::vector<Ref<RivalStripRow>> rows;  // in the order of the group, the player first
    Ref<Object> StartPop;                  // shown while there is no race
    Ref<RivalStartButton> StartButton;
    Ref<Text> PlayTimeAtStartTimeText;  // for testers

    void StartButtonClick();
    void showHelp();

protected:
    bool canOpen() const override;
    void fill() override;

private:
    RivalEvent* race() const { return dynamic_cast<RivalEvent*>(timedEvent(event)); }
    Routine openRace();
};

}  // namespace vantorel
