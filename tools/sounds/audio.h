// Audio buffers, sound files, loudness and filters.
#pragma once
#include <cstddef>
#include <filesystem>
#include <vector>

namespace sounds {

constexpr double sampleRate = 44100;

struct Audio {  // one or two channels of equal length, -1..1
    std::vector<std::vector<float>> channels;

    size_t length() const { return channels[0].size(); }
    double seconds() const { return double(length()) / sampleRate; }
    double peak() const;
};

double toDecibels(double level);
double toLevel(double decibels);

void writeSound(const std::filesystem::path&, const Audio&);  // the extension is .wav, or .ogg to compress it
Audio readSound(const std::filesystem::path&);

/// Loudness in LUFS (ITU-R BS.1770). It measures the loudest 400 ms, or with `whole` everything but the quiet
/// stretches, which suits loops and tunes.
double loudness(const Audio&, bool whole);

/// Splits a signal at a frequency. `sharpness` .7 is neutral, higher ones ring.
class Filter {
public:
    struct Bands {
        double low, band, high;
    };

    explicit Filter(double sharpness = .7071) : damping_(1 / sharpness) {}
    void tune(double hz);
    Bands split(double sample);

private:
    double damping_, cut_ = 0, low_ = 0, band_ = 0;
};

}  // namespace sounds
