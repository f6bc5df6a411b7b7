/*
 * Switches an object between its normal and bonus look. UpdateImage applies one or the other, both
 * when the design changes and on enabling, which brings the object in line with the current state.
 */
#include "ui/widgets/bonus_level_design.h"

#include "core/session/bonus_level_static_variables.h"
#include "core/session/static_game_variables.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"

namespace vantorel {

DEFINE_COMPONENT(BonusLevelDesign)

void BonusLevelDesign::onWake() {
    // The normal look is saved here because UpdateImage overwrites it in place.
    if (!bonusLevelSprite.empty()) baseSprite_ = object().need<Image>().picture;
    if (bonusLevelColor.a > 0) baseColor_ = colour();
    BonusLevelStaticVariables::onBonusLevelDesignChange().listen(*this, [this](bool isOn) { UpdateImage(isOn); });
}

void BonusLevelDesign::onEnable() { UpdateImage(state<StaticGameVariables>().BonusLevelOn); }

void BonusLevelDesign::UpdateImage(bool bonusLevel) {
    for (const auto& thing : BonusLevel) thing->setActive(bonusLevel);
    for (const auto& thing : NormalLevel) thing->setActive(!bonusLevel);
    if (!bonusLevelSprite.empty()) object().need<Image>().picture = bonusLevel ? bonusLevelSprite : baseSprite_;
    if (bonusLevelColor.a > 0) colour() = bonusLevel ? bonusLevelColor : baseColor_;
}

// The Text takes precedence: on an object with both, the Image keeps its colour.
Colour& BonusLevelDesign::colour() const {
    auto* text = object().get<Text>();
    return text ? text->colour : object().need<Image>().colour;
}

}  // namespace vantorel
