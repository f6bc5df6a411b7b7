// The popup of the lava quest, which holds all its screens: the invitation, the search for players, the board and the
// prize. Template events/solo/lava_quest/popup.
#pragma once
#include "core/vantorel.h"
#include "engine/ui/text.h"
#include "events/solo/lava_quest/frozen_quest_main_popup_ui.h"
#include "events/solo/lava_quest/frozen_quest_panels.h"
#include "events/solo/lava_quest/ui_tutorial_frozen_quest.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

/// The invitation to a new match.
class FrozenQuestInfoPopUpUI : public Component {
    COMPONENT(FrozenQuestInfoPopUpUI, eventStartText, eventOverText)

    Ref<Object> eventStartText;  // the offer to play,
    Ref<Object> eventOverText;   // or the news that it is over

    void ShowPanel(bool canPlay);
    void showTexts(bool canPlay);
};

/// One of its screens is shown at a time. It closes when the player leaves the invitation, the board or the prize.
class FrozenQuestController : public PopOpenCloseAnim {
    COMPONENT_FROM(FrozenQuestController, PopOpenCloseAnim, infoPopup, matchmakingPanel, mainPopup, resultPanel,
                   frozenQuestTutorial)
    ACTIONS(OnButtonClick_Play, OnButtonClick_HintUI, Leave, OnLevelWin, OnLevelLose, AddEventMinutes)

    Ref<FrozenQuestInfoPopUpUI> infoPopup;
    Ref<FrozenQuestMatchmakingPanelUI> matchmakingPanel;
    Ref<FrozenQuestMainPopupUI> mainPopup;
    Ref<FrozenQuestResultPanelUI> resultPanel;
    Ref<UITutorial_FrozenQuest> frozenQuestTutorial;

    void OnButtonClick_Play();
    void OnButtonClick_HintUI();
    /// Leaves the screen that is shown, like a tap on its button.
    void Leave();

    // ---- for testers
    void OnLevelWin();
    void OnLevelLose();
    void AddEventMinutes();  // lets ten minutes of the run pass

private:
    void onCreated() override;
    void onOpening() override;
    void showFirstScreen();
    void show(Component& screen);
    void showPrize();
};

}  // namespace vantorel
