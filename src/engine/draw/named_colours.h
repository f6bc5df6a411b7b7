// Names a row of colours for the whole program, so that a picture's name can replace all of them at once, as in
// "panel_popup|Coral>Violet". All rows list their colours in the same order.
//
//     const NamedColours Coral("Coral", {"FF8468", "F4574A", "D63A40", "A8243A", "6E1628"});
#pragma once
#include <string>
#include <vector>

namespace engine {

class NamedColours {
public:
    using List = std::vector<std::string>;

    NamedColours(const std::string& name, List colours);
    /// Returns null for an unknown name.
    static const List* find(const std::string& name);
};

}  // namespace engine
