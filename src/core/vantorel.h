// Declares the game's namespace, which can use the engine's names unqualified.
#pragma once

namespace engine {}

namespace vantorel {
using namespace engine;
}
