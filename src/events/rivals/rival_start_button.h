// The button that starts a race: the template events/rivals/start.
#pragma once
#include "engine/ui/text.h"
#include "events/rivals/rival_event.h"

namespace vantorel {

class RivalStartButton : public Component {
    COMPONENT(RivalStartButton, label, heart, minutes)

    Ref<Text> label;
    Ref<Object> heart;  // the unlimited lives for starting, with their minutes
    Ref<Text> minutes;

    void show(const RivalEvent&, bool paysReward = true);

    void onWake() override { widest_ = label->object().size.x; }

private:
    float widest_ = 0;  // of the label without the heart
};

}  // namespace vantorel
