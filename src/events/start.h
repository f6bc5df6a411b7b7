#pragma once

namespace vantorel {

/// Brings the timed features to the main screen.
void startEvents();

}  // namespace vantorel
