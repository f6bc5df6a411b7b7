// Writes lengths of time in the player's language.
#pragma once
#include <string>

#include "core/vantorel.h"

namespace vantorel {

/// Returns "30 min".
std::string minutesText(int minutes);

/// Makes BaseTimer translate its units.
void provideTimeUnits();

}  // namespace vantorel
