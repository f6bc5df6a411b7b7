// Shows a level's target and constraints on the start popup. A tap on an icon explains it.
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
    Ref<Image> CLevelConstraintImage;  // its parent is active only if the level has a special constraint
    Ref<Text> targetName, constraintName;
    Ref<Text> CLevelTargetText, CMainConstraintTargetText, ruleText;
    Ref<Object> InfoPop;  // the bubble with the explanation
    Ref<Text> ItemPopText;

    void Show(const LevelConfig&);
    void InitializePopInfos(Ref<Image> TargetSprite);

private:
    void AnimatePop();
    Tween sequence;
};

}  // namespace vantorel
