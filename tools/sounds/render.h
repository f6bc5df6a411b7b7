// Turns a description into the sound that the game plays.
#pragma once
#include "audio.h"
#include "descriptions.h"

namespace sounds {

/// The same description gives the same samples, whenever and beside whatever else it is rendered.
Audio render(const Family&, const Description&, int take);

}  // namespace sounds
