#pragma once

namespace vantorel {

/// Loads the stored state of the engagement module's features, and again whenever the save is reset.
void startEngagement();

}  // namespace vantorel
