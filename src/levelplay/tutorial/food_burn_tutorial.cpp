/*
 * Runs the hint about burnt food and holds the rest of the level meanwhile. StartFoodBurnTutorial
 * hands the station to the hint's first step, queues the hint and then holds the level; the
 * callback that it gives to StartTutorial releases it. Both directions go through holdLevel, which
 * keeps the flag, the controller and the spawner in step.
 */
#include "levelplay/tutorial/food_burn_tutorial.h"

#include "levelplay/customers/character_spawner.h"
#include "levelplay/driver/game_controller.h"
#include "levelplay/stations/multi_tap.h"
#include "levelplay/tutorial/station_steps.h"
#include "ui/language/localization.h"
#include "ui/tutorial/tutorial_manager.h"

namespace vantorel {

DEFINE_COMPONENT(FoodBurnTutorial)

bool FoodBurnTutorial::IsFoodBurnHintAvailable() const {
    return burnHint->CanStartTutorial() && !TutorialManager::instance->IsTutorialAvailable();
}

void FoodBurnTutorial::StartFoodBurnTutorial(InputButton* station) {
    if (!station) return;
    auto& step = burnHint->steps.at(0)->object().need<ItemClickedTwice>();
    step.SetInputButton(station);
    // With any other tap count, the step keeps the message that it has.
    if (MultiTap::TouchCount() == 3)
        step.viewData.msgTerm = translatable("Oops, burnt! Tap it three times to throw it away.");
    // The level is held only once the hint is accepted. After a refusal no callback would come to
    // release it.
    if (!TutorialManager::instance->AddEventsTutorial(*burnHint)) return;
    holdLevel(true);
    TutorialManager::instance->StartTutorial([self = Ref(this)] {
        // The component may be gone by now, and the flag makes sure that only a level still held
        // is released.
        if (self && self->isFoodBurnHintRunning) self->holdLevel(false);
    });
}

void FoodBurnTutorial::holdLevel(bool holds) {
    GameController& level = *GameController::instance;
    isFoodBurnHintRunning = holds;
    level.SetGameplayIntractable(!holds);
    if (holds) {
        CharacterSpawner::instance->OnBurnHintTurotialStart();
        level.hintShown.take(*this);
    } else {
        CharacterSpawner::instance->OnBurnHintTurotialOver();
        level.hintShown.drop(*this);
    }
}

}  // namespace vantorel
