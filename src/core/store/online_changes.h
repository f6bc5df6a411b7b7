// What MyDB counts for the cloud save while the player is signed in and online.
#pragma once
#include "core/store/save_key.h"

namespace vantorel {

/// Appended to a stock's key, for the amount spent since the cloud save last included the balance. Another device may
/// write first, and its balance knows nothing of it.
SAVE_KEYS(SpentSinceLastWrite)

}  // namespace vantorel
