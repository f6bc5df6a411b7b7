// Changes the look of an object while the player is in the bonus rounds.
#pragma once
#include <vector>

#include "core/vantorel.h"
#include "engine/assets/picture_name.h"
#include "engine/scene/component.h"
#include "engine/scene/object.h"

namespace vantorel {

class BonusLevelDesign : public Component {
    COMPONENT(BonusLevelDesign, BonusLevel, NormalLevel, bonusLevelSprite, bonusLevelColor)

    std::vector<Ref<Object>> BonusLevel, NormalLevel;  // shown only in the bonus rounds, and only outside them
    PictureName bonusLevelSprite;                      // replaces the picture of the object's Image
    Colour bonusLevelColor{0, 0, 0, 0};                // replaces the colour of its Text or Image; transparent: neither

    void onWake() override;
    void onEnable() override;

private:
    void UpdateImage(bool bonusLevel);
    Colour& colour() const;

    PictureName baseSprite_;
    Colour baseColor_;
};

}  // namespace vantorel
