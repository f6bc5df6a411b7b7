// What has to be tapped for a dish, read from the kitchen itself.
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "engine/scene/object.h"
#include "levelplay/stations/kitchen_station.h"

namespace vantorel {

/// A station with all that can be done there.
struct CookingPlace {
    struct Topping {
        Ref<Object> tray;
        std::vector<ToppingRow> rows;
    };
    Ref<KitchenStation> station;
    std::vector<Topping> toppings;  // also buns, which lie there first
    Ref<Object> supply;             // its tap begins to cook: raw food, or the machine
    std::string platedOn = "Idle";  // the state of a plate that takes what was cooked
    std::string cookedState, cookedCode;

    struct Content {
        std::string state, code;
        bool operator==(const Content&) const = default;
    };
    static Content on(const Animator& plate);

    /// The shortest way from what lies on a plate to a dish.
    struct Way {
        int taps = 0;                      // 0: it is the dish
        const Topping* topping = nullptr;  // the next one; null: cooked food comes next
    };
    std::optional<Way> wayTo(const std::string& dish, const Content& from) const;
    /// The plate that a tap on the topping changes.
    const Animator* takerOf(const Topping&) const;
};

/// Of the truck that stands in the scene. What isn't unlocked is left out.
std::vector<CookingPlace> cookingPlaces();

}  // namespace vantorel
