// Writes numbers, percentages, dates and countries as the player's language does. Its digits are always 0 to 9.
#pragma once
#include <string>
#include <string_view>

#include "core/vantorel.h"
#include "engine/base/date.h"

namespace vantorel {

/// Returns "12,500", or "0.50" for two decimals.
std::string shownNumber(double number, int decimals = 0);
/// Returns "12.5%" for .125.
std::string shownPercent(double part, int mostDecimals = 1);
/// Returns "12/26/2026" in the United States' order or another one.
std::string shownDate(const Date&);
/// Translates the English name of a country, as profiles hold it.
std::string shownCountry(const std::string& englishName);
/// Returns the text with a capital. Many languages write the name of a day small, but not at the start of a line.
std::string withCapital(std::string_view text);

}  // namespace vantorel
