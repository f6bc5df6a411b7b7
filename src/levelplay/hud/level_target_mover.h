// Moves the intro's icons from its panel to the board and the booster bar.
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
    Ref<Object> boosterHolder;  // has an icon for each booster, in the order of SelectBoosterKey

    /// Ends when all icons have arrived. The panel is empty afterwards.
    Routine StartAnimation();

    void onEnable() override;
};

}  // namespace vantorel
