// The fonts on disk, and the signs that texts are made of: single letters, or whole words where letters join.
#pragma once
#include <cstdint>
#include <deque>
#include <filesystem>
#include <map>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/base/math.h"

struct _TTF_Font;  // NOLINT(bugprone-reserved-identifier): SDL_ttf calls it so

namespace engine {

struct WritingSystem {
    char32_t first, last;
    const char* tag;   // as OpenType calls it
    const char* font;  // its file, without the ending
    bool joined;       // letters change with their neighbours: a word is one sign
    bool spaceless;    // lines may break between any two letters
};
/// Null for what all scripts share: digits, spaces, punctuation, symbols.
const WritingSystem* writingSystemOf(char32_t);
/// Whether the letter belongs to the one before it, like an accent or a vowel sign.
bool isMark(char32_t);

struct FontFile {
    std::string name;
    int number = 0;
    _TTF_Font* handle = nullptr;
    float ascent = 0, descent = 0, space = 0;  // for size 1
    bool has(char32_t);

private:
    std::vector<int8_t> known_;  // of the common letters: 1 there, -1 missing, 0 not asked yet
};

struct Sign {
    FontFile* font;
    std::u32string letters;
    const WritingSystem* system;
    bool leftwards;
    float advance;  // for size 1
    int number;
};

/// White letters, the colours already multiplied by alpha.
struct SignPicture {
    int width = 0, height = 0;
    Vec2 offset;  // from the pen on the baseline to the upper left corner, y down
    std::vector<uint8_t> pixels;
};

class Lettering {
public:
    explicit Lettering(const std::string& folder);
    ~Lettering();

    /// Null when it isn't installed, which is logged once.
    FontFile* font(const std::string& name);
    /// The font of `system`, or one that has the letter all the same. Null only without any font.
    FontFile* fontFor(char32_t, const WritingSystem*, FontFile* usual);
    std::string han = "zh";  // the language whose forms the Han letters take

    const Sign& sign(FontFile&, std::u32string_view letters, const WritingSystem*, bool leftwards);
    /// How much nearer the second letter stands than its width says, for size 1.
    float kerning(const Sign&, const Sign&);
    SignPicture picture(const Sign&, float size, int outline);

private:
    void use(FontFile&, float size, int outline, const WritingSystem*, bool leftwards);
    float measure(FontFile&, std::u32string_view letters, const WritingSystem*, bool leftwards);

    bool ready_ = false;
    std::unordered_map<std::string, std::filesystem::path> files_;
    std::map<std::string, std::unique_ptr<FontFile>> fonts_;
    std::deque<Sign> signs_;
    std::unordered_map<uint64_t, const Sign*> letters_;
    std::unordered_map<std::u32string, const Sign*> words_;
    std::unordered_map<uint64_t, float> kerning_;
};

}  // namespace engine
