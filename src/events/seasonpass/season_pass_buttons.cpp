/*
 * Shows a group of season pass buttons next to the button that was pressed, and lets a button open
 * its pass. `toggle` remembers the pressed button, and `onUpdate` keeps the group beside it until
 * time runs out.
 */
#include "events/seasonpass/season_pass_buttons.h"

#include "events/seasonpass/season_pass_controller_handler.h"
#include "events/seasonpass/season_pass_screens.h"

namespace vantorel {

DEFINE_COMPONENT(SeasonPassButtonGroup)
DEFINE_COMPONENT(SeasonPassMainButtonUI)

// ---- the group

void SeasonPassButtonGroup::onWake() {
    instance = this;
    hide();
}

void SeasonPassButtonGroup::toggle(const Object& button) {
    constexpr double OpenFor = 2;
    if (object().active()) return hide();
    button_ = &button;
    openedAt_ = button.localPosition();
    closesAt_ = game().clock.realTime + OpenFor;
    object().setActive(true);
    // Places the group at once, so it doesn't appear where it was last open.
    onUpdate(0);
}

void SeasonPassButtonGroup::onUpdate(float) {
    // Compares local positions: if a parent moves, the group follows, but if the button itself
    // moves within its parent, the group closes.
    if (!button_ || button_->localPosition() != openedAt_ || game().clock.realTime > closesAt_) return hide();
    object().setWorldPosition(button_->worldPosition());
}

// ---- one pass

SeasonPassController& SeasonPassMainButtonUI::controller() const {
    return *state<SeasonPassControllerHandler>().GetAllController().at(size_t(pass));
}

void SeasonPassMainButtonUI::onEnable() {
    const SeasonPassLook& look = controller().look();
    disc->picture = inColours("button_event", look.frame);
    picture->picture = look.picture;
}

void SeasonPassMainButtonUI::OnButtonClick_OpenSeasonPass() { openSeasonPass(controller()); }

}  // namespace vantorel
