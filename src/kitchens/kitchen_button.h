// Handles taps in a truck's kitchen according to its KitchenTable.
#pragma once
#include "core/input_button.h"
#include "engine/motion/animator.h"
#include "kitchens/kitchen_table.h"
#include "levelplay/stations/kitchen_station.h"
#include "levelplay/stations/multi_tap.h"

namespace vantorel {

/// Goes on the kitchen's root object and names its KitchenTable.
class TruckKitchen : public Component {
    COMPONENT(TruckKitchen, table)

    std::string table;  // the name of a file in assets/data/kitchens

    const KitchenTap* findTap(const std::string& object) const;  // null if the table has no entry for the object
};

/// Goes on every tappable object in the kitchen, except the dishes.
class KitchenButton : public InputButton {
    COMPONENT_FROM(KitchenButton, InputButton, CommanClickAnime)

    Ref<Animator> CommanClickAnime;  // plays the state "ClickAnimation" on a tap

    void onRelease(const Touch&) override;

protected:
    void OnTap() override;

private:
    KitchenStation* stationFor(const KitchenTap&) const;
    bool perform(const KitchenTap&, KitchenStation&);
    void showTap();
    MultiTap taps_;
};

}  // namespace vantorel
