/*
 * Fills the slots of the events' strip and the cards of what is at risk from templates; the slots
 * pop in, the cards appear at once.
 */
#include "events/framework/event_strip.h"

#include "engine/loading/scenes.h"
#include "engine/motion/tween.h"
#include "rewards/catalogue/reward_view.h"

namespace vantorel {

namespace {

// Grows from nothing to 1.2, shrinks to .9 and settles at 1, in .77 seconds altogether.
void popIn(Object& slot) {
    slot.scale = {};
    Sequence steps(slot);
    steps.append(scaleTo(slot, 1.2f, .5f)).append(scaleTo(slot, .9f, .15f)).append(scaleTo(slot, 1, .12f));
    steps.realTime();  // the popup pauses game time
}

}  // namespace

void showInStrip(Object& strip, const RewardDataType& reward) {
    auto& slot = create("events/strip_slot", strip).need<RewardView>();
    slot.Show(reward);
    popIn(slot.object());
}

void showInStrip(Object& strip, const PictureName& picture, int amount) {
    auto& slot = create("events/strip_slot", strip).need<RewardView>();
    // Sets the picture and the amount directly, because there is no reward for Show to take them
    // from.
    slot.picture->picture = picture;
    slot.amount->text = std::to_string(amount);
    popIn(slot.object());
}

void showAtRisk(Object& icons, const PictureName& picture, const std::string& amount) {
    Object& card = create("events/at_risk", icons);
    card.need("Picture").need<Image>().picture = picture;
    card.need("Amount").need<Text>().text = amount;
}

}  // namespace vantorel
