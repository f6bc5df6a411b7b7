/*
 * Fills the panel beside the start popup with the participants of a race, or with an invitation
 * while there is no group, and leads from its button into the race. `canOpen` has to hold before
 * `fill` runs, since `fill` uses the result of `race()` without asking again whether there is one.
 * A press passes the checks for sign-in and for a running event, then starts and activates the
 * race, and ends in `openRace`.
 */
#include "events/rivals/rival_strip.h"

#include "accounts/identity/identity.h"
#include "core/diagnostics/debug_class.h"
#include "core/online/internet.h"
#include "core/services/login_prompt.h"
#include "events/rivals/rival_row.h"
#include "progression/start/new_level_panel.h"
#include "social/data/team_module_scriptable.h"
#include "ui/language/localization.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {

DEFINE_COMPONENT(RivalStripRow)
DEFINE_COMPONENT(RivalStrip)

namespace {

constexpr float CloseSeconds = .4f;  // of the start popup

}  // namespace

// ---- a participant

void RivalStripRow::show(const RivalEvent& event, const RivalGroup& group, const Rival& rival) {
    isPlayer_ = rival.isPlayer();
    card->picture = isPlayer_ ? "panel_card#selected" : "panel_card#normal";
    portrait->SetData(asPlayer(rival));
    name->text = isPlayer_ ? GetLocalizedString("You") : rival.DisplayName;
    score->text = event.scoreText(rival);
    const auto& medals = socialScreens().RankSpriteList;
    // Both tests are needed: a rank without points earns no medal, and the range keeps `Rank - 1`
    // inside the list. With 3 sprites, rank 3 takes the one at index 2, and rank 4 hides the
    // medal.
    medal->object().setActive(event.standing(rival) > 0 && rival.Rank >= 1 && rival.Rank <= int(medals.size()));
    if (medal->object().active()) medal->picture = medals[size_t(rival.Rank - 1)];
    // A `LevelTime` of 0 falls back to the time of the group, so 0 with a group time of 95 gives
    // 95.
    const int seconds = rival.LevelTime ? rival.LevelTime : group.PlayTimeAtStartTime;
    pace->text = CheckQNL_STORE::IsTester() ? std::to_string(seconds) + " s" : "";
}

void RivalStripRow::AboutUserClick() {
    if (InternetConnection::isStoreOff())
        ToastMessageController::ShowToastMessage("Please Check Your Internet Connection!");
    else if (isPlayer_)
        portrait->OnButtonClick();
}

// ---- the panel

bool RivalStrip::canOpen() const {
    const RivalEvent* shown = race();
    return shown && shown->isRunning();
}

void RivalStrip::fill() {
    RivalEvent& shown = *race();
    title->text = GetLocalizedString(shown.row().title);
    title->outline = outlineOf(shown.row().colour);
    card->picture = inColours("panel_card#normal", shown.row().colour, ColourRow::Paper);
    icon->picture = shown.row().icon;
    const auto group = shown.Update();
    StartPop->setActive(!group);
    for (const auto& row : rows) row->object().setActive(bool(group));
    PlayTimeAtStartTimeText->text =
        group && CheckQNL_STORE::IsTester() ? "PlayTime: " + std::to_string(group->PlayTimeAtStartTime) + " s" : "";
    if (group)
        for (size_t i = 0; i < rows.size() && i < group->eventGrpUsers.size(); i++)
            rows[i]->show(shown, *group, group->eventGrpUsers[i]);
    StartButton->show(shown, paysStart);
}

void RivalStrip::StartButtonClick() {
    if (asksForSignIn && InternetConnection::isStoreOff())
        return ToastMessageController::ShowToastMessage("Please Check Your Internet Connection");
    if (asksForSignIn && !Identity::isSignedIn()) {
        Close();
        return service<LoginPrompt>().OpenPopup();
    }
    RivalEvent& started = *race();
    if (!started.isRunning()) return StartButton->show(started);  // it says that the event is over
    // Null if this strip pays nothing, and then the race opens at once. Otherwise opening it is
    // left to the callback of `paid`.
    const Shown paid = paysStart ? started.Start({.flyFrom = StartButton->heart}) : nullptr;
    started.Activate();
    if (paid)
        paid->listen(*this, [this] { openRace(); });
    else
        openRace();
}

Routine RivalStrip::openRace() {
    NewLevelPanel::instance->PopAnimInstance->ClosePanel();
    // Gives the start popup time to close before the race opens. `race()` is looked up anew
    // afterwards, so no pointer is held across the wait.
    co_await realSeconds(CloseSeconds);
    race()->open();
}

void RivalStrip::showHelp() { race()->explain(); }

}  // namespace vantorel
