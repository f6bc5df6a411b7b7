/*
 * Stores the flag before telling the world's components, so one that calls hasFocus from its
 * onFocus already gets the new value.
 */
#include "engine/input/focus.h"

#include "engine/scene/game.h"
#include "engine/scene/world.h"

namespace engine {
namespace {

struct Focus {
    bool focused = true;
};

}  // namespace

bool hasFocus() { return state<Focus>().focused; }

void setFocus(bool focused) {
    state<Focus>().focused = focused;
    world().each([focused](Component& component) { component.onFocus(focused); });
}

}  // namespace engine
