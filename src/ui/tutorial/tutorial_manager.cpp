/*
 * Keeps a queue of due tutorials and plays them strictly one after another. Init() or
 * AddEventsTutorial() fills it, StartTutorial() plays the front, and OnTutorialOver() removes it
 * and goes on until the queue is empty, when the stored callback runs. hasStartedFirst_ means that
 * the front has been started, and playing_ refers to it; the late update compares the two to
 * notice a tutorial that vanished.
 */
#include "ui/tutorial/tutorial_manager.h"

#include <utility>

#include "core/service.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "ui/popups/open_popup_container.h"
#include "ui/preference_keys.h"
#include "ui/tutorial/tutorial_view.h"

namespace vantorel {

DEFINE_COMPONENT(TutorialManager)

namespace {

// A missing database counts as not being in test mode.
bool areTutorialsAllowed() { return ShowTutorials.get() && !(MyDB::instance && MyDB::instance->IsGlobalTestMode); }

void hideOverlay() {
    if (TutorialView* view = TutorialView::find()) view->HideView();
}

struct SceneTutorials : TutorialState {
    static TutorialManager* manager() { return TutorialManager::instance.get(); }

    bool IsTutorialRunning() const override { return manager() && manager()->IsTutorialRunning(); }
    bool IsTutorialAvailable() const override { return manager() && manager()->IsTutorialAvailable(); }
    void StartTutorial() override {
        if (manager()) manager()->StartTutorial(nullptr);
    }
};

}  // namespace

void provideTutorialState() { provide<TutorialState>(std::make_unique<SceneTutorials>()); }

Signal<>& TutorialManager::onTutorialStart() {
    // As its own type, the signal doesn't share its state with other signals that carry no value.
    struct Started : Signal<> {};
    return state<Started>();
}

void TutorialManager::Init(const std::vector<Tutorial*>& tutorials) {
    if (!areTutorialsAllowed() || SPrefs::GetInt(PreferenceKeys::Hint) == 1) return;
    // Whether a tutorial is due is decided now, when it is queued, and not again when its turn
    // comes.
    for (Tutorial* tutorial : tutorials)
        if (tutorial->CanStartTutorial()) currentTutorial.emplace_back(tutorial);
    tutorialRunning = false;
}

bool TutorialManager::AddEventsTutorial(Tutorial& tutorial) {
    // Joins only an empty queue, so such a tutorial never waits behind others.
    if (!areTutorialsAllowed() || IsTutorialAvailable() || !tutorial.CanStartTutorial()) return false;
    currentTutorial.emplace_back(&tutorial);
    return true;
}

void TutorialManager::StartTutorial(std::function<void()> actionToCallOnOver) {
    actionToCallOnAllTutorialOver = std::move(actionToCallOnOver);
    // With nothing queued, this returns without calling the callback.
    if (!IsTutorialAvailable()) return;
    tutorialRunning = true;  // before the first step, because all steps may end at once
    StartTutorial();
    onTutorialStart().raise();
}

void TutorialManager::StartTutorial() {
    // The flag makes a repeated call harmless while the front is playing. This overload leaves
    // tutorialRunning and the callback as they are and raises no signal.
    if (!IsTutorialAvailable() || std::exchange(hasStartedFirst_, true)) return;
    playing_ = currentTutorial.front();
    if (playing_)
        playing_->StartTutorial([self = Ref(this)] {
            if (self) self->OnTutorialOver();
        });
}

void TutorialManager::OnTutorialOver() {
    currentTutorial.pop_front();
    // Both must be reset before the next start: with the flag still set, StartTutorial() would
    // return at once and the queue would stall.
    hasStartedFirst_ = false;
    playing_ = nullptr;
    if (IsTutorialAvailable()) return StartTutorial();
    tutorialRunning = false;
    // The copy stays valid even if the callback calls StartTutorial() with a new one, which
    // replaces the member.
    if (const auto callback = actionToCallOnAllTutorialOver) guard("the callback of the tutorials", callback);
}

void TutorialManager::onLateUpdate(float) {
    if (playing_) return playing_->skipIfStuck();
    // The front was started but its Ref is empty, so its own callback will never come. Ending it
    // here lets the rest of the queue play.
    if (!hasStartedFirst_) return;
    reportError("the tutorials", "a queued tutorial was destroyed");
    hideOverlay();
    OnTutorialOver();
}

void TutorialManager::onDestroy() { hideOverlay(); }

}  // namespace vantorel
