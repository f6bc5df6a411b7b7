// Works out which taps make a dish, by inspecting the kitchen in the scene.
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "engine/scene/object.h"
#include "levelplay/stations/kitchen_station.h"

namespace vantorel {

/// A station and the taps that it offers.
struct CookingPlace {
    struct Topping {
        Ref<Object> tray;
        std::vector<ToppingRow> rows;
    };
    Ref<KitchenStation> station;
    std::vector<Topping> toppings;  // includes buns, which go on the plate first
    Ref<Object> supply;             // the raw food or machine whose tap starts cooking
    std::string platedOn = "Idle";  // the state that a plate must have to take cooked food
    std::string cookedState, cookedCode;

    struct Content {
        std::string state, code;
        bool operator==(const Content&) const = default;
    };
    static Content on(const Animator& plate);

    /// The shortest sequence of taps from a plate's content to a dish.
    struct Path {
        int taps = 0;                      // 0 if the plate already has the dish
        const Topping* topping = nullptr;  // the next topping to tap; null if cooked food comes next
    };
    std::optional<Path> pathTo(const std::string& dish, const Content& from) const;
    /// Returns the plate that a tap on the topping would change, or null.
    const Animator* plateFor(const Topping&) const;
};

/// Returns the unlocked stations of the truck in the scene.
std::vector<CookingPlace> cookingPlaces();

}  // namespace vantorel
