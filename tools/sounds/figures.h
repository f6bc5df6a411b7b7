// Hears with figures what nobody needs to hear with ears.
#pragma once
#include <string>

#include "audio.h"
#include "descriptions.h"

namespace sounds {

struct Figures {
    double onset;      // ms until it is clearly heard
    double peak;       // dBFS
    double loudness;   // LUFS
    double offset;     // dB of a constant shift, which eats headroom
    int clicks;        // kinks that stand alone
    double centre;     // Hz: thin above, muddy below
    double high;       // dB: the share above 5 kHz
    double phoneLoss;  // dB that a phone's small loudspeaker swallows
    double ends;       // level of the first and last sample
};

Figures measure(const Audio&, bool loop);

/// What is out of bounds for the sound's group, in capitals; empty when all is well.
std::string verdict(const Figures&, const Audio&, const Family&, const Description&);

std::vector<float> toMono(const Audio&);

constexpr int spectrumWindow = 1024;
/// The power of half as many frequencies around a moment.
std::vector<double> spectrum(const std::vector<float>& samples, long centre);

}  // namespace sounds
