/*
 * Splits the pictures into groups of at most twelve and draws each group into one PNG file. Each
 * picture is loaded only while it is drawn, apart from the first of a sheet, which also sets the
 * height of all its cells. Any failure of the image or font library ends the work with an
 * exception, and sheets already written remain.
 */
#include "playtest/gallery/contact_sheets.h"

#include <SDL_image.h>
#include <SDL_ttf.h>

#include <algorithm>
#include <memory>
#include <span>
#include <stdexcept>

#include "engine/draw/font_library.h"

namespace vantorel {
namespace fs = std::filesystem;
namespace {

constexpr int Columns = 3, Rows = 4;
constexpr int CellWidth = 808, Gap = 8, LabelHeight = 32, LabelSize = 22;  // pixels

using Surface = std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)>;

[[noreturn]] void fail() { throw std::runtime_error(std::string("cannot make a contact sheet: ") + SDL_GetError()); }

// Takes over the surface and frees it later. Null, which SDL returns on failure, becomes an
// exception, so callers needn't check.
Surface own(SDL_Surface* surface) {
    if (!surface) fail();
    return {surface, SDL_FreeSurface};
}

Surface load(const fs::path& file) {
    // The same pixel format as the sheet's, because SDL_SoftStretchLinear doesn't convert between
    // formats.
    return own(SDL_ConvertSurfaceFormat(own(IMG_Load(file.c_str())).get(), SDL_PIXELFORMAT_RGB888, 0));
}

void writeSheet(std::span<const fs::path> pictures, TTF_Font* font, const fs::path& file) {
    const Surface first = load(pictures.front());
    // The rows are rounded up: 7 pictures need (7 + 2) / 3 = 3. Multiplying before dividing keeps
    // the height from being cut to a multiple of the width.
    const int height = CellWidth * first->h / first->w, rows = (int(pictures.size()) + Columns - 1) / Columns;
    const Surface sheet = own(SDL_CreateRGBSurfaceWithFormat(
        0, Columns * (CellWidth + Gap) - Gap, rows * (LabelHeight + height), 32, SDL_PIXELFORMAT_RGB888));
    int index = 0;
    for (const fs::path& picture : pictures) {
        // Picture 4 is in column 1 of row 1, so x is 816 and y is one label and one picture
        // height.
        const int x = index % Columns * (CellWidth + Gap), y = index / Columns * (LabelHeight + height);
        // A blit uses only the position of its target, so the label's size can stay zero, while
        // the cell's size sets the scaling.
        SDL_Rect labelArea{x + Gap, y + 2, 0, 0}, cell{x, y + LabelHeight, CellWidth, height};
        const Surface label = own(TTF_RenderUTF8_Blended(font, picture.stem().c_str(), {255, 255, 255, 255}));
        if (SDL_BlitSurface(label.get(), nullptr, sheet.get(), &labelArea) != 0 ||
            SDL_SoftStretchLinear(load(picture).get(), nullptr, sheet.get(), &cell) != 0)
            fail();
        index++;
    }
    if (IMG_SavePNG(sheet.get(), file.c_str()) != 0) fail();
}

}  // namespace

int writeContactSheets(const std::vector<fs::path>& pictures, const fs::path& folder) {
    engine::FontLibrary fonts("");
    const engine::FontFile* file = fonts.font("Quicksand-Bold");
    TTF_Font* font = file ? static_cast<TTF_Font*>(file->handle) : nullptr;
    if (!font || TTF_SetFontSize(font, LabelSize) != 0) fail();

    int sheets = 0;
    for (std::span<const fs::path> left = pictures; !left.empty();) {
        // Thirty pictures make sheets of 12, 12 and 6.
        const size_t count = std::min(left.size(), size_t(Columns) * Rows);
        sheets++;
        const std::string name = (sheets < 10 ? "sheet-0" : "sheet-") + std::to_string(sheets) + ".png";
        writeSheet(left.first(count), font, folder / name);
        left = left.subspan(count);
    }
    return sheets;
}

}  // namespace vantorel
