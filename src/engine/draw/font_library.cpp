/*
 * Finds fonts for letters, and turns groups of letters into widths and white bitmaps. The
 * constructor lists the font files by name, font() maps and opens one at its first request, and
 * fontFor() goes through the fallbacks. cluster() keeps letters with their measured advance,
 * kerning() compares the width of a pair with the two advances, and picture() draws a cluster at a
 * given size. They share the TTF_Font handles, which keep the size, outline, script and direction
 * of the last call, so measure() and picture() both begin with use().
 */
#include "engine/draw/font_library.h"

#include <SDL_ttf.h>
#include <fcntl.h>
#include <fribidi.h>
#include <sys/mman.h>
#include <unistd.h>

#include <algorithm>

#include "engine/draw/letters.h"
#include "engine/draw/markup.h"

namespace engine {
namespace {

TTF_Font* opened(const FontFile& font) { return static_cast<TTF_Font*>(font.handle); }

// Widths are measured at this one size and stored as parts of it, so 128 pixels become .5 and fit
// any size by multiplication.
constexpr float MeasuringSize = 256;
constexpr float HighestAscent = 1.1f, DeepestDescent = .4f;  // some fonts reserve space for very rare glyphs

constexpr const char* European = "NotoSans-Bold";
constexpr const char* Han = "NotoSansCJK-Bold";
/// Fallback fonts for a character that neither the text's font nor its writing system's font has.
constexpr const char* Others[] = {European,
                                  "Quicksand-Bold",
                                  "Dosis-ExtraBold",
                                  "NotoSansSymbols-Bold",
                                  "NotoSansSymbols2-Regular",
                                  "NotoSansMath-Regular",
                                  "Symbola_hint"};  // emoji

// The ranges must stay sorted and must not overlap, because writingSystemOf searches them by
// halves. Characters outside them, such as digits and spaces, have no writing system.
constexpr WritingSystem WritingSystems[] = {
    {0x41, 0x5A, "Latn", European, false, false},
    {0x61, 0x7A, "Latn", European, false, false},
    {0xC0, 0x24F, "Latn", European, false, false},
    {0x370, 0x3FF, "Grek", European, false, false},
    {0x400, 0x52F, "Cyrl", European, false, false},
    {0x530, 0x58F, "Armn", "NotoSansArmenian-Bold", false, false},
    {0x591, 0x5FF, "Hebr", "NotoSansHebrew-Bold", false, false},
    {0x600, 0x6FF, "Arab", "NotoSansArabic-Bold", true, false},
    {0x750, 0x77F, "Arab", "NotoSansArabic-Bold", true, false},
    {0x8A0, 0x8FF, "Arab", "NotoSansArabic-Bold", true, false},
    {0x900, 0x97F, "Deva", "NotoSansDevanagari-Bold", true, false},
    {0x980, 0x9FF, "Beng", "NotoSansBengali-Bold", true, false},
    {0xA00, 0xA7F, "Guru", "NotoSansGurmukhi-Bold", true, false},
    {0xA80, 0xAFF, "Gujr", "NotoSansGujarati-Bold", true, false},
    {0xB00, 0xB7F, "Orya", "NotoSansOriya-Bold", true, false},
    {0xB80, 0xBFF, "Taml", "NotoSansTamil-Bold", true, false},
    {0xC00, 0xC7F, "Telu", "NotoSansTelugu-Bold", true, false},
    {0xC80, 0xCFF, "Knda", "NotoSansKannada-Bold", true, false},
    {0xD00, 0xD7F, "Mlym", "NotoSansMalayalam-Bold", true, false},
    {0xD80, 0xDFF, "Sinh", "NotoSansSinhala-Bold", true, false},
    {0xE00, 0xE7F, "Thai", "NotoSansThai-Bold", false, true},
    {0xE80, 0xEFF, "Laoo", "NotoSansLao-Bold", false, true},
    {0x1000, 0x109F, "Mymr", "NotoSansMyanmar-Bold", true, true},
    {0x10A0, 0x10FF, "Geor", "NotoSansGeorgian-Bold", false, false},
    {0x1100, 0x11FF, "Hang", Han, true, false},
    {0x1200, 0x139F, "Ethi", "NotoSansEthiopic-Bold", false, false},
    {0x1780, 0x17FF, "Khmr", "NotoSansKhmer-Bold", true, true},
    {0x1C90, 0x1CBF, "Geor", "NotoSansGeorgian-Bold", false, false},
    {0x1E00, 0x1EFF, "Latn", European, false, false},
    {0x1F00, 0x1FFF, "Grek", European, false, false},
    {0x2E80, 0x2FFF, "Hani", Han, false, true},
    {0x3001, 0x3030, "Hani", Han, false, true},
    {0x3040, 0x30FF, "Kana", Han, false, true},
    {0x3100, 0x312F, "Bopo", Han, false, true},
    {0x3130, 0x318F, "Hang", Han, false, false},
    {0x3400, 0x9FFF, "Hani", Han, false, true},
    {0xAC00, 0xD7AF, "Hang", Han, false, false},
    {0xF900, 0xFAFF, "Hani", Han, false, true},
    {0xFB1D, 0xFB4F, "Hebr", "NotoSansHebrew-Bold", false, false},
    {0xFB50, 0xFDFF, "Arab", "NotoSansArabic-Bold", true, false},
    {0xFE70, 0xFEFC, "Arab", "NotoSansArabic-Bold", true, false},
    {0xFF00, 0xFFEF, "Hani", Han, false, true},
    {0x20000, 0x3FFFF, "Hani", Han, false, true},
};

// The order matters: the constructor keeps the first file it finds of each name, so a font in the
// folder passed here wins over one that the system has.
std::vector<std::filesystem::path> fontFolders(const std::string& own) {
    std::vector<std::filesystem::path> folders{own, "/usr/share/fonts", "/usr/local/share/fonts", "/Library/Fonts"};
    if (const char* home = std::getenv("HOME")) folders.push_back(std::filesystem::path(home) / ".local/share/fonts");
    if (const char* windows = std::getenv("WINDIR")) folders.push_back(std::filesystem::path(windows) / "Fonts");
    return folders;
}

/// Which font of the collection draws Han letters as the language writes them.
int collectionIndex(const std::string& language) {
    if (language == "ja") return 0;
    if (language == "ko") return 1;
    return language == "zh-Hant" ? 3 : 2;
}

/// Maps the file into memory. Returns null when it can't be read.
std::shared_ptr<const void> mapFile(const std::filesystem::path& path, size_t size) {
    // An empty file counts as unreadable too, because mmap refuses a size of 0. The mapping stays
    // valid after the descriptor is closed, and lasts until the last shared pointer to it goes.
    const int file = open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0) return nullptr;
    void* bytes = mmap(nullptr, size, PROT_READ, MAP_PRIVATE, file, 0);
    close(file);
    if (bytes == MAP_FAILED) return nullptr;
    return {bytes, [size](void* mapped) { munmap(mapped, size); }};
}

/// Returns the character to draw. The zero of Dosis has a dot and looks like an 8 when small, so its O stands in. It
/// has the Romanian ț only under its older number.
char32_t drawnAs(const FontFile& font, char32_t letter) {
    if (!font.name.starts_with("Dosis")) return letter;
    return letter == '0' ? 'O' : letter == U'ț' ? U'ţ' : letter == U'Ț' ? U'Ţ' : letter;
}

// Clusters keep the original letters. The replacement happens when they are measured or drawn, and
// in FontFile::has, so that the glyph that is looked up is the one that appears.
std::string drawnAs(const FontFile& font, std::u32string_view letters) {
    std::u32string drawn(letters);
    for (char32_t& letter : drawn) letter = drawnAs(font, letter);
    return toUtf8(drawn);
}

}  // namespace

const WritingSystem* writingSystemOf(char32_t letter) {
    // This finds the first range that starts after the letter, so only the range before it can
    // hold the letter. For U+0300 that is the Latin one that ends at U+024F, and the result is
    // null.
    auto after = std::upper_bound(std::begin(WritingSystems), std::end(WritingSystems), letter,
                                  [](char32_t c, const WritingSystem& system) { return c < system.first; });
    return after != std::begin(WritingSystems) && letter <= after[-1].last ? after - 1 : nullptr;
}

bool isMark(char32_t letter) {
    if (letter < 0x300) return false;
    // Many vowel signs of these scripts take up width, so their bidirectional type doesn't reveal
    // them as marks. Each block has 128 places: U+093F is at place 0x3F, which lies between 0x3E
    // and 0x4D, so it is a mark.
    if (letter >= 0x900 && letter < 0xD80) {  // the Indian scripts share one order
        int place = letter & 0x7F;
        return place <= 3 || place == 0x3C || (place >= 0x3E && place <= 0x4D) || (place >= 0x55 && place <= 0x57) ||
               place == 0x62 || place == 0x63;
    }
    // The three characters listed here attach to their neighbours, but the bidirectional type
    // doesn't say so.
    return letter == 0xE33 || letter == 0xEB3 || letter == 0x200D || fribidi_get_bidi_type(letter) == FRIBIDI_TYPE_NSM;
}

// Below 0x2200 the answers are remembered: 0 is not asked yet, 1 is present and -1 is absent.
// Higher letters ask the font each time, which keeps the table at 8704 entries. They need no
// drawnAs, since it replaces only letters below that limit.
bool FontFile::has(char32_t letter) {
    constexpr char32_t common = 0x2200;
    if (letter >= common) return TTF_GlyphIsProvided32(opened(*this), letter);
    if (known_.empty()) known_.resize(common);
    if (!known_[letter]) known_[letter] = TTF_GlyphIsProvided32(opened(*this), drawnAs(*this, letter)) ? 1 : -1;
    return known_[letter] > 0;
}

/// A new size clears the font's cache of glyphs, so nothing happens when it already has this one.
void FontFile::resize(float pixels, int outlineWidth) {
    // One point at 72 dots per inch is a pixel: dots instead of points allow sizes between whole pixels.
    const auto dots = unsigned(std::lround(pixels * 72));
    // A size of 20.5 gives 1476 dots per inch, and one point is a 72nd of that, so 20.5 pixels.
    if (dots != dots_) TTF_SetFontSizeDPI(opened(*this), 1, dots, dots);
    if (outlineWidth != outline_) TTF_SetFontOutline(opened(*this), outlineWidth);
    dots_ = dots;
    outline_ = outlineWidth;
}

FontLibrary::FontLibrary(const std::string& folder) {
    ready_ = TTF_Init() == 0;
    if (!ready_) SDL_Log("No text can be shown: %s", TTF_GetError());
    // A folder that doesn't exist only sets the error, and the search goes on with the next one.
    for (const auto& place : fontFolders(folder)) {
        std::error_code error;
        for (std::filesystem::recursive_directory_iterator i(place, error), end; !error && i != end; i.increment(error))
            files_.try_emplace(i->path().stem().string(), i->path());
    }
}

FontLibrary::~FontLibrary() {
    // The fonts close before TTF_Quit, and while their FontFile still holds the mapped bytes. An
    // entry is null when its font could not be opened.
    for (auto& [name, font] : fonts_)
        if (font) TTF_CloseFont(opened(*font));
    if (ready_) TTF_Quit();
}

FontFile* FontLibrary::font(const std::string& name) {
    if (!ready_) return nullptr;
    int index = name == Han ? collectionIndex(language) : 0;
    // The key includes the index, so after a change of language the Han font opens again as
    // another face beside the earlier one. The new entry is null until the font is open. If that
    // fails it stays null, so later calls return at once and the message appears only once.
    auto [place, fresh] = fonts_.try_emplace(name + (index ? "#" + std::to_string(index) : ""));
    std::unique_ptr<FontFile>& font = place->second;
    if (!fresh) return font.get();

    // FreeType reads a few bytes for each glyph, and a system call for each would take long.
    std::shared_ptr<const void> bytes;
    TTF_Font* handle = nullptr;
    if (auto file = files_.find(name); file != files_.end()) {
        std::error_code error;
        const size_t size = std::filesystem::file_size(file->second, error);
        if (!error) bytes = mapFile(file->second, size);
        // The stream reads straight from the mapping, so the bytes must live as long as the
        // handle, and the FontFile keeps both. The 1 lets SDL_ttf close the stream.
        if (bytes)
            handle = TTF_OpenFontIndexRW(SDL_RWFromConstMem(bytes.get(), int(size)), 1, int(MeasuringSize), index);
    }
    if (!handle) {
        SDL_Log("The font %s is missing; another one takes its place", name.c_str());
        return nullptr;
    }
    TTF_SetFontHinting(handle, TTF_HINTING_LIGHT_SUBPIXEL);
    font = std::make_unique<FontFile>();
    font->name = name;
    // The new entry is already counted, so numbers start at 1. A font that failed leaves a gap,
    // but no two fonts get the same number, which the keys in cluster() rely on.
    font->number = int(fonts_.size());
    font->bytes = std::move(bytes);
    font->handle = handle;
    font->ascent = std::min(float(TTF_FontAscent(handle)) / MeasuringSize, HighestAscent);
    font->descent = std::min(float(-TTF_FontDescent(handle)) / MeasuringSize, DeepestDescent);
    // The difference between two spaces and one is the pure advance of a space. picture()
    // subtracts it again from the position of the ink.
    int one = 0, two = 0;
    TTF_SizeUTF8(handle, " ", &one, nullptr);
    TTF_SizeUTF8(handle, "  ", &two, nullptr);
    font->space = float(two - one) / MeasuringSize;
    return font.get();
}

FontFile* FontLibrary::fontFor(char32_t letter, const WritingSystem* system, FontFile* usual) {
    if (usual && usual->has(letter)) return usual;
    FontFile* own = system ? font(system->font) : nullptr;
    if (own && own->has(letter)) return own;
    for (const char* name : Others)
        if (FontFile* other = font(name); other && other->has(letter)) return other;
    // No font has the letter, so the text's own font draws its sign for a missing glyph. The
    // result is null only when neither that font nor the writing system's could be had.
    return usual ? usual : own;
}

void FontLibrary::use(FontFile& font, float size, int outline, const WritingSystem* system, bool rightToLeft) {
    font.resize(size, outline);
    TTF_SetFontScriptName(opened(font), system ? system->tag : "Latn");
    TTF_SetFontDirection(opened(font), rightToLeft ? TTF_DIRECTION_RTL : TTF_DIRECTION_LTR);
}

float FontLibrary::measure(FontFile& font, std::u32string_view letters, const WritingSystem* system, bool rightToLeft) {
    // Measuring between spaces gives the advance instead of the ink bounds, which may be wider.
    use(font, MeasuringSize, 0, system, rightToLeft);
    // If two spaces take 128 pixels and the letters between them make it 300, the advance is 172 /
    // 256, about .67 of the font's size.
    int width = 0, spaces = 0;
    TTF_SizeUTF8(opened(font), (" " + drawnAs(font, letters) + " ").c_str(), &width, nullptr);
    TTF_SizeUTF8(opened(font), "  ", &spaces, nullptr);
    return float(width - spaces) / MeasuringSize;
}

SharedCluster FontLibrary::cluster(FontFile& font, std::u32string_view letters, const WritingSystem* system,
                                   bool rightToLeft) {
    // The same letters differ by font and direction: font 3 gives 6 from left to right and 7 from
    // right to left. A single letter shares a 64-bit key with this number, which avoids building a
    // string, and longer clusters have it appended.
    const auto where = char32_t(font.number * 2 + rightToLeft);
    SharedCluster& known = letters.size() == 1 ? letters_.findOrAdd(uint64_t(where) << 32 | letters[0]).first
                                               : words_.findOrAdd(std::u32string(letters) + where).first;
    // The reference points into the table, so the new cluster is stored by this assignment. Its
    // number is unique in this library, because kerning() builds its keys from it.
    if (!known)
        known = std::make_shared<Cluster>(Cluster{&font, std::u32string(letters), system, rightToLeft,
                                                  measure(font, letters, system, rightToLeft), ++lastNumber_});
    return known;
}

float FontLibrary::kerning(const Cluster& a, const Cluster& b) {
    auto joined = [](const Cluster& cluster) {
        return cluster.rightToLeft || (cluster.system && cluster.system->joined);
    };
    // Only a pair from one font can be measured as one text. Joined scripts and text from right to
    // left get no kerning here.
    if (a.font != b.font || joined(a) || joined(b)) return 0;
    const auto [kerning, isNew] = kerning_.findOrAdd(uint64_t(a.number) << 32 | b.number);
    // Advances of .6 and .5 with a joint width of 1.05 give -.05. The order of the pair is part of
    // the key, since AV and VA may differ.
    if (isNew)
        kerning =
            measure(*a.font, a.letters + b.letters, b.system ? b.system : a.system, false) - a.advance - b.advance;
    return kerning;
}

namespace {

/// Returns how far letters may reach out of their line, as a part of the font's size. A pile of accents must not cover
/// the lines above and below.
float outsideLine(std::u32string_view letters) {
    constexpr float UsualMarks = .25f;
    constexpr ptrdiff_t MostOnLetter = 3;
    const ptrdiff_t marks = std::ranges::count_if(letters, isMark);
    // One letter with three marks keeps the allowance, and a fourth mark takes it away. Marks
    // without a letter get none.
    return marks > MostOnLetter * (std::ssize(letters) - marks) ? 0 : UsualMarks;
}

}  // namespace

ClusterBitmap FontLibrary::picture(const Cluster& cluster, float size, int outline) {
    // A leading space puts the pen's origin at a known position, however far the ink reaches to the left.
    use(*cluster.font, size, outline, cluster.system, cluster.rightToLeft);
    // In text from right to left, the space at the end of the string is the one that appears on
    // the left.
    std::string letters = drawnAs(*cluster.font, cluster.letters);
    SDL_Surface* drawn = TTF_RenderUTF8_Blended(
        opened(*cluster.font), (cluster.rightToLeft ? letters + " " : " " + letters).c_str(), {255, 255, 255, 255});
    if (!drawn) return {};
    auto alpha = [&](int x, int y) {
        return static_cast<const uint32_t*>(drawn->pixels)[y * (drawn->pitch / 4) + x] >> 24;
    };
    // The bounds start inverted, and right and bottom are exclusive. A cluster without ink, such
    // as a space, leaves them inverted and gets a picture without pixels.
    int left = drawn->w, right = 0, top = drawn->h, bottom = 0;
    for (int y = 0; y < drawn->h; y++)
        for (int x = 0; x < drawn->w; x++)
            if (alpha(x, y)) {
                left = std::min(left, x), right = std::max(right, x + 1);
                top = std::min(top, y), bottom = std::max(bottom, y + 1);
            }
    ClusterBitmap picture;
    if (left < right) {
        // SDL_ttf counts the outline twice in the ascent, and moves all down when a letter rises above it.
        int raised = top == 0 ? drawn->h - TTF_FontHeight(opened(*cluster.font)) - 2 * outline : 0;
        int baseline = TTF_FontAscent(opened(*cluster.font)) - outline + raised;
        const float outside = outsideLine(cluster.letters);
        // At size 100, with an ascent of 1 and .25 for marks, rows more than 125 above the
        // baseline are cut off. The outer min keeps top from passing bottom, which the clamp below
        // needs as its lower limit.
        top = std::min(bottom, std::max(top, baseline - int((cluster.font->ascent + outside) * size)));
        bottom = std::clamp(baseline + int((cluster.font->descent + outside) * size), top, bottom);
        constexpr int border = 1;  // keeps the edges of rotated glyphs smooth
        picture.width = right - left + 2 * border, picture.height = bottom - top + 2 * border;
        // This leads from the pen's origin on the baseline to the picture's upper left corner, y
        // down. Ink that starts at 30, with an outline of 2 and a space 10 wide, gives 30 - 1 - 2
        // - 10 = 17.
        picture.offset = {float(left - border - outline) - cluster.font->space * size, float(top - border - baseline)};
        // The new bytes are zero, which leaves the border transparent.
        picture.pixels.resize(size_t(picture.width) * picture.height * 4);
        for (int y = top; y < bottom; y++) {
            auto to = picture.pixels.begin() + (size_t(y - top + border) * picture.width + border) * 4;
            // The same value in all four bytes is white premultiplied by its alpha, so a tint can
            // colour it later.
            for (int x = left; x < right; x++) to = std::fill_n(to, 4, uint8_t(alpha(x, y)));
        }
    }
    SDL_FreeSurface(drawn);
    return picture;
}

}  // namespace engine
