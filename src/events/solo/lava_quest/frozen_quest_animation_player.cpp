// Opens the lava quest as one of the map's start animations.
#include <utility>

#include "events/solo/lava_quest/frozen_quest_controller.h"
#include "events/solo/lava_quest/frozen_quest_event.h"
#include "ui/arrival/level_scene_start_animations.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/my_input_controller.h"

namespace vantorel {

// Holds the map's start animations while the lava quest is open: the animation counts as over only
// when the popup has closed.
class FrozenQuestAnimationPlayer : public BaseLevelSceneStartAnimation {
    COMPONENT_FROM(FrozenQuestAnimationPlayer, BaseLevelSceneStartAnimation)

    bool CheckForAnimationPlay() const override {
        return lavaQuest().IsEventRunning() && lavaQuest().wantsToOpen() && hasPopup<FrozenQuestController>();
    }
    void OnPlayAnimation(std::function<void()> actionToCallOnAnimationOver) override {
        BaseLevelSceneStartAnimation::OnPlayAnimation(std::move(actionToCallOnAnimationOver));
        // The popup waits for the player's taps, so input has to work before it opens.
        MyInputController::EnableInputs();
        play();
    }

private:
    // Suspends until the popup is closed. Without the final call the map would go on waiting for
    // this animation.
    Routine play() {
        lavaQuest().open();
        co_await getPopup<FrozenQuestController>().untilClosed();
        OnAnimationOver();
    }
};

DEFINE_COMPONENT(FrozenQuestAnimationPlayer)

}  // namespace vantorel
