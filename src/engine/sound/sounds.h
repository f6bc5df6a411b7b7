// Plays sounds and music by name. Without an audio device it is silent, but still records what it played.
#pragma once
#include <cstdint>
#include <filesystem>
#include <memory>
#include <string>
#include <vector>

namespace engine {

/// A process has one audio device, so only one instance at a time may be audible. Any number may be silent.
class Sounds {
public:
    struct Played {
        std::string name, file;  // the requested name, and the take or fast version that played
        float volume;
        double time;  // on the game's real-time clock
    };
    using Voice = uint32_t;  // 0 means that nothing played
    enum class Repeat { dropped, played };

    /// `folder` holds NAME.wav, or NAME_1.wav, NAME_2.wav ... for takes; tunes may be NAME.ogg.
    /// A silent instance opens no device, needs no folder, and also records names that have no file.
    Sounds(const std::filesystem::path& folder, bool silent);
    ~Sounds();

    /// Also searches these folders, after its own. What was loaded from earlier extra folders is dropped.
    void setExtraFolders(const std::vector<std::filesystem::path>&);

    bool has(const std::string& name) const;
    /// Picks a random take, never the same one twice in a row. A name that repeats within 0.1 s is dropped, unless
    /// Repeat::played is given.
    Voice play(const std::string& name, float volume = 1, Repeat = Repeat::dropped);
    /// Repeats the sound until it is stopped. A `speed` above 1 plays NAME_fast if the folder has it.
    Voice loop(const std::string& name, float volume = 1, float speed = 1);
    void stop(Voice);
    void stop(const std::string& name);
    void stopAll();  // effects and loops, not the music
    bool playing(const std::string& name) const;
    bool playing(Voice) const;

    void music(const std::string& name, float fadeIn = .4f);  // does not restart the current music
    void stopMusic(float fadeOut = .2f);
    std::string currentMusic() const;

    /// Pauses the current effects and the music. Effects that start during the pause still play, because a paused level
    /// has buttons too.
    void pause();
    void resume();
    bool paused() const;
    void effectsVolume(float);
    void musicVolume(float);

    /// The game calls this in every frame, with its real time.
    void step(double time);
    const std::vector<Played>& played() const;  // the newest 1000 since forget() was called
    void forget();

private:
    struct Impl;
    std::unique_ptr<Impl> impl_;
};

}  // namespace engine
