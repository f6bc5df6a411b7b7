#include "ui/widgets/wildcard_button_controller.h"

#include "engine/game.h"
#include "engine/scene.h"
#include "engine/tween.h"
#include "engine/world.h"
#include "ui/popups/confirmation_popups.h"

namespace vantorel {

namespace {
struct Shown {
    Ref<Object> button;
};
}  // namespace

void WildcardButtonController::ShowUserActionPopup(std::function<void()> buttonClick, Object& pos,
                                                   const std::string& btnText) {
    if (state<Shown>().button) return;
    Object& button = create("ui/action_button", pos);
    state<Shown>().button = &button;
    button.scale = {1, 0};
    button.need<WildCardButtonScript>().AddClickEvent(
        [&button, action = std::move(buttonClick)] {
            killTweens(button);  // or it would rise again, to be tapped once more
            destroy(button);
            action();
        },
        btnText);
    Sequence(button)
        .append(scaleTo(button, {1, 1}, .25f))
        .wait(.7f)
        .append(scaleTo(button, {1, 0}, .25f))
        .realTime()
        .then([&button] { destroy(button); });
}

}  // namespace vantorel
