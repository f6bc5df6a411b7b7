// Components that display combos.
#pragma once
#include <vector>

#include "core/vantorel.h"
#include "engine/assets/picture_name.h"
#include "engine/motion/tween.h"
#include "engine/scene/component.h"
#include "engine/scene/object.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"

namespace vantorel {

/// The bar over the counter, which shows the length of the chain and the time until it breaks.
class ComboBar : public Component {
    COMPONENT(ComboBar, panel, badge, ComboCountText, ProgressFiller, comboSprites, confetti)

    Ref<Object> panel;  // shown while there is a chain
    Ref<Image> badge;
    Ref<Text> ComboCountText;
    Ref<Image> ProgressFiller;
    std::vector<PictureName> comboSprites;  // the badges for 1 to 5 dishes
    Ref<Object> confetti;                   // plays when the chain reaches 5

    void onStart() override;
    void onLateUpdate(float) override;

private:
    void showCount();
    Tween jump_;
};

/// Shows a combo's prize beside the customer who got the last dish.
class ComboPrize : public Component {
    COMPONENT(ComboPrize, dishes, coins, sparks)

    Ref<Text> dishes, coins;
    std::vector<Ref<Object>> sparks;  // one more is shown for each dish beyond two

    void show(int comboDishes, int prize);
};

}  // namespace vantorel
