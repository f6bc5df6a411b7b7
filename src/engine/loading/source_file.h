// Lets a component know which file it came from.
#pragma once
#include <string>

namespace engine {

/// A second base class for components. The scene builder fills it in before the component wakes.
struct KnowsSourceFile {
    /// The file that first names the component: "templates/ui/quit.xml". Empty for a component added by code.
    std::string sourceFile;
};

}  // namespace engine
