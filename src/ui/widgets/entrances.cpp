/*
 * Builds fades and staggered pops from tweens. Each entrance first puts its start value in place,
 * and the pop-in can do so in a separate call, so that objects stay hidden until it plays.
 */
#include "ui/widgets/entrances.h"

namespace vantorel {

DEFINE_COMPONENT(ImageFadeInAnimation)
DEFINE_COMPONENT(ImageFadeInOutAnimation)
DEFINE_COMPONENT(ObjectsPopInUIAnimation)

void ImageFadeInAnimation::OnPlayImageFadeAnimation(Image& image, float startAlpha, float endAlpha, float fadeTime,
                                                    std::function<void()> actionToCallOnAnimationOver) {
    // Must come before the start alpha is set, or the old fade's end value would overwrite it.
    fading_.complete();
    image.colour.a = startAlpha;
    fading_ = fadeTo(image, endAlpha, fadeTime < 0 ? fadeInTime : fadeTime).realTime().of(*this);
    if (actionToCallOnAnimationOver) fading_.then(std::move(actionToCallOnAnimationOver));
}

void ImageFadeInOutAnimation::onEnable() {
    targetImage->colour.a = 0;
    blinking_ = fadeTo(*targetImage, 1, duration).delay(initialWait).endless().yoyo();
}

void ObjectsPopInUIAnimation::OnResetOnlyPopInAnimation(const Objects& objects) {
    for (const auto& object : objects) {
        // A pop that is still running would otherwise scale the object up again.
        killTweens(*object);
        object->scale = {0, 0};
    }
}

void ObjectsPopInUIAnimation::OnPlayOnlyPopInAnimation(const Objects& objects, std::function<void()> over) {
    Sequence all(*this);
    // The pops overlap: with the defaults the first object grows from 0 to 0.4 s and settles by
    // 0.8 s, while the second starts at 0.3 s.
    float start = 0;
    for (const auto& object : objects) {
        all.insert(start, scaleTo(*object, maxScale, objectAnimationInTime));
        all.insert(start + objectAnimationInTime, scaleTo(*object, normalScale, objectAnimationInTime));
        start += delayBetweenTwoObjects;
    }
    if (over) all.then(std::move(over));
    all.realTime();
}

void ObjectsPopInUIAnimation::OnPlayObjectsPopInAnimation(const Objects& objects, std::function<void()> over) {
    OnResetOnlyPopInAnimation(objects);
    OnPlayOnlyPopInAnimation(objects, std::move(over));
}

}  // namespace vantorel
