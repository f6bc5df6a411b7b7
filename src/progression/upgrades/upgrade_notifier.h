// A badge on the main screen that tells of an upgrade the player can pay.
#pragma once
#include "core/vantorel.h"
#include "engine/motion/tween.h"
#include "engine/scene/object.h"

namespace vantorel {

class ItsTimeToUpgradeNotify : public Component {
    COMPONENT(ItsTimeToUpgradeNotify, AnimateObject)
    ACTIONS(CheckForUpgradeNotity)

    Ref<Object> AnimateObject;

    void CheckForUpgradeNotity();
    /// With coins, and diamonds for what is missing.
    static bool CheckForLeftUpgrade();

    void onStart() override;

private:
    void AnimateJumpIfUpgradeAvailable();
    Tween jumping_;
};

/// Goes on a badge that pops in after a while, when the start panel suggests an upgrade.
class UpgradeNotifyAnim : public Component {
    COMPONENT(UpgradeNotifyAnim, SuggestImage)

    Ref<Object> SuggestImage;  // shows the suggestion

    void onEnable() override;

private:
    Tween popping_;
};

}  // namespace vantorel
