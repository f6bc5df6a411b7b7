// Shows a list of pictures in turn, like a flip book.
#pragma once
#include <vector>

#include "core/vantorel.h"
#include "engine/scene/routine.h"
#include "engine/sprites/sprite.h"
#include "engine/ui/image.h"

namespace vantorel {

/// When it is switched on again, it goes on with the next picture.
class FramesScript : public Component {
    COMPONENT(FramesScript, MySpriteRenderer, ImageComponent, Speed, Framesss, IsImage, initialWait)

    Ref<Sprite> MySpriteRenderer;
    Ref<Image> ImageComponent;
    bool IsImage = false;  // which of the two it animates
    std::vector<PictureName> Framesss;
    float Speed = .1f;      // seconds for each picture
    float initialWait = 0;  // seconds

    void onEnable() override { playing_ = play(); }
    void onDisable() override { playing_.stop(); }

private:
    Routine play();
    Routine playing_;
    size_t next_ = 0;
};

}  // namespace vantorel
