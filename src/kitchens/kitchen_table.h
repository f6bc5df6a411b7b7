// A truck's kitchen as a file, assets/data/kitchens/truck_N.xml: what a tap on each of its objects does.
#pragma once
#include <string>
#include <vector>

#include "levelplay/stations/plates.h"

namespace vantorel {

/// All of them work on the station that the tapped object stands in, unless the row names another.
ENUM(KitchenOperation,
     Fry,              // raw food into the first free slot
     Plate,            // cooked food from the tapped slot onto the first plate in the state `onto`
     Top,              // the first plate that one of the `rows` fits; also lays a bun on an empty one
     AddStartTopings,  // `topping`, one of two, with the `codes` of itself and of both
     ThreeToppings,    // `topping`, one of three, with four `codes`
     StartMachine)

/// The answer to a tap that can't be done.
ENUM(Refusal, Feedback, TapSound, Nothing)
/// When the tapped object shows that it was tapped.
ENUM(TapEffect, Before, After, WhenDone, Never)

struct KitchenTap {
    std::string object;  // its name; all slots of a station have the same one
    KitchenOperation does = KitchenOperation::Top;
    std::string station;  // an object's id in the kitchen
    std::string onto = "Idle";
    std::vector<ToppingRow> rows;
    std::string topping;
    std::vector<std::string> codes;
    std::string pressSound;            // at every tap, whatever comes of it
    std::string sound = "common_tap";  // of raw food, machines, one of several toppings and a refused TapSound
    Refusal refused = Refusal::Feedback;
    TapEffect effect = TapEffect::Before;
    RECORD(KitchenTap, object, does, station, onto, rows, topping, codes, pressSound, sound, refused, effect)
};

struct KitchenTable {
    std::string handler;  // what the truck's kitchen is called: "Truck1ClickScript"
    std::vector<KitchenTap> taps;
    RECORD(KitchenTable, handler, taps)
};

}  // namespace vantorel
