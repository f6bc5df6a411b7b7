/*
 * Registers rows of colours in one map, built on first use so that NamedColours objects at file
 * scope elsewhere can register in whatever order they are initialised; a repeated name replaces
 * the earlier row.
 */
#include "engine/draw/named_colours.h"

#include <map>
#include <utility>

namespace engine {
namespace {

std::map<std::string, NamedColours::List>& rows() {
    static std::map<std::string, NamedColours::List> all;
    return all;
}

}  // namespace

NamedColours::NamedColours(const std::string& name, List colours) { rows()[name] = std::move(colours); }

const NamedColours::List* NamedColours::find(const std::string& name) {
    const auto found = rows().find(name);
    return found == rows().end() ? nullptr : &found->second;
}

}  // namespace engine
