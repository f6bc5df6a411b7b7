// Turns a description into the sound that the game plays.
#pragma once
#include "audio.h"
#include "descriptions.h"

namespace sounds {

/// Rendering is deterministic: the same description always gives the same samples.
Audio render(const Family&, const Description&, int take);

}  // namespace sounds
