// Times the map at level 100 with the buttons of all events that run, in a real window.
#pragma once

/// Prints the Meter's result.
void timeBusyMap();
