/*
 * Maps each ColourRow to its shades and builds the picture names that ask for a swap between two
 * rows. The table and the names both take their row names from nameOf, so a swap written in a
 * picture name and the lookup in outlineOf refer to the same entries.
 */
#include "ui/colour_row.h"

#include "core/game_utilities.h"
#include "engine/draw/named_colours.h"

namespace vantorel {
namespace {

// The order within a row matters, since outlineOf takes the last shade. Shades may repeat, as in
// DeepBlue and Rubber, to keep the count at five.
const NamedColours Rows[] = {
    {nameOf(ColourRow::Violet), {"C3A6FF", "8F63F2", "6B3FD6", "4E2AA8", "2E1A66"}},
    {nameOf(ColourRow::Coral), {"FF8468", "F4574A", "D63A40", "A8243A", "6E1628"}},
    {nameOf(ColourRow::Teal), {"6FE6D8", "22B8B2", "0F8A94", "0B6F80", "0C3F4C"}},
    {nameOf(ColourRow::Green), {"B4EE52", "6CCB2E", "55B729", "338F25", "1C5420"}},
    {nameOf(ColourRow::Gold), {"FFF08A", "FFC926", "FFA51C", "D9780E", "7A3310"}},
    {nameOf(ColourRow::Red), {"FF8A82", "FF4660", "D61D46", "8E0F38", "6E1228"}},
    {nameOf(ColourRow::Blue), {"CFF8FF", "7FE0FF", "39B8F2", "1F86DC", "16357E"}},
    {nameOf(ColourRow::Paper), {"FFFFFF", "FFF3DA", "FADDAE", "D9A468", "A9552A"}},
    {nameOf(ColourRow::DeepBlue), {"7FE0FF", "39B8F2", "1F86DC", "1F86DC", "16357E"}},
    {nameOf(ColourRow::Wood), {"FFC57A", "F5AA57", "D9823A", "A9552A", "5E2A1C"}},
    {nameOf(ColourRow::Steel), {"FFFFFF", "D3E0E8", "93A9BA", "5F7186", "3B3350"}},
    {nameOf(ColourRow::Rubber), {"A79FC6", "4C4468", "3B3350", "2E2540", "2E2540"}},
    {nameOf(ColourRow::Berry), {"FFB3D1", "FF7DB0", "F2568F", "D93A78", "8E1F4E"}},
    {nameOf(ColourRow::Citrus), {"FFC070", "FF9130", "E86A14", "B04A0E", "7A2E10"}},
};

}  // namespace

// Asking for the row the picture is drawn in gives the plain name. For "icon" drawn in Red, Gold
// gives "icon|Red>Gold" and Red gives "icon".
PictureName inColours(const std::string& picture, ColourRow row, ColourRow drawnIn) {
    return row == drawnIn ? picture : picture + "|" + nameOf(drawnIn) + ">" + nameOf(row);
}

// Needs an entry in Rows for the given row. Violet gives 2E1A66.
Colour outlineOf(ColourRow row) { return GameUtilities::HexToColor(NamedColours::find(nameOf(row))->back()); }

}  // namespace vantorel
