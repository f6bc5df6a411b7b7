/*
 * Counts `timer` down while the cover is shown, then fades it out and switches the object off,
 * which resets the timer for the next showing.
 */
#include "social/teams/loading_screen.h"

#include "engine/loading/scenes.h"
#include "engine/view/canvas.h"

namespace vantorel {

DEFINE_COMPONENT(LoadingScreen)

namespace {
constexpr float HalfShown = .8f, ShowSeconds = .1f, HideSeconds = .8f;
}

void LoadingScreen::onEnable() {
    isHiding_ = false;
    if (state<Scenes>().name() != "LevelScene") return object().setActive(false);
    auto& cover = object().need<Group>();
    cover.alpha = HalfShown;
    fading_ = fadeTo(cover, 1, ShowSeconds);
}

void LoadingScreen::onUpdate(float seconds) {
    if (timer > 0) timer -= seconds;
    if (timer > 0 || isHiding_) return;
    // Marks the fade as started, or each later frame would start it anew.
    isHiding_ = true;
    fading_.kill();
    fading_ = fadeTo(object().need<Group>(), 0, HideSeconds).then([this] { object().setActive(false); });
}

void LoadingScreen::onDisable() {
    fading_.kill();
    timer = FullTime;
}

}  // namespace vantorel
