// How panels come in: their background fades, then their parts pop up one after another.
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

    /// A negative time is fadeInTime. A fade that still runs is at its end then.
    void OnPlayImageFadeAnimation(Image&, float startAlpha, float endAlpha, float fadeTime = -1,
                                  std::function<void()> actionToCallOnAnimationOver = {});
    Tween GetRunningSequence() const { return fading_; }

private:
    Tween fading_;
};

class ObjectsPopInUIAnimation : public Component {
    COMPONENT(ObjectsPopInUIAnimation, objectLists, objectAnimationInTime, delayBetweenTwoObjects, maxScale,
              normalScale)
    using Objects = std::vector<Ref<Object>>;

    Objects objectLists;                 // unless others are given
    float objectAnimationInTime = .4f;   // seconds to maxScale, and as many from there to normalScale
    float delayBetweenTwoObjects = .3f;  // between their beginnings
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
