// Finds the texts that players read in the code, scenes, templates and data files. docs/texts.md has the rules.
#pragma once
#include <string>
#include <vector>

#include "tables.h"

namespace language {

struct Use {
    std::string text;
    std::string location;  // the file, and the line when it is known
    fs::path folder;       // whose tables get the text when it is new; empty when the file belongs to no module
};

struct Scan {
    std::vector<Use> uses;
    std::vector<std::string> errors;
};

Scan scanProject();

}  // namespace language
