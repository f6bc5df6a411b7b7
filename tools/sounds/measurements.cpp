/*
 * Turns rendered samples into numbers and compares those with the limits of the sound's group.
 * measure mixes the channels to mono for onset, offset, spectrum and ends, but looks for clicks in
 * the separate channels, as mixing could weaken them. spectrum transforms one window, and measure
 * adds up windows across the sound to find its centre and its share of high tones. verdict needs
 * the same Audio that was measured, because it reads the length from it.
 */
#include "measurements.h"

#include <algorithm>
#include <cmath>
#include <complex>
#include <numbers>

namespace sounds {
namespace {

using Complex = std::complex<double>;
constexpr double pi = std::numbers::pi;

/// A click is far sharper than everything in the 3 ms before and after it.
int countClicks(const std::vector<float>& samples, bool loop) {
    const long length = long(samples.size()), around = 130;
    // Beyond its ends a loop wraps round and another sound is silent, so an abrupt start counts as
    // a kink too. The wrap adds the length once, so a loop needs at least 129 samples.
    auto sampleAt = [&](long i) {
        if (i >= 0 && i < length) return samples[size_t(i)];
        return loop ? samples[size_t((i + length) % length)] : 0.f;
    };
    std::vector<double> kinks(samples.size());
    // The second difference is 0 on a straight line. A step such as 0, 0, .5, .5 gives .5 on both
    // sides of the jump.
    for (long i = 0; i < length; i++) kinks[size_t(i)] = std::abs(sampleAt(i - 1) - 2 * sampleAt(i) + sampleAt(i + 1));
    auto kinkAt = [&](long i) {
        if (i >= 0 && i < length) return kinks[size_t(i)];
        return loop ? kinks[size_t((i + length) % length)] : 0.;
    };
    int found = 0;
    for (long i = 0; i < length; i++) {
        if (kinks[size_t(i)] < .004) continue;
        double beside = 0;
        // Starts at 4, because a click also bends the samples next to it and would otherwise hide
        // itself.
        for (long j = 4; j < around; j++) beside = std::max({beside, kinkAt(i - j), kinkAt(i + j)});
        if (kinks[size_t(i)] > 5 * beside) {
            found++;
            i += around;
        }
    }
    return found;
}

// Filters its own copy of the audio, so the caller's samples stay as they are.
double lossOnPhones(Audio audio, bool whole) {
    double before = loudness(audio, whole);
    for (auto& channel : audio.channels) {
        Filter loudspeaker;
        loudspeaker.tune(450);
        for (float& v : channel) v = float(loudspeaker.split(v).high);
    }
    return before - loudness(audio, whole);
}

}  // namespace

std::vector<float> toMono(const Audio& audio) {
    std::vector<float> mono = audio.channels[0];
    // With one channel, back() is that same channel, and the average leaves it unchanged.
    for (size_t i = 0; i < mono.size(); i++) mono[i] = (mono[i] + audio.channels.back()[i]) / 2;
    return mono;
}

std::vector<double> spectrum(const std::vector<float>& samples, long centre) {
    constexpr int n = spectrumWindow;
    std::vector<Complex> v(n);
    for (int i = 0, reversed = 0; i < n; i++) {
        long at = centre - n / 2 + i;
        double window = .5 - .5 * std::cos(2 * pi * i / n);
        v[size_t(reversed)] = at >= 0 && at < long(samples.size()) ? samples[size_t(at)] * window : 0;
        // Counts up in reversed bits: 0, 512, 256, 768 and so on. The passes below need this order
        // to work in place.
        int bit = n / 2;
        for (; reversed & bit; bit /= 2) reversed ^= bit;
        reversed ^= bit;
    }
    for (size_t half = 1; half < n; half *= 2) {
        Complex turn = std::polar(1., -pi / double(half));
        for (size_t i = 0; i < n; i += half * 2) {
            Complex w = 1;
            for (size_t j = i; j < i + half; j++, w *= turn) {
                Complex a = v[j], b = v[j + half] * w;
                v[j] = a + b;
                v[j + half] = a - b;
            }
        }
    }
    std::vector<double> power(n / 2);
    // Dividing by n / 4 makes up for the window and the mirrored half, so a sine of level 1 in the
    // middle of a bin has a power of 1.
    for (size_t i = 0; i < power.size(); i++) power[i] = std::norm(v[i] / (n / 4.));
    return power;
}

Measurements measure(const Audio& audio, bool loop) {
    std::vector<float> mono = toMono(audio);
    double sum = 0, power = 0, weighted = 0, high = 0;
    for (float v : mono) sum += v;
    for (size_t i = 0; i < mono.size(); i += spectrumWindow / 2) {
        auto strengths = spectrum(mono, long(i));
        for (size_t bin = 1; bin < strengths.size(); bin++) {
            double hz = double(bin) * sampleRate / spectrumWindow;
            power += strengths[bin];
            weighted += strengths[bin] * hz;
            if (hz > 5000) high += strengths[bin];
        }
    }
    double peak = audio.peak();
    // If mono stays below a quarter of the peak, for example because the channels cancel out, the
    // onset is the whole length.
    auto onset = std::find_if(mono.begin(), mono.end(), [&](float v) { return std::abs(v) > peak / 4; });
    int clicks = 0;
    for (const auto& channel : audio.channels) clicks += countClicks(channel, loop);
    return {.onset = double(onset - mono.begin()) / sampleRate * 1000,
            .peak = toDecibels(peak),
            .loudness = loudness(audio, loop),
            .offset = toDecibels(std::abs(sum / double(mono.size()))),
            .clicks = clicks,
            .centre = weighted / power,
            .high = 10 * std::log10(high / power + 1e-9),
            .phoneLoss = lossOnPhones(audio, loop),
            .ends = std::max(std::abs(mono.front()), std::abs(mono.back()))};
}

std::string verdict(const Measurements& is, const Audio& audio, const Family& family, const Description& description) {
    const Line& group = family.groups.at(description.group());
    double wanted = group.number("loud", -24) + description.title.number("gain", 0), length = audio.seconds() * 1000;
    std::string found;
    auto check = [&](bool bad, const char* word) {
        if (bad) found += std::string(" ") + word;
    };
    const double tolerance = description.isTune() ? .6 : .1;  // compression raises some peaks
    check(is.peak > group.number("peak", -6) + tolerance, "CLIPS");
    // render limits the gain of a sound with high peaks, which then stays too quiet.
    check(std::abs(is.loudness - wanted) > 2, is.loudness < wanted ? "TOO-PEAKY" : "TOO-LOUD");
    // The title's max replaces the group's. Without either, the length is compared with itself and
    // passes.
    check(length > description.title.number("max", group.number("max", length)), "TOO-LONG");
    check(is.onset > group.number("onset", is.onset), "LATE");
    check(is.offset > -60, "DC");
    check(is.clicks > 0, "CLICKS");
    check(is.centre < 400, "MUDDY");
    check(is.centre > 2600, "THIN");
    check(is.high > -12, "HARSH");
    check(is.phoneLoss > (description.isTune() ? 6 : 4), "LOST-ON-PHONES");
    check(!description.isLoop() && is.ends > .003, "CUT-OFF");
    return found;
}

}  // namespace sounds
