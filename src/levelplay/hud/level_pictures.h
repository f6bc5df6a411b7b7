// How the level's rules are called and drawn, in the intro and on the board.
#pragma once
#include "engine/picture_name.h"
#include "leveldata/level_config.h"

namespace vantorel {

PictureName pictureOf(LevelTarget);
PictureName pictureOf(MainConstraint);
PictureName pictureOf(SpecialConstraint);  // none without a rule

// In English.
const char* nameOfTarget(LevelTarget);
const char* nameOfConstraint(MainConstraint);
const char* ruleOf(SpecialConstraint);

}  // namespace vantorel
