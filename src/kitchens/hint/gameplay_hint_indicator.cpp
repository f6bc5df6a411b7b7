/*
 * Decides when the pointing hand appears in the kitchen and what it points at. One routine counts
 * the time since the last touch and then ranks the possible taps for all waiting orders; a second
 * one leads a returning player through a dish, and the first doesn't count while it runs. Both
 * show the hand by setting the shared target, and a touch, a pause or the end of the level clears
 * it again. A lock lets the hand outlast a touch that belongs to the tap which called it up.
 */
#include "kitchens/hint/gameplay_hint_indicator.h"

#include <algorithm>
#include <tuple>
#include <utility>
#include <vector>

#include "core/diagnostics/debug_class.h"
#include "core/game_delegates.h"
#include "core/game_utilities.h"
#include "core/progress/game_data_save.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "engine/input/input.h"
#include "engine/motion/animator.h"
#include "kitchens/hint/hint_search.h"
#include "levelplay/customers/character_spawner.h"
#include "levelplay/driver/game_controller.h"
#include "levelplay/driver/level_events.h"
#include "levelplay/serving/customer_food_serve_handle.h"
#include "ui/hints/pointing_hand.h"
#include "ui/popups/my_input_controller.h"
#include "ui/popups/open_popup_container.h"
#include "ui/preference_keys.h"
#include "ui/tutorial/tutorial_manager.h"

namespace vantorel {

DEFINE_COMPONENT(GameplayHintIndicator)

namespace {

// Counts the steps after this one, but a topping counts itself as well. With INGREDIENT,
// COOKING_TOOL, TOPPING, PICK_PLATE, index 1 gives 4 - 1 - 1 = 2, index 2 gives 4 - 2 - 0 = 2 and
// index 3 gives 0. An index of -1 reads the kind of the first step and here gives 4, which ranks
// behind the real steps.
int remainingSteps(const FoodRecepiesInfo& recipe, int stepIndex) {
    const auto& steps = recipe.foodRecepieSteps;
    const bool isTopping = steps[size_t(std::max(0, stepIndex))].recepieStepType == RecepieStepType::TOPPING;
    return int(steps.size()) - stepIndex - (isTopping ? 0 : 1);
}

bool isFirstLevel() { return highestLevelUnlocked() < 2; }

bool isLevelOver() { return GameController::instance && GameController::instance->IsGameCompleted; }

/// True while the player wants hints and can tap the kitchen.
bool isHandAllowed() {
    return SPrefs::GetInt(PreferenceKeys::Hint) == 0 && !isLevelOver() && !OpenPopupContainer::IsActiveAnyPopup() &&
           !service<TutorialState>().IsTutorialAvailable() && MyInputController::CheckInputs();
}

bool isScreenUntouched() { return state<Input>().touches().empty(); }

// The text must stay readable for Date::parse, with which CheckForComebackTutorial reads it back.
void storeComebackTime() {
    SPrefs::SetString(GameplayHintIndicator::ComeBackTutorialShownAtTime, GameUtilities::Now().text());
}

}  // namespace

void GameplayHintIndicator::onWake() {
    instance = this;
    if (SPrefs::GetInt(DBKeys::LastTruckUnlocked) <= 1) showAfterTapTime = 1.5f;

    // The order matters: OnGameStart stops the comeback routine, so it would end one that was
    // started before it.
    levelEvents().listen(*this, [this](const LevelEvent& event) {
        if (event.kind != LevelEvent::Started) return;
        OnGameStart();
        CheckForComebackTutorial();
    });
    for (auto* interruption : {&GameDelegates::onLevelPause(), &GameDelegates::onLevelEnd(),
                               &GameDelegates::onLevelExtraCustomerPopUpOpen(), &TutorialManager::onTutorialStart()})
        interruption->listen(*this, [this] { OnPointerUp(); });
    // hintTarget outlives the hand, so the check of target keeps a customer who leaves from
    // restarting the wait when nothing is shown.
    GameDelegates::onCustomerLeave().listen(*this, [this](const Ref<CustomerMaster>& customer) {
        if (target && hintTarget && hintTarget->customer == customer) OnPointerUp();
    });
}

void GameplayHintIndicator::onUpdate(float) {
    if (target && isLevelOver()) DeactiveHandHintObject();  // the stations lock some time before onLevelEnd
    // The flag lasts for one frame, and the lock isn't touched in that frame.
    if (std::exchange(ignoresThisFramesTouch_, false)) return;
    const auto changed = [](const Touch& touch) { return touch.pressed || touch.released; };
    // The lock is used up only in a frame in which a touch begins or ends. After a hint from a
    // station, the frame of the press is skipped, the release uses up the lock, and the next press
    // hides the hand.
    if (std::ranges::any_of(state<Input>().touches(), changed) && !std::exchange(isPointerUpLocked, false))
        OnPointerUp();
}

void GameplayHintIndicator::OnGameStart() {
    DebugClass::DebugNormalMessage("|=>| Tutorial: In Game Hand Started!!!");
    ResetHintController();
    // Must come after the reset, which sets the time to zero. With a limit of 1.5 the time starts
    // at 3, so the first wait is over at once and an unwanted dish may be shown too.
    if (isFirstLevel()) lastCalculatedHintTime = 2 * showAfterTapTime;  // the lesson goes on without a pause
    idle_ = waitForIdlePlayer();
}

// Hides the hand even when it is locked, unlike OnPointerUp. The lock itself is left as it is.
void GameplayHintIndicator::ResetHintController() {
    idle_.stop();
    comeback_.stop();
    lastCalculatedHintTime = 0;
    hintTarget.reset();
    DeactiveHandHintObject();
}

// Two routines depend on these values: leadThroughDish goes on when isWaitingForTap is cleared,
// and waitForIdlePlayer starts a new wait when the time drops to the limit or below.
void GameplayHintIndicator::OnPointerUp() {
    if (isPointerUpLocked) return;
    isWaitingForTap = false;
    lastCalculatedHintTime = 0;
    DeactiveHandHintObject();
}

// Leaves the time and hintTarget alone, so hiding the hand this way doesn't restart the wait.
void GameplayHintIndicator::DeactiveHandHintObject() {
    target = nullptr;
    hintHandObject->setActive(false);
}

void GameplayHintIndicator::LockPointerUpForTime(float time) {
    isPointerUpLocked = true;
    // The lock can end earlier, since onUpdate uses it up on the first touch that begins or ends.
    after(*this, double(time), [this] { isPointerUpLocked = false; });
}

// Built on first use and then kept, so the first call has to come after the kitchen has hidden its
// locked items.
const FoodReceipiesCreationData& GameplayHintIndicator::recipes() {
    if (!recipes_) recipes_ = std::make_unique<FoodReceipiesCreationData>();
    return *recipes_;
}

bool GameplayHintIndicator::CanShowGameplayHint() const { return !target && isHandAllowed(); }

void GameplayHintIndicator::ShowHintHandObjectAt(Object& shown, const std::string& clip) {
    DebugClass::DebugMessageWithColor("ShowHintHandObjectAt: " + shown.name, "blue");
    target = &shown;
    hintHandObject->setActive(true);
    hintHandObject->need<Animator>().playFrom(clip, 0);
    // Places the hand right away; otherwise it would keep its former position until the next late
    // update.
    onLateUpdate(0);
}

/// The station moves when the window changes its size.
void GameplayHintIndicator::onLateUpdate(float) {
    if (!target) return;
    const Vec2 point = target->world()(target->box().centre());
    hintHandObject->setWorldPosition(point);
    hintHandObject->scale = handMirroringAt(point);
}

// ---- the idle player

Routine GameplayHintIndicator::waitForIdlePlayer() {
    // Each round has three parts: wait until the player has been idle long enough, look for a tap
    // until an order yields one, and then hold until a touch resets the time.
    for (;;) {
        while (lastCalculatedHintTime <= showAfterTapTime) {
            co_await nextFrame();
            // This is game time, which stands still here while the comeback tutorial runs.
            if (!IsComebackTutorialOn()) lastCalculatedHintTime += gameClock().delta;
        }
        StartCalculationForHint();
        // A touch during these retries sets the time back but doesn't leave the loop. An order's
        // tap may therefore be shown again after a second, while an unwanted dish has to wait for
        // the full time.
        while (!hintTarget) {
            co_await seconds(1);
            lastCalculatedHintTime += 1;
            StartCalculationForHint();
        }
        co_await until([this] { return lastCalculatedHintTime <= showAfterTapTime; });
    }
}

void GameplayHintIndicator::StartCalculationForHint() {
    // Advice to throw a dish away leaves hintTarget empty, so the idle routine comes back here
    // every second. This takes the hand off the dish once it has gone or a new order can use it.
    if (target && target == unwantedDish_ && findUnwantedDish() != target.get()) DeactiveHandHintObject();
    // A hand that is already shown stays where it is, because a set target ends the calculation
    // here.
    if (!CanShowGameplayHint()) return;
    hintTarget.reset();
    for (const auto& customer : CustomerFoodServeHandle::instance->ActiveCustomers) considerOrderOf(*customer);
    if (!hintTarget && isFirstLevel())
        for (auto* customer : CharacterSpawner::instance->CustomersFoundEmptyPos->allInChildren<CustomerMaster>())
            considerOrderOf(*customer);  // the dough can be fried while its customer is still walking
    if (hintTarget) return ShowHintHandObjectAt(*hintTarget->hintTransform);
    if (lastCalculatedHintTime <= showAfterTapTime) return;  // the player may have plans for the dish
    if (Object* dish = findUnwantedDish()) {
        unwantedDish_ = dish;
        ShowHintHandObjectAt(*dish, "animation3");  // it taps twice
    }
}

/// Returns a dish that a new player may not know how to get rid of, or null. It takes the plate that an order needs.
Object* GameplayHintIndicator::findUnwantedDish() {
    if (GameController::instance->specialConstraint == SpecialConstraint::NO_DUSTBIN) return nullptr;
    // The orders of all customers are gathered before a plate is judged, as a dish that suits any
    // one of them must not be thrown away.
    std::vector<std::string> ordered;
    for (const auto& customer : CustomerFoodServeHandle::instance->ActiveCustomers)
        for (const TotalCoinsForFood* dish : CustomerFoodServeHandle::missingItems(*customer))
            ordered.push_back(dish->code);
    // Only places that can make an ordered dish are searched, since a full plate elsewhere holds
    // up no order.
    for (const std::string& code : ordered)
        if (const FoodRecepiesInfo* recipe = recipes().recipeOf(code))
            if (Object* dish = unwantedDish(*recipe->place, ordered)) return dish;
    return nullptr;
}

void GameplayHintIndicator::considerOrderOf(CustomerMaster& customer) {
    // The smallest tuple wins, compared from left to right. Priority 0.8 with three steps left
    // gives (-0.8, 3) and beats priority 0.5 with none left, (-0.5, 0). Only equal priorities are
    // decided by the steps, and then by the lower fill amount.
    const auto rank = [](const CustomerServableHintInfo& hint) {
        return std::tuple(-hint.priority, hint.remainingSteps, hint.customer->MyFillAmount);
    };
    // The curve takes the impatience, so a fill amount of 0.25 is looked up at 0.75.
    const float priority = customerFillPriorityForMoreThanOneSteps(1 - customer.MyFillAmount);
    for (const TotalCoinsForFood* dish : CustomerFoodServeHandle::missingItems(customer)) {
        const FoodRecepiesInfo* recipe = recipes().recipeOf(dish->code);
        const auto found = recipe ? findNextTap(*recipe) : GameplayHintCalculationData{};
        // Covers both a dish without a recipe and a recipe for which no tap is useful now.
        if (!found) continue;
        const CustomerServableHintInfo hint{&customer, found.targetTransform, priority,
                                            remainingSteps(*recipe, found.stepIndex)};
        // On a full tie the earlier candidate stays.
        if (!hintTarget || rank(hint) < rank(*hintTarget)) hintTarget = hint;
    }
}

void GameplayHintIndicator::ShowGameplayTapConditionHintFor(const std::string& elementID, RecepieStepType kind) {
    // The lock and the time are set before the checks below, so they take effect even when no hand
    // is shown.
    isPointerUpLocked = true;
    ignoresThisFramesTouch_ = true;  // a station calls this on its press, and the lock is meant for the release
    // Exactly the limit, not more: the idle routine leaves its hold at "<=" and needs just one
    // more frame of game time to calculate again.
    lastCalculatedHintTime = showAfterTapTime;
    if (kind != RecepieStepType::COOKING_TOOL || !isHandAllowed()) return;
    for (const CookingPlace& place : recipes().places())
        for (const PlateStep& step : place.steps()) {
            // A station can serve several steps. Each match moves the hand, so the last one
            // decides, and without a match the hand stays as it was.
            Object* next = nullptr;
            if (step.stove && step.stove->object().id() == elementID) next = missingBun(place, step);
            if (step.machine && step.machine->object().id() == elementID) next = step.startButton();
            if (next) ShowHintHandObjectAt(*next);
        }
}

// ---- the returning player

void GameplayHintIndicator::CheckForComebackTutorial() {
    const auto shown = Date::parse(SPrefs::GetString(ComeBackTutorialShownAtTime));
    // Without a readable time there is nothing to measure from, so this start only sets the clock
    // going.
    if (!shown) return storeComebackTime();
    // With the default limits, 25 hours since the stored time and 2 days of play make it due; 20
    // hours or 3 days don't.
    const bool isDue = (GameUtilities::Now() - *shown).totalHours() >= double(comeBackTutorialShowAfterHours) &&
                       SPrefs::GetInt(TotalGameOpenedDayCount) <= showComeBackTutorialForDays;
    if (isDue && !IsComebackTutorialOn()) comeback_ = leadThroughDish();
}

Routine GameplayHintIndicator::leadThroughDish() {
    using enum RecepieStepType;
    co_await nextFrame();  // a level without an intro may start before the kitchen has hidden its locked items
    const std::vector<std::string>& dishes = recipes().showRecepieStepsTutorial;
    if (dishes.empty()) co_return;
    // The lookup can't fail, because the constructor of the recipes lists only tutorial dishes
    // that have one.
    const FoodRecepiesInfo& recipe = *recipes().recipeOf(game().random.pick(dishes));
    for (const RecepieStep& step : recipe.foodRecepieSteps) {
        const RecepieStepType kind = step.recepieStepType;
        // A topping's own cooking needs no round of its own, since the search for TOPPING also
        // finds the taps that cook it. Serving is left to the player.
        if (kind == PICK_PLATE || kind == TOPPING_TOOL || kind == TOPPING_INGREDIENT) continue;
        co_await until([this] { return CanShowGameplayHint(); });
        // False also comes back when the hand shows the bun that is needed first. The loop then
        // tries again until the step's own target can be tapped.
        while (!ShowGameplayHintFor(step, recipe)) {
            co_await seconds(.5);
            co_await until(isScreenUntouched);  // the release of a tap that is under way must not count for this step
        }
        // Set only once the hand points at the step itself, so a tap on the bun doesn't count as
        // the step.
        isWaitingForTap = true;
        co_await until([this] { return !isWaitingForTap; });
        co_await until(isScreenUntouched);  // nor must the release of that tap count for the next one
    }
    // Reached only after the last step. If a reset stops the routine earlier, the old time stays,
    // and the tutorial is still due at the next start if the day count allows it.
    storeComebackTime();
}

bool GameplayHintIndicator::ShowGameplayHintFor(const RecepieStep& step, const FoodRecepiesInfo& recipe) {
    // Only the kind is passed on, so with several toppings the hand may show another one than this
    // step's.
    const auto found = findStepTarget(recipe, step.recepieStepType);
    if (!found || !isHandAllowed()) return false;
    ShowHintHandObjectAt(*found.targetTransform);
    // Keeps a lock that is already set, and adds one for the bun so that the next touch to begin
    // or end doesn't hide the hand.
    isPointerUpLocked |= found.isTapOnCondition;
    return !found.isTapOnCondition;
}

}  // namespace vantorel
