// The bar that shows which boosters are in force.
#pragma once
#include <vector>

#include "core/store/db_keys.h"
#include "core/vantorel.h"
#include "engine/motion/tween.h"
#include "engine/scene/component.h"
#include "engine/scene/object.h"
#include "engine/scene/routine.h"
#include "engine/ui/text.h"

namespace vantorel {

/// One of them. Its object is there while the booster is in force, the picture once it has popped in.
class BoosterModule : public Component {
    COMPONENT(BoosterModule, picture, timerObject, timerText)

    Ref<Object> picture;
    Ref<Object> timerObject;  // over a booster that ends
    Ref<Text> timerText;

    void popIn();
};

class BoosterHandler : public Component {
    COMPONENT(BoosterHandler, icons)

    static inline Ref<BoosterHandler> instance;

    std::vector<Ref<BoosterModule>> icons;  // in the order of SelectBoosterKey

    void ShowChildObject(bool shown);  // one after the other
    Object* GetPosition(SelectBoosterKey) const;
    /// The booster was free and ends after some seconds of play.
    void InitializeForBoosterRush(SelectBoosterKey, int seconds);

    void onWake() override;
    void onStart() override;

private:
    void follow();
    Routine popIn();
    Routine countDown(SelectBoosterKey, int left);
    void DeActivateBooster(SelectBoosterKey);
    bool shown_ = false;
    Routine popping_;
};

}  // namespace vantorel
