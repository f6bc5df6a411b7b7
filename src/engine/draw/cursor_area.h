// Finds the place of a cursor in a text.
#pragma once
#include <string>

#include "engine/draw/text.h"

namespace engine {

/// Returns the place of the cursor before this letter, or after the last one: a line from the top of the letters to
/// their bottom, measured from the upper left corner of the box, y down.
Box cursorArea(Fonts&, const std::string& text, const TextStyle&, Vec2 box, size_t letter);

/// Returns whether most letters belong to a script that runs from right to left.
bool runsToTheLeft(const std::u32string& letters);

}  // namespace engine
