#include "rewards/tooltip/user_action_popup.h"

#include <algorithm>

#include "engine/view/layout.h"
#include "rewards/tooltip/place_bubble.h"

namespace vantorel {

DEFINE_COMPONENT(UserActionPopup)

void UserActionPopup::onWake() {
    Instance = this;
    bubble->setActive(false);
}

void UserActionPopup::ShowUserActionPopup(const std::vector<UserActionButton>& wanted, Object& target,
                                          const std::string& shownName, InfoPopUpLayoutType layout) {
    if (bubble->active()) return;
    bubble->setActive(true);
    bubble->scale = {1, 1};
    name->text = shownName;
    name->object().setActive(!shownName.empty());
    for (const MyButton& each : AllButtons) {
        const auto found = std::ranges::find(wanted, each.buttonType, &UserActionButton::buttonType);
        each.button->object().setActive(found != wanted.end());
        if (found == wanted.end()) continue;
        each.button->click.set([this, action = found->buttonClickAction] {
            if (!hiding_.running()) return;  // it closes already
            HidePopUp();
            action();
        });
    }
    layoutNow(*bubble);
    placeBubble(*bubble, *tip, target, sideTowardsMiddle(*bubble, target, layout == InfoPopUpLayoutType::VERTICAL));

    constexpr float PopSeconds = .2f;
    bubble->scale = {};
    moving_ =
        Sequence(*this).append(scaleTo(*bubble, 1.1f, PopSeconds)).append(scaleTo(*bubble, 1, PopSeconds)).realTime();
    hiding_ = hideWith(&target);
    list_ = target.getInParents<LongList>();
    if (list_) list_->pointedAt.take(*this);
    // A touch that presses one of the buttons leaves the bubble open until the button is released.
    inputTouchDetector->RegisterTouchAction(*this, [this] {
        if (std::ranges::none_of(AllButtons, [](const MyButton& each) { return each.button->isPressed(); }))
            HidePopUp();
    });
}

/// The back key, for example, closes the target's popup without a touch, and the wheel scrolls its list. Nobody may
/// take the bubble for that of another row.
Routine UserActionPopup::hideWith(Ref<Object> target) {
    const Vec2 place = target->world()(target->box().centre());
    co_await until([target, place, entry = entryOf(*target)] {
        return !target || !target->activeInTree() || entryOf(*target) != entry ||
               !target->box().contains(target->world().inverse(place));
    });
    HidePopUp();
}

void UserActionPopup::HidePopUp() {
    inputTouchDetector->UnRegisterTouchAction(*this);
    hiding_.stop();
    if (list_) list_->pointedAt.drop(*this);
    moving_.kill();
    moving_ = scaleTo(*bubble, 0, .2f).realTime().then([this] { bubble->setActive(false); });
}

}  // namespace vantorel
