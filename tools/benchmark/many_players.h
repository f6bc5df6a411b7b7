#pragma once

/// Loads the players of a store with 20,000 players and 1,000 teams, and then lets an unranked stranger win a level.
/// Prints the times and how many documents were read. Returns false if more than the expected ones were, or if the
/// stranger's win has reached the game.
bool timeManyPlayers();
