// What a level asks for, on the start panel. A tap on one of the pictures explains it.
#pragma once
#include <string>

#include "core/vantorel.h"
#include "engine/motion/tween.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "leveldata/level_config.h"

namespace vantorel {

class LevelTargetInfoDisplayer : public Component {
    COMPONENT(LevelTargetInfoDisplayer, CLevelTargetImage, CMainConstraintTargetImage, CLevelConstraintImage,
              targetName, constraintName, CLevelTargetText, CMainConstraintTargetText, ruleText, InfoPop, ItemPopText)
    ACTIONS(InitializePopInfos)

    Ref<Image> CLevelTargetImage, CMainConstraintTargetImage;
    Ref<Image> CLevelConstraintImage;  // its parent is there only in levels with such a rule
    Ref<Text> targetName, constraintName;
    Ref<Text> CLevelTargetText, CMainConstraintTargetText, ruleText;
    Ref<Object> InfoPop;  // the bubble
    Ref<Text> ItemPopText;

    void Show(const LevelConfig&);
    void InitializePopInfos(Ref<Image> TargetSprite);

private:
    void AnimatePop();
    Tween sequence;
};

}  // namespace vantorel
