// What the run shows and plays: made at the first use, from the folders of its options.
#pragma once
#include "engine/draw/pictures.h"
#include "engine/draw/text.h"
#include "engine/sound/sounds.h"

namespace engine {

Pictures& pictures();
Fonts& fonts();
Sounds& sounds();

}  // namespace engine
