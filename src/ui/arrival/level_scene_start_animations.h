// A queue of animations that play when the player arrives on the map. The setting ui.startAnimations turns it on.
// A feature derives its entry from BaseLevelSceneStartAnimation, and adds it to LevelScene/StartAnimations.
#pragma once
#include <functional>
#include <utility>
#include <vector>

#include "core/vantorel.h"
#include "engine/scene/object.h"

namespace vantorel {

class BaseLevelSceneStartAnimation : public Component {
    COMPONENT(BaseLevelSceneStartAnimation)

    virtual bool CheckForAnimationPlay() const = 0;  // true if it wants to play now
    /// An override calls this, starts its animation, and calls OnAnimationOver at its end.
    virtual void OnPlayAnimation(std::function<void()> actionToCallOnAnimationOver) {
        over_ = std::move(actionToCallOnAnimationOver);
    }
    virtual void OnAnimationOver();

private:
    std::function<void()> over_;
};

/// The queue ends at the first entry that doesn't want to play, even if later ones do.
class LevelSceneStartAnimationPlayerSystem : public Component {
    COMPONENT(LevelSceneStartAnimationPlayerSystem, levelSceneStartAnimations)

    static inline Ref<LevelSceneStartAnimationPlayerSystem> instance;

    /// If the scene file names none, they are the entries below this object, in tree order.
    std::vector<Ref<BaseLevelSceneStartAnimation>> levelSceneStartAnimations;

    void OnPlayLevelSceneStartAnimationSystem(std::function<void()> actionToCallOnAllAnimationsOver);

    void onWake() override;

private:
    void PlayNextAnimation();
    size_t next_ = 0;
    std::function<void()> allOver_;
};

}  // namespace vantorel
