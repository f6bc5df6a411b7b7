/*
 * Fills one reusable bubble, places it and lets it pop up, until a touch, the timer or another
 * caller hides it. Showing it again replaces the content and restarts the motion. moving_ holds
 * the latest motion, growing or shrinking, so showing and hiding both kill it before they start
 * their own.
 */
#include "rewards/tooltip/reward_info_popup.h"

#include <algorithm>

#include "engine/loading/scenes.h"
#include "engine/scene/world.h"
#include "engine/view/layout.h"
#include "rewards/catalogue/reward_view.h"
#include "rewards/tooltip/place_bubble.h"
#include "ui/language/localization.h"
#include "ui/popups/common_panel_handler.h"

namespace vantorel {

DEFINE_COMPONENT(RewardInfoPopUp)

void RewardInfoPopUp::onWake() {
    if (auto* common = object().getInParents<CommonPanelHandler>()) common->MessageRewardInfoPopup = this;
    bubble->setActive(false);
}

void RewardInfoPopUp::OnShowPopUpInformation(Object& target, const RewardInfo& info) {
    // A hide that still shrinks the bubble would otherwise switch it off at its end, in the middle
    // of the new showing.
    moving_.kill();
    bubble->setActive(true);
    bubble->scale = {1, 1};
    fill(info);
    // placeBubble reads the bubble's size, so the new content must be laid out first.
    layoutNow(*bubble);
    placeBubble(*bubble, *tip, target,
                sideTowardsMiddle(*bubble, target, info.layout == InfoPopUpLayoutType::VERTICAL));

    constexpr float PopSeconds = .2f, ReadSeconds = 2;
    bubble->scale = {};
    Sequence moving(*this);
    moving.append(scaleTo(*bubble, 1.1f, PopSeconds)).append(scaleTo(*bubble, 1, PopSeconds));
    if (info.isTimed) moving.wait(ReadSeconds).call([this] { HidePopUp(); });
    moving_ = moving.realTime();
    // The touch action of an earlier showing must not stay registered when this one doesn't close
    // by touch.
    inputTouchDetector->UnRegisterTouchAction(*this);
    if (info.isAutoTouchClose) inputTouchDetector->RegisterTouchAction(*this, [this] { HidePopUp(); });
}

void RewardInfoPopUp::HidePopUp() {
    inputTouchDetector->UnRegisterTouchAction(*this);
    moving_.kill();
    moving_ = scaleTo(*bubble, 0, .2f).realTime().then([this] { bubble->setActive(false); });
}

void RewardInfoPopUp::fill(const RewardInfo& info) {
    informationText->object().setActive(!info.text.empty());
    informationText->text = GetLocalizedString(info.text);
    informationText->colour = info.theme.textColor;
    informationText->fontSize = info.theme.textSize;
    informationText->outline = info.theme.outlineColor;

    constexpr size_t InRow = 4;
    Object& row = *rewardsContentParent;
    row.setActive(!info.rewards.empty());
    for (Object* old : row.children()) {
        old->setActive(false);
        destroy(*old);
    }
    for (size_t i = 0; i < info.rewards.size(); i++) {
        Object& reward = create("rewards/info_reward", row);
        reward.need<RewardView>().Show(info.rewards[i]);
        // The first reward of a row has nothing beside it to be added to. With six rewards in rows
        // of four, those at 1, 2, 3 and 5 get a plus.
        reward.need("Plus").setActive(i % InRow > 0 && !info.isChoice);
    }
    row.need<Layout>().columns = int(std::clamp<size_t>(info.rewards.size(), 1, InRow));
}

void showRewardInfo(Object& target, const RewardInfo& info) {
    const auto& common = CommonPanelHandler::instance;
    if (common && common->MessageRewardInfoPopup) common->MessageRewardInfoPopup->OnShowPopUpInformation(target, info);
}

}  // namespace vantorel
