/*
 * Turns the cause of a loss into an icon, a reason and a piece of advice. Show asks explain for
 * the two texts and pictureOf for the icon; both look at the level's special constraint only if
 * the cause is neither time nor customers. The texts stay in English until Show translates them.
 */
#include "progression/ending/loss_reason.h"

#include "core/session/always_alive_script.h"
#include "levelplay/driver/game_controller.h"
#include "levelplay/hud/level_pictures.h"
#include "ui/language/localization.h"

namespace vantorel {

DEFINE_COMPONENT(LossReason)

namespace {

struct Explanation {
    const char *reason, *advice;
};

/// Burnt food blocks its machine until it is thrown away.
bool hasFoodBurnt() {
    const auto& record = AlwaysAliveScript::instance->CurrentLevelProgress;
    // The progress record can be null, which counts as no burnt food.
    return record && record->FoodBurns > 0;
}

// The order matters: time and customers are settled first, so a level with a NO_BURN rule that
// runs out of time still says "Out of time!".
Explanation explain(ExtraChanceType cause, SpecialConstraint rule) {
    if (cause == ExtraChanceType::Time)
        return {translatable("Out of time!"),
                translatable("Cook ahead, so that the food is ready when customers order.")};
    if (cause == ExtraChanceType::Customer)
        return {translatable("Out of customers!"), translatable("Serve quickly to earn tips, likes and combos.")};
    const char* watchTheHeat = translatable("Take the food off the heat before it starts to smoke.");
    if (rule == SpecialConstraint::NO_BURN) return {translatable("You burnt the food!"), watchTheHeat};
    // Burnt food has to be thrown away, so after a burn the useful advice is about the heat and
    // not about toppings.
    if (rule == SpecialConstraint::NO_DUSTBIN)
        return {translatable("You threw food away!"),
                hasFoodBurnt() ? watchTheHeat : translatable("Add toppings only when a customer orders them.")};
    // What is left is a broken rule other than the two above.
    return {translatable("You lost a customer!"), translatable("Serve the least patient customer first.")};
}

}  // namespace

PictureName pictureOf(ExtraChanceType cause) {
    // This calls the overload for SpecialConstraint, not this function again.
    if (cause == ExtraChanceType::Constraint) return pictureOf(GameController::instance->specialConstraint);
    return pictureOf(cause == ExtraChanceType::Time ? MainConstraint::TIME : MainConstraint::CUSTOMERS);
}

void LossReason::Show(ExtraChanceType cause) {
    const Explanation explanation = explain(cause, GameController::instance->specialConstraint);
    picture->picture = pictureOf(cause);
    words->text = GetLocalizedString(explanation.reason);
    if (advice) advice->text = GetLocalizedString(explanation.advice);
}

}  // namespace vantorel
