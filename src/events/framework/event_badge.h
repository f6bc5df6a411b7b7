// In a level: counts what its customers have brought for the running event.
#pragma once
#include "core/vantorel.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"

namespace vantorel {

/// Each icon that the player has earned flies here. It hides itself while no such event runs.
class EventBadge : public Component {
    COMPONENT(EventBadge, picture, count)

    Ref<Image> picture;
    Ref<Text> count;

    void onStart() override;

private:
    void receive(const PictureName&, Vec2 from);
    void land();
    int shown_ = 0;
};

}  // namespace vantorel
