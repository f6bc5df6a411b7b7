/*
 * Plays a running level through touch input, where each tap is a press in one update and a release
 * in the next. onUpdate lets the tutorial and the food hint go first, waits out pause_, then asks
 * decide for an object and hands it to tap, now and then with a deliberate slip. decide ranks the
 * moves that planMoves finds at each row of plates. thrown_ and quickTaps_ carry the act of
 * throwing food away over several updates.
 */
#include "playtest/cook.h"

#include <algorithm>

#include "core/store/my_db.h"
#include "engine/input/input.h"
#include "engine/scene/game.h"
#include "levelplay/boosters/serve_booster_button.h"
#include "levelplay/driver/game_controller.h"
#include "levelplay/hud/food_hint_canvas_script.h"
#include "levelplay/serving/customer_food_serve_handle.h"
#include "levelplay/stations/multi_tap.h"
#include "playtest/cook_plan.h"

namespace vantorel {

DEFINE_COMPONENT(Cook)

namespace {

constexpr float TimeToNotice = .4f;                   // the delay after idling, as a share of the reaction time
constexpr float ShortestLapse = 3, LongestLapse = 7;  // seconds; see docs/tuning.md

/// Returns the dishes that customers wait for, starting with the least patient customer.
std::vector<std::string> wantedDishes() {
    // Sorting works on a copy, so the level's own list keeps its order. Two customers who miss the
    // same dish add it twice, and planMoves then treats it as two orders.
    auto customers = CustomerFoodServeHandle::instance->ActiveCustomers;
    std::ranges::sort(customers, {}, [](const Ref<CustomerMaster>& customer) { return customer->MyFillAmount; });
    std::vector<std::string> dishes;
    for (const auto& customer : customers)
        for (const TotalCoinsForFood* dish : CustomerFoodServeHandle::missingItems(*customer))
            dishes.push_back(dish->code);
    return dishes;
}

bool isForbidden(SpecialConstraint constraint) { return GameController::instance->specialConstraint == constraint; }

}  // namespace

void Cook::onUpdate(float seconds) {
    // This has to stay ahead of every other return, or the finger would stay down while the level
    // is paused or over.
    if (isPressing_) {
        state<Input>().release(0);
        isPressing_ = false;
        return;
    }
    if (follower_.step(reaction)) return;
    const auto& intro = FoodHintCanvasScript::instance;
    // The hint is tapped without regard to pause_, and even before the level has started.
    if (intro && intro->TapDetectObject->activeInTree()) return tap(*intro->TapDetectObject);
    const auto& level = GameController::instance;
    if (!level || !level->isGameStarted || level->IsGameCompleted || gameClock().stopped()) return;
    if ((pause_ -= seconds) > 0) return;
    if (places_.empty()) places_ = cookingPlaces();

    if (quickTaps_ > 0 && thrown_) {
        // If TouchCount() is 3, the first tap leaves quickTaps_ at 2. The next tap is followed by
        // .1 seconds, and the last one by the full reaction time.
        pause_ = --quickTaps_ > 0 ? .1f : reaction;
        return tap(*thrown_);
    }
    Object* next = decide();
    if (!next) {
        idle += seconds;
        // Each idle update sets the delay anew, and it only runs down once there is work. With a
        // reaction of .6, that takes .24 seconds. During steady work it is already below zero and
        // costs nothing.
        toNotice_ = reaction * TimeToNotice;
        return;
    }
    if ((toNotice_ -= seconds) > 0) return;
    auto& random = game().random;
    const bool goesWrong = random.chance(slips);
    // With slips at .1, about one tap in twenty comes late and one in twenty goes to a random
    // target.
    if (goesWrong && random.chance(.5f)) {
        pause_ = random.range(ShortestLapse, LongestLapse);
        return;
    }
    if (next == thrown_.get()) quickTaps_ = MultiTap::TouchCount() - 1;
    pause_ = quickTaps_ > 0 ? .1f : reaction * random.range(.8f, 1.2f);
    tap(goesWrong ? randomTarget() : *next);
}

/// Returns the button of a serve booster that would help now.
Object* Cook::booster() const {
    constexpr float Impatient = .4f;
    constexpr size_t Crowd = 3;
    size_t waiting = 0;
    // Stays at 1 if nobody waits for food, so that no booster seems to help.
    float patience = 1;
    for (const auto& customer : CustomerFoodServeHandle::instance->ActiveCustomers)
        if (!CustomerFoodServeHandle::missingItems(*customer).empty())
            waiting++, patience = std::min(patience, customer->MyFillAmount);
    for (const ServeBoosterButton* button : findAll<ServeBoosterButton>()) {
        const bool helps = button->booster == RewardType::MagicBooster ? waiting >= Crowd : patience < Impatient;
        if (helps && button->unlocked->active() && MyDB::GetRewardData(button->booster) > 0) return &button->object();
    }
    return nullptr;
}

Object* Cook::decide() {
    // Has to be cleared first: onUpdate recognises a throw-away by comparing the result with
    // thrown_.
    thrown_ = nullptr;
    if (Object* help = usesBoosters ? booster() : nullptr) return help;
    const std::vector<std::string> wanted = wantedDishes();
    std::vector<CookMoves> moves;
    for (const CookingPlace& place : places_)
        moves.push_back(planMoves(place, wanted, !isForbidden(SpecialConstraint::NO_BURN)));
    auto first = [&](Object* CookMoves::* move) -> Object* {
        for (const CookMoves& there : moves)
            if (there.*move) return there.*move;
        return nullptr;
    };
    // Where nothing may burn, taking food off the heat comes even before serving.
    if (Object* hot = first(&CookMoves::plate); hot && isForbidden(SpecialConstraint::NO_BURN)) return hot;
    // The kind of move counts more than the place: serving at the last row goes before adding a
    // topping at the first.
    for (auto move : {&CookMoves::serve, &CookMoves::top, &CookMoves::plate, &CookMoves::cook})
        if (Object* found = first(move)) return found;
    // Returning null makes onUpdate count this time as idle.
    if (isForbidden(SpecialConstraint::NO_DUSTBIN)) return nullptr;
    thrown_ = first(&CookMoves::throwAway);
    return thrown_.get();
}

void Cook::tap(Object& target) {
    Aim aim = aimAt(target);
    // Nothing is pressed if the target can't be hit, but the pause that onUpdate has set still
    // passes before the next try.
    if (!aim.problem.empty()) return;
    state<Input>().press(0, aim.point);
    isPressing_ = true;
}

Object& Cook::randomTarget() const {
    auto& random = game().random;
    const CookingPlace& place = random.pick(places_);
    std::vector<Object*> targets;
    for (const PlateStep& step : place.steps())
        targets.push_back(step.needsCooking() ? step.supply.get() : step.readyButton());
    for (const auto& plate : place.plates()) targets.push_back(&place.serveButton(*plate));
    std::erase_if(targets, [](const Object* target) { return !target || !target->activeInTree(); });
    return *random.pick(targets);
}

}  // namespace vantorel
