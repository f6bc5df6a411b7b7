// The lock on all touches of the interface, for long animations and tutorial steps.
#pragma once
#include "core/vantorel.h"
#include "engine/input/input.h"
#include "engine/scene/game.h"
#include "engine/scene/world.h"

namespace vantorel {

/// One switch for everybody, which ends with its scene. Where several may lock at once, each takes a lock of its own:
/// state<Input>().locks.take(*this).
class MyInputController {
public:
    static void DisableInputs() { state<Input>().locks.take(world().scene()); }
    static void EnableInputs() { state<Input>().locks.drop(world().scene()); }
    static bool CheckInputs() { return !state<Input>().locks.held(); }  // can anything be touched?
};

}  // namespace vantorel
