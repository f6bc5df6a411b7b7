// The wheel itself: it turns onto a slice, its pointer clicks from peg to peg, and its bulbs blink.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "core/store/reward.h"
#include "core/vantorel.h"
#include "engine/motion/tween.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"

namespace vantorel {

/// The reward on a slice of the wheel.
class SpinWheelSlot : public Component {
    COMPONENT(SpinWheelSlot, picture, amount)

    Ref<Image> picture;
    Ref<Text> amount;
};

class SpinWheelControllerScript : public Component {
    COMPONENT(SpinWheelControllerScript, spinObj, disc, pointer, evenBulbs, oddBulbs)

    static constexpr int Slots = 10;

    Ref<Object> spinObj;  // what turns; the slots are created on it
    Ref<Image> disc;
    Ref<Object> pointer, evenBulbs, oddBulbs;

    /// Fills the ten slots. A wheel with fewer slices repeats them, apart from the jackpot.
    void show(const PictureName& disc, const std::vector<RewardDataType>& slices);
    /// Turns until the slice is under the pointer, and locks the input meanwhile. Calls `spinsEnd` with true at the
    /// end, or at once with false when the wheel is already turning.
    void StartSpinner(int slice, std::function<void(bool)> spinsEnd);
    bool isSpinnerRunning() const { return turning_; }

    void onWake() override;
    void onDisable() override;
    void onUpdate(float) override;

private:
    Routine turn(int slot, std::function<void(bool)> spinsEnd);
    std::vector<Ref<SpinWheelSlot>> slots_;
    int slices_ = Slots, lastPeg_ = 0;
    bool turning_ = false;
};

}  // namespace vantorel
