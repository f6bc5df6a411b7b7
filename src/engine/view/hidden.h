// Hides an object without switching it off, so that its routines, tweens and updates go on.
#pragma once
#include "engine/scene/object.h"

namespace engine {

/// While this component is enabled, its object and the children are neither drawn nor touchable.
class Hidden : public Component {
    COMPONENT(Hidden)

    void surround(Drawing&) override;
};

void setHidden(Object&, bool hidden);
/// Returns true when the object is switched on, and neither it nor a parent is hidden.
bool isShown(const Object&);

}  // namespace engine
