/*
 * Plays the kitchen's tutorial steps: they point the view at a station, let it take taps and wait
 * for its answer. In ItemClicked, showStation picks the station and shows the view, whose callback
 * sets wasTapped_ for untilTapped to see. TimerItemClicked reuses both, but lets the food cook in
 * between. The cleanUp methods detach a step from its station again.
 */
#include "levelplay/tutorial/station_steps.h"

#include "levelplay/stations/item.h"
#include "levelplay/stations/non_auto_item_script.h"
#include "levelplay/tutorial/customer_steps.h"
#include "ui/tutorial/tutorial_view.h"

namespace vantorel {

DEFINE_COMPONENT(AutoItemInPlate)
DEFINE_COMPONENT(ItemClicked)
DEFINE_COMPONENT(TimerItemClicked)
DEFINE_COMPONENT(ItemClickedTwice)

Routine AutoItemInPlate::play() {
    nonAutoItemScript.need<NonAutoItemScript>().OnTutorial_AddItemInPlate(animationName, itemCode);
    OnStepComplete();
    co_return;
}

// ---- one tap

InputButton& ItemClicked::showStation() {
    station_ = upgradeItemSprite.isSet() ? &upgradeItemSprite.need<UpgradeItemSprite>().currentInputButton()
                                         : &inputButton.need<InputButton>();
    // Forgets earlier taps, else one from before this step could end it.
    station_->SetIsItemClicked(false);
    wasTapped_ = false;
    circleCurrentCustomer(viewData);
    showView(&station_->object(), [self = Ref(this)] {
        // If the station hasn't taken a tap yet, this stays false and the step goes on waiting.
        if (self && self->station_) self->wasTapped_ = self->station_->GetIsItemClicked();
    });
    return *station_;
}

Until ItemClicked::untilTapped() {
    return untilDoneWith(station_->object(), [this] { return wasTapped_; });
}

Routine ItemClicked::play() {
    showStation();
    // The station takes taps just while the circle's button is enabled.
    TutorialView::get().onCircleButtonEnable.listen(*this, [this](bool on) { station_->SetIntrectable(on); });
    co_await untilTapped();
    OnStepComplete();
}

void ItemClicked::cleanUp() {
    TutorialStepWithView::cleanUp();
    if (TutorialView* view = TutorialView::find()) view->onCircleButtonEnable.leave(*this);
    // The station is null if the step is cleaned up before showStation has run.
    if (station_) station_->SetIntrectable(false);
}

Routine TimerItemClicked::play() {
    // The base class keeps its station_ private, so this step holds its own reference.
    const Ref<InputButton> station = &showStation();
    // Hides the hand while there is nothing to tap yet. It comes back below if the data asks for
    // one.
    TutorialView::get().goHand->setActive(false);
    // With an upgradeItemSprite the timer is looked for in the current level's station, and
    // timerHolder is ignored.
    const Object& holder = timerHolder.isSet() && !upgradeItemSprite.isSet() ? timerHolder.need() : station->object();
    if (const Ref<CookTimerScript> timer = holder.getInChildren<CookTimerScript>(true); timer && timer->isRunning()) {
        timer->spareThisItem();
        timer->CookTime = 1;
        // Also ends when the timer disappears or stops, so that the tutorial can't hang on it.
        co_await until(
            [&] { return !timer || !timer->isRunning() || timer->CookState == CookTimerScript::Cook::Burn; });
    }
    co_await realSeconds(.5);
    TutorialView::get().goHand->setActive(viewData.showHand);
    station->SetIntrectable(true);
    co_await untilTapped();
    OnStepComplete();
}

// ---- throwing away

Routine ItemClickedTwice::play() {
    const Answer<bool> thrown;
    station_ = &inputButton.need<InputButton>();
    // The station may be chosen at run time through SetInputButton, so the view's target and
    // layout are set here.
    viewData.pointAt(inputButton);
    viewData.msgOffset = {0, 1.7f};
    viewData.circleScale = {1, 1};
    station_->SetIntrectable(true);
    // The callback keeps its own copy of the answer, and stays on the station until cleanUp takes
    // it off.
    station_->SetMultipleClickAction([thrown] { thrown.give(true); });
    showView();
    co_await untilDoneWith(station_->object(), [&] { return thrown.given(); });
    OnStepComplete();
}

void ItemClickedTwice::cleanUp() {
    TutorialStepWithView::cleanUp();
    if (station_) station_->SetMultipleClickAction(nullptr);
}

}  // namespace vantorel
