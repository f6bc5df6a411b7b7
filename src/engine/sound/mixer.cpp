#include "engine/sound/mixer.h"

#include <SDL.h>
#include <SDL_mixer.h>

#include <algorithm>
#include <cmath>

#include "engine/base/guard.h"

namespace engine {
namespace {

constexpr int rate = 44100, speakers = 2, bufferFrames = 512;  // 12 ms, so that taps sound at once

/// A file of 1 kB can last for 1,000 seconds, and would stop the game while its samples are converted.
constexpr double MostSeconds = 60;

int mixerVolume(float volume) { return int(std::lround(std::clamp(volume, 0.f, 1.f) * MIX_MAX_VOLUME)); }
int milliseconds(float seconds) { return int(std::lround(seconds * 1000)); }

void cannotPlay(const std::filesystem::path& file) {
    log("Can't play " + file.filename().string() + ": " + SDL_GetError());
}

/// Returns the seconds that a WAV file lasts, or 0 when it can't be read.
double lengthOf(const std::filesystem::path& file) {
    SDL_AudioSpec format;
    uint8_t* samples = nullptr;
    uint32_t bytes = 0;
    if (!SDL_LoadWAV(file.c_str(), &format, &samples, &bytes)) return 0;
    SDL_FreeWAV(samples);
    return bytes / (double(format.freq) * format.channels * (SDL_AUDIO_BITSIZE(format.format) / 8));
}

}  // namespace

Mixer::Mixer(bool silent) {
    if (silent) return;
    open_ = SDL_InitSubSystem(SDL_INIT_AUDIO) == 0;
    if (open_ && Mix_OpenAudioDevice(rate, AUDIO_S16SYS, speakers, bufferFrames, nullptr, 0) != 0) {
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
        open_ = false;
    }
    if (open_)
        Mix_AllocateChannels(channels);
    else
        log(std::string("The game stays silent, no sound device opens: ") + SDL_GetError());
}

Mixer::~Mixer() {
    if (!open_) return;
    Mix_HaltChannel(-1);
    stopMusic();
    Mix_CloseAudio();
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

Recording Mixer::load(const std::filesystem::path& file) const {
    Recording recording{lengthOf(file), {}};
    if (recording.seconds > MostSeconds) {
        SDL_SetError("it is too long for an effect");
        recording.seconds = 0;
    }
    if (recording.seconds > 0 && open_) {
        Mix_Chunk* chunk = Mix_LoadWAV(file.c_str());
        recording.samples = {chunk, [](void* loaded) { Mix_FreeChunk(static_cast<Mix_Chunk*>(loaded)); }};
        if (!chunk) recording.seconds = 0;
    }
    if (recording.seconds == 0) cannotPlay(file);
    return recording;
}

void Mixer::play(int channel, const Recording& recording, bool forever, float loudness) {
    if (!recording.samples) return;
    Mix_HaltChannel(channel);  // ends a fade, which would bring the former volume back
    volume(channel, loudness);
    Mix_PlayChannel(channel, static_cast<Mix_Chunk*>(recording.samples.get()), forever ? -1 : 0);
}

void Mixer::volume(int channel, float loudness) {
    if (open_) Mix_Volume(channel, mixerVolume(loudness));
}

void Mixer::stop(int channel) {
    if (!open_) return;
    if (Mix_Paused(channel))
        Mix_HaltChannel(channel);  // a paused channel would fade only after it resumes
    else
        Mix_FadeOutChannel(channel, 30);  // a hard cut clicks
}

void Mixer::pause(int channel) {
    if (open_) Mix_Pause(channel);
}

void Mixer::resume(int channel) {
    if (open_) Mix_Resume(channel);
}

void Mixer::playMusic(const std::filesystem::path& file, float fadeIn) {
    if (!open_) return;
    stopMusic();
    Mix_Music* music = Mix_LoadMUS(file.c_str());
    if (music) tune_ = {music, [](void* loaded) { Mix_FreeMusic(static_cast<Mix_Music*>(loaded)); }};
    if (!music || Mix_FadeInMusic(music, -1, milliseconds(fadeIn)) != 0) cannotPlay(file);
}

void Mixer::fadeMusic(float seconds) {
    if (open_) Mix_FadeOutMusic(milliseconds(seconds));
}

void Mixer::stopMusic() {
    if (!open_) return;
    Mix_HaltMusic();  // freeing a tune that still fades would wait for its end
    tune_.reset();
}

void Mixer::musicVolume(float loudness) {
    if (open_) Mix_VolumeMusic(mixerVolume(loudness));
}

void Mixer::pauseMusic() {
    if (open_) Mix_PauseMusic();
}

void Mixer::resumeMusic() {
    if (open_) Mix_ResumeMusic();
}

void muteDevice(bool muted) {
    const auto silence = [](void*, Uint8* samples, int bytes) { std::fill_n(samples, bytes, Uint8(0)); };
    Mix_SetPostMix(muted ? +silence : nullptr, nullptr);
}

}  // namespace engine
