// How a level and its rules are called and drawn, on panels and on the board.
#pragma once
#include <string>

#include "core/session/always_alive_script.h"
#include "engine/assets/picture_name.h"
#include "leveldata/level_config.h"

namespace vantorel {

PictureName pictureOf(LevelTarget);
PictureName pictureOf(MainConstraint);
PictureName pictureOf(SpecialConstraint);  // none without a rule

// In English.
const char* nameOfTarget(LevelTarget);
const char* nameOfConstraint(MainConstraint);
const char* ruleOf(SpecialConstraint);

std::string amountOf(MainConstraint, int value);  // "1:05", or customers
/// "Level : 12 - 2", in the player's language.
std::string levelHeader(const LevelChoice&);

}  // namespace vantorel
