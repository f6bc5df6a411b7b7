// Locks all touch input of the interface, for long animations and tutorial steps.
#pragma once
#include "core/vantorel.h"
#include "engine/input/input.h"
#include "engine/scene/game.h"
#include "engine/scene/world.h"

namespace vantorel {

/// All callers share this one lock, and it is released when the scene ends. When several callers may lock at the same
/// time, each should take its own: state<Input>().locks.take(*this).
class MyInputController {
public:
    static void DisableInputs() { state<Input>().locks.take(world().scene()); }
    static void EnableInputs() { state<Input>().locks.drop(world().scene()); }
    static bool CheckInputs() { return !state<Input>().locks.held(); }  // true when input isn't locked
};

/// Locks all touches on the interface for as long as it lives. In a routine, the lock ends with the routine:
///
///     const InputLock lock;
///     co_await moveTo(plate, {3, 1}, .4f);
struct InputLock : Mortal {
    InputLock() { state<Input>().locks.take(*this); }
};

}  // namespace vantorel
