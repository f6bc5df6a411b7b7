// The intro's pictures fly from its panel to where they belong.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/component.h"
#include "engine/scene/object.h"
#include "engine/scene/routine.h"

namespace vantorel {

class LevelTargetMover : public Component {
    COMPONENT(LevelTargetMover, mainTargetObj, mainConstraintObj, specialConstraintObj, mainTargetEndPos,
              mainConstraintEndPos, specailConstraintEndPos, boosterHolder)

    Ref<Object> mainTargetObj, mainConstraintObj, specialConstraintObj;           // on the panel
    Ref<Object> mainTargetEndPos, mainConstraintEndPos, specailConstraintEndPos;  // on the board
    Ref<Object> boosterHolder;  // a picture for each booster, in the order of SelectBoosterKey

    /// Until all have arrived. The panel is empty then.
    Routine StartAnimation();

    void onEnable() override;
};

}  // namespace vantorel
