// Gives the spare height of a tall window to a kitchen's worktop.
#pragma once
#include <vector>

#include "core/vantorel.h"
#include "engine/scene/component.h"
#include "engine/scene/object.h"

namespace vantorel {

/// Goes on the kitchen. It deepens the worktop and spreads the things on it: the nearer to the front a thing stands,
/// the further it moves. A child that is wider than half the kitchen is a row, and its children move one by one.
class Worktop : public Component {
    COMPONENT(Worktop, surface)

    Ref<Object> surface;  // hangs from its upper edge, and is shown only while it is deeper than designed

    void onStart() override;
    void onLateUpdate(float) override;

private:
    struct Thing {
        Ref<Object> object;
        float share;  // of the extra depth, in the units of the thing's parent
    };
    void collect(const Object& row);

    std::vector<Thing> things_;
    float extraDepth_ = 0;
};

}  // namespace vantorel
