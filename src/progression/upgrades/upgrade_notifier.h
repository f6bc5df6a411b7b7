// The badge on the main screen that appears when the player can afford an upgrade.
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
    /// True if the player can afford an upgrade, using diamonds for any missing coins.
    static bool CheckForLeftUpgrade();

    void onStart() override;

private:
    void AnimateJumpIfUpgradeAvailable();
    Tween jumping_;
};

/// Goes on a badge that pops in after a delay when the start popup suggests an upgrade.
class UpgradeNotifyAnim : public Component {
    COMPONENT(UpgradeNotifyAnim, SuggestImage)

    Ref<Object> SuggestImage;  // shows the suggestion

    void onEnable() override;

private:
    Tween popping_;
};

}  // namespace vantorel
