/*
 * Builds the samples of a description in two stages. First SoundRenderer or TuneRenderer turns the
 * words of its lines into Notes, which playNote puts into a Mix; then render adds reverb, cuts the
 * silence after a sound that doesn't loop, and sets the loudness. The stages must keep this order,
 * since the cut has to see the reverb's tail and the gain depends on the result of both. Each
 * renderer draws from one Random in a fixed order, so an additional draw changes the notes that
 * come after it.
 */
#include "render.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <sstream>

#include "instruments.h"

namespace sounds {
namespace {

using Words = std::vector<std::string>;

// The index in letters is the number of semitones above C, with spaces where the black keys are,
// so A4 is 12 * (4 + 1) + 9 = 69. A space as the letter must be refused, because find would accept
// it.
double pitchOf(const std::string& note, const Line& line) {
    static const std::string letters = "C D EF G A B";
    auto step = note.empty() ? std::string::npos : letters.find(note[0]);
    if (note.size() != 2 || note[0] == ' ' || step == std::string::npos || !std::isdigit(note[1]))
        line.fail("not a note: " + note);
    return 12 * (note[1] - '0' + 1) + double(step);
}

/// Parses a note, which must be in the family's scale and in the group's register.
double pitchWithin(const Family& family, const Line& group, const std::string& note, const Line& line) {
    // pitchOf comes first, since it guarantees a letter and a digit for the checks below. The
    // limits of the register are allowed themselves, and a mistake in them is reported on the
    // group's line.
    double pitch = pitchOf(note, line);
    if (std::find(family.scale.begin(), family.scale.end(), note.substr(0, 1)) == family.scale.end())
        line.fail(note + " is not in the scale");
    if (pitch < pitchOf(group.options.at("low"), group) || pitch > pitchOf(group.options.at("high"), group))
        line.fail(note + " is outside the register of " + group.words[0]);
    return pitch;
}

// An empty text gives no parts and a separator at the end adds none, but two separators in a row
// give an empty part.
Words split(const std::string& text, char at) {
    Words parts;
    std::istringstream in(text);
    for (std::string part; std::getline(in, part, at);) parts.push_back(part);
    return parts;
}

// Renders a short sound in one channel. It keeps references to the family and the description, so
// both must outlive it.
class SoundRenderer {
public:
    SoundRenderer(const Family& family, const Description& sound, int take)
        : family_(family),
          sound_(sound),
          group_(family.groups.at(sound.group())),
          take_(take),
          random_(sound.name(), take) {}

    Mix render() {
        double loop = sound_.title.number("loop", 0) / 1000;
        // A loop gets its exact length here, and its title gives that in milliseconds. Without a
        // loop the mix starts with 10 ms.
        Mix mix{{{std::vector<float>(size_t(std::max(.01, loop) * sampleRate))}}, loop > 0};
        for (const Line& line : sound_.lines) {
            // A line without words is struck once, without a pitch.
            Words words = line.words.empty() ? Words{"x"} : line.words;
            // A line with a rate is scattered over "for" milliseconds or else the whole loop; with
            // neither, the span is 0 and nothing sounds. Other lines strike their words in turn: a
            // step of 80 and a swell of 2 put the third word at 160 ms and 4 dB louder.
            if (line.number("rate", 0) > 0)
                scatter(mix, line, words, line.number("for", loop * 1000) / 1000);
            else
                for (size_t i = 0; i < words.size(); i++)
                    strike(mix, line, words[i], start(line) + double(i) * line.number("step", 80) / 1000,
                           line.number("gain", 0) + line.number("swell", 0) * double(i));
        }
        return mix;
    }

private:
    static double start(const Line& line) { return line.number("at", 0) / 1000; }

    void scatter(Mix& mix, const Line& line, const Words& words, double span) {  // crackling, bubbles, glitter
        // The rate is per second, so 30 over half a second makes 15 strikes. Fractions are
        // dropped.
        int count = int(line.number("rate", 0) * span);
        for (int i = 0; i < count; i++) {
            // Strike i is shifted by a random part of its slot, which lasts span / count. The
            // first isn't shifted, so the sound starts on time.
            double when = start(line) + span * (i + (i ? random_.unit() : 0)) / count, quieter = 9 * random_.unit();
            strike(mix, line, words[random_.index(words.size())], when,
                   line.number("gain", 0) - quieter + line.number("swell", 0) * i / count);
        }
    }

    void strike(Mix& mix, const Line& line, const std::string& word, double at, double gain) {
        if (word == ".") return;
        // Slashes separate the takes and pluses the notes that sound together. "C5+E5/G5" plays C5
        // and E5 in take 0, G5 in take 1, and starts again with take 2.
        Words takes = split(word, '/');
        for (const std::string& name : split(takes[size_t(take_) % takes.size()], '+')) {
            Note note;
            note.at = at;
            note.gain = gain;
            note.held = line.number("len", 0) / 1000;
            note.ring = line.number("ring", 1);
            note.glideTime = line.number("over", 80) / 1000;
            if (name == "x") {
                // Take 0 stays in tune and draws no random number here.
                note.detuned = take_ ? random_.unit() * 2 - 1 : 0;
            } else {
                // "C5>E5" glides from C5 to E5. The pitch is the goal, 76, and the glide is the
                // start relative to it, 72 - 76 = -4. Both notes must be in the scale and the
                // register.
                auto arrow = name.find('>');
                note.pitch =
                    pitchWithin(family_, group_, name.substr(arrow == std::string::npos ? 0 : arrow + 1), line);
                if (arrow != std::string::npos)
                    note.glide = pitchWithin(family_, group_, name.substr(0, arrow), line) - note.pitch;
            }
            playNote(mix, family_, line, note, random_);
        }
    }

    const Family& family_;
    const Description& sound_;
    const Line& group_;
    int take_;
    Random random_;
};

struct Word {
    std::string text;
    // Counted from the start of the part, not of the tune.
    double at, length;  // beats
};

// Bars are separated, not closed, by "|": a line without one has one bar, and a "|" at the end
// adds an empty bar.
size_t countBars(const Line& line) { return size_t(std::count(line.words.begin(), line.words.end(), "|")) + 1; }

/// "E5 - . G5 | C5": the words of a bar share its four beats evenly; too few bars are repeated.
std::vector<Word> readBars(const Line& line, size_t bars) {
    std::vector<Words> written(1);
    for (const auto& word : line.words)
        if (word == "|")
            written.emplace_back();
        else
            written.back().push_back(word);
    std::vector<Word> words;
    for (size_t bar = 0; bar < bars; bar++) {
        const Words& shared = written[bar % written.size()];
        for (size_t i = 0; i < shared.size(); i++) {
            double length = 4. / double(shared.size());
            // A "-" lengthens the word before it, even across a bar line. In "E5 - . G5" E5 lasts
            // two beats, and G5 starts at beat 3. A "-" at the very start has nothing to lengthen
            // and stays a word, which playPart skips.
            if (shared[i] == "-" && !words.empty())
                words.back().length += length;
            else
                words.push_back({shared[i], double(bar) * 4 + double(i) * length, length});
        }
    }
    return words;
}

// Renders a tune as a stereo loop. The first line of a part holds its chords, and the lines after
// it are played over them.
class TuneRenderer {
public:
    TuneRenderer(const Family& family, const Description& tune)
        : family_(family),
          tune_(tune),
          group_(family.groups.at(tune.group())),
          random_(tune.name(), 0),
          beat_(60 / tune.title.number("bpm", 110)),
          swing_(tune.title.number("swing", .5)) {}

    Mix render() {
        std::map<std::string, std::vector<Line>> parts;
        Words order;
        std::string part;
        for (const Line& line : tune_.lines) {
            if (line.head == "play")
                order = line.words;
            else if (line.head == "part" && !line.words.empty())
                part = line.words[0];
            else
                parts[part].push_back(line);
        }
        size_t bars = 0;
        for (const auto& name : order) {
            // A part gets its entry with its first line, so [0] exists once contains has found the
            // name. Asking contains first also keeps [] from adding an empty part.
            if (!parts.contains(name) || parts[name][0].head != "chords")
                tune_.title.fail("no part with chords: " + name);
            bars += countBars(parts[name][0]);
        }
        if (bars == 0) tune_.title.fail("no parts to play");
        // 8 bars at 120 beats per minute take 8 * 4 * .5 = 16 seconds.
        Mix mix{{std::vector(2, std::vector<float>(size_t(double(bars) * 4 * beat_ * sampleRate)))}, true};
        double from = 0;
        for (const auto& name : order) {
            playPart(mix, parts[name], from);
            from += 4 * double(countBars(parts[name][0]));
        }
        return mix;
    }

private:
    void playPart(Mix& mix, const std::vector<Line>& part, double from) {
        // The chords decide the length: shorter lines are repeated and longer ones cut off.
        size_t bars = countBars(part[0]);
        auto harmony = readBars(part[0], bars);
        for (size_t i = 1; i < part.size(); i++)
            for (const Word& word : readBars(part[i], bars)) {
                if (word.text == "." || word.text == "-") continue;
                // Searching from the back finds the last chord that has begun. With "C | G" a word
                // at beat 4.5 gets G. The first bar of chords must not be empty, or a word there
                // would find none.
                auto chord = std::find_if(harmony.rbegin(), harmony.rend(), [&](auto& c) { return c.at <= word.at; });
                auto tones = family_.chords.find(chord->text);
                if (tones == family_.chords.end()) part[0].fail("no such chord: " + chord->text);
                playWord(mix, part[i], word, from, tones->second);
            }
    }

    void playWord(Mix& mix, const Line& line, const Word& word, double from, const Words& chord) {
        double whole = std::floor(word.at), off = word.at - whole;
        // Stretches the first half of a beat to swing_ and squeezes the second into the rest. With
        // a swing of .6, .25 becomes .3, .5 becomes .6 and .75 becomes .8.
        double swung = off < .5 ? off * 2 * swing_ : swing_ + (off - .5) * 2 * (1 - swing_);
        Note note;
        note.at = (from + whole + swung) * beat_ + .004 * random_.unit();  // humanises the timing
        note.gain = line.number("gain", 0) - 2 * random_.unit() + (off > 0 ? -1 : 0);
        note.ring = line.number("ring", 1);
        note.pan = line.number("pan", 0);
        // Here len is a share of the word's length, while in strike it is in milliseconds.
        note.held = line.number("len", 0) * word.length * beat_;

        // "c" strums the chord from its third tone on, and a digit picks one tone, counted from 0.
        // So a chord needs at least two tones for "c", and more tones than the highest digit used
        // over it.
        Words names{word.text};
        bool fromChord = true;
        if (word.text == "c")
            names = {chord.begin() + 2, chord.end()};
        else if (word.text.size() == 1 && word.text >= "0" && word.text <= "4")
            names = {chord[size_t(word.text[0] - '0')]};
        else
            fromChord = false;
        for (const auto& name : names) {
            // Tones of a chord may lie outside the group's register; written notes may not.
            if (name != "x") note.pitch = fromChord ? pitchOf(name, line) : pitchWithin(family_, group_, name, line);
            playNote(mix, family_, line, note, random_);
            note.at += .014;  // chords are strummed
        }
    }

    const Family& family_;
    const Description& tune_;
    const Line& group_;
    Random random_;
    // beat_ is in seconds. swing_ is the point where the second half of a beat begins, so .5 is
    // straight.
    double beat_, swing_;
};

/// The reverb. All sounds share it and differ only in its strength.
class Reverb {
public:
    // The second channel gets delays that are 23 samples longer, so that left and right echo
    // differently.
    explicit Reverb(size_t channel) {
        for (size_t length : {1116, 1188, 1277, 1356, 1422, 1491, 1557, 1617})
            echoes_.emplace_back(length + 23 * channel);
        for (size_t length : {556, 441, 341, 225}) walls_.emplace_back(length + 23 * channel);
    }
    // Filters the dry sound as well: what is below 70 Hz or above 11 kHz is weakened whatever the
    // strength. The state carries over from sample to sample, so a channel needs its own Reverb.
    double process(double sample, double strength) {
        for (double& rumble : rumble_) {
            rumble += below70_ * (sample - rumble);
            sample -= rumble;
        }
        glare_ += below11000_ * (sample - glare_);
        sample = glare_;
        body_ += .055 * (sample - body_);  // reverb on low notes would sound muddy
        double echo = 0;
        for (size_t i = 0; i < echoes_.size(); i++) {
            // The slot holds what was written one buffer length ago, and is overwritten below. The
            // feedback of .74 is less than 1, so the echo dies away, and the high tones go first
            // because damped_ smooths them.
            float& turn = echoes_[i][time_ % echoes_[i].size()];
            echo += turn;
            damped_[i] += .55f * (turn - damped_[i]);
            turn = float((sample - body_) * .12 + damped_[i] * .74);
        }
        for (auto& wall : walls_) {
            // Turns a single 1 into -.5 at once, then 1, .5, .25 and so on, one buffer length
            // apart, which makes the echoes denser.
            float& turn = wall[time_ % wall.size()];
            double in = echo;
            echo = turn - in * .5;
            turn = float(in + turn * .5);
        }
        time_++;
        return sample + echo * strength;
    }

private:
    static double follow(double hz) { return 1 - std::exp(-2 * std::numbers::pi * hz / sampleRate); }

    std::vector<std::vector<float>> echoes_, walls_;
    // One for each length in echoes_, so another echo needs another element here.
    float damped_[8]{};
    double rumble_[2]{}, glare_ = 0, body_ = 0, below70_ = follow(70), below11000_ = follow(11000);
    size_t time_ = 0;
};

void addReverb(Mix& mix, double strength) {
    for (size_t c = 0; c < mix.audio.channels.size(); c++) {
        auto& samples = mix.audio.channels[c];
        // Gives the reverb .8 seconds to fade. The copy below is made afterwards, so it includes
        // this silence.
        if (!mix.loop) samples.resize(samples.size() + size_t(.8 * sampleRate));
        // The samples are overwritten in the first pass, and the second pass of a loop needs the
        // originals.
        const auto dry = samples;
        Reverb reverb(c);
        // A loop keeps its second pass, so that its start contains the reverb of its end.
        for (int turn = 0; turn < (mix.loop ? 2 : 1); turn++)
            for (size_t i = 0; i < dry.size(); i++) samples[i] = float(reverb.process(dry[i], strength));
    }
}

// Handles just the first channel, which is enough for the mono mix of SoundRenderer.
void cutSilence(Audio& audio) {
    auto& samples = audio.channels[0];
    double limit = audio.peak() * toLevel(-52);
    size_t end = samples.size();
    while (end > 500 && std::abs(samples[end - 1]) < limit) end--;
    samples.resize(end);
    // The fade takes a quarter of the sound but at most 900 samples: 500 of 2000. Its last sample
    // becomes 0, so the end doesn't click.
    size_t fade = std::min<size_t>(end / 4, 900);
    for (size_t i = 0; i < fade; i++)
        samples[end - 1 - i] *= float(.5 - .5 * std::cos(std::numbers::pi * double(i) / double(fade)));
}

/// Normalises the loudness, and soft-clips the peaks above the limit.
void setLoudness(Audio& audio, double gain, double limit) {
    for (auto& channel : audio.channels)
        for (float& sample : channel) {
            // Up to .6 of the limit the sample is just scaled. Above that tanh bends it towards
            // the limit: 1 becomes about .9, and 1.58, which is 4 dB over, about .99.
            double x = sample * gain / limit, over = std::max(0., std::abs(x) - .6);
            sample = float(std::copysign(std::min(std::abs(x), .6) + .4 * std::tanh(over / .4), x) * limit);
        }
}

}  // namespace

Audio render(const Family& family, const Description& description, int take) {
    const Line& group = family.groups.at(description.group());
    Mix mix = description.isTune() ? TuneRenderer(family, description).render()
                                   : SoundRenderer(family, description, take).render();
    // Silence must be caught before the decibels of the peak are taken below.
    if (mix.audio.peak() == 0) description.title.fail("the sound is silent");
    addReverb(mix, toLevel(description.title.number("reverb", group.number("reverb", -30))));
    if (!mix.loop) cutSilence(mix.audio);

    double wanted = group.number("loud", -24) + description.title.number("gain", 0), limit = group.number("peak", -6);
    double gain = wanted - loudness(mix.audio, mix.loop), headroom = limit - toDecibels(mix.audio.peak());
    // Lets the peaks exceed the limit by at most 4 dB before setLoudness bends them. With a peak
    // of -3 dB and a limit of -6, the gain is at most 1 dB, even if the sound then stays below the
    // wanted loudness.
    setLoudness(mix.audio, toLevel(std::min(gain, headroom + 4)), toLevel(limit));
    // A member of a local variable would be copied without the move.
    return std::move(mix.audio);
}

}  // namespace sounds
