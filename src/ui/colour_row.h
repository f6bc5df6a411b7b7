// The colour rows of the game's pictures. A row has five colours, from light to outline, so a picture drawn in one row
// can be shown in another, by its name or by code:
//
//     <Image picture="button_event|Violet>Teal"/>
//     image.picture = inColours("button_event", ColourRow::Teal);
#pragma once
#include <string>

#include "core/vantorel.h"
#include "engine/assets/picture_name.h"
#include "engine/base/math.h"
#include "engine/data/describe.h"

namespace vantorel {

ENUM(ColourRow, Violet, Coral, Teal, Green, Gold, Red, Blue, Paper, DeepBlue, Wood, Steel, Rubber, Berry, Citrus)

/// Returns the picture with the colours of the row `drawnIn` replaced.
PictureName inColours(const std::string& picture, ColourRow, ColourRow drawnIn = ColourRow::Violet);
/// Returns the row's darkest colour, which outlines white text on it.
Colour outlineOf(ColourRow);

}  // namespace vantorel
