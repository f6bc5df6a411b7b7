// Moves the player's progress to another level, for the import of an old save and for testers.
#pragma once

namespace vantorel {

/// Makes it the highest unlocked level. It wins the levels on the way up to their keys, and collects those; on the way
/// back it takes them away. All is stored in this frame. A level beyond the last one counts as the last.
void JumpToLevel(int level);

/// Stores which level and truck the player has reached. The keys and stars are the caller's task.
void storeReachedLevel(int level);

/// Imports the progress of an old release. Call it before the first scene opens.
void SetupOldUserProgress();

}  // namespace vantorel
