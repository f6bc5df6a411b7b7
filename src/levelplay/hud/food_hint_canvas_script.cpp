/*
 * Runs the level's intro once, with the clock held from beginning to end. After the window has the
 * focus, play fills the panel from the GameController, greets the player on a truck's first visit,
 * shows the goals and lets the mover carry them to the board. Then it drops the hold and gives the
 * answer. All waits and tweens run in real time, since the level's clock stands still. The
 * GameController and its MyLevel must be set before the intro starts.
 */
#include "levelplay/hud/food_hint_canvas_script.h"

#include <utility>

#include "core/progress/game_data_save.h"
#include "core/store/sprefs.h"
#include "engine/input/focus.h"
#include "engine/motion/tween.h"
#include "engine/scene/game.h"
#include "levelplay/driver/game_controller.h"
#include "levelplay/hud/level_pictures.h"
#include "ui/language/localization.h"
#include "ui/loading/scene_loader.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(FoodHintCanvasScript)

namespace {

struct Welcome {
    const char* key;  // the save key that marks it as shown
    const char* text;
};
// Indexed by the truck's number less one, so the order matters. The keys are stored in the
// player's save: a changed key would show its welcome again.
const Welcome Welcomes[] = {
    {"NewTruckPunjab", translatable("Welcome to the Vantorel! Let's start cooking!")},
    {"NewTruckMumbai", translatable("Wonderful now you are the new owner of the Los Angeles truck")},
    {"NewTruckGujarat", translatable("Wonderful now you are the new owner of the LasVagas truck")},
    {"NewTruckSouthIndia", translatable("Wonderful now you are the new owner of the Portland truck")}};

Tween popIn(Object& panel) {
    panel.setActive(true);
    panel.scale = {.6f, .6f};
    return scaleTo(panel, 1, .3f).ease(Ease::OutBack).realTime();
}

/// True once the loading screen has faded out completely.
bool isLoadingScreenGone() {
    // Without a loader there is nothing to wait for, so the screen counts as gone.
    return !Sceneloader::instance || !Sceneloader::instance->LoadingCanvas->object().active();
}

std::string targetLine(LevelTarget kind, const MarkupValue& amount) {
    if (kind == LevelTarget::COINS) return GetLocalizedString("Earn coins: {0}", amount);
    if (kind == LevelTarget::DISHES) return GetLocalizedString("Serve dishes: {0}", amount);
    return GetLocalizedString("Earn likes: {0}", amount);
}

std::string constraintLine(MainConstraint kind, const MarkupValue& amount) {
    return kind == MainConstraint::TIME ? GetLocalizedString("Time: {0} seconds", amount)
                                        : GetLocalizedString("Customers: {0}", amount);
}

}  // namespace

void FoodHintCanvasScript::onWake() { firstWins(instance, *this); }

bool FoodHintCanvasScript::isSkipped() { return highestLevelUnlocked() < 2; }

// Only the first call starts the intro. Later calls get the same answer, which may already have
// been given.
Answer<bool> FoodHintCanvasScript::StartAnimation() {
    if (!std::exchange(hasBegun_, true)) play();
    return over_;
}

Routine FoodHintCanvasScript::play() {
    game().clock.holds.take(*this);
    if (!hasFocus()) co_await until(hasFocus);
    // A new player sees no panel. The first welcome is marked as shown all the same, so it doesn't
    // turn up in a later level. The hold and the answer must be settled here too, as this path
    // leaves the routine early.
    if (isSkipped()) {
        SPrefs::SetString(Welcomes[0].key, "Done");
        game().clock.holds.drop(*this);
        over_.give(true);
        co_return;
    }
    fillPanel();
    const size_t truck = size_t(GameController::instance->MyLevel->TruckNo);
    // Truck 0 is ruled out before 1 is subtracted, and a negative number has become a huge one
    // that fails the upper bound. Truck 4 uses the last entry, and truck 5 gets no welcome.
    if (truck > 0 && truck <= std::size(Welcomes) && !SPrefs::HasKey(Welcomes[truck - 1].key))
        co_await greet(Welcomes[truck - 1].text, Welcomes[truck - 1].key);

    SoundManager::PlayGameplayAudios(SoundManager::PanelsOpenClose);
    popIn(*TargetHint);
    // The panel may open behind the loading screen, so the time for reading it starts only when
    // that has gone: 1.5 seconds after a welcome, otherwise .8.
    co_await until(isLoadingScreenGone);
    co_await realSeconds(isWelcomed_ ? 1.5 : .8);
    co_await mover->StartAnimation();
    TargetHint->setActive(false);
    co_await realSeconds(.5);
    if (!hasFocus()) co_await until(hasFocus);  // the pause popup can't open before the level has started
    game().clock.holds.drop(*this);
    over_.give(true);
}

Routine FoodHintCanvasScript::greet(const std::string& text, const char* key) {
    WelcomeText->text = GetLocalizedString(text);
    popIn(*WelcomeScreen);
    co_await realSeconds(1);
    // Saved before the tap, so a player who quits while the welcome is open won't see it again.
    // Taps are accepted only half a second later, 1.5 seconds after the welcome began to open.
    SPrefs::SetString(key, "Done");
    co_await realSeconds(.5);
    TapDetectObject->setActive(true);
    co_await until([this] { return isWelcomed_; });
    TapDetectObject->setActive(false);
    WelcomeScreen->setActive(false);
}

void FoodHintCanvasScript::StartGame() { isWelcomed_ = true; }

void FoodHintCanvasScript::fillPanel() const {
    const GameController& level = *GameController::instance;
    // Carries the coloured text together with the plain number.
    auto green = [](int value) { return MarkupValue{"<color=#338F25>" + std::to_string(value) + "</color>", value}; };
    mainTargetText->text = targetLine(level.targetKind, green(level.TargetValue));
    mainTargetImage->picture = pictureOf(level.targetKind);
    mainConstraintText->text = constraintLine(level.mainConstraint, green(level.mainconstraintvalue));
    mainConstraintImage->picture = pictureOf(level.mainConstraint);
    // A level without a special constraint shows two lines instead of three.
    specialConstraint->setActive(level.specialConstraint != SpecialConstraint::NO_CONSTRAINT);
    specailConstraintText->text = GetLocalizedString(ruleOf(level.specialConstraint));
    specialConstraintImage->picture = pictureOf(level.specialConstraint);
}

}  // namespace vantorel
