// The format of data/kitchens/truck_N.xml, which says what a tap on each object of a kitchen does.
#pragma once
#include <string>
#include <vector>

#include "leveldata/truck_menu.h"
#include "levelplay/stations/kitchen_station.h"

namespace vantorel {

/// An operation acts on the station that contains the tapped object, unless KitchenTap::station names another.
ENUM(KitchenOperation,
     Fry,                   // puts raw food into the first free slot
     Plate,                 // moves cooked food from the tapped slot to a plate in the state `onto`, or by `rows`
     Top,                   // applies `rows` to the first matching plate; can also put a bun on an empty plate
     AddStartTopings,       // adds `topping`, one of two; `codes` are the dish with it alone and with both
     ThreeToppings,         // adds `topping`, one of three; `codes` are as in oneOfThreeToppings
     ThreeToppingsWithRaw,  // the same on a station without a stove, for a plate that already has its base
     MovePortion,           // empties a plate of the machine around the tapped object onto `station`, by `rows`
     StartMachine,
     Serve,  // serves one dish of the machines in or around the tapped object
     Nothing)

/// Which of a machine's filled plates MovePortion empties.
ENUM(Portion, Tapped, First, Last)

/// The feedback for a tap whose operation is not possible.
ENUM(Refusal,
     Feedback,    // shakes the tapped object, with the sound of an empty tap
     TapSound,    // plays the common tap sound
     Pulse,       // plays the tap animation of the tapped object's parent
     PlatePulse,  // for Serve: pulses the machines' plates
     Topping,     // for MovePortion: plays `sound` if a plate waits for its first topping, the tap sound if none fits
     Nothing)
/// What MovePortion does with a plate whose last dish is still in flight.
ENUM(FlightRule,
     Ignore,  // fills it like any other
     Skip,
     Wait)  // does nothing until the dish of this plate and of all earlier ones has landed
/// When the tapped object plays its tap animation, relative to the operation.
ENUM(TapEffect, Before, After, Never)

struct KitchenTap {
    std::string object;  // the tapped object's name; all slots of a station share one
    KitchenOperation does = KitchenOperation::Top;
    std::string station;  // the id of a station in the kitchen
    std::string onto = "Idle";
    std::vector<ToppingRow> rows;
    std::string topping;
    std::vector<std::string> codes;
    Portion portion = Portion::Tapped;
    FlightRule flights = FlightRule::Ignore;
    bool needsFreePlate = true;   // false: StartMachine also starts a machine whose plates are all full
    bool IsPlatedisable = false;  // the plate that this tap changes stays behind when its dish is served
    bool showsHint = false;       // when Plate finds no plate, the hand points at the bun

    std::string pressSound;            // played on every tap
    std::string sound = "common_tap";  // played on success, except for Plate, Top and Serve
    std::vector<Refusal> refused{Refusal::Feedback};
    std::vector<Refusal> whenEmpty;     // replaces `refused` when the slot or the machine has no food
    std::vector<Refusal> whenNotReady;  // replaces `refused` when the slot's food is raw or burnt
    TapEffect effect = TapEffect::Before;
    RECORD(KitchenTap, object, does, station, onto, rows, topping, codes, portion, flights, needsFreePlate,
           IsPlatedisable, showsHint, pressSound, sound, refused, whenEmpty, whenNotReady, effect)

    /// Returns how the tap changes the plates of the station that it acts on. It is empty if the tap changes none.
    std::vector<ToppingRow> rowsOn(const KitchenStation&) const;
    /// Throws DataError if the entry doesn't fit the kitchen's objects or its menu.
    void check(const Object& kitchen, const TruckMenu&) const;
};

struct KitchenTable {
    std::string handler;                                // the kitchen's name, such as "Truck1ClickScript"
    std::vector<std::string> showRecepieStepsTutorial;  // the hand leads a returning player through one of these dishes
    std::vector<KitchenTap> taps;
    RECORD(KitchenTable, handler, showRecepieStepsTutorial, taps)
};

}  // namespace vantorel
