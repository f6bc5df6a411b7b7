#pragma once

namespace vantorel {

/// Registers the progression module's services and listeners.
void startProgression();

}  // namespace vantorel
