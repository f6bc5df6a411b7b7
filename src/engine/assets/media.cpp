#include "engine/assets/media.h"

#include "engine/scene/game.h"

namespace engine {

namespace {
struct OwnPictures {
    Pictures all{(game().options.assets / "art").string()};
};
struct OwnFonts {
    Fonts all{(game().options.assets / "fonts").string()};
};
struct OwnSounds {
    Sounds all{game().options.sounds.string(), game().options.silent};
};
}  // namespace

Pictures& pictures() { return state<OwnPictures>().all; }
Fonts& fonts() { return state<OwnFonts>().all; }
Sounds& sounds() { return state<OwnSounds>().all; }

}  // namespace engine
