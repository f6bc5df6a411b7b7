// Entrance animations for panels: a background that fades in, and objects that pop in one after another. Also an image
// that blinks.
#pragma once
#include <functional>
#include <vector>

#include "core/vantorel.h"
#include "engine/motion/tween.h"
#include "engine/scene/component.h"
#include "engine/scene/object.h"
#include "engine/ui/image.h"

namespace vantorel {

class ImageFadeInAnimation : public Component {
    COMPONENT(ImageFadeInAnimation, fadeInTime)

    float fadeInTime = .8f;  // seconds

    /// A negative time means fadeInTime. A fade that is still running jumps to its end first.
    void OnPlayImageFadeAnimation(Image&, float startAlpha, float endAlpha, float fadeTime = -1,
                                  std::function<void()> actionToCallOnAnimationOver = {});
    Tween GetRunningSequence() const { return fading_; }

private:
    Tween fading_;
};

/// Blinks softly while it is enabled.
class ImageFadeInOutAnimation : public Component {
    COMPONENT(ImageFadeInOutAnimation, targetImage, duration, initialWait)

    Ref<Image> targetImage;
    float duration = 1;  // seconds from invisible to opaque, and as many back
    float initialWait = 0;

    void onEnable() override;
    void onDisable() override { blinking_.kill(); }

private:
    Tween blinking_;
};

class ObjectsPopInUIAnimation : public Component {
    COMPONENT(ObjectsPopInUIAnimation, objectLists, objectAnimationInTime, delayBetweenTwoObjects, maxScale,
              normalScale)
    using Objects = std::vector<Ref<Object>>;

    Objects objectLists;                 // the objects to animate when a call names none
    float objectAnimationInTime = .4f;   // seconds to maxScale, and as many from there to normalScale
    float delayBetweenTwoObjects = .3f;  // seconds from one object's start to the next
    float maxScale = 1.1f, normalScale = 1;

    void OnResetOnlyPopInAnimation() { OnResetOnlyPopInAnimation(objectLists); }
    void OnResetOnlyPopInAnimation(const Objects&);  // hides them
    void OnPlayOnlyPopInAnimation(std::function<void()> over) {
        OnPlayOnlyPopInAnimation(objectLists, std::move(over));
    }
    void OnPlayOnlyPopInAnimation(const Objects&, std::function<void()> over);
    void OnPlayObjectsPopInAnimation(const Objects&, std::function<void()> over);  // hides them first
};

}  // namespace vantorel
