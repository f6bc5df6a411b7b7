// A station for cooking by hand. Raw food cooks in its slots and gets toppings on its plates.
#pragma once
#include <functional>

#include "levelplay/stations/cook_timer_script.h"
#include "levelplay/stations/kitchen_station.h"

namespace vantorel {

class NonAutoItemScript : public KitchenStation {
    COMPONENT_FROM(NonAutoItemScript, KitchenStation, Fryers, CookingMachineData, RawItemCode, IsNoBurn, FryerSound,
                   MainItemInPlateSound)

    PlateRow Fryers;               // the slots; each has a CookTimerScript among its children
    Ref<Item> CookingMachineData;  // gives the cook time, the burn time and the number of slots
    std::string RawItemCode;       // the dish code of the cooked food without toppings
    bool IsNoBurn = false;
    std::string FryerSound, MainItemInPlateSound;

    // These return false and change nothing when the action is not possible. The caller gives the feedback for the tap.
    bool ItemOnFryer();  // puts raw food into the first free slot
    /// Moves cooked food from the slot to the first plate that is in `plateState`.
    bool ItemOnPlate(Object& slot, const std::string& plateState = "Idle");
    Signal<Object&, Animator&> plated;  // raised with the slot and the plate
    bool RemoveToDustbinStoveItems(Object& slot, std::function<void()> thrown = {});  // only for burnt food

    /// Adds one of two toppings, which can come in any order. `ItemCode` is the dish with this topping alone, and
    /// `ItemCodeFinal` is the dish with both.
    bool AddStartTopings(const std::string& ToppingType, const std::string& ItemCode, const std::string& ItemCodeFinal);
    /// Adds one of three toppings, which can come in any order. See oneOfThreeToppings for the codes.
    bool ThreeToppings(const std::string& ToppingType, const std::string& ItemCode, const std::string& AddOne,
                       const std::string& AddTwo, const std::string& ItemCodeFinal);

    bool IsWorkingOn(Object& slot) const;  // true if the slot's food is ready for a plate
    bool CanPutOnFryer() const;
    void OnTutorial_AddItemInPlate(const std::string& state, const std::string& code);

    void onStart() override;
};

}  // namespace vantorel
