// A tooltip that explains something on the screen with text, rewards or both:
//
//     auto& bubble = *CommonPanelHandler::instance->MessageRewardInfoPopup;
//     bubble.OnShowPopUpInformation(chest, {.text = "Open at level 9", .rewards = inside});
#pragma once
#include <string>
#include <vector>

#include "core/store/reward.h"
#include "core/vantorel.h"
#include "engine/motion/tween.h"
#include "engine/scene/object.h"
#include "engine/ui/text.h"
#include "ui/widgets/input_touch_detector.h"

namespace vantorel {

enum class InfoPopUpLayoutType { HORIZONTAL, VERTICAL };  // above or below the target, or beside it

struct InfoMessageTheme {
    Colour textColor = Colour::hex(0x4A2030);
    float textSize = 40;
    Colour outlineColor{0, 0, 0, 0};
};

struct RewardInfo {
    std::string text{};  // in English, with markup: <sprite=icon_coin> shows a picture
    std::vector<RewardDataType> rewards{};
    bool isChoice = false;  // the player gets only one of the rewards, so there is no plus between them
    InfoPopUpLayoutType layout = InfoPopUpLayoutType::HORIZONTAL;
    InfoMessageTheme theme{};
    bool isAutoTouchClose = true;  // the next touch closes it
    bool isTimed = true;           // it closes by itself after a while
};

/// The object fills its canvas and shows one tooltip at a time. CommonPanelHandler has a shared instance, and a screen
/// may have its own.
class RewardInfoPopUp : public Component {
    COMPONENT(RewardInfoPopUp, bubble, tip, informationText, rewardsContentParent, inputTouchDetector)
    ACTIONS(HidePopUp)

    Ref<Object> bubble, tip;
    Ref<Text> informationText;
    Ref<Object> rewardsContentParent;
    Ref<InputTouchDetector> inputTouchDetector;

    void OnShowPopUpInformation(Object& target, const RewardInfo&);
    void HidePopUp();

    void onWake() override;

private:
    void fill(const RewardInfo&);
    Tween moving_;
};

/// Shows the shared bubble at `target`. Does nothing while there are no common panels.
void showRewardInfo(Object& target, const RewardInfo&);

}  // namespace vantorel
