// The game's own namespace, in which the engine's names are at hand.
#pragma once

namespace engine {}

namespace vantorel {
using namespace engine;
}
