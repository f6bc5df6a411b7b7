/*
 * Decides whether a tutorial is due and then walks through its steps one at a time. Each step gets
 * a callback that advances the index and starts the next, until the last one, or a skip, leads to
 * OnComplete(). The stored onComplete callback doubles as the playing flag, so a run ends when it
 * is cleared. Steps can finish inside their own start call, which is why state is set before a
 * step starts and checked again after calls that may end it.
 */
#include "ui/tutorial/tutorial.h"

#include <algorithm>
#include <utility>

#include "core/progress/game_data_save.h"
#include "core/session/always_alive_script.h"
#include "core/store/sprefs.h"
#include "engine/loading/scenes.h"
#include "ui/tutorial/tutorial_manager.h"
#include "ui/tutorial/tutorial_view.h"

namespace vantorel {

DEFINE_COMPONENT(BaseTutorialCondition)
DEFINE_COMPONENT(Tutorial)
DEFINE_COMPONENT(TutorialGroup)

void Tutorial::onWake() {
    for (TutorialStep* step : object().allInChildren<TutorialStep>(true)) steps.emplace_back(step);
}

// ---- whether it is due

bool Tutorial::CanStartTutorial() const {
    return (CanStart() && GetLevelPassConditionResult() && AreTutorialConditionsPassed()) || isPlayEveryTime;
}

bool Tutorial::CanStart() const { return SPrefs::GetInt(prefsKey, 1) == 1; }

void Tutorial::OnTutorialPlayed() { SPrefs::SetInt(prefsKey, 0); }

bool Tutorial::GetSceneCondition() const {
    const bool isInLevel = state<Scenes>().name() == "gameplay";
    return levelNo == (isInLevel ? AlwaysAliveScript::instance->ThiscurrentLevel : highestLevelUnlocked());
}

bool Tutorial::AreTutorialConditionsPassed() const {
    // A tutorial without conditions passes, since all_of is true for an empty range.
    return std::ranges::all_of(object().allInChildren<BaseTutorialCondition>(true),
                               &BaseTutorialCondition::IsConditionPassed);
}

// ---- playing

void Tutorial::StartTutorial(std::function<void()> done) {
    onComplete = std::move(done);
    isSkipEventArmed_ = true;
    isSkipping_ = false;
    currentStepIndex = 0;
    // This comes first, because the tutorial may be over, and the next one running, when its first step returns.
    if (TutorialView* view = TutorialView::find())
        view->SetSkipClickAction([self = Ref(this)] {
            if (self) self->OnSkip();
        });
    StartCurrentStep();
    if (isMarkSaveOnTutorialLoad) OnTutorialPlayed();
    _OnTutorialStart();
}

TutorialStep* Tutorial::currentStep() const {
    return isPlaying() && currentStepIndex < steps.size() ? steps[currentStepIndex].get() : nullptr;
}

void Tutorial::StartCurrentStep() {
    if (TutorialStep* step = currentStep())
        step->StartStep([self = Ref(this)] {
            if (self) self->OnStepComplete();
        });
}

void Tutorial::OnStepComplete() {
    // During a skip the index stays put and the remaining steps are dropped: skipping the first of
    // three steps goes straight to OnComplete().
    if (isSkipping_ || ++currentStepIndex == steps.size())
        OnComplete();
    else
        StartCurrentStep();
}

void Tutorial::OnComplete() {
    OnTutorialPlayed();
    // The callback is taken out before it is called, so isPlaying() is already false inside it,
    // and a new run started from there keeps its own callback.
    if (const auto done = std::exchange(onComplete, nullptr)) done();
}

void Tutorial::OnSkip() {
    // Setting the flag here also stops a second skip from entering while the event or the step is
    // still handling the first.
    if (!isPlaying() || std::exchange(isSkipping_, true)) return;
    if (isSkipEventArmed_) OnSkipBtnClick();
    // Either the run is over, or it was ended and started anew, which has reset isSkipping_; the
    // new run must not be skipped.
    if (!isSkipping_ || !isPlaying()) return;  // the event has ended the step
    if (TutorialStep* step = currentStep()) return step->OnStepSkipped();
    if (TutorialView* view = TutorialView::find()) view->HideView();
    OnComplete();
}

void Tutorial::skipIfStuck() {
    const TutorialStep* step = currentStep();
    // A tutorial without steps has no current step although it is playing, so it counts as stuck
    // and ends here too.
    if (!isPlaying() || (step && !step->hasFailed())) return;
    reportError("the tutorial " + pathOf(*this),
                "it is skipped, because its step " + std::to_string(currentStepIndex + 1) + " can't go on");
    OnSkip();
}

// ---- groups

void TutorialGroup::onEnable() {
    if (queuesAtStart) queue();
}

void TutorialGroup::queue() const {
    if (TutorialManager::instance) TutorialManager::instance->Init(object().allInChildren<Tutorial>());
}

}  // namespace vantorel
