// Parses the files in assets/sounds: the family (scale, groups, instruments, chords) and every sound and tune.
#pragma once
#include <filesystem>
#include <map>
#include <string>
#include <vector>

namespace sounds {

struct Slide {
    double from, to;
};

struct Line {  // "bell E5 G5 step=70": a head, words, options
    std::string head, where;
    std::vector<std::string> words;
    std::map<std::string, std::string> options;

    bool has(const std::string& option) const { return options.contains(option); }
    double number(const std::string& option, double otherwise) const { return slide(option, otherwise).from; }
    Slide slide(const std::string& option, double otherwise = 0) const;  // "300>900", or "300" for both ends
    [[noreturn]] void fail(const std::string& why) const;
};

struct Description {
    Line title;
    std::vector<Line> lines;
    std::string text;  // as written, without comments

    const std::string& name() const { return title.words[0]; }
    const std::string& group() const { return title.words[1]; }
    bool isTune() const { return title.head == "tune"; }
    bool isLoop() const { return isTune() || title.has("loop"); }
    int takes() const { return int(title.number("takes", 1)); }
    std::string fileName(int take) const;  // NAME.wav, or NAME_1.wav ... when there are several; tunes are .ogg
};

struct Family {
    std::vector<std::string> scale;
    std::map<std::string, Line> groups;
    std::map<std::string, Description> instruments;
    std::map<std::string, std::vector<std::string>> chords;  // root, other bass note, three notes upward
    std::vector<Description> descriptions;                   // sounds and tunes
    std::string text;

    /// Reads family.txt first, then every other .txt file in the folder and its subfolders.
    explicit Family(const std::filesystem::path& folder) : Family(folder, folder) {}
    /// Takes family.txt from another folder, as the sounds of a pack do.
    Family(const std::filesystem::path& folder, const std::filesystem::path& familyFolder);

private:
    void read(const std::filesystem::path&);
};

bool isWave(const std::string& name);

}  // namespace sounds
