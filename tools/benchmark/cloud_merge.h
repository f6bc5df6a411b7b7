#pragma once

/// Prints the longest frame of a sync that brings a save with every truck complete to a new device. Returns whether
/// that is within the limit.
bool timeCloudMerge();
