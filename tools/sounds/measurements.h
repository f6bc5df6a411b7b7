// Measures a rendered sound, so that a test can check it without anyone listening.
#pragma once
#include <string>

#include "audio.h"
#include "descriptions.h"

namespace sounds {

struct Measurements {
    double onset;      // ms until it is clearly audible
    double peak;       // dBFS
    double loudness;   // LUFS
    double offset;     // dB of DC offset
    int clicks;        // the number of isolated discontinuities
    double centre;     // Hz: the centre of the spectrum
    double high;       // dB: the share above 5 kHz
    double phoneLoss;  // dB lost on a phone's small speaker
    double ends;       // level of the first and last sample
};

Measurements measure(const Audio&, bool loop);

/// Returns the names of the limits of its group that the sound breaks, or an empty string.
std::string verdict(const Measurements&, const Audio&, const Family&, const Description&);

std::vector<float> toMono(const Audio&);

constexpr int spectrumWindow = 1024;
/// The power spectrum around a sample, in spectrumWindow / 2 bins.
std::vector<double> spectrum(const std::vector<float>& samples, long centre);

}  // namespace sounds
