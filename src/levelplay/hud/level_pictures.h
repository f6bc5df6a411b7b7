// The names and icons of targets and constraints, for popups and the board.
#pragma once
#include <string>

#include "core/session/always_alive_script.h"
#include "engine/assets/picture_name.h"
#include "leveldata/level_config.h"

namespace vantorel {

PictureName pictureOf(LevelTarget);
PictureName pictureOf(MainConstraint);
PictureName pictureOf(SpecialConstraint);  // empty for NO_CONSTRAINT

// These return English texts. Translate them where they are shown.
const char* nameOfTarget(LevelTarget);
const char* nameOfConstraint(MainConstraint);
const char* ruleOf(SpecialConstraint);

/// Returns a heading such as "Level : 12 - 2" in the player's language, "Round 7" for a bonus round, or "Level : 5"
/// for an event's level.
std::string levelHeader(const LevelChoice&);

}  // namespace vantorel
