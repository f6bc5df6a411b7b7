// Lets a test run several games without scenes in one process, such as two devices of a player.
#pragma once

namespace engine {

class Game;

/// Makes game() and state() refer to this game, and returns the one that they referred to. Call it between frames.
/// A Game is constructed while none is current, and must be current while it steps and when it is destroyed.
/// The newest game counts the errors of all.
Game* makeCurrent(Game*);

}  // namespace engine
