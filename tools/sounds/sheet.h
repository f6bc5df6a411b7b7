// Draws a contact sheet of the sounds, each with its waveform above its spectrogram (80 Hz to 16 kHz).
#pragma once
#include <filesystem>
#include <string>

#include "audio.h"

struct SDL_Surface;

namespace sounds {

class Sheet {
public:
    explicit Sheet(int tiles);
    ~Sheet();
    Sheet(const Sheet&) = delete;
    Sheet& operator=(const Sheet&) = delete;

    void draw(int tile, const std::string& name, const Audio&);
    void save(const std::filesystem::path& png) const;

private:
    void dot(int x, int y, int strength);  // 0..15
    void write(int x, int y, const std::string& text);

    SDL_Surface* surface_;
};

}  // namespace sounds
