/*
 * Holds the two halves of the board, which get their news in different ways. TargetBoard compares
 * the level's value with its own in every late update and redraws on a difference, leaving out
 * what is still in flight. MainConstaintProgress redraws when the level raises its changed signal
 * and opens a bubble on its warning signal. Both need the GameController's instance when they
 * start.
 */
#include "levelplay/hud/level_board.h"

#include <algorithm>

#include "engine/motion/tween.h"
#include "engine/sprites/particles.h"
#include "levelplay/driver/game_controller.h"
#include "levelplay/hud/level_pictures.h"
#include "levelplay/serving/serving_sounds.h"
#include "ui/language/localization.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(TargetBoard)
DEFINE_COMPONENT(MainConstaintProgress)

namespace {

void popUpFor(float seconds, Object& popup) {
    popup.scale = {};
    popup.setActive(true);
    Sequence(popup)
        .append(scaleTo(popup, 1.1f, .2f))
        .append(scaleTo(popup, 1, .2f))
        .wait(seconds)
        .append(scaleTo(popup, 0, .2f))
        .call([&popup] { popup.setActive(false); });
}

}  // namespace

void TargetBoard::onWake() { firstWins(instance, *this); }

void TargetBoard::onStart() {
    const GameController& level = *GameController::instance;
    Coin->setActive(level.targetKind == LevelTarget::COINS);
    Dishes->setActive(level.targetKind == LevelTarget::DISHES);
    Likes->setActive(level.targetKind == LevelTarget::LIKES);
    // In the order of LevelTarget, whose value is the index.
    const char* const fills[] = {"bar_value#gold", "bar_value#green|Green>Teal", "bar_value#green"};
    SliderImage->picture = fills[int(level.targetKind)];
    // Needed because shown_ starts at 0, so the late update wouldn't draw the board before the
    // first earning.
    show(0);
}

// Only lowers the amount in flight. The next late update notices the difference and redraws the
// number and the bar.
void TargetBoard::land(int amount) {
    underWay_ -= amount;
    SoundManager::PlayGameplayAudios(ServingSounds::TipCoins);
    icon->need<Particles>().play();
    for (Object* swelling : {icon.get(), &ProgressText->object()})
        punch(*swelling, swelling->scale, {.3f, .3f}, .4f, 1).realTime();
}

void TargetBoard::onLateUpdate(float) {
    // With 12 counted and 3 in flight the board shows 9; when a coin worth 1 lands, it shows 10.
    const int landed = GameController::instance->GetCurrentAchievedValue() - underWay_;
    if (landed != shown_) show(landed);
    progressShiner->setActive(!LevelProgress->hasArrived());
}

void TargetBoard::show(int achieved) {
    const GameController& level = *GameController::instance;
    const int target = level.TargetValue;
    shown_ = achieved;
    ProgressText->text = std::to_string(achieved) + " / " + std::to_string(target);
    SliderImage->setEnabled(achieved > 0);
    LevelProgress->riseTo(float(achieved) / float(std::max(1, target)));
    // The active particles also serve as the mark that the target was reached, so further earnings
    // don't celebrate again.
    if (achieved < target || TargetCompleteParticle->active()) return;
    TargetCompleteParticle->setActive(true);
    if (level.mainConstraint == MainConstraint::CUSTOMERS && level.mainconstraintvalue > 0)
        popUpFor(2.5f, *goalReached);
}

void MainConstaintProgress::onStart() {
    GameController& level = *GameController::instance;
    level.changed.listen(*this, [this] { refresh(); });
    level.warning.listen(*this, [this](const std::string& message) { ShowMainConstrainPopUp(message); });
    picture->picture = pictureOf(level.mainConstraint);
    // The enum needs its namespace here, because the member of the same name hides it.
    SpecialConstraint->object().setActive(level.specialConstraint != vantorel::SpecialConstraint::NO_CONSTRAINT);
    SpecialConstraint->picture = pictureOf(level.specialConstraint);
    refresh();
}

void MainConstaintProgress::refresh() {
    const GameController& level = *GameController::instance;
    int left = std::max(0, level.mainconstraintvalue);
    text->text = std::to_string(left);
    // The bar is relative to the largest amount seen so far. With 30 at the start, 15 left fill
    // half of it; if extra time raises the rest to 40, the bar is full again. As most_ starts at
    // 1, the division never meets a zero.
    most_ = std::max(most_, left);
    Slider->set(float(left) / float(most_));
    LowTimerRedBlink->setActive(level.isTimeLow() && level.isGameStarted && !level.IsGameCompleted);
    ClosedTruck->setActive(level.hasLastCustomerCome);
    const bool isWon = level.mainConstraint == MainConstraint::CUSTOMERS && left == 0 && level.isTargetReached();
    if (isWon && !level.IsGameCompleted && !wellDone->active()) popUpFor(.85f, *wellDone);
}

void MainConstaintProgress::ShowMainConstrainPopUp(const std::string& message) {
    MainConstrainPopUpTxt->text = GetLocalizedString(message);
    // The bubble is the text's parent, so both grow and shrink together.
    popUpFor(1.5f, *MainConstrainPopUpTxt->object().parent());
}

}  // namespace vantorel
