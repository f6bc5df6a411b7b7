// The animator states of slots, plates and machines, which stations, kitchens and serving share. A plate's object is
// named after the code of its dish. Don't correct the spelling: published kitchens use these names.
#pragma once
#include "engine/scene/component.h"

namespace vantorel::States {

#define STATES(...) ENGINE_EACH(STATE, __VA_ARGS__)
#define STATE(Name) inline constexpr const char* Name = #Name;

STATES(Idle)  // an empty slot or plate, or a machine at rest

// ---- slots
STATES(Frying,  // cooking or cooked (the timer knows which); may have the upgrade level appended: "Frying0"
       Burn)    // smoking; the food can be thrown away once its timer says that it is burnt

// ---- machines, and the plates that they fill
STATES(MachineMaking,    // followed by the upgrade level: "MachineMaking0"
       ItemMakingPlate,  // being filled
       ItemInPlate)      // filled, and ready for toppings

// ---- plates
STATES(RawItemOnPlate)  // cooked, without a topping
STATES(ToppingOne, ToppingTwo, ToppingThree)
STATES(ToppingOneFinal, ToppingTwoFinal, ToppingThreeFinal)  // two of two toppings
STATES(ToppingOneAddOne, ToppingOneAddTwo, ToppingTwoAddOne, ToppingTwoAddTwo, ToppingThreeAddOne, ToppingThreeAddTwo,
       ToopingOneAddOne)                                     // two of three
STATES(ToppingFinalOne, ToppingFinalTwo, ToppingFinalThree)  // three of three

// ---- tap feedback, which a separate animator plays so that the states above are kept
STATES(ClickAnimation)

#undef STATE
#undef STATES

}  // namespace vantorel::States
