#pragma once

namespace vantorel {

/// Tells the loading screen and the back key of the running level.
void startLevelPlay();

}  // namespace vantorel
