/*
 * Turns a note into samples, added to what the mix already holds. playNote() finds the waves that
 * make up an instrument and plays each with playWave(), where a source makes the raw signal, a
 * filter may colour it and an envelope shapes its volume. Pitch and filter slides are updated
 * every few samples on the way. The sources draw from one shared Random, so changing the order or
 * number of draws changes the noise in everything that follows.
 */
#include "instruments.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <numbers>

namespace sounds {
namespace {

constexpr double pi = std::numbers::pi;
constexpr size_t tableSize = 4096;
using Table = std::vector<float>;

// The tables are built once, on the first call, which C++ guards when several threads arrive
// together. An unknown name throws.
const Table& tableOf(const std::string& wave) {
    static const std::map<std::string, Table> tables = [] {
        const std::map<std::string, std::vector<double>> harmonics{
            // more and stronger harmonics sound brighter
            {"sine", {1}},
            {"soft", {1, .25, .11, .06, .04}},
            {"hollow", {1, 0, .11, 0, .04, 0, .02}},
            {"reed", {1, .5, .33, .25, .2, .16, .13, .11, .09, .07}}};
        std::map<std::string, Table> made;
        for (const auto& [name, strengths] : harmonics) {
            Table& table = made[name];
            float top = 0;
            // One entry more than the period repeats its start, so that interpolating after the
            // last entry needs no special case.
            for (size_t i = 0; i <= tableSize; i++) {
                double sum = 0, harmonic = 0;
                for (double strength : strengths)
                    sum += strength * std::sin(2 * pi * ++harmonic * double(i) / tableSize);
                table.push_back(float(sum));
                top = std::max(top, std::abs(table.back()));
            }
            // Brings every wave to a peak of 1, however many harmonics it has.
            for (float& v : table) v /= top;
        }
        return made;
    }();
    return tables.at(wave);
}

// bend() comes before the first next(), as a Tone stands still until then. Noise and strings
// ignore it.
class Source {
public:
    virtual ~Source() = default;
    virtual void bend(double) {}  // semitones away from the note
    virtual double next() = 0;
};

class Tone : public Source {
public:
    Tone(const std::string& wave, double hz) : table_(tableOf(wave)), hz_(hz) {}
    // The step is in table entries per sample: 440 Hz gives about 40.9, and 12 semitones double
    // it. The phase runs on when the step changes, so bending makes no click.
    void bend(double semitones) override { step_ = hz_ * std::exp2(semitones / 12) / sampleRate * tableSize; }
    double next() override {
        phase_ = std::fmod(phase_ + step_, double(tableSize));
        auto at = size_t(phase_);
        return table_[at] + (table_[at + 1] - table_[at]) * (phase_ - double(at));
    }

private:
    const Table& table_;
    double hz_, step_ = 0, phase_ = 0;
};

class Noise : public Source {
public:
    explicit Noise(Random& random) : random_(random) {}
    // Each value moves three tenths of the way to a new random one. The range of -2.5..2.5 makes
    // up for level that this smoothing takes away.
    double next() override { return soft_ += .3 * (random_.unit() * 5 - 2.5 - soft_); }  // white noise would be harsh

private:
    Random& random_;
    double soft_ = 0;
};

/// A plucked string: a burst of noise circulates in a delay of one period, and is low-pass filtered on each pass.
class PluckedString : public Source {
public:
    // The loss for each pass is chosen so that the string has faded by 60 dB after `decay`
    // seconds. At 440 Hz and .2 s that takes 88 passes.
    PluckedString(double hz, double decay, Random& random) : loss_(std::pow(10, -3 / (hz * decay))) {
        // A delay has whole samples only, so a tuning filter adds the rest. At 440 Hz the period
        // is 100.23 samples: 99 in the delay, .73 from the tuning filter and .5 from averaging two
        // samples. The rest stays between .3 and 1.3, which keeps the filter's factor well below
        // 1.
        double period = sampleRate / hz - .8, rest = period - std::floor(period) + .3;
        tuning_ = (1 - rest) / (1 + rest);
        delay_.resize(size_t(period));
        double soft = 0;
        for (double& v : delay_) v = soft += .35 * (random.unit() * 4 - 2 - soft);
    }
    double next() override {
        // Reads the oldest sample and writes its filtered successor to the same slot, which comes
        // round again one delay later.
        double& turn = delay_[at_++ % delay_.size()];
        double sample = turn, mean = (sample + last_) / 2;
        last_ = sample;
        out_ = tuning_ * (mean - out_) + in_;
        in_ = mean;
        turn = out_ * loss_;
        return sample;
    }

private:
    double loss_, tuning_, last_ = 0, in_ = 0, out_ = 0;
    std::vector<double> delay_;
    size_t at_ = 0;
};

/// The volume envelope: attack, sustain and decay.
class Envelope {
public:
    Envelope(double attack, double held, double decay, bool diesByItself)
        : attack_(attack), held_(held), decay_(decay), diesByItself_(diesByItself) {}
    size_t length() const { return size_t((attack_ + held_ + decay_) * sampleRate); }
    // `time` counts from the start and `left` to the end, in seconds. While held, the level sinks
    // evenly to one half, and the decay takes off another 60 dB. A string skips that, since its
    // own loop already fades. The last 10 ms, or a quarter of a short decay, go straight to zero
    // so that the end doesn't click.
    double at(double time, double left) const {
        double level = time < attack_ ? .5 - .5 * std::cos(pi * time / attack_) : 1;
        if (held_ > 0) level *= 1 - .5 * std::min(1., time / (attack_ + held_));
        double after = time - attack_ - held_;
        if (after > 0 && !diesByItself_) level *= std::exp(-6.9 * after / decay_);
        return level * std::min(1., left / std::min(.01, decay_ / 4));
    }

private:
    double attack_, held_, decay_;
    bool diesByItself_;
};

// A sharper band lets less noise through, so its gain grows with the root of the sharpness.
double noiseGain(const Line& wave) {  // makes narrow-band noise as loud as a tone
    if (wave.has("bp")) return 2.2 * std::sqrt(wave.number("q", .7));
    return wave.has("lp") ? 2.4 : 1;
}

void playWave(Mix& mix, const Line& wave, const Note& note, Random& random) {
    // A fixed `hz` ignores the note, as a drum needs. Otherwise pitch 69 is 440 Hz and pitch 60
    // about 261.6, times the factor `x`.
    double hz = wave.has("hz") ? wave.number("hz", 0) : 440 * std::exp2((note.pitch - 69) / 12) * wave.number("x", 1);
    double decay = wave.number("d", 200) / 1000 * note.ring, gain = toLevel(wave.number("gain", 0) + note.gain);
    Envelope envelope(wave.number("a", 2) / 1000, note.held, decay, wave.head == "string");

    std::unique_ptr<Source> source;
    if (wave.head == "noise")
        source = std::make_unique<Noise>(random), gain *= noiseGain(wave);
    else if (wave.head == "string")
        source = std::make_unique<PluckedString>(hz, decay, random);
    else
        source = std::make_unique<Tone>(wave.head, hz);

    std::string kind = wave.has("lp") ? "lp" : wave.has("hp") ? "hp" : wave.has("bp") ? "bp" : "";
    Filter filter(wave.number("q", .7));
    // Without a filter `kind` is empty and finds no option, so the default of 1000 passes the
    // check below.
    Slide cut = wave.slide(kind, 1000), bend = wave.slide("bend");
    if (std::min(cut.from, cut.to) < 20 || std::max(cut.from, cut.to) > 16000)
        wave.fail("a filter descriptions from 20 to 16000 Hz");

    double over = wave.number("over", 60) / 1000, trembling = wave.number("vib", 0) / 100;
    size_t start = size_t(std::max(0., note.at) * sampleRate), length = envelope.length();
    for (size_t i = 0; i < length; i++) {
        double time = double(i) / sampleRate;
        if (i % 16 == 0) {  // slides are slow: a few steps a millisecond are enough
            // Bends start fast and settle gently: half of the time covers three quarters of the
            // way.
            double way = std::min(1., time / over), eased = way * (2 - way);
            source->bend(note.detuned + bend.from + (bend.to - bend.from) * eased +
                         note.glide * (1 - std::min(1., time / note.glideTime)) +
                         trembling * std::min(1., time / .3) * std::sin(2 * pi * 5.3 * time));
            // Moves by equal ratios, as the ear hears frequency: 300>900 is at about 520 halfway.
            filter.tune(cut.from * std::pow(cut.to / cut.from, way));
        }
        double sample = source->next();
        if (!kind.empty()) {
            auto bands = filter.split(sample);
            sample = kind == "lp" ? bands.low : kind == "hp" ? bands.high : bands.band;
        }
        mix.add(start + i, sample * gain * envelope.at(time, double(length - i) / sampleRate), note.pan);
    }
}

}  // namespace

Random::Random(const std::string& name, int take) : engine_(uint32_t(take) + 1) {
    // Every letter reseeds the engine from its own output, so the order of letters counts too. The
    // same name and take repeat the same numbers.
    for (char c : name) engine_.seed(uint32_t(engine_()) ^ uint32_t(c));
}

void Mix::add(size_t at, double sample, double pan) {
    auto& channels = audio.channels;
    // A loop needs its length before the first note. Other sounds grow in advance by a tenth of a
    // second, so they may end in silence.
    if (loop)
        at %= audio.length();
    else if (at >= audio.length())
        for (auto& channel : channels) channel.resize(at + 4410);
    if (channels.size() == 1) {
        channels[0][at] += float(sample);
    } else {
        // In the middle both sides play in full, and panning only lowers the far side: .5 gives .5
        // on the left and 1 on the right.
        channels[0][at] += float(sample * std::min(1., 1 - pan));
        channels[1][at] += float(sample * std::min(1., 1 + pan));
    }
}

void playNote(Mix& mix, const Family& family, const Line& line, const Note& note, Random& random) {
    if (isWave(line.head)) {
        Line wave = line;
        // Left in, a gain of -6 would be applied twice and come to -12 dB. An instrument's waves
        // keep theirs, which balances them against each other.
        wave.options.erase("gain");  // the note's gain already includes it
        playWave(mix, wave, note, random);
    } else if (auto found = family.instruments.find(line.head); found != family.instruments.end()) {
        for (const Line& wave : found->second.lines) playWave(mix, wave, note, random);
    } else {
        line.fail("no such instrument: " + line.head);
    }
}

}  // namespace sounds
