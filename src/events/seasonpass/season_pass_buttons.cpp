#include "events/seasonpass/season_pass_buttons.h"

#include "events/seasonpass/season_pass_controller_handler.h"
#include "events/seasonpass/season_pass_screens.h"

namespace vantorel {

DEFINE_COMPONENT(SeasonPassButtonHolder)
DEFINE_COMPONENT(SeasonPassMainButtonUI)

void SeasonPassButtonHolder::onWake() {
    auto& passes = state<SeasonPassControllerHandler>();
    passes.InitializeAllController();
    object().setActive(passes.GetDefaultController().IsSeasonPassPeriodActive());
    for (const auto& pass : passes.GetAllController())
        pass->changed.listen(*this, [this] { CheckForNotificationParent(); });
    CheckForNotificationParent();
}

void SeasonPassButtonHolder::CheckForNotificationParent() {
    const auto& passes = state<SeasonPassControllerHandler>();
    notificationParent->setActive(passes.GetDefaultController().IsAnyRewardClaimable());
}

void SeasonPassButtonHolder::onUpdate(float) {
    state<SeasonPassControllerHandler>().Update();
    timerText->text = seasonPassTimeLeft();
}

void SeasonPassButtonHolder::OnClick() {
    if (eventButtonGroup->active()) return hide();
    eventButtonGroup->setWorldPosition(object().worldPosition());
    eventButtonGroup->setActive(true);
    closing_ = hideLater();
}

Routine SeasonPassButtonHolder::hideLater() {
    constexpr double OpenFor = 2;
    co_await seconds(OpenFor);
    hide();
}

void SeasonPassButtonHolder::hide() {
    closing_.stop();
    eventButtonGroup->setActive(false);
}

void SeasonPassButtonHolder::onDisable() {
    if (eventButtonGroup) hide();
}

SeasonPassController& SeasonPassMainButtonUI::controller() const {
    return *state<SeasonPassControllerHandler>().GetAllController().at(size_t(pass));
}

void SeasonPassMainButtonUI::onEnable() {
    const SeasonPassLook& look = controller().look();
    disc->picture = inColours("button_event", look.frame);
    picture->picture = look.picture;
}

void SeasonPassMainButtonUI::OnButtonClick_OpenSeasonPass() {
    state<SeasonPassControllerHandler>().InitializeAllController();  // the last season may have ended on the map
    openSeasonPass(controller());
}

}  // namespace vantorel
