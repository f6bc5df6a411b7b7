// The game's pictures, fonts and sounds. Each is created on first use, from the folders in GameOptions.
#pragma once
#include "engine/draw/pictures.h"
#include "engine/draw/text.h"
#include "engine/sound/sounds.h"

namespace engine {

Pictures& pictures();
Fonts& fonts();
Sounds& sounds();

}  // namespace engine
