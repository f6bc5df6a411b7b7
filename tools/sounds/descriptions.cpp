/*
 * Reads text files line by line into a family and its sounds. Each line is split into a head,
 * words and options, and the head decides where it goes: into the family's tables, or to the sound
 * or instrument opened last. Files are read in a fixed order, because a title may only name a
 * group that is already known. Once all are read, fast versions are derived and file names are
 * checked for duplicates. Errors in a line are thrown with its path and number.
 */
#include "descriptions.h"

#include <algorithm>
#include <fstream>
#include <set>
#include <sstream>
#include <stdexcept>

namespace sounds {
namespace {

using Options = std::set<std::string>;
const Options waveOptions{"x", "hz", "gain", "a", "d", "bend", "over", "lp", "hp", "bp", "q", "vib"};
const Options callOptions{"at", "step", "len", "gain", "ring", "swell", "rate", "for", "over", "pan"};
const Options titleOptions{"takes", "loop", "faster", "gain", "reverb", "max", "bpm", "swing"};

// A misspelt option would otherwise go unnoticed, since a missing one just gets its default.
void checkOptions(const Line& line, const Options& known, const Options& alsoKnown = {}) {
    for (const auto& [option, value] : line.options)
        if (!known.contains(option) && !alsoKnown.contains(option)) line.fail("unknown option " + option);
}

Line parse(const std::string& text, const std::string& where) {
    Line line;
    line.where = where;
    std::istringstream in(text);
    // Options may stand anywhere in the line, as the first word without an equals sign is the
    // head. When an option is repeated, the last one wins.
    for (std::string word; in >> word;)
        if (auto equals = word.find('='); equals != std::string::npos)
            line.options[word.substr(0, equals)] = word.substr(equals + 1);
        else if (line.head.empty())
            line.head = word;
        else
            line.words.push_back(word);
    return line;
}

/// Raises every note of a word by one step of the scale: "C5+A5" becomes "D5+C6".
std::string stepUp(std::string word, const std::vector<std::string>& scale) {
    // A note is a letter of the scale with its octave digit right behind it. In the scale C D E G
    // A, the A of "A5" is the last, so it becomes C and the digit goes up: "C6". Other characters
    // stay as they are.
    for (size_t i = 0; i + 1 < word.size(); i++) {
        auto note = std::find(scale.begin(), scale.end(), word.substr(i, 1));
        if (note == scale.end()) continue;
        bool last = note + 1 == scale.end();
        word[i] = (last ? scale[0] : note[1])[0];
        if (last) word[i + 1]++;
    }
    return word;
}

/// Derives the fast version of a sound, because the mixer cannot change the speed of playback.
Description faster(const Description& loop, const std::vector<std::string>& scale) {
    // Keeps the duration while more happens in it. With faster=2, two notes at step=70 become four
    // at step=35, which is 140 ms in both cases.
    Description fast = loop;
    fast.title.words[0] += "_fast";
    int times = int(loop.title.number("faster", 1));
    for (Line& line : fast.lines) {
        for (auto& word : line.words) word = stepUp(word, scale);
        if (line.has("rate")) line.options["rate"] = std::to_string(line.number("rate", 0) * times);
        if (!line.has("step")) continue;
        line.options["step"] = std::to_string(line.number("step", 0) / times);
        // A copy is needed, because a vector must not insert a range of itself.
        const auto once = line.words;
        for (int i = 1; i < times; i++) line.words.insert(line.words.end(), once.begin(), once.end());
    }
    return fast;
}

}  // namespace

// A wave added here also needs a source in playWave(): a table of harmonics, or a class of its own
// as for noise and strings.
bool isWave(const std::string& name) {
    static const std::set<std::string> waves{"sine", "soft", "hollow", "reed", "noise", "string"};
    return waves.contains(name);
}

void Line::fail(const std::string& why) const { throw std::runtime_error(where + ": " + why); }

Slide Line::slide(const std::string& option, double otherwise) const {
    auto found = options.find(option);
    if (found == options.end()) return {otherwise, otherwise};
    std::istringstream in(found->second);
    Slide slide{};
    char arrow = 0;
    if (!(in >> slide.from)) fail("not a number: " + option + "=" + found->second);
    // Nothing is left after the first number, so "300" gives the same value for both ends.
    // Anything else has to be an arrow and a second number, so "300x" and "300>" fail.
    if (in.eof()) return {slide.from, slide.from};
    if (!(in >> arrow >> slide.to) || arrow != '>' || !in.eof())
        fail("not a number or a slide: " + option + "=" + found->second);
    return slide;
}

std::string Description::fileName(int take) const {
    return name() + (takes() > 1 ? "_" + std::to_string(take + 1) : "") + (isTune() ? ".ogg" : ".wav");
}

Family::Family(const std::filesystem::path& folder, const std::filesystem::path& familyFolder) {
    // Directories are listed in no particular order, and the set sorts them so that every machine
    // reads the same sequence.
    std::set<std::filesystem::path> others;
    for (const auto& file : std::filesystem::recursive_directory_iterator(folder))
        if (file.path().extension() == ".txt" && file.path().filename() != "family.txt") others.insert(file.path());
    read(familyFolder / "family.txt");
    for (const auto& file : others) read(file);

    // Collects the copies apart, because growing `descriptions` inside the loop would invalidate
    // its iterators.
    std::vector<Description> fast;
    for (const auto& description : descriptions)
        if (description.title.has("faster")) fast.push_back(faster(description, scale));
    descriptions.insert(descriptions.end(), fast.begin(), fast.end());

    // Compares file names rather than titles: "pop" with two takes clashes with a sound called
    // "pop_1".
    std::set<std::string> files;
    for (const auto& description : descriptions)
        for (int take = 0; take < description.takes(); take++)
            if (!files.insert(description.fileName(take)).second)
                description.title.fail(description.fileName(take) + " is described twice");
}

void Family::read(const std::filesystem::path& path) {
    std::ifstream file(path);
    if (!file) throw std::runtime_error("can't read " + path.string());
    // The sound or instrument that takes the following lines. It starts empty for each file, so a
    // sound cannot continue in the next one.
    Description* open = nullptr;
    int number = 0;
    for (std::string written; std::getline(file, written);) {
        number++;
        // Without a comment, find() returns the largest number and the whole line stays.
        written.resize(std::min(written.size(), written.find('#')));
        Line line = parse(written, path.string() + ":" + std::to_string(number));
        if (line.head.empty()) continue;

        bool isTitle = line.head == "sound" || line.head == "tune";
        if (isTitle) {
            if (line.words.size() != 2 || !groups.contains(line.words[1])) line.fail("expected a name and a group");
            checkOptions(line, titleOptions);
            // Growing the vector may move the earlier descriptions, so the pointer is set anew
            // here.
            open = &descriptions.emplace_back(Description{line, {}, {}});
        } else if (path.filename() == "family.txt") {
            text += written + "\n";
        }
        // Stands before the `continue`, so that the title is part of the text as well. Changed
        // notes or options alter this text, and changed comments don't.
        if (open && path.filename() != "family.txt") open->text += written + "\n";
        if (isTitle) continue;

        if (line.words.empty() && (line.head == "chord" || line.head == "group" || line.head == "instrument"))
            line.fail("expected a name");
        if (line.head == "scale") {
            scale = line.words;
        } else if (line.head == "chord") {
            if (line.words.size() != 6) line.fail("a chord has five notes");
            chords[line.words[0]] = {line.words.begin() + 1, line.words.end()};
        } else if (line.head == "group") {
            groups[line.words[0]] = line;
        } else if (line.head == "instrument") {
            // Replaces an earlier instrument of the same name with all its lines. Map entries stay
            // in place, so the pointer remains valid when more are added.
            open = &(instruments[line.words[0]] = {line, {}, {}});
        } else if (!open) {
            line.fail("a line outside of any sound");
        } else if (open->title.head == "instrument") {
            if (!isWave(line.head)) line.fail("no such wave: " + line.head);
            checkOptions(line, waveOptions);
            open->lines.push_back(line);
        } else {
            // A sound may play a bare wave and then set its options too. Whether any other head
            // names an instrument is checked later, by playNote().
            checkOptions(line, callOptions, isWave(line.head) ? waveOptions : Options{});
            open->lines.push_back(line);
        }
    }
}

}  // namespace sounds
