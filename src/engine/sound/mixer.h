// The loudspeaker behind the player: sixteen channels for effects and one tune. Closed, it does nothing.
#pragma once
#include <filesystem>
#include <memory>
#include <string>

namespace engine {

/// What a file holds once it is ready to be heard.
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
    /// A file that can't be read is told in the log and lasts 0 seconds.
    Recording load(const std::filesystem::path&) const;

    void play(int channel, const Recording&, bool forever, float volume);
    void volume(int channel, float);
    void stop(int channel);
    void hold(int channel);
    void release(int channel);

    void playTune(const std::filesystem::path&, float fadeIn);
    void fadeTune(float seconds);
    void stopTune();
    void tuneVolume(float);
    void holdTune();
    void releaseTune();

private:
    bool open_ = false;
    std::shared_ptr<void> tune_;
};

}  // namespace engine
