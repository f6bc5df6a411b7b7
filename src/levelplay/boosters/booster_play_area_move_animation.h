// Makes the icons of what the player just received fly to where they are used.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/assets/picture_name.h"
#include "engine/scene/component.h"
#include "engine/scene/object.h"
#include "engine/scene/routine.h"

namespace vantorel {

struct MoveItemDataFormat {
    Ref<Object> targetPosition;
    PictureName moveItemImage;
    std::string text{};  // the amount shown on the icon
};

/// Icons pop up in the middle of the play area, one after the other.
class BoosterPlayAreaMoveAnimation : public Component {
    COMPONENT(BoosterPlayAreaMoveAnimation)

    static inline Ref<BoosterPlayAreaMoveAnimation> instance;

    /// `end` runs once, when all have landed.
    void GoToPosition(std::function<void()> end, const std::vector<MoveItemDataFormat>&);

    void onWake() override;

private:
    Routine fly(std::vector<MoveItemDataFormat>, std::function<void()> end);
    Routine fly(MoveItemDataFormat);
};

}  // namespace vantorel
