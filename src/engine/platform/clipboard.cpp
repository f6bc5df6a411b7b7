#include "engine/platform/clipboard.h"

#include <SDL.h>

namespace engine {

void copyToClipboard(const std::string& text) {
    if (SDL_WasInit(SDL_INIT_VIDEO)) SDL_SetClipboardText(text.c_str());
}

}  // namespace engine
