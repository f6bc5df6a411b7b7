#include "ui/colour_row.h"

#include <array>

#include "core/game_utilities.h"

namespace vantorel {
namespace {

using Colours = std::array<const char*, 5>;

constexpr Colours coloursOf(ColourRow row) {
    switch (row) {
        case ColourRow::Violet:
            return {"C3A6FF", "8F63F2", "6B3FD6", "4E2AA8", "2E1A66"};
        case ColourRow::Coral:
            return {"FF8468", "F4574A", "D63A40", "A8243A", "6E1628"};
        case ColourRow::Teal:
            return {"6FE6D8", "22B8B2", "0F8A94", "0B6F80", "0C3F4C"};
        case ColourRow::Green:
            return {"B4EE52", "6CCB2E", "55B729", "338F25", "1C5420"};
        case ColourRow::Gold:
            return {"FFF08A", "FFC926", "FFA51C", "D9780E", "7A3310"};
        case ColourRow::Red:
            return {"FF8A82", "FF4660", "D61D46", "8E0F38", "6E1228"};
        case ColourRow::Blue:
            return {"CFF8FF", "7FE0FF", "39B8F2", "1F86DC", "16357E"};
        case ColourRow::Paper:
            return {"FFFFFF", "FFF3DA", "FADDAE", "D9A468", "A9552A"};
    }
    return {};
}

}  // namespace

PictureName inColours(const std::string& picture, ColourRow row, ColourRow drawnIn) {
    if (row == drawnIn) return picture;
    const Colours from = coloursOf(drawnIn), to = coloursOf(row);
    std::string name = picture;
    for (size_t i = 0; i < from.size(); i++) name += std::string(i == 0 ? "|" : ",") + from[i] + ">" + to[i];
    return name;
}

Colour outlineOf(ColourRow row) { return GameUtilities::HexToColor(coloursOf(row).back()); }

}  // namespace vantorel
