#pragma once
#include <filesystem>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "core/vantorel.h"

namespace vantorel {

/// state<SaveDamage>(): what the commands `damage`, `block`, `wipe`, `use_save` and `old_save` have asked for. It is
/// applied between two runs, because a running game would write the files again.
struct SaveDamage {
    std::vector<std::string> overwritten, blocked;  // file names
    bool wiped = false;
    std::filesystem::path replacement;              // a folder with another save; empty: none
    std::map<std::string, std::string> oldEntries;  // of an old release's save, which replaces this one

    void applyTo(const std::filesystem::path& saveFolder) const;
};

/// state<NextPlayer>(): whom the command `player` has chosen for the next run.
struct NextPlayer {
    std::optional<std::string> name;
};

/// Registers the script commands of the playtest module.
void addPlaytestCommands();

}  // namespace vantorel
