/*
 * Exchanges text with the system's clipboard through SDL, but only while its video subsystem is
 * initialised.
 */
#include "engine/platform/clipboard.h"

#include <SDL.h>

#include <memory>

namespace engine {

void copyToClipboard(const std::string& text) {
    if (SDL_WasInit(SDL_INIT_VIDEO)) SDL_SetClipboardText(text.c_str());
}

std::string textOnClipboard() {
    if (!SDL_WasInit(SDL_INIT_VIDEO)) return "";
    // SDL allocates this text, so it has to be released with SDL_free.
    const std::unique_ptr<char, void (*)(void*)> text(SDL_GetClipboardText(), SDL_free);
    return text ? text.get() : "";
}

}  // namespace engine
