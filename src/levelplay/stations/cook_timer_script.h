// The clock over food that cooks: a green bar until it is done, then a red one until it is burnt.
#pragma once
#include "core/vantorel.h"
#include "engine/base/signal.h"
#include "engine/scene/component.h"

namespace vantorel {

class CookTimerScript : public Component {
    COMPONENT(CookTimerScript, CookState, IsBurned)

    INNER_ENUM(Cook, Fry = 0, Burn = 1)  // it cooks; it is cooked, and may begin to burn

    float CookTime = 0, BurnTime = 0;
    Cook CookState = Cook::Fry;
    bool IsBurned = false;
    bool NonBurningItem = false;                 // stays cooked
    bool isRunning() const { return running_; }  // there is food
    bool isCooked() const { return isRunning() && CookState == Cook::Burn && !IsBurned; }
    bool canBurn() const;  // nothing keeps it from that
    bool isSmoking() const { return isRunning() && red < .3f; }
    float green = 0, red = 0;  // the bars, 1 to 0

    void start(float cookTime, float burnTime);
    void stop();  // the food was taken out
    void SetNoBurn(bool value) { NonBurningItem = value; }

    Signal<> cooked, smokes, burnt;

    void onUpdate(float seconds) override;

private:
    void becomeCooked();
    bool running_ = false;
};

}  // namespace vantorel
