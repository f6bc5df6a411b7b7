// The timer of food that is cooking. A green bar runs down until the food is cooked, then a red one until it is burnt.
#pragma once
#include "core/vantorel.h"
#include "engine/base/signal.h"
#include "engine/scene/component.h"

namespace vantorel {

class CookTimerScript final : public Component {
    COMPONENT(CookTimerScript, CookState, IsBurned)

    INNER_ENUM(Cook, Fry = 0, Burn = 1)  // Fry: still cooking. Burn: cooked, and it may burn.

    float CookTime = 0, BurnTime = 0;
    Cook CookState = Cook::Fry;
    bool IsBurned = false;
    bool NonBurningItem = false;                 // the food never burns
    bool isNoBurn = false;                       // the no-burn booster saves the present food, even after its end
    bool isRunning() const { return running_; }  // true while there is food
    bool isCooked() const { return isRunning() && CookState == Cook::Burn && !IsBurned; }
    bool canBurn() const { return !NonBurningItem && !isNoBurn && !isSpared_; }
    bool isSmoking() const { return isRunning() && red < .3f; }
    float green = 0, red = 0;  // the bars, which fall from 1 to 0

    void start(float cookTime, float burnTime);
    void stop();  // call it when the food is taken out
    void SetNoBurn(bool value) { NonBurningItem = value; }
    void spareThisItem() { isSpared_ = true; }  // the present food never burns, but the next can

    Signal<> cooked, smokes, burnt;

    void onUpdate(float seconds) override;

private:
    void becomeCooked();
    bool running_ = false, isSpared_ = false;
};

}  // namespace vantorel
