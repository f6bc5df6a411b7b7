/*
 * Writes sounds to disk, reads them back, and measures and filters them. A sound file has its
 * channels interleaved and an Audio has one vector per channel, so writing and reading convert
 * between the two. Loudness is found in steps: weighted samples become power, power becomes blocks
 * of 400 ms, and these are compared or averaged. KWeighting and Filter remember earlier samples,
 * so each signal needs an object of its own and has to pass through it in order.
 */
#include "audio.h"

#include <sndfile.h>

#include <algorithm>
#include <cmath>
#include <memory>
#include <numbers>
#include <stdexcept>
#include <string>

namespace sounds {
namespace {

// Closes the file on every way out, also when a write or read throws. A unique_ptr doesn't call it
// for a null pointer, so a failed open closes nothing.
struct Close {
    void operator()(SNDFILE* file) const { sf_close(file); }
};
using SoundFile = std::unique_ptr<SNDFILE, Close>;

/// The K-weighting of BS.1770: one filter boosts the treble, and the other cuts the lowest bass.
class KWeighting {
public:
    // The tangent makes up for the way digital filters squeeze high frequencies. The first filter
    // leaves a constant signal as it is and multiplies the highest frequencies by `lift`, about
    // 1.58.
    KWeighting() {
        double k = std::tan(std::numbers::pi * 1681.97445 / sampleRate), q = .70717524;
        double lift = toLevel(3.99984385), middle = std::pow(lift, .49966677), n = 1 + k / q + k * k;
        b0_ = (lift + middle * k / q + k * k) / n;
        b1_ = 2 * (k * k - lift) / n;
        b2_ = (lift - middle * k / q + k * k) / n;
        a1_ = 2 * (k * k - 1) / n;
        a2_ = (1 - k / q + k * k) / n;
        double h = std::tan(std::numbers::pi * 38.1354709 / sampleRate), p = .50032704, m = 1 + h / p + h * h;
        c1_ = 2 * (h * h - 1) / m;
        c2_ = (1 - h / p + h * h) / m;
    }
    double process(double x) {
        double y = b0_ * x + b1_ * x1_ + b2_ * x2_ - a1_ * y1_ - a2_ * y2_;
        // The factors 1, -2, 1 cancel any constant shift, as three equal values of y add up to
        // zero.
        double z = y - 2 * y1_ + y2_ - c1_ * z1_ - c2_ * z2_;
        // The older value has to move first, or both would end up as the newest one.
        x2_ = x1_, x1_ = x, y2_ = y1_, y1_ = y, z2_ = z1_, z1_ = z;
        return z;
    }

private:
    double b0_, b1_, b2_, a1_, a2_, c1_, c2_;
    double x1_ = 0, x2_ = 0, y1_ = 0, y2_ = 0, z1_ = 0, z2_ = 0;
};

}  // namespace

double Audio::peak() const {
    float highest = 0;
    for (const auto& channel : channels)
        for (float v : channel) highest = std::max(highest, std::abs(v));
    return highest;
}

// The floor turns silence into -180 dB instead of minus infinity.
double toDecibels(double level) { return 20 * std::log10(std::max(level, 1e-9)); }
double toLevel(double decibels) { return std::pow(10, decibels / 20); }

void writeSound(const std::filesystem::path& path, const Audio& audio) {
    const bool isCompressed = path.extension() == ".ogg";
    SF_INFO format{.frames = 0,
                   .samplerate = int(sampleRate),
                   .channels = int(audio.channels.size()),
                   .format = isCompressed ? SF_FORMAT_OGG | SF_FORMAT_VORBIS : SF_FORMAT_WAV | SF_FORMAT_PCM_16,
                   .sections = 0,
                   .seekable = 0};
    const SoundFile file(sf_open(path.c_str(), SFM_WRITE, &format));
    if (!file) throw std::runtime_error("can't write " + path.string() + ": " + sf_strerror(nullptr));
    double quality = .4;
    sf_command(file.get(), SFC_SET_VBR_ENCODING_QUALITY, &quality, sizeof(quality));
    // Without clipping, a sample above 1 would wrap around to a negative one in the 16-bit format.
    sf_command(file.get(), SFC_SET_CLIPPING, nullptr, SF_TRUE);

    const size_t block = size_t(sampleRate);  // the Vorbis encoder crashes when it gets minutes at once
    for (size_t from = 0; from < audio.length(); from += block) {
        std::vector<float> samples;
        const size_t to = std::min(from + block, audio.length());
        // All channels of one moment stand next to each other, so they must have equal length. The
        // count written is in these frames, not in single samples.
        for (size_t i = from; i < to; i++)
            for (const auto& channel : audio.channels) samples.push_back(channel[i]);
        if (sf_writef_float(file.get(), samples.data(), sf_count_t(to - from)) != sf_count_t(to - from))
            throw std::runtime_error("can't write " + path.string() + ": " + sf_strerror(file.get()));
    }
}

Audio readSound(const std::filesystem::path& path) {
    SF_INFO format{};
    const SoundFile file(sf_open(path.c_str(), SFM_READ, &format));
    if (!file) throw std::runtime_error("can't read " + path.string() + ": " + sf_strerror(nullptr));
    const size_t count = size_t(format.channels), length = size_t(format.frames);
    std::vector<float> samples(length * count);
    if (sf_readf_float(file.get(), samples.data(), format.frames) != format.frames)
        throw std::runtime_error(path.string() + " is cut off");
    Audio audio{std::vector(count, std::vector<float>(length))};
    // In a stereo file, sample 5 goes to channel 1, frame 2.
    for (size_t i = 0; i < samples.size(); i++) audio.channels[i % count][i / count] = samples[i];
    return audio;
}

double loudness(const Audio& audio, bool whole) {
    const size_t block = size_t(.4 * sampleRate), hop = block / 8;
    // A sound shorter than a block is padded with silence, so there is at least one block to
    // measure. A steady tone of 100 ms thus reads about 6 dB lower than one of 400 ms.
    std::vector<double> power(std::max(audio.length(), block));
    double speakers = audio.channels.size() == 1 ? 2 : 1;  // both loudspeakers play a single channel
    for (const auto& channel : audio.channels) {
        KWeighting weighting;
        for (size_t i = 0; i < channel.size(); i++) {
            double weighted = weighting.process(channel[i]);
            power[i] += weighted * weighted * speakers;
        }
    }
    std::vector<double> blocks;
    for (size_t i = 0; i + block <= power.size(); i += hop) {
        double sum = 0;
        for (size_t j = i; j < i + block; j++) sum += power[j];
        blocks.push_back(sum / double(block));
    }
    auto lufs = [](double p) { return -.691 + 10 * std::log10(std::max(p, 1e-12)); };
    if (!whole) return lufs(*std::max_element(blocks.begin(), blocks.end()));
    // The first pass drops near silence, and the second drops what is 10 dB below the mean of the
    // rest. With half of the blocks at -20 and half at -50, the first mean is about -23, the gate
    // is -33, and the result is -20. When no block passes, the result is the floor of about
    // -120.7.
    auto meanAbove = [&](double gate) {
        double sum = 0, count = 0;
        for (double b : blocks)
            if (lufs(b) > gate) sum += b, count++;
        return lufs(count ? sum / count : 0);
    };
    return meanAbove(meanAbove(-70) - 10);
}

void Filter::tune(double hz) { cut_ = std::tan(std::numbers::pi * hz / sampleRate); }

// Solves for `high` first, so that the feedback needs no delay and the frequency may change
// between any two samples. The three bands add up to the sample again. The two sums kept for the
// next call must be updated after the bands are known.
Filter::Bands Filter::split(double sample) {
    double high = (sample - low_ - (cut_ + damping_) * band_) / (1 + cut_ * (cut_ + damping_));
    double band = cut_ * high + band_, low = cut_ * band + low_;
    band_ = cut_ * high + band;
    low_ = cut_ * band + low;
    return {low, band * damping_, high};
}

}  // namespace sounds
