// The checks that import_content runs before it publishes a file. Each throws a DataError that names the place.
#pragma once
#include <functional>
#include <string>

#include "core/vantorel.h"
#include "engine/data/data.h"

namespace vantorel {

/// Runs the check, and puts the place in front of its error.
void at(const std::string& place, const std::function<void()>& check);

/// Refuses a tuning or level targets file that the game can't parse, or that has a value which the game would ignore.
/// `name` is the file's name without its extension, such as "T1_TruckData".
void checkTuning(const std::string& name, const Data& file);

}  // namespace vantorel
