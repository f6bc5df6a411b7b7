// A station for cooking by hand: slots in which raw food cooks, and plates on which it gets its toppings.
#pragma once
#include <functional>

#include "levelplay/stations/cook_timer_script.h"
#include "levelplay/stations/kitchen_station.h"

namespace vantorel {

class NonAutoItemScript : public KitchenStation {
    COMPONENT_FROM(NonAutoItemScript, KitchenStation, Fryers, CookingMachineData, RawItemCode, IsNoBurn, FryerSound,
                   MainItemInPlateSound)

    PlateRow Fryers;  // the slots, each with a CookTimerScript below it; the upgrade level tells how many work
    Ref<Item> CookingMachineData;  // how long it cooks and burns
    std::string RawItemCode;       // the dish that the cooked food is
    bool IsNoBurn = false;
    std::string FryerSound, MainItemInPlateSound;

    // Each is false, and changes nothing, when it can't be done. The caller answers the tap.
    bool ItemOnFryer();  // into the first free slot
    /// From the tapped slot onto the first plate in this state.
    bool ItemOnPlate(Object& slot, const std::string& plateState = "Idle");
    Signal<Object&, Animator&> plated;                                                // from this slot onto this plate
    bool RemoveToDustbinStoveItems(Object& slot, std::function<void()> thrown = {});  // only what is burnt

    /// One of two toppings, in any order: `ToppingOne` with the code of the dish that it makes alone, and of both.
    bool AddStartTopings(const std::string& ToppingType, const std::string& ItemCode, const std::string& ItemCodeFinal);
    /// One of three toppings, in any order.
    bool ThreeToppings(const std::string& ToppingType, const std::string& ItemCode, const std::string& AddOne,
                       const std::string& AddTwo, const std::string& ItemCodeFinal);

    bool IsWorkingOn(Object& slot) const;  // its food is ready for a plate
    bool CanPutOnFryer() const;
    void OnTutorial_AddItemInPlate(const std::string& state, const std::string& code);

    void onStart() override;
};

}  // namespace vantorel
