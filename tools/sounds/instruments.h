// Synthesises single notes and adds them to a mix.
#pragma once
#include <random>

#include "audio.h"
#include "descriptions.h"

namespace sounds {

/// Gives the same numbers on every machine, which the standard distributions don't guarantee.
class Random {
public:
    explicit Random(const std::string& name, int take);
    double unit() { return engine_() / 4294967296.; }  // 0..1
    size_t index(size_t count) { return engine_() % count; }

private:
    std::mt19937 engine_;
};

struct Mix {
    Audio audio;
    bool loop;  // a loop has a fixed length, and samples past its end wrap around to its start

    void add(size_t at, double sample, double pan);
};

struct Note {
    double at = 0;           // seconds
    double pitch = 60;       // semitones; C4 is 60
    double held = 0;         // seconds
    double gain = 0;         // dB
    double ring = 1;         // how long it rings, as a multiple
    double pan = 0;          // -1..1
    double glide = 0;        // semitones from which it slides to its pitch
    double glideTime = .08;  // seconds
    double detuned = 0;      // semitones
};

/// `line` names an instrument of the family, or a wave with its options.
void playNote(Mix&, const Family&, const Line& line, const Note&, Random&);

}  // namespace sounds
