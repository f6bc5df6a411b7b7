// What stations, kitchens and the serving agree on. The state of a slot, a plate or a machine is the name of its
// animator's state, and a plate's object is named by the code of the dish that lies on it. The spelling is kept by
// kitchens that are already out there.
#pragma once
#include "engine/scene/component.h"

namespace vantorel::States {

#define STATES(...) ENGINE_EACH(STATE, __VA_ARGS__)
#define STATE(Name) inline constexpr const char* Name = #Name;

STATES(Idle)  // free: slots, plates and machines

// ---- slots
STATES(Frying,  // cooking or cooked, as the timer over it knows. Also with the upgrade level: "Frying0"
       Burn)    // smokes; it can be thrown away when the timer says that it is burnt

// ---- machines, and the plates that they fill
STATES(MachineMaking,    // followed by the upgrade level: "MachineMaking0"
       ItemMakingPlate,  // being filled
       ItemInPlate)      // takes toppings

// ---- plates
STATES(RawItemOnPlate)  // cooked, without a topping
STATES(ToppingOne, ToppingTwo, ToppingThree)
STATES(ToppingOneFinal, ToppingTwoFinal, ToppingThreeFinal)  // two of two toppings
STATES(ToppingOneAddOne, ToppingOneAddTwo, ToppingTwoAddOne, ToppingTwoAddTwo, ToppingThreeAddOne, ToppingThreeAddTwo,
       ToopingOneAddOne)                                     // two of three
STATES(ToppingFinalOne, ToppingFinalTwo, ToppingFinalThree)  // three of three

// ---- the answer to a tap, played by an animator of its own so that no state is lost
STATES(ClickAnimation)

#undef STATE
#undef STATES

}  // namespace vantorel::States
