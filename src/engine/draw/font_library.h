// Loads fonts, and measures and rasterises clusters: the smallest units of a text that are drawn as one image.
#pragma once
#include <cstdint>
#include <filesystem>
#include <map>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/base/math.h"
#include "engine/base/recent_cache.h"

namespace engine {

struct WritingSystem {
    char32_t first, last;
    const char* tag;   // the OpenType script tag
    const char* font;  // the font's file name, without extension
    bool joined;       // letters change shape with their neighbours, so a whole word is one cluster
    bool spaceless;    // no spaces between words: WordBreaks finds where lines may break
};
/// Returns null for characters that all writing systems share: digits, spaces, punctuation, symbols.
const WritingSystem* writingSystemOf(char32_t);
/// Returns whether the character combines with the one before it, as an accent or a vowel mark does.
bool isMark(char32_t);

struct FontFile {
    std::string name;
    int number = 0;
    std::shared_ptr<const void> bytes;         // of the file
    void* handle = nullptr;                    // a TTF_Font
    float ascent = 0, descent = 0, space = 0;  // at font size 1
    bool has(char32_t);
    void resize(float pixels, int outlineWidth);

private:
    unsigned dots_ = 0;
    int outline_ = 0;
    std::vector<int8_t> known_;  // caches has() for common characters: 1 present, -1 missing, 0 unknown
};

/// A letter with its marks, or a whole word in a writing system that joins its letters.
struct Cluster {
    FontFile* font;
    std::u32string letters;
    const WritingSystem* system;
    bool rightToLeft;
    float advance;  // at font size 1
    uint32_t number;
};
using SharedCluster = std::shared_ptr<const Cluster>;  // a laid-out text keeps it when the library forgets it

/// A rasterised cluster: white, with premultiplied alpha.
struct ClusterBitmap {
    int width = 0, height = 0;
    Vec2 offset;  // from the pen on the baseline to the upper left corner, y down
    std::vector<uint8_t> pixels;
};

class FontLibrary {
public:
    explicit FontLibrary(const std::string& folder);
    ~FontLibrary();

    /// Returns null, and logs it once, when the font is not installed.
    FontFile* font(const std::string& name);
    /// Returns the writing system's font, or a fallback that has the character. Null only when there is no font at all.
    FontFile* fontFor(char32_t, const WritingSystem*, FontFile* usual);
    std::string language;  // decides the forms of Han characters

    SharedCluster cluster(FontFile&, std::u32string_view letters, const WritingSystem*, bool rightToLeft);
    /// Returns the kerning between two clusters, at font size 1.
    float kerning(const Cluster&, const Cluster&);
    ClusterBitmap picture(const Cluster&, float size, int outline);

private:
    void use(FontFile&, float size, int outline, const WritingSystem*, bool rightToLeft);
    float measure(FontFile&, std::u32string_view letters, const WritingSystem*, bool rightToLeft);

    bool ready_ = false;
    std::unordered_map<std::string, std::filesystem::path> files_;
    std::map<std::string, std::unique_ptr<FontFile>> fonts_;
    uint32_t lastNumber_ = 0;  // of a cluster
    RecentCache<uint64_t, SharedCluster> letters_{20'000};
    RecentCache<std::u32string, SharedCluster> words_{20'000};  // also letters with marks
    RecentCache<uint64_t, float> kerning_{100'000};
};

}  // namespace engine
