// Connects the modules into one game.
#pragma once
#include "engine/scene/game.h"

/// Returns options with the paths of this build's assets and sounds.
engine::GameOptions gameOptions();

/// Registers each module's services and listeners, and opens the first scene.
void startGame();
