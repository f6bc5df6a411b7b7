// Connects the game to the user's desktop: notifications, the entry in the menu of programs, and a start at login.
#pragma once

namespace vantorel {

/// Only the game in a window calls it. Scripts and tests leave the user's folders alone.
void provideDesktopServices();

}  // namespace vantorel
