#pragma once
#include <filesystem>
#include <string>
#include <vector>

#include "core/vantorel.h"

namespace vantorel {

/// state<SaveDamage>(): what the commands `damage` and `block` have asked for. It is applied between two runs, because
/// a running game would write the files again.
struct SaveDamage {
    std::vector<std::string> overwritten, blocked;  // file names

    void applyTo(const std::filesystem::path& saveFolder) const;
};

/// Registers the script commands of the playtest module.
void addPlaytestCommands();

}  // namespace vantorel
