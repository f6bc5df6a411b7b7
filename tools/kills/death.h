// Ends this process like `kill -9`, at a moment that a seed decides.
#pragma once
#include "engine/base/random.h"

namespace vantorel {

[[noreturn]] void dieNow();
/// Dies within the next milliseconds: at once, at a random point of the running frame or of the next ones, or halfway
/// through one of the next `mostWrites` writes to a file.
void dieSoon(engine::Random&, int mostWrites);

}  // namespace vantorel
