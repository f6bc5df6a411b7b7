// Handles taps in a truck's kitchen according to its KitchenTable.
#pragma once
#include <vector>

#include "core/input_button.h"
#include "engine/motion/animator.h"
#include "kitchens/kitchen_table.h"
#include "levelplay/stations/auto_machine.h"
#include "levelplay/stations/multi_tap.h"

namespace vantorel {

/// Goes on the kitchen's root object and names its KitchenTable.
class TruckKitchen : public Component {
    COMPONENT(TruckKitchen, table)

    std::string table;  // the name of a file in data/kitchens

    const KitchenTable& rules() const;

    void onStart() override;  // reports entries that name a missing object, station or code
};

/// Goes on every tappable object in the kitchen, except the dishes.
class KitchenButton : public InputButton {
    COMPONENT_FROM(KitchenButton, InputButton, CommanClickAnime)

    std::vector<Ref<Animator>> CommanClickAnime;  // they play the state "ClickAnimation" on a tap

    const KitchenTap* rule() const;  // null if the table has no entry for the object
    /// Returns the station that the tap acts on, or null if there is none or it is still locked.
    KitchenStation* stationFor(const KitchenTap&) const;
    /// Returns the filled plate that MovePortion would empty now, or null.
    Animator* portionFor(const KitchenTap&) const;
    /// Returns the machines that Serve acts on.
    std::vector<AutoMachine*> servingMachines() const;

    void onRelease(const Touch&) override;
    void draw(Drawing&) override;

protected:
    void onTap() override;

private:
    enum class Outcome { Done, Refused, Empty, NotReady };
    Outcome perform(const KitchenTap&);
    Outcome plateFood(const KitchenTap&, KitchenStation&);
    Outcome movePortion(const KitchenTap&, KitchenStation&) const;
    Outcome serve(const KitchenTap&);
    void refuse(const KitchenTap&, Outcome);
    std::string soundWithoutPortion(const KitchenTap&) const;
    void showTap();
    MultiTap taps_;
};

}  // namespace vantorel
