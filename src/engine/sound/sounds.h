// Sounds and music by name. Without a device nothing is heard, but everything that would have played is told.
#pragma once
#include <cstdint>
#include <filesystem>
#include <memory>
#include <string>
#include <vector>

namespace engine {

/// The device belongs to the process: only one player at a time may be heard, any number may be silent.
class Sounds {
public:
    struct Played {
        std::string name, file;  // as asked for, and the take or faster version that was chosen
        float volume;
        double time;  // of the game's real-time clock
    };
    using Voice = uint32_t;  // 0: nothing
    enum class Repeat { dropped, heard };

    /// `folder` holds NAME.wav, or NAME_1.wav, NAME_2.wav ... for takes; tunes may be NAME.ogg.
    /// A silent player opens no device, needs no folder, and also "plays" what has no file.
    Sounds(const std::filesystem::path& folder, bool silent);
    ~Sounds();

    bool has(const std::string& name) const;
    /// Takes alternate at random, never the same twice. The same name twice within 0.1 s sounds once, unless
    /// repeats are to be heard.
    Voice play(const std::string& name, float volume = 1, Repeat = Repeat::dropped);
    /// Until stopped. A `speed` above 1 plays NAME_fast where the folder has it.
    Voice loop(const std::string& name, float volume = 1, float speed = 1);
    void stop(Voice);
    void stop(const std::string& name);
    void stopAll();  // effects and loops, not the music
    bool playing(const std::string& name) const;
    bool playing(Voice) const;

    void music(const std::string& name, float fadeIn = .4f);  // the running one, asked for again, goes on
    void stopMusic(float fadeOut = .2f);
    std::string currentMusic() const;

    /// Holds what sounds now, and the music, until resume. Effects started meanwhile are heard: a paused level has
    /// buttons too.
    void pause();
    void resume();
    bool paused() const;
    void effectsVolume(float);
    void musicVolume(float);

    /// Called every frame by the game with its real time.
    void step(double time);
    const std::vector<Played>& played() const;  // since the last forget, at most the newest 1000
    void forget();

private:
    struct Inside;
    std::unique_ptr<Inside> inside_;
};

}  // namespace engine
