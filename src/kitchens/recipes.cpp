#include "kitchens/recipes.h"

#include <algorithm>
#include <deque>

#include "engine/scene/world.h"
#include "kitchens/kitchen_button.h"
#include "levelplay/stations/auto_machine.h"
#include "levelplay/stations/non_auto_item_script.h"
#include "levelplay/stations/states.h"

namespace vantorel {
namespace {

std::vector<ToppingRow> rowsOf(const KitchenTap& tap, const std::string& plain) {
    switch (tap.does) {
        case KitchenOperation::Top:
            return tap.rows;
        case KitchenOperation::AddStartTopings:
            return oneOfTwoToppings(tap.topping, plain, tap.codes.at(0), tap.codes.at(1));
        case KitchenOperation::ThreeToppings:
            return oneOfThreeToppings(tap.topping, plain, tap.codes.at(0), tap.codes.at(1), tap.codes.at(2),
                                      tap.codes.at(3));
        default:
            return {};
    }
}

CookingPlace inspect(KitchenStation& station) {
    CookingPlace place;
    place.station = &station;
    if (const auto* stove = dynamic_cast<NonAutoItemScript*>(&station)) {
        place.cookedState = States::RawItemOnPlate;
        place.cookedCode = stove->RawItemCode;
    } else if (const auto* machine = dynamic_cast<AutoMachine*>(&station)) {
        place.cookedState = States::ItemInPlate;
        place.cookedCode = machine->ItemServeCode;
    }
    const auto* kitchen = station.object().getInParents<TruckKitchen>();
    for (KitchenButton* button : station.object().allInChildren<KitchenButton>()) {
        const KitchenTap* tap = button->running() && kitchen ? kitchen->findTap(button->object().name) : nullptr;
        if (!tap) continue;
        if (tap->does == KitchenOperation::Plate)
            place.platedOn = tap->onto;
        else if (tap->does == KitchenOperation::Fry || tap->does == KitchenOperation::StartMachine)
            place.supply = &button->object();
        else
            place.toppings.push_back({&button->object(), rowsOf(*tap, place.cookedState)});
    }
    return place;
}

}  // namespace

CookingPlace::Content CookingPlace::on(const Animator& plate) {
    return {plate.playing(), plate.is(States::Idle) ? "" : plate.object().name};
}

std::optional<CookingPlace::Path> CookingPlace::pathTo(const std::string& dish, const Content& from) const {
    struct Step {
        Content content;
        Path path;
    };
    std::deque<Step> open{{from, {}}};
    std::vector<Content> seen{from};
    auto reach = [&](const Step& before, Content content, const Topping* by) {
        if (std::ranges::find(seen, content) != seen.end()) return;
        seen.push_back(content);
        open.push_back({content, {before.path.taps + 1, before.path.taps ? before.path.topping : by}});
    };
    for (; !open.empty(); open.pop_front()) {
        const Step& step = open.front();
        if (step.content.code == dish && step.content.state != States::Idle) return step.path;
        if (step.content.state == platedOn) reach(step, {cookedState, cookedCode}, nullptr);
        for (const Topping& topping : toppings)
            for (const ToppingRow& row : topping.rows)
                if (std::ranges::find(row.from, step.content.state) != row.from.end())
                    reach(step, {row.to, row.code.empty() ? step.content.code : row.code}, &topping);
    }
    return {};
}

const Animator* CookingPlace::plateFor(const Topping& topping) const {
    for (const auto& plate : station->Plates)
        for (const ToppingRow& row : topping.rows)
            for (const std::string& state : row.from)
                if (isIn(plate, state)) return plate.get();
    return nullptr;
}

std::vector<CookingPlace> cookingPlaces() {
    std::vector<CookingPlace> places;
    for (KitchenStation* station : findAll<KitchenStation>())
        if (station->running()) places.push_back(inspect(*station));
    return places;
}

}  // namespace vantorel
