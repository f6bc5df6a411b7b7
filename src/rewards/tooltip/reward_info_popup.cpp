#include "rewards/tooltip/reward_info_popup.h"

#include <algorithm>

#include "engine/loading/scenes.h"
#include "engine/scene/world.h"
#include "engine/view/layout.h"
#include "rewards/catalogue/reward_view.h"
#include "ui/language/localization.h"
#include "ui/popups/common_panel_handler.h"

namespace vantorel {

DEFINE_COMPONENT(RewardInfoPopUp)

void RewardInfoPopUp::onWake() {
    if (auto* common = object().getInParents<CommonPanelHandler>()) common->MessageRewardInfoPopup = this;
    bubble->setActive(false);
}

void RewardInfoPopUp::OnShowPopUpInformation(Object& target, const RewardInfo& info) {
    moving_.kill();
    bubble->setActive(true);
    bubble->scale = {1, 1};
    fill(info);
    layoutNow(*bubble);
    place(target, info.layout);

    constexpr float PopSeconds = .2f, ReadSeconds = 2;
    bubble->scale = {};
    moving_ = Sequence(*this)
                  .append(scaleTo(*bubble, 1.1f, PopSeconds))
                  .append(scaleTo(*bubble, 1, PopSeconds))
                  .wait(ReadSeconds)
                  .call([this] { HidePopUp(); })
                  .realTime();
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
        reward.need("Plus").setActive(i % InRow > 0);
    }
    row.need<Layout>().columns = int(std::clamp<size_t>(info.rewards.size(), 1, InRow));
}

/// Puts the bubble on the side of the target that faces the middle of the screen, and keeps it on the screen.
void RewardInfoPopUp::place(const Object& target, InfoPopUpLayoutType layout) {
    constexpr float TipLength = 40, TipOverlap = 14, Corner = 60, Edge = 84;
    const Box screen = object().box();
    const Vec2 at = object().world().inverse(target.world()(target.box().centre())) - screen.centre();
    const Vec2 half = bubble->size / 2, reach = screen.size() / 2 - half - Vec2{Edge, 0};
    auto within = [](float value, float limit) {
        return std::clamp(value, -std::max(0.f, limit), std::max(0.f, limit));
    };

    if (layout == InfoPopUpLayoutType::HORIZONTAL) {
        const float side = at.y < 0 ? 1 : -1;
        const float distance = half.y + TipLength + target.size.y / 2;
        bubble->position = {within(at.x, reach.x), within(at.y + side * distance, reach.y)};
        tip->position = {within(at.x - bubble->position.x, half.x - Corner), -side * (half.y + TipOverlap)};
        tip->rotation = side > 0 ? 0 : 180;
    } else {
        const float side = at.x < 0 ? 1 : -1;
        const float distance = half.x + TipLength + target.size.x / 2;
        bubble->position = {within(at.x + side * distance, reach.x), within(at.y, reach.y)};
        tip->position = {-side * (half.x + TipOverlap), within(at.y - bubble->position.y, half.y - Corner)};
        tip->rotation = side > 0 ? -90 : 90;
    }
}

void showRewardInfo(Object& target, const RewardInfo& info) {
    const auto& common = CommonPanelHandler::instance;
    if (common && common->MessageRewardInfoPopup) common->MessageRewardInfoPopup->OnShowPopUpInformation(target, info);
}

}  // namespace vantorel
