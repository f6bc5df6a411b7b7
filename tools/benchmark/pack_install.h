// Times the frames of the map in a real window while a pack is downloaded from a folder, checked and mounted.
#pragma once

/// Prints the median and the longest frame without a download, during a first download and during an update.
void timePackInstall(int megabytes);
