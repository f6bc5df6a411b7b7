// Components that display combos.
#pragma once
#include <vector>

#include "core/vantorel.h"
#include "engine/assets/picture_name.h"
#include "engine/motion/tween.h"
#include "engine/scene/component.h"
#include "engine/scene/object.h"
#include "engine/sprites/particles.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"

namespace vantorel {

/// The bar over the counter, which shows the length of the chain and the time until it breaks. It is small until
/// the chain pays.
class ComboBar : public Component {
    COMPONENT(ComboBar, panel, badge, ComboCountText, ProgressFiller, comboSprites)

    Ref<Object> panel;  // shown while there is a chain
    Ref<Image> badge;
    Ref<Text> ComboCountText;
    Ref<Image> ProgressFiller;
    std::vector<PictureName> comboSprites;  // the badges for 1 to 5 dishes

    void onStart() override;
    void onLateUpdate(float) override;

private:
    void showCount();
    Tween jump_;
};

/// The one label for prizes, under the board, where it hides neither faces nor stations. A prize that is paid while it
/// stands is added to it.
class ComboPrize : public Component {
    COMPONENT(ComboPrize, label, ribbon, ribbons, dishes, coin, coins, sparks)

    Ref<Object> label;
    Ref<Image> ribbon;
    std::vector<PictureName> ribbons;  // for 3, 4 and 5 dishes
    Ref<Object> coin;                  // where the coins set off for the board
    Ref<Text> dishes, coins;
    Ref<Particles> sparks;

    void onStart() override;

private:
    void add(int prize);
    int dishes_ = 0, coins_ = 0;  // what the label shows
    Tween showing_;
};

}  // namespace vantorel
