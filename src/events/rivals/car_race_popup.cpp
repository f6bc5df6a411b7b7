/*
 * Shows the car race as lanes, each with a driver, a car and perhaps a medal, and leads the player
 * to the prize. showRace sets the cars where they stood last and fills in the texts, and moveOn
 * lets them drive on. The claim button opens the trophy popup. Closing asks first if a prize would
 * be lost, and givesUpPrize_ carries the answer to raceClosed, which decides whether the race
 * ends.
 */
#include "events/rivals/car_race_popup.h"

#include <algorithm>
#include <numbers>

#include "core/diagnostics/debug_class.h"
#include "core/online/internet.h"
#include "engine/loading/scenes.h"
#include "events/rivals/car_race_prize.h"
#include "events/rivals/rival_row.h"
#include "rewards/bubble/reward_pop_controller.h"
#include "rewards/popups/unclaimed_reward_popup.h"
#include "social/data/team_manager.h"
#include "social/data/team_module_scriptable.h"
#include "social/teams/view_team_button.h"
#include "ui/language/localization.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {

DEFINE_COMPONENT(CarRaceLane)
DEFINE_COMPONENT(CarRace_ClaimButton)
DEFINE_COMPONENT(CarRace_PlayAreaPopup)

// ---- a lane

void CarRaceLane::show(const CarRace& race, const RivalGroup& group, const Rival& rival, float seconds) {
    isPlayer_ = rival.isPlayer();
    const int progress = race.standing(rival);
    card->picture = isPlayer_ ? "panel_card#selected" : "panel_card#normal";
    const Player player = asPlayer(rival);
    portrait->SetData(player);
    const Team team = TeamManager::findOrFetch(player->TeamID);
    team_ = player->TeamID;
    teamIcon->object().setActive(bool(team));
    if (team) teamIcon->picture = TeamModuleScriptable::pick(socialScreens().TeamIconList, team->TeamIcon);
    DisplayName->text = isPlayer_ ? GetLocalizedString("You") : rival.DisplayName;
    ScoreText->text = race.scoreText(rival);

    // Progress maps evenly onto the track: 0 puts the car at `start`, half of CarRace::Finish
    // halfway, and Finish itself at `finish`.
    const float x = start + (finish - start) * float(progress) / CarRace::Finish;
    const Tween drive =
        change(*car, car->position.x, x, seconds, [this](float now) { moveCar(now); }).ease(Ease::InOutSine).realTime();
    // Zero seconds means that the car is to be placed, not driven, so the tween jumps to its end.
    if (seconds == 0) drive.complete();

    const bool hasMedal = progress > 0 && rival.Rank >= 1 && rival.Rank <= 3;
    RankImg->object().setActive(hasMedal);
    RankHighlight->setActive(hasMedal && isPlayer_);
    // Without a medal, prize_ keeps its old value. That does no harm, as the image whose tap reads
    // it is hidden then.
    if (hasMedal) {
        RankImg->picture = socialScreens().RankSpriteList.at(size_t(rival.Rank - 1));
        prize_ = race.rewards().ranks.at(size_t(rival.Rank - 1)).givenRewards;
    }
    // A row without its own LevelTime shows the group's time instead.
    const int secondsForAStep = rival.LevelTime ? rival.LevelTime : group.PlayTimeAtStartTime;
    pace->text = CheckQNL_STORE::IsTester() ? std::to_string(secondsForAStep) + " s" : "";
}

/// The wheels turn as far as the car drives.
void CarRaceLane::moveCar(float x) {
    car->position.x = x;
    // Distance divided by radius gives radians, then degrees. A wheel 40 wide whose car stands at
    // x = 20 is turned by one radian, about -57 degrees. As the angle follows from x alone, it
    // can't drift over many steps.
    for (const auto& wheel : wheels) wheel->rotation = -x / (wheel->size.x / 2) * 180 / std::numbers::pi_v<float>;
}

void CarRaceLane::AboutUserClick() {
    if (InternetConnection::isStoreOff())
        ToastMessageController::ShowToastMessage("Please Check Your Internet Connection!");
    else if (isPlayer_)
        portrait->OnButtonClick();
}

void CarRaceLane::ViewBtnClick() {
    if (const Team team = TeamManager::findOrFetch(team_))
        state<ViewTeamButtonController>().ViewTeamClick(*team, teamIcon->object());
}

void CarRaceLane::RankButtonClick() {
    RewardPopController::ViewRewardsInfo(prize_, RankImg->object(), CommonRewardPop::SetAnchor::Right);
}

// ---- the prize's button

void CarRace_ClaimButton::SetData(int rank, bool isClaimed) {
    // Ranks count from 1, and `rank - 1` is the index into the pictures, so 0 must not get here.
    // Ranks after the third have no trophy, and the button hides.
    object().setActive(rank <= 3);
    if (rank > 3) return;
    RankImg->picture = socialScreens().RankSpriteList.at(size_t(rank - 1));
    TrophyImg->picture = trophyOf(rank);
    ClaimText->text = isClaimed ? GetLocalizedString("Claimed") : GetLocalizedString("Claim");
    button->interactable = !isClaimed;
    popIn(object(), 1);
}

// ---- the popup

void CarRace_PlayAreaPopup::onOpening() {
    // An answer from an earlier opening must not end this race.
    givesUpPrize_ = false;
    RivalPopup::onOpening();
    countDown();
}

void CarRace_PlayAreaPopup::showRace(const RivalGroup& last, const RivalGroup& now) {
    event().timer().IsOpenOnceCalled();
    // The cars first stand as in `last`, while the texts, the button and the report below already
    // go by `now`.
    moveOn(last, 0);
    const bool isNew = race().GetIsNewRecord(now), hasPrize = race().hasPrize();
    topQuote->text = isNew ? GetLocalizedString("Beat 15 levels before others to win amazing rewards!")
                           : GetLocalizedString("Previous event record!");
    PlayTimeAtStartTimeText->text =
        CheckQNL_STORE::IsTester() ? "BaseTime: " + std::to_string(now.BaseTime) + " s" : "";
    claimButton->object().setActive(false);
    const Rival& player = now.player();
    if (race().standing(player) == CarRace::Finish) claimButton->SetData(player.Rank, player.IsClaimed);
    // An old record is reported at once. A new one waits until three rivals have finished and the
    // player has no prize left to collect.
    if (!isNew || (!hasPrize && CarRace::GetFinishedUsersCount(now) >= 3)) race().reportResult(now);
}

void CarRace_PlayAreaPopup::moveOn(const RivalGroup& now, float seconds) {
    // Lanes and rivals are paired by index, and whichever list is shorter sets the limit.
    for (size_t i = 0; i < lanes.size() && i < now.eventGrpUsers.size(); i++)
        lanes[i]->show(race(), now, now.eventGrpUsers[i], seconds);
}

Routine CarRace_PlayAreaPopup::countDown() {
    for (;; co_await realSeconds(1)) time->text = race().timeLeft();
}

void CarRace_PlayAreaPopup::ClaimButtonClick() {
    const auto now = race().group();
    if (!race().hasPrize() || !now) return;
    getPopup<CarRace_ClaimPopup>().OpenPopup(now->player().Rank);
}

void CarRace_PlayAreaPopup::ClosePlayAreaPopup() {
    // The question is needed only when closing would cost a prize: the race is on show, a prize
    // waits, and the race ends with its track. Otherwise the popup just closes.
    if (!showsRace() || !race().hasPrize() || !race().endsWithTrack()) return ClosePanel();
    const int rank = race().group()->player().Rank;
    UnclaimedRewardPopup::ask(
        race().rewards().ranks.at(size_t(rank - 1)).givenRewards, translatable("Give up"),
        [this] { ClaimButtonClick(); },
        [this] {
            // Set before closing, because raceClosed reads it to tell a refused prize from one
            // that still waits.
            givesUpPrize_ = true;
            ClosePanel();
        });
}

/// A prize that the player wasn't asked about goes on waiting.
void CarRace_PlayAreaPopup::raceClosed() {
    if (givesUpPrize_ || !race().hasPrize()) race().trackClosed();
}

void CarRace_PlayAreaPopup::ShowRewards(int rank) {
    // The name keeps a second tap from stacking another card on the one that is still shown.
    if (!object().find("RewardCard"))
        create("events/rivals/car_race_rewards", object(), "RewardCard")
            .need<CarRace_RewardInfoPop>()
            .SetData(rank, race().rewards().ranks.at(size_t(rank - 1)).givenRewards);
}

}  // namespace vantorel
