// Decides what the cook can usefully do at one row of plates.
#pragma once
#include <string>
#include <vector>

#include "kitchens/recipes.h"

namespace vantorel {

/// The object to tap for each kind of move; null when the move isn't possible or isn't needed.
struct CookMoves {
    Object *serve = nullptr, *top = nullptr, *plate = nullptr, *cook = nullptr, *throwAway = nullptr;
};

/// `wanted` lists the ordered dishes, the most urgent first. With `cooksAhead`, one more portion is made for the next
/// customer.
CookMoves planMoves(const CookingPlace&, const std::vector<std::string>& wanted, bool cooksAhead);

}  // namespace vantorel
