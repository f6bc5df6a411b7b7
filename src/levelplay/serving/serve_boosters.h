// The three boosters that serve or calm guests, each from the player's stock.
#pragma once
#include "core/vantorel.h"
#include "engine/component.h"

namespace vantorel {

class ServeBoosters : public Component {
    COMPONENT(ServeBoosters)
    ACTIONS(InstaServeBooster, MagicBooster, CandyBooster)

    static inline Ref<ServeBoosters> instance;

    void InstaServeBooster();  // serves the least patient guest
    void MagicBooster();       // serves everyone at the counter
    void CandyBooster();       // calms the least patient guest

    int useOfInstaServeBooster = 0, useOfMagicServeBooster = 0, useOfCandyBooster = 0;

    void onWake() override;
};

}  // namespace vantorel
