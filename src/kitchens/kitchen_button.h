// Taps on a truck's kitchen, as its table wants them.
#pragma once
#include "core/input_button.h"
#include "engine/motion/animator.h"
#include "kitchens/kitchen_table.h"
#include "levelplay/stations/kitchen_station.h"
#include "levelplay/stations/multi_tap.h"

namespace vantorel {

/// On top of a truck's kitchen: names its table.
class TruckKitchen : public Component {
    COMPONENT(TruckKitchen, table)

    std::string table;  // a file of assets/data/kitchens

    const KitchenTap* whatDoes(const std::string& object) const;  // null: nothing
};

/// On everything there that can be tapped, but for the dishes.
class KitchenButton : public InputButton {
    COMPONENT_FROM(KitchenButton, InputButton, CommanClickAnime)

    Ref<Animator> CommanClickAnime;  // shows the tap; its state is "ClickAnimation"

    void onRelease(const Touch&) override;

protected:
    void OnTap() override;

private:
    KitchenStation* stationFor(const KitchenTap&) const;
    bool carryOut(const KitchenTap&, KitchenStation&);
    void showTap();
    MultiTap taps_;
};

}  // namespace vantorel
