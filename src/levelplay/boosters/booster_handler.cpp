/*
 * Keeps the booster bar in step with the level. Each icon's object follows the level's booster
 * flag, while popIn reveals its picture separately, so a booster can take its place in the row
 * before it is seen. refresh runs at the start and on every boostersChanged signal, and
 * ShowChildObject decides whether the pictures may appear. A booster with a time limit is counted
 * down in game time and then switched off, unless the player also has it from another source.
 */
#include "levelplay/boosters/booster_handler.h"

#include "core/session/always_alive_script.h"
#include "engine/scene/world.h"
#include "engine/view/layout.h"
#include "levelplay/boosters/booster_sounds.h"
#include "levelplay/boosters/pre_level_boosters.h"
#include "levelplay/driver/game_controller.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(BoosterModule)
DEFINE_COMPONENT(BoosterHandler)

namespace {

using Key = SelectBoosterKey;

bool isInForce(Key key) {
    const GameController& level = *GameController::instance;
    switch (key) {
        case Key::NoBurnBoosterStorage:
            return level.NoBurnBooster;
        case Key::TwoXBoosterStorage:
            return level.TwoXBooster;
        case Key::InstaCookBoosterStorage:
            return level.InstaCookBooster;
        case Key::AutoServeBoosterStorage:
            return level.AutoServeBooster;
    }
    return false;
}

}  // namespace

void BoosterModule::popIn() {
    picture->setActive(true);
    SoundManager::PlayGameplayAudios(BoosterSounds::BOOSTER_IMAGE_APPEAR);
    // Pop-ins run in real time, so they don't wait for a held game clock.
    punch(*picture, picture->scale, {-.2f, -.2f}, 1, 5, .2f).realTime();
}

void BoosterHandler::onWake() { firstWins(instance, *this); }

void BoosterHandler::onStart() {
    GameController::instance->boostersChanged.listen(*this, [this] { refresh(); });
    refresh();
}

void BoosterHandler::refresh() {
    for (size_t i = 0; i < icons.size(); i++) {
        Object& icon = icons[i]->object();
        bool inForce = isInForce(Key(i));
        if (inForce && !icon.active()) icon.setIndex(-1);  // a new icon goes last
        icon.setActive(inForce);
        // popIn skips pictures that are active, so an ended booster's picture must be hidden, or
        // it wouldn't pop in the next time.
        if (!inForce) icons[i]->picture->setActive(false);
    }
    layoutNow(object());                // flying icons need the final positions
    if (shown_) ShowChildObject(true);  // restarts, since several boosters may be added at once
}

void BoosterHandler::ShowChildObject(bool shown) {
    shown_ = shown;
    popping_.stop();
    if (shown)
        popping_ = popIn();
    else
        for (const auto& icon : icons) icon->picture->setActive(false);
}

Routine BoosterHandler::popIn() {
    // With nothing shown yet and only no burn and instant cook in force, their pictures appear
    // after 0.2 s and 0.3 s.
    const bool isFirst = !icons.at(size_t(Key::AutoServeBoosterStorage))->picture->active();
    if (isFirst) co_await realSeconds(.1);  // so that the first icon pops in after 0.2 s
    for (Key key : {Key::AutoServeBoosterStorage, Key::TwoXBoosterStorage, Key::NoBurnBoosterStorage,
                    Key::InstaCookBoosterStorage}) {
        BoosterModule& icon = *icons.at(size_t(key));
        if (!icon.object().active() || icon.picture->active()) continue;
        co_await realSeconds(.1);
        icon.popIn();
    }
}

Object* BoosterHandler::GetPosition(SelectBoosterKey key) const {
    return size_t(key) < icons.size() ? &icons[size_t(key)]->object() : nullptr;
}

void BoosterHandler::InitializeForBoosterRush(SelectBoosterKey key, int seconds) {
    if (key != Key::TwoXBoosterStorage && isInForce(key)) countDown(key, seconds);
}

// The count runs on game time, so it stands still while the clock is held. A start of 3 shows 3, 2
// and 1 for a second each; zero or less ends the booster at once.
Routine BoosterHandler::countDown(SelectBoosterKey key, int left) {
    BoosterModule& icon = *icons.at(size_t(key));
    icon.timerObject->setActive(true);
    for (; left > 0; left--) {
        icon.timerText->text = std::to_string(left);
        co_await seconds(1);
    }
    icon.timerObject->setActive(false);
    DeActivateBooster(key);
}

/// Ends a free booster, unless the player also has it from an unlimited timer or an event.
void BoosterHandler::DeActivateBooster(SelectBoosterKey key) {
    const PreLevelBooster& own = preLevelBooster(key);
    AlwaysAliveScript& chosen = *AlwaysAliveScript::instance;
    if (chosen.IsUnlimitedTimerRunning(own.timer) || chosen.*own.forced) return;
    // The choice is cleared along with the level's flag; otherwise isChosen would still report the
    // booster.
    chosen.*own.chosen = false;
    GameController::instance->SetBooster(key, false);
}

}  // namespace vantorel
