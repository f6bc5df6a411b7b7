// Shows why a level is being lost, on the extra chance's popup and on the "level failed" popup.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/component.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "levelplay/driver/level_end.h"

namespace vantorel {

/// Its template is progression/loss_reason.
class LossReason : public Component {
    COMPONENT(LossReason, picture, words, advice)

    Ref<Image> picture;
    Ref<Text> words;
    Ref<Text> advice;  // how to do better next time; optional

    void Show(ExtraChanceType);
};

/// Returns the icon of the limit that ran out, or of the rule that was broken.
PictureName pictureOf(ExtraChanceType);

}  // namespace vantorel
