#pragma once

namespace vantorel {

/// Sets up the core module. Call it before the first scene opens.
void startCore();

}  // namespace vantorel
