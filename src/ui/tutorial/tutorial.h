// A tutorial, its start conditions, and the groups in which scenes keep their tutorials. See docs/tutorials.md.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "ui/tutorial/tutorial_step.h"

namespace vantorel {

/// Goes on a tutorial's object. The tutorial starts only when all of its conditions pass.
class BaseTutorialCondition : public Component {
    COMPONENT(BaseTutorialCondition)

    virtual bool IsConditionPassed() const { return false; }
};

/// Its steps are the components of its children, in their order.
class Tutorial : public Component {
    COMPONENT(Tutorial, prefsKey, isMarkSaveOnTutorialLoad, levelNo, isConditionOverride, isPlayEveryTime,
              OnSkipBtnClick, _OnTutorialStart)
    ACTIONS(OnTutorialPlayed, RemoveOnSkipBtnListner)

    std::string prefsKey;                   // the save holds 0 under it once the tutorial was played
    bool isMarkSaveOnTutorialLoad = false;  // it counts as played from its start, and not only from its end
    int levelNo = 0;                        // the level being played or, on the map, the highest unlocked one
    bool isConditionOverride = false;       // ignores levelNo
    bool isPlayEveryTime = false;           // ignores the save, levelNo and the conditions
    Action OnSkipBtnClick, _OnTutorialStart;
    std::vector<Ref<TutorialStep>> steps;

    bool CanStartTutorial() const;
    bool CanStart() const;  // true until it has been played
    bool GetLevelPassConditionResult() const { return isConditionOverride || GetSceneCondition(); }
    bool GetSceneCondition() const;
    bool AreTutorialConditionsPassed() const;

    void StartTutorial(std::function<void()> done);
    /// Ends the tutorial, which then counts as played.
    void OnSkip();
    void OnTutorialPlayed();
    void RemoveOnSkipBtnListner() { isSkipEventArmed_ = false; }  // for the rest of this run

    bool isPlaying() const { return bool(onComplete); }
    TutorialStep* currentStep() const;  // null unless it is playing
    /// Reports the error and skips the tutorial when its step can't go on.
    void skipIfStuck();

    void onWake() override;

private:
    void StartCurrentStep();
    void OnStepComplete();
    void OnComplete();

    std::function<void()> onComplete;
    size_t currentStepIndex = 0;
    bool isSkipEventArmed_ = false, isSkipping_ = false;
};

/// Its children are tutorials, which it hands to the manager in their order.
class TutorialGroup : public Component {
    COMPONENT(TutorialGroup, queuesAtStart)

    bool queuesAtStart = true;  // false: the screen that owns the group calls queue()

    void queue() const;
    void onEnable() override;
};

}  // namespace vantorel
