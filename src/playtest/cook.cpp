#include "playtest/cook.h"

#include <algorithm>

#include "engine/input/input.h"
#include "engine/scene/game.h"
#include "levelplay/driver/game_controller.h"
#include "levelplay/hud/food_hint_canvas_script.h"
#include "levelplay/serving/customer_food_serve_handle.h"
#include "levelplay/stations/auto_machine.h"
#include "levelplay/stations/multi_tap.h"
#include "levelplay/stations/non_auto_item_script.h"
#include "levelplay/stations/states.h"

namespace vantorel {

DEFINE_COMPONENT(Cook)

namespace {

constexpr float TimeToNotice = .4f;  // the delay after idling, as a share of the reaction time

/// Returns the dishes that customers wait for, starting with the least patient customer.
std::vector<std::string> wantedDishes() {
    auto customers = CustomerFoodServeHandle::instance->ActiveCustomers;
    std::ranges::sort(customers, {}, [](const Ref<CustomerMaster>& customer) { return customer->MyFillAmount; });
    std::vector<std::string> dishes;
    for (const auto& customer : customers)
        for (const TotalCoinsForFood* dish : CustomerFoodServeHandle::MissingItems(*customer))
            dishes.push_back(dish->code);
    return dishes;
}

bool isForbidden(SpecialConstraint constraint) { return GameController::instance->specialConstraint == constraint; }

}  // namespace

void Cook::onUpdate(float seconds) {
    if (isPressing_) {
        state<Input>().release(0);
        isPressing_ = false;
        return;
    }
    const auto& intro = FoodHintCanvasScript::instance;
    if (intro && intro->TapDetectObject->activeInTree()) return tap(*intro->TapDetectObject);
    const auto& level = GameController::instance;
    if (!level || !level->isGameStarted || level->IsGameCompleted || gameClock().stopped()) return;
    if ((pause_ -= seconds) > 0) return;
    if (places_.empty()) places_ = cookingPlaces();

    if (quickTaps_ > 0 && thrown_) {
        pause_ = --quickTaps_ > 0 ? .1f : reaction;
        return tap(*thrown_);
    }
    Object* next = decide();
    if (!next) {
        idle += seconds;
        toNotice_ = reaction * TimeToNotice;
        return;
    }
    if ((toNotice_ -= seconds) > 0) return;
    if (next == thrown_.get()) quickTaps_ = MultiTap::TouchCount() - 1;
    pause_ = quickTaps_ > 0 ? .1f : reaction * game().random.range(.8f, 1.2f);
    tap(game().random.chance(slips) ? randomTarget() : *next);
}

Object* Cook::decide() {
    thrown_ = nullptr;
    const std::vector<std::string> wanted = wantedDishes();
    std::vector<Moves> moves;
    for (const CookingPlace& place : places_) moves.push_back(possibleMoves(place, wanted));
    auto first = [&](Object* Moves::* move) -> Object* {
        for (const Moves& there : moves)
            if (there.*move) return there.*move;
        return nullptr;
    };
    if (Object* hot = first(&Moves::plate); hot && isForbidden(SpecialConstraint::NO_BURN)) return hot;
    for (auto move : {&Moves::serve, &Moves::top, &Moves::plate, &Moves::cook})
        if (Object* found = first(move)) return found;
    if (isForbidden(SpecialConstraint::NO_DUSTBIN)) return nullptr;
    thrown_ = first(&Moves::throwAway);
    return thrown_.get();
}

Cook::Moves Cook::possibleMoves(const CookingPlace& place, const std::vector<std::string>& wanted) {
    Moves moves;
    std::vector<const Animator*> plates;  // those not yet assigned to an order
    for (const auto& plate : place.station->Plates)
        if (isIn(plate, plate->playing())) plates.push_back(plate.get());

    int missing = 0;  // portions that still have to be cooked
    bool areFull = false;
    for (const std::string& dish : wanted) {
        if (!place.pathTo(dish, {States::Idle, ""})) continue;
        const Animator* best = nullptr;
        CookingPlace::Path way;
        for (const Animator* plate : plates)
            if (auto found = place.pathTo(dish, CookingPlace::on(*plate)); found && (!best || found->taps < way.taps))
                best = plate, way = *found;
        std::erase(plates, best);
        bool isCooked = best && !best->is(States::Idle) && !best->is(place.platedOn);
        missing += !isCooked;
        areFull |= !best;
        if (!best) continue;
        if (way.taps == 0 && !moves.serve) moves.serve = &best->object();
        if (way.topping && !moves.top && place.plateFor(*way.topping) == best) moves.top = way.topping->tray.get();
    }
    auto isFree = [&](const Animator* plate) { return plate->is(States::Idle) || plate->is(place.platedOn); };
    auto spare = std::ranges::find_if_not(plates, isFree);
    if (areFull && spare != plates.end()) moves.throwAway = &(*spare)->object();
    if (spare == plates.end() && !plates.empty() && !isForbidden(SpecialConstraint::NO_BURN))
        missing++;  // one more, for the next customer

    int cooking = 0;
    if (const auto* stove = dynamic_cast<const NonAutoItemScript*>(place.station.get())) {
        for (const auto& slot : stove->Fryers) {
            const auto* clock = slot->object().getInChildren<CookTimerScript>(true);
            if (!isIn(slot, slot->playing()) || !clock->isRunning()) continue;
            cooking += !clock->IsBurned;
            if (clock->IsBurned) moves.throwAway = &slot->object();
            if (clock->isCooked() && firstIn(stove->Plates, place.platedOn)) moves.plate = &slot->object();
        }
        if (cooking < missing && stove->CanPutOnFryer()) moves.cook = place.supply.get();
        bool needsBun = cooking > 0 && !firstIn(stove->Plates, place.platedOn) && firstIn(stove->Plates, States::Idle);
        if (needsBun && !moves.top) {
            auto way = place.pathTo(place.cookedCode, {States::Idle, ""});
            if (way && way->topping) moves.top = way->topping->tray.get();
        }
    } else if (const auto* machine = dynamic_cast<const AutoMachine*>(place.station.get())) {
        if (missing > 0 && machine->CanStartMachine() && machine->HasFreePlate()) moves.cook = place.supply.get();
    }
    return moves;
}

void Cook::tap(Object& target) {
    Aim aim = aimAt(target);
    if (!aim.problem.empty()) return;
    state<Input>().press(0, aim.point);
    isPressing_ = true;
}

Object& Cook::randomTarget() const {
    auto& random = game().random;
    const CookingPlace& place = random.pick(places_);
    std::vector<Object*> targets{place.supply.get()};
    for (const auto& topping : place.toppings) targets.push_back(topping.tray.get());
    for (const auto& plate : place.station->Plates) targets.push_back(&plate->object());
    std::erase_if(targets, [](const Object* target) { return !target || !target->activeInTree(); });
    return targets.empty() ? place.station->object() : *random.pick(targets);
}

}  // namespace vantorel
