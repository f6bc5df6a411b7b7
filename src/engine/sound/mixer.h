// The audio device behind Sounds: sixteen channels for effects and one for music. Without a device it does nothing.
#pragma once
#include <filesystem>
#include <memory>
#include <string>

namespace engine {

/// A decoded sound file.
struct Recording {
    double seconds = 0;
    std::shared_ptr<void> samples;  // empty without a device
};

class Mixer {
public:
    static constexpr int channels = 16;

    explicit Mixer(bool silent);
    ~Mixer();
    Mixer(const Mixer&) = delete;
    Mixer& operator=(const Mixer&) = delete;

    bool open() const { return open_; }
    /// Decodes an effect, which is a WAV file of at most a minute. Logs a file that cannot be read, and returns a
    /// recording of 0 seconds for it.
    Recording load(const std::filesystem::path&) const;

    void play(int channel, const Recording&, bool forever, float volume);
    void volume(int channel, float);
    void stop(int channel);
    void pause(int channel);
    void resume(int channel);

    void playMusic(const std::filesystem::path&, float fadeIn);
    void fadeMusic(float seconds);
    void stopMusic();
    void musicVolume(float);
    void pauseMusic();
    void resumeMusic();

private:
    bool open_ = false;
    std::shared_ptr<void> tune_;
};

/// Silences all that the device plays, while it goes on.
void muteDevice(bool muted);

}  // namespace engine
