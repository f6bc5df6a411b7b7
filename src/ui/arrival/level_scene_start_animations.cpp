/*
 * Plays the start animations one after another as a single effect of the arrival. Each entry gets
 * a callback that OnAnimationOver calls, and this starts the next one. When the entries run out or
 * one declines, the arrival's own callback is called.
 */
#include "ui/arrival/level_scene_start_animations.h"

#include <algorithm>

#include "engine/scene/setting.h"
#include "engine/scene/world.h"
#include "ui/arrival/arrival_panels.h"

namespace vantorel {

DEFINE_COMPONENT(BaseLevelSceneStartAnimation)
DEFINE_COMPONENT(LevelSceneStartAnimationPlayerSystem)

namespace {

const Setting<bool> StartAnimations("ui.startAnimations", false, "Plays the start animations on arrival on the map.");

// A destroyed entry counts as one that declines, so it ends the queue too.
bool wantsToPlay(const Ref<BaseLevelSceneStartAnimation>& entry) { return entry && entry->CheckForAnimationPlay(); }

}  // namespace

void BaseLevelSceneStartAnimation::OnAnimationOver() {
    // Emptied before the call, so a second OnAnimationOver does nothing.
    if (const auto over = std::exchange(over_, nullptr)) over();
}

void LevelSceneStartAnimationPlayerSystem::onWake() {
    firstWins(instance, *this);
    if (levelSceneStartAnimations.empty())
        for (auto* entry : object().allInChildren<BaseLevelSceneStartAnimation>())
            levelSceneStartAnimations.emplace_back(entry);
    // Read only on waking, so a later change of the setting doesn't affect this object.
    if (!StartAnimations.get()) return;
    state<ArrivalPanels>().addEffect(ArrivalEffect::StartAnimations, *this, [this](std::function<void()> done) {
        OnPlayLevelSceneStartAnimationSystem(std::move(done));
    });
}

void LevelSceneStartAnimationPlayerSystem::OnPlayLevelSceneStartAnimationSystem(
    std::function<void()> actionToCallOnAllAnimationsOver) {
    allOver_ = std::move(actionToCallOnAllAnimationsOver);
    next_ = 0;
    PlayNextAnimation();
}

void LevelSceneStartAnimationPlayerSystem::PlayNextAnimation() {
    if (next_ < levelSceneStartAnimations.size() && wantsToPlay(levelSceneStartAnimations[next_])) {
        // The index moves on before the entry starts. Otherwise an entry that ends at once would
        // be played again by the nested call.
        levelSceneStartAnimations[next_++]->OnPlayAnimation([self = Ref(this)] {
            if (self) self->PlayNextAnimation();
        });
    } else if (const auto allOver = std::exchange(allOver_, nullptr)) {
        allOver();
    }
}

}  // namespace vantorel
