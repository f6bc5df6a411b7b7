// Queues a scene's tutorials and plays them one after another.
#pragma once
#include <deque>
#include <functional>
#include <vector>

#include "engine/base/signal.h"
#include "engine/scene/setting.h"
#include "ui/tutorial/tutorial.h"

namespace vantorel {

/// The game switches this on when it opens its window. Scripts, tests and tools have no tutorials unless they ask.
inline const Setting<bool> ShowTutorials("ui.tutorials", false,
                                         "Shows tutorials. It is on when the game has a window.");

/// The map and the level each have one, so the queue and the callback end with their scene.
class TutorialManager : public Component {
    COMPONENT(TutorialManager)

    static inline Ref<TutorialManager> instance;

    static Signal<>& onTutorialStart();  // a run has been started with a callback

    /// Queues those that are due, unless the player has switched hints off.
    void Init(const std::vector<Tutorial*>& tutorials);
    /// Queues the tutorial if it is due and the queue is empty, whatever the hints switch says. Returns whether it did.
    bool AddEventsTutorial(Tutorial&);

    /// Plays the queue and then calls back. With an empty queue it doesn't, so ask IsTutorialAvailable first.
    void StartTutorial(std::function<void()> actionToCallOnOver);
    /// Plays the queue without counting as running, so the back key keeps working.
    void StartTutorial();

    bool IsTutorialAvailable() const { return !currentTutorial.empty(); }
    bool IsTutorialRunning() const { return tutorialRunning; }
    Tutorial* playing() const { return playing_.get(); }

    void onWake() override { instance = this; }
    void onLateUpdate(float) override;
    void onDestroy() override;

private:
    void OnTutorialOver();

    std::deque<Ref<Tutorial>> currentTutorial;  // the first one is playing, or plays next
    std::function<void()> actionToCallOnAllTutorialOver;
    bool tutorialRunning = false;
    bool hasStartedFirst_ = false;
    Ref<Tutorial> playing_;
};

/// Provides TutorialState, which asks the current scene's manager.
void provideTutorialState();

}  // namespace vantorel
