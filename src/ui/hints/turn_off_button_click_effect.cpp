/*
 * Disables the referenced Animator when the action runs; without one, the action does nothing.
 */
#include "ui/hints/turn_off_button_click_effect.h"

namespace vantorel {

DEFINE_COMPONENT(TurnOffButtonClickEffect)

void TurnOffButtonClickEffect::TurnOffButtonClick() {
    if (ButtonClickEffect) ButtonClickEffect->setEnabled(false);
}

}  // namespace vantorel
