// A card with an explanation on its back. It turns back by itself.
#pragma once
#include "core/vantorel.h"
#include "engine/motion/tween.h"
#include "engine/scene/object.h"
#include "engine/scene/routine.h"

namespace vantorel {

class FlippingCard : public Component {
    COMPONENT(FlippingCard, InfoCard)
    ACTIONS(OnInfoClick, OnInfoCardClick)

    Ref<Object> InfoCard;  // covers the whole card while it is switched on

    void OnInfoClick() { flip(true); }       // shows the back
    void OnInfoCardClick() { flip(false); }  // shows the front again

    void onEnable() override;
    void onDisable() override;

private:
    void flip(bool toBack);
    Tween flipping_;
    Routine turningBack_;
};

}  // namespace vantorel
