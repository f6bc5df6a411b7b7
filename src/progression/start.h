#pragma once

namespace vantorel {

/// Lets levels end, and lives come back.
void startProgression();

}  // namespace vantorel
