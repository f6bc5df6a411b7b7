#pragma once

namespace vantorel {

/// Registers the services that add timed events to the main screen.
void startEvents();

}  // namespace vantorel
