/*
 * Leads the player through the screens of the lava quest. The state of the quest selects the
 * invitation or the board, and Play goes on to the search for players when a new match is made. A
 * win on the board closes the run and leads to the prize. The popup changes the run only through
 * lavaQuest(), then reads its state again to choose a screen.
 */
#include "events/solo/lava_quest/frozen_quest_controller.h"

#include "events/framework/event_ui_button.h"
#include "events/solo/lava_quest/frozen_quest_event.h"
#include "events/solo/lava_quest/frozen_quest_reports.h"
#include "ui/popups/my_input_controller.h"

namespace vantorel {

DEFINE_COMPONENT(FrozenQuestInfoPopUpUI)
DEFINE_COMPONENT(FrozenQuestController)

void FrozenQuestInfoPopUpUI::ShowPanel(bool canPlay) {
    // Showing the news that the quest is over also reports its completion. The expired timer calls
    // showTexts directly and so changes the texts without this report.
    if (!canPlay) FrozenQuestReports::EventComplete();
    showTexts(canPlay);
}

void FrozenQuestInfoPopUpUI::showTexts(bool canPlay) {
    eventStartText->setActive(canPlay);
    eventOverText->setActive(!canPlay);
}

void FrozenQuestController::onCreated() {
    matchmakingPanel->continued.listen(*this, [this] {
        showFirstScreen();
        // Time may have run out during the search, so the tutorial plays only if the match is
        // still going on.
        if (lavaQuest().frozenQuestEventState() == FrozenQuestEventState::EVENT_ONGOING)
            frozenQuestTutorial->PlayTutorial(.5f);
    });
    mainPopup->won.listen(*this, [this] { showPrize(); });
    resultPanel->continued.listen(*this, [this] {
        FrozenQuestReports::EventComplete(resultPanel->flyCoins());
        ClosePanel();
    });
    lavaQuest().onFrozenQuestTimerFinished.listen(*this, [this] {
        infoPopup->showTexts(false);
        frozenQuestTutorial->object().setActive(false);  // the board has something else to show
    });
}

void FrozenQuestController::onOpening() { showFirstScreen(); }

void FrozenQuestController::showFirstScreen() {
    using enum FrozenQuestEventState;
    const FrozenQuestEventState state = lavaQuest().frozenQuestEventState();
    // A declared result still belongs to the board, where the player sees how the match ended. The
    // remaining states get the invitation, with its offer only when a match can begin.
    if (state == EVENT_ONGOING || state == EVENT_RESULT_DECLARED) {
        show(*mainPopup);
        mainPopup->ShowPanel();
    } else {
        show(*infoPopup);
        infoPopup->ShowPanel(state == READY_TO_START_EVENT);
    }
}

void FrozenQuestController::show(Component& screen) {
    // Switches all four screens in one pass, so showing one hides the others.
    for (Component* other :
         std::initializer_list<Component*>{infoPopup.get(), matchmakingPanel.get(), mainPopup.get(), resultPanel.get()})
        other->object().setActive(other == &screen);
}

void FrozenQuestController::OnButtonClick_Play() {
    FrozenQuestEvent& quest = lavaQuest();
    FrozenQuestReports::StartEvent();
    // Has to be read before the next call, which sets the start time of the match and so turns the
    // answer to false.
    const bool isNew = quest.CanCreateNewMatchmaking();
    quest.OnCheckForNewMatchMakingData();
    if (!isNew) return showFirstScreen();
    show(*matchmakingPanel);
    matchmakingPanel->ShowMatchmakingAnimation();
}

void FrozenQuestController::OnButtonClick_HintUI() { lavaQuest().explain(); }

/// Closing the run stores the prize, so a game that ends now has paid it.
void FrozenQuestController::showPrize() {
    // Counted before the run is closed, while its record is still in use. The player is among
    // those left, hence the minus one.
    const int others = lavaQuest().GetTotalPlayersLeft(FrozenQuestData::get().totalLevelStreakToCompleteForWin) - 1;
    auto prize = lavaQuest().OnCheckForEventFinished();
    show(*resultPanel);
    resultPanel->ShowEventWinAnimation(std::move(prize), others);
}

void FrozenQuestController::Leave() {
    // The order matters: the tutorial lies over a screen and takes the tap first. The search and
    // the prize then continue in their own way, and only the invitation and the board close the
    // popup from here.
    if (!MyInputController::CheckInputs()) return;
    if (frozenQuestTutorial->isPlaying()) return frozenQuestTutorial->OnButtonClick_Continue();
    if (matchmakingPanel->object().active()) return matchmakingPanel->OnButtonClick_TapToContinue();
    if (resultPanel->object().active()) return resultPanel->OnButtonClick_TapToContinue();
    // Leaving the board closes a run whose result is declared; a match that is still going on
    // stays as it is.
    if (mainPopup->object().active()) lavaQuest().OnCheckForEventFinished();
    if (EventUIButton* button = lavaQuest().button()) button->InitMe();
    ClosePanel();
}

// ---- for testers

void FrozenQuestController::OnLevelWin() {
    lavaQuest().AddWins(1);
    showFirstScreen();
}

void FrozenQuestController::OnLevelLose() {
    lavaQuest().OnLevelLose();
    showFirstScreen();
}

void FrozenQuestController::AddEventMinutes() {
    // Moves the stored times ten minutes into the past, which brings the end of the run that much
    // closer.
    lavaQuest().AddEventMinutes(-10);
    showFirstScreen();
}

}  // namespace vantorel
