// The map's button for the sample gifts. No other code names the class, so it needs no header.
#include "core/vantorel.h"
#include "engine/scene/component.h"
#include "engine/scene/object.h"
#include "engine/scene/setting.h"

namespace vantorel {

const Setting<bool> ShowSampleGifts("playtest.sampleGifts", false, "Shows the button of the sample gifts on the map.");

class SampleGiftsButton : public Component {
    COMPONENT(SampleGiftsButton)

    void onWake() override { object().setActive(ShowSampleGifts.get()); }
};

DEFINE_COMPONENT(SampleGiftsButton)

}  // namespace vantorel
