// The spots where customers stand at the counter.
#pragma once
#include <vector>

#include "core/vantorel.h"
#include "engine/scene/component.h"
#include "engine/scene/object.h"

namespace vantorel {

/// A free spot is tagged "EmptySpot". The order in which the spots are filled is chosen at random for each level.
class CustomerPositions : public Component {
    COMPONENT(CustomerPositions, customerPos)

    static inline Ref<CustomerPositions> instance;

    std::vector<Ref<Object>> customerPos;  // in the order in which they are filled
    Object* FindEmptySpot(int amongTheFirst = 4) const;

    void onWake() override;
    void onUpdate(float) override { fit(); }

private:
    void fit();  // to the window: in a tall one, the counter is lower and the customers are larger

    float height_ = 0;  // of the spots in the designed view
};

}  // namespace vantorel
