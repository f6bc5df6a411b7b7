// How much work the pictures and particles may cost.
#pragma once

namespace engine {

enum class Quality {
    Lowest,  // half as many particles, and pictures with half the resolution
    Full,
};

inline Quality drawingQuality = Quality::Full;  // the main thread's

}  // namespace engine
