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

constexpr float TimeToNotice = .4f;  // that there is something to do again, of the reaction

/// The dishes that customers wait for, those of the least patient first.
std::vector<std::string> wantedDishes() {
    auto customers = CustomerFoodServeHandle::instance->ActiveCustomers;
    std::ranges::sort(customers, {}, [](const Ref<CustomerMaster>& customer) { return customer->MyFillAmount; });
    std::vector<std::string> dishes;
    for (const auto& customer : customers)
        for (const TotalCoinsForFood* dish : CustomerFoodServeHandle::MissingItems(*customer))
            dishes.push_back(dish->code);
    return dishes;
}

bool isForbidden(SpecialConstraint fault) { return GameController::instance->specialConstraint == fault; }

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
    tap(game().random.chance(slips) ? anything() : *next);
}

Object* Cook::decide() {
    thrown_ = nullptr;
    const std::vector<std::string> wanted = wantedDishes();
    std::vector<Chances> chances;
    for (const CookingPlace& place : places_) chances.push_back(look(place, wanted));
    auto first = [&](Object* Chances::* chance) -> Object* {
        for (const Chances& there : chances)
            if (there.*chance) return there.*chance;
        return nullptr;
    };
    if (Object* hot = first(&Chances::plate); hot && isForbidden(SpecialConstraint::NO_BURN)) return hot;
    for (auto chance : {&Chances::serve, &Chances::top, &Chances::plate, &Chances::cook})
        if (Object* found = first(chance)) return found;
    if (isForbidden(SpecialConstraint::NO_DUSTBIN)) return nullptr;
    thrown_ = first(&Chances::throwAway);
    return thrown_.get();
}

Cook::Chances Cook::look(const CookingPlace& place, const std::vector<std::string>& wanted) {
    Chances chances;
    std::vector<const Animator*> plates;  // that nobody waits for yet
    for (const auto& plate : place.station->Plates)
        if (isIn(plate, plate->playing())) plates.push_back(plate.get());

    int missing = 0;  // portions that have still to be cooked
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
        if (way.taps == 0 && !chances.serve) chances.serve = &best->object();
        if (way.topping && !chances.top && place.plateFor(*way.topping) == best) chances.top = way.topping->tray.get();
    }
    auto isFree = [&](const Animator* plate) { return plate->is(States::Idle) || plate->is(place.platedOn); };
    auto spare = std::ranges::find_if_not(plates, isFree);
    if (areFull && spare != plates.end()) chances.throwAway = &(*spare)->object();
    if (spare == plates.end() && !plates.empty() && !isForbidden(SpecialConstraint::NO_BURN))
        missing++;  // one more, for the next customer

    int cooking = 0;
    if (const auto* stove = dynamic_cast<const NonAutoItemScript*>(place.station.get())) {
        for (const auto& slot : stove->Fryers) {
            const auto* clock = slot->object().getInChildren<CookTimerScript>(true);
            if (!isIn(slot, slot->playing()) || !clock->isRunning()) continue;
            cooking += !clock->IsBurned;
            if (clock->IsBurned) chances.throwAway = &slot->object();
            if (clock->isCooked() && firstIn(stove->Plates, place.platedOn)) chances.plate = &slot->object();
        }
        if (cooking < missing && stove->CanPutOnFryer()) chances.cook = place.supply.get();
        bool needsBun = cooking > 0 && !firstIn(stove->Plates, place.platedOn) && firstIn(stove->Plates, States::Idle);
        if (needsBun && !chances.top) {
            auto way = place.pathTo(place.cookedCode, {States::Idle, ""});
            if (way && way->topping) chances.top = way->topping->tray.get();
        }
    } else if (const auto* machine = dynamic_cast<const AutoMachine*>(place.station.get())) {
        if (missing > 0 && machine->CanStartMachine() && machine->HasFreePlate()) chances.cook = place.supply.get();
    }
    return chances;
}

void Cook::tap(Object& thing) {
    Aim aim = aimAt(thing);
    if (!aim.problem.empty()) return;
    state<Input>().press(0, aim.point);
    isPressing_ = true;
}

Object& Cook::anything() const {
    auto& random = game().random;
    const CookingPlace& place = random.pick(places_);
    std::vector<Object*> things{place.supply.get()};
    for (const auto& topping : place.toppings) things.push_back(topping.tray.get());
    for (const auto& plate : place.station->Plates) things.push_back(&plate->object());
    std::erase_if(things, [](const Object* thing) { return !thing || !thing->activeInTree(); });
    return things.empty() ? place.station->object() : *random.pick(things);
}

}  // namespace vantorel
