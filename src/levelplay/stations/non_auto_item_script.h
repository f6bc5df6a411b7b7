// A station for cooking by hand. Raw food cooks in its slots and gets toppings on its plates.
#pragma once
#include <functional>

#include "levelplay/stations/cook_timer_script.h"
#include "levelplay/stations/kitchen_station.h"

namespace vantorel {

class NonAutoItemScript : public KitchenStation {
    COMPONENT_FROM(NonAutoItemScript, KitchenStation, Fryers, CookingMachineData, RawItemCode, IsNoBurn, FryerSound,
                   MainItemInPlateSound, FryerSoundDelay, repeatVolume, sharesRowWith)

    PlateRow Fryers;               // the slots; each has a CookTimerScript among its children
    Ref<Item> CookingMachineData;  // gives the cook time, the burn time and the number of slots
    std::string RawItemCode;       // the dish code of the cooked food without toppings
    bool IsNoBurn = false;
    std::string FryerSound, MainItemInPlateSound;
    float FryerSoundDelay = 0;  // seconds from the tap until the food sizzles
    float repeatVolume = 1;     // the volume of FryerSound within a second of the last loud one
    /// A station whose slots stand in the same places as these. Each place holds the food of one of the two.
    Ref<NonAutoItemScript> sharesRowWith;

    // These return false or null and change nothing when the action is not possible. The caller gives the feedback for
    // the tap.
    bool ItemOnFryer();  // puts raw food into the first free slot
    /// Moves cooked food from the slot to the first plate that one of the rows matches.
    Animator* ItemOnPlate(Object& slot, const std::vector<ToppingRow>&);
    bool RemoveToDustbinStoveItems(Object& slot, std::function<void()> thrown = {});  // only for burnt food

    /// Adds one of two toppings, which can come in any order. `ItemCode` is the dish with this topping alone, and
    /// `ItemCodeFinal` is the dish with both.
    Animator* AddStartTopings(const std::string& ToppingType, const std::string& ItemCode,
                              const std::string& ItemCodeFinal);
    /// The same, but it also tops a plate whose last dish is still in flight.
    Animator* AddOptionalToppings(const std::string& ToppingType, const std::string& ItemCode,
                                  const std::string& ItemCodeFinal);

    bool IsWorkingOn(Object& slot) const;  // true if the slot's food is ready for a plate
    bool CanPutOnFryer() const;
    bool CanPutOnFryer(int index) const;
    /// True while the other station of a shared row has food in this slot's place.
    bool isTakenByOther(const Object& slot) const;
    int portions() const;  // the food in its slots that is not burnt
    void OnTutorial_AddItemInPlate(const std::string& state, const std::string& code);

    void onStart() override;

private:
    void sizzle();
    void stopSizzlingWhenEmpty() const;

    double LastFryAudioTime = 0;  // the game time until which FryerSound plays at repeatVolume
};

}  // namespace vantorel
