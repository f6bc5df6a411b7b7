// The base class of all stations. It manages a row of plates.
#pragma once
#include "engine/base/signal.h"
#include "levelplay/stations/item.h"
#include "levelplay/stations/plates.h"

namespace vantorel {

/// Activates as many plates or slots as the upgrade level allows, and deactivates the rest.
void useFirst(const PlateRow&, const Ref<Item>& upgrade);

class KitchenStation : public Component {
    COMPONENT(KitchenStation, Plates, CookingPlatesData, ExtraServeSound, IsPlatedisable)

    PlateRow Plates;              // in the order in which they are filled
    Ref<Item> CookingPlatesData;  // gives the number of usable plates; all are usable if it is null
    std::string ExtraServeSound;  // played when one of its dishes is served
    bool IsPlatedisable = false;  // only the food flies to the customer, whatever the dish; the plate stays

    bool CanServeOnPlate(std::string_view state) const { return firstIn(Plates, state); }
    /// Returns the plate that took the topping, or null if none can.
    Animator* topPlate(const std::vector<ToppingRow>&);
    Signal<const Object&, Animator&> plated;  // raised with the source and the plate when a plate gets its first food
    /// Throws the plate's food away, if canBeThrown allows it.
    void RemoveToDestbin(Animator& plate);
    virtual bool canBeThrown(const Animator& plate) const;

    void onStart() override;
};

}  // namespace vantorel
