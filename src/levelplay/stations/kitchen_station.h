// What all stations have: a row of plates.
#pragma once
#include "levelplay/stations/item.h"
#include "levelplay/stations/plates.h"

namespace vantorel {

/// Switches on as many as the upgrade allows, and the others off.
void useFirst(const PlateRow&, const Ref<Item>& upgrade);

class KitchenStation : public Component {
    COMPONENT(KitchenStation, Plates, CookingPlatesData, ExtraServeSound, IsPlatedisable)

    PlateRow Plates;              // in the order in which they are filled
    Ref<Item> CookingPlatesData;  // tells how many of them are in use; without it all are
    std::string ExtraServeSound;  // when one of the dishes is served
    bool IsPlatedisable = false;  // only the food flies to the customer, the plate stays

    bool CanServeOnPlate(std::string_view state) const { return firstIn(Plates, state); }
    /// False when no plate takes it.
    bool AddTopping(const std::vector<ToppingRow>&);
    /// Throws away what lies there, unless this station keeps it.
    void RemoveToDestbin(Animator& plate);
    virtual bool canBeThrown(const Animator& plate) const;

    void onStart() override;
};

}  // namespace vantorel
