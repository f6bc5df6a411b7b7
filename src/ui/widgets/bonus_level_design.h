// Changes the look of an object while the player is in the bonus rounds.
#pragma once
#include <vector>

#include "core/vantorel.h"
#include "engine/assets/picture_name.h"
#include "engine/scene/component.h"
#include "engine/scene/object.h"

namespace vantorel {

class BonusLevelDesign : public Component {
    COMPONENT(BonusLevelDesign, BonusLevel, NormalLevel, bonusLevelSprite)

    std::vector<Ref<Object>> BonusLevel, NormalLevel;  // shown only in the bonus rounds, and only outside them
    PictureName bonusLevelSprite;                      // replaces the picture of the object's Image

    void onWake() override;
    void onEnable() override;

private:
    void UpdateImage(bool bonusLevel);
    PictureName baseSprite_;
};

}  // namespace vantorel
