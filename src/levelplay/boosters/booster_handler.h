// The bar that shows which boosters are active.
#pragma once
#include <vector>

#include "core/vantorel.h"
#include "engine/motion/tween.h"
#include "engine/scene/component.h"
#include "engine/scene/object.h"
#include "engine/scene/routine.h"
#include "engine/ui/text.h"
#include "levelplay/boosters/select_booster_key.h"

namespace vantorel {

/// One icon of the bar. Its object is active while the booster is, and its picture appears with popIn.
class BoosterModule : public Component {
    COMPONENT(BoosterModule, picture, timerObject, timerText)

    Ref<Object> picture;
    Ref<Object> timerObject;  // shown for a booster with a time limit
    Ref<Text> timerText;

    void popIn();
};

class BoosterHandler : public Component {
    COMPONENT(BoosterHandler, icons)

    static inline Ref<BoosterHandler> instance;

    std::vector<Ref<BoosterModule>> icons;  // in the order of SelectBoosterKey

    void ShowChildObject(bool shown);         // pops the icons in one after another, or hides them
    void holdNewIcons() { popping_.stop(); }  // keeps those back that haven't popped in, until ShowChildObject(true)
    Object* GetPosition(SelectBoosterKey) const;
    /// Starts the countdown of a free booster that lasts for `seconds` of game time.
    void InitializeForBoosterRush(SelectBoosterKey, int seconds);

    void onWake() override;
    void onStart() override;

private:
    void refresh();
    Routine popIn();
    Routine countDown(SelectBoosterKey, int left);
    void DeActivateBooster(SelectBoosterKey);
    bool shown_ = false;
    Routine popping_;
};

}  // namespace vantorel
