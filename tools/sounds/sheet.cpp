/*
 * Paints sounds as tiles on one SDL surface, eight to a row. The constructor makes the surface and
 * fills it with the darkest colour, draw adds one tile, and save writes what has been drawn so
 * far. draw doesn't clear its tile, so using a number twice would mix two waveforms and names.
 * Colours are given as strengths from 0 to 15.
 */
#include "sheet.h"

#include <SDL_image.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <map>
#include <stdexcept>

#include "measurements.h"

namespace sounds {
namespace {

constexpr int columns = 8, tileWidth = 212, tileHeight = 150, inner = tileWidth - 8;
// waveTop is the middle line of the waveform, which reaches 14 rows up and down, to row 43. The
// spectrogram fills rows 46 to 145 of 150.
constexpr int waveTop = 29, waveHeight = 14, spectrumTop = 46, spectrumHeight = 100;

/// Five rows of three dots, each row a digit whose bits are the dots.
const std::map<char, const char*> glyphs{
    {'0', "75557"}, {'1', "26227"}, {'2', "61247"}, {'3', "61216"}, {'4', "55711"}, {'5', "74616"}, {'6', "34652"},
    {'7', "71122"}, {'8', "25252"}, {'9', "25316"}, {'a', "25755"}, {'b', "65656"}, {'c', "34443"}, {'d', "65556"},
    {'e', "74647"}, {'f', "74644"}, {'g', "34553"}, {'h', "55755"}, {'i', "72227"}, {'j', "11152"}, {'k', "55655"},
    {'l', "44447"}, {'m', "57755"}, {'n', "65555"}, {'o', "25552"}, {'p', "65644"}, {'q', "25563"}, {'r', "65655"},
    {'s', "34216"}, {'t', "72222"}, {'u', "55557"}, {'v', "55552"}, {'w', "55775"}, {'x', "55255"}, {'y', "55222"},
    {'z', "71247"}, {'_', "00007"}, {'.', "00002"}};

// The strength must not exceed 15, where red and green reach 255, the most that a byte holds.
uint32_t colour(const SDL_Surface* surface, int strength) {  // from night blue over coral to white
    double t = strength / 15., glow = std::pow(t, 6);
    return SDL_MapRGB(surface->format, uint8_t(25 + 230 * std::min(1., t * 1.5)), uint8_t(20 + 235 * t * t),
                      uint8_t(std::min(255., 60 + 60 * std::sin(t * 3.1) + 190 * glow)));
}

}  // namespace

// Rounds the rows up: 9 tiles need (9 + 7) / 8 = 2.
Sheet::Sheet(int tiles)
    : surface_(SDL_CreateRGBSurfaceWithFormat(0, tileWidth * columns, tileHeight * ((tiles + columns - 1) / columns),
                                              32, SDL_PIXELFORMAT_RGB888)) {
    if (!surface_) throw std::runtime_error(SDL_GetError());
    SDL_FillRect(surface_, nullptr, colour(surface_, 0));
}

Sheet::~Sheet() { SDL_FreeSurface(surface_); }

void Sheet::dot(int x, int y, int strength) {
    SDL_Rect pixel{x, y, 1, 1};
    SDL_FillRect(surface_, &pixel, colour(surface_, strength));
}

void Sheet::write(int x, int y, const std::string& text) {
    for (char c : text) {
        // A character without a glyph, such as a capital, leaves a gap. The highest bit is the
        // left dot: the 6 in "26227" is 110, the left and middle dots.
        if (auto glyph = glyphs.find(c); glyph != glyphs.end())
            for (int row = 0; row < 5; row++)
                for (int column = 0; column < 3; column++)
                    if ((glyph->second[row] - '0') >> (2 - column) & 1) {
                        SDL_Rect square{x + column * 2, y + row * 2, 2, 2};
                        SDL_FillRect(surface_, &square, colour(surface_, 15));
                    }
        x += 8;
    }
}

void Sheet::draw(int tile, const std::string& name, const Audio& audio) {
    const int left = tile % columns * tileWidth, top = tile / columns * tileHeight;
    char length[16];
    std::snprintf(length, sizeof length, "%.2fs", audio.seconds());
    write(left + 2, top + 2, name.substr(0, inner / 8));
    write(left + inner - 8 * int(std::string(length).size()), top + 15, length);

    const std::vector<float> samples = toMono(audio);
    // Sounds under .3 seconds keep the scale of .3 seconds and leave the right side empty. The
    // audio must not be silent, since its peak is a divisor.
    const double span = std::max(double(samples.size()), .3 * sampleRate) / inner, scale = waveHeight / audio.peak();
    std::array<std::vector<double>, inner> strengths;
    // The colours depend on the loudest bin of the whole sound, so the spectra are kept and drawn
    // in a second loop.
    double loudest = 1e-9;
    for (int x = 0; x < inner; x++) {
        strengths[size_t(x)] = spectrum(samples, long((x + .5) * span));
        for (double strength : strengths[size_t(x)]) loudest = std::max(loudest, strength);
        float lowest = 0, highest = 0;
        for (size_t i = size_t(x * span); i < std::min(samples.size(), size_t((x + 1) * span)); i++) {
            lowest = std::min(lowest, samples[i]);
            highest = std::max(highest, samples[i]);
        }
        for (int y = int(-highest * scale); y <= int(-lowest * scale); y++) dot(left + x, top + waveTop + y, 10);
    }
    auto binOf = [](int y) {
        // The rows are spaced by ratio, from 80 Hz at the bottom to 80 * 200 = 16000 Hz at the
        // top. draw also reads the bin above, so half the sampleRate must be higher than that.
        return 80 * std::pow(200, (spectrumHeight - 1 - y) / (spectrumHeight - 1.)) / sampleRate * spectrumWindow;
    };
    for (int x = 0; x < inner; x++)
        for (int y = 0; y < spectrumHeight; y++) {
            double bin = binOf(y), part = bin - std::floor(bin);
            const auto& column = strengths[size_t(x)];
            double strength = column[size_t(bin)] * (1 - part) + column[size_t(bin) + 1] * part;
            // One step is 4 dB: the loudest bin gets 15, one 20 dB below it 10, and from 60 dB
            // down 0. The 1e-12 keeps the logarithm of silence finite.
            int shown = std::clamp(int(15 + 10 * std::log10(strength / loudest + 1e-12) / 4), 0, 15);
            bool mark = x % 10 == 0 && (y == 52 || y == 22);  // 1 and 5 kHz
            dot(left + x, top + spectrumTop + y, mark ? 12 : shown);
        }
}

void Sheet::save(const std::filesystem::path& png) const {
    if (IMG_SavePNG(surface_, png.c_str()) != 0) throw std::runtime_error("can't write " + png.string());
}

}  // namespace sounds
