// Fits a kitchen into a window that is taller than the designed view.
#pragma once
#include <optional>
#include <vector>

#include "core/vantorel.h"
#include "engine/scene/component.h"
#include "engine/scene/object.h"
#include "kitchens/kitchen_rows.h"
#include "levelplay/customers/level_view.h"
#include "ui/tutorial/enlargement.h"

namespace vantorel {

/// Goes on the kitchen. A slightly taller window deepens the worktop and spreads the things on it: the nearer to the
/// front a thing stands, the further it moves. In a tall one, the counter is lower, and the stations stand in new rows.
/// A child that is wider than half the kitchen is a dish, and its children are stations. Any other child is a station.
class Worktop : public Component, public Enlargement {
    COMPONENT(Worktop, surface, counter, posts, street, front)

    Ref<Object> surface;                 // hangs from its upper edge, and is shown only while the window is taller
    Ref<Object> counter, posts, street;  // sink in a tall window
    std::vector<Ref<Object>> front;      // stations for the front row of tall windows, if the only dish fills both rows

    void onStart() override;
    void onLateUpdate(float) override;
    float enlargement() const override { return scale_; }

private:
    struct Thing {
        Ref<Object> object, parent;
        Vec2 position, scale;  // as designed
        Vec2 place;            // its pivot in the kitchen, as designed
        Box box;               // in the kitchen
        bool isShown = true;   // false for a stand-in whose item is unlocked
    };
    void collect(Object& dish);
    void sink(float depth);
    void spread(float extraDepth);
    void layOut(float counter, float floor);
    void decorate(const KitchenRows::Layout&) const;
    void put(const Thing&, Vec2 place, float scale) const;

    std::vector<Thing> stations_, standIns_, decorations_;
    std::optional<Thing> dustbin_;
    std::optional<KitchenRows> rows_;
    float surfaceTop_ = 0;
    float scale_ = 1;
    float height_ = 0;
    double settled_ = 0;  // the real time until which the things are put in their places
};

}  // namespace vantorel
