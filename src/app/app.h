// Plugs the rooms together.
#pragma once
#include "engine/scene/game.h"

/// Where this build finds its pictures, scenes and sounds.
engine::GameOptions gameOptions();

/// Lets the rooms join the run and opens the first scene.
void startGame();
