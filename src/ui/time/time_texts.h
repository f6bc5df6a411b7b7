// Writes lengths of time in the player's language.
#pragma once
#include <string>

#include "core/vantorel.h"

namespace vantorel {

/// Returns "30 min".
std::string minutesText(int minutes);

/// Makes countdowns and the amounts of rewards translate their units.
void provideTimeUnits();

}  // namespace vantorel
