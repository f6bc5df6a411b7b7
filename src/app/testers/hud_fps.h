// The figures that a tester sees in the corner of every scene.
#pragma once
#include <string>

#include "core/vantorel.h"
#include "engine/scene/component.h"
#include "engine/ui/text.h"

namespace vantorel {

/// It switches its object off on all other devices.
class HUDFPS : public Component {
    COMPONENT(HUDFPS, updateInterval, isCheckMemoryProfiling, isCheckFirebaseCount, label)

    static inline Ref<HUDFPS> debugHUD;

    float updateInterval = .5f;  // the game time, in seconds, over which the frame rate is averaged
    bool isCheckMemoryProfiling = true;
    bool isCheckFirebaseCount = false;  // shows the requests to the store instead, if the memory isn't shown
    Ref<Text> label;

    void onWake() override;
    void onUpdate(float) override;

private:
    void countFrame(float delta);
    std::string formatstring() const;
    std::string fpsString = "0.000";
    float accum = 0, timeleft = 0;
    int frame = 0;
};

}  // namespace vantorel
