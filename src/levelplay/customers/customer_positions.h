// The places at the counter.
#pragma once
#include <vector>

#include "core/vantorel.h"
#include "engine/scene/component.h"
#include "engine/scene/object.h"

namespace vantorel {

/// A free place is tagged "EmptySpot". They are filled in an order that is drawn for each level.
class CustomerPositions : public Component {
    COMPONENT(CustomerPositions, customerPos)

    static inline Ref<CustomerPositions> instance;

    std::vector<Ref<Object>> customerPos;  // in their order of filling
    Object* FindEmptySpot(int amongTheFirst = 4) const;

    void onWake() override;
};

}  // namespace vantorel
