// Compares this game's version with the one that the content server names in version.json.
#pragma once
#include <string>

#include "core/services/game_updates.h"

namespace vantorel {

/// True for 1.10.0 and 1.9.3. Throws std::invalid_argument unless both are numbers separated by dots.
bool isNewerVersion(const std::string& version, const std::string& than);

class PublishedVersion : public GameUpdates {
public:
    static constexpr const char* FileName = "version.json";  // the build writes its own version into this file
    Answer<UpdateState> find() override;
};

}  // namespace vantorel
