/*
 * Creates a button over an object, unfolds it, and removes it after a tap or when its time is
 * over. `ShowUserActionPopup` wraps the caller's action in one that destroys the button first, and
 * `AddClickEvent` attaches that together with the folding.
 */
#include "ui/widgets/wildcard_button_controller.h"

#include "engine/loading/scenes.h"
#include "engine/motion/tween.h"
#include "engine/scene/game.h"
#include "engine/scene/world.h"
#include "ui/language/localization.h"

namespace vantorel {

DEFINE_COMPONENT(WildCardButtonScript)

namespace {
struct Shown {
    Ref<Object> button;
};
}  // namespace

void WildCardButtonScript::AddClickEvent(std::function<void()> action, const std::string& btnText) {
    Btn->click.set(std::move(action));
    Btn->click.add(*this, [this] { OnClick(); });
    BtnText->text = GetLocalizedString(btnText);
}

void WildCardButtonScript::OnClick() {
    Object& button = Btn->object();
    scaleTo(button, {button.scale.x, 0}, .01f);
}

void WildcardButtonController::ShowUserActionPopup(std::function<void()> buttonClick, Object& pos,
                                                   const std::string& btnText) {
    // A request that comes while a button is shown is dropped, and its action never runs.
    if (state<Shown>().button) return;
    Object& button = create("ui/action_button", pos);
    state<Shown>().button = &button;
    // Flat at first, so that the sequence below can unfold it.
    button.scale = {1, 0};
    button.need<WildCardButtonScript>().AddClickEvent(
        [&button, action = std::move(buttonClick)] {
            killTweens(button);  // or it would rise again, to be tapped once more
            destroy(button);
            action();
        },
        btnText);
    // Rises for .25 seconds, stands for .7 and folds for .25, which makes 1.2 in all.
    Sequence(button)
        .append(scaleTo(button, {1, 1}, .25f))
        .wait(.7f)
        .append(scaleTo(button, {1, 0}, .25f))
        .realTime()
        .then([&button] { destroy(button); });
}

}  // namespace vantorel
