// Times how long the map takes to load.
#pragma once

/// Prints how long the map takes to load as it is, with more closed popups, and when these are built with the map.
void timeMapLoad(int extraPopups);

/// Prints how long an arrival on the map takes until its events are set up, with the game's events and with one for
/// every row of the calendar.
void timeArrivals();
