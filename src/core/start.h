#pragma once

namespace vantorel {

/// What the core brings into every run, before the first scene opens.
void startCore();

}  // namespace vantorel
