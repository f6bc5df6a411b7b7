// The format of assets/data/kitchens/truck_N.xml, which says what a tap on each object of a kitchen does.
#pragma once
#include <string>
#include <vector>

#include "levelplay/stations/plates.h"

namespace vantorel {

/// An operation acts on the station that contains the tapped object, unless KitchenTap::station names another.
ENUM(KitchenOperation,
     Fry,              // puts raw food into the first free slot
     Plate,            // moves cooked food from the tapped slot to the first plate in the state `onto`
     Top,              // applies `rows` to the first matching plate; can also put a bun on an empty plate
     AddStartTopings,  // adds `topping`, one of two; `codes` are the dish with it alone and with both
     ThreeToppings,    // adds `topping`, one of three; `codes` are as in oneOfThreeToppings
     StartMachine)

/// The feedback for a tap whose operation is not possible.
ENUM(Refusal, Feedback, TapSound, Nothing)
/// When the tapped object plays its tap animation, relative to the operation.
ENUM(TapEffect, Before, After, WhenDone, Never)

struct KitchenTap {
    std::string object;  // the tapped object's name; all slots of a station share one
    KitchenOperation does = KitchenOperation::Top;
    std::string station;  // the id of a station in the kitchen
    std::string onto = "Idle";
    std::vector<ToppingRow> rows;
    std::string topping;
    std::vector<std::string> codes;
    std::string pressSound;            // played on every tap
    std::string sound = "common_tap";  // played on success (except for Plate and Top) and for Refusal::TapSound
    Refusal refused = Refusal::Feedback;
    TapEffect effect = TapEffect::Before;
    RECORD(KitchenTap, object, does, station, onto, rows, topping, codes, pressSound, sound, refused, effect)
};

struct KitchenTable {
    std::string handler;  // the kitchen's name, such as "Truck1ClickScript"
    std::vector<KitchenTap> taps;
    RECORD(KitchenTable, handler, taps)
};

}  // namespace vantorel
